// What can be done to a model is told once: each subject tells its deeds beside its tests, and whoever tries out models
// takes them from there. In interface/DB/furniture/furniture_deeds_test.cpp:
//   static void addBenches(Doer& d) { … }  // what the deeds need, and each time more of it
//   static const Deed toBenches[] = {
//       {"NewBench", [](Doer& d) { d.create()->NewBench(d.point()); }},
//       SETS(Bench, SeatHeight, d.number(1, 3)),  // {"Bench.SeatHeight", …}: gives one of them such a value
//   };
//   static const Subject benches("Benches", addBenches, toBenches);
// Compilers evaluate the arguments of a call in different orders: where there are several, choose before.
#pragma once
#include <random>
#include <span>
#include "interface/DB/elements/Collections.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

class Doer;

struct Deed {
  const char* name;  // of the member that it calls
  void (*run)(Doer&);
};

struct Subject {
  const char* name;
  void (*add)(Doer&);
  std::span<const Deed> deeds;

  Subject(const char* name, void (*add)(Doer&), std::span<const Deed> deeds) : name(name), add(add), deeds(deeds) {
    known().push_back(this);
  }
  static std::vector<const Subject*> all() {  // by name
    std::vector<const Subject*> all = known();
    std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return std::string_view(a->name) < b->name; });
    return all;
  }
private:
  static std::vector<const Subject*>& known() {
    static std::vector<const Subject*> subjects;
    return subjects;
  }
};

// A model with somebody in it who chooses by chance. Places, sizes and names are few, so that things meet. Where there
// is nothing to choose he refuses, as a member would. What TestModel knows of its first document is not for deeds: it
// may be gone, and he may be at work in another one.
class Doer : public TestModel {
  std::mt19937 random_;
  std::vector<DB::ElementId> chosen_;
  std::size_t given_ = 0;  // so many of them he takes instead of choosing
  std::size_t next_ = 0;
  int plots_ = 0, names_ = 0;

  template<class P> using Wanted = FunctionRef<bool(const Ref<P>&)>;
  static constexpr auto any_ = [](const auto&) { return true; };

  void TestBody() override {}
public:
  // In a house with storeys; null: in a project with the least that it needs.
  explicit Doer(const char* projectTemplate = nullptr) {
    if (projectTemplate) document = application->NewProjectDocument(projectTemplate);
    changed([&] {
      for (const double elevation : {12, 24}) newStorey(elevation);
    });
  }

  // From here on, the same seed makes the same choices in the same model.
  void begin(unsigned seed) { repeat(seed, {}); }
  // Does again what he did with that seed, to the same elements, wherever they are by now.
  void repeat(unsigned seed, std::vector<DB::ElementId> chosen) {
    random_.seed(seed);
    chosen_ = std::move(chosen);
    given_ = chosen_.size();
    next_ = 0;
  }
  const std::vector<DB::ElementId>& chosen() const { return chosen_; }  // since he began

  int pick(int n) {  // from 0 on
    if (n <= 0) refuse();
    return int(random_() % unsigned(n));
  }
  bool perhaps() { return pick(2); }
  template<class T> T oneOf(std::initializer_list<T> values) { return values.begin()[pick(int(values.size()))]; }
  double number(double from, double to) { return from + (to - from) * pick(9) / 8; }
  String name() { return String("N" + std::to_string(pick(30))); }
  String newName() { return String("New " + std::to_string(++names_)); }  // for what is added: nothing has it yet
  DB::XYZ point() {
    const int x = pick(9), y = pick(9);
    return {x * 5.0, y * 5.0, 0};
  }
  DB::UV pointInPlan() {
    const DB::XYZ at = point();
    return {at.get_X() + 1, at.get_Y() + 1};
  }
  Ref<DB::Line> line() {
    const DB::XYZ from = point();
    return DB::Line::get_Bound(from, from + DB::XYZ(5.0 * (1 + pick(4)), 5.0 * pick(4), 0));
  }
  Ref<DB::CurveArray> rectangle() {
    const DB::XYZ a = point(), size(5.0 * (1 + pick(4)), 5.0 * (1 + pick(4)), 0);
    return loopOf({a, a + DB::XYZ(size.get_X(), 0, 0), a + size, a + DB::XYZ(0, size.get_Y(), 0)});
  }

