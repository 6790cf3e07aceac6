/*
 * Builds the solids of mouldings and grooves that run along or up a wall, cuts the grooves out of
 * the wall's solid, and warns about those that fail. Profiles come from the wall's type and from
 * sweep elements hosted on the wall; both become WallProfile, whose getSolids places the outline,
 * trims its run and draws each remaining piece. Mouldings placed as elements show these solids
 * through getGeometry, while withoutGrooves subtracts them as tools. A renewed sweep is only noted
 * at regeneration; the checks later repeat the work to find what could not be made or cut.
 */
#include "engine/walls/WallSweep.h"
#include "engine/checks/warnings.h"
#include "engine/document/Renewed.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/Interval.h"
#include "engine/geometry/loop.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Interval;

// --- where profiles run

namespace {

Interval rangeOf(std::span<const Vec2> points, double Vec2::*of) {
  Interval all;
  for (const Vec2 p : points) all.add(p.*of);
  return all;
}
// Each interval leaves what lies before the gap and what lies after it. From 0 to 10 with a gap
// from 4 to 6 leaves 0 to 4 and 6 to 10; a gap from 12 to 14 leaves 0 to 10, since the second part
// comes out negative and is dropped. Ends the gap does not reach are copied unchanged, and
// getSolids relies on that when it compares them exactly.
void cutOut(std::vector<Interval>& all, Interval gap) {
  std::vector<Interval> rest;
  for (const Interval s : all)
    for (const Interval part : {Interval{s.from, std::min(s.to, gap.from)}, {std::max(s.from, gap.to), s.to}})
      if (part.size() > geo::kShortCurve) rest.push_back(part);
  all = std::move(rest);
}

// What lies outside of a wall's outline, along a level line at that height, or up from that place.
std::vector<Interval> outsideOf(const WallShape& wall, double at, bool isVertical) {
  // Without an edited profile the wall is a plain rectangle here, and on bent walls the profile is
  // not consulted, so nothing counts as outside.
  if (wall.profile.empty() || wall.bend.radius) return {};
  std::vector<double> crossings;
  for (const geo::Curve& c : wall.profile) {
    const std::vector<geo::Vec> points = c.tessellate();
    for (std::size_t i = 1; i < points.size(); ++i) {
      // Swaps the axes so that u is the coordinate held at the given value and v is the one
      // measured along the line.
      const auto seen = [&](geo::Vec p) { return isVertical ? Vec2{p.x, p.y} : Vec2{p.y, p.x}; };
      const Vec2 a = seen(points[i - 1]), b = seen(points[i]);
      // Testing one side strictly counts a corner lying exactly on the line once, not twice, which
      // keeps the crossings in pairs. It also rules out segments parallel to the line, so the
      // division is never by zero.
      if ((a.u > at) != (b.u > at)) crossings.push_back(a.v + (b.v - a.v) * (at - a.u) / (b.u - a.u));
    }
  }
  std::ranges::sort(crossings);
  // Starts with everything outside, then each pair of crossings takes the stretch between them
  // out. Crossings at 0 and 10 leave what is below 0 and above 10; with no crossings the whole
  // line stays outside and the profile is cut away entirely.
  std::vector<Interval> outside{{-1e300, 1e300}};
  for (std::size_t i = 1; i < crossings.size(); i += 2) {
    outside.back().to = crossings[i - 1] - geo::kNear;  // what ends with the wall is cut as that is
    outside.push_back({crossings[i] + geo::kNear, 1e300});
  }
  return outside;
}

// The solid between two copies of a section.
geo::SolidPtr between(const std::vector<geo::Vec>& from, const std::vector<geo::Vec>& to, ElementId owner, int part,
                      const std::vector<Vec2>& outline) {
  using geo::Vec;
  // Both rings must have the same number of points in the same order, because point i of one is
  // joined to point i of the other.
  const std::size_t n = from.size();
  const Vec way = unit(to[0] - from[0]);
  const bool isTurned = dot(geo::areaVector(from), way) < 0;  // a region runs counterclockwise about the way
  geo::Region region;
  std::vector<geo::Skin> sides;
  for (std::size_t k = 0; k < n; ++k) {
    const std::size_t i = isTurned ? n - 1 - k : k, next = isTurned ? (i + n - 1) % n : (i + 1) % n;
    // The region holds no real coordinates: u carries the index of the point, and the rail
    // callback below turns it back into the two points to join.
    region.outer.push_back({{double(i), 0}, int(k)});
    // Names the side by its edge in the original outline, whichever way the ring is walked. With
    // four points and a turned ring, the first step goes from 3 to 2, which is edge 2. Faces thus
    // keep their origin when the direction flips.
    const std::size_t side = isTurned ? next : i, first = firstOfArch(outline, side);
    sides.push_back({{owner, int(first), part + int(side - first) * kPieceOfArch, geo::Role::side},
                     sweptBy(from[i], from[next], way)});
  }
  const auto cap = [&](const std::vector<Vec>& ring, bool atEnd) {
    const Vec look = geo::areaVector(ring);
    // Both caps must look out of the solid. The ring's area vector follows the way unless it is
    // turned, so it is reversed for the start of an unturned ring and for the end of a turned one.
    return geo::Skin{{owner, 0, part, atEnd ? geo::Role::end : geo::Role::start},
                     geo::Frame::onNormal(ring[0], atEnd == isTurned ? -look : look)};
  };
  return drawOut({&region, 1}, cap(from, false), cap(to, true), sides, [&](Vec2 corner, std::vector<Vec>& rail) {
    rail = {from[std::size_t(corner.u)], to[std::size_t(corner.u)]};
  });
}

}  // namespace

