/*
 * Tries to make elements from the products of a file and reports in the journal what did not work.
 * Each try runs in a sub-transaction that is kept or rolled back as a whole, and its outcome goes
 * into made_ or reasons_. The telling methods read these two maps without changing them. They
 * belong after the import, because a product that is still unmade then counts as left out.
 */
#include "engine/ifcimport/IFCLedger.h"
#include <algorithm>
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcimport/typeNames.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

static constexpr std::string_view kOtherShape = "No element of its kind can have the shape that the file shows.",
                                  kOtherKind = "Things of this kind are not read.";

ElementId IFCLedger::attempt(FunctionRef<ElementId()> make) {
  // Thousands of rooms in one place, say. All others take a hundredth of it.
  const std::int64_t most = 300'000'000 + 10'000LL * from_.file.count();
  // The effort counts from the making of this ledger, over its attempts together. A count of
  // 50,000 allows 300 million and 500 million more, so 800 million. An attempt that already runs
  // is not stopped here.
  if (geo::effort - effortBefore_ > most) {
    why_ = "The file asks for too much work.";
    return {};
  }
  SubTransaction whole(document_);
  whole.start();
  ElementId made;
  // Stands for a make that returns an invalid id without throwing, so it must be set before the
  // call. It stays after a success, and why() tells something only after a failure.
  why_ = kOtherShape;
  try {
    made = make();
    if (document_.regenerate() != Err::None) made = {}, why_ = "It cannot stand there.";
  } catch (const geo::GeometryError&) {  // which speaks of curves and profiles
    made = {};
    why_ = "Its shape is too small, does not close or crosses itself.";
  } catch (const std::exception& x) {
    made = {};
    why_ = x.what();
  }
  // This also undoes types and materials that make added on its way, so ids of them that were kept
  // elsewhere can lead to nothing afterwards.
  if (made == ElementId()) whole.rollBack();
  else whole.commit();
  return made;
}
void IFCLedger::take(const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
  const ElementId made = attempt(make);
  if (made != ElementId()) return note(product, made);
  // A first reason such as "It cannot stand there." stays whatever follows. Only kOtherShape,
  // which says least, gives way to a later one.
  const auto [known, isFirst] = reasons_.try_emplace(product, why_);
  if (!isFirst && known->second == kOtherShape) known->second = why_;
}
// The earliest success wins: what was made under one entity is passed over by later calls, while
// what failed is tried again.
void IFCLedger::each(std::string_view entity, FunctionRef<ElementId(const IFCAnyHandle&)> make) {
  for (const IFCAnyHandle& product : from_.all(entity))
    if (!isMade(product)) take(product, [&] { return make(product); });
}

void IFCLedger::tell(const std::string& path, const std::string& what) const {
  document_.application().writeJournal(path + ": " + what);
}
void IFCLedger::tellLosses(const std::string& path) const {
  for (const std::string& loss : from_.file.losses()) tell(path, loss);
  // The file may keep fewer losses than it counts: with 130 counted and 100 kept, the last line
  // says 30 more. The difference is unsigned, so the count must not be the smaller one.
  if (const std::size_t more = from_.file.lossCount() - from_.file.losses().size(); more > 0)
    tell(path, "And " + std::to_string(more) + " more.");
}

static constexpr std::size_t kLong = 60;
// Cuts by bytes, which can split a character. Bytes then go until the rest is valid UTF-8: of an é
// on bytes 60 and 61 the first half goes too, and 59 bytes stay.
static std::string shortNameOf(const IFCSource& from, const IFCAnyHandle& instance) {
  std::string name = usableName(from.textOf(instance, "Name"));
  if (name.size() <= kLong) return name;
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
    // The count goes on after the fifth name, so seven things give five names and "and 2 more."
    if (++count_ <= kNamed) names_ += (count_ > 1 ? ", " : " ") + name;
  }
  std::string inWords(std::string_view kind, const std::string& why, const char* what = "left out") const {
    return std::to_string(count_) + " " + std::string(kind) + " " + what + ". " + why + names_ +
           (count_ > kNamed ? " and " + std::to_string(count_ - kNamed) + " more." : ".");
  }
};
}  // namespace

