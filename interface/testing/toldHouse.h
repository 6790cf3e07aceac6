// A house of several storeys that some numbers tell. It is drawn in one of the ways that people have and changed by one
// number at a time; another one is drawn by hand as the new numbers tell, and both have to be the same.
//
// To teach it a word: add a row to houseWords(), a line to the routine that draws its subject, and, where people change
// it later, a routine that does so as they would. What comes of it is seen by itself: see HouseOfNumbers::look.
#pragma once
#include <functional>
#include <random>
#include <set>
#include "engine/families/FamilyInstance.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

class DrawnHouse;

struct HouseWord {
  const char* name;
  std::vector<double> values;  // the first one is what it usually is
  enum Of { House, Storey } of = House;
  void (*change)(DrawnHouse&, int storey, double by) = nullptr;  // null: nobody changes it later
};
const std::vector<HouseWord>& houseWords();

enum class DrawnAs { Storeys, Copies, Groups, Row };

// The numbers that tell a house. Those that it does not name are as usual.
class HouseNumbers {
  std::map<std::pair<std::string, int>, double> own_;  // storey 0: of the whole house
public:
  static const HouseWord& word(const std::string& name) {
    for (const HouseWord& w : houseWords())
      if (name == w.name) return w;
    throw std::logic_error("There is no word " + name);
  }
  double operator()(const std::string& name, int storey = 0) const {
    const HouseWord& w = word(name);
    const auto own = own_.find({name, w.of == HouseWord::House ? 0 : storey});
    return own == own_.end() ? w.values[0] : own->second;
  }
  int storeys() const { return int((*this)("storeys")); }
  DrawnAs drawnAs() const { return DrawnAs(int((*this)("drawn as"))); }
  bool repeats() const { return drawnAs() == DrawnAs::Groups || drawnAs() == DrawnAs::Row; }
  double elevation(int storey) const {  // of its level; the one after the last storey is the roof's
    double sum = 0;
    for (int below = 1; below < storey; ++below) sum += (*this)("height", below);
    return sum;
  }
  void set(const std::string& name, int storey, double value) { own_[{name, storey}] = value; }
  // In that storey, or wherever it is the same as there.
  void change(const HouseWord& word, int storey, double to) {
    const std::string name = word.name;
    const bool isEverywhere = name == "front" && (*this)("high facades") ? true : repeats() && name != "height";
    if (word.of == HouseWord::House) return set(name, 0, to);
    for (int s = 1; s <= storeys(); ++s)
      if (isEverywhere || s == storey) set(name, s, to);
  }
  std::vector<HouseNumbers> simpler() const {  // each with one number less
    std::vector<HouseNumbers> all;
    for (const auto& [key, value] : own_) all.emplace_back(*this).own_.erase(key);
    return all;
  }
  std::string text() const {
    std::string text;
    for (const auto& [key, value] : own_) {
      if (value == word(key.first).values[0]) continue;
      char buffer[99];
      std::snprintf(buffer, sizeof buffer, "%s%s%s %g", text.empty() ? "" : ", ", key.first.c_str(),
                    key.second ? (" " + std::to_string(key.second)).c_str() : "", value);
      text += buffer;
    }
    return text;
  }
};

// The house in a project of its own.
class DrawnHouse {
public:
  HouseNumbers says;
  Ref<DB::Document> document;
  Ref<Creation::Document> make = document->get_Create();
  std::vector<Ref<DB::Level>> levels;  // the first one is that of storey 1
  std::vector<DB::ElementId> storey;   // all that is drawn for a storey

  DrawnHouse(const Ref<ApplicationServices::Application>& application, const HouseNumbers& numbers)
      : says(numbers),
        document(application->NewProjectDocument("Default")) {
    changed([&] { draw(); });
  }
  ~DrawnHouse() { document->Close(false); }
  DrawnHouse(const DrawnHouse&) = delete;

