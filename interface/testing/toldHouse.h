// A house of several storeys that some numbers tell. It is drawn in one of the ways that people have and changed by one
// number at a time; another one is drawn by hand as the new numbers tell, and both have to be the same.
//
// Each trade tells its own words in a file of its own in interface/testing/told. To teach the house another thing, add
// a row there that draws it, for one storey; to let people change it later, a row with a number, and a routine that
// changes it as they would. What comes of it is seen by itself: see DrawnHouse::look.
#pragma once
#include <functional>
#include <random>
#include <set>
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

class DrawnHouse;

struct HouseWord {
  // Whose number it is. Where storeys repeat each other, they share those of a Storey; each still has those of a Level.
  enum Of { Whole, Storey, Facade, Level };

  const char* name;
  std::vector<double> values;  // the first one is what it usually is
  Of of = Storey;
  // Draws it for a storey, where its value is not 0. Null: it is a number of other things.
  void (*draw)(DrawnHouse&, int storey) = nullptr;
  // From one value to another; what is drawn comes and goes by itself. Null: then nobody changes it otherwise. Those of
  // levels are also changed in all storeys at once, in one transaction: then it is called for each.
  void (*change)(DrawnHouse&, int storey, double by) = nullptr;
  const char* needs = nullptr;  // it is as usual where that is 0
};

// What is to be equal of an element beside its place.
using HouseFacts = std::multiset<std::string>;
struct HouseTrade {
  std::vector<HouseWord> words;
  bool (*tells)(const eng::Element&) = nullptr;                                 // of what has no shape, as a circuit
  void (*look)(const DrawnHouse&, const eng::Element&, HouseFacts&) = nullptr;  // more than its parameters
};
extern const HouseTrade toldShell, toldStructure, toldServices, toldFacades, toldFamilies, toldEnergy, toldQuantities,
    toldNotes;
const std::vector<const HouseTrade*>& houseTrades();  // in the order in which they draw
const std::vector<const HouseWord*>& houseWords();    // of all trades
const HouseWord& houseWord(const std::string& name);
bool isTold(const eng::Element&);  // by a trade, though it has no shape

enum class DrawnAs { Storeys, Copies, Groups, Row };

// The numbers that tell a house. Those that it does not name are as usual.
class HouseNumbers {
  std::map<std::pair<std::string, int>, double> own_;  // storey 0: of all that name no other
public:
  double operator()(const std::string& name, int storey = 0) const;
  int storeys() const { return int((*this)("storeys")); }
  DrawnAs drawnAs() const { return DrawnAs(int((*this)("drawn as"))); }
  double elevation(int storey) const;          // above the first level; the one after the last storey is the roof's
  bool isCopied(const HouseWord& word) const;  // from the first storey to all others
  bool isShared(const HouseWord& word) const;  // by all storeys, also after changes
  void set(const std::string& name, int storey, double value) { own_[{name, storey}] = value; }
  void change(const HouseWord& word, int storey, double to);
  std::vector<HouseNumbers> simpler() const;  // each with one number less
  std::string text() const;
};

struct HouseChange {
  std::string word;
  int storey;  // 0: all
  double to;
  std::string text() const;
};

// The house in a project of its own. Its points count from its corner, and from the level of a storey.
class DrawnHouse {
public:
  HouseNumbers says;
  Ref<DB::Document> document;
  Ref<Creation::Document> make = document->get_Create();
  std::vector<Ref<DB::Level>> levels;  // the first one is that of storey 1
  static constexpr double width = 40, depth = 30;

  DrawnHouse(const Ref<ApplicationServices::Application>& application, const HouseNumbers& numbers);
  ~DrawnHouse();
  DrawnHouse(const DrawnHouse&) = delete;

  template<class F> auto changed(F f) {
    DB::Transaction t(document, "Change");
    t.Start();
    const auto commit = [&] {
      if (t.Commit() != DB::TransactionStatus::Committed) throw std::runtime_error("The change was not committed.");
    };
    if constexpr (std::is_void_v<decltype(f())>) f(), commit();
    else {
      auto made = f();
      commit();
      return made;
    }
  }
  bool change(const HouseChange& change);                                 // false: it is so already
  void reopen(const Ref<ApplicationServices::Application>& application);  // from the file into which it was saved
  void goToColleague();                                                   // who goes on with what he has
  // Both have all that each has done, in copies of what is one model from now on.
  void handOver(const Ref<ApplicationServices::Application>& application);

