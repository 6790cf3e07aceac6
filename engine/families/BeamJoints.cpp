/*
 * Works out what is left of beams and braces where their ends meet other members. Changes are only
 * noted by id; settle brings the plan up to date with the notes and drops kept shapes near each
 * place that has changed, so whatever reads the plan must settle first. A shape is then made by
 * cutting the whole one with the planes that the plan gives for both ends, and members with the
 * same whole shape and cuts share the result. For another standpoint the same plan is asked with
 * when_ exchanged for a while.
 */
#include "engine/families/BeamJoints.h"
#include <cmath>
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/planes.h"
#include "engine/memberEnds/trimEnds.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

// --- members as boxes

// A bent shape is as wide and high as where it begins.
static geo::Extent sectionOf(const geo::Rep& rep, bool isBent) {
  const std::vector<geo::SolidPtr> solids = solidsOf(rep);
  geo::Extent box, start;
  for (const geo::SolidPtr& solid : solids) box.add(*solid);
  if (!isBent) return box;
  // The box of all corners would take in the sweep of the curve as well, so corners near x = 0
  // alone count. Where there are none, the whole box has to do.
  for (const geo::SolidPtr& solid : solids)
    for (const Vec p : solid->corners)
      if (std::abs(p.x) < geo::kNear) start.add(p);
  return start.isEmpty() ? box : start;
}

// The same frame at the other end: it turns as the curve does.
static Frame carried(const Frame& start, const geo::Curve& curve) {
  const Vec to = unit(curve.at(curve.end()).d1);
  if (curve.kind() == geo::Curve::Kind::line) return {curve.to(), start.x, start.y};
  const std::optional<Frame> plane = geo::planeOf({&curve, 1}, {});
  if (!plane) {
    const geo::Trf turn = geo::shortestTurn(start.x, to);
    return {curve.to(), to, turn.vector(start.y)};
  }
  const Vec up = plane->z();
  // Splits start.y into its part along the plane's normal and its part across, and joins both
  // again at the new direction. A quarter arc that starts along x and ends along y, with up = z,
  // turns start.y = (0, 1, 0) into (-1, 0, 0). The sign of the normal does not matter, as up
  // occurs twice in each product.
  return {curve.to(), to, up * dot(start.y, up) + cross(up, to) * dot(start.y, cross(up, start.x))};
}

std::optional<MemberPlace> placeOf(const FamilyInstance& m) {
  const bool isColumn = m.structuralType == StructuralType::Column;
  if (!isColumn && !(m.structuralType == StructuralType::Beam || m.structuralType == StructuralType::Brace)) return {};
  if ((!isColumn && !m.driver) || !m.document().find<FamilySymbol>(m.typeId)) return {};
  const geo::RepPtr shape = m.getWholeRep();
  if (!shape) return {};
  const bool isBent = m.driver && m.driver->kind() != geo::Curve::Kind::line;
  const geo::Extent box = sectionOf(*shape, isBent);
  if (box.isEmpty()) return {};
  const geo::Trf axes = m.getTrf();
  MemberPlace place{.id = m.id(), .stay = Stay::of(m)};
  if (isColumn) {
    // A column's line is the height of its box, so it must be straight and longer than
    // kShortCurve. Written with a negation, the test refuses a NaN too.
    if (isBent || !(box.max.z - box.min.z > geo::kShortCurve)) return {};
    place.kind = MemberPlace::Column;
    place.line = geo::Curve::line(axes.point({0, 0, box.min.z}), axes.point({0, 0, box.max.z}));
    place.frame = {Frame{place.line.from(), axes.z, axes.x}, Frame{place.line.to(), axes.z, axes.x}};
    place.low = {box.min.x, box.min.y}, place.high = {box.max.x, box.max.y};
    return place;
  }
  if (m.structuralType == StructuralType::Brace) place.kind = MemberPlace::Brace;
  place.line = *m.driver;
  if (!(place.line.length() > geo::kShortCurve)) return {};
  place.low = {box.min.y, box.min.z}, place.high = {box.max.y, box.max.z};
  if (m.flippedX) {  // its shape begins at the other end
    // Carrying the axes along the reversed line gives the frame where the driver begins, but with
    // x against the driver. Turning x and y both round leaves z as it was, so heights stay and
    // widths change sign: from -0.2 to 0.5 becomes from -0.5 to 0.2.
    const Frame end = carried({axes.origin, axes.x, axes.y}, place.line.reversed());
    place.frame[0] = {end.origin, -end.x, -end.y};
    place.low.u = -box.max.y, place.high.u = -box.min.y;
  } else place.frame[0] = {axes.origin, axes.x, axes.y};
  place.frame[1] = carried(place.frame[0], place.line);
  for (const int end : {0, 1}) place.extending[std::size_t(end)] = (*m.ends)[end].extending;
  return place;
}

