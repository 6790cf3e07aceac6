// What writes a document as IFC is an exporter of an add-in. Here the engine keeps it and calls it.
#pragma once
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Engine {

class DBView;

struct ExporterIFC : ReferenceableClass {  // one export, and what was asked of it
  double linearScale = 1;                  // from feet to the units of the file
  int spaceBoundaryLevel = 0;              // 0: none
  bool exportBaseQuantities = false;
  bool splitWallsAndColumns = false;  // at each storey
};

class IExporterIFC : public ThreadSafeReferenceCount {
public:
  virtual ~IExporterIFC() = default;
  // Both views may be null. Only what the second shows is exported.
  virtual void exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view, const DBView* filterView) = 0;
};

class ExporterIFCRegistry : public Service {
  RefPtr<IExporterIFC> exporter_;
  const AddIn* addIn_ = nullptr;  // whose it is
public:
  static ExporterIFCRegistry& get() { return TarsilApplication::getApplication_()->service<ExporterIFCRegistry>(); }
  void registerIFCExporter(const RefPtr<IExporterIFC>& exporter);  // in place of an earlier one
  bool isIFCExporterRegistered() const { return bool(exporter_); }
  void exportIFC(ADocument& document, ExporterIFC& exporter, const DBView* view, const DBView* filterView) const;
  void dismiss(const AddIn& addIn) override;
};

}  // namespace Vantrel::Engine
