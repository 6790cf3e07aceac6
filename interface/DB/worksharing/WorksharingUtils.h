// Who has which element of a shared model, how the element stands to the central model, and how views colour that.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {
struct WorksharingTooltipInfo;
struct WorksharingViewModeGraphicSettings;
class WorksharingViewModeSettings;
}
namespace Vantrel::Tarsil::DB {

class Color;

class WorksharingTooltipInfo
    : public Owning<Vantrel::Engine::WorksharingTooltipInfo> {  // as it was when it was asked for
public:
  using Owning::Owning;
  String get_Owner() const;  // empty: nobody has it
  String get_Creator() const;
  String get_LastChangedBy() const;
  std::vector<String> GetRequesters() const;  // who wanted to change it while somebody else had it
};

class WorksharingUtils {  // a model that nobody shares: nobody owns its elements, and they are current
public:
  static CheckoutStatus GetCheckoutStatus(const Ref<Document>& document, ElementId elementId);
  static CheckoutStatus GetCheckoutStatus(const Ref<Document>& document, ElementId elementId, String& owner);
  static ModelUpdatesStatus GetModelUpdatesStatus(const Ref<Document>& document, ElementId elementId);
  static Ref<WorksharingTooltipInfo> GetWorksharingTooltipInfo(const Ref<Document>& document, ElementId elementId);
};

class WorksharingDisplayGraphicSettings : public Owning<Vantrel::Engine::WorksharingViewModeGraphicSettings> {
public:
  using Owning::Owning;
  WorksharingDisplayGraphicSettings(bool shouldApply, const Ref<Color>& lineColor);
  bool get_IsApplied() const;
  Ref<Color> get_LineColor() const;
  Ref<Color> get_FillColor() const;  // a lighter one
};

// Each status, workset and user has a colour from the start. "Anna" and "anna" are one user.
class WorksharingDisplaySettings : public Element {
public:
  using Engine = Vantrel::Engine::WorksharingViewModeSettings;
  using Element::Element;
  using Graphics = Ref<WorksharingDisplayGraphicSettings>;  // copies
  using Users = std::vector<String>;
  static Ref<WorksharingDisplaySettings> GetOrCreateWorksharingDisplaySettings(const Ref<Document>& doc);
  Graphics GetGraphicOverrides(CheckoutStatus ownershipStatus) const;
  Graphics GetGraphicOverrides(ModelUpdatesStatus statusInCentral) const;
  Graphics GetGraphicOverrides(DB::WorksetId worksetId) const;
  Graphics GetGraphicOverrides(const String& username) const;
  void SetGraphicOverrides(CheckoutStatus status, const Graphics& overrides);
  void SetGraphicOverrides(ModelUpdatesStatus status, const Graphics& overrides);
  void SetGraphicOverrides(DB::WorksetId worksetId, const Graphics& overrides);
  void SetGraphicOverrides(const String& username, const Graphics& overrides);
  bool UserHasGraphicOverrides(const String& username) const;
  bool CanUserHaveOverrides(const String& username) const;  // not once he was removed
  Users GetAllUsersWithGraphicOverrides() const;
  Users GetRemovedUsers() const;
  void RemoveUsers(const Ref<Document>& document, const Users& usersToRemove, Users& usersActuallyRemoved);
  int RestoreUsers(const Users& usersToRestore);  // how many had been removed
};

}  // namespace Vantrel::Tarsil::DB
