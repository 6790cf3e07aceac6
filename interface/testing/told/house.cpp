// How a told house comes about, and how it is changed.
#include "engine/application/ApplicationOptions.h"
#include "engine/groups/ElementGroup.h"
#include "engine/slabs/Slab.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/Creation/Application.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/views/View.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Draws a house from its numbers and then changes it as people would, keeping numbers and document
// in step. Words give points in the house's own plan, and site_ takes them to where the house
// stands. draw sets the levels, draws storey 1, repeats what is shared and adds the rest; copy and
// mirror then shift house and site_ together. change edits what is there, or deletes it by the ids
// in drawn_ and draws it anew. The angle here has sine 0.6 and cosine 0.8, so (10, 0) turns to (8,
// 6).
static const double kTurned = std::atan2(3, 4);  // on its site

DrawnHouse::DrawnHouse(const Ref<ApplicationServices::Application>& application, const HouseNumbers& numbers)
    : says(numbers),
      document(application->NewProjectDocument("Default")) {
  if (says("site")) {
    site_ = geo::Trf::turn({}, {0, 0, 1}, kTurned);
    site_.origin = {300, 400, 412};
  }
  // The highest id that the new project brings with it, read before anything is drawn.
  document->native().elements().each([&](const eng::Element& e) { given_ = std::max(given_, e.id()); });
  changed([&] { draw(); });
}

static std::string fileOfTold(const char* what) {
  // The process id keeps tests that run side by side from using the same file.
  return testing::TempDir() + what + std::to_string(getpid()) + ".tarsil";
}

DrawnHouse::~DrawnHouse() {
  // The two documents may have changed places by now, so both are closed, whichever is in use. The
  // shared files go last, when neither is open.
  document->Close(false);
  if (!colleague_) return;
  colleague_->Close(false);
  for (const char* beside : {"", ".owners"}) std::filesystem::remove(fileOfTold("shared") + beside);
}

const eng::Element* DrawnHouse::findType(const eng::ARuntimeClass& of, const std::string& name) const {
  const eng::Element* found = nullptr;
  const eng::ADocument& model = document->native();
  model.elements().each(of, [&](const eng::Element& e) {
    // A type in a family answers to "Family: Type" or to the family's name alone, but not to its
    // own name alone: "Rack" finds the first type met of that family. What has no family goes by
    // its own name, and an empty name takes the first of the class.
    const auto* symbol = eng::cast<eng::FamilySymbol>(&e);
    const auto* family = symbol ? model.find(symbol->familyId) : nullptr;
    const std::string own = e.getName(), all = family ? family->getName() + ": " + own : own;
    if (!found && (name.empty() || all == name || (family && family->getName() == name))) found = &e;
  });
  if (!found) throw std::logic_error("There is no type " + name);
  return found;
}

// --- with what its things are drawn

