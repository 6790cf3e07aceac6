#pragma once
#include "interface/core/Held.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct UpdaterInfo;
}
namespace Vantrel::Tarsil::DB {

class UpdaterInfo : public Owning<Vantrel::Engine::UpdaterInfo> {  // describes a registered updater
public:
  using Owning::Owning;
  String get_UpdaterName() const;
  String get_AdditionalInformation() const;
  String get_ApplicationName() const;  // of its add-in
  bool get_IsOptional() const;
};

}  // namespace Vantrel::Tarsil::DB