  template<class F> void changed(F f) {
    DB::Transaction t(document, "Change");
    t.Start();
    f();
    if (t.Commit() != DB::TransactionStatus::Committed) throw std::runtime_error("The change was not committed.");
  }
  void change(const HouseWord& word, int storey, double to) {
    const double by = to - says(word.name, storey);
    changed([&] { word.change(*this, storey, by); });
    says.change(word, storey, to);
  }

  // --- what its subjects are drawn with

  template<class P> Ref<P> typeCalled(const std::string& name) {  // "Table", or "Table: 72 x 36 in"
    Ref<P> found;
    document->native().elements().each(eng::classOf<typename P::Engine>(), [&](const eng::Element& e) {
      const auto* symbol = eng::cast<eng::FamilySymbol>(&e);
      const auto* family = symbol ? document->native().find(symbol->familyId) : nullptr;
      const std::string own = e.getName(), all = family ? family->getName() + ": " + own : own;
      if (!found && (all == name || (family && family->getName() == name))) found = wrap<P>(&e);
    });
    return found;
  }
  Ref<DB::Level> levelOf(int number) const { return levels[std::size_t(number) - 1]; }
  template<class E> E add(E e) {
    storey.push_back(e->get_Id());
    return e;
  }
  Ref<DB::Wall> wall(int from, int to, const DB::XYZ& a, const DB::XYZ& b, const char* type) {
    const DB::XYZ up(0, 0, levelOf(from)->get_Elevation());
    const auto made = make->NewWall(DB::Line::get_Bound(a + up, b + up), typeCalled<DB::WallType>(type), levelOf(from),
                                    10, 0, false, false);
    made->get_Parameter(DB::BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levelOf(to)->get_Id());
    return made;
  }
  Ref<DB::FamilyInstance> put(const char* type, const DB::XYZ& at, int on, const Ref<DB::Element>& host = nullptr,
                              DB::Structure::StructuralType kind = {}) {
    const DB::XYZ up(0, 0, levelOf(on)->get_Elevation());
    return make->NewFamilyInstance(at + up, typeCalled<DB::FamilySymbol>(type), host, levelOf(on), kind);
  }
  // Whose line passes there, so high above the level of a storey.
  Ref<DB::Wall> wallAt(double x, double y, int number, double above = 4) const {
    const double z = levelOf(number)->get_Elevation() + above;
    Ref<DB::Wall> found;
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      const double foot = w.getFoot();
      if (z > foot && z < foot + w.height && w.axis->closest({x, y, w.axis->from().z}).distance < 0.01)
        found = wrap<DB::Wall>(&w);
    });
    if (!found) throw std::runtime_error("There is no wall in storey " + std::to_string(number));
    return found;
  }
  void move(const Ref<DB::Element>& e, const DB::XYZ& by) {
    DB::ElementTransformUtils::MoveElement(document, e->get_Id(), by);
  }

  // All that stands there: what it is, where, and on which storey.
  std::multiset<std::string> look() const;

private:
  // A window in a facade that is no part of what repeats.
  bool standsApart() const { return says.repeats() && says("high facades"); }
  void draw();
  void drawStorey(int number);
  void drawFacades(int number);
  void drawWindow(int number);
  void drawPartition(int number);
  void drawFrame(int number);
  void drawRooms(int number);
  static constexpr double kWidth = 40, kDepth = 30;
};

// --- its subjects

inline void DrawnHouse::drawFacades(int s) {
  const double y = says("front", s);
  const bool isHigh = says("high facades");
  if (isHigh && s > 1) return;
  const DB::XYZ corners[]{{0, y, 0}, {0, kDepth, 0}, {kWidth, kDepth, 0}, {kWidth, y, 0}};
  for (int i = 0; i < 4; ++i) {
    const auto made = wall(s, isHigh ? says.storeys() + 1 : s + 1, corners[i], corners[(i + 1) % 4],
                           "Outer wall 14 in");
    if (s == 1) made->get_Parameter(DB::BuiltInParameter::WALL_BASE_OFFSET)->Set(-says("foot"));
    if (!isHigh) add(made);
  }
}
inline void DrawnHouse::drawWindow(int s) {
  if (!says("windows")) return;
  const double y = says("front", s);
  const auto made = put("Fixed window: 60 x 48 in", {9, y, 3}, s, wallAt(kWidth / 2, y, s));
  if (!standsApart()) add(made);
}

