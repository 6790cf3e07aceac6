/*
 * Reads and writes what a type of systems carries and how it is drawn. The classification can only
 * be read here, and the other values go to fields of the engine's type, the line weight after a
 * check of its range.
 */
#include "interface/DB/networks/MEPSystemType.h"
#include "engine/networks/systems.h"
#include "interface/core/Property.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

using EngineType = eng::QynSystemType;

MEPSystemClassification MEPSystemType::get_SystemClassification() const {
  return get<&EngineType::classification>(this);
}
PROPERTY_OF(MEPSystemType, String, Abbreviation, abbreviation)
PROPERTY_OF(MEPSystemType, ElementId, LinePatternId, linePatternId)
PROPERTY_OF(MEPSystemType, ElementId, MaterialId, materialId)

int MEPSystemType::get_LineWeight() const { return get<&EngineType::lineWeight>(this); }
void MEPSystemType::set_LineWeight(const int& lineWeight) {
  call([&] {
    // The -1 lies outside the range and so needs a test of its own. With it, -1, 1 and 16 pass,
    // while -2, 0 and 17 throw before anything is set.
    if (lineWeight != -1 && (lineWeight < 1 || lineWeight > 16))
      throw Exceptions::ArgumentOutOfRangeException("lineWeight", "", FunctionId::ofMember());
    set<&EngineType::lineWeight>(this, ARG(lineWeight));
  });
}
Ref<DB::Color> MEPSystemType::get_LineColor() const { return ref<DB::Color, &EngineType::lineColor>(this); }
void MEPSystemType::set_LineColor(const Ref<DB::Color>& lineColor) {
  set<&EngineType::lineColor>(this, ARG(lineColor));
}

}  // namespace Vantrel::Tarsil::DB
