// Insulation around pipes.
#pragma once
#include "interface/DB/networks/InsulationLiningBase.h"

namespace Vantrel::Engine {
class QynPipeInsulation;
class QynPipeInsulationType;
}
namespace Vantrel::Tarsil::DB::Plumbing {

class PipeInsulationType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynPipeInsulationType;
  using ElementType::ElementType;
};

// Of a pipe, or of a fitting or accessory in one.
class PipeInsulation : public InsulationLiningBase {
public:
  using Engine = Vantrel::Engine::QynPipeInsulation;
  using InsulationLiningBase::InsulationLiningBase;
  static Ref<PipeInsulation> Create(const Ref<DB::Document>& document, ElementId pipeOrContentElementId,
                                    ElementId pipeInsulationTypeId, double Thickness);
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
