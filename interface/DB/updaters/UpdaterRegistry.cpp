/*
 * Carries calls between add-ins and the engine's updater registry, in both directions. What an
 * add-in calls goes through call, with its arguments named by ARG, to the one engine registry, and
 * results such as ids, change types and descriptions come back as copies that their new objects
 * own. In the other direction a registered updater is wrapped in a bridge, through which the
 * engine asks for its id, priority and names and has it execute. The data handed to Execute is not
 * owned: it points weakly at the engine's.
 */
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "engine/updaters/ChangeType.h"
#include "engine/updaters/UpdaterRegistry.h"
#include "interface/core/Bridge.h"
#include "interface/core/Call.h"
#include "interface/core/elements.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

using Changes = eng::ChangeType;

// Moves the value to the heap, because the new ChangeType takes ownership and must not refer to
// the temporary that it is made from.
static Ref<ChangeType> published(Changes type) { return New<ChangeType>(Owner(new Changes(std::move(type)))); }

Ref<ChangeType> ChangeType::ConcatenateChangeTypes(const Ref<ChangeType>& changeType1,
                                                   const Ref<ChangeType>& changeType2) {
  return call([](auto& first, auto& second) { return published(Changes::concatenateChangeTypes(first, second)); },
              ARG(changeType1), ARG(changeType2));
}
bool ChangeType::IsIdentical(const Ref<ChangeType>& changeType) const {
  // Asks whether both stand for the same changes, not whether they are the same object. Two
  // results of one getter of Element are different objects, so references are no use for
  // comparing.
  return call([&](auto& other) { return engine(this).isIdentical(other); }, ARG(changeType));
}
bool ChangeType::Contains(const Ref<ChangeType>& changeType) const {
  return call([&](const Engine& other) { return engine(this).contains(other); }, ARG(changeType));
}

// --- where they come from

Ref<ChangeType> Element::GetChangeTypeElementAddition() {
  return call([] { return published(Changes(Changes::Addition)); });
}
Ref<ChangeType> Element::GetChangeTypeElementDeletion() {
  return call([] { return published(Changes(Changes::Deletion)); });
}
Ref<ChangeType> Element::GetChangeTypeGeometry() {
  return call([] { return published(Changes(Changes::Geometry)); });
}
Ref<ChangeType> Element::GetChangeTypeAny() {
  return call([] { return published(Changes(Changes::Any)); });
}
Ref<ChangeType> Element::GetChangeTypeParameter(ElementId parameterId) {
  return call([](ElementId id) { return published(Changes(id)); }, ARG(parameterId));
}
Ref<ChangeType> Element::GetChangeTypeParameter(const Ref<DB::Parameter>& param) {
  return call([&] {
    // This argument does not pass through ARG, so null has to be refused here, before get_Id is
    // called on it. Only the id goes into the change type; the element whose parameter it is plays
    // no part.
    if (!param) throwNullArgument(ManagedToNativeParameter("param"));
    return published(Changes(param->get_Id()));
  });
}

// --- ids and descriptions

UpdaterId::UpdaterId(const Ref<AddInId>& addInId, const Guid& val) : Owning(make<Engine>(ARG(addInId), ARG(val))) {}
Guid UpdaterId::GetGUID() const { return get<&Engine::getGUID>(this); }
Ref<AddInId> UpdaterId::GetAddInId() const {
  // Copied to the heap, so the AddInId can be kept longer than this UpdaterId.
  return call([&] { return New<AddInId>(Owner(new eng::AddInId(engine(this).getAddInId()))); });
}

String UpdaterInfo::get_UpdaterName() const { return get<&Engine::updaterName>(this); }
String UpdaterInfo::get_AdditionalInformation() const { return get<&Engine::additionalInformation>(this); }
String UpdaterInfo::get_ApplicationName() const { return get<&Engine::applicationName>(this); }
bool UpdaterInfo::get_IsOptional() const { return get<&Engine::isOptional>(this); }

// --- what an updater is told

UpdaterData::UpdaterData(Engine& data) : m_wpRefObject(&data) {}
Ref<Document> UpdaterData::GetDocument() const {
  return call([&] { return Document::of(engine(this).getDocument()); });
}
// The three lists are returned by value. An updater that wants the ids after Execute can therefore
// keep the vector, but not this object, whose pointer to the engine's data is weak.
std::vector<ElementId> UpdaterData::GetAddedElementIds() const { return get<&Engine::getAddedElementIds>(this); }
std::vector<ElementId> UpdaterData::GetDeletedElementIds() const { return get<&Engine::getDeletedElementIds>(this); }
std::vector<ElementId> UpdaterData::GetModifiedElementIds() const { return get<&Engine::getModifiedElementIds>(this); }
bool UpdaterData::IsChangeTriggered(ElementId id, const Ref<ChangeType>& type) const {
  return call([&](ElementId id, auto& type) { return engine(this).isChangeTriggered(id, type); }, ARG(id), ARG(type));
}

