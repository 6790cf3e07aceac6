#pragma once
#include <vector>
#include "interface/DB/updaters/IUpdater.h"
#include "interface/DB/updaters/UpdaterInfo.h"

namespace Vantrel::Tarsil::DB {

class ElementFilter;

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

}  // namespace Vantrel::Tarsil::DB
