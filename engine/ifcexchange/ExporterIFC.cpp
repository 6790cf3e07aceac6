#include "engine/ifcexchange/ExporterIFC.h"

namespace Vantrel::Engine {

void ExporterIFCRegistry::registerIFCExporter(const RefPtr<IExporterIFC>& exporter) {
  exporter_ = exporter;
  addIn_ = TarsilApplication::getApplication_()->activeAddIn();
}

void ExporterIFCRegistry::exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view,
                                    const DBView* filterView) const {
  const RefPtr<IExporterIFC> writer = exporter_;  // it may register another one
  if (!writer) throw InvalidOperationException("No IFC exporter is registered.");
  writer->exportIFC(document, exporter, view, filterView);
}

void ExporterIFCRegistry::dismiss(const AddIn& addIn) {
  if (addIn_ == &addIn) exporter_ = nullptr;
}

}  // namespace Vantrel::Engine