// Level profiles are cut at the wall's joints as the wall is, so those of two walls meet in their corner.
std::vector<geo::SolidPtr> WallProfile::getSolids(const WallShape& wall, bool outerIsLeft, bool* isComplete) const {
  using geo::Vec;
  // Offsets grow to the left, so on the right face moving outwards means subtracting. With a left
  // face at 100 and no wall offset, an outline point at 20 lands at 120 for a moulding and at 80
  // for a reveal, which goes into the wall.
  const bool onLeft = (info.side == WallSide::Exterior) == outerIsLeft;
  const double face = onLeft ? wall.left : wall.right(), out = (onLeft ? 1 : -1), flip = info.isFlipped ? -1 : 1;
  const double inwards = info.type == WallSweepType::Reveal ? -1 : 1, length = wall.length();
  const double begin = info.isVertical || info.from == DistanceMeasuredFrom::Base ? info.distance
                                                                                  : wall.height - info.distance;
  std::vector<Vec2> section;  // offsets, and heights; of an upright profile, places along the wall
  for (const Vec2 p : outline) section.push_back({face + out * (info.wallOffset + inwards * p.u), begin + flip * p.v});
  const Interval own = rangeOf(section, &Vec2::v);
  // The lower edge of the section picks the course, so a profile reaching over two courses takes
  // its joints from the lower one. Where no course holds that edge, the ends of the whole wall
  // serve.
  const auto course = std::find_if(wall.courses.begin(), wall.courses.end(),
                                   [&](const WallCourse& c) { return c.from <= own.from && own.from < c.to; });
  const auto& ends = course == wall.courses.end() ? wall.ends : course->ends;
  const auto cornerOf = [&](std::size_t end) { return wall.line().unrolled(wall.cornerAt(ends[end], face)).v; };
  const bool isRound = wall.bend.radius && !info.isVertical;  // it runs from corner to corner, with square ends
  const Interval whole = isRound ? Interval{cornerOf(0), cornerOf(1)}
                                 : Interval{0, info.isVertical ? wall.height : length};

  std::vector<Interval> pieces{whole};
  for (const HostOpening& o : wall.openings) {
    const Interval along = rangeOf(o.boundary, &Vec2::u), up = rangeOf(o.boundary, &Vec2::v);
    // Openings interrupt the run only where they also meet the profile's width across it. An
    // opening from 1000 to 1900 with a setback of 50 removes 950 to 1950.
    const Interval gap = info.isVertical ? up : along;
    if (info.isCutByInserts && own.meets(info.isVertical ? along : up))
      cutOut(pieces, {gap.from - info.setback, gap.to + info.setback});
  }

  const double most = info.isVertical ? length : wall.height;  // a crown may stand out over the top
  // Drops a profile only if its starting line is off the wall and the section does not reach back
  // onto it. On a wall 3000 high, one starting at 3000 stays even if it fills 3000 to 3100, but
  // one filling 3100 to 3200 from its start at 3100 goes.
  const bool isBeyond = begin > most + geo::kNear ? own.from > most - geo::kNear
                                                  : begin < -geo::kNear && own.to < geo::kNear;
  if (isBeyond) return {};
  // Both edges of the section are probed, slightly inside it, and what is outside at either is
  // cut. The clamp lets a crown above the top be judged by the wall's outline just under the top.
  for (const double edge : {own.from + geo::kNear, own.to - geo::kNear})
    for (const Interval gap : outsideOf(wall, std::clamp(edge, geo::kNear, most - geo::kNear), info.isVertical))
      cutOut(pieces, gap);

  // Null: there is no room for it.
  const auto make = [&](const Interval piece) -> geo::SolidPtr {
    const auto placed = [&](Vec2 p, double to) {
      const Vec2 foot = wall.plan(info.isVertical ? p.v : to, p.u);
      return Vec{foot.u, foot.v, wall.from.z + (info.isVertical ? to : p.v)};
    };
    const auto copy = [&](double to) {
      // Exact comparison is intended: only a piece still ending where the whole run ends follows
      // the joint. Ends made by openings or by the wall's outline give -1 and stay square.
      const int end = to == whole.from ? 0 : to == whole.to ? 1 : -1;
      const bool inJoint = end >= 0 && !info.isVertical && !wall.bend.radius;
      std::vector<Vec> ring;
      // In a joint each point gets its own place along the wall, by its offset from the wall's
      // line, which gives the mitred end.
      for (const Vec2 p : section) ring.push_back(placed(p, inJoint ? ends[std::size_t(end)].at(p.u) : to));
      return ring;
    };
    const std::vector<Vec> from = copy(piece.from), to = copy(piece.to);
    if (isRound) {
      const Vec2 foot{face, 0};
      // The path follows the wall's face at its base, through the middle of the piece to fix the
      // arc; the section already carries the heights.
      const geo::Curve path = geo::Curve::arc(placed(foot, piece.from), placed(foot, piece.to),
                                              placed(foot, (piece.from + piece.to) / 2));
      return sweep({{path}, {}}, std::array{geo::CurveLoop::polygon(from, owner)});
    }
    const Vec way = info.isVertical ? Vec{0, 0, 1} : wall.to - wall.from;
    bool hasRoom = true;  // the joints may leave it none
    // One point that does not advance is enough to give up the piece, since slanted joints on a
    // short wall can cross at one offset and not at another.
    for (std::size_t i = 0; i < from.size(); ++i) hasRoom &= dot(to[i] - from[i], way) > geo::kNear;
    return hasRoom ? between(from, to, owner, info.id, outline) : nullptr;
  };
  std::vector<geo::SolidPtr> solids;
  // Each piece is tried by itself, so a failure loses only that piece. The flag is only ever set
  // to false, so callers must start it as true; a piece without room does not count as a failure.
  for (const Interval piece : pieces) try {
      if (geo::SolidPtr solid = make(piece)) solids.push_back(std::move(solid));
    } catch (const geo::GeometryError&) {
      if (isComplete) *isComplete = false;
    }
  return solids;
}

