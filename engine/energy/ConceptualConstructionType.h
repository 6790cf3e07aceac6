// What the parts of masses are thought to be built of, while nobody has drawn walls and roofs: a catalogue that each
// project has as types, and the parts that may have them.
#pragma once
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

enum class ConceptualKind { Wall, Roof, FloorSlab, WindowSkylight, Shade, Opening };

// The parts of masses, in the order in which all are listed.
struct MassPart {
  BuiltInCategory subcategory;
  int construction;  // the number of that with which it begins
  static std::span<const MassPart> all();
  static int numberOf(ElementId subcategory);  // -1: it is none
};

struct ConceptualRow {  // of the catalogue
  int number;
  ConceptualKind kind;
  int ofKind;  // its number there
  const char* label;
  unsigned parts;                      // a bit for each that it may be used for
  double uValue, heat, light, weight;  // W/(m2 K); shares of the sun's that pass; kg/m2
  const char* material;
  bool fits(ElementId subcategory) const;
  static std::span<const ConceptualRow> all();
  static const ConceptualRow* find(int number);
};

class ConceptualConstructionType : public ElementClass<ConceptualConstructionType, ElementType> {
public:
  FIELD(int, row, {}, Concerns::Nobody);  // of the catalogue: its number
  FIELD(ElementId, materialId, {}, {Link::Needs, BuiltInParameter::CONCEPTUAL_CONSTRUCTION_MATERIAL});

  static void addCatalogue(ADocument& document);  // what is missing of it
  // Invalid: there is none.
  static ElementId find(const ADocument& document, int row);
  static ElementId find(const ADocument& document, ConceptualKind kind, int ofKind);
  static std::vector<ElementId> findFor(const ADocument& document, ElementId subcategory);  // ascending

  const ConceptualRow& getRow() const;
  ElementId getSubcategoryId() const;  // the first for which it may be used
  bool fits(ElementId subcategory) const { return getRow().fits(subcategory); }
  void setMaterialId(ElementId to);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_EAConstructions; }
  std::string getFamilyName() const override { return "Conceptual construction"; }
  // Copies may go, those of the catalogue may not.
  Needed getNeeded() const override { return find(document(), row) == id() ? Needed::Always : Needed::No; }
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const ConceptualConstructionType&>(other);
    return row == o.row && name == o.name;
  }
};

}  // namespace Vantrel::Engine
