/*
 * Gives callers of the interface the spot dimensions of a document: the set of their types, the
 * type of a single one, and where it measures. The location it hands out asks the engine element
 * for the point at each read, so it follows the mark when the model changes. Setting a type goes
 * through the shared setType with its own message.
 */
#include "engine/dimensions/SpotElevation.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/placement/Location.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

Ref<DB::SpotDimensionTypeSet> Document::get_SpotDimensionTypes() const {
  return call([&] { return collect<DB::SpotDimensionTypeSet, DB::SpotDimensionType>(engine(this)); });
}

class SpotPoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  XYZ get_Point() const override {
    return call([&] {
      const auto at = static_cast<const eng::SpotElevation&>(engine(getAPIElement())).getMeasurePt();
      if (!at) throw InvalidOperationException("");
      return geo::toXYZ(*at);
    });
  }
  // Refuses whatever it is given: the point can be read through this location but not set.
  void set_Point(const XYZ&) override {
    call([]() -> void { throw InvalidOperationException(""); });
  }
};

Ref<DB::Location> SpotDimension::get_Location() const { return New<SpotPoint>(Ref(this)); }
Ref<DB::SpotDimensionType> SpotDimension::get_SpotDimensionType() const {
  return ref<DB::SpotDimensionType, &eng::SpotElevation::typeId>(this);
}
void SpotDimension::set_SpotDimensionType(const Ref<DB::SpotDimensionType>& value) {
  setType(this, ARG(value), "Dimension type is not valid for this dimension.");
}

}  // namespace Vantrel::Tarsil::DB