// --- those of types and of elements

static std::vector<Vec2> outlineOf(const ADocument& document, ElementId profileId) {
  const auto* symbol = document.find<FamilySymbol>(profileId);
  return symbol ? symbol->getProfile() : std::vector<Vec2>();
}

// The type's id is the owner of these profiles, which is how later failures are told apart from
// those of sweep elements. Entries whose profile is missing or empty are left out.
std::vector<WallProfile> profilesOf(const VWall& wall) {
  std::vector<WallProfile> all;
  const WallType* type = wall.document().find<WallType>(wall.typeId);
  for (const WallSweepInfo& info : type ? type->section.sweeps : Arr<WallSweepInfo>())
    if (std::vector<Vec2> outline = outlineOf(wall.document(), info.profileId); !outline.empty())
      all.push_back({type->id(), info, std::move(outline)});
  return all;
}

static WallProfile profileOf(const WallSweep& sweep) {
  const WallSweepAttr* type = sweep.document().find<WallSweepAttr>(sweep.typeId);
  // The sweep's own profile wins if it exists in the document; otherwise the type's is used. The
  // outline may still be empty, and callers test for that.
  const bool isOwn = sweep.document().find(sweep.info.profileId) || !type;
  return {sweep.id(), sweep.info, outlineOf(sweep.document(), isOwn ? sweep.info.profileId : type->profileId)};
}

