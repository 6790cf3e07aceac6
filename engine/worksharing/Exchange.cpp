#include "engine/worksharing/Exchange.h"
#include "engine/arrays/BaseArray.h"
#include "engine/datums/Level.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/documentFile/endless.h"
#include "engine/elements/fieldTypes.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/Companions.h"
#include "engine/repeats/Repeated.h"
#include "engine/repeats/Repeating.h"
#include "engine/walls/VWall.h"
#include "engine/worksets/worksets.h"

namespace Vantrel::Engine {

static int numberIn(const Database& db, const char* query) {
  Statement row(db, query);
  return row.step() ? row.number(0) : 0;
}

CentralFile::Exchange::Alone::Alone(const CentralFile& central)
    : busy(central.copy_.document().application().service<Busy>()) {
  central.requireFree();
  busy.inode = central.inode_;
}

CentralFile::Exchange::Exchange(ADocument& document, const std::string& user, bool& lacksIds)
    : document_(document),
      copy_(*LocalCopy::of(document)),
      user_(user),
      episodes_(document.names_.episodes()),
      state_(copy_.state),
      moreIds_(document.table_.moreIds),
      group_(document, "Synchronise"),
      central_(copy_),
      alone_(central_),
      change_(central_.db_),
      history_(central_.requireSound()),
      version_(numberIn(db(), "PRAGMA user_version") + 1),
      lacksIds_(lacksIds),
      classes_(ARuntimeClass::all().size(), -1) {
  for (const KnownElement& e : *copy_.known) known_[e.id] = e.content;
  DocumentFile::requireReadable(db());
  Statement row(db(), "SELECT digest FROM document");
  row.step();
  digest_ = Digest(row.bytes(0));
  Digest unused;
  stored_ = Owner(new StoredClasses(db(), unused));
  group_.start();
  document.table_.moreIds = [this] { return throwWithoutIds(); };
}

IdRange CentralFile::Exchange::throwWithoutIds() {
  lacksIds_ = true;
  throw InvalidOperationException("A synchronisation makes more elements than there are ids.");
}

CentralFile::Exchange::~Exchange() {
  document_.table_.moreIds = moreIds_;
  if (isDone_) return;
  document_.names_.setEpisodes(episodes_);
  document_.names_.endEpisode();
  copy_.know(state_);
}

// A number that changes whenever somebody changes the element; data gets all that it says. What it shows of an outside
// file, as a linked drawing does, nobody has changed.
std::uint64_t CentralFile::Exchange::contentOf(const Element& e, Writer& data) {
  const auto sum = [&](const Element& of) {
    data.bytes().clear();
    writeFields(of, data);
    Digest digest;
    digest.add(Digest::Element, 0, 0, data.bytes(), of.getRuntimeClass().name);
    return digest.sum();
  };
  if (!getShownFields(e)) return sum(e);
  const std::uint64_t content = sum(*withoutShown(e));
  sum(e);
  return content;
}
bool CentralFile::Exchange::hasChanged(const Element& before, const Element* now) {
  if (!getShownFields(before)) return true;
  Writer data;
  return now ? contentOf(before, data) != contentOf(*now, data) : getShownFields(before) != kAllFields;
}

Arr<KnownElement> CentralFile::Exchange::contentsOf(const ADocument& document) {
  Arr<KnownElement> all;
  Writer data;
  document.elements().each([&](const Element& e) {
    if (!isPersonal(e)) all.appendOne({e.id().get_IntegerValue(), contentOf(e, data)});
  });
  return all;
}

std::string CentralFile::Exchange::describeClasses() {
  Digest digest;
  digest.add(Digest::Class, 2, 0, "contents");  // another number whenever contentOf means something else
  for (const auto& c : ARuntimeClass::all()) digest.add(Digest::Class, 0, 0, c->name, describe(*c));
  return std::to_string(digest.sum());
}

// Since both sides were brought together, the program has learned new fields: so no element has the content any more by
// which it is known. Of what has not changed in the central model since, that is worked out anew from there.
void CentralFile::Exchange::knowAgain() {
  Statement row(db(), "SELECT id, class, data FROM element JOIN share USING(id) WHERE version <= ?");
  for (row.bind(1, copy_.version); row.step();)
    if (const auto known = known_.find(row.number(0)); known != known_.end())
      known->second = contentOf(*stored_->read(row.number(1), row.bytes(2)), data_);
}

// The episodes of both sides, by which both know the lasting names of all elements.
std::vector<Episode> CentralFile::Exchange::episodesOfBoth() const {
  Statement row(db(), "SELECT episodes FROM document");
  row.step();
  std::vector<Episode> all = document_.names_.episodes();
  const auto inOrder = [](const Episode& a, const Episode& b) {
    return a.firstId != b.firstId ? a.firstId < b.firstId : a.guid < b.guid;
  };
  for (Reader r(row.bytes(0)); !r.done();) all.push_back(r.get<Episode>());
  std::sort(all.begin(), all.end(), inOrder);
  const auto same = [](const Episode& a, const Episode& b) { return a.guid == b.guid; };
  all.erase(std::unique(all.begin(), all.end(), same), all.end());
  return all;
}
void CentralFile::Exchange::joinEpisodes() {
  document_.names_.setEpisodes(episodesOfBoth());
  Writer joined;
  for (const Episode& e : document_.names_.episodes()) joined.put(e);
  Statement row(db(), "SELECT format, document.next, identity, episodes, given.next FROM document, given");
  row.step();
  const int next = row.number(4);
  digest_.drop(Digest::Document, row.number(0), row.number(1), row.bytes(2), row.bytes(3));
  digest_.add(Digest::Document, row.number(0), next, row.bytes(2), joined.bytes());
  row.reset();
  Statement(db(), "UPDATE document SET next = ?, episodes = ?, digest = ?")
      .run(next, std::string_view(joined.bytes()), digest_.bytes());
}

// --- what others have done

// In this order, as each step counts on those before it: who is there (what comes back or stays, before anything is
// deleted), what belongs together, what has which name, and where all of it stands. See exchange.md.
void CentralFile::Exchange::take() {
  document_.names_.setEpisodes(episodesOfBoth());  // who hears of what comes can name it already
  if (LocalCopy::of(document_)->classes != describeClasses()) knowAgain();  // else all would seem to be changed
  findDeleted();  // whoever has lost no more than these names was not changed: merge asks that
  std::vector<ElementId> taken, asThere, missing, gone;
  Statement row(db(),
                "SELECT s.id, e.id IS NULL, class, data FROM share s LEFT JOIN element e ON e.id = s.id "
                "WHERE version > ? OR s.id IN (SELECT id FROM owner WHERE name <> ?)");
  row.bind(1, copy_.version);
  row.bind(2, std::string_view(user_));
  while (row.step()) {
    const ElementId id(row.number(0));
    Owner<Element> theirs = row.number(1) ? nullptr : stored_->read(row.number(2), row.bytes(3));
    const Element* here = document_.find(id);
    if (const Element* any = theirs ? theirs.ptr() : here; any && isPersonal(*any)) continue;
    const std::uint64_t now = theirs ? contentOf(*theirs, data_) : 0, ours = here ? contentOf(*here, data_) : 0;
    const std::uint64_t before = std::exchange(known_[id.get_IntegerValue()], now);
    changedThere_.insert(id);
    if (ours == now) continue;
    const bool isNew = theirs && !here && before == 0;
    if (theirs && !here && (!isNew || deleted_.contains(theirs->groupId))) {
      deleted_.insert(id);
      missing.push_back(id);
      continue;
    }
    if (!theirs) {
      if (ours != before) lost_.insert(id);
      gone.push_back(id);
      continue;
    }
    if (here && ours != before) both_.insert(id), theirs = merge(*here, std::move(theirs), before, now);
    if (!theirs) continue;
    taken.push_back(id);
    if (!both_.contains(id) || contentOf(*theirs, data_) == now) asThere.push_back(id);
    put(id, std::move(theirs));
  }
  if (taken.empty() && missing.empty() && gone.empty()) return leadOutsideFiles();
  own_ = ownChanges();  // now that theirs are here, these are what is left
  std::erase_if(missing, [&](ElementId id) { return isRepeated(id); });
  bringBack(taken, missing);  // before mend, which would delete those that need them
  taken.insert(taken.end(), back_.begin(), back_.end());
  const std::vector<ElementId> going = keep(gone);
  partFromTwins(going);  // before they are deleted, or they would go in all places of their group
  removeWherePossible(going);
  mend(taken);  // now that all have come and gone
  reunite(taken);
  removeLeftOver();  // behind reunite: it forgets how groups were here
  joinAgain(taken);
  moveAside();
  joinSameThings(taken);
  renameOwn(taken);  // what was there twice is one by now, and needs no second name
  leadOutsideFiles();
  learnWhereTheyStand(asThere);  // before walls are asked whom they meet: that depends on their heights
  learnWhereTheyLie(asThere);
  learnRows(taken);  // last: rows repeat what stands by now
}

// What stands on a level goes up when that does: see GroundBelow. What others have drawn has done so in their copy, if
// they have raised the level, and must not do it again here. If the level was raised here, it has not done so yet.
void CentralFile::Exchange::learnWhereTheyStand(const std::vector<ElementId>& asThere) {
  std::vector<std::pair<const Level*, double>> raised;  // here
  bool areRaisedThere = false;
  for (const ElementId id : asThere) areRaisedThere |= document_.find<Level>(id) != nullptr;
  for (const ElementId id : own_) {
    const auto* level = document_.find<Level>(id);
    const Owner<Element> row = level ? readTheirs(id) : nullptr;
    const auto* theirs = cast<Level>(row.ptr());
    if (!theirs || theirs->elevation == level->elevation) continue;
    raised.emplace_back(level, level->elevation);
    document_.edit(*level)->elevation = theirs->elevation;
  }
  if (raised.empty() && !areRaisedThere) return;
  {
    const ADocument::APILimitationSetter still(document_, ADocument::Changing);
    for (const ElementId id : asThere)
      if (const Element* e = document_.find(id); e && document_.find<Level>(e->levelId)) try {
          e->regenerate(document_);
        } catch (const std::exception&) {}  // it is renewed with all others, which says why
  }
  for (const auto& [level, elevation] : raised) document_.edit(*level)->elevation = elevation;
}

// Doors count from the start of their wall. Where one has drawn a door and the other has given its wall another length,
// the door stays where it was drawn.
static void stayOn(const Insert& insert, const geo::Curve& drawnOn) {
  const geo::Curve& line = *insert.document().at<HostObj>(insert.hostId).getCurve();
  if (std::abs(drawnOn.length() - line.length()) < geo::kNear) return;
  const geo::Vec at = drawnOn.at(drawnOn.parameterAt(insert.along)).point;
  insert.document().edit(insert)->along = line.length(line.start(), line.closest(at).parameter);
}

// Seen from above: a facade may begin storeys below what ends at it.
static bool runsThrough(const geo::Curve& line, geo::Vec at) {
  at.z = line.from().z;
  return line.closest(at).distance < geo::kNear;
}
// Where one has drawn a wall up to another, which has gone aside meanwhile, it ends there again, and no room opens.
static void meetAgain(const VWall& wall, const VWall& other, const geo::Curve& drawnTo) {
  const geo::Curve &own = *wall.axis, &now = *other.axis;
  const auto *line = std::get_if<geo::Line>(&own.shape()), *there = std::get_if<geo::Line>(&now.shape());
  const double height = wall.getFoot() - other.getFoot();
  if (!line || !there || height < -geo::kNear || height > other.height - geo::kNear) return;
  for (const bool isStart : {true, false}) {
    const geo::Vec end = isStart ? own.from() : own.to(), from = isStart ? own.to() : own.from();
    if (!runsThrough(drawnTo, end) || runsThrough(now, end)) continue;
    const geo::Vec across = cross(there->direction, {0, 0, 1});
    const double way = dot(line->direction, across);
    if (std::abs(way) < 0.1) continue;
    const geo::Vec to = end + line->direction * (dot(there->origin - end, across) / way);
    if (!runsThrough(now, to) || dot(to - from, unit(end - from)) < geo::kShortCurve) continue;
    return wall.document().edit(wall)->setCurve(isStart ? geo::Curve::line(to, from) : geo::Curve::line(from, to));
  }
}

void CentralFile::Exchange::learnWhereTheyLie(const std::vector<ElementId>& asThere) {
  const std::set<ElementId> theirs(asThere.begin(), asThere.end());
  const auto isOwn = [&](ElementId id) { return own_.contains(id) && !theirs.contains(id); };
  using Lines = std::map<ElementId, Shared<geo::Curve>>;  // of hosts, as they were where the other side has drawn
  Lines goneThere, goneHere;
  const auto note = [&](Lines& gone, ElementId id, const Shared<geo::Curve>& before) {
    const auto* host = document_.find<HostObj>(id);
    if (host && before && host->getCurve() && !(*before == *host->getCurve())) gone[id] = before;
  };
  for (const auto& [id, line] : lines_) note(goneThere, id, line);
  for (const ElementId id : own_)
    if (isOwn(id) && document_.find<HostObj>(id))
      if (const Owner<Element> before = readTheirs(id)) note(goneHere, id, before->getCurve());
  // Who has the same line on both sides has not been drawn to anything: what held him back holds him still.
  const auto isDrawnThere = [&](const Element& e) {
    const auto before = lines_.find(e.id());
    return before == lines_.end() || !(*before->second == *e.getCurve());
  };
  const auto isDrawnHere = [&](const Element& e) {
    const Owner<Element> theirs = readTheirs(e.id());
    return !theirs || !(*theirs->getCurve() == *e.getCurve());
  };
  const auto follow = [&](ElementId id, const Lines& gone, FunctionRef<bool(const Element&)> isDrawn) {
    const Element* e = gone.empty() ? nullptr : document_.find(id);
    const auto* insert = cast<Insert>(e);
    if (const auto host = insert ? gone.find(insert->hostId) : gone.end(); host != gone.end())
      stayOn(*insert, *host->second);
    if (const auto* wall = cast<VWall>(e); wall && wall->axis && wall->groupId == ElementId() && isDrawn(*wall))
      for (const auto& [other, line] : gone)
        if (const auto* met = other == id ? nullptr : document_.find<VWall>(other)) meetAgain(*wall, *met, *line);
  };
  for (const ElementId id : own_)
    if (isOwn(id)) follow(id, goneThere, isDrawnHere);
  for (const ElementId id : asThere) follow(id, goneHere, isDrawnThere);
}

// Others have made a row of something that was changed here. It takes all as it stands for what is alike; then what was
// done here is an edit like any other, and goes to all of its places.
void CentralFile::Exchange::learnRows(const std::vector<ElementId>& taken) {
  for (const ElementId id : taken) {
    const auto* row = both_.contains(id) ? nullptr : document_.find<BaseArray>(id);
    std::vector<ElementId> changed = row ? row->getMemberIds() : std::vector<ElementId>();
    std::erase_if(changed, [&](ElementId member) { return !own_.contains(member); });
    if (changed.empty()) continue;
    document_.elements();  // has noted all that came
    {
      const ADocument::APILimitationSetter still(document_, ADocument::Changing);
      row->conform();
    }
    for (const ElementId member : changed) {
      *document_.edit(*document_.find(member));
      document_.overview<Repeated>().changed(*document_.find(member));
    }
  }
}

void CentralFile::Exchange::put(ElementId id, Owner<Element> theirs) {
  if (const Element* here = document_.find(id)) {
    if (cast<HostObj>(here)) lines_.try_emplace(id, here->getCurve());
    if (cast<Repeating>(here)) gaveWay_.try_emplace(id, ARuntimeClass::copyOf(*here));
    if (&here->getRuntimeClass() != &theirs->getRuntimeClass())  // no id has two meanings
      throw InvalidDataStreamException("The central model has another element of the id " + id.ToString() +
                                       " than this document. Save your work under another name and open it anew.");
    Element& writable = *document_.edit(*here);
    writable.getRuntimeClass().swapFields(writable, *theirs);
  } else document_.insert(std::move(theirs), id);
}

// A group or an array that has become as the others have it leaves behind what it had placed here. That goes, too: else
// it would be news in each of its places, and all of them would repeat it, at every synchronisation anew. What has come
// to stand in a row stays in its first place alone, from which the others get it again.
void CentralFile::Exchange::removeLeftOver() {
  std::vector<ElementId> leftOver, repeated;
  for (const auto& [id, before] : std::exchange(gaveWay_, {})) {
    const auto* whole = document_.find<Repeating>(id);
    const std::vector<ElementId> ids = whole ? whole->getPlacedIds() : std::vector<ElementId>();
    const std::set<ElementId> now(ids.begin(), ids.end());
    // Where its members were exchanged for others here, these are all that is left.
    if (std::none_of(ids.begin(), ids.end(), [&](ElementId member) { return document_.find(member); })) continue;
    std::set<ElementId> staying;
    const auto isHere = [&](ElementId other) { return now.contains(other) || staying.contains(other); };
    const auto stays = [&](ElementId placed) {
      const Element* e = isHere(placed) || known_.contains(placed.get_IntegerValue()) ? nullptr
                                                                                      : document_.find(placed);
      return e && isCarried(*e, isHere) && staying.insert(placed).second;
    };
    const auto* row = cast<BaseArray>(before.ptr());
    if (row && !row->positions.empty())
      while (std::ranges::count_if(row->positions[0].slots.ids(), stays) > 0) {}  // a door, then what stands in that
    for (const ElementId placed : static_cast<const Repeating&>(*before).getPlacedIds()) {
      if (isHere(placed) || known_.contains(placed.get_IntegerValue())) continue;
      leftOver.push_back(placed);
      if (row && staying.contains(row->findAt({0, row->findSeat(placed)->slot}))) repeated.push_back(placed);
    }
  }
  removeWherePossible(leftOver);
  for (const ElementId id : repeated) lost_.erase(id);
}

// Deletes these elements, but for those that cannot go. What was made here may go with them, and is lost then. What the
// document keeps for itself and others have erased goes, too, though no user could delete it.
void CentralFile::Exchange::removeWherePossible(const std::vector<ElementId>& ids) {
  const auto isErased = [&](ElementId id) {
    const auto* kept = document_.find<InternalElement>(id);
    return kept && kept->getNeeded() == Needed::ByItsWhole;
  };
  const auto remove = [&](const std::vector<ElementId>& all) {
    for (const ElementId gone : document_.remove(all))
      if (known_.find(gone.get_IntegerValue()) == known_.end()) lost_.insert(gone);
  };
  // All at once, as a rule: a room goes with its members, which would go in all other rooms if they went alone.
  std::vector<ElementId> left;
  std::ranges::copy_if(ids, std::back_inserter(left), [&](ElementId id) { return document_.find(id); });
  if (left.empty()) return;
  if (document_.canDelete(left)) return remove(left);
  std::ranges::stable_partition(left, [&](ElementId id) { return document_.find<Repeating>(id) != nullptr; });
  for (const ElementId id : left)
    if (document_.canDelete({id}) || isErased(id)) remove({id});
}

// What came from there may refer to what was deleted here.
void CentralFile::Exchange::mend(const std::vector<ElementId>& taken) {
  std::vector<ElementId> orphans;
  const auto isGone = [&](ElementId id) { return id.get_IntegerValue() >= 0 && !document_.find(id); };
  for (const ElementId id : taken)
    if (const Element* e = document_.find(id))
      for (const Field& f : e->getRuntimeClass().links) {
        bool lacks = false;
        f.eachId(*e, [&](ElementId target) { lacks |= isGone(target); });
        if (!lacks) continue;
        if (f.role().dies) orphans.push_back(id);
        f.type->mapIds(f.of(*document_.edit(*e)),
                       [&](ElementId target) { return isGone(target) ? ElementId() : target; });
      }
  removeWherePossible(orphans);
}

// --- what a model has once

// Settings of which a document has one are the same thing, too, whatever they say.
static bool isSameThing(const Element& a, const Element& b) {
  return a.isSameThingAs(b) || isThereOnce(a.getRuntimeClass());
}

// Both sides may have made the same thing, as a parameter of the office's file. What names the own one goes on with
// theirs; and then it may be the same as something of theirs, too.
void CentralFile::Exchange::joinSameThings(const std::vector<ElementId>& taken) {
  std::map<const ARuntimeClass*, std::vector<ElementId>> theirs;
  for (const ElementId id : taken)
    if (const Element* e = document_.find(id); e && isSameThing(*e, *e)) theirs[&e->getRuntimeClass()].push_back(id);
  if (theirs.empty()) return;
  for (const ElementId id : own_) {  // of two that both sides know, each has chosen one, as another default zone
    const Element* e = known_.contains(id.get_IntegerValue()) ? document_.find(id) : nullptr;
    const auto others = e ? theirs.find(&e->getRuntimeClass()) : theirs.end();
    if (others == theirs.end() || std::ranges::none_of(others->second, [&](ElementId other) {
          return other != id && e->isSameThingAs(*document_.find(other));
        }))
      continue;
    put(id, readTheirs(id));
    lost_.insert(id);
  }
  std::vector<ElementId> own;
  document_.elements().each([&](const Element& e) {
    if (!known_.contains(e.id().get_IntegerValue()) && !isPersonal(e) && theirs.contains(&e.getRuntimeClass()))
      own.push_back(e.id());
  });
  // What belongs to something that they do not have is nothing of theirs.
  const auto isOwn = [&](const Element& e) {
    bool is = false;
    for (const Field& f : e.getRuntimeClass().links)
      if (f.role().dies)
        f.eachId(e, [&](ElementId to) { is |= to.get_IntegerValue() >= 0 && !known_.contains(to.get_IntegerValue()); });
    return is;
  };
  std::vector<std::pair<ElementId, ElementId>> pairs;
  const auto join = [&](ElementId id) {
    const Element& e = *document_.find(id);
    if (isOwn(e)) return false;
    std::vector<ElementId>& all = theirs[&e.getRuntimeClass()];
    const auto same = std::ranges::find_if(all,
                                           [&](ElementId other) { return isSameThing(e, *document_.find(other)); });
    if (same == all.end()) return false;
    const ElementId goesOn = *same;
    pairs.emplace_back(id, goesOn);
    std::set<std::pair<ElementId, const Field*>> users;
    document_.elements().eachUser(id, [&](const Element& user, const Field& f) { users.emplace(user.id(), &f); });
    for (const auto& [user, f] : users)
      f->type->mapIds(f->of(*document_.edit(*document_.find(user))),
                      [&](ElementId named) { return named == id ? goesOn : named; });
    return true;
  };
  while (std::erase_if(own, join) > 0) {}
  std::vector<ElementId> gone;
  for (const auto& [id, goesOn] : pairs) {
    joinValues(*document_.find(id), *document_.find(goesOn));
    gone.push_back(id);
  }
  if (!gone.empty()) document_.remove(gone);
}

// Of a thing that both have made, each may have said something: the one that is left gets both.
void CentralFile::Exchange::joinValues(const Element& own, const Element& theirs) {
  const Element& unsaid = *own.getRuntimeClass().prototype;
  const FieldSet shown = getShownFields(own);
  for (const Field& f : own.getRuntimeClass().fields) {
    if (f.bit & shown || f.equal(own, unsaid) || f.equal(own, theirs)) continue;
    if (f.equal(theirs, unsaid)) f.type->swap(f.of(*document_.edit(theirs)), f.of(*document_.edit(own)));
    else lost_.insert(theirs.id());
  }
}

// Both sides may have given one name or number to something. What others have given keeps it.
void CentralFile::Exchange::renameOwn(const std::vector<ElementId>& taken) {
  kvx::map<std::string, Arr<ElementId>> names, numbers;
  for (const ElementId id : taken)
    if (const Element* e = document_.find(id)) {
      if (canBeNamed(*e) && !e->getName().empty()) names[e->getName()].appendOne(id);
      if (const std::string* number = getNumber(*e); number && !number->empty()) numbers[*number].appendOne(id);
    }
  std::vector<ElementId> renamed;
  const auto isMet = [&](const auto& all, const std::string& what, auto isAmong) {
    const auto same = all.find(what);
    return same != all.end() &&
           std::ranges::any_of(same->second, [&](ElementId id) { return isAmong(*document_.find(id)); });
  };
  for (const ElementId id : own_) {
    const Element* e = back_.contains(id) ? nullptr : document_.find(id);  // what is back has its name from there
    if (!e || isPersonal(*e)) continue;
    const bool hasName = canBeNamed(*e) &&
                         isMet(names, e->getName(), [&](const Element& other) { return e->isNamedAmong(other); });
    if (hasName) assignName(*e, nextName(e->getName(), [&](const std::string& name) { return isNameFree(*e, name); }));
    const std::string* number = getNumber(*e);
    const bool hasNumber = number && isMet(numbers, *number, [&](const Element& other) {
                             return other.ownerViewId == e->ownerViewId && other.getCategoryId() == e->getCategoryId();
                           });
    if (hasNumber) makeNumberUnique(*e);
    if (hasName || hasNumber) renamed.push_back(id);
  }
  if (!renamed.empty())
    document_.postFailure(
        FailureMessage(BuiltInFailures::WorksharingFailures::DuplicateNamesChanged).setFailingElements(renamed));
}

// In the central model, a tool may have led links to files elsewhere: see TransmissionData.
void CentralFile::Exchange::leadOutsideFiles() {
  const OutsideFiles files = DocumentFile::outsideFiles(db());
  for (const auto& [id, entry] : files.entries) {
    const Element* e = same(entry.desired, entry.lastSaved) ? nullptr : document_.find(id);
    const OutsideFile* file = e ? outsideFileOf(*e) : nullptr;
    if (!file) continue;
    if (!same(*file, entry.desired)) const_cast<OutsideFile&>(*outsideFileOf(*document_.edit(*e))) = entry.desired;
    known_[id.get_IntegerValue()] = 0;  // its row there does not say so yet
  }
}

// --- what cannot stand together

std::vector<ElementId> CentralFile::Exchange::lost() const {
  std::set<ElementId> all = lost_;
  all.insert(back_.begin(), back_.end());
  return {all.begin(), all.end()};
}

std::vector<std::string> CentralFile::Exchange::describeLost() {
  std::vector<ElementId> changed, gone, bereft;
  for (const ElementId id : lost_)
    if (!back_.contains(id)) (document_.find(id) ? changed : gone).push_back(id);
  const auto isGone = [&](ElementId id) { return !document_.find(id); };
  for (const auto& [id, noted] : notes_)
    if (!isGone(id) && std::ranges::any_of(noted, isGone)) bereft.push_back(id);
  std::vector<std::string> all;
  const auto tell = [&](const std::string& what, const std::vector<ElementId>& ids) {
    constexpr std::size_t kMost = 20;
    std::vector<ElementId> shown;  // by names that he knows
    std::ranges::copy_if(ids, std::back_inserter(shown), [&](ElementId id) {
      const Element* e = document_.find(id);
      return e && !e->getRuntimeClass().internal && e->getNeeded() != Needed::ByItsWhole;
    });
    if (shown.empty()) shown = ids;
    if (shown.empty()) return;
    std::string names;
    for (std::size_t i = 0; i < shown.size() && i < kMost; ++i)
      names += (i ? ", " : " ") + describeElement(document_, shown[i]);
    if (shown.size() > kMost) names += " and " + std::to_string(shown.size() - kMost) + " more";
    all.push_back(what + names);
  };
  tell("Others have changed these elements, too. They are as the others have them:", changed);
  tell("Others use these elements. They are back:", {back_.begin(), back_.end()});
  tell("Others have deleted these elements. They stay, as something needs them that was done here:",
       {kept_.begin(), kept_.end()});
  tell("Others have deleted something of which these elements speak. They say less now:", bereft);
  tell("Others have taken the places of these elements. They have got others:", {moved_.begin(), moved_.end()});
  document_.withDeleted(0,
                        [&] { tell("Others have deleted these elements, or what they need. They are gone:", gone); });
  return all;
}

std::set<ElementId> CentralFile::Exchange::ownChanges() {
  std::set<ElementId> own;
  document_.elements().each([&](const Element& e) {
    const auto known = known_.find(e.id().get_IntegerValue());
    if (!isPersonal(e) && (known == known_.end() || known->second != contentOf(e, data_))) own.insert(e.id());
  });
  for (const auto& [id, content] : known_)
    if (content && !document_.find(ElementId(id))) own.insert(ElementId(id));
  return own;
}

// The own changes among these elements, else among those from which they follow, and so on; else all.
std::vector<ElementId> CentralFile::Exchange::nearest(std::vector<ElementId> failing,
                                                      const std::set<ElementId>& own) const {
  std::set<ElementId> met(failing.begin(), failing.end());
  while (!failing.empty()) {
    std::vector<ElementId> changed, next;
    const auto meet = [&](ElementId id) {
      if (met.insert(id).second) next.push_back(id);
    };
    for (const ElementId id : failing) {
      if (own.find(id) != own.end()) changed.push_back(id);
      const Element* e = document_.find(id);
      if (!e) continue;
      for (const Field& f : e->getRuntimeClass().uses) f.eachId(*e, meet);
      document_.elements().eachUser(id, &LinkRole::shapes, [&](const Element& user, const Field&) { meet(user.id()); });
    }
    if (!changed.empty()) return changed;
    failing = std::move(next);
  }
  return {own.begin(), own.end()};
}

// Makes these what the central model says, and all that cannot do without them as they are here.
void CentralFile::Exchange::giveWay(std::vector<ElementId> ids) {
  std::set<ElementId> met(ids.begin(), ids.end());
  const auto meet = [&](ElementId id) {
    if (met.insert(id).second) ids.push_back(id);
  };
  std::vector<ElementId> made, there;  // here: the others do not know them; not here any more
  for (std::size_t i = 0; i < ids.size(); ++i) {
    const ElementId id = ids[i];
    Owner<Element> theirs = readTheirs(id);
    if (theirs && document_.find(id)) put(id, std::move(theirs));
    else if (theirs) deleted_.insert(id), there.push_back(id);
    else if (document_.find(id)) {
      made.push_back(id);
      document_.elements().eachUser(id, [&](const Element& user, const Field& f) {
        if (f.role().holds || known_.find(user.id().get_IntegerValue()) != known_.end()) meet(user.id());
      });
    }
  }
  bringBack(ids, there);
  removeLeftOver();
  removeWherePossible(made);
  ids.insert(ids.end(), back_.begin(), back_.end());
  mend(ids);
  lost_.insert(ids.begin(), ids.end());
}

// Whether the model can be brought up to date, with all that groups and rows repeat, as the commit is going to ask. If
// not, what was made on the way goes again: else it would count as one's own work from now on.
bool CentralFile::Exchange::settles(std::vector<ElementId>& failing) {
  SubTransaction trial(document_);
  trial.start();
  if (FailuresAccessor::settle(document_) != Err::None) {
    failing = document_.unfinished();
    trial.rollBack();
    return false;
  }
  trial.commit();
  for (const auto& [id, noted] : notes_)
    if (!document_.find(id)) lost_.insert(id);
  return true;
}

// Each change gives way once. What regeneration itself has made meanwhile, as an array does, is nobody's: to take that
// back would only bring it up anew.
void CentralFile::Exchange::reconcile() {
  constexpr int kMostRounds = 16;
  const ElementTable::Moment start = document_.elements().now();
  std::set<ElementId> tried;
  for (int round = 1;; ++round) {
    // Each put one group into the other, say. Until that has an end, nobody may ask for shapes.
    std::vector<ElementId> failing = findEndless(document_);
    const bool isEndless = !failing.empty();
    if (!isEndless && settles(failing)) return;
    std::set<ElementId> own = ownChanges();
    std::erase_if(own, [&](ElementId id) { return start.isBefore(id) || tried.contains(id); });
    if (own.empty() || round > kMostRounds) {
      if (!isEndless) return DocumentFile::acceptUnfinished(document_);  // as the others have it
      if (round > kMostRounds) throw InvalidDataStreamException("Elements of the central model hang on themselves.");
      removeWherePossible(failing);
      continue;
    }
    const std::vector<ElementId> ids = round < kMostRounds ? nearest(std::move(failing), own)
                                                           : std::vector(own.begin(), own.end());
    tried.insert(ids.begin(), ids.end());
    giveWay(ids);
  }
}

// --- what was done here

int CentralFile::Exchange::numberOf(const ARuntimeClass& c) {
  int& number = classes_[c.number];
  if (number >= 0) return number;
  const std::string fields = describe(c);
  Statement known(db(), "SELECT id FROM class WHERE name = ? AND fields = ?");
  known.bind(1, std::string_view(c.name));
  known.bind(2, std::string_view(fields));
  if (known.step()) return number = known.number(0);
  number = numberIn(db(), "SELECT max(id) + 1 FROM class");
  digest_.add(Digest::Class, number, 0, c.name, fields);
  Statement(db(), "INSERT INTO class VALUES(?, ?, ?)").run(number, std::string_view(c.name), std::string_view(fields));
  return number;
}

void CentralFile::Exchange::dropRow(int id) {
  Statement row(db(), "SELECT class, data FROM element WHERE id = ?");
  row.bind(1, id);
  if (!row.step()) return;
  digest_.drop(Digest::Element, id, row.number(0), row.bytes(1));
  row.reset();
  Statement(db(), "DELETE FROM element WHERE id = ?").run(id);
}

void CentralFile::Exchange::give() {
  Statement put(db(), "INSERT INTO element VALUES(?, ?, ?)");
  Statement mark(db(),
                 "INSERT INTO share VALUES(?1, ?2, ?3, ?3) "
                 "ON CONFLICT(id) DO UPDATE SET version = ?2, changer = ?3");
  Statement own(db(), "INSERT OR IGNORE INTO owner VALUES(?, ?)");
  const auto note = [&](int id) {
    history_->changeShare(id, [&] { mark.run(id, version_, std::string_view(user_)); });
    own.run(id, std::string_view(user_));
  };
  document_.elements().each([&](const Element& e) {
    if (isPersonal(e)) return;
    const int id = e.id().get_IntegerValue();
    const std::uint64_t now = contentOf(e, data_);
    if (std::exchange(known_[id], now) == now) return;
    const bool isStruck = isOnlyStruck(e, now);
    dropRow(id);
    const int number = numberOf(e.getRuntimeClass());
    digest_.add(Digest::Element, id, number, data_.bytes());
    put.run(id, number, std::string_view(data_.bytes()));
    if (!isStruck) note(id);
  });
  for (auto& [id, content] : known_)
    if (content && !document_.find(ElementId(id))) {
      dropRow(id);
      note(id);
      content = 0;
    }
}

// Who owns a workset keeps what is in it, until he gives back worksets of that kind.
void CentralFile::Exchange::relinquish(const PartitionsSTCOptions& options) {
  const auto givesBack = [&](WorksetKind kind) {
    using enum WorksetKind;
    return kind == StandardWorkset ? options.relinquishProjectStandardWorksets
           : kind == FamilyWorkset ? options.relinquishFamilyWorksets
           : kind == ViewWorkset   ? options.relinquishViewWorksets
                                   : options.relinquishUserCreatedWorksets;
  };
  std::vector<const Element*> owned;
  kvx::set<int> kept;  // worksets
  std::vector<int> back;
  Statement row(db(), "SELECT id FROM owner WHERE name = ?");
  for (row.bind(1, std::string_view(user_)); row.step();) {
    const Element* e = document_.find(ElementId(row.number(0)));
    const auto* workset = cast<PartitionInterface>(e);
    if (!e || (workset && givesBack(workset->kind))) back.push_back(row.number(0));
    else if (workset) kept.insert(row.number(0));
    else owned.push_back(e);
  }
  row.reset();
  if (options.relinquishBorrowedElements)
    for (const Element* e : owned)
      if (kept.find(getWorksetId(*e).get_IntegerValue()) == kept.end()) back.push_back(e->id().get_IntegerValue());
  Statement drop(db(), "DELETE FROM owner WHERE id = ?");
  for (const int id : back) drop.run(id);
}

void CentralFile::Exchange::finish(const FailureHandlingOptions& handling) {
  OutsideFiles files = DocumentFile::outsideFiles(db());
  files.entries = OutsideFiles::of(document_, {}).entries;
  DocumentFile::setOutsideFiles(db(), files);
  joinEpisodes();
  db().run(("PRAGMA user_version=" + std::to_string(version_)).c_str());
  history_->add();

  Transaction t(document_, "Synchronise");
  t.start();
  const auto copy = document_.edit(copy_);
  copy->version = version_;
  copy->known = known();
  copy->knownApart = contentsApart(document_);
  copy->classes = describeClasses();
  copy_.know(history_->state());
  const TransactionStatus noted = t.commit(handling);
  if (lacksIds_) throwWithoutIds();  // somebody has gone on without them
  if (noted != TransactionStatus::Committed)
    throw InvalidOperationException("The document cannot note what the central model says now.");
  if (!central_.isInPlace())
    throw FileAccessException("Somebody has put another file in the place of the central model " + central_.path_ +
                              ". Synchronise again.");
  change_.commit();
  group_.commit();
  isDone_ = true;
}

Arr<KnownElement> CentralFile::Exchange::known() const {
  std::vector<KnownElement> all;
  for (const auto& [id, content] : known_)
    if (content) all.push_back({id, content});
  std::sort(all.begin(), all.end(), [](const KnownElement& a, const KnownElement& b) { return a.id < b.id; });
  Arr<KnownElement> result;
  result.reserve(int(all.size()));
  for (const KnownElement& e : all) result.appendOne(e);
  return result;
}

}  // namespace Vantrel::Engine
