// What bears an analytical model, and where.
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/lying.h"
#include "engine/analytical/surfaces.h"
#include "engine/footings/ContFooting.h"
#include "engine/framing/TrussElement.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

static AnalyticalSupportPriority priorityOf(BoneKind kind) {
  using enum AnalyticalSupportPriority;
  // Indexed by BoneKind as the rows in rules.cpp are, so both tables have to change together.
  static constexpr AnalyticalSupportPriority of[]{ThirdHighestPriority,  FourthHigestPriority, HighestPriority,
                                                  SecondHighestPriority, FourthHigestPriority, HighestPriority,
                                                  HighestPriority,       HighestPriority};
  return of[std::size_t(kind)];
}

namespace {
// Gathers the supports of one model. One of ofMember, ofWall and ofFloor is run for it; they get
// their candidates from eachBelow, and what passes their tests ends up in found through add.
struct Search {
  const AnalyticalModel& model;
  Framework& framework;
  const AnalyticalReach reach;
  std::vector<AnalyticalSupport> found{};

  explicit Search(const AnalyticalModel& m)
      : model(m),
        framework(m.document().overview<Framework>()),
        reach(AnalyticalReach::in(m.document())) {}

  // The element has to have a bone kind, since the optional is read without a check.
  void add(const Element& by, AnalyticalSupportType type, Vec at, const std::optional<Curve>& along) {
    const BoneKind kind = *boneKindOf(by);
    AnalyticalSupport support{type, priorityOf(kind), by.id(), at, along};
    // The point or curve that was passed in stays beside the face, so isFullySupported still sees
    // a wall on such a slab as borne along a curve.
    if (kind == BoneKind::FoundationSlab)  // whose upper side bears
      if (const auto top = static_cast<const Floor&>(by).getFaces(HostObj::Side::Top); !top.empty()) {
        support.type = AnalyticalSupportType::SurfaceSupport;
        support.face = geo::Pick{top[0], WeakPointer(&by.document())};
      }
    found.push_back(std::move(support));
  }
  void addPoint(const Element& by, Vec at) { add(by, AnalyticalSupportType::PointSupport, at, {}); }
  // The point keeps its default here; where the support lies is told by the curve alone.
  void addCurve(const Element& by, const Curve& along) { add(by, AnalyticalSupportType::CurveSupport, {}, along); }
  // F(element, bone) of what could bear it and stands there with it.
  template<class F> void eachBelow(const geo::Outline& box, F f) {
    // Widened by the reach, or what misses the model by a tolerable gap would never become a
    // candidate.
    const Vec by{reach.across, reach.across, reach.up};
    const Element& own = model.getElement();
    std::vector<std::pair<ElementId, Bone>> near;
    framework.eachNear({box.min - by, box.max + by}, [&](ElementId id, const Bone& bone) {
      if (!(id == own.id())) near.emplace_back(id, bone);
    });
    // Sorted by id, so that the order of the supports does not hang on the order in which eachNear
    // visits.
    std::sort(near.begin(), near.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [id, bone] : near) {
      const Element* e = model.document().find(id);
      const AnalyticalModel* other = e ? AnalyticalModel::of(*e) : nullptr;
      if (other && other->isEnabled() && bone.kind != BoneKind::Brace &&
          isThereBeside(model.document(), Stay::of(*e), Stay::of(own)))
        f(*e, bone);
    }
  }

  // Where the line passes a point, seen from above.
  static Vec passing(const Curve& line, Vec at) {
    // The share of the way is measured in plan, and the height follows from it: on a line from (0,
    // 0, 0) to (10, 0, 2) a point at x = 4 gives 0.4 and so z = 0.8. The clamp keeps the result
    // between the ends.
    const Vec way = line.to() - line.from();
    const double across = way.x * way.x + way.y * way.y;
    // Curves have no such constant share, and for an upright line the division below would be by
    // almost nothing.
    if (line.kind() != Curve::Kind::line || across < geo::kNear) return line.closest({at.x, at.y, line.from().z}).point;
    const Vec from = at - line.from();
    return line.from() + way * std::clamp((from.x * way.x + from.y * way.y) / across, 0.0, 1.0);
  }