// Makes an add-in's updater usable as an engine updater. Each override runs the add-in's code
// inside out, the way from the engine to an add-in, as call is the way from an add-in to the
// engine.
class IUpdaterBridge final : public eng::IUpdater, Bridge<IUpdater> {
public:
  using Bridge::Bridge;
  void execute(eng::UpdaterData& data) override {
    // Each run gets a new UpdaterData around the engine's data. It does not prolong the life of
    // that data.
    out([&] { object().Execute(New<UpdaterData>(data)); });
  }
  std::optional<eng::UpdaterId> getUpdaterId() override {
    return out([&]() -> std::optional<eng::UpdaterId> {
      const Ref<UpdaterId> id = object().GetUpdaterId();
      // A null id becomes an empty optional, which the registry answers by refusing the updater.
      // Going on would dereference null in the next line.
      if (!id) return {};
      // The return type holds a value, so the engine's id is copied before the reference to the
      // add-in's object is released.
      return id->native();
    });
  }
  ChangePriority getChangePriority() override {
    return out([&] { return object().GetChangePriority(); });
  }
  std::string getUpdaterName() override {
    // The stated return type makes the conversion from String to std::string happen inside out;
    // otherwise the lambda would return a String.
    return out([&]() -> std::string { return object().GetUpdaterName(); });
  }
  std::string getAdditionalInformation() override {
    return out([&]() -> std::string { return object().GetAdditionalInformation(); });
  }
};

// --- the registry

static eng::UpdaterRegistry& registry() { return eng::UpdaterRegistry::get(); }
// Makes a new bridge at each call, also for an updater that has one already. Duplicates must
// therefore be recognised by the updater's id, as comparing bridges would not find them.
static RefPtr<eng::IUpdater> bridge(const Ref<IUpdater>& updater) { return RefPtr(new IUpdaterBridge(updater)); }

void UpdaterRegistry::RegisterUpdater(const Ref<IUpdater>& updater) {
  // The null document stands for all documents, and false makes the updater one that is not
  // optional. The other overloads replace one or both of these defaults.
  call([](auto& u) { registry().registerUpdater(bridge(u), nullptr, false); }, ARG(updater));
}
void UpdaterRegistry::RegisterUpdater(const Ref<IUpdater>& updater, bool isOptional) {
  call([&](auto& u) { registry().registerUpdater(bridge(u), nullptr, isOptional); }, ARG(updater));
}
void UpdaterRegistry::RegisterUpdater(const Ref<IUpdater>& updater, const Ref<Document>& doc) {
  // Binds the updater to this document: it is unregistered when the document is closed, and a
  // trigger for another document is refused.
  call([](auto& u, eng::ADocument& d) { registry().registerUpdater(bridge(u), &d, false); }, ARG(updater), ARG(doc));
}
void UpdaterRegistry::RegisterUpdater(const Ref<IUpdater>& updater, const Ref<Document>& doc, bool isOptional) {
  call([&](auto& u, eng::ADocument& d) { registry().registerUpdater(bridge(u), &d, isOptional); }, ARG(updater),
       ARG(doc));
}
void UpdaterRegistry::UnregisterUpdater(const Ref<UpdaterId>& id) {
  call([](auto& id) { registry().unregisterUpdater(id); }, ARG(id));
}
bool UpdaterRegistry::IsUpdaterRegistered(const Ref<UpdaterId>& id) {
  return call([](auto& id) { return registry().isUpdaterRegistered(id); }, ARG(id));
}
bool UpdaterRegistry::GetIsUpdaterOptional(const Ref<UpdaterId>& id) {
  return call([](auto& id) { return registry().getIsUpdaterOptional(id); }, ARG(id));
}
void UpdaterRegistry::SetIsUpdaterOptional(const Ref<UpdaterId>& id, bool isOptional) {
  call([&](auto& id) { registry().setIsUpdaterOptional(id, isOptional); }, ARG(id));
}
void UpdaterRegistry::SetExecutionOrder(const Ref<UpdaterId>& first, const Ref<UpdaterId>& second) {
  // Puts first before second even where their change priorities say the opposite. A pair that
  // would close a circle with earlier ones is refused with an ArgumentException, and so is the
  // same id given twice.
  call([](auto& a, auto& b) { registry().setExecutionOrder(a, b); }, ARG(first), ARG(second));
}

