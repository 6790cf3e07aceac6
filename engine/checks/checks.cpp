#include "engine/checks/checks.h"
#include "engine/checks/meetings.h"
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/names.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using Ids = std::vector<ElementId>;
using enum FailureResolutionType;

static ResolutionPtr remedy(ADocument& document, std::function<void(ADocument&)> operation) {
  return ResolutionPtr(new Remedy(document, std::move(operation)));
}

// --- elements that meet

// Posts a message for each group that a changed element belongs to. Complete adds to it what is known of the group, and
// of those in it that have changed.
template<class T> static void warnOf(ADocument& document, const FailureDefinitionId& id,
                                     FunctionRef<void(FailureMessage&, const Ids&, const Ids&)> complete) {
  Ids changed;
  const auto isSought = [](const ARuntimeClass& c) { return T::fieldsOf(c); };
  document.eachChanged(isSought, [&](const Element& e, const Element*) { changed.push_back(e.id()); });
  if (changed.empty()) return;
  if (!std::is_sorted(changed.begin(), changed.end())) std::sort(changed.begin(), changed.end());
  for (const Ids& group : document.overview<T>().meeting(changed)) {
    Ids own;
    std::set_intersection(group.begin(), group.end(), changed.begin(), changed.end(), std::back_inserter(own));
    FailureMessage message(id);
    message.setFailingElements(group);
    complete(message, group, own);
    document.postFailure(message);
  }
}
constexpr auto nothing = [](FailureMessage&, const Ids&, const Ids&) {};

// Those that got the mark last get others.
static void giveNewMarks(ADocument& document, const Ids& ids) {
  kvx::set<std::string> taken;
  document.elements().each([&](const Element& e) { taken.insert(SameMarks::markOf(e)); });
  for (const ElementId id : ids)
    if (const Element* e = document.find(id)) {
      const Edit<Element> writable = document.edit(*e);
      const Field* field = e->getRuntimeClass().field(BuiltInParameter::ALL_MODEL_MARK);
      std::string& mark = *static_cast<std::string*>(field->of(*writable));
      mark = nextName(mark, [&](const std::string& next) { return taken.insert(next).second; });
    }
}

static void checkMeetings(ADocument& document) {
  const auto butTheFirst = [](const Ids& group, const Ids& own) {  // at least one keeps what all have
    return own.size() == group.size() ? Ids(own.begin() + 1, own.end()) : own;
  };
  warnOf<SameMarks>(document, BuiltInFailures::GeneralFailures::DuplicateValue,
                    [&](FailureMessage& message, const Ids& group, const Ids& own) {
                      const Ids changed = butTheFirst(group, own);
                      message.setDetail("Mark: " + SameMarks::markOf(*document.find(group[0])))
                          .addResolution(SetValue, remedy(document, [=](ADocument& d) { giveNewMarks(d, changed); }));
                    });
  warnOf<SamePlaces>(document, BuiltInFailures::OverlapFailures::DuplicateInstances,
                     [&](FailureMessage& message, const Ids& group, const Ids& own) {
                       message.addResolution(DeleteElements,
                                             Engine::DeleteElements::create(document, butTheFirst(group, own)));
                     });
  warnOf<OverlappingWalls>(document, BuiltInFailures::OverlapFailures::WallsOverlap, nothing);
  warnOf<SameElevations>(document, BuiltInFailures::OverlapFailures::LevelsOverlap, nothing);
}

// --- lines that were meant to be straight

// How far a direction must turn to lie on an axis of the plan, where that is little; else 0.
static double turnToAxis(geo::Vec direction) {
  constexpr double little = 0.2 * geo::kPi / 180;
  const auto [off, along] = std::minmax({std::abs(direction.x), std::abs(direction.y)});
  if (off <= geo::kParallel * along || off > little * along) return 0;
  const double angle = std::atan2(direction.y, direction.x), quarter = geo::kPi / 2;
  return std::round(angle / quarter) * quarter - angle;
}

