/*
 * Works out which element bears each end of a beam, brace or column, and where its line comes to
 * lie because of that. Changes are gathered as notes and read in before a question is answered;
 * put and takeOut keep the numbered members and the grid in step, and forget drops whatever was
 * derived from what changed. Answers are made when asked for: settle picks bearers and hands each
 * member to stand, which records its Stance and its entry among the bearer's leaning. Besides
 * this, hold gives new bearing elements their AnalyticalModel.
 */
#include "engine/analytical/Framework.h"
#include <tuple>
#include "engine/analytical/lying.h"
#include "engine/analytical/surfaces.h"
#include "engine/families/FamilyInstance.h"
#include "engine/footings/ContFooting.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

AnalyticalReach AnalyticalReach::in(const ADocument& document) {
  const StructuralSettings& settings = StructuralSettings::of(document);
  return {settings.analyticalModelHorizontalAutofixTolerance, settings.analyticalModelVerticalAutofixTolerance};
}

Framework::Framework(ADocument& document)
    : Holder(Turn::Framework),
      document_(document),
      reach_(AnalyticalReach::in(document)) {}

// The constructor takes its reach from StructuralSettings, so a document without them is not asked
// for a Framework.
void Framework::beginIn(ADocument& document) {
  if (document.only<StructuralSettings>()) document.overview<Framework>();
}

// --- what is known of each

bool Framework::Member::isSame(const Member& o) const {
  const auto same = [](const std::optional<Lock>& a, const std::optional<Lock>& b) {
    return a.has_value() == b.has_value() && (!a || (a->elementId == b->elementId && a->end == b->end));
  };
  return bone == o.bone && stay == o.stay && isOn == o.isOn && links == o.links && free == o.free &&
         same(locks[0], o.locks[0]) && same(locks[1], o.locks[1]);
}

// Gives -1 for an id that is no member; callers use the same -1 for an end that nobody bears.
int Framework::numberOf(ElementId id) const {
  const auto known = numbers_.find(id.get_IntegerValue());
  return known == numbers_.end() ? -1 : known->second;
}

std::optional<Framework::Member> Framework::read(const Element& e) const {
  // Plain floors have a bone but are no members here, so nothing can come to rest on them.
  if (!bearsNow(e) || boneKindOf(e) == BoneKind::Floor) return {};
  std::optional<Bone> bone = boneOf(e);
  if (!bone) return {};
  Member m{e.id(), std::move(*bone), {}, Stay::of(e)};
  const AnalyticalModel* model = AnalyticalModel::of(e);
  if (model) {
    m.bone = lieAsSaid(e, std::move(m.bone), *model);
    m.isOn = !model->isOff && model->analyzedAs != AnalyzeAs::NotForAnalysis;
    m.links = model->rigidLinks;
  } else m.links = AnalyticalRigidLinksOption::Disabled;
  const ModelRules* rules = model ? model->getRules() : nullptr;
  for (const int end : {0, 1})
    for (const int axis : {0, 1, 2}) {
      const EndRule* rule = rules ? &rules->at(end) : nullptr;
      auto& isFree = m.free[std::size_t(end)][std::size_t(axis)];
      // An end without a rule is free along all axes. With one, an offset other than zero or an
      // adjustment binds all three, whatever the single axes say.
      isFree = !rule || (rule->axis(axis).isFree() && !rule->isAdjusted && geo::toVec(rule->offset) == Vec());
      if (!rule || !rule->isAdjusted) continue;
      // The rule names an analytical model, but the lock keeps the element that model stands for,
      // as members are numbered by element. If the target is not found, the end is neither free
      // nor locked and stays where it is.
      if (const auto* target = document_.find<AnalyticalModel>(rule->targetId))
        m.locks[std::size_t(end)] = Lock{target->elementId, rule->targetEnd};
    }
  geo::Extent box;
  box.add(m.bone.line);
  // The line lies at the foot, so one more point at the top is enough to raise the box to the
  // wall's full height.
  if (m.bone.kind == BoneKind::Wall) box.add(Vec{box.min.x, box.min.y, m.bone.top});
  if (m.bone.kind == BoneKind::FoundationSlab) {
    // The slab's line is a mere dot. Without its corners the grid would find it at its middle
    // alone.
    const geo::Extent around = e.getExtent();
    box.add(Vec{around.min.x, around.min.y, m.bone.top}), box.add(Vec{around.max.x, around.max.y, m.bone.top});
  }
  m.box = box;
  return m;
}