  // --- what its things are drawn with

  // "Table", or "Table: 72 x 36 in"; without a name, the first of its kind.
  template<class P> Ref<P> typeCalled(const std::string& name = "") {
    return wrap<P>(findType(eng::classOf<typename P::Engine>(), name));
  }
  Ref<DB::Level> levelOf(int storey) const { return levels[std::size_t(storey) - 1]; }
  DB::XYZ at(const DB::XYZ& point, int storey) const;
  bool isMirrored() const { return site_.mirrors(); }  // from now on, all is drawn the other way round
  Ref<DB::Line> line(int storey, const DB::XYZ& from, const DB::XYZ& to) const;
  Ref<DB::CurveArray> outline(int storey, const std::vector<DB::XYZ>& corners) const;
  template<class E> E add(E e) {  // to what is drawn just now: so it is copied to other storeys, and can be deleted
    drawn_[drawing_].push_back(e->get_Id());
    return e;
  }
  // Over: a point of its arc; none: it is straight.
  Ref<DB::Wall> wall(int from, int to, const DB::XYZ& a, const DB::XYZ& b, const char* type,
                     const std::optional<DB::XYZ>& over = {});
  Ref<DB::FamilyInstance> put(const char* type, const DB::XYZ& at, int on, const Ref<DB::Element>& host = nullptr,
                              DB::Structure::StructuralType kind = {});
  Ref<DB::FamilyInstance> span(const char* type, const DB::XYZ& from, const DB::XYZ& to, int on,
                               DB::Structure::StructuralType kind);
  // Whose line passes there, so high above the level of a storey.
  Ref<DB::Wall> wallAt(double x, double y, int storey, double above = 4) const;
  // The smallest one around that point.
  template<class P> Ref<P> find(const DB::XYZ& point, int storey) const {
    return wrap<P>(findAround(eng::classOf<typename P::Engine>(), point, storey));
  }
  void move(const Ref<DB::Element>& e, const DB::XYZ& by);
  void retype(const Ref<DB::Element>& e, const std::string& type);

  // All that stands there: what it is, where, and on which storey, with what is known of it.
  std::map<std::string, HouseFacts> look() const;

private:
  using Drawn = std::pair<std::string, int>;  // a word, and for which storey
  std::map<Drawn, std::vector<DB::ElementId>> drawn_;
  Drawn drawing_;
  DB::ElementId given_;          // up to which the project had its elements from the first
  geo::Trf site_;                // where its corner is, and how it is turned
  Ref<DB::Document> colleague_;  // the model as the other one has it; null: there is none
  std::string user_ = "anna";

  geo::Extent boxOf(const eng::Element& e) const;  // along the axes of the house
  const eng::Element* findAround(const eng::ARuntimeClass& of, const DB::XYZ& point, int storey) const;
  const eng::Element* findType(const eng::ARuntimeClass& of, const std::string& name) const;
  void goOn(const std::vector<DB::ElementId>& levelIds);  // in another document
  void tryAndDo(const std::function<void()>& change);     // as the house says
  void draw();
  void draw(const HouseWord& word, int storey);
  void repeat();
  Ref<DB::Group> groupOfAnother();
  std::vector<DB::ElementId> getDrawn() const;
  void mirror();
  void copy();
};
std::string rounded(double);  // to hundredths. No measure lies so that two last digits would tell it in two ways

struct HouseStory {
  HouseNumbers first;
  std::vector<HouseChange> changes;
  bool comesBack = false;  // each change is followed by the one that makes it as it was

  // Any house that is drawn so, changed so many times.
  static HouseStory any(std::mt19937& random, DrawnAs as, int changes, bool comesBack = false);
  // What differs after the first change that goes wrong; empty: nothing.
  std::string wrong(const Ref<ApplicationServices::Application>& application) const;
  HouseStory shortened(const Ref<ApplicationServices::Application>& application) const;  // what still goes wrong
  std::string text() const;

private:
  std::string wrongWhenBack(const Ref<ApplicationServices::Application>& application) const;
};

}  // namespace Vantrel::Tarsil