DB::XYZ DrawnHouse::at(const DB::XYZ& point, int storey) const {
  // The height that site_ gives is dropped, because the levels already stand on its ground. On the
  // site, z 3 in storey 1 becomes 412 + 3 = 415; otherwise 412 would count twice.
  const DB::XYZ there = geo::toXYZ(site_.point(geo::toVec(point)));
  return {there.get_X(), there.get_Y(), levelOf(storey)->get_Elevation() + point.get_Z()};
}
Ref<DB::Line> DrawnHouse::line(int storey, const DB::XYZ& from, const DB::XYZ& to) const {
  return DB::Line::get_Bound(at(from, storey), at(to, storey));
}
Ref<DB::CurveArray> DrawnHouse::outline(int storey, const std::vector<DB::XYZ>& corners) const {
  std::vector<DB::XYZ> there;
  for (const DB::XYZ& corner : corners) there.push_back(at(corner, storey));
  return loopOf(there);
}
Ref<DB::Wall> DrawnHouse::wall(int from, int to, const DB::XYZ& a, const DB::XYZ& b, const char* type,
                               const std::optional<DB::XYZ>& over) {
  // Which side of a wall is outside depends on the way it runs. Mirrored ends would turn it inside
  // out, so they change places.
  const auto [start, end] = site_.mirrors() ? std::pair(b, a) : std::pair(a, b);
  Ref<DB::Curve> axis = line(from, start, end);
  if (over) axis = document->get_Application()->get_Create()->NewArc(at(start, from), at(end, from), at(*over, from));
  const auto made = add(make->NewWall(axis, typeCalled<DB::WallType>(type), levelOf(from), 10, 0, false, false));
  // From here on the top follows the level, and the height of 10 that the wall was made with no
  // longer counts.
  made->get_Parameter(DB::BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levelOf(to)->get_Id());
  return made;
}
Ref<DB::FamilyInstance> DrawnHouse::put(const char* type, const DB::XYZ& point, int on, const Ref<DB::Element>& host,
                                        DB::Structure::StructuralType kind) {
  const auto made = make->NewFamilyInstance(at(point, on), typeCalled<DB::FamilySymbol>(type), host, levelOf(on), kind);
  const Ref<DB::Wall> wall = as<DB::Wall>(host);
  if (site_.mirrors()) {  // what is placed is not, whatever stands around it; in a wall it keeps its side
    const auto line = wall ? as<DB::LocationCurve>(wall->get_Location())->get_Curve() : nullptr;
    // A plane square to the wall exchanges left and right, but the thing still faces the same side
    // of the wall. Without a wall, the plane is square to the x axis.
    const DB::XYZ along = line ? line->get_EndPoint(1) - line->get_EndPoint(0) : DB::XYZ(1, 0, 0);
    DB::ElementTransformUtils::MirrorElement(document, made->get_Id(), New<DB::Plane>(along, at(point, on)));
  }
  // What sits in a wall takes its direction from there; the rest is made along the axes and has to
  // be turned. This must follow the mirroring, whose plane is meant for the unturned thing.
  if (says("site") && !wall)
    DB::ElementTransformUtils::RotateElement(document, made->get_Id(), line(on, point, point + DB::XYZ(0, 0, 1)),
                                             kTurned);
  return add(made);
}
Ref<DB::FamilyInstance> DrawnHouse::span(const char* type, const DB::XYZ& from, const DB::XYZ& to, int on,
                                         DB::Structure::StructuralType kind) {
  return add(make->NewFamilyInstance(line(on, from, to), typeCalled<DB::FamilySymbol>(type), levelOf(on), kind));
}
Ref<DB::Wall> DrawnHouse::wallAt(double x, double y, int storey, double above) const {
  const geo::Vec there = geo::toVec(at({x, y, above}, storey));
  Ref<DB::Wall> found;
  document->native().each<eng::VWall>([&](const eng::VWall& w) {
    const double foot = w.getFoot();
    // The height must lie strictly between foot and top, so a point right at the foot is in no
    // wall, and walls standing on each other are told apart. The distance is then taken in plan,
    // as z is put on the axis. If several walls match, the last one is returned.
    if (there.z > foot && there.z < foot + w.height &&
        w.axis->closest({there.x, there.y, w.axis->from().z}).distance < 0.01)
      found = wrap<DB::Wall>(&w);
  });
  if (!found) throw std::runtime_error("There is no wall in storey " + std::to_string(storey));
  return found;
}
void DrawnHouse::move(const Ref<DB::Element>& e, const DB::XYZ& by) {
  // A direction is turned and mirrored but not shifted: 2 ft along x become (1.6, 1.2) on the
  // turned site.
  DB::ElementTransformUtils::MoveElement(document, e->get_Id(), geo::toXYZ(site_.vector(geo::toVec(by))));
}
void DrawnHouse::retype(const Ref<DB::Element>& e, const std::string& type) {
  // The old type tells in which class to look, so a wall gets a wall type even if something else
  // bears the same name.
  const eng::Element& old = document->native().at<eng::Element>(e->GetTypeId());
  e->ChangeTypeId(findType(old.getRuntimeClass(), type)->id());
}

// --- how it comes about

