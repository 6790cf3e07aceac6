// Columns of the profiles that the document has. members.cpp makes the others.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcplans/IFCMember.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {
// The width is measured along the unit vector, the depth at right angles to it. For a circle both
// are the diameter.
struct Footprint {  // of a column: an upright rectangle or a circle
  Vec middle, along{1, 0, 0};
  double width, depth;
  bool isRound = false;
};
}  // namespace
// Own: its axis in the file, by which it is turned. Else one that is twice as deep as wide might be twice as wide.
static std::optional<Footprint> footprintOf(const std::vector<Curve>& loop, Vec own) {
  // A full circle has to come as two arcs or more; a single curve is not understood.
  if (loop.size() < 2) return {};
  if (const auto* circle = std::get_if<geo::Ellipse>(&loop[0].shape())) {
    // One straight piece, or one arc about another centre, and it is no circle.
    for (const Curve& c : loop)
      if (c.kind() != Curve::Kind::arc || !near(std::get<geo::Ellipse>(c.shape()).frame.origin, circle->frame.origin))
        return {};
    return Footprint{circle->frame.origin, {1, 0, 0}, 2 * circle->rx, 2 * circle->rx, true};
  }
  geo::CurveLoop outline;
  for (const Curve& c : loop) outline.append(c);
  // Takes whichever direction of the outline lies closer to the file's axis, and turns it round if
  // it points against that. With the axis (1, 0, 0) and a first side along (0, 1, 0), next is (-1,
  // 0, 0); it wins and is reversed, so the width is measured along x. At 45 degrees the first side
  // wins, within kExact.
  const Vec side = unit(loop[0].to() - loop[0].from()), next = cross({0, 0, 1}, side),
            nearer = std::abs(dot(side, own)) > std::abs(dot(next, own)) - kExact ? side : next,
            along = dot(nearer, own) < 0 ? -nearer : nearer;
  const auto rectangle = loop.size() == 4 ? outline.rectangle({loop[0].from(), along, cross({0, 0, 1}, along)})
                                          : std::nullopt;
  if (!rectangle) return {};
  // The first and third curves begin at opposite corners, so the middle between these is that of
  // the rectangle.
  return Footprint{(loop[0].from() + loop[2].from()) / 2, along, rectangle->width, rectangle->height};
}

// Gives an empty id, and creates nothing, unless the foot is a single loop, a rectangle or circle,
// for which a type is found.
static ElementId addColumn(IFCImport& in, const IFCAnyHandle& product) {
  const IFCBody body = in.from.getCutBody(product);
  const auto foot = body.foot.size() == 1 ? footprintOf(body.foot[0], in.from.getPlace(product).x) : std::nullopt;
  const bool isBearing = foot && bears(in.from, product);
  const Substances told = IFCSubstances(in.from, product, body).all();
  const FamilySymbol* symbol = foot ? in.types.column(product, told, isBearing, foot->isRound, foot->width, foot->depth)
                                    : nullptr;
  if (!symbol) return {};
  // Foot and top come from the body itself, not from the origin of its placement, which need not
  // lie at its foot.
  const auto [low, high] = std::ranges::minmax(body.points, {}, &Vec::z);
  const Level& level = in.levelOf(product, low.z);
  ADocument& document = in.document;
  const XYZ at(foot->middle.x, foot->middle.y, low.z);
  const ElementId made = FamilyInstance::create(document, at, *symbol, nullptr, level.id(),
                                                isBearing ? StructuralType::Column : StructuralType::NonStructural);
  const auto column = document.edit(document.at<FamilyInstance>(made));
  // In radians from the x axis: a width along (0, 1, 0) gives a quarter turn.
  column->angle = std::atan2(foot->along.y, foot->along.x);
  column->top = in.topOf(level, high.z);
  return made;
}

// The ledger gets the id of the column made, or an empty one where addColumn has made none.
void importColumns(IFCImport& in) {
  in.ledger.each("IfcColumn", [&](const IFCAnyHandle& product) { return addColumn(in, product); });
}

}  // namespace Vantrel::Engine