void Framework::note(const Element& e) {
  const auto* model = cast<AnalyticalModel>(&e);
  // A change to a model counts as a change to its element, since read takes rules and links from
  // there.
  const ElementId id = model ? model->elementId : e.id();
  if (!model && !boneKindOf(e)) return;
  if (!model) fresh_.push_back(id);
  // Until the first reading no notes are needed, because that reading goes through all elements
  // anyway. Repeats in a row are dropped here; others do no harm, as put finds nothing changed the
  // second time.
  if (isRead_ && (notes_.empty() || notes_.back() != id)) notes_.push_back(id);
  constexpr std::size_t kMany = 1 << 16;  // then it is as good to begin anew
  if (notes_.size() > kMany) isRead_ = false, notes_ = {};
}

void Framework::readNotes() {
  // The reach decides who can bear whom, so another tolerance makes all earlier answers worthless
  // and everything is read anew.
  if (const AnalyticalReach now = AnalyticalReach::in(document_); !(now == reach_)) reach_ = now, isRead_ = false;
  document_.eachNotRenewed(heard_, [&](const Element& e) { note(e); });  // amid changes
  if (isRead_) {
    for (const ElementId id : std::exchange(notes_, {}))
      if (const Element* e = document_.find(id)) put(*e);
      else takeOut(id);
    return;
  }
  members_.clear(), free_.clear(), numbers_.clear(), notes_.clear();
  grid_ = {};
  tellsReshaped_ = false, reshaped_.clear();
  // With wasAsked_ off, disturb returns at once while the members are put in one by one: nothing
  // has been derived yet that could be wrong. The list fresh_ is left alone, as hold still needs
  // it.
  isRead_ = true, wasAsked_ = false;
  for (const ARuntimeClass* c :
       {&classOf<FamilyInstance>(), &classOf<VWall>(), &classOf<Floor>(), &classOf<ContFooting>()})
    document_.elements().each(*c, [&](const Element& e) { put(e); });
}

void Framework::put(const Element& e) {
  std::optional<Member> now;
  try {
    now = read(e);
  } catch (const std::exception&) {}  // it has no shape just now
  // Covers an element that stopped bearing as well as one whose shape could not be made; both lose
  // their member if they had one.
  if (!now) return takeOut(e.id());
  int number = numberOf(e.id());
  if (number >= 0) {
    Member& known = members_[std::size_t(number)];
    if (known.isSame(*now)) return;
    // The old place is disturbed here and the new one at the end, since a moved member may leave
    // some ends without a bearer and offer itself to others.
    disturb(known.box);
    grid_.move(number, known.box, now->box);
    // Those who lean on it must outlive the exchange, or forget could not reach them.
    now->leaning = std::move(known.leaning);
    now->isKnown = true;  // so that those who lean on it are forgotten, too
    known = std::move(*now);
  } else {
    // Numbers of members taken out are used again, so members_ does not grow with each deletion
    // and redrawing.
    number = free_.empty() ? int(members_.size()) : free_.back();
    if (free_.empty()) members_.emplace_back();
    else free_.pop_back();
    members_[std::size_t(number)] = std::move(*now);
    numbers_[e.id().get_IntegerValue()] = number;
    grid_.insert(number, members_[std::size_t(number)].box);
    // A newcomer is not known yet, and forget passes over such without naming them, so it is named
    // here.
    noteReshaped(e.id());
  }
  forget(number);
  disturb(members_[std::size_t(number)].box);
}

void Framework::takeOut(ElementId id) {
  const int number = numberOf(id);
  if (number < 0) return;
  // A copy, because the slot is emptied below while the grid still needs the box to find the
  // entry. Forgetting has to come before that, too, as it follows the leaning list in the slot.
  const geo::Outline box = members_[std::size_t(number)].box;
  forget(number);
  disturb(box);
  grid_.erase(number, box);
  members_[std::size_t(number)] = {};
  free_.push_back(number);
  numbers_.erase(id.get_IntegerValue());
}

