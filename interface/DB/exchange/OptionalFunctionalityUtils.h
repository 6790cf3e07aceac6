// Which formats of other programs this version can write and read, and whether it can draw.
#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class OptionalFunctionalityUtils : public Object {
public:
  static bool IsGraphicsAvailable() { return true; }
  static bool IsDXFExportAvailable() { return true; }
  static bool IsFBXExportAvailable() { return true; }
  static bool IsDWGExportAvailable() { return false; }
  static bool IsDWGImportLinkAvailable() { return false; }
  static bool IsDWFExportAvailable() { return false; }
};

}  // namespace Vantrel::Tarsil::DB
