/*
 * Keeps the project's table of wire data, nested by material and then by rating, in step with the
 * type elements whose ids key it. Lookups walk down that nesting and give null where a level is
 * missing, while the edits throw before they write to a row that is gone. Adding makes the type
 * element first and then files its id in the table. Removing goes the other way: the rows leave
 * first, then a scan of what remains decides whether the elements they named may go too. Because a
 * new material takes over the rating ids of its base, one rating or insulation can stand under
 * several materials.
 */
#include "engine/circuits/QynWireSizesElem.h"

namespace Vantrel::Engine {

// --- rows

template<class T, class K> static const T* findBy(const Arr<T>& rows, K T::*key, const K& value) {
  // Keys are compared exactly, doubles included: a row stored at 313.15 is not found by 313.1501.
  // Of several equal rows the first wins, whereas removeBy drops them all.
  const auto found = std::find_if(rows.begin(), rows.end(), [&](const T& row) { return row.*key == value; });
  return found == rows.end() ? nullptr : found;
}
template<class T, class K> static void removeBy(Arr<T>& rows, K T::*key, const K& value) {
  rows.removeIf([&](const T& row) { return row.*key == value; });
}
template<class T> static void insertSorted(Arr<T>& rows, T row, double T::*key) {
  // Stops at the first greater key, so an equal one goes behind its like: 20 put into 15, 20, 30
  // lands at index 2. If none is greater, the row goes to the end.
  const auto behind = std::find_if(rows.begin(), rows.end(), [&](const T& r) { return r.*key > row.*key; });
  rows.insertOne(std::move(row), int(behind - rows.begin()));
}

const WireSizeItem* WireTemperatureRatingInfo::findSize(const std::string& size) const {
  return findBy(sizes, &WireSizeItem::size, size);
}
const CorrectionFactorInfo* WireTemperatureRatingInfo::findCorrection(double temperature) const {
  return findBy(corrections, &CorrectionFactorInfo::temperature, temperature);
}
// Each holds up to its temperature; beyond the last one there is no other.
double WireTemperatureRatingInfo::getCorrection(double temperature) const {
  // Relies on ascending temperatures, as addCorrection inserts them. With 303.15 giving 1 and
  // 313.15 giving 0.88, a wire at 308 gets 0.88, and so does one at 320, past the last row. No
  // rows at all mean no correction, a factor of 1.
  for (const CorrectionFactorInfo& c : corrections)
    if (temperature <= c.temperature) return c.factor;
  return corrections.empty() ? 1 : corrections.last().factor;
}
const GroundConductorSizeInfo* WireMaterialInfo::findGround(double ampacity) const {
  return findBy(grounds, &GroundConductorSizeInfo::ampacity, ampacity);
}

// --- the table

const QynWireSizesElem* QynWireSizesElem::find(const ADocument& document) { return document.only<QynWireSizesElem>(); }

const WireMaterialInfo* QynWireSizesElem::findMaterial(ElementId materialId) const {
  const auto found = materials.find(materialId);
  return found == materials.end() ? nullptr : &found->second;
}
const WireTemperatureRatingInfo* QynWireSizesElem::findRating(ElementId materialId, ElementId ratingId) const {
  const WireMaterialInfo* material = findMaterial(materialId);
  if (!material) return nullptr;
  const auto found = material->ratings.find(ratingId);
  return found == material->ratings.end() ? nullptr : &found->second;
}
// Materials can share a rating id, so this alone does not tell which of them a wire uses.
ElementId QynWireSizesElem::findMaterialOf(ElementId ratingId) const {
  for (const auto& [materialId, info] : materials)
    if (info.ratings.find(ratingId) != info.ratings.end()) return materialId;
  return {};
}

static const WireTemperatureRatingInfo* rowsOf(const QynWireTemperatureRatingType& rating, ElementId materialId) {
  const QynWireSizesElem* table = QynWireSizesElem::find(rating.document());
  return table ? table->findRating(materialId, rating.id()) : nullptr;
}
const WireSizeItem* WireSizeItem::find(const QynWireTemperatureRatingType& rating, ElementId materialId,
                                       const std::string& size) {
  const WireTemperatureRatingInfo* rows = rowsOf(rating, materialId);
  return rows ? rows->findSize(size) : nullptr;
}
const CorrectionFactorInfo* CorrectionFactorInfo::find(const QynWireTemperatureRatingType& rating, ElementId materialId,
                                                       double temperature) {
  const WireTemperatureRatingInfo* rows = rowsOf(rating, materialId);
  return rows ? rows->findCorrection(temperature) : nullptr;
}
const GroundConductorSizeInfo* GroundConductorSizeInfo::find(const QynWireMaterialType& material, double ampacity) {
  const QynWireSizesElem* table = QynWireSizesElem::find(material.document());
  const WireMaterialInfo* rows = table ? table->findMaterial(material.id()) : nullptr;
  return rows ? rows->findGround(ampacity) : nullptr;
}

[[gnu::cold]] static void requireRow(const void* row) {
  if (!row) throw InvalidOperationException("The table of wire sizes has no such row any more.");
}
// The check must come first: the brackets below would quietly create empty rows for unknown ids.
// The reference points into the table, so use it before rows are erased.
WireTemperatureRatingInfo& QynWireSizesElem::open(ElementId materialId, ElementId ratingId) {
  requireRow(findRating(materialId, ratingId));
  return materials[materialId].ratings[ratingId];
}
// Works for ratings and insulations alike, as it looks for the id in both places under all
// materials. Call it only once the caller's own row is gone, or that row still counts as a use.
void QynWireSizesElem::removeUnused(ElementId typeId) {
  bool isNamed = false;
  for (const auto& [materialId, material] : materials)
    for (const auto& [ratingId, rating] : material.ratings)
      isNamed |= ratingId == typeId || findInArr(rating.insulations, typeId) >= 0;
  if (!isNamed) document().remove({typeId});
}

template<class T> static ElementId addNamed(ADocument& document, const std::string& name) {
  const Edit<T> made = document.add<T>();
  made->name = name;
  return made->id();
}

ElementId QynWireSizesElem::addMaterial(const std::string& name, ElementId baseId) {
  const WireMaterialInfo* const base = findMaterial(baseId);
  requireRow(base);
  // A copy, because base points into the same map that gains an entry below. The rating ids are
  // copied with it, not the rating elements, so both materials name the same ones until rows are
  // removed.
  const WireMaterialInfo rows = *base;
  const Edit<QynWireMaterialType> made = document().add<QynWireMaterialType>();
  made->name = name;
  made->resistivity = document().at<QynWireMaterialType>(baseId).resistivity;
  materials[made->id()] = rows;
  return made->id();
}
void QynWireSizesElem::removeMaterial(ElementId materialId) {
  // The rows are kept aside since the erase destroys them, yet their ids are still needed to find
  // what has become unused.
  const WireMaterialInfo rows = materials[materialId];
  materials.erase(materialId);
  document().remove({materialId});
  for (const auto& [ratingId, rating] : rows.ratings) {
    removeUnused(ratingId);
    // Two ratings of this material may name the same insulation; the first pass then removes it,
    // and the second must not ask again.
    for (const ElementId insulation : rating.insulations)
      if (document().find(insulation)) removeUnused(insulation);
  }
}

ElementId QynWireSizesElem::addRating(ElementId materialId, const std::string& name,
                                      const WireTemperatureRatingInfo& rows) {
  requireRow(findMaterial(materialId));
  const ElementId made = addNamed<QynWireTemperatureRatingType>(document(), name);
  // Rows are stored in the order given, so corrections must already ascend for getCorrection to
  // pick the right one.
  materials[materialId].ratings[made] = rows;
  return made;
}
void QynWireSizesElem::removeRating(ElementId materialId, ElementId ratingId) {
  // Copied before the erase takes the array away; open also throws here if the rating is missing,
  // before anything has changed.
  const Arr<ElementId> insulations = open(materialId, ratingId).insulations;
  materials[materialId].ratings.erase(ratingId);
  removeUnused(ratingId);
  for (const ElementId id : insulations) removeUnused(id);
}

ElementId QynWireSizesElem::addInsulation(ElementId materialId, ElementId ratingId, const std::string& name) {
  // Checked before the element is made, so that a missing row leaves no insulation behind that
  // nothing names.
  requireRow(findRating(materialId, ratingId));
  const ElementId made = addNamed<QynWireInsulationType>(document(), name);
  open(materialId, ratingId).insulations.appendOne(made);
  return made;
}
void QynWireSizesElem::removeInsulation(ElementId materialId, ElementId ratingId, ElementId insulationId) {
  // Only this rating lets go of it; the element stays as long as another rating names it.
  open(materialId, ratingId).insulations.removeIf([&](ElementId id) { return id == insulationId; });
  removeUnused(insulationId);
}

void QynWireSizesElem::addSize(ElementId materialId, ElementId ratingId, const WireSizeItem& item) {
  insertSorted(open(materialId, ratingId).sizes, item, &WireSizeItem::ampacity);
}
void QynWireSizesElem::removeSize(ElementId materialId, ElementId ratingId, const std::string& size) {
  removeBy(open(materialId, ratingId).sizes, &WireSizeItem::size, size);
}
void QynWireSizesElem::setSizeInUse(ElementId materialId, ElementId ratingId, const std::string& size, bool inUse) {
  for (WireSizeItem& item : open(materialId, ratingId).sizes)
    if (item.size == size) item.inUse = inUse;
}

void QynWireSizesElem::addCorrection(ElementId materialId, ElementId ratingId, const CorrectionFactorInfo& info) {
  insertSorted(open(materialId, ratingId).corrections, info, &CorrectionFactorInfo::temperature);
}
void QynWireSizesElem::removeCorrection(ElementId materialId, ElementId ratingId, double temperature) {
  removeBy(open(materialId, ratingId).corrections, &CorrectionFactorInfo::temperature, temperature);
}

void QynWireSizesElem::addGround(ElementId materialId, const GroundConductorSizeInfo& info) {
  requireRow(findMaterial(materialId));
  insertSorted(materials[materialId].grounds, info, &GroundConductorSizeInfo::ampacity);
}
void QynWireSizesElem::removeGround(ElementId materialId, double ampacity) {
  requireRow(findMaterial(materialId));
  removeBy(materials[materialId].grounds, &GroundConductorSizeInfo::ampacity, ampacity);
}

}  // namespace Vantrel::Engine