// What comes, goes or changes there may bear the ends of others now, or bear them no more.
void Framework::disturb(const geo::Outline& box) {
  if (!wasAsked_) return;
  // findBearer also asks whether a neighbouring beam has a bearer itself, so an answer can hang on
  // something two reaches away. With a reach of 1 across, a change 1.8 off can still matter.
  const Vec by{2 * reach_.across, 2 * reach_.across, 2 * reach_.up};  // an end may end beside one that misses its own
  std::vector<int> near;
  grid_.eachNear({box.min - by, box.max + by}, [&](int number) { near.push_back(number); });
  for (const int number : near) {
    const Member& m = members_[std::size_t(number)];
    // A strong of -1 counts as an answer, too: it says that nobody was there, which a newcomer may
    // make untrue.
    if (m.isKnown || m.strong[0] || m.strong[1]) forget(number);
  }
}

void Framework::forget(int number) {
  // Walks on from each member to those that lean on it. Where A and B lean on each other, A opens
  // B and B opens A again, but A is no longer known by then, so the walk ends.
  std::vector<int> open{number};
  while (!open.empty()) {
    Member& m = members_[std::size_t(open.back())];
    open.pop_back();
    m.strong = {};
    // One that was not settled has nobody to pass this on to, yet its strong had to go, since
    // findStrong may fill that without settling.
    if (!std::exchange(m.isKnown, false)) continue;
    noteReshaped(m.id);
    for (const int other : std::exchange(m.leaning, {})) open.push_back(other);
  }
}

// --- who bears an end

namespace {
constexpr int kEnds[]{0, 1};
double across(Vec a, Vec b) { return std::hypot(a.x - b.x, a.y - b.y); }
// A point of a line, at that height; beyond its end where it must be.
Vec atHeight(const Curve& line, double z) {
  // For a line from z 0 to z 10 and a height of 12 the factor is 1.2, which puts the point beyond
  // the upper end. A level line has no point at another height and gives its start, which also
  // avoids dividing by almost nothing.
  const Vec from = line.from(), way = line.to() - from;
  return std::abs(way.z) < geo::kNear ? from : from + way * ((z - from.z) / way.z);
}
// 0 or 1: the end beside that point; -1: it lies between them.
int endBeside(const Curve& line, Vec at, const AnalyticalReach& reach) {
  // The start is tried first, so on a line so short that both ends are near, it wins.
  for (const int end : {0, 1})
    if (const Vec tip = end ? line.to() : line.from();
        across(tip, at) <= reach.across && std::abs(tip.z - at.z) <= reach.up)
      return end;
  return -1;
}
}

static geo::Outline around(Vec at, const AnalyticalReach& reach) {
  // Grown by the same small amount that look allows beyond the reach, so that the search does not
  // miss one that look would accept.
  const Vec by{reach.across, reach.across, reach.up};
  return geo::Outline{at - by, at + by}.grown(geo::kNear);
}

struct Framework::Candidate {
  int rank;           // columns and what stands under them, then walls, then beams
  bool isAside;       // a column that does not stand right there
  bool ends;          // there, too
  std::int64_t miss;  // how far the end lies from it, so fine that nobody sees it
  std::int64_t foot;  // of two columns that meet there, the lower one bears
  ElementId id;
  int end = -1;  // that lies beside the end in question
  bool operator<(const Candidate& o) const {
    // The smaller one bears. The fields decide in this order, each only when those before it are
    // equal, and the id comes last so that the outcome does not hang on the order in which the
    // grid yields them.
    return std::tie(rank, isAside, ends, miss, foot, id) < std::tie(o.rank, o.isAside, o.ends, o.miss, o.foot, o.id);
  }
};

