#include "interface/DB/IFC/ExporterIFC.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/views/DBView.h"
#include "interface/core/Bridge.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB::IFC {

ExporterIFC::ExporterIFC(Engine& exporter) : m_wpRefObject(&exporter) {}
double ExporterIFC::get_LinearScale() const { return get<&Engine::linearScale>(this); }
int ExporterIFC::get_SpaceBoundaryLevel() const { return get<&Engine::spaceBoundaryLevel>(this); }
bool ExporterIFC::get_ExportBaseQuantities() const { return get<&Engine::exportBaseQuantities>(this); }
bool ExporterIFC::get_WallAndColumnSplitting() const { return get<&Engine::splitWallsAndColumns>(this); }

class IExporterIFCBridge final : public eng::IExporterIFC, Bridge<IExporterIFC> {
public:
  using Bridge::Bridge;
  void exportIFC(eng::ADocument& document, eng::ExporterIFC& exporter, const eng::DBView* view,
                 const eng::DBView* filterView) override {
    out([&] {
      object().ExportIFC(Document::of(document), New<ExporterIFC>(exporter), wrap<View>(view), wrap<View>(filterView));
    });
  }
};

void ExporterIFCRegistry::RegisterIFCExporter(const Ref<IExporterIFC>& exporter) {
  call([](auto& e) { eng::ExporterIFCRegistry::get().registerIFCExporter(RefPtr(new IExporterIFCBridge(e))); },
       ARG(exporter));
}
bool ExporterIFCRegistry::IsIFCExporterRegistered() {
  return call([] { return eng::ExporterIFCRegistry::get().isIFCExporterRegistered(); });
}

}  // namespace Vantrel::Tarsil::DB::IFC
