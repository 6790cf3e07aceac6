#pragma once
#include "interface/DB/IFC/ExporterIFC.h"

namespace Vantrel::Tarsil::DB {
class Document;
class View;
}
namespace Vantrel::Tarsil::DB::IFC {

// Implemented by add-ins that write documents as IFC.
class IExporterIFC : public virtual Object {
public:
  // Both views may be null. Only what the second shows is exported.
  virtual void ExportIFC(const Ref<Document>& document, const Ref<ExporterIFC>& exporter, const Ref<View>& view,
                         const Ref<View>& filterView) = 0;
};

}  // namespace Vantrel::Tarsil::DB::IFC
