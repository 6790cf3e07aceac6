#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
class ChangeType;
}
namespace Vantrel::Tarsil::DB {

// What a trigger of an updater watches for. Element makes them, as Element::GetChangeTypeGeometry().
class ChangeType : public Owning<Vantrel::Engine::ChangeType> {
public:
  using Owning::Owning;
  static Ref<ChangeType> ConcatenateChangeTypes(const Ref<ChangeType>& changeType1, const Ref<ChangeType>& changeType2);
  bool IsIdentical(const Ref<ChangeType>& changeType) const;
  bool Contains(const Ref<ChangeType>& changeType) const;
};

}  // namespace Vantrel::Tarsil::DB