// Whether that one could bear an end, and how well. None: it lies too far away, or is none that bears such.
std::optional<Framework::Candidate> Framework::look(const Member& from, int end, int number) const {
  const Member& by = members_[std::size_t(number)];
  // Neither itself, nor one left out of the analysis, nor a brace can bear anything.
  if (&by == &from || !by.isOn || by.bone.kind == BoneKind::Brace) return {};
  const Vec at = from.bone.end(end);
  if (!by.box.intersects(around(at, reach_))) return {};  // as most of them
  const bool isColumn = from.bone.kind == BoneKind::Column;
  const auto within = [&](Vec place, int rank, bool ends, int besideEnd = -1) -> std::optional<Candidate> {
    const double aside = across(at, place), rise = std::abs(at.z - place.z);
    if (aside > reach_.across + geo::kNear || rise > reach_.up + geo::kNear) return {};
    // Rounding makes near misses equal: 1.000001 and 1.000002 both give 100000, and foot and id
    // decide then. Comparing whole numbers also keeps the order consistent, which a tolerance
    // between pairs would not.
    const auto fine = [](double feet) { return std::int64_t(std::llround(feet * 1e5)); };
    const bool isAside = by.bone.kind == BoneKind::Column && aside > geo::kShortCurve;
    return Candidate{rank, isAside, ends, fine(std::hypot(aside, rise)), fine(by.bone.end(0).z), by.id, besideEnd};
  };
  std::optional<Candidate> found;
  switch (by.bone.kind) {
    case BoneKind::Column: {
      const double low = by.bone.end(0).z, high = by.bone.end(1).z;
      if (isColumn) {  // which stands on top of another one
        // The other one must begin below this foot; two columns that start at the same height thus
        // do not bear each other.
        found = low < at.z - geo::kNear ? within(by.bone.end(1), 0, true) : std::nullopt;
        break;
      }
      // With a column from 0 to 10, a beam at 10.5 is measured against the top, a rise of 0.5 that
      // must be within reach. Touching the column at either tip ranks behind touching it in
      // between.
      const double z = std::clamp(at.z, low, high);
      found = within(atHeight(by.bone.line, z), 0, z < low + geo::kNear || z > high - geo::kNear);
      break;
    }
    case BoneKind::Wall: {
      const double low = by.bone.end(0).z;
      const Curve::Foot foot = by.bone.line.closest({at.x, at.y, low});
      // A column has to stand on the wall's top, while a beam may meet the wall at any height from
      // foot to top.
      found = within({foot.point.x, foot.point.y, isColumn ? by.bone.top : std::clamp(at.z, low, by.bone.top)}, 1,
                     false);
      break;
    }
    case BoneKind::Beam: {
      const int beside = endBeside(by.bone.line, at, reach_);
      // Near an end the beam offers that very end and its number. findStrong passes over such
      // offers, and findBearer weighs them later.
      found = within(beside < 0 ? by.bone.line.closest(at).point : by.bone.end(beside), 2, beside >= 0, beside);
      break;
    }
    case BoneKind::Footing:
    case BoneKind::StripFooting:
      found = isColumn ? within(by.bone.line.closest(at).point, 0, false) : std::nullopt;
      break;
    case BoneKind::FoundationSlab:
      // The box is tested first, as fetching the outline means laying the whole sketch onto the
      // slab.
      if (!isColumn || std::abs(at.z - by.bone.top) > reach_.up || !by.box.grown(reach_.up).contains(at)) return {};
      if (const Element* slab = document_.find(by.id); slab && covers(outlineOf(*slab), at))
        found = within({at.x, at.y, by.bone.top}, 0, false);
      break;
    default:
      break;
  }
  const bool stands = found && isThereBeside(document_, by.stay, from.stay);
  return stands ? found : std::nullopt;
}

// Two beams that overlap each end on the way of the other: the earlier one bears.
bool Framework::lapsOver(int number, int other) const {
  const Member &m = members_[std::size_t(number)], &by = members_[std::size_t(other)];
  // True only for the earlier beam of the two. If 10 and 20 overlap, 10 passes over 20 while 20
  // may still rest on 10, so they do not end up bearing each other.
  if (m.bone.kind != BoneKind::Beam || by.bone.kind != BoneKind::Beam || by.id < m.id) return false;
  return std::any_of(std::begin(kEnds), std::end(kEnds), [&](int end) {
    const std::optional<Candidate> c = look(by, end, number);
    return c && c->end < 0;
  });
}

int Framework::findStrong(int number, int end) {
  Member& m = members_[std::size_t(number)];
  std::optional<int>& known = m.strong[std::size_t(end)];
  // Empty means not asked yet, -1 that nobody bears it. The answer is kept until forget clears it,
  // as findBearer asks for it again from neighbouring beams.
  if (known) return *known;
  std::optional<Candidate> best;
  grid_.eachNear(around(m.bone.end(end), reach_), [&](int other) {
    const std::optional<Candidate> c = look(m, end, other);
    // Takes those that are met on their way, not at an end: columns, walls, what lies under
    // columns, and beams between their ends.
    if (c && c->end < 0 && (!best || *c < *best) && !lapsOver(number, other)) best = c;
  });
  known = best ? numberOf(best->id) : -1;
  return *known;
}

