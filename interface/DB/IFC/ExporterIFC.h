// How an add-in takes the place of the built-in export to IFC.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
struct ExporterIFC;
}
namespace Vantrel::Tarsil::DB {
class Document;
class View;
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

// Implemented by add-ins that write documents as IFC.
class IExporterIFC : public virtual Object {
public:
  // Both views may be null. Only what the second shows is exported.
  virtual void ExportIFC(const Ref<Document>& document, const Ref<ExporterIFC>& exporter, const Ref<View>& view,
                         const Ref<View>& filterView) = 0;
};

class ExporterIFCRegistry {
public:
  static void RegisterIFCExporter(const Ref<IExporterIFC>& exporter);  // in place of an earlier one
  static bool IsIFCExporterRegistered();
};

}  // namespace Vantrel::Tarsil::DB::IFC
