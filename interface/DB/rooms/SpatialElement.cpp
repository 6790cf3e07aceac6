/*
 * Gives rooms, spaces and areas their shared properties by reading and writing the fields of one
 * engine class, RoomElem. Name and number pass through a common check of their characters before
 * they are stored. The location is an object that looks up its element whenever it is asked,
 * whereas boundary segments are built from the loops at the time of the call.
 */
#include "interface/DB/rooms/SpatialElement.h"
#include "engine/document/names.h"
#include "engine/rooms/boundaryOptions.h"
#include "interface/core/Property.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/boundaries.h"

namespace Vantrel::Tarsil::DB {

SpatialElementBoundaryOptions::SpatialElementBoundaryOptions() : Owning(Owner(new Engine)) {}
PROPERTY_OF(SpatialElementBoundaryOptions, bool, StoreFreeBoundaryFaces, storeFreeBoundaryFaces)
PROPERTY_OF(SpatialElementBoundaryOptions, DB::SpatialElementBoundaryLocation, SpatialElementBoundaryLocation, location)

BoundarySegment::BoundarySegment(const Ref<DB::Document>& document, ElementId elementId, const Ref<DB::Curve>& curve)
    : document_(document),
      elementId_(elementId),
      curve_(curve) {}
// Looked up by id on each call, so the answer follows the document's present state, unlike the
// curve, which was handed over at construction.
Ref<DB::Element> BoundarySegment::get_Element() const { return document_->get_Element(elementId_); }
Ref<DB::Curve> BoundarySegment::get_Curve() const {
  return call([&] { return DB::Curve::of(engine(curve_)); });
}

// Shared by name and number, with the field as template argument. The check comes before set, so a
// refused text leaves the old one in place.
template<auto field> static void setText(const SpatialElement* self, const Arg<String>& text) {
  call(
      self,
      [&](const std::string& given) {
        if (eng::hasProhibitedChars(given))
          throw Exceptions::ArgumentException("The text includes prohibited characters.", "");
        set<field>(self, text);
      },
      text);
}
void SpatialElement::set_Name(const String& name) { setText<&eng::RoomElem::name>(this, ARG(name)); }
String SpatialElement::get_Number() const { return get<&eng::RoomElem::number>(this); }
void SpatialElement::set_Number(const String& number) { setText<&eng::RoomElem::number>(this, ARG(number)); }

class RoomPoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  // X and Y are the stored point's. The base offset is taken off the foot again, so a foot at 10.5
  // with an offset of 0.5 gives a Z of 10.
  XYZ get_Point() const override {
    return call([&] {
      const auto& room = static_cast<const eng::RoomElem&>(engine(getAPIElement()));
      return XYZ(room.point.get_X(), room.point.get_Y(), room.getFoot() - room.baseOffset);
    });
  }
  double get_Rotation() const override {
    return call([]() -> double { throw InvalidOperationException("Room does not support Rotation property!"); });
  }
};
Ref<DB::Location> SpatialElement::get_Location() const {
  // Both branches are Ref<RoomPoint>, as the conditional needs one type; the declared return type
  // then widens it to Location.
  return call(
      [&]() -> Ref<DB::Location> { return engine(this).isPlaced ? New<RoomPoint>(Ref(this)) : Ref<RoomPoint>(); });
}

double SpatialElement::get_Area() const { return get<&eng::RoomElem::getArea>(this); }
double SpatialElement::get_Perimeter() const { return get<&eng::RoomElem::getPerimeter>(this); }

std::vector<std::vector<Ref<BoundarySegment>>> SpatialElement::GetBoundarySegments(
    const Ref<SpatialElementBoundaryOptions>& options) const {
  return call(
      this,
      [&](const eng::SpatialElementBoundaryOptions& wanted) {
        std::vector<std::vector<Ref<BoundarySegment>>> all;
        // Of the options only the location matters here. Each loop becomes one inner vector, in
        // the engine's order.
        for (const eng::geo::CurveLoop& loop : engine(this).getBoundary(wanted.getLocation()))
          all.push_back(segmentsOf<BoundarySegment>(get_Document(), loop));
        return all;
      },
      ARG(options));
}

}  // namespace Vantrel::Tarsil::DB
