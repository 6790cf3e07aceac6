/*
 * Answers who has an element and how it stands against the central model, and keeps the colours in
 * which views show this. The queries pass a document and an element id straight to the engine. The
 * display settings belong to one document, are found or created on request, and hold overrides
 * under four sorts of key: checkout status, update status, workset and user name. Reading goes
 * through engine(), changing through edit(). Lists of users are turned into the engine's name sets
 * on the way in and into strings on the way out.
 */
#include "interface/DB/worksharing/WorksharingUtils.h"
#include "engine/worksharing/LocalCopy.h"
#include "engine/worksharing/WorksharingViewModeSettings.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

CheckoutStatus WorksharingUtils::GetCheckoutStatus(const Ref<Document>& document, ElementId elementId) {
  return call([](const eng::ADocument& d, ElementId id) { return eng::getCheckoutStatus(d, id); }, ARG(document),
              ARG(elementId));
}
CheckoutStatus WorksharingUtils::GetCheckoutStatus(const Ref<Document>& document, ElementId elementId, String& owner) {
  return call(
      [&](const eng::ADocument& d, ElementId id) {
        // The engine writes the name into a std::string, so it needs a local before it can become
        // the caller's String. The caller's owner is assigned only after the query has returned:
        // an exception leaves it as it was, and otherwise any earlier text in it is replaced.
        std::string name;
        const CheckoutStatus status = eng::getCheckoutStatus(d, id, &name);
        owner = name;
        return status;
      },
      ARG(document), ARG(elementId));
}
ModelUpdatesStatus WorksharingUtils::GetModelUpdatesStatus(const Ref<Document>& document, ElementId elementId) {
  return call([](const eng::ADocument& d, ElementId id) { return eng::getModelUpdatesStatus(d, id); }, ARG(document),
              ARG(elementId));
}
Ref<WorksharingTooltipInfo> WorksharingUtils::GetWorksharingTooltipInfo(const Ref<Document>& document,
                                                                        ElementId elementId) {
  return call([](const eng::ADocument& d,
                 ElementId id) { return copyOut<WorksharingTooltipInfo>(eng::getWorksharingTooltipInfo(d, id)); },
              ARG(document), ARG(elementId));
}

String WorksharingTooltipInfo::get_Owner() const { return get<&Engine::owner>(this); }
String WorksharingTooltipInfo::get_Creator() const { return get<&Engine::creator>(this); }
String WorksharingTooltipInfo::get_LastChangedBy() const { return get<&Engine::lastChangedBy>(this); }

// The range constructor makes a String from each name, in the order in which the container yields
// them. It serves the requesters and the lists of users alike.
static std::vector<String> toStrings(const auto& names) { return {names.begin(), names.end()}; }
std::vector<String> WorksharingTooltipInfo::GetRequesters() const {
  return call([&] { return toStrings(engine(this).requesters); });
}

// --- how views colour that

WorksharingDisplayGraphicSettings::WorksharingDisplayGraphicSettings(bool shouldApply, const Ref<Color>& lineColor)
    : Owning(call(
          [&](std::uint32_t color) {
            // The colour arrives as a plain number, already taken out of the Color object. There
            // is no argument for the fill: get_FillColor below asks the engine's getFillColor,
            // while the line colour is read from a field.
            return Owner(new Engine{shouldApply, color});
          },
          ARG(lineColor))) {}
bool WorksharingDisplayGraphicSettings::get_IsApplied() const { return get<&Engine::isApplied>(this); }
Ref<Color> WorksharingDisplayGraphicSettings::get_LineColor() const { return ref<Color, &Engine::lineColor>(this); }
Ref<Color> WorksharingDisplayGraphicSettings::get_FillColor() const { return ref<Color, &Engine::getFillColor>(this); }

using DisplaySettings = eng::WorksharingViewModeSettings;
using Graphics = WorksharingDisplaySettings::Graphics;

Ref<WorksharingDisplaySettings> WorksharingDisplaySettings::GetOrCreateWorksharingDisplaySettings(
    const Ref<Document>& doc) {
  return call(
      [](eng::ADocument& in) {
        // Settings that exist are wrapped and returned at once. Only a document without them goes
        // on to create, which can fail in regeneration, so asking again for settings already made
        // does not take that path.
        if (const auto* known = in.only<DisplaySettings>()) return wrap<WorksharingDisplaySettings>(known);
        // The function given to create returns the id of the new settings, not a reference to
        // them.
        return create<WorksharingDisplaySettings>(
            in, "Regeneration failed.", [](eng::ADocument& d) { return DisplaySettings::getOrCreate(d).id(); });
      },
      ARG(doc));
}