// Of two beams that end side by side, one bears the other: that which somebody else bears, or the earlier one.
int Framework::findBearer(int number, int end) {
  const Member& m = members_[std::size_t(number)];
  const bool isColumn = m.bone.kind == BoneKind::Column;
  if (isColumn && end == 1) return -1;  // it stands, and does not hang
  // A strong bearer settles it. A column stops here in any case, since resting beside another's
  // end is a matter for beams and braces.
  if (const int strong = findStrong(number, end); strong >= 0 || isColumn) return strong;
  std::optional<Candidate> best;
  // The neighbours are gathered first, so that the search findStrong makes in the grid does not
  // run inside this one.
  std::vector<int> near;
  grid_.eachNear(around(m.bone.end(end), reach_), [&](int other) { near.push_back(other); });
  for (const int other : near) {
    const std::optional<Candidate> c = look(m, end, other);
    if (!c || c->end < 0 || (best && *best < *c)) continue;
    // Say beams 5 and 8 meet end to end. With nothing under them 8 rests on 5, and 5 on nobody. If
    // a column bears 8 but not 5, then 5 rests on 8, and 8 has already gone to the column above.
    const bool bears = m.bone.kind == BoneKind::Brace || c->id < m.id || findStrong(other, c->end) >= 0;
    if (bears) best = c;
  }
  return best ? numberOf(best->id) : -1;
}

// --- where they come to lie

Vec Framework::placeOn(const Member& by, const Curve& line, const Member& borne, int end) const {
  const Vec at = borne.bone.end(end);
  const bool isColumn = borne.bone.kind == BoneKind::Column;
  switch (by.bone.kind) {
    case BoneKind::Column:
      // Beside a column the beam keeps its height, even above the top, but goes no lower than the
      // foot.
      return isColumn ? line.to() : atHeight(line, std::max(at.z, line.from().z));
    case BoneKind::Wall: {
      const Vec foot = line.closest({at.x, at.y, line.from().z}).point;
      // The inner maximum keeps the upper bound from falling below the lower one, for which
      // std::clamp is undefined.
      return {foot.x, foot.y, isColumn ? by.bone.top : std::clamp(at.z, foot.z, std::max(foot.z, by.bone.top))};
    }
    case BoneKind::FoundationSlab:
      return {at.x, at.y, by.bone.top};
    default:
      // Which end is meant is judged by the bearer's own line, as look did it; the point itself is
      // then taken from the line given, which may have moved.
      const int beside = by.bone.kind == BoneKind::Beam ? endBeside(by.bone.line, at, reach_) : -1;
      return beside < 0 ? line.closest(at).point : beside ? line.to() : line.from();
  }
}

// A column reaches up to the highest beam that lies on it.
double Framework::findTop(int number, double top) {
  const Member& column = members_[std::size_t(number)];
  const Vec head = column.bone.end(1);
  // Starts from the given top, so beams can raise the column but not lower it. With a head at 10
  // and an upward reach of 0.5, beams at 10.2 and 10.3 that rest on it give 10.3, and one at 10.8
  // is left out.
  double highest = top;
  std::vector<int> near;
  grid_.eachNear(around(head, reach_), [&](int other) { near.push_back(other); });
  for (const int other : near) {
    const Member& m = members_[std::size_t(other)];
    if (m.bone.kind != BoneKind::Beam && m.bone.kind != BoneKind::Brace) continue;
    for (const int end : {0, 1})
      if (const Vec at = m.bone.end(end);
          at.z > highest && at.z <= head.z + reach_.up + geo::kNear && across(at, head) <= reach_.across + geo::kNear &&
          (m.free[std::size_t(end)][1] || m.free[std::size_t(end)][2]) && findBearer(other, end) == number)
        highest = at.z;
  }
  return highest;
}

