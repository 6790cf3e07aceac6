/*
 * Adds to a drawing what a member's shape does not show: broken lines with symbols for braces in
 * plans, and connection symbols at member ends in coarse views. The entry point at the bottom
 * picks which of the two apply, and a brace in a coarse plan can get both. Heights are compared in
 * the model, while lengths and directions are taken after the ends have been put on the drawing.
 * Nothing is kept between calls; all output goes into the notes.
 */
#include "engine/framing/membersOnPaper.h"
#include <cmath>
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/StructuralConnectionType.h"
#include "engine/framing/StructuralSettings.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// --- braces in plans: beside them a broken line, as most stand over a beam

static void drawBrace(const FamilyInstance& brace, Notes& notes, const StructuralSettings& settings, bool isAbove) {
  const bool isKicker = brace.getStructUsage() == StructuralInstanceUsage::KickerBracing;
  // A kicker has its own symbol whether it is above or below; the side still decides the offset
  // further down.
  const ElementId symbolId = isKicker  ? settings.kickerBraceSymbol
                             : isAbove ? settings.braceAboveSymbol
                                       : settings.braceBelowSymbol;
  Vec2 from = notes.at(brace.driver->from()), to = notes.at(brace.driver->to());
  const double length = geo::length(to - from);
  // A brace that is upright or nearly so shrinks to a point in plan; leaving here also keeps the
  // division below from zero.
  if (length < 2 * kMillimetre) return;
  const Vec2 way = (to - from) * (1 / length), aside{-way.v, way.u};
  const bool isParallel = brace.ends->inPlans == BracePlanRepresentation::ParallelLine;
  // Braces above shift to the left of their direction, those below to the right. The cutback takes
  // at most a quarter at each end, so half the line remains: with length 8 and cutback 3, back is
  // 2 and 4 are left.
  const double offset = isParallel ? settings.braceParallelLineOffset * (isAbove ? 1 : -1) : 0,
               back = std::min(settings.symbolicCutbackForBrace, length / 4);
  from = from + aside * offset + way * back, to = to + aside * offset - way * back;
  Pen pen = notes.penOf(brace.getCategoryId());
  pen.dashes = {3 * kMillimetre, 1.2 * kMillimetre};
  notes.clippedLine(pen, from, to);
  const Vec2 middle = (from + to) * 0.5;
  const auto* symbol = brace.document().find<FamilySymbol>(symbolId);
  if (symbol) drawSymbol(notes, *symbol, middle, std::atan2(way.v, way.u));
  if (isParallel) return;
  const Vec rise = brace.driver->to() - brace.driver->from();
  // Taken from the model, as the plan has lost the rise. It ignores which end is higher: a rise of
  // 3 over a run of 4 gives 37.
  const double degrees = std::atan2(std::abs(rise.z), std::hypot(rise.x, rise.y)) * 180 / geo::kPi;
  notes.writeAlong(notes.scriptOf(brace.getCategoryId(), nullptr), from, to,
                   std::to_string(std::lround(degrees)) + "\u00B0");
}

// Which of them belong to a plan: those that pass its cut, and those that end at its level.
static void drawInPlan(const FamilyInstance& brace, Notes& notes) {
  constexpr double kAtLevel = 1.5;  // feet
  const StructuralSettings& settings = StructuralSettings::of(brace.document());
  const double cut = notes.look.plane.origin.z, level = cut - notes.look.depth;
  const auto [low, high] = std::minmax({brace.driver->from().z, brace.driver->to().z});
  if (settings.showBraceAbove && low < cut && high > cut) drawBrace(brace, notes, settings, true);
  // With the level at 10, a brace from 0 to 9 counts, but one from 9 to 10 does not, as it starts
  // too near the level.
  if (settings.showBraceBelow && low < level - kAtLevel && std::abs(high - level) < kAtLevel)
    drawBrace(brace, notes, settings, false);
}

// --- connections, in coarse views: at the ends that have one

static void drawConnections(const FamilyInstance& member, Notes& notes) {
  for (const int end : {0, 1}) {
    const auto* type = member.document().find<StructuralConnectionType>((*member.ends)[end].connectionId);
    const auto* symbol = type ? member.document().find<FamilySymbol>(type->familySymbolId) : nullptr;
    if (!symbol) continue;
    const geo::Trf axes = member.getTrf();
    const double length = member.getLength().value_or(0);
    // Without a driver, the member runs from its origin along its own z axis.
    const Vec from = member.driver ? member.driver->from() : axes.origin,
              to = member.driver ? member.driver->to() : axes.point({0, 0, length});
    // Points from this end into the member, so the symbols at both ends face each other.
    const Vec2 at = notes.at(end ? to : from), other = notes.at(end ? from : to), way = other - at;
    const double height = end ? to.z : from.z;
    if (notes.isPlan() &&
        (height > notes.look.plane.origin.z || height < notes.look.plane.origin.z - notes.look.depth - 1))
      continue;
    // Ends that coincide on the drawing, as of a column in plan, give no direction, so the symbol
    // stays unturned.
    drawSymbol(notes, *symbol, at, geo::length(way) > kMillimetre ? std::atan2(way.v, way.u) : 0);
  }
}

void annotateMember(const FamilyInstance& member, Notes& notes) {
  if (notes.isPlan() && member.structuralType == StructuralType::Brace && member.driver) drawInPlan(member, notes);
  if (member.ends && notes.look.level == Tarsil::DB::DetailLevels::Coarse) drawConnections(member, notes);
}

}  // namespace Vantrel::Engine
