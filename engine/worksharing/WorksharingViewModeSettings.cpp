/*
 * Chooses the colour in which a view shows an element of a local copy: by checkout status, owner,
 * workset or how it stands to the central model. getGraphics hands the view's mode to
 * getOverridesOf, which finds the element's key and asks the getOverrides for that kind of key.
 * Each of these looks into its own map first and falls back to a colour table, so the maps hold
 * only what was set. A user in removedUsers takes no new overrides until restoreUsers strikes him
 * from there.
 */
#include "engine/worksharing/WorksharingViewModeSettings.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

using Graphics = WorksharingViewModeGraphicSettings;

// Red lies in the lowest byte: rgb(224, 128, 0) is 0x0080E0.
static constexpr std::uint32_t rgb(int red, int green, int blue) { return red | green << 8 | blue << 16; }

// What is usual, by the numbers of the statuses. Users and worksets take turns.
static constexpr std::uint32_t kOfStatus[] = {rgb(0, 128, 0), rgb(192, 0, 0), rgb(0, 0, 160)};
static constexpr std::uint32_t kOfUpdates[] = {rgb(96, 96, 96), rgb(0, 128, 0), rgb(192, 0, 0), rgb(224, 128, 0)};
static constexpr std::uint32_t kInTurns[] = {rgb(0, 0, 192),   rgb(192, 0, 0),  rgb(0, 128, 0),  rgb(192, 0, 192),
                                             rgb(0, 128, 128), rgb(160, 96, 0), rgb(96, 0, 160), rgb(96, 96, 96)};
static Graphics turn(std::size_t number) { return {true, kInTurns[number % std::size(kInTurns)]}; }

// Each channel goes halfway to 255, so none can spill into the next: rgb(0, 128, 0) becomes 127,
// 191, 127.
std::uint32_t Graphics::getFillColor() const {
  std::uint32_t fill = 0;
  for (int shift : {0, 8, 16}) fill |= (((lineColor >> shift & 255) + 255) / 2) << shift;
  return fill;
}

template<class Map, class Key> static Graphics overrideOr(const Map& map, const Key& key, const Graphics& usual) {
  const auto found = map.find(key);
  return found == map.end() ? usual : found->second;
}
// Must run before a status indexes its table: the usual colour is worked out even where an
// override is found.
template<class E> static void requireStatus(E status) {
  if (!isMember(status)) throw ArgumentOutOfRangeException("status", "There is no such status.");
}

const WorksharingViewModeSettings& WorksharingViewModeSettings::getOrCreate(ADocument& document) {
  const auto* known = document.only<WorksharingViewModeSettings>();
  return known ? *known : *document.add<WorksharingViewModeSettings>();
}

std::optional<Graphics> WorksharingViewModeSettings::getGraphics(const Element& e, WorksharingDisplayMode mode) {
  const ADocument& document = e.document();
  if (mode == WorksharingDisplayMode::Off || !LocalCopy::of(document)) return {};
  const auto* own = document.only<WorksharingViewModeSettings>();
  // Without settings of its own the document is drawn by the prototype's, so drawing adds no
  // element to it.
  const auto& settings =
      own ? *own : static_cast<const WorksharingViewModeSettings&>(*classOf<WorksharingViewModeSettings>().prototype);
  const auto graphics = [&]() -> Graphics {
    try {
      return settings.getOverridesOf(e, mode);
    } catch (const IOException&) {
      return {false};
    }  // the central model is out of reach: that keeps nobody from drawing
  }();
  // An override that is not applied ends here too, and the element is drawn as if there were no
  // mode.
  return graphics.isApplied ? std::optional(graphics) : std::nullopt;
}

Graphics WorksharingViewModeSettings::getOverridesOf(const Element& e, WorksharingDisplayMode mode) const {
  const ADocument& document = e.document();
  if (mode == WorksharingDisplayMode::Worksets) return getOverrides(getWorksetId(e));
  if (mode == WorksharingDisplayMode::ModelUpdates) return getOverrides(getModelUpdatesStatus(document, e.id()));
  std::string owner;
  const CheckoutStatus status = getCheckoutStatus(document, e.id(), &owner);
  if (mode == WorksharingDisplayMode::CheckoutStatus) return getOverrides(status);
  // Whatever mode is left counts as one by owner, even Off if a caller passes it directly. What
  // nobody owns gets no colour.
  return owner.empty() ? Graphics{false} : getOverrides(owner);
}

Graphics WorksharingViewModeSettings::getOverrides(CheckoutStatus status) const {
  requireStatus(status);
  return overrideOr(ofStatus, status, {true, kOfStatus[int(status)]});
}
Graphics WorksharingViewModeSettings::getOverrides(ModelUpdatesStatus status) const {
  requireStatus(status);
  return overrideOr(ofUpdates, status, {true, kOfUpdates[int(status)]});
}
Graphics WorksharingViewModeSettings::getOverrides(WorksetId workset) const {
  return overrideOr(ofWorksets, workset.get_IntegerValue(), turn(workset.get_IntegerValue()));
}
Graphics WorksharingViewModeSettings::getOverrides(const std::string& user) const {
  std::size_t number = 0;  // the same for him on every machine
  // Clearing bit 32 turns "l" into "L": "Al" and "al" both give 65 * 31 + 76 = 2091, and 2091 % 8
  // = 3 picks rgb(192, 0, 192). Different users may share a colour.
  for (const char c : user) number = number * 31 + (std::size_t(c) & ~32u);
  return overrideOr(ofUsers, user, turn(number));
}

void WorksharingViewModeSettings::setOverrides(CheckoutStatus status, const Graphics& graphics) {
  requireStatus(status);
  ofStatus[status] = graphics;
}
void WorksharingViewModeSettings::setOverrides(ModelUpdatesStatus status, const Graphics& graphics) {
  requireStatus(status);
  ofUpdates[status] = graphics;
}
void WorksharingViewModeSettings::setOverrides(WorksetId workset, const Graphics& graphics) {
  // Only setting asks whether the workset exists; reading gives any number a colour, as 9 % 8 = 1
  // for workset 9.
  if (!PartitionInterface::find(document(), workset))
    throw ArgumentException("The document has no such workset.", "worksetId");
  ofWorksets[workset.get_IntegerValue()] = graphics;
}
void WorksharingViewModeSettings::setOverrides(const std::string& user, const Graphics& graphics) {
  if (!canHaveOverrides(user)) throw ArgumentException("This user cannot have overrides.", "username");
  ofUsers[user] = graphics;
}

bool WorksharingViewModeSettings::canHaveOverrides(const std::string& user) const {
  return !user.empty() && removedUsers.find(user) == removedUsers.end();
}
UserNames WorksharingViewModeSettings::getUsers() const {
  UserNames users;
  for (const auto& [user, graphics] : ofUsers) users.insert(user);
  return users;
}

UserNames WorksharingViewModeSettings::removeUsers(const UserNames& users) {
  UserNames removed;
  for (const std::string& user : users)
    if (const auto known = ofUsers.find(user); known != ofUsers.end()) {
      // Notes the name as it is stored, not as the caller spelt it, and before the erase that ends
      // the entry. Who has no overrides is skipped, and not barred either.
      removed.insert(known->first);
      removedUsers.insert(known->first);
      ofUsers.erase(known);
    }
  return removed;
}
// Only lifts the bar: the graphics went with removeUsers, so he has the usual colour until new
// ones are set.
int WorksharingViewModeSettings::restoreUsers(const UserNames& users) {
  int count = 0;
  for (const std::string& user : users) count += int(removedUsers.erase(user));
  return count;
}

}  // namespace Vantrel::Engine