void DrawnHouse::draw() {
  const int storeys = says.storeys();
  const double ground = site_.origin.z;
  for (const char* name : {"Level 1", "Level 2"}) levels.push_back(typeCalled<DB::Level>(name));
  levels[0]->set_Elevation(ground);
  levels[1]->set_Elevation(ground + says.elevation(2));
  // One level more than storeys, and at least two, because the walls of the last storey need a
  // level for their top. Three storeys add the levels at elevation(3) and elevation(4).
  while (int(levels.size()) <= storeys)
    levels.push_back(make->NewLevel(ground + says.elevation(int(levels.size()) + 1)));
  // What is shared must stand in storey 1 before repeat can take it further.
  const auto isBefore = [&](const HouseWord& word) { return says.isCopied(word) || word.of == HouseWord::Facade; };
  for (const HouseWord* word : houseWords())
    if (isBefore(*word)) draw(*word, 1);
  repeat();
  // Storey 1 gets what was not drawn above. The others get what repeat does not bring them.
  for (int s = 1; s <= storeys; ++s)
    for (const HouseWord* word : houseWords())
      if (s == 1 ? !isBefore(*word) : !says.isCopied(*word)) draw(*word, s);
  // These two come last, as they take up what is drawn by then and alter site_ for whatever
  // follows.
  if (says("copied")) copy();
  if (says("mirrored")) mirror();
}

std::vector<DB::ElementId> DrawnHouse::getDrawn() const {  // groups in place of their members
  std::set<DB::ElementId> all;
  // An id may have outlived its element, hence the look in the document. Members of a group are
  // left out because the group itself is added below; with both, they would be moved or copied
  // twice.
  for (const auto& [drawn, ids] : drawn_)
    for (const DB::ElementId id : ids)
      if (const eng::Element* e = document->native().find(id); e && !isTold(*e) && e->groupId == DB::ElementId())
        all.insert(id);
  document->native().each<eng::ElementGroup>([&](const eng::ElementGroup& group) { all.insert(group.id()); });
  return {all.begin(), all.end()};
}
// It stood at the other side of a party wall. From then on, all is drawn and changed the other way round.
void DrawnHouse::mirror() {
  std::vector<DB::ElementId> all = getDrawn();
  std::erase_if(all, [&](DB::ElementId id) { return !document->native().find(id)->canBeMoved(); });
  // The plane goes through the origin of the house, square to its x axis. Once site_.x is
  // reversed, the same plan point leads to where its thing stands after the mirroring.
  const auto plane = New<DB::Plane>(geo::toXYZ(site_.x), geo::toXYZ(site_.origin));
  DB::ElementTransformUtils::MirrorElements(document, all, plane);
  site_.x = -site_.x;
}
// The first one stays beside it, and is looked at no more.
void DrawnHouse::copy() {
  // Raised once more, so that the first house counts among what was there before.
  document->native().elements().each([&](const eng::Element& e) { given_ = std::max(given_, e.id()); });
  const geo::Vec by = site_.vector({-60, 0, 0});
  const std::vector<DB::ElementId> first = getDrawn();
  // The copies come in the order of first, so the place of an id in first is also that of its
  // copy. drawn_ then leads to the copies, and later changes reach those.
  const auto copies = DB::ElementTransformUtils::CopyElements(document, first, geo::toXYZ(by));
  for (auto& [drawn, ids] : drawn_)
    for (DB::ElementId& id : ids)
      if (const auto at = std::ranges::find(first, id); at != first.end()) id = copies[std::size_t(at - first.begin())];
  // From here on, points in the plan lead to the copy, 60 ft away along the house's own x axis.
  site_.origin += by;
}

void DrawnHouse::draw(const HouseWord& word, int storey) {
  // 0 means that there is none of it. What belongs to the whole house is drawn with storey 1 and
  // skipped in the others.
  if (!word.draw || !says(word.name, storey) || (word.of == HouseWord::Whole && storey > 1)) return;
  // Must be set before the word draws, as it tells to which word and storey the new elements
  // belong.
  drawing_ = {word.name, storey};
  word.draw(*this, storey);
  document->Regenerate();
}

// Of another type, for storeys that get theirs later.
Ref<DB::Group> DrawnHouse::groupOfAnother() {
  // One short wall is enough: repeat needs only the type of this group for a while, and deletes
  // the group in the end.
  const auto wall = make->NewWall(line(1, {5, 5, 0}, {9, 5, 0}), typeCalled<DB::WallType>("Inner wall 5 in"),
                                  levelOf(1), 8, 0, false, false);
  const auto all = New<DB::ElementSet>();
  all->Insert(wall);
  return make->NewGroup(all);
}

