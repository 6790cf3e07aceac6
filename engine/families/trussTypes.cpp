// Which beams are the chords and webs of trusses, as the type of the truss says.
#include "engine/families/trussTypes.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "runtime/enumerations/StructuralAnalysis.h"

namespace Vantrel::Engine {

using Height = Tarsil::DB::Structure::AnalyticalProjectionType;
using Release = Tarsil::DB::StructuralReleaseType;

// Kept among the other values of the type: trusses follow when one changes.
template<class T> using Kept = std::conditional_t<std::is_enum_v<T> || std::is_same_v<T, bool>, int, T>;
// What a property reads as while the type stores nothing under its id. Numbers start at T(), so an
// angle reads 0.
template<class T> static T usual() {
  if constexpr (std::is_same_v<T, Height>) return Height::AutoDetect;
  else if constexpr (std::is_same_v<T, bool>) return true;  // webs end before their chords
  else return T();
}
// Tells three cases apart: no value when the family is missing or is not one of trusses,
// usual<T>() when the type has no entry for the id, and else the stored entry, turned back from
// Kept<T> into T.
template<BuiltInParameter id, class T> static std::optional<T> get(const FamilySymbol& type) {
  const auto* family = type.document().find<Family>(type.familyId);
  if (!family || family->category != BuiltInCategory::OST_Truss) return {};
  const auto own = type.boundParameters->find(id);
  return own == type.boundParameters->end() ? usual<T>() : T(std::get<Kept<T>>(own->second));
}
// Checks the value as its type demands, then stores it. The checks stand under if constexpr
// because the comparisons with Release or Height would not compile for the other types.
template<BuiltInParameter id, class T> static void set(FamilySymbol& type, T value) {
  if constexpr (std::is_same_v<T, ElementId>) {
    // An id that leads to no element passes, so a member can be left without a beam. One that
    // leads to an element must lead to a FamilySymbol of structural framing.
    const Element* beam = type.document().find(value);
    if (beam && !(cast<FamilySymbol>(beam) && beam->getCategoryId() == BuiltInCategory::OST_StructuralFraming))
      throw ArgumentException("The members of trusses are beams.", "value");
  }
  if constexpr (std::is_same_v<T, Release>)
    if (value == Release::kUserDefined)
      throw ArgumentException("Each member says itself what it releases beyond these.", "value");
  // The list names what is allowed, so a number cast to this enumeration that has no name in it is
  // refused too.
  if constexpr (std::is_same_v<T, Height>)
    if (value != Height::Top && value != Height::Center && value != Height::Bottom && value != Height::LocationLine &&
        value != Height::AutoDetect)
      throw ArgumentException("The chords of trusses do not lie there.", "value");
  // Must store the same alternative that get() asks std::get for, or reading throws. Enumerations
  // and bools go in as int: true is kept as 1 and read back as true.
  type.boundParameters.change([&](auto& values) { values[id] = Kept<T>(value); });
}
// The id is a template argument of get and set, so the fold makes a separate pair of functions for
// each id, and these need no state to know which value they serve.
template<class T, BuiltInParameter... ids> static void addValues(Properties<FamilySymbol>& p) {
  (p.add<&get<ids, T>, &set<ids, T>>(ids), ...);
}

void addTrussProperties(Properties<FamilySymbol>& p) {
  using enum BuiltInParameter;
  p.add<&get<TRUSS_HEIGHT, double>, &set<TRUSS_HEIGHT, double>>(TRUSS_HEIGHT);  // 0: as high as it is drawn
  addValues<ElementId, TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM,
            TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM>(p);
  addValues<double, TRUSS_FAMILY_TOP_CHORD_ANGLE_PARAM, TRUSS_FAMILY_BOTTOM_CHORD_ANGLE_PARAM,
            TRUSS_FAMILY_VERT_WEB_ANGLE_PARAM, TRUSS_FAMILY_DIAG_WEB_ANGLE_PARAM>(p);
  // How the analysis takes the members, until somebody says otherwise of one of them.
  addValues<Release, TRUSS_FAMILY_TOP_CHORD_START_RELEASE_TYPE, TRUSS_FAMILY_TOP_CHORD_END_RELEASE_TYPE,
            TRUSS_FAMILY_BOTTOM_CHORD_START_RELEASE_TYPE, TRUSS_FAMILY_BOTTOM_CHORD_END_RELEASE_TYPE,
            TRUSS_FAMILY_VERT_WEB_START_RELEASE_TYPE, TRUSS_FAMILY_VERT_WEB_END_RELEASE_TYPE,
            TRUSS_FAMILY_DIAG_WEB_START_RELEASE_TYPE, TRUSS_FAMILY_DIAG_WEB_END_RELEASE_TYPE>(p);
  // A type without this entry reads as true, unlike the numbers, which begin at zero.
  addValues<bool, TRUSS_FAMILY_WEBS_HAVE_SYMBOLIC_CUTBACK_PARAM>(p);
  addValues<Height, TRUSS_FAMILY_TOP_CHORD_VERTICAL_PROJECTION_PARAM,
            TRUSS_FAMILY_BOTTOM_CHORD_VERTICAL_PROJECTION_PARAM>(p);
}

}  // namespace Vantrel::Engine
