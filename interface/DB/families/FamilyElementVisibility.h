// In which views an element of a family is seen. A value: it changes an element when that is given it.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {
struct FamElemVisibility;
}
namespace Vantrel::Tarsil::DB {

class FamilyElementVisibility : public Owning<Vantrel::Engine::FamElemVisibility, APIObject> {
public:
  using Owning::Owning;
  explicit FamilyElementVisibility(FamilyElementVisibilityType visibilityType);
  // For an element of that kind; refuses the other.
  Engine getFamElemVisibility(FamilyElementVisibilityType wanted) const;

  FamilyElementVisibilityType get_VisibilityType() const;
  bool get_IsShownOnlyWhenCut() const;  // of what is drawn for some views only
  void set_IsShownOnlyWhenCut(bool value);
  bool get_IsShownInPlanRCPCut() const;  // of parts of the model, as are the next three
  void set_IsShownInPlanRCPCut(bool value);
  bool get_IsShownInTopBottom() const;
  void set_IsShownInTopBottom(bool value);
  bool get_IsShownInFrontBack() const;
  void set_IsShownInFrontBack(bool value);
  bool get_IsShownInLeftRight() const;
  void set_IsShownInLeftRight(bool value);
  bool get_IsShownInCoarse() const;  // one of these three always holds
  void set_IsShownInCoarse(bool value);
  bool get_IsShownInMedium() const;
  void set_IsShownInMedium(bool value);
  bool get_IsShownInFine() const;
  void set_IsShownInFine(bool value);
};

}  // namespace Vantrel::Tarsil::DB
