// Updaters are called in transactions that change what they watch, and change the model further.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/ChangePriority.h"
#include "runtime/Guid.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class ChangeType;
class SuspendUpdating;
class UpdaterData;
class UpdaterId;
struct UpdaterInfo;
}
namespace Vantrel::Tarsil::DB {

class AddInId;
class ChangeType;
class Document;
class ElementFilter;

// Names an updater: the add-in that it belongs to, and a GUID of its own.
class UpdaterId : public Owning<Vantrel::Engine::UpdaterId> {
public:
  using Owning::Owning;
  UpdaterId(const Ref<AddInId>& addInId, const Guid& val);
  Guid GetGUID() const;
  Ref<AddInId> GetAddInId() const;
};

class UpdaterInfo : public Owning<Vantrel::Engine::UpdaterInfo> {  // describes a registered updater
public:
  using Owning::Owning;
  String get_UpdaterName() const;
  String get_AdditionalInformation() const;
  String get_ApplicationName() const;  // of its add-in
  bool get_IsOptional() const;
};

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

// What a trigger of an updater watches for. Element makes them, as Element::GetChangeTypeGeometry().
class ChangeType : public Owning<Vantrel::Engine::ChangeType> {
public:
  using Owning::Owning;
  static Ref<ChangeType> ConcatenateChangeTypes(const Ref<ChangeType>& changeType1, const Ref<ChangeType>& changeType2);
  bool IsIdentical(const Ref<ChangeType>& changeType) const;
  bool Contains(const Ref<ChangeType>& changeType) const;
};

// Implemented by add-ins that react to changes. Once it is registered and has triggers, it is called at the end of each
// transaction that concerns it, and its own changes belong to that transaction. So it is when the work of others is
// taken over from a central model: what they have made comes as added, with what their add-ins have written into it.
class IUpdater : public virtual Object {
public:
  virtual void Execute(const Ref<UpdaterData>& data) = 0;
  virtual Ref<UpdaterId> GetUpdaterId() = 0;
  virtual ChangePriority GetChangePriority() = 0;
  virtual String GetUpdaterName() = 0;
  virtual String GetAdditionalInformation() = 0;
};

// The updaters of all add-ins, and what triggers them. An updater belongs to one document, or to all.
class UpdaterRegistry {
public:
  // One that is not optional is missed where a document that it has changed is opened without it.
  static void RegisterUpdater(const Ref<IUpdater>& updater);
  static void RegisterUpdater(const Ref<IUpdater>& updater, bool isOptional);
  static void RegisterUpdater(const Ref<IUpdater>& updater, const Ref<Document>& doc);
  static void RegisterUpdater(const Ref<IUpdater>& updater, const Ref<Document>& doc, bool isOptional);
  static void UnregisterUpdater(const Ref<UpdaterId>& id);
  static bool IsUpdaterRegistered(const Ref<UpdaterId>& id);
  static bool GetIsUpdaterOptional(const Ref<UpdaterId>& id);
  static void SetIsUpdaterOptional(const Ref<UpdaterId>& id, bool isOptional);
  // Without it, change priorities decide, then the order of registration.
  static void SetExecutionOrder(const Ref<UpdaterId>& first, const Ref<UpdaterId>& second);

  static void AddTrigger(const Ref<UpdaterId>& id, const Ref<ElementFilter>& filter, const Ref<ChangeType>& change);
  static void AddTrigger(const Ref<UpdaterId>& id, const Ref<Document>& doc, const Ref<ElementFilter>& filter,
                         const Ref<ChangeType>& change);
  static void AddTrigger(const Ref<UpdaterId>& id, const Ref<Document>& doc, const std::vector<ElementId>& elements,
                         const Ref<ChangeType>& change);
  static void RemoveAllTriggers(const Ref<UpdaterId>& id);
  static void RemoveDocumentTriggers(const Ref<UpdaterId>& id, const Ref<Document>& doc);  // not those of all documents

  static std::vector<Ref<UpdaterInfo>> GetRegisteredUpdaterInfos();  // in the order in which they run
  static std::vector<Ref<UpdaterInfo>> GetRegisteredUpdaterInfos(const Ref<Document>& doc);
};

// While it lives, or until it is disposed of, the document is not brought up to date after each change. Updaters are
// called all the same when a transaction ends. Several may live at once: the last one to go ends the suspension.
class SuspendUpdating : public Owning<Vantrel::Engine::SuspendUpdating, APIObject> {
public:
  explicit SuspendUpdating(const Ref<Document>& document);
  SuspendUpdating(const Ref<Document>& document, bool suspendForParameterSet);  // false: only when elements are moved
  SuspendUpdating(bool bInternalUse, const Ref<Document>& document, bool suspendForParameterSet);  // not for add-ins
  bool get_Nested() const;  // others live as well
};

}  // namespace Vantrel::Tarsil::DB
