// A GUID that names something: a failure, a rule.
#pragma once
#include "runtime/Guid.h"

namespace Vantrel::Tarsil::DB {

class GuidEnum {
  Tarsil::Guid guid_;  // none: null
public:
  constexpr explicit GuidEnum(const Tarsil::Guid& guid) : guid_(guid) {}
  constexpr GuidEnum(std::nullptr_t) {}
  const Tarsil::Guid& get_Guid() const { return guid_; }
  bool IsNull() const { return guid_.isEmpty(); }
protected:
  explicit GuidEnum(const char* numbers);  // eleven hexadecimal ones: "0xb8b7c1f0, 0x1c5d, 0x4a52, 0x9d, …"
};

}  // namespace Vantrel::Tarsil::DB