// All that bear each other, by whatever way, stand in one ring: there each goes by the others' lines by themselves. So
// it does not matter who is asked first. Without recursion: rows of beams may be long.
void Framework::settle(int first) {
  struct Step {
    int number, next = 0;
  };
  // This is Tarjan's search for strongly connected components, with way in place of the call stack
  // and open for the members whose ring is not decided yet.
  std::vector<Step> way{{first}};
  std::vector<int> open;
  int order = 0;
  const auto enter = [&](int number) {
    Member& m = members_[std::size_t(number)];
    m.order = m.lowest = ++order;
    m.isOpen = true;
    open.push_back(number);
    for (const int end : {0, 1}) {
      const auto& lock = m.locks[std::size_t(end)];
      const auto& free = m.free[std::size_t(end)];
      const bool looks = free[0] || free[1] || free[2];
      // A lock overrules any search. Without one, only beams, braces and columns look for a
      // bearer, and only at an end with some freedom left; one that is its own bearer counts as
      // having none.
      const int bearer = lock                              ? numberOf(lock->elementId)
                         : isFraming(m.bone.kind) && looks ? findBearer(number, end)
                                                           : -1;
      members_[std::size_t(number)].bearers[std::size_t(end)] = bearer == number ? -1 : bearer;
    }
  };
  enter(first);
  while (!way.empty()) {
    // This reference is void once way grows or shrinks, hence the copy of the number and the
    // continue after the push.
    Step& step = way.back();
    const int number = step.number;
    if (step.next < 2) {
      const int by = members_[std::size_t(number)].bearers[std::size_t(step.next++)];
      // A bearer that is already settled cannot belong to a ring that is still open.
      if (by < 0 || members_[std::size_t(by)].isKnown) continue;
      Member& m = members_[std::size_t(number)];
      // Meeting an open one closes a ring. If A rests on B, B on C and C on A, they get orders 1,
      // 2 and 3; C takes 1 as its lowest and passes it back through B to A.
      if (const Member& bearer = members_[std::size_t(by)]; bearer.isOpen) m.lowest = std::min(m.lowest, bearer.order);
      else {
        enter(by);
        way.push_back({by});
      }
      continue;
    }
    way.pop_back();
    const Member& m = members_[std::size_t(number)];
    if (!way.empty()) {
      Member& outer = members_[std::size_t(way.back().number)];
      outer.lowest = std::min(outer.lowest, m.lowest);
    }
    // Somebody entered earlier belongs to the same ring, so this one waits in open until the
    // search is back there.
    if (m.lowest != m.order) continue;
    std::vector<int> ring;
    do {
      ring.push_back(open.back());
      open.pop_back();
    } while (ring.back() != number);
    // Bearers outside the ring are settled by now, as they were finished first. The ring is marked
    // known only after all in it stand, so that within it each sees the others' bare lines, in
    // whatever order they are taken.
    for (const int one : ring) stand(one, ring.size() > 1 ? m.order : 0);
    for (const int one : ring) members_[std::size_t(one)].isKnown = true, members_[std::size_t(one)].isOpen = false;
  }
}

// Ring: the first number of the ring in which it stands; 0: it stands in none.
void Framework::stand(int number, int ring) {
  const auto& [free, locks, bearers] = [&] {
    const Member& m = members_[std::size_t(number)];
    return std::tuple(m.free, m.locks, m.bearers);
  }();
  const Bone bone = members_[std::size_t(number)].bone;
  Stance stance{.line = bone.line, .ends = {}, .isInRing = ring > 0};
  std::array<Vec, 2> ends{bone.end(0), bone.end(1)};
  for (const std::size_t end : {0, 1}) {
    const int by = bearers[end];
    if (by < 0) continue;
    Member& bearer = members_[std::size_t(by)];
    // Noted for linked ends as well, as their point on the bearer goes stale just the same when it
    // changes.
    bearer.leaning.push_back(number);
    const Curve& line = bearer.isKnown ? bearer.stance.line : bearer.bone.line;  // in a ring, it is not known yet
    const Member& own = members_[std::size_t(number)];
    // A lock that names an end goes to exactly that end; one without goes where placeOn finds the
    // place.
    const bool hasEnd = locks[end] && locks[end]->end >= 0;
    const Vec at = hasEnd ? (locks[end]->end ? line.to() : line.from()) : placeOn(bearer, line, own, int(end));
    Stance::End& made = stance.ends[end];
    made = {bearer.id, at};
    const bool byColumn = bearer.bone.kind == BoneKind::Column && bearer.links == AnalyticalRigidLinksOption::Enabled;
    made.isLinked = own.links == AnalyticalRigidLinksOption::Enabled ||
                    (own.links == AnalyticalRigidLinksOption::FromColumn && byColumn);
    // A rigid link bridges the gap, so the member's own end stays put and just the point on the
    // bearer is recorded.
    if (made.isLinked) continue;
    if (locks[end]) ends[end] = at;
    else if (bone.kind == BoneKind::Column) ends[end] = free[end][2] ? atHeight(bone.line, at.z) : ends[end];
    else {
      // The second axis frees x and y together, the third the height.
      if (free[end][1]) ends[end].x = at.x, ends[end].y = at.y;
      if (free[end][2]) ends[end].z = at.z;
    }
  }
  // Comes after the loop, so that it starts from the top as the loop left it. findTop judges the
  // beams by their bones, not their stances, and so needs none of them settled.
  if (bone.kind == BoneKind::Column && free[1][2]) ends[1] = atHeight(bone.line, findTop(number, ends[1].z));
  if (isFraming(bone.kind)) {
    // If both ends would fall on one point, the line stays as it was and the stance says so
    // through isVoid.
    stance.isVoid = bone.isVoid || distance(ends[0], ends[1]) <= geo::kShortCurve;
    const bool isMoved = !(ends[0] == bone.end(0) && ends[1] == bone.end(1));
    if (isMoved && !stance.isVoid) stance.line = stretched(bone.line, ends[0], ends[1]);
  }
  members_[std::size_t(number)].stance = std::move(stance);
}

