// Names a rule of the performance adviser.
#pragma once
#include "runtime/GuidEnum.h"

namespace Vantrel::Tarsil::DB {

class PerformanceAdviserRuleId : public GuidEnum {  // names a rule of the performance adviser
public:
  using GuidEnum::GuidEnum;
  friend bool operator==(const PerformanceAdviserRuleId& a, const PerformanceAdviserRuleId& b) {
    return a.get_Guid() == b.get_Guid();
  }
};

}  // namespace Vantrel::Tarsil::DB
