// Storeys become levels, each with its plans.
#include <algorithm>
#include <set>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcimport/subjects.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

// False is in the set from the start, so a storey gets a floor plan even in a document without
// plans. True joins it once a ceiling plan that is no template is found.
static std::set<bool> kindsOfPlans(const ADocument& document) {  // that each storey has: whether they show ceilings
  std::set<bool> kinds{false};
  document.each<DBViewPlan>([&](const DBViewPlan& plan) {
    if (!plan.isTemplate) kinds.insert(plan.isCeilingPlan);
  });
  return kinds;
}

static void callIt(const Level& level, const std::string& name) {  // and its plans
  ADocument& document = level.document();
  document.edit(level)->name = name;
  for (const DBViewPlan* plan : document.users<&DBViewPlan::genLevelId>(level.id())) document.edit(*plan)->name = name;
}

// The storeys of a file, from below.
static std::vector<std::pair<double, IFCAnyHandle>> storeysIn(IFCImport& in) {
  std::vector<std::pair<double, IFCAnyHandle>> storeys;
  for (const IFCAnyHandle& storey : in.from.all("IfcBuildingStorey")) {
    const double told = in.from.lengthOf(storey, "Elevation").value_or(0);
    // Zero also stands for a height not found: it stays if getPlace throws, and Elevation can then
    // step in.
    double height = 0;
    try {
      height = in.from.getPlace(storey).origin.z;
    } catch (const ApplicationException&) {}  // it is lost
    // A place at 0, an Elevation of 3 and an origin at 0 give 3. An Elevation that merely repeats
    // the origin's height is not taken, and the storey stays at 0.
    if (height == 0 && std::abs(told - in.from.origin().z) > geo::kShortCurve)
      height = told;  // else it is that of the site
    // NaN fails this comparison too, and so is refused.
    if (std::abs(height) < geo::kLongest) storeys.emplace_back(height, storey);
    else in.ledger.refuse(storey, "It is too high or too low.");
  }
  // importStoreys pairs storeys with levels by index, so both are sorted by height; storeys of
  // equal height keep the order of the file.
  std::ranges::stable_sort(storeys, {}, &std::pair<double, IFCAnyHandle>::first);
  return storeys;
}

static const Level& addLevel(ADocument& document, double height, const std::string& name) {
  const auto& level = document.at<Level>(Level::create(document, height));
  if (!name.empty()) {
    document.edit(level)->name = name;
    makeNameUnique(level);
  }
  // The kinds are gathered once, before the first plan is made here. The plans take the name that
  // the level has after makeNameUnique.
  for (const bool isCeilingPlan : kindsOfPlans(document))
    DBViewPlan::create(document, level.getName(), level.id(), isCeilingPlan);
  return level;
}

void importStoreys(IFCImport& in) {
  ADocument& document = in.document;
  const auto storeys = storeysIn(in);
  if (storeys.empty()) return;
  std::vector<const Level*> levels;  // the template's
  document.each<Level>([&](const Level& e) { levels.push_back(&e); });
  std::ranges::stable_sort(levels, {}, &Level::elevation);
  // With 2 storeys and 4 levels, the upper two levels go, and the resize drops their pointers.
  // With 3 storeys and 2 levels none goes, and the third storey gets its level from addLevel.
  for (std::size_t i = storeys.size(); i < levels.size(); ++i) document.remove({levels[i]->id()});
  levels.resize(std::min(levels.size(), storeys.size()));
  const auto become = [&](std::size_t i, const std::string& name) {
    const Level& level = *levels[i];
    document.edit(level)->elevation = storeys[i].first;
    if (!name.empty()) {
      // The names change places: if this level is "A" and a later one is "B", a storey "B" makes
      // the later one "A" first, so the two do not clash.
      for (std::size_t later = i + 1; later < levels.size(); ++later)  // which gets another one itself
        if (levels[later]->getName() == name) callIt(*levels[later], level.getName());
      callIt(level, name);
      makeNameUnique(level);
    }
    for (const DBViewPlan* plan : document.users<&DBViewPlan::genLevelId>(level.id())) {
      document.edit(*plan)->name = level.getName();
      makeNameUnique(*plan);
    }
    return level.id();
  };
  for (std::size_t i = 0; i < storeys.size(); ++i) {
    const auto& [height, storey] = storeys[i];
    in.ledger.take(storey, [&, height = height, storey = storey] {
      std::string name = trimmed(in.from.textOf(storey, "Name"));
      // With an empty name a level of the template keeps its own, and a new one keeps what
      // Level::create gave it.
      if (hasProhibitedChars(name)) name.clear();
      return i < levels.size() ? become(i, name) : addLevel(document, height, name).id();
    });
  }
}

const Level& addLevelWithin(IFCImport& in, const Level& storey, double height) {
  if (const Level* known = findLevelAt(in.document, height)) return *known;
  const Level& made = addLevel(in.document, height, storey.getName());
  // Only a level made here is entered; one found at that height is returned without an entry.
  in.levelsWithin[made.id()] = storey.id();
  return made;
}

}  // namespace Vantrel::Engine