inline void DrawnHouse::drawPartition(int s) {
  const double x = says("partition", s);
  const auto made = add(wall(s, s + 1, {x, says("front", s), 0}, {x, kDepth, 0},
                             says("thick partition", s) ? "Plain wall 8 in" : "Inner wall 5 in"));
  if (says("doors")) put("Single door", {x, 10, 0}, s, made);
  if (says("sockets")) put("Socket", {x + made->get_Width() / 2, 20, 1}, s, made);
}

inline void DrawnHouse::drawFrame(int s) {
  if (!says("frame")) return;
  using enum DB::Structure::StructuralType;
  const double top = levelOf(s + 1)->get_Elevation();
  for (const double y : {8.0, 22.0})
    add(put("Rectangular concrete column: 12 x 12 in", {32, y, 0}, s, nullptr, Column));
  add(make->NewFamilyInstance(DB::Line::get_Bound({32, 8, top}, {32, 22, top}),
                              typeCalled<DB::FamilySymbol>("Concrete beam: 12 x 24 in"), levelOf(s + 1), Beam));
}

inline void DrawnHouse::drawRooms(int s) {
  if (!says("rooms")) return;
  for (const double x : {4.0, 36.0}) add(make->NewRoom(levelOf(s), DB::UV(x, 26)));
}