  // Who bears the ends has already been settled in the stance; only beams are searched further,
  // for columns between their ends.
  void ofMember() {
    const Stance* stance = framework.find(model.elementId);
    if (!stance) return;
    const Stance own = *stance;
    for (const Stance::End& end : own.ends)
      if (const Element* by = model.document().find(end.bearerId)) addPoint(*by, end.at);
    if (boneKindOf(model.getElement()) != BoneKind::Beam) return;
    geo::Extent box;
    box.add(own.line);
    eachBelow(box, [&](const Element& e, const Bone& bone) {  // columns on which it goes on
      // Columns that bear an end were added above and would count twice.
      if (bone.kind != BoneKind::Column || own.ends[0].bearerId == e.id() || own.ends[1].bearerId == e.id()) return;
      const Vec head = framework.find(e.id())->line.to(), at = passing(own.line, head);
      const auto isBeside = [&](Vec p) { return std::hypot(p.x - at.x, p.y - at.y) <= reach.across; };
      // A column within reach of an end is no support between them, even if the stance does not
      // name it as a bearer.
      const bool isBetween = !isBeside(own.line.from()) && !isBeside(own.line.to());
      if (isBetween && isBeside(head) && std::abs(head.z - at.z) <= reach.up) addPoint(e, at);
    });
  }

  // Walls and beams that run along under its foot, columns and footings there.
  void ofWall(const Bone& wall) {
    geo::Extent box;
    box.add(wall.line);
    eachBelow(box, [&](const Element& e, const Bone& bone) {
      // The height at which each kind could carry the wall: a column's head, a beam's start,
      // otherwise the top of the bone.
      const double top = bone.kind == BoneKind::Column ? bone.end(1).z
                         : bone.kind == BoneKind::Beam ? bone.end(0).z
                                                       : bone.top;
      if (bone.kind == BoneKind::Floor || std::abs(top - wall.end(0).z) > reach.up) return;
      if (bone.kind == BoneKind::Column || bone.kind == BoneKind::Footing) {
        // The comparison serves as the index: end 1, the head, of a column, and end 0 of a
        // footing.
        const Vec at = bone.end(bone.kind == BoneKind::Column);
        if (const Curve::Foot foot = wall.line.closest({at.x, at.y, wall.end(0).z});
            std::hypot(foot.point.x - at.x, foot.point.y - at.y) <= reach.across)
          addPoint(e, foot.point);
      } else if (bone.kind == BoneKind::FoundationSlab) {
        // The middle of the wall's foot decides for its whole length, unlike the samples in
        // runsAlong.
        const Vec middle = wall.line.at(wall.line.parameterAt(wall.line.length() / 2)).point;
        if (isOver(outlineOf(e, bone), {middle.x, middle.y, bone.top})) addCurve(e, wall.line);
      } else if (runsAlong(wall.line, bone.line)) addCurve(e, wall.line);
    });
  }
  // Also where it lies on the border of the surface, as walls at the edge of a raft do.
  bool isOver(const std::vector<geo::CurveLoop>& outline, Vec at) const {
    if (covers(outline, at)) return true;
    for (const geo::CurveLoop& loop : outline)
      for (const Curve& c : loop.curves)
        if (const Vec foot = c.closest(at).point; std::hypot(foot.x - at.x, foot.y - at.y) <= reach.across) return true;
    return false;
  }
  // Seen from above, most of the line lies on the other one.
  bool runsAlong(const Curve& line, const Curve& by) const {
    // Three of five samples are enough. With a reach of 0.5, a wall 10 long over a beam that ends
    // at 6 hits at 1, 3 and 5 and misses at 7 and 9, so it counts.
    int on = 0;
    const double length = line.length();
    for (const double share : {0.1, 0.3, 0.5, 0.7, 0.9}) {
      // Brought to the height of the other line's start, so that a gap in height does not shift
      // the closest point.
      Vec at = line.at(line.parameterAt(share * length)).point;
      at.z = by.from().z;
      const Vec foot = by.closest(at).point;
      on += std::hypot(foot.x - at.x, foot.y - at.y) <= reach.across;
    }
    return on >= 3;
  }