void UpdaterRegistry::AddTrigger(const Ref<UpdaterId>& id, const Ref<ElementFilter>& filter,
                                 const Ref<ChangeType>& change) {
  // The null document again stands for all documents. The updater has to be registered before, or
  // the id is refused.
  call([](auto& id, auto& filter, auto& change) { registry().addTrigger(id, nullptr, filter, change); }, ARG(id),
       ARG(filter), ARG(change));
}
void UpdaterRegistry::AddTrigger(const Ref<UpdaterId>& id, const Ref<Document>& doc, const Ref<ElementFilter>& filter,
                                 const Ref<ChangeType>& change) {
  call([](auto& id, eng::ADocument& d, auto& filter, auto& change) { registry().addTrigger(id, &d, filter, change); },
       ARG(id), ARG(doc), ARG(filter), ARG(change));
}
void UpdaterRegistry::AddTrigger(const Ref<UpdaterId>& id, const Ref<Document>& doc,
                                 const std::vector<ElementId>& elements, const Ref<ChangeType>& change) {
  // Kept in a variable because it is needed twice: call takes the ids from it, and the check
  // inside the lambda takes the argument's name for its message.
  const auto& ids = ARG(elements);
  call(
      [&](auto& id, eng::ADocument& d, auto& elements, auto& change) {
        // Comes before addTrigger, so a list with an id that the document does not have adds no
        // trigger at all. With the id 999999 in a small document, the caller gets an
        // ArgumentException that names elements.
        requireFound(d, elements, ids.info.argName);
        registry().addTrigger(id, d, elements, change);
      },
      ARG(id), ARG(doc), ids, ARG(change));
}
void UpdaterRegistry::RemoveAllTriggers(const Ref<UpdaterId>& id) {
  call([](auto& id) { registry().removeAllTriggers(id); }, ARG(id));
}
void UpdaterRegistry::RemoveDocumentTriggers(const Ref<UpdaterId>& id, const Ref<Document>& doc) {
  call([](auto& id, eng::ADocument& d) { registry().removeDocumentTriggers(id, d); }, ARG(id), ARG(doc));
}

// Keeps the order of the engine's list, which is the order of running. Each description is copied,
// so the result does not refer to infos, which may be a temporary.
static std::vector<Ref<UpdaterInfo>> published(const std::vector<eng::UpdaterInfo>& infos) {
  std::vector<Ref<UpdaterInfo>> all;
  for (const eng::UpdaterInfo& i : infos) all.push_back(New<UpdaterInfo>(Owner(new eng::UpdaterInfo(i))));
  return all;
}
std::vector<Ref<UpdaterInfo>> UpdaterRegistry::GetRegisteredUpdaterInfos() {
  return call([] { return published(registry().getRegisteredUpdaterInfos(nullptr)); });
}
std::vector<Ref<UpdaterInfo>> UpdaterRegistry::GetRegisteredUpdaterInfos(const Ref<Document>& doc) {
  // Gives the updaters bound to this document together with those that belong to all documents.
  return call([](eng::ADocument& d) { return published(registry().getRegisteredUpdaterInfos(&d)); }, ARG(doc));
}

// --- SuspendUpdating

SuspendUpdating::SuspendUpdating(const Ref<Document>& document) : SuspendUpdating(false, document, true) {}
// Takes the wider suspension as the default: setting parameters is covered too, not only moving
// elements.
SuspendUpdating::SuspendUpdating(const Ref<Document>& document, bool suspendForParameterSet)
    : SuspendUpdating(false, document, suspendForParameterSet) {}
SuspendUpdating::SuspendUpdating(bool bInternalUse, const Ref<Document>& document, bool suspendForParameterSet)
    : Owning(call(
          [&](eng::ADocument& d) {
            // This is the add-in active at the moment of construction, and it may be null; the
            // condition below tests for that before reading its mode.
            const eng::AddIn* active = eng::TarsilApplication::of(d).activeAddIn();
            // Refuses before the engine object exists, so the document is left without a holder of
            // a suspension. With bInternalUse true the mode does not matter.
            if (!bInternalUse && active && active->regeneratesManually)
              throw Exceptions::InvalidOperationException(
                  "SuspendUpdating is not permitted in manual regeneration mode.");
            return Owner(new Engine(d, suspendForParameterSet));
          },
          ARG(document))) {}
// Asked of the engine at each call, as the answer can change during the object's life. With two
// suspensions alive both say true; once one is disposed of, the other says false.
bool SuspendUpdating::get_Nested() const { return get<&Engine::isNested>(this); }

}  // namespace Vantrel::Tarsil::DB