// What is no wall or floor here bounds no room, and nobody can work on it as on these.
void IFCLedger::tellPieces(const std::string& path) const {
  // A product belongs here when it has both a reason and a family instance. That works because
  // note leaves an earlier reason in place when something is made of the product later.
  std::map<std::pair<std::string_view, std::string>, Omission> pieces;
  for (const char* const entity : {"IfcWall", "IfcSlab", "IfcRoof", "IfcCurtainWall"})
    for (const IFCAnyHandle& product : from_.all(entity))
      if (const auto why = reasons_.find(product); why != reasons_.end() && findMade<FamilyInstance>(product))
        pieces[{from_.file.entityOf(product).name, why->second}].add(shownAs(from_, product));
  for (const auto& [what, all] : pieces) tell(path, all.inWords(what.first, what.second, "drawn as the file shows it"));
}

void IFCLedger::tellOmissions(const std::string& path) const {
  std::map<std::pair<std::string_view, std::string>, Omission> omissions;  // by entities and reasons
  for (const IFCAnyHandle& product : from_.all("IfcProduct")) {
    const IFCAnyHandle whole = from_.getWhole(product);
    const bool isPlace = from_.file.isA(whole, "IfcSpatialStructureElement");  // a storey does not bring its rooms
    // A part counts as done with its whole. An IFCWhole is excepted, so its parts answer for
    // themselves.
    const bool cameWithIt = isMade(whole) && !isPlace && !findMade<IFCWhole>(whole);
    if (isMade(product) || cameWithIt) continue;
    if (from_.file.isA(product, "IfcSpatialStructureElement") && !isTried(product)) continue;  // that holds others
    const bool isCut = from_.file.isA(product,
                                      "IfcFeatureElement");  // out of something, or together with what fills it
    if ((isCut || from_.file.isA(product, "IfcPort")) && !isTried(product)) continue;
    // One part that was made keeps the whole out of the list. Parts that were not made come up in
    // this loop as products of their own.
    if (std::ranges::any_of(from_.getParts(product), [&](const IFCAnyHandle& part) { return isMade(part); })) continue;
    const auto reason = reasons_.find(product);
    const bool hasShape = from_.file.getHandle(product, "Representation").hasValue();
    // A noted reason goes first. Without one, a representation decides between a kind that is not
    // read and a thing without a shape.
    omissions[{from_.file.entityOf(product).name, reason != reasons_.end() ? reason->second
                                                  : hasShape               ? std::string(kOtherKind)
                                                                           : kNoShape}]
        .add(shownAs(from_, product));
  }
  for (const auto& [what, all] : omissions) tell(path, all.inWords(what.first, what.second));
  tellPieces(path);
  // Counts what the file has of an entity without asking the ledger. Systems are skipped, as the
  // last loop tells those that have a reason.
  const auto tellOfAll = [&](const char* entity, const char* what) {
    std::map<std::string_view, Omission> all;
    for (const IFCAnyHandle& other : from_.all(entity))
      if (!from_.file.isA(other, "IfcSystem"))
        all[from_.file.entityOf(other).name].add("\"" + shortNameOf(from_, other) + "\"");
    for (const auto& [kind, its] : all) tell(path, its.inWords(kind, what));
  };
  tellOfAll("IfcGroup", "Only systems are read of what is grouped.");
  tellOfAll("IfcClassificationReference", "Elements have no such classes here.");
  tellOfAll("IfcDocumentReference", "Elements refer to no documents here.");
  for (const char* const entity : {"IfcPropertyBoundedValue", "IfcPropertyTableValue", "IfcPropertyReferenceValue"})
    tellOfAll(entity, "Properties have one value here.");
  for (const IFCAnyHandle& group : from_.all("IfcSystem"))
    if (const auto reason = reasons_.find(group); reason != reasons_.end())
      tell(path, "System left out. " + reason->second + " " + shownAs(from_, group) + ".");
}

}  // namespace Vantrel::Engine