  // An element of that class, perhaps one of those that are as wanted.
  template<class P> Ref<P> one(Wanted<P> isWanted = any_) {
    const std::size_t number = random_();
    if (next_ < given_) {
      if (const auto again = as<P>(document->get_Element(chosen_[next_++]))) return again;
      refuse();
    }
    std::vector<Ref<P>> all;
    const auto& kind = eng::classOf<typename P::Engine>();
    document->native().elements().each(kind, [&](const eng::Element& e) {
      if (const auto found = as<P>(document->get_Element(e.id())); found && isWanted(found)) all.push_back(found);
    });
    if (all.empty()) refuse();
    chosen_.push_back(all[number % all.size()]->get_Id());
    return all[number % all.size()];
  }
  template<class P> std::vector<DB::ElementId> several(Wanted<P> isWanted = any_) {  // up to three, by ascending ids
    std::set<DB::ElementId> all;
    for (int i = pick(3); i >= 0; --i) all.insert(one<P>(isWanted)->get_Id());
    return {all.begin(), all.end()};
  }
  // Anything, mostly of what stands in the model.
  Ref<DB::Element> any() {
    const bool stands = pick(4);
    return one<DB::Element>([&](const Ref<DB::Element>& e) { return !stands || e->native().canBeMoved(); });
  }

  Ref<DB::FamilySymbol> oneOf(DB::BuiltInCategory category) {
    return one<DB::FamilySymbol>(
        [=](const Ref<DB::FamilySymbol>& type) { return type->native().getCategoryId() == category; });
  }
  Ref<DB::Face> faceOf(const Ref<DB::Element>& e) { return partOf(solidOf(e)->get_Faces()); }
  Ref<DB::Edge> edgeOf(const Ref<DB::Element>& e) { return partOf(solidOf(e)->get_Edges()); }

  Ref<Creation::Document> create() const { return document->get_Create(); }
  // A square of 40 ft for each time that something is added: its first corner. The first one is where he works.
  DB::XYZ plot() {
    const int n = plots_++;
    return {n % 30 * 50.0, n / 30 * 50.0, 0};
  }
  Ref<DB::Level> newStorey(double elevation) {  // with the plan that rooms and tags need
    const auto level = create()->NewLevel(elevation);
    create()->NewViewPlan("", level, DB::ViewPlanType::FloorPlan);
    return level;
  }
  void returnToFirstPlot() { plots_ = 0; }
private:
  static Ref<DB::Solid> solidOf(const Ref<DB::Element>& e) {
    const auto options = New<DB::Options>();
    options->set_ComputeReferences(true);
    const auto shape = e->get_Geometry(options);
    if (!shape) refuse();
    for (Ref<DB::GeometryObject> part : shape->get_Objects()) {
      if (const auto instance = as<DB::GeometryInstance>(part))
        part = instance->get_SymbolGeometry()->get_Objects()->get_Item(0);
      if (const auto solid = as<DB::Solid>(part)) return solid;
    }
    refuse();
  }
  template<class Parts> typename Parts::value_type partOf(const Ref<Parts>& parts) {
    if (parts->get_IsEmpty()) refuse();  // others have cut all of it away
    return parts->get_Item(pick(parts->get_Size()));
  }
  [[noreturn]] static void refuse() {
    throw Exceptions::InvalidOperationException("There is nothing of that kind.", Exceptions::FunctionId("Doer::one"));
  }
};

#define SETS(Class, Property, ...)                                                      \
  {                                                                                     \
#Class "." #Property, [](Doer & d) { d.one<Class>()->set_##Property(__VA_ARGS__); } \
  }

}  // namespace Vantrel::Tarsil