// What the storeys share comes to all others.
void DrawnHouse::repeat() {
  std::map<DB::ElementId, std::string> words;  // by which each was drawn
  for (const auto& [drawn, ids] : drawn_)
    for (const DB::ElementId id : ids)
      if (says.isCopied(houseWord(drawn.first)) && !isTold(document->native().at<eng::Element>(id)))
        words.emplace(id, drawn.first);
  // Follows the order of the map. The loop over the copies relies on it, as copies[i] belongs to
  // shared[i].
  std::vector<DB::ElementId> shared;
  for (const auto& [id, word] : words) shared.push_back(id);
  const int storeys = says.storeys();
  if (says.drawnAs() == DrawnAs::Copies)
    for (int s = 2; s <= storeys; ++s) {
      // Elevations count from the ground, so each storey is copied straight from the first one,
      // not from the one below it.
      const auto copies = DB::ElementTransformUtils::CopyElements(document, shared, {0, 0, says.elevation(s)});
      for (std::size_t i = 0; i < shared.size(); ++i) drawn_[{words[shared[i]], s}].push_back(copies[i]);
    }
  // The vector leads to the second member and is repeated for the rest, so the storeys of a row
  // are all as high as the first.
  if (says.drawnAs() == DrawnAs::Row)
    DB::LinearArray::Create(document, wrap<DB::View>(document->native().only<eng::DBView>()), shared, storeys,
                            {0, 0, says.elevation(2)}, DB::ArrayAnchorMember::Second);
  if (says.drawnAs() == DrawnAs::Groups) {
    const auto all = New<DB::ElementSet>();
    for (const DB::ElementId id : shared) all->Insert(document->get_Element(id));
    const auto group = make->NewGroup(all);
    // Raising this point by the elevation of a storey puts the group right above the one in storey
    // 1.
    const DB::XYZ at = as<DB::LocationPoint>(group->get_Location())->get_Point();
    const auto first = says("exchanged") ? groupOfAnother() : group;
    for (int s = 2; s <= storeys; ++s) {
      // With "exchanged", a storey first gets the other group and then the right type, so the
      // exchange happens in place.
      const auto placed = make->PlaceGroup(at + DB::XYZ(0, 0, says.elevation(s)), first->get_GroupType());
      if (first != group) placed->set_GroupType(group->get_GroupType());
    }
    // Only after the loop, which still places groups of its type.
    if (first != group) document->Delete(first->get_Id());
  }
  document->Regenerate();
}

// --- how people change it

void DrawnHouse::goOn(const std::vector<DB::ElementId>& ids) {
  // make and levels belong to one document, so they must be fetched anew whenever another one
  // takes its place.
  make = document->get_Create();
  levels.clear();
  for (const DB::ElementId id : ids) levels.push_back(as<DB::Level>(document->get_Element(id)));
}

void DrawnHouse::reopen(const Ref<ApplicationServices::Application>& application) {
  const std::string path = fileOfTold("told");
  std::vector<DB::ElementId> ids;
  // Ids are plain values and outlast the closed document, which the levels do not. They lead to
  // the same levels once the file is opened again.
  for (const Ref<DB::Level>& level : levels) ids.push_back(level->get_Id());
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  goOn(ids);
}

void DrawnHouse::goToColleague() {
  std::vector<DB::ElementId> ids;
  // Read before the swap, from the document that is being left. Both come from one central file,
  // so these ids find the same levels in the other.
  for (const Ref<DB::Level>& level : levels) ids.push_back(level->get_Id());
  std::swap(document, colleague_);
  user_ = user_ == "anna" ? "ben" : "anna";
  // The name belongs to the application and not to a document, so it has to change together with
  // the document in use.
  document->native().application().service<eng::ApplicationOptions>().userName = user_;
  goOn(ids);
}

