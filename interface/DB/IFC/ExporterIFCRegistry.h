#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB::IFC {

class IExporterIFC;

class ExporterIFCRegistry {
public:
  static void RegisterIFCExporter(const Ref<IExporterIFC>& exporter);  // in place of an earlier one
  static bool IsIFCExporterRegistered();
};

}  // namespace Vantrel::Tarsil::DB::IFC
