#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct ExporterIFC;
}
namespace Vantrel::Tarsil::DB::IFC {

// One running export and what was asked of it. It can be read while ExportIFC runs.
class ExporterIFC : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ExporterIFC> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::ExporterIFC;
  explicit ExporterIFC(Engine& exporter);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  double get_LinearScale() const;      // from feet to the units of the file
  int get_SpaceBoundaryLevel() const;  // 0: no space boundaries
  bool get_ExportBaseQuantities() const;
  bool get_WallAndColumnSplitting() const;  // at each storey
};

}  // namespace Vantrel::Tarsil::DB::IFC