void DrawnHouse::handOver(const Ref<ApplicationServices::Application>& application) {
  // Done once: the house becomes the central file, and the colleague's document is opened from it.
  // Later calls go on with both.
  if (!colleague_) {
    const std::string central = fileOfTold("shared");
    document->native().application().service<eng::ApplicationOptions>().userName = user_;
    if (eng::share(document->native(), central) != eng::Err::None) throw std::runtime_error("It cannot be shared.");
    colleague_ = application->OpenDocumentFile(central);
  }
  for (int turn = 0; turn < 3; ++turn) {  // the first one once more: the other may have changed something, too
    eng::PartitionsSTCOptions options;
    // Gives back what was borrowed, so that the other one can change it in turn.
    options.relinquishBorrowedElements = true;
    const eng::Synchronised done = eng::synchronize(document->native(), options);
    if (done.err != eng::Err::None) throw std::runtime_error("They cannot synchronise.");
    // One lost element is enough to fail: the first is named by its class, if it still exists.
    for (const DB::ElementId id : done.lost) {
      const eng::Element* e = document->native().find(id);
      throw std::runtime_error("Lost to the colleague: " + (e ? e->getRuntimeClass().name : "what is gone"));
    }
    // Three swaps leave the house with the other person than before, so the next change is made in
    // the other document.
    goToColleague();
  }
}

void DrawnHouse::tryAndDo(const std::function<void()>& change) {
  // The change is rolled back after this and then runs a second time in earnest. It must therefore
  // find its things anew in the document and carry nothing over from the first run.
  const auto tryIn = [&](auto&& scope) {
    scope.Start();
    change();
    document->Regenerate();
    scope.RollBack();
  };
  // 2 tries in a transaction of its own, and the group makes one step of it and the real change.
  // Any other value but 0 tries in a subtransaction, within the transaction of the real change.
  if (says("tried") == 2) {
    DB::TransactionGroup all(document, "Try and do");
    all.Start();
    tryIn(DB::Transaction(document, "Try"));
    changed(change);
    all.Assimilate();
  } else
    changed([&] {
      if (says("tried")) tryIn(DB::SubTransaction(document));
      change();
    });
}

bool DrawnHouse::change(const HouseChange& change) {
  const auto& [name, storey, to] = change;
  const HouseNumbers before = says;
  const HouseWord& word = houseWord(name);
  HouseNumbers after = says;
  after.change(word, storey, to);
  const double by = after(name, storey) - before(name, storey);
  // The house lacks this storey, or has this value already: nothing is touched, and says stays as
  // it was.
  if (storey > before.storeys() || by == 0) return false;
  // From or to 0 the thing itself comes or goes, so it is drawn or deleted below instead of being
  // changed.
  const bool comes = word.draw && (before(name, storey) == 0 || after(name, storey) == 0);
  if (word.change && !comes)
    tryAndDo([&] {
      if (storey > 0 || word.of != HouseWord::Level) return word.change(*this, change.storey, by);
      // Storey 0 means the whole house. Each storey gets its own difference, as their old values
      // may not be alike, and those that stay the same are left out.
      for (int s = 1; s <= before.storeys(); ++s)  // all at once
        if (const double own = after(name, s) - before(name, s); own != 0) word.change(*this, s, own);
    });
  // Not earlier, because changes find their things by the old numbers: glass that goes from 24 to
  // 26 is still at 24 when it is looked for. The drawing below needs the new ones.
  says = after;
  if (word.change && !comes) return true;
  changed([&] {
    // Goes by what differs between the old and new numbers, so other words that changed along with
    // the one asked for are drawn anew as well.
    const auto eachDrawn = [&](auto&& f) {
      for (const HouseWord* w : houseWords())
        for (int s = 1; s <= says.storeys() && w->draw; ++s)
          if (before(w->name, s) != says(w->name, s)) f(*w, s);
    };
    // Deletes everything before anything is drawn, so that new things do not meet old ones. The
    // list is emptied at the same time, and an element may already be gone because its host was
    // deleted first.
    eachDrawn([&](const HouseWord& w, int s) {
      for (const DB::ElementId id : std::exchange(drawn_[{w.name, s}], {}))
        if (document->get_Element(id)) document->Delete(id);
    });
    eachDrawn([&](const HouseWord& w, int s) { draw(w, s); });
  });
  return true;
}

}  // namespace Vantrel::Tarsil