  void ofFloor(const Bone& floor) {
    const std::vector<geo::CurveLoop> outline = outlineOf(model.getElement(), floor);
    geo::Extent box;
    for (const geo::CurveLoop& loop : outline)
      for (const Curve& c : loop.curves) box.add(c);
    // Past this there is at least one curve, so outline[0] can be read.
    if (box.isEmpty()) return;
    // Supports reach the underside, which lies below the outline.
    box.min.z -= floor.thickness;
    const std::optional<geo::Frame> plane = outline[0].plane();
    // Zero stands for a plane that is missing or nearly upright; depths are then taken from
    // floor.top.
    const double up = plane && std::abs(plane->z().z) > geo::kNear ? plane->z().z : 0;
    // Straight down from the upper side, positive below it. With a normal whose z is 0.8, a point
    // 0.4 below the plane, square to it, is 0.5 deep; dividing by the signed value makes this hold
    // for a normal that points down as well.
    const auto depthOf = [&](Vec at) { return up ? -plane->height(at) / up : floor.top - at.z; };  // of ramps, too
    const double thickness = up ? floor.thickness / std::abs(up) : floor.thickness;
    const auto onTop = [&](Vec at) { return at + Vec{0, 0, depthOf(at)}; };
    const auto bears = [&](Vec head) {  // up to the underside, or into the slab
      // With a thickness of 1 and a reach of 1, depths from -1 to 2 pass.
      const double depth = depthOf(head);
      return depth >= -reach.up && depth <= thickness + reach.up && isOver(outline, onTop(head));
    };
    eachBelow(box, [&](const Element& e, const Bone& bone) {
      if (bone.kind == BoneKind::Column) {
        const Curve line = framework.find(e.id())->line;
        Vec head = line.to();
        // If the column starts well below the slab and ends well above, its head is taken where it
        // crosses the upper side: 10 below and 5 above give 10 / 15 of its length. Otherwise the
        // true head would lie too high to bear.
        if (const double foot = depthOf(line.from()), rest = -depthOf(head); foot > reach.up && rest > reach.up)
          head = line.from() + (head - line.from()) * (foot / (foot + rest));  // it goes on through the next storey
        if (bears(head)) addPoint(e, onTop(head));
      } else if (bone.kind == BoneKind::Beam || bone.kind == BoneKind::Wall) {
        const Curve line = bone.kind == BoneKind::Beam ? framework.find(e.id())->line : bone.line;
        // Only the middle is tested. A wall is tested at its top, yet the curve handed on remains
        // the line of its foot.
        Vec middle = line.at(line.parameterAt(line.length() / 2)).point;
        if (bone.kind == BoneKind::Wall) middle.z = bone.top;
        if (bears(middle)) addCurve(e, line);
      }
    });
  }
};
}

std::vector<AnalyticalSupport> AnalyticalModel::getSupports() const {
  // The element is looked up first, as the model may name one that is no longer found.
  const std::optional<Bone> own = document().find(elementId) ? boneOf(getElement()) : std::nullopt;
  if (!own || !isEnabled()) return {};
  Search search(*this);
  // Walls and floors are searched where their rules put them; ofMember relies on the framework's
  // stance instead.
  const Bone bone = lieAsSaid(getElement(), *own, *this);
  if (isFraming(bone.kind)) search.ofMember();
  else if (bone.kind == BoneKind::Wall) search.ofWall(bone);
  else if (bone.kind == BoneKind::Floor) search.ofFloor(bone);
  return std::move(search.found);
}

// A truss carries its members together: others have to bear it in two points.
static bool isBorneByTruss(const Element& e) {
  // Asks the chords of the truss that holds this member for their supports and leaves out those
  // that the same truss provides. Two at (0, 0) and (20, 0) suffice, two above one another do not,
  // since only the plan is compared.
  const auto* member = cast<HeldBeam>(&e);
  const auto* truss = member ? e.document().find<TrussElement>(member->holderId) : nullptr;
  if (!truss) return false;
  std::optional<Vec> first;
  for (const HeldBeam* chord : truss->getBeams()) {
    const AnalyticalModel* model = chord->structUsage == StructuralInstanceUsage::TrussChord
                                       ? AnalyticalModel::of(*chord)
                                       : nullptr;
    if (!model) continue;
    for (const AnalyticalSupport& s : model->getSupports()) {
      const auto* by = e.document().find<HeldBeam>(s.elementId);
      if (by && by->holderId == truss->id()) continue;
      if (first && std::hypot(first->x - s.point.x, first->y - s.point.y) > 1e-3) return true;
      first = s.point;
    }
  }
  return false;
}

// What stands on the ground needs nobody else.
bool AnalyticalModel::isFullySupported() const {
  const BoneKind kind = needKind();
  // Relies on the order of BoneKind, where the foundations come after Floor.
  if (kind > BoneKind::Floor) return true;
  const std::vector<AnalyticalSupport> all = getSupports();
  const auto borneAt = [&](Vec at) {
    return std::any_of(all.begin(), all.end(), [&](const AnalyticalSupport& s) { return near(s.point, at, 1e-3); });
  };
  const bool isAlong = std::any_of(all.begin(), all.end(), [](const auto& s) { return bool(s.curve); });
  if (kind == BoneKind::Wall) return isAlong || all.size() > 1;
  // A line and one more support hold a floor, or else three points.
  if (kind == BoneKind::Floor) return all.size() > (isAlong ? 1 : 2);
  const Stance* stance = document().overview<Framework>().find(elementId);
  if (!stance) return false;
  const bool first = !(stance->ends[0].bearerId == ElementId()), last = !(stance->ends[1].bearerId == ElementId());
  // A column needs its foot alone, borne by the stance's first bearer or by a support found at
  // that point.
  if (kind == BoneKind::Column) return first || borneAt(stance->line.from());
  // Beams and braces need both ends, or two supports anywhere, before the costlier look at the
  // truss.
  return (first && last) || all.size() > 1 || isBorneByTruss(getElement());
}

}  // namespace Vantrel::Engine