template<class E, auto field> static void checkAxis(ADocument& document, const FailureDefinitionId& id,
                                                    FunctionRef<std::pair<geo::Vec, geo::Vec>(const E&)> ends) {
  kvx::set<ElementId> seen;
  const auto isSought = [](const ARuntimeClass& c) { return c.isKindOf(classOf<E>()) ? c.bitOf(field) : 0; };
  document.eachChanged(isSought, [&](const Element& e, const Element*) {
    const auto [from, to] = ends(static_cast<const E&>(e));
    const double turn = turnToAxis(to - from);
    if (turn == 0 || !seen.insert(e.id()).second) return;
    const geo::Vec middle = (from + to) / 2;
    document.postFailure(FailureMessage(id).setFailingElement(e.id()).addResolution(
        FixElements, remedy(document, [id = e.id(), turn, middle](ADocument& d) {
          ElementTransformUtils::Ids one;
          one.insert(id);
          ElementTransformUtils::transformElements(d, one, geo::Trf::turn(middle, {0, 0, 1}, turn));
        })));
  });
}

static std::pair<geo::Vec, geo::Vec> endsOf(const CurvePtr& curve) {
  if (!curve || curve->kind() != geo::Curve::Kind::line) return {};
  return {curve->from(), curve->to()};
}

static void checkAxes(ADocument& document) {
  using Failures = BuiltInFailures::InaccurateFailures;
  checkAxis<VWall, &VWall::axis>(document, Failures::InaccurateWall, [](const VWall& w) { return endsOf(w.axis); });
  checkAxis<Grid, &Grid::line>(document, Failures::InaccurateGrid, [](const Grid& g) { return endsOf(g.line); });
  checkAxis<RefPlane, &RefPlane::xVec>(document, Failures::InaccurateRefPlane, [](const RefPlane& p) {
    return std::pair(geo::toVec(p.freeEnd), geo::toVec(p.getBubbleEnd()));
  });
}

// --- doors that reach out of their walls

// A wall has become shorter, or a door was put at its end.
static void checkInserts(ADocument& document) {
  kvx::set<ElementId> seen;
  const auto check = [&](const FamilyInstance& i) {
    const VWall* wall = document.find<VWall>(i.hostId);
    const FamilySymbol* symbol = i.getMasterFamilySymbol();
    if (!wall || !wall->axis || !symbol || !seen.insert(i.id()).second) return;
    const double half = symbol->width / 2, length = wall->getLength();
    const double from = i.along - half, to = i.along + half;
    if (from > -geo::kNear && to < length + geo::kNear) return;
    const bool isBeside = to < geo::kNear || from > length - geo::kNear;
    FailureMessage message(isBeside ? BuiltInFailures::CutFailures::InstanceNotCuttingAnything
                                    : BuiltInFailures::InfillFailures::InsertOverlapsOrOut);
    message.setFailingElement(i.id()).setAdditionalElement(wall->id());
    message.addResolution(DeleteElements, Engine::DeleteElements::create(document, {i.id()}));
    if (2 * half <= length)
      message.addResolution(MoveElements, remedy(document, [id = i.id(), half, length](ADocument& d) {
                              const auto insert = d.edit(d.at<FamilyInstance>(id));
                              insert->along = std::clamp(insert->along, half, length - half);
                            }));
    document.postFailure(message);
  };
  const auto isSought = [](const ARuntimeClass& c) {
    if (c.isKindOf(classOf<VWall>())) return c.bitOf(&VWall::axis);
    return c.isKindOf(classOf<FamilyInstance>()) ? c.bitOf(&Insert::hostId) | c.bitOf(&Insert::along) : 0;
  };
  document.eachChanged(isSought, [&](const Element& e, const Element* before) {
    if (const auto* instance = cast<FamilyInstance>(&e)) return check(*instance);
    if (before)  // what stands in a new wall is new itself
      for (const Insert* i : document.users<&Insert::hostId>(e.id()))
        if (const auto* instance = cast<FamilyInstance>(i)) check(*instance);
  });
}

void checkChanges(ADocument& document) {
  checkMeetings(document);
  checkAxes(document);
  checkInserts(document);
}

}  // namespace Vantrel::Engine
