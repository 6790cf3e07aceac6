/*
 * Reads and remakes shapes that consist of curves and a flag for being filled. Clone and
 * get_Transformed work on a copy of the shape and wrap it with own(), so the profile they start
 * from stays as it was. Only set_Filled changes a profile in place, and it refuses one that is
 * read-only.
 */
#include "interface/DB/geometry/Profile.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

static Ref<Profile> own(const geo::PolyCurve& shape) { return copyOut<Profile>(geo::Extract::own({shape})); }

bool Profile::get_Filled() const {
  return call([&] { return engine(this).as<geo::PolyCurve>().filled; });
}
void Profile::set_Filled(bool filled) {
  call([&] {
    if (get_IsReadOnly()) throw InvalidOperationException("");
    // Puts a new extract in place of the old one, with the same curves and the new flag.
    engine(this) = geo::Extract::own({geo::PolyCurve{engine(this).as<geo::PolyCurve>().curves, filled}});
  });
}

Ref<CurveArray> Profile::get_Curves() const {
  return call([&] { return getCurveArrayByCurveLoop({engine(this).as<geo::PolyCurve>().curves}); });
}

Ref<Profile> Profile::get_Transformed(const Ref<DB::Transform>& transform) const {
  return call([&] {
    if (!transform) throw ArgumentNullException("");
    const geo::Trf& trf = engine(transform);
    // Only maps that keep angles may pass, so stretching one axis alone is refused.
    if (!trf.isConformal()) throw InvalidOperationException("");
    geo::PolyCurve moved = engine(this).as<geo::PolyCurve>();
    for (geo::Curve& c : moved.curves) c = c.transformed(trf);
    return own(moved);
  });
}
Ref<Profile> Profile::Clone() const {
  return call([&] { return own(engine(this).as<geo::PolyCurve>()); });
}

}  // namespace Vantrel::Tarsil::DB
