// How views are printed: the settings of this session, or those that a document keeps under a name.
#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class PrintParameters;

class IPrintSetting {
public:
  virtual ~IPrintSetting() = default;
  virtual Ref<DB::PrintParameters> get_PrintParameters() const = 0;
};

}  // namespace Vantrel::Tarsil::DB