// Mouldings cut the wall where they reach into it.
std::vector<WallProfile> groovesOf(const VWall& wall) {
  std::vector<WallProfile> all = profilesOf(wall);
  for (const WallSweep* s : wall.document().users<&WallSweep::wallId>(wall.id())) all.push_back(profileOf(*s));
  std::erase_if(all, [](const WallProfile& p) {
    // A negative offset moves the outline from the face into the wall, so a moulding needs both
    // that and its cutting flag.
    const bool cuts = p.info.type == WallSweepType::Reveal || (p.info.cutsWall && p.info.wallOffset < 0);
    return !cuts || p.outline.empty();
  });
  return all;
}

geo::SolidPtr withoutGrooves(const VWall& wall, const WallShape& shape, const geo::SolidPtr& solid,
                             kvx::set<ElementId>* uncut) {
  // The two lists run in parallel: owners[i] is whose tool tools[i] is, and one profile may give
  // several tools.
  std::vector<geo::SolidPtr> tools;
  std::vector<ElementId> owners;
  for (const WallProfile& p : groovesOf(wall))
    for (const geo::SolidPtr& tool : p.getSolids(shape, !wall.flipped))
      tools.push_back(toolOf(p.owner, *tool, false)), owners.push_back(p.owner);
  if (tools.empty()) return solid;
  // All tools are subtracted together first. Only if that fails are they taken one by one, each
  // from what the former left, so that a bad one is skipped and its owner recorded. Profiles whose
  // solids could not be built give no tool and are not recorded here.
  try {
    return combine(*solid, tools, geo::Combine::subtract);
  } catch (const geo::GeometryError&) {}  // one of them; the others can be cut
  geo::SolidPtr rest = solid;
  for (std::size_t i = 0; i < tools.size(); ++i) try {
      rest = combine(*rest, std::array{tools[i]}, geo::Combine::subtract);
    } catch (const geo::GeometryError&) {
      if (uncut) uncut->insert(owners[i]);
    }
  return rest;
}

bool WallSweep::isAllowedOn(const VWall& wall) {
  const WallType* type = wall.document().find<WallType>(wall.typeId);
  return type && type->getKind() == WallKind::Basic && wall.axis && type->getWidth() > 0;
}

ElementId WallSweep::create(ADocument& document, const VWall& wall, const WallSweepAttr& type, WallSweepInfo info) {
  const auto made = document.add<WallSweep>();
  // The type decides whether this is a reveal or a moulding, whatever the caller's info says.
  info.type = type.kind;
  info.isFixed = false;
  made->wallId = wall.id();
  made->typeId = type.id();
  made->levelId = wall.levelId;
  made->info = info;
  // Tested after the ids are filled in, because profileOf reads them from the element and may fall
  // back on the type's profile.
  if (profileOf(*made).outline.empty()) throw ArgumentException("There is no such profile.", "wallSweepInfo");
  return made->id();
}

ElementId WallSweep::getCategoryId() const {
  return info.type == WallSweepType::Reveal ? BuiltInCategory::OST_Reveals : BuiltInCategory::OST_Cornices;
}

void WallSweep::regenerate(ADocument& document) const { Renewed<WallSweep>::note(document, *this); }

// Those that cannot be cut, by the elements and types that they belong to.
static kvx::set<ElementId> uncutGroovesOf(const VWall& wall) {
  // Repeats the wall's cut just to learn which owners fail; the resulting solid is thrown away. A
  // wall without a shape gives an empty set.
  kvx::set<ElementId> uncut;
  try {
    if (const auto shape = wall.document().overview<WallJoints>().getShape(wall))
      withoutGrooves(wall, *shape, wallSolid(*shape), &uncut);
  } catch (const geo::GeometryError&) {}  // the wall itself cannot be made, and says so
  return uncut;
}

static void tellUncut(ADocument& document, const std::vector<ElementId>& about) {
  document.postFailure(FailureMessage(BuiltInFailures::CutFailures::CannotCutGeometryWarn).setFailingElements(about));
}

