// The rules that every document is measured by. A new one is a class here, and a line at the end.
#include <algorithm>
#include <map>
#include "engine/adviser/PerformanceAdviser.h"
#include "engine/families/FamilyInstance.h"
#include "engine/filters/filters.h"
#include "engine/hosts/VWall.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

using Failures = Tarsil::DB::BuiltInFailures::PerformanceFailures;
using Ids = std::vector<ElementId>;

namespace {

constexpr std::size_t kManyInserts = 100;  // each of them is cut out of its host whenever that changes

template<class E> class RuleFor : public IPerformanceAdviserRule {  // looks at all elements of a class
  const char *name_, *description_;
public:
  RuleFor(const char* name, const char* description) : name_(name), description_(description) {}
  void initCheck(ADocument&) override {}
  void finalizeCheck(ADocument&) override {}
  void executeElementCheck(ADocument& document, const Element& e) final { look(document, static_cast<const E&>(e)); }
  bool willCheckElements() override { return true; }
  FilterPtr getElementFilter(ADocument&) override { return FilterPtr(new ElementClassFilter(classOf<E>())); }
  std::string getName() override { return name_; }
  std::string getDescription() override { return description_; }
protected:
  virtual void look(ADocument& document, const E& e) = 0;
  static void warn(const Tarsil::DB::FailureDefinitionId& id, const Ids& elements) {
    PerformanceAdviser::getPerformanceAdviser().postWarning(FailureMessage(id).setFailingElements(elements));
  }
};

long long coarse(double feet) { return std::llround(feet * 1e4); }  // far finer than anybody builds

struct TooManyInserts final : RuleFor<HostObj> {
  using RuleFor::RuleFor;
  void look(ADocument&, const HostObj& host) override {
    if (host.findInserts(true).size() > kManyInserts) warn(Failures::HostHasTooManyInserts, {host.id()});
  }
};

class DuplicateInstances final : public RuleFor<FamilyInstance> {
  using Place = std::array<long long, 8>;
  std::map<Place, Ids> places_;
public:
  using RuleFor::RuleFor;
  void initCheck(ADocument&) override { places_.clear(); }
  void look(ADocument&, const FamilyInstance& i) override {
    const XYZ& at = i.getLocation();
    places_[{i.typeId.get_IntegerValue(), i.hostId.get_IntegerValue(), coarse(at.get_X()), coarse(at.get_Y()),
             coarse(at.get_Z()), coarse(i.angle), i.flippedX, i.flippedY}]
        .push_back(i.id());
  }
  void finalizeCheck(ADocument&) override {
    for (const auto& [place, ids] : std::exchange(places_, {}))
      if (ids.size() > 1) warn(Failures::DuplicateInstances, ids);
  }
};

class UnusedTypes final : public RuleFor<ElementType> {
  Ids unused_;
public:
  using RuleFor::RuleFor;
  void initCheck(ADocument&) override { unused_.clear(); }
  void look(ADocument& document, const ElementType& type) override {
    bool isUsed = false;
    document.elements().eachUser(type.id(), Link::Names, [&](const Element&, const Field&) { isUsed = true; });
    if (!isUsed) unused_.push_back(type.id());
  }
  void finalizeCheck(ADocument&) override {
    if (!unused_.empty()) warn(Failures::UnusedTypesInTheProject, unused_);
  }
};

// Straight walls of one level that stand in each other along a piece of one line.
class OverlappingWalls final : public RuleFor<VWall> {
  struct Stretch {
    std::array<long long, 4> line;  // its level, its direction, and how far it passes the origin
    double from, to, foot, top;
    ElementId id;
  };
  std::vector<Stretch> stretches_;
public:
  using RuleFor::RuleFor;
  void initCheck(ADocument&) override { stretches_.clear(); }
  void look(ADocument&, const VWall& wall) override {
    if (!wall.axis || !std::holds_alternative<geo::Line>(wall.axis->shape())) return;
    geo::Vec a = wall.axis->at(wall.axis->start()).point, b = wall.axis->at(wall.axis->end()).point;
    if (a.x > b.x + geo::kNear || (std::abs(a.x - b.x) <= geo::kNear && a.y > b.y)) std::swap(a, b);
    const double length = std::hypot(b.x - a.x, b.y - a.y), x = (b.x - a.x) / length, y = (b.y - a.y) / length;
    stretches_.push_back({{wall.levelId.get_IntegerValue(), coarse(x), coarse(y), coarse(a.y * x - a.x * y)},
                          a.x * x + a.y * y,
                          b.x * x + b.y * y,
                          wall.baseOffset,
                          wall.baseOffset + wall.height,
                          wall.id()});
  }
  void finalizeCheck(ADocument&) override {
    std::vector<Stretch> all = std::exchange(stretches_, {});
    std::sort(all.begin(), all.end(),
              [](const Stretch& a, const Stretch& b) { return a.line != b.line ? a.line < b.line : a.from < b.from; });
    for (auto a = all.begin(); a != all.end(); ++a)
      for (auto b = a + 1; b != all.end() && b->line == a->line && b->from < a->to - geo::kShortCurve; ++b)
        if (b->foot < a->top - geo::kNear && a->foot < b->top - geo::kNear)
          warn(Failures::WallsOverlap, {a->id, b->id});
  }
};

}  // namespace

void addPerformanceRules(PerformanceAdviser& adviser) {
  const auto add = [&](const char* id, IPerformanceAdviserRule* rule) {
    adviser.addRule(PerformanceAdviserRuleId(Tarsil::Guid(id)), RefPtr(rule));
  };
  add("9f084586-a957-4c78-9592-5c48046a0b73",
      new OverlappingWalls("Walls overlap", "Walls that stand in each other are joined and cut again and again."));
  add("f76da187-1c36-484d-a4e2-926d56b9102a",
      new DuplicateInstances("Duplicate instances", "Instances of one type in the same place count twice."));
  add("b1de1a47-1553-4908-b0dc-536c50b8aca7",
      new TooManyInserts("Hosts with too many inserts",
                         "A host is cut again for each insert when one of them changes."));
  add("62e19de7-0ff5-434c-a5a4-b1972aa2e641",
      new UnusedTypes("Unused types", "Types that no element has make the document larger than it need be."));
}

}  // namespace Vantrel::Engine
