/*
 * Runs the making of each element as an attempt that is kept whole or undone, and notes for the
 * product what it became or why nothing came of it. take wraps attempt and keeps its result, and
 * each calls take for those products of an entity that have no element yet. The reports to the
 * journal go through the file once more and group what was left out by kind and reason, so they
 * are right only after all the making is done.
 */
#include "engine/ifcimport/IFCImporter.h"
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

static constexpr std::string_view kOtherShape = "No element of its kind can have the shape that the file shows.",
                                  kOtherKind = "Things of this kind are not read.";

ElementId IFCImporter::attempt(FunctionRef<ElementId()> make) {
  // Thousands of rooms in one place, say. All others take a hundredth of it.
  const std::int64_t most = 300'000'000 + 10'000LL * from.file.count();
  // Counts all effort since this importer was made, not that of one attempt. With a count of
  // 50'000 the limit is 300'000'000 + 500'000'000 = 800'000'000; beyond it, make is not even
  // called.
  if (geo::effort - effortBefore_ > most) {
    why_ = "The file asks for too much work.";
    return {};
  }
  SubTransaction whole(document);
  whole.start();
  ElementId made;
  // Set before make runs, so that there is a reason even where make gives back nothing and throws
  // nothing.
  why_ = kOtherShape;
  try {
    made = make();
    if (document.regenerate() != Err::None) made = {}, why_ = "It cannot stand there.";
  } catch (const geo::GeometryError&) {  // which speaks of curves and profiles
    made = {};
    why_ = "Its shape is too small, does not close or crosses itself.";
  } catch (const std::exception& x) {
    made = {};
    why_ = x.what();
  }
  // An invalid id also undoes whatever else make added on its way, such as new types.
  if (made == ElementId()) whole.rollBack();
  else whole.commit();
  return made;
}
void IFCImporter::take(const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
  const ElementId made = attempt(make);
  if (made != ElementId()) return note(product, made);
  // The first reason stays, unless it is the general one about shapes: a later attempt may know
  // better and replaces that.
  const auto [known, isFirst] = reasons_.try_emplace(product, why_);
  if (!isFirst && known->second == kOtherShape) known->second = why_;
}
void IFCImporter::each(std::string_view entity, FunctionRef<ElementId(const IFCAnyHandle&)> make) {
  for (const IFCAnyHandle& product : from.all(entity))
    if (!isMade(product)) take(product, [&] { return make(product); });
}

const Level& IFCImporter::levelOf(const IFCAnyHandle& product, double foot) const {
  if (const auto* own = findMade<Level>(from.getStorey(product))) return *own;
  return *findLevelBelow(document, foot);
}

void IFCImporter::tell(const std::string& path, const std::string& what) const {
  document.application().writeJournal(path + ": " + what);
}
void IFCImporter::tellLosses(const std::string& path) const {
  for (const std::string& loss : from.file.losses()) tell(path, loss);
  // The list can be shorter than the count: 20 listed of 23 gives "And 3 more."
  if (const std::size_t more = from.file.lossCount() - from.file.losses().size(); more > 0)
    tell(path, "And " + std::to_string(more) + " more.");
}

static constexpr std::size_t kLong = 60;
static std::string shortNameOf(const IFCSource& from, const IFCAnyHandle& instance) {
  std::string name = usableName(from.textOf(instance, "Name"));
  if (name.size() <= kLong) return name;
  // This cuts bytes, not letters, and may split the last one. Bytes are then dropped until the
  // text is valid: a letter of two bytes across the cut leaves 59.
  name.resize(kLong);
  while (!name.empty() && !isUtf8(name)) name.pop_back();
  return name + "…";
}

// "Desk" (2O2Fr$t4X7Zf8NOew3FNr2)
static std::string shownAs(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string name = shortNameOf(from, product), id = from.textOf(product, "GlobalId").substr(0, kLong);
  if (name.empty()) return id.empty() ? "one without a name" : id;
  return "\"" + name + "\"" + (id.empty() ? "" : " (" + id + ")");
}

namespace {
class Omission {  // of one kind, for one reason
  static constexpr int kNamed = 5;
  int count_ = 0;
  std::string names_{};
public:
  void add(const std::string& name) {
    // Only the first five are named, but all are counted: seven give five names "and 2 more."
    if (++count_ <= kNamed) names_ += (count_ > 1 ? ", " : " ") + name;
  }
  std::string inWords(std::string_view kind, const std::string& why) const {
    return std::to_string(count_) + " " + std::string(kind) + " left out. " + why + names_ +
           (count_ > kNamed ? " and " + std::to_string(count_ - kNamed) + " more." : ".");
  }
};
}  // namespace

void IFCImporter::tellOmissions(const std::string& path) const {
  std::map<std::pair<std::string_view, std::string>, Omission> omissions;  // by entities and reasons
  for (const IFCAnyHandle& product : from.all("IfcProduct")) {
    const IFCAnyHandle whole = from.getWhole(product);
    const bool isPlace = from.file.isA(whole, "IfcSpatialStructureElement");  // a storey does not bring its rooms
    // A part is not missed when its whole was made. That does not hold for places, nor for a whole
    // that became an IFCWhole: their parts have to be made themselves.
    const bool cameWithIt = isMade(whole) && !isPlace && !findMade<IFCWhole>(whole);
    if (isMade(product) || cameWithIt) continue;
    if (from.file.isA(product, "IfcSpatialStructureElement") && !isTried(product)) continue;  // that holds others
    const bool isCut = from.file.isA(product, "IfcFeatureElement");  // out of something, or together with what fills it
    if ((isCut || from.file.isA(product, "IfcPort")) && !isTried(product)) continue;
    // The other way round, a whole is not missed when at least one of its parts was made.
    if (std::ranges::any_of(from.getParts(product), [&](const IFCAnyHandle& part) { return isMade(part); })) continue;
    const auto reason = reasons_.find(product);
    const bool hasShape = from.file.getHandle(product, "Representation").hasValue();
    // A noted reason comes first. Without one, nobody tried the product: it is then of a kind that
    // is not read if it has a shape, or else told as having none.
    omissions[{from.file.entityOf(product).name, reason != reasons_.end() ? reason->second
                                                 : hasShape               ? std::string(kOtherKind)
                                                                          : kNoShape}]
        .add(shownAs(from, product));
  }
  for (const auto& [what, all] : omissions) tell(path, all.inWords(what.first, what.second));
  const auto tellOfAll = [&](const char* entity, const char* what) {
    std::map<std::string_view, Omission> all;
    for (const IFCAnyHandle& other : from.all(entity))
      if (!from.file.isA(other, "IfcSystem"))
        all[from.file.entityOf(other).name].add("\"" + shortNameOf(from, other) + "\"");
    for (const auto& [kind, its] : all) tell(path, its.inWords(kind, what));
  };
  tellOfAll("IfcGroup", "Only systems are read of what is grouped.");
  tellOfAll("IfcClassificationReference", "Elements have no such classes here.");
  tellOfAll("IfcDocumentReference", "Elements refer to no documents here.");
  for (const char* const entity : {"IfcPropertyBoundedValue", "IfcPropertyTableValue", "IfcPropertyReferenceValue"})
    tellOfAll(entity, "Properties have one value here.");
  // Systems are passed over among the groups above, and are told here only where a reason was
  // noted.
  for (const IFCAnyHandle& group : from.all("IfcSystem"))
    if (const auto reason = reasons_.find(group); reason != reasons_.end())
      tell(path, "System left out. " + reason->second + " " + shownAs(from, group) + ".");
}

}  // namespace Vantrel::Engine
