// How views colour elements by who has them, or by how they stand to the central model.
#pragma once
#include <strings.h>
#include "engine/document/ADocument.h"
#include "engine/worksets/worksets.h"

namespace Vantrel::Engine {

using Tarsil::DB::CheckoutStatus, Tarsil::DB::ModelUpdatesStatus, Tarsil::DB::WorksharingDisplayMode;

struct WorksharingViewModeGraphicSettings {
  bool isApplied = true;
  std::uint32_t lineColor = 0;
  std::uint32_t getFillColor() const;  // half as strong
  static constexpr auto members() {
    return std::tuple(&WorksharingViewModeGraphicSettings::isApplied, &WorksharingViewModeGraphicSettings::lineColor);
  }
};

struct SameInAnyCase {  // "Anna" and "anna" are one user
  bool operator()(const std::string& a, const std::string& b) const { return ::strcasecmp(a.c_str(), b.c_str()) < 0; }
};
using UserNames = kvx::set<std::string, SameInAnyCase>;

class WorksharingViewModeSettings : public ElementClass<WorksharingViewModeSettings, Element> {
public:
  using Graphics = WorksharingViewModeGraphicSettings;
  using OfStatus = kvx::map<CheckoutStatus, Graphics>;
  using OfUpdates = kvx::map<ModelUpdatesStatus, Graphics>;
  using OfWorksets = kvx::map<int, Graphics>;
  using OfUsers = kvx::map<std::string, Graphics, SameInAnyCase>;
  FIELD(OfStatus, ofStatus);  // where they differ from what is usual
  FIELD(OfUpdates, ofUpdates);
  FIELD(OfWorksets, ofWorksets);
  FIELD(OfUsers, ofUsers);
  FIELD(UserNames, removedUsers);  // who are no longer shown

  static const WorksharingViewModeSettings& getOrCreate(ADocument& document);
  // How a view in that mode shows an element. None: as it is drawn else.
  static std::optional<Graphics> getGraphics(const Element& e, WorksharingDisplayMode mode);
  Graphics getOverridesOf(const Element& e, WorksharingDisplayMode mode) const;
  Graphics getOverrides(CheckoutStatus status) const;
  Graphics getOverrides(ModelUpdatesStatus status) const;
  Graphics getOverrides(WorksetId workset) const;
  Graphics getOverrides(const std::string& user) const;
  void setOverrides(CheckoutStatus status, const Graphics& graphics);
  void setOverrides(ModelUpdatesStatus status, const Graphics& graphics);
  void setOverrides(WorksetId workset, const Graphics& graphics);
  void setOverrides(const std::string& user, const Graphics& graphics);
  bool hasOverrides(const std::string& user) const { return ofUsers.find(user) != ofUsers.end(); }
  bool canHaveOverrides(const std::string& user) const;  // one who has a name, and was not removed
  UserNames getUsers() const;                            // with overrides

  UserNames removeUsers(const UserNames& users);  // gives those who had overrides, and are gone now
  int restoreUsers(const UserNames& users);       // gives how many were removed, and are not any more
};

}  // namespace Vantrel::Engine