// Of all walls of a type at once.
static void checkGroovesOfTypes(ADocument& document) {
  // A set, since a wall may be reached both by its own change and through its changed type.
  kvx::set<ElementId> walls;
  const auto isSought = [](const ARuntimeClass& c) {
    return c.isKindOf(classOf<VWall>()) ? c.shaping : fieldsIn<WallType, &HostObjAttr::section>(c);
  };
  document.eachChanged(isSought, [&](const Element& e, bool) {
    // Whatever is not a wall is taken as a WallType without a check, so isSought must not let
    // other classes through.
    if (cast<VWall>(&e)) walls.insert(e.id());
    else if (!static_cast<const WallType&>(e).section.sweeps.empty())
      for (const Element* user : document.users<&Element::typeId>(e.id()))
        if (cast<VWall>(user)) walls.insert(user->id());
  });
  std::map<ElementId, std::vector<ElementId>> uncut;
  for (const ElementId id : walls) {
    const VWall& wall = document.at<VWall>(id);
    const WallType* type = document.find<WallType>(wall.typeId);
    if (!type || type->section.sweeps.empty()) continue;
    const kvx::set<ElementId> owners = uncutGroovesOf(wall);
    // Only failures of the type's own grooves are gathered here, giving one warning per type that
    // lists its walls. Those of sweep elements are told by checkSweeps.
    if (owners.find(type->id()) != owners.end()) uncut[type->id()].push_back(id);
  }
  for (const auto& [type, about] : uncut) tellUncut(document, about);
}

static void checkSweeps(ADocument& document) {
  kvx::set<ElementId> asked;  // all grooves of a wall are cut at once
  Renewed<WallSweep>::each(document, [&](const WallSweep& sweep) {
    const VWall* wall = document.find<VWall>(sweep.wallId);
    const auto shape = wall ? document.overview<WallJoints>().getShape(*wall) : std::nullopt;
    // The wall is asked once, however many of its sweeps were renewed. Owners that are types are
    // passed over, as checkGroovesOfTypes reports them.
    if (shape && asked.insert(wall->id()).second)
      for (const ElementId id : uncutGroovesOf(*wall))
        if (document.find<WallSweep>(id)) tellUncut(document, {id});
    const WallProfile profile = profileOf(sweep);
    // An empty outline is already a failure. Without a wall shape nothing is built, so then only
    // the outline is judged.
    bool isComplete = !profile.outline.empty();
    if (shape && isComplete) profile.getSolids(*shape, !wall->flipped, &isComplete);
    using Failures = BuiltInFailures::CreationFailures;
    const bool isGroove = sweep.info.type == WallSweepType::Reveal;
    if (!isComplete)
      document.postFailure(FailureMessage(isGroove ? Failures::CannotCreateReveal : Failures::CannotCreateCornice)
                               .setFailingElement(sweep.id()));
  });
}
std::span<const Check> WallSweep::getChecks() const {
  static constexpr Check all[]{checkSweeps, checkGroovesOfTypes};
  return all;
}

// The last solids made, together with all the inputs they were made from, so that getGeometry can
// tell whether they still hold.
struct WallSweep::Made {
  WallShape along;
  WallProfile profile;
  bool outerIsLeft;
  std::vector<geo::SolidPtr> solids;
};

geo::RepPtr WallSweep::getGeometry() const {
  const VWall* wall = document().find<VWall>(wallId);
  const auto shape = wall ? document().overview<WallJoints>().getShape(*wall) : std::nullopt;
  const WallProfile profile = profileOf(*this);
  // Reveals have no body of their own; they show only as the cut in the wall. Testing the shape
  // here also guarantees that the wall exists for the lines below.
  if (!shape || profile.outline.empty() || info.type == WallSweepType::Reveal) return nullptr;
  const WallSweepAttr* type = document().find<WallSweepAttr>(typeId);
  std::vector<geo::SolidPtr> solids;
  const bool outerIsLeft = !wall->flipped;
  // Kept solids are reused only if side, wall shape and profile all compare equal. They are stored
  // just for bent walls; straight ones are drawn anew each time.
  if (made_ && made_->outerIsLeft == outerIsLeft && made_->along == *shape && made_->profile == profile)
    solids = made_->solids;
  else {
    solids = profile.getSolids(*shape, outerIsLeft);
    if (shape->bend.radius) made_ = std::make_shared<const Made>(*shape, profile, outerIsLeft, solids);
  }
  geo::Rep rep;
  for (const geo::SolidPtr& solid : solids) {
    // Clears the source in each origin, which getSolids had filled with the sweep's own id.
    rep.nodes.push_back({renamed(*solid, [](geo::Origin o) {
      o.source = {};
      return o;
    })});
    // The sweep's own material counts if it is found in the document, otherwise the type's;
    // without a type the own id stays even if nothing is found.
    rep.nodes.back().material = document().find(info.materialId) || !type ? info.materialId : type->materialId;
  }
  return std::make_shared<const geo::Rep>(std::move(rep));
}

}  // namespace Vantrel::Engine
