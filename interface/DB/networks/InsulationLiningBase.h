// What lies around ducts and pipes, or within ducts. It follows its host, and goes with it.
#pragma once
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Engine {
class QynInsulationLiningBase;
}
namespace Vantrel::Tarsil::DB {

class InsulationLiningBase : public MEPCurve {
public:
  using Engine = Vantrel::Engine::QynInsulationLiningBase;
  using MEPCurve::MEPCurve;
  double get_Thickness() const;
  void set_Thickness(double thickness);
  ElementId get_HostElementId() const;
  static std::vector<ElementId> GetInsulationIds(const Ref<DB::Document>& document, ElementId elemId);
  static std::vector<ElementId> GetLiningIds(const Ref<DB::Document>& document, ElementId elemId);
  static bool IsValidThickness(double thickness);
};

}  // namespace Vantrel::Tarsil::DB
