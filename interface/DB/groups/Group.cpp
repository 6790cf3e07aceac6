/*
 * Lets add-ins read and change the engine's groups and their types. The classes add no fields of
 * their own, so answers come from the engine at the time of the call. Lists of members pass
 * through one filter before they are wrapped, and ungrouping runs as a change of the document
 * whose released elements are listed afterwards.
 */
#include "interface/DB/groups/Group.h"
#include "engine/groups/ElementGroup.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/placement/Location.h"

namespace Vantrel::Tarsil::DB {

class GroupPoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  // Reads the transform at each call, so a location fetched before a move gives the new point
  // after it.
  XYZ get_Point() const override {
    return call([&] {
      return eng::geo::toXYZ(static_cast<const eng::ElementGroup&>(engine(getAPIElement())).getTrf().origin);
    });
  }
};

Ref<DB::GroupType> Group::get_GroupType() const { return ref<DB::GroupType, &eng::ElementGroup::typeId>(this); }
void Group::set_GroupType(const Ref<DB::GroupType>& value) {
  setType(this, ARG(value), "Group type is not valid for this group.");
}

Ref<DB::Location> Group::get_Location() const { return New<GroupPoint>(Ref(this)); }

// Without what the document keeps for itself, as the grid of a curtain wall.
static std::vector<ElementId> shown(const eng::ADocument& document, std::vector<ElementId> members) {
  // The result of find is used unchecked, so each id must still be in the document.
  std::erase_if(members, [&](ElementId id) { return document.find(id)->getRuntimeClass().internal; });
  return members;
}

Ref<ElementArray> Group::get_Members() const {
  return call([&] {
    const eng::ADocument& document = engine(this).document();
    return list<ElementArray, Element>(document, shown(document, engine(this).getMemberIds()));
  });
}

Ref<ElementSet> Group::Ungroup() {
  return call([&] {
    eng::ADocument& document = documentOf(this);
    const std::vector<ElementId> members = change(document, [&] { return engine(this).ungroup(); });
    // The former members belong to the caller now: false makes this set writable, unlike the list
    // from get_Members.
    return list<ElementSet, Element>(document, shown(document, members), false);
  });
}

Ref<GroupSet> GroupType::get_Groups() const {
  return call([&] { return list<GroupSet, Group>(engine(this).document(), engine(this).getPlacedInstances()); });
}

Ref<DB::Group> Element::get_Group() const { return ref<DB::Group, &eng::Element::groupId>(this); }

}  // namespace Vantrel::Tarsil::DB
