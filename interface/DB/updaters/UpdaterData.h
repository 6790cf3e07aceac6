#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine {
class UpdaterData;
}
namespace Vantrel::Tarsil::DB {

class ChangeType;
class Document;

// What has triggered an updater. It can be read while Execute runs. All ids are ascending.
class UpdaterData : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::UpdaterData> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::UpdaterData;
  explicit UpdaterData(Engine& data);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  Ref<Document> GetDocument() const;
  std::vector<ElementId> GetAddedElementIds() const;
  std::vector<ElementId> GetDeletedElementIds() const;
  std::vector<ElementId> GetModifiedElementIds() const;
  // Whether the element is among these and has changed in this way.
  bool IsChangeTriggered(ElementId id, const Ref<ChangeType>& type) const;
};

}  // namespace Vantrel::Tarsil::DB
