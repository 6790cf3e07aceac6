/*
 * Serves the tags of spatial elements by following the ids a RoomTag stores: to the tagged
 * element, the tag type and the owner view. Position and leader come from the tag itself, not from
 * the element it names.
 */
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/tags.h"
#include "interface/DB/types/ElementType.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

Ref<DB::SpatialElement> SpatialElementTag::get_SpatialElement() const {
  return ref<DB::SpatialElement, &eng::RoomTag::roomId>(this);
}
Ref<ElementType> SpatialElementTag::get_SpatialElementTagType() const {
  return ref<ElementType, &eng::RoomTag::typeId>(this);
}
void SpatialElementTag::set_SpatialElementTagType(const Ref<ElementType>& tagType) { setTagType(this, ARG(tagType)); }

Ref<DB::View> SpatialElementTag::get_View() const {
  return call([&] {
    const Ref<DB::View> view = ref<DB::View, &eng::RoomTag::ownerViewId>(this);
    // A view that is not found becomes an exception here, so a caller need not test the result for
    // null.
    if (!view) throw InvalidOperationException("Unable to find view associated to this tag.");
    return view;
  });
}

class RoomTagPoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  // Reads the tag's own point at each call, so a location kept by a caller follows a tag that has
  // moved.
  XYZ get_Point() const override {
    return call([&] { return static_cast<const eng::RoomTag&>(engine(getAPIElement())).point; });
  }
  double get_Rotation() const override { return 0; }  // it is written along the view
};
Ref<DB::Location> SpatialElementTag::get_Location() const { return New<RoomTagPoint>(Ref(this)); }

bool SpatialElementTag::get_HasLeader() const { return get<&eng::RoomTag::hasLeader>(this); }
void SpatialElementTag::set_HasLeader(bool hasLeader) { set<&eng::RoomTag::hasLeader>(this, ARG(hasLeader)); }
// Throws whatever the argument is, which is why the parameter has no name.
void SpatialElementTag::set_Name(const String&) {
  call([] { throw InvalidOperationException("The name cannot be changed for this tag."); });
}

}  // namespace Vantrel::Tarsil::DB