// One body for all four kinds of key. The lambda takes the key as auto, so its unwrapped type
// chooses the engine's getOverrides: a user name, for instance, arrives as a std::string. A new
// kind of key needs an engine overload and a public method, but no change here.
template<class Of> static Graphics overridesOf(const WorksharingDisplaySettings* self, const Arg<Of>& of) {
  return call(
      [&](const auto& key) { return copyOut<WorksharingDisplayGraphicSettings>(engine(self).getOverrides(key)); }, of);
}
template<class Of>
static void setOverrides(const WorksharingDisplaySettings* self, const Arg<Of>& of, const Arg<Graphics>& overrides) {
  // edit is called inside the lambda, thus after key and overrides have both been unpacked; if
  // either cannot be, the settings are not opened for change.
  call([&](const auto& key, const eng::WorksharingViewModeGraphicSettings& g) { edit(self)->setOverrides(key, g); }, of,
       overrides);
}
Graphics WorksharingDisplaySettings::GetGraphicOverrides(CheckoutStatus ownershipStatus) const {
  return overridesOf(this, ARG(ownershipStatus));
}
Graphics WorksharingDisplaySettings::GetGraphicOverrides(ModelUpdatesStatus statusInCentral) const {
  return overridesOf(this, ARG(statusInCentral));
}
Graphics WorksharingDisplaySettings::GetGraphicOverrides(DB::WorksetId worksetId) const {
  return overridesOf(this, ARG(worksetId));
}
Graphics WorksharingDisplaySettings::GetGraphicOverrides(const String& username) const {
  return overridesOf(this, ARG(username));
}
// The four setters mirror the four getters above, so what is stored under one sort of key is read
// back with the getter for the same sort.
void WorksharingDisplaySettings::SetGraphicOverrides(CheckoutStatus status, const Graphics& overrides) {
  setOverrides(this, ARG(status), ARG(overrides));
}
void WorksharingDisplaySettings::SetGraphicOverrides(ModelUpdatesStatus status, const Graphics& overrides) {
  setOverrides(this, ARG(status), ARG(overrides));
}
void WorksharingDisplaySettings::SetGraphicOverrides(DB::WorksetId worksetId, const Graphics& overrides) {
  setOverrides(this, ARG(worksetId), ARG(overrides));
}
void WorksharingDisplaySettings::SetGraphicOverrides(const String& username, const Graphics& overrides) {
  setOverrides(this, ARG(username), ARG(overrides));
}

bool WorksharingDisplaySettings::UserHasGraphicOverrides(const String& username) const {
  // This asks whether the user has overrides now; CanUserHaveOverrides below asks the engine
  // whether the user may have them, which is a separate question.
  return call([&](const std::string& user) { return engine(this).hasOverrides(user); }, ARG(username));
}
bool WorksharingDisplaySettings::CanUserHaveOverrides(const String& username) const {
  return call([&](const std::string& user) { return engine(this).canHaveOverrides(user); }, ARG(username));
}
WorksharingDisplaySettings::Users WorksharingDisplaySettings::GetAllUsersWithGraphicOverrides() const {
  return call([&] { return toStrings(engine(this).getUsers()); });
}
WorksharingDisplaySettings::Users WorksharingDisplaySettings::GetRemovedUsers() const {
  // The removed users are read from a list of their own in the settings, apart from the users with
  // overrides above.
  return call([&] { return toStrings(engine(this).removedUsers); });
}
// The engine's container takes names by insert without a position, as a set does, so the order in
// which the caller listed the users does not carry over.
static eng::UserNames toNames(const std::vector<String>& users) {
  eng::UserNames names;
  for (const String& user : users) names.insert(engine(user));
  return names;
}
void WorksharingDisplaySettings::RemoveUsers(const Ref<Document>& document, const Users& usersToRemove,
                                             Users& usersActuallyRemoved) {
  call(
      [&](const eng::ADocument& d, const Users& users) {
        // Addresses are compared, so it must be the very document that holds these settings, not
        // one with equal contents. The test stands before edit, and a wrong document changes
        // neither the settings nor usersActuallyRemoved.
        if (&d != &engine(this).document())
          throw Exceptions::ArgumentException("The settings belong to another document.", "document");
        // The engine returns the names it removed, which may be fewer than were asked for. The
        // name set is complete before the result is assigned, so the caller may pass one vector
        // for both lists.
        usersActuallyRemoved = toStrings(edit(this)->removeUsers(toNames(users)));
      },
      ARG(document), ARG(usersToRemove));
}
int WorksharingDisplaySettings::RestoreUsers(const Users& usersToRestore) {
  // There is no document argument to check here: the names apply to the document of these
  // settings. The engine's number is passed on as it is.
  return call([&](const Users& users) { return edit(this)->restoreUsers(toNames(users)); }, ARG(usersToRestore));
}

}  // namespace Vantrel::Tarsil::DB
