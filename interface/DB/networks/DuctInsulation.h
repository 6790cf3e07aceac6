// Insulation around ducts, and lining within them.
#pragma once
#include "interface/DB/networks/InsulationLiningBase.h"

namespace Vantrel::Engine {
// These names serve the Engine aliases, so the header does without the engine's own headers.
class QynDuctInsulation;
class QynDuctInsulationType;
class QynDuctLining;
class QynDuctLiningType;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class DuctInsulationType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynDuctInsulationType;
  using ElementType::ElementType;
};
// Lining has a roughness because air flows along it. DuctInsulationType has none, as it lies
// outside.
class DuctLiningType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynDuctLiningType;
  using ElementType::ElementType;
  double get_Roughness() const;  // that the air meets
  void set_Roughness(double roughness);
  bool IsValidRoughness(double roughness) const;
};

// Of a duct, or of a fitting or accessory in one.
class DuctInsulation : public InsulationLiningBase {
public:
  using Engine = Vantrel::Engine::QynDuctInsulation;
  using InsulationLiningBase::InsulationLiningBase;
  // The thickness is in feet and goes around the outside, so the room for the air stays as it was.
  static Ref<DuctInsulation> Create(const Ref<DB::Document>& document, ElementId ductOrContentElementId,
                                    ElementId ductInsulationTypeId, double Thickness);
};
class DuctLining : public InsulationLiningBase {
public:
  using Engine = Vantrel::Engine::QynDuctLining;
  using InsulationLiningBase::InsulationLiningBase;
  // The thickness, in feet, is lost on both sides: 0.1 in a duct one foot wide leaves 0.8 for the
  // air.
  static Ref<DuctLining> Create(const Ref<DB::Document>& document, ElementId ductOrContentElementId,
                                ElementId ductLiningTypeId, double Thickness);
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