// --- for those who ask

const Stance* Framework::find(ElementId member) {
  readNotes();
  const int number = numberOf(member);
  if (number < 0) return nullptr;
  // From here on derived answers exist, and disturb has to look after them.
  wasAsked_ = true;
  if (!members_[std::size_t(number)].isKnown) settle(number);
  return &members_[std::size_t(number)].stance;
}

std::vector<ElementId> Framework::findBorneBy(ElementId bearer) {
  readNotes();
  const int number = numberOf(bearer);
  std::vector<ElementId> all;
  if (number < 0) return all;
  std::vector<int> near;
  const Vec by{reach_.across, reach_.across, reach_.up};
  const geo::Outline box = members_[std::size_t(number)].box;
  grid_.eachNear({box.min - by, box.max + by}, [&](int other) { near.push_back(other); });
  for (const int other : near) {
    const ElementId id = members_[std::size_t(other)].id;
    const Stance& stance = *find(id);
    if (stance.ends[0].bearerId == bearer || stance.ends[1].bearerId == bearer) all.push_back(id);
  }
  // Sorted by id, so that the answer does not depend on how the grid orders its entries.
  std::sort(all.begin(), all.end());
  return all;
}

// Hands out the bones as read, without settling anything: the ends are where they lay before any
// bearer drew them.
void Framework::eachNear(const geo::Outline& box, FunctionRef<void(ElementId, const Bone&)> f) {
  readNotes();
  grid_.eachNear(box, [&](int number) { f(members_[std::size_t(number)].id, members_[std::size_t(number)].bone); });
}

void Framework::noteReshaped(ElementId id) {
  constexpr std::size_t kMost = 1 << 16;  // then it is as good to name all
  // While nobody has asked yet, or after a rebuild, nothing is listed, because eachReshaped will
  // then name all models.
  if (!tellsReshaped_) return;
  reshaped_.push_back(id);
  if (reshaped_.size() > kMost) tellsReshaped_ = false, reshaped_ = {};
}

void Framework::eachReshaped(FunctionRef<void(ElementId)> f) {
  // Notes still waiting may reshape members, so they are read before the list is taken. Taking it
  // whole also lets changes made during f gather for the next call.
  readNotes();
  const std::vector<ElementId> changed = std::exchange(reshaped_, {});
  if (!std::exchange(tellsReshaped_, true))
    return document_.each<AnalyticalModel>([&](const AnalyticalModel& e) { f(e.id()); });
  // Elements that are gone or have no model are passed over; what f receives is the id of the
  // model, not of the element.
  for (const ElementId id : changed)
    if (const Element* e = document_.find(id))
      if (const AnalyticalModel* model = AnalyticalModel::of(*e)) f(model->id());
}

std::vector<ElementId> Framework::hold(bool) {
  // Emptied before the check, so that ids from an undo do not linger and get models later on.
  std::vector<ElementId> fresh = std::exchange(fresh_, {});
  if (!document_.isModifiable()) return {};  // after an undo, say: the models are there already
  std::sort(fresh.begin(), fresh.end());
  fresh.erase(std::unique(fresh.begin(), fresh.end()), fresh.end());
  for (const ElementId id : fresh) {
    const Element* e = document_.find(id);
    // An element may have been deleted since, may bear nothing, or may have its model already; so
    // an element noted several times still gets one.
    if (!e || !bearsNow(*e) || AnalyticalModel::of(*e)) continue;
    const auto made = document_.add<AnalyticalModel>();
    made->elementId = id;
    made->designOptionId = e->designOptionId;
  }
  return {};
}

}  // namespace Vantrel::Engine