inline void DrawnHouse::drawStorey(int s) {
  drawFacades(s);
  drawWindow(s);
  drawPartition(s);
  const double y = says("front", s), z = levelOf(s)->get_Elevation();
  const auto floor = add(make->NewFloor(loopOf({{0, y, z}, {kWidth, y, z}, {kWidth, kDepth, z}, {0, kDepth, z}}),
                                        nullptr, levelOf(s), false));
  floor->get_Parameter(DB::BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(says("floor", s));
  document->Regenerate();
  if (says("tables")) add(put("Table", {6, 20, says("floor", s)}, s, floor));
  drawFrame(s);
}

// --- its numbers, and how people change them

inline const std::vector<HouseWord>& houseWords() {
  using House = DrawnHouse;
  static const std::vector<HouseWord> all{
      {"storeys", {3, 2, 4}},
      {"drawn as", {0, 1, 2, 3}},  // see DrawnAs
      {"high facades", {0, 1}},    // through all storeys
      {"windows", {1, 0}},
      {"doors", {1, 0}},
      {"sockets", {1, 0}},
      {"tables", {1, 0}},
      {"frame", {1, 0}},
      {"rooms", {1, 0}},
      {"front",
       {0, -2, 1.5},
       HouseWord::Storey,
       [](House& h, int s, double by) {
         h.move(h.wallAt(20, h.says("front", s), s), {0, by, 0});
       }},
      {"partition",
       {18, 15, 19.5},
       HouseWord::Storey,
       [](House& h, int s, double by) {
         h.move(h.wallAt(h.says("partition", s), 15, s), {by, 0, 0});
       }},
      {"thick partition",
       {0, 1},
       HouseWord::Storey,
       [](House& h, int s, double by) {
         const char* type = by > 0 ? "Plain wall 8 in" : "Inner wall 5 in";
         h.wallAt(h.says("partition", s), 15, s)->ChangeTypeId(h.typeCalled<DB::WallType>(type)->get_Id());
       }},
      {"height",
       {10, 11.5, 13},
       HouseWord::Storey,
       [](House& h, int s, double by) {
         for (int above = h.says.storeys() + 1; above > s; --above)
           h.levelOf(above)->set_Elevation(h.levelOf(above)->get_Elevation() + by);
       }},
      {"floor",
       {0, 0.5, -0.25},
       HouseWord::Storey,  // above its level
       [](House& h, int s, double by) {
         h.document->native().each<eng::Slab>([&](const eng::Slab& slab) {
           if (std::abs(slab.getHeight() - h.levelOf(s)->get_Elevation() - h.says("floor", s)) < 0.01)
             h.document->native().edit(slab)->heightAboveLevel += by;
         });
       }},
      {"foot",
       {0, 1, 3},
       HouseWord::House,  // by so much the facades begin lower than the ground floor
       [](House& h, int, double by) {
         const double y = h.says("front", 1);
         for (const auto& wall : {h.wallAt(20, y, 1), h.wallAt(20, 30, 1), h.wallAt(0, 15, 1), h.wallAt(40, 15, 1)}) {
           const auto foot = wall->get_Parameter(DB::BuiltInParameter::WALL_BASE_OFFSET);
           foot->Set(foot->AsDouble() - by);
         }
       }},
  };
  return all;
}

// --- how it comes about, and what is there then

inline void DrawnHouse::draw() {
  const int storeys = says.storeys();
  for (const char* name : {"Level 1", "Level 2"}) levels.push_back(typeCalled<DB::Level>(name));
  levels[1]->set_Elevation(says.elevation(2));
  while (int(levels.size()) <= storeys) levels.push_back(make->NewLevel(says.elevation(int(levels.size()) + 1)));
  const auto isDrawn = [&](int s) { return s == 1 || says.drawnAs() == DrawnAs::Storeys; };
  for (int s = 1; s <= storeys; ++s)
    if (isDrawn(s)) drawStorey(s);
  document->Regenerate();
  const double step = says.elevation(2);
  if (says.drawnAs() == DrawnAs::Copies)
    for (int s = 2; s <= storeys; ++s)
      DB::ElementTransformUtils::CopyElements(document, storey, {0, 0, (s - 1) * step});
  if (says.drawnAs() == DrawnAs::Row)
    DB::LinearArray::Create(document, wrap<DB::View>(document->native().only<eng::DBView>()), storey, storeys,
                            {0, 0, step}, DB::ArrayAnchorMember::Second);
  if (says.drawnAs() == DrawnAs::Groups) {
    const auto all = New<DB::ElementSet>();
    for (const DB::ElementId id : storey) all->Insert(document->get_Element(id));
    const auto group = make->NewGroup(all);
    const DB::XYZ at = as<DB::LocationPoint>(group->get_Location())->get_Point();
    for (int s = 2; s <= storeys; ++s) make->PlaceGroup(at + DB::XYZ(0, 0, (s - 1) * step), group->get_GroupType());
  }
  document->Regenerate();
  for (int s = 2; s <= storeys && standsApart(); ++s) drawWindow(s);
  for (int s = 1; s <= storeys; ++s) drawRooms(s);
}

inline std::multiset<std::string> DrawnHouse::look() const {
  const eng::ADocument& model = document->native();
  std::multiset<std::string> all;
  const auto rounded = [](double x) {  // no measure lies so that two last digits would tell it in two ways
    char text[40];
    std::snprintf(text, sizeof text, " %g", std::floor(x * 100 + 0.5137) / 100 + 0.0);
    return std::string(text);
  };
  const auto nameOf = [&](DB::ElementId id) {
    const eng::Element* e = model.find(id);
    return e ? e->getName() : "nothing";
  };
  model.elements().each([&](const eng::Element& e) {
    const auto* instance = eng::cast<eng::FamilyInstance>(&e);
    const auto* wall = eng::cast<eng::VWall>(&e);
    const auto* slab = eng::cast<eng::Slab>(&e);
    const auto* room = eng::cast<eng::RoomElem>(&e);
    if (!instance && !wall && !slab && !room) return;
    std::string text = (room ? "Room" : nameOf(e.typeId)) + " on " + nameOf(e.levelId) + ":";
    if (room) text += rounded(room->getArea()) + " sq ft," + rounded(room->getHeight()) + " high";
    else {
      const eng::geo::Extent box = e.getExtent();
      for (const eng::geo::Vec& p : {box.min, box.max}) text += rounded(p.x) + rounded(p.y) + rounded(p.z) + ";";
    }
    if (wall) text += rounded(wall->getVolume()) + " cu ft";
    if (slab) text += rounded(slab->getVolume()) + " cu ft";
    if (instance && instance->getHostId() != DB::ElementId()) {
      const eng::Element& host = model.at<eng::Element>(instance->getHostId());
      text += " with " + nameOf(host.typeId) + " on " + nameOf(host.levelId);
      if (const auto sill = instance->getSillHeight()) text += "," + rounded(*sill) + " above the floor";
    }
    all.insert(text);
  });
  return all;
}

// --- changed, and drawn so

struct HouseChange {
  std::string word;
  int storey;
  double to;
  std::string text() const {
    return word + " " + std::to_string(storey) + " becomes " + std::to_string(to).substr(0, 5);
  }
};
struct HouseStory {
  HouseNumbers first;
  std::vector<HouseChange> changes;

  // What differs after the first change that goes wrong; empty: nothing.
  std::string wrong(const Ref<ApplicationServices::Application>& application) const try {
    DrawnHouse house(application, first);
    for (std::size_t i = 0; i <= changes.size(); ++i) {
      if (i > 0) house.change(HouseNumbers::word(changes[i - 1].word), changes[i - 1].storey, changes[i - 1].to);
      HouseNumbers drawn = house.says;
      drawn.set("drawn as", 0, 0);
      const std::multiset<std::string> is = house.look(), ought = DrawnHouse(application, drawn).look();
      std::string text;
      std::vector<std::string> lines;
      std::ranges::set_difference(is, ought, std::back_inserter(lines));
      for (const std::string& line : std::exchange(lines, {})) text += "  there is     " + line + "\n";
      std::ranges::set_difference(ought, is, std::back_inserter(lines));
      for (const std::string& line : lines) text += "  in place of  " + line + "\n";
      if (!text.empty()) return text;
    }
    return "";
  } catch (const std::exception& x) { return std::string("  refused: ") + x.what() + "\n"; }

  // Changed so many times, by chance. First: what is told of the house. Without: what nobody is to change, as its
  // faults are known and would hide all others.
  static HouseStory any(std::mt19937& random, const HouseNumbers& first, int changes,
                        const std::set<std::string>& without = {}) {
    HouseStory made{first, {}};
    HouseNumbers now = first;
    while (int(made.changes.size()) < changes) {
      const HouseWord& word = houseWords()[random() % houseWords().size()];
      const int storey = word.of == HouseWord::House ? 0 : 1 + int(random() % unsigned(first.storeys()));
      const double to = word.values[random() % word.values.size()];
      if (!word.change || to == now(word.name, storey) || without.contains(word.name)) continue;
      now.change(word, storey, to);
      made.changes.push_back({word.name, storey, to});
    }
    return made;
  }
  // The shortest one that still goes wrong.
  HouseStory shortened(const Ref<ApplicationServices::Application>& application) const {
    HouseStory left = *this;
    const auto isShorter = [&](const HouseStory& other) {
      const bool is = !other.wrong(application).empty();
      if (is) left = other;
      return is;
    };
    for (bool any = true; any;) {
      any = false;
      for (std::size_t i = 0; i < left.changes.size() && !any; ++i) {
        HouseStory other = left;
        other.changes.erase(other.changes.begin() + long(i));
        any = isShorter(other);
      }
      for (const HouseNumbers& simpler : left.first.simpler()) any = any || isShorter({simpler, left.changes});
    }
    return left;
  }
  std::string text() const {
    std::string text = "A house: " + first.text();
    for (const HouseChange& c : changes) text += "; " + c.text();
    return text + "\n";
  }
};

}  // namespace Vantrel::Tarsil
