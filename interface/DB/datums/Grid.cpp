/*
 * Each accessor forwards to the engine grid behind the wrapper. The curve is the exception: it is
 * built from the grid's current geometry and kept in m_pCurve, so a later read can refresh the
 * object a caller already holds.
 */
#include "interface/DB/datums/Grid.h"
#include "engine/datums/Grid.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/solids/graphics.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/datums/LineAndTextAttrSymbol.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

bool Grid::get_IsCurved() const { return get<&eng::Grid::isCurved>(this); }

// The shape behind a curve that was given out; null when an add-in disposed it.
static eng::geo::Extract* shapeOf(const Ref<DB::Curve>& curve) {
  try {
    return curve ? &static_cast<const GeometryObject&>(*curve).native() : nullptr;
  } catch (const Exceptions::InvalidObjectException&) { return nullptr; }
}

Ref<DB::Curve> Grid::get_Curve() const {
  return call([&]() -> Ref<DB::Curve> {
    eng::geo::Extract whole{engine(this).getGeometry(), {get_Id()}};
    // No geometry means a null curve; m_pCurve is then left as it was.
    if (!whole.rep) return nullptr;
    whole.wanted.references = true;
    whole.document = WeakPointer(&documentOf(this));
    const eng::geo::Extract now = whole.at(whole.rep->nodes[0]);
    eng::geo::Extract* known = shapeOf(m_pCurve);
    // Overwriting in place makes earlier holders see the new shape. A changed kind, or a disposed
    // curve, needs a new object instead.
    if (known && known->as<eng::geo::Curve>().kind() == now.as<eng::geo::Curve>().kind()) *known = now;
    else m_pCurve = as<DB::Curve>(GeometryObject::of(now));
    return m_pCurve;
  });
}

Ref<DB::GridType> Grid::get_GridType() const { return ref<DB::GridType, &eng::Grid::typeId>(this); }
void Grid::set_GridType(const Ref<DB::GridType>& value) {
  setType(this, ARG(value), "Grid type is not valid for this grid.");
}
void Grid::ExtendToAllLevels() {
  call([&] {
    // Checked before edit, so a refused call leaves the grid untouched.
    if (!documentOf(this).only<eng::DBView>())
      throw Exceptions::InvalidOperationException("There are no plan views in the document");
    edit(this)->extendToAllLevels();
  });
}

}  // namespace Vantrel::Tarsil::DB