// --- what is kept

BeamJoints::BeamJoints(const ADocument& document)
    : Overview(classOf<FamilyInstance>()),
      document_(document),
      plan_([this](const Stay& other, const Stay& own) { return isThereBeside(document_, other, own, when_); }) {
  // Nothing is placed yet: this fills the notes, and the first settle does the work.
  document.each<FamilyInstance>([&](const FamilyInstance& e) { changed(e); });
}

void BeamJoints::changed(const Element& e) {  // doors and chairs are many, and bear nothing
  const auto& member = static_cast<const FamilyInstance&>(e);
  const bool bears = member.structuralType == StructuralType::Beam || member.structuralType == StructuralType::Brace ||
                     member.structuralType == StructuralType::Column;
  // One that is on the plan but bears no longer must be noted too, or settle would not take it
  // off.
  if (bears || plan_.find(e.id())) notes_.insert(e.id().get_IntegerValue());
}

// Members that end near there may end otherwise now, and so may those that end in the same points.
void BeamJoints::eachAround(const geo::Outline& changed, FunctionRef<void(ElementId)> f) const {
  // The same id may be handed to f several times.
  const geo::Outline near = changed.grown(geo::kShortCurve);
  plan_.eachNear(near, [&](const MemberPlace& member) {
    f(member.id);
    for (const int end : {0, 1}) {
      geo::Outline point;
      point.add(member.end(end));
      // An end farther than about 3 feet from the change does not pass it on. Otherwise a long
      // beam touched at one end would also name all that meet its other end.
      if (point.grown(3).intersects(near))
        plan_.eachNear(point.grown(geo::kShortCurve), [&](const MemberPlace& other) { f(other.id); });
    }
  });
}
void BeamJoints::concern(const geo::Outline& changed) {
  constexpr std::size_t kMost = 1 << 16;  // then it is as good to name all
  if (!shapes_.empty()) eachAround(changed, [&](ElementId id) { shapes_.erase(id.get_IntegerValue()); });
  // Until eachReshaped has been asked once, and again after too many boxes, none are collected: it
  // will name all members then.
  if (!tellsReshaped_) return;
  reshaped_.push_back(changed);
  if (reshaped_.size() > kMost) tellsReshaped_ = false, reshaped_ = {};
}

void BeamJoints::settle() {
  if (notes_.empty()) return;
  if (notes_.size() > shapes_.size()) shapes_.clear();  // as good as looking for each
  // The notes are taken out first, so notes_ is empty while the loop runs.
  for (const int number : std::exchange(notes_, {})) {
    const ElementId id(number);
    // Its own shape goes even if its place proves equal below: the shape may have changed within
    // the same box.
    shapes_.erase(number);
    const MemberPlace* known = plan_.find(id);
    const auto* member = document_.find<FamilyInstance>(id);
    const std::optional<MemberPlace> place = member ? placeOf(*member) : std::nullopt;
    if (known && place && *known == *place) continue;
    // The old reach is told while the plan still has the old place, and the new one after put. So
    // the neighbours that it leaves and those that it comes to both lose their shapes.
    if (known) concern(known->reach());
    if (!place) {
      plan_.remove(id);
      continue;
    }
    if (std::ranges::find(stays_, place->stay) == stays_.end()) stays_.push_back(place->stay);
    plan_.put(*place), concern(place->reach());
  }
}

// --- shapes

geo::RepPtr BeamJoints::share(Trim trim, FunctionRef<geo::RepPtr()> make) {
  if (const auto known = trims_.find(trim); known != trims_.end()) return known->second;
  // Results that nobody but the map holds are dropped once the limit is reached. The new limit
  // leaves room to grow, so the search through all stays rare: 400 left make it 1800.
  if (trims_.size() >= mostTrims_) {
    std::erase_if(trims_, [](const auto& t) { return t.second.use_count() == 1; });
    mostTrims_ = 2 * trims_.size() + 1000;
  }
  return trims_.emplace(std::move(trim), make()).first->second;
}

