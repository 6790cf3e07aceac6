/*
 * Ties the types that masses can be built of to a fixed catalogue. A type keeps its row's number,
 * a name and a material; everything else is looked up in the row, whose bits say which parts of
 * masses it may be used for. A bit's place is the part's index in MassPart::all(), so that list,
 * the masks and the rows must stay in step. addCatalogue makes the types, and the find methods
 * lead from rows and parts back to them.
 */
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/materials/MaterialElem.h"

namespace Vantrel::Engine {

// --- parts of masses

std::span<const MassPart> MassPart::all() {
  using enum BuiltInCategory;
  static constexpr MassPart parts[]{
      {OST_MassExteriorWall, 3}, {OST_MassInteriorWall, 5}, {OST_MassExteriorWallUnderground, 8},
      {OST_MassRoof, 12},        {OST_MassFloor, 20},       {OST_MassSlab, 23},
      {OST_MassWindow, 27},      {OST_MassSkylights, 27},   {OST_MassShade, 35},
      {OST_MassOpening, 36}};
  return parts;
}
int MassPart::numberOf(ElementId subcategory) {
  const auto found = std::ranges::find_if(all(), [&](auto& p) { return subcategory == ElementId(p.subcategory); });
  return found == all().end() ? -1 : int(found - all().begin());
}

// --- the catalogue

std::span<const ConceptualRow> ConceptualRow::all() {
  // Bits of the parts above.
  constexpr unsigned kOuterWall = 0b101, kInteriorWall = 0b10, kRoof = 0b1000, kFloor = 0b10000, kSlab = 0b100000,
                     kGlass = 0b11000000, kShade = 0b100000000, kOpening = 0b1000000000;
  static constexpr ConceptualRow rows[]{
#define ROW(number, kind, ofKind, label, parts, ...) {number, ConceptualKind::kind, ofKind, label, parts, __VA_ARGS__},
#include "engine/energy/conceptualConstructions.inc"
#undef ROW
  };
  return rows;
}
const ConceptualRow* ConceptualRow::find(int number) {
  const auto rows = all();  // in the order of their numbers, from 1
  // Number 12 is at index 11; 0, with which a type's row begins, gives null.
  return number >= 1 && number <= int(rows.size()) ? &rows[std::size_t(number) - 1] : nullptr;
}
bool ConceptualRow::fits(ElementId subcategory) const {
  const int part = MassPart::numberOf(subcategory);
  // A roof is part 3: 0b1000 shifted right by 3 leaves 1, so it fits. The test for -1 comes first,
  // since a shift by a negative number is undefined.
  return part >= 0 && (parts >> part & 1);
}

// --- its types

static ElementId materialOf(ADocument& document, const char* name) {
  const MaterialElem* known = MaterialElem::find(document, name);
  return known ? known->id() : MaterialElem::create(document, name);
}
void ConceptualConstructionType::addCatalogue(ADocument& document) {
  for (const ConceptualRow& row : ConceptualRow::all()) {
    if (!(find(document, row.number) == ElementId())) continue;
    const Edit<ConceptualConstructionType> made = document.add<ConceptualConstructionType>();
    made->name = row.label;
    made->row = row.number;
    made->materialId = materialOf(document, row.material);
  }
}
ElementId ConceptualConstructionType::find(const ADocument& document, int row) {
  ElementId found;
  document.each<ConceptualConstructionType>([&](const ConceptualConstructionType& e) {
    // Copies share the row, so the lowest id wins, whatever the order of the visit. getNeeded
    // relies on this to tell the catalogue's own type from its copies.
    if (e.row == row && (found == ElementId() || e.id() < found)) found = e.id();
  });
  return found;
}
ElementId ConceptualConstructionType::find(const ADocument& document, ConceptualKind kind, int ofKind) {
  for (const ConceptualRow& row : ConceptualRow::all())
    if (row.kind == kind && row.ofKind == ofKind) return find(document, row.number);
  return {};
}
std::vector<ElementId> ConceptualConstructionType::findFor(const ADocument& document, ElementId subcategory) {
  std::vector<ElementId> all;
  document.each<ConceptualConstructionType>([&](const ConceptualConstructionType& e) {
    if (e.fits(subcategory)) all.push_back(e.id());
  });
  std::sort(all.begin(), all.end());
  return all;
}

const ConceptualRow& ConceptualConstructionType::getRow() const {
  const ConceptualRow* found = ConceptualRow::find(row);
  return found ? *found : ConceptualRow::all().front();  // a damaged file
}
ElementId ConceptualConstructionType::getSubcategoryId() const {
  // The order of the parts decides: bits 0 and 2 give OST_MassExteriorWall, not the underground
  // one.
  for (const MassPart& part : MassPart::all())
    if (fits(part.subcategory)) return part.subcategory;
  return {};
}
void ConceptualConstructionType::setMaterialId(ElementId to) {
  // An invalid id passes and leaves the type without a material.
  if (!(to == ElementId()) && !document().find<MaterialElem>(to))
    throw ArgumentException("It must be a material.", "materialId");
  materialId = to;
}

}  // namespace Vantrel::Engine
