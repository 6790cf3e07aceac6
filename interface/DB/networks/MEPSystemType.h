// The types of systems: what they carry, and how they are drawn.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Connectors.h"
#include "runtime/enumerations/Networks.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class QynSystemType;
}
namespace Vantrel::Tarsil::DB {

class MEPSystemType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynSystemType;
  using ElementType::ElementType;
  MEPSystemClassification get_SystemClassification() const;
  PROPERTY(String, Abbreviation);
  PROPERTY(int, LineWeight);  // 1 to 16; -1: that of the category
  PROPERTY(Ref<Color>, LineColor);
  PROPERTY(ElementId, LinePatternId);  // invalid: solid lines
  PROPERTY(ElementId, MaterialId);
};

}  // namespace Vantrel::Tarsil::DB