geo::RepPtr BeamJoints::makeRep(const FamilyInstance& member) {
  const geo::RepPtr whole = member.getWholeRep();
  const MemberPlace* place = plan_.find(member.id());
  if (!place || !whole) return whole;
  std::array<BeamEndCut, 2> cuts{plan_.cutOf(*place, 0), plan_.cutOf(*place, 1)};
  // A negative reach shortens the member. A line of 2 with reaches of -1.2 and -0.9 would have
  // -0.1 left, so it is shown whole.
  const bool isNothing = place->line.length() + cuts[0].reach + cuts[1].reach < geo::kShortCurve;
  if (isNothing || (cuts[0].isWhole() && cuts[1].isWhole())) return whole;  // who lies within others stays to be seen
  // In the member's own axes, equal beams at different places get equal numbers and can share one
  // shape.
  const geo::Trf inwards = *member.getTrf().inverse();
  std::array<TrimmedEnd, 2> ends;
  Trim trim{whole, {}};
  // Rounding makes tiny differences of calculation vanish from the key: 0.50000004 and 0.5 both
  // give 500000.
  const auto add = [&](double number) { trim.cuts.push_back(std::round(number * 1e6)); };
  for (const int i : {0, 1}) {
    TrimmedEnd& end = ends[std::size_t(i)];
    end = {inwards.point(place->end(i)), inwards.vector(place->out(i)), std::move(cuts[std::size_t(i)]),
           length(place->high - place->low)};
    add(end.cut.reach);
    for (Frame& plane : end.cut.planes) {
      plane = {inwards.point(plane.origin), inwards.vector(plane.x), inwards.vector(plane.y)};
      // Normal and height describe the plane itself. Its origin and x axis may differ between
      // beams that are cut alike, so they stay out of the key.
      const Vec normal = plane.z();
      for (const double number : {normal.x, normal.y, normal.z, plane.height(end.at)}) add(number);
    }
    // Marks where the numbers of one end stop, so that a plane at the first end is not taken for
    // one at the second.
    add(1e9);
  }
  return share(std::move(trim), [&] { return trimmed(*whole, ends); });
}

geo::RepPtr BeamJoints::tryToMakeRep(const FamilyInstance& member) {
  try {
    return makeRep(member);
  } catch (const geo::GeometryError&) { return member.getWholeRep(); }  // one beam must not end a search through all
}
geo::RepPtr BeamJoints::getRep(const FamilyInstance& member) {
  settle();
  // The empty entry is there before the work begins: if making the shape asks for this same member
  // again, that gets null instead of running in a circle.
  const auto [known, isNew] = shapes_.try_emplace(member.id().get_IntegerValue());
  if (!isNew) return known->second;
  const geo::RepPtr made = tryToMakeRep(member);
  return shapes_[member.id().get_IntegerValue()] = made;
}
geo::RepPtr BeamJoints::getRepThen(const FamilyInstance& member, const Standpoint& when) {
  settle();
  // If every stay noted so far is judged the same at both standpoints, the usual shape holds and
  // null says so. Otherwise the shape is made anew and left out of shapes_, which answers for the
  // usual standpoint.
  const bool isSame = std::ranges::all_of(stays_, [&, own = Stay::of(member)](const Stay& other) {
    return isThereBeside(document_, other, own, when) == isThereBeside(document_, other, own);
  });
  return isSame ? nullptr : planThen(when, [&](const BeamPlan&) { return tryToMakeRep(member); });
}

// --- who hears of a change

void BeamJoints::eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const {
  const auto* member = cast<FamilyInstance>(&state);
  if (!member || member->structuralType == StructuralType::NonStructural) return;
  const std::optional<MemberPlace> place = placeOf(*member);
  if (!place) return;
  const_cast<BeamJoints*>(this)->settle();
  // The place comes from the state handed in, which may differ from what the plan holds. The
  // return within the loop names a member once, even if both its ends meet this place.
  plan_.eachNear(place->reach().grown(geo::kShortCurve), [&](const MemberPlace& other) {
    if (other.id == place->id || other.kind == MemberPlace::Column) return;
    for (const int end : {0, 1})
      if (plan_.endsAt(other, end, *place)) return f(other.id);
  });
}

void BeamJoints::eachReshaped(FunctionRef<void(ElementId)> f) {
  settle();
  const std::vector<geo::Outline> changed = std::exchange(reshaped_, {});
  // The exchange also begins the collecting of boxes for the next time.
  if (!std::exchange(tellsReshaped_, true))
    return document_.each<FamilyInstance>([&](const FamilyInstance& e) {
      if (plan_.find(e.id())) f(e.id());
    });
  for (const geo::Outline& box : changed) eachAround(box, f);
}

}  // namespace Vantrel::Engine
