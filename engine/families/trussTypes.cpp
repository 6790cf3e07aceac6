// Which beams are the chords and webs of trusses, as the type of the truss says.
#include "engine/families/trussTypes.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

// Kept among the other values of the type: trusses follow when one changes.
template<BuiltInParameter id, class T> static std::optional<T> get(const FamilySymbol& type) {
  const auto* family = type.document().find<Family>(type.familyId);
  if (!family || family->category != BuiltInCategory::OST_Truss) return {};
  const auto own = type.boundParameters->find(id);
  return own == type.boundParameters->end() ? T() : std::get<T>(own->second);
}
template<BuiltInParameter id, class T> static void set(FamilySymbol& type, T value) {
  if constexpr (std::is_same_v<T, ElementId>) {
    const Element* beam = type.document().find(value);
    if (beam && !(cast<FamilySymbol>(beam) && beam->getCategoryId() == BuiltInCategory::OST_StructuralFraming))
      throw ArgumentException("The members of trusses are beams.", "value");
  }
  type.boundParameters.change([&](auto& values) { values[id] = value; });
}
template<BuiltInParameter type, BuiltInParameter angle> static void addMember(Properties<FamilySymbol>& p) {
  p.add<&get<type, ElementId>, &set<type, ElementId>>(type);
  p.add<&get<angle, double>, &set<angle, double>>(angle);
}

void addTrussProperties(Properties<FamilySymbol>& p) {
  using enum BuiltInParameter;
  p.add<&get<TRUSS_HEIGHT, double>, &set<TRUSS_HEIGHT, double>>(TRUSS_HEIGHT);  // 0: as high as it is drawn
  addMember<TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_TOP_CHORD_ANGLE_PARAM>(p);
  addMember<TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_BOTTOM_CHORD_ANGLE_PARAM>(p);
  addMember<TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_VERT_WEB_ANGLE_PARAM>(p);
  addMember<TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_DIAG_WEB_ANGLE_PARAM>(p);
}

}  // namespace Vantrel::Engine
