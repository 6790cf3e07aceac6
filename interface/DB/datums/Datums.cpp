/*
 * Reads and changes levels, grids and reference planes through the engine objects behind them, and
 * finds the level of an element and the types of levels and grids in a document. Plain values go
 * through get and set, types through setType, and other changes through edit inside call. A grid
 * also keeps the curve it gave out last and brings it up to date when asked again. The two ends of
 * a reference plane are set together, so a setter for one passes the other as it stands.
 */
#include "interface/DB/datums/Datums.h"
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/datums/RefPlane.h"
#include "engine/document/wholes.h"
#include "engine/geometry/name.h"
#include "engine/solids/graphics.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

double Level::get_Elevation() const { return get<&eng::Level::elevation>(this); }
void Level::set_Elevation(double elevation) { set<&eng::Level::elevation>(this, ARG(elevation)); }
double Level::get_ProjectElevation() const { return get<&eng::Level::elevation>(this); }

Ref<DB::LevelType> Level::get_LevelType() const { return ref<DB::LevelType, &eng::Level::typeId>(this); }
void Level::set_LevelType(const Ref<DB::LevelType>& value) {
  setType(this, ARG(value), "Level type is not valid for this level.");
}
Ref<Reference> Level::get_PlaneReference() const {
  return call([&] { return Reference::of(eng::geo::Reference{{get_Id()}, {}}, documentOf(this)); });
}

Ref<GridTypeSet> Document::get_GridTypes() const {
  return call([&] { return collect<GridTypeSet, GridType>(engine(this)); });
}
Ref<LevelTypeSet> Document::get_LevelTypes() const {
  return call([&] { return collect<LevelTypeSet, LevelType>(engine(this)); });
}

Ref<DB::Level> Element::get_Level() const {
  return call([&] { return wrap<DB::Level>(documentOf(this).find(eng::getLevelIdOf(engine(this)))); });
}

// --- Grid

bool Grid::get_IsCurved() const { return get<&eng::Grid::isCurved>(this); }

// The shape behind a curve that was given out; null when an add-in disposed it.
static eng::geo::Extract* shapeOf(const Ref<DB::Curve>& curve) {
  // Reaching the native shape of a disposed curve throws; here that counts as having no curve, so
  // that get_Curve makes a new one. The pointer leads into the wrapper itself, so writing through
  // it changes the curve that callers hold.
  try {
    return curve ? &static_cast<const GeometryObject&>(*curve).native() : nullptr;
  } catch (const Exceptions::InvalidObjectException&) { return nullptr; }
}

Ref<DB::Curve> Grid::get_Curve() const {
  return call([&]() -> Ref<DB::Curve> {
    const eng::geo::Extract whole = extractOf(engine(this));
    // A grid without geometry gives null and leaves the remembered curve as it was.
    if (!whole.rep) return nullptr;
    const eng::geo::Extract now = whole.at(whole.rep->nodes[0]);
    eng::geo::Extract* known = shapeOf(m_pCurve);
    // A curve of the same kind is overwritten in place, so a line given out earlier shows the new
    // position after this call. If the grid has turned from a line into an arc, the wrapper would
    // have the wrong class, so a new one is made and the old one no longer follows.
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
    bool isSeen = false;
    // Templates don't count as plans. The search comes before edit, so a document without plans
    // leaves the grid untouched.
    documentOf(this).elements().each(eng::classOf<eng::DBViewPlan>(), [&](const eng::Element& plan) {
      isSeen |= !static_cast<const eng::DBViewPlan&>(plan).isTemplate;
    });
    if (!isSeen) throw Exceptions::InvalidOperationException("There are no plan views in the document");
    edit(this)->extendToAllLevels();
  });
}

// --- ReferencePlane

void ReferencePlane::set_Name(const String& name) {
  call([&] {
    // The name is kept as the text of the datum, so it is set through that parameter and passes
    // its checks.
    const Ref<Parameter> text = get_Parameter(BuiltInParameter::DATUM_TEXT);
    if (!text) throw Exceptions::InvalidOperationException("");
    text->Set(name);
  });
}

XYZ ReferencePlane::get_BubbleEnd() const { return get<&eng::RefPlane::getBubbleEnd>(this); }
void ReferencePlane::set_BubbleEnd(const XYZ& bubbleEnd) {
  call([&] {
    // An XYZ can be made from nullptr; that is refused here before the grid of ends is touched.
    requireGiven(bubbleEnd);
    edit(this)->setEnds(bubbleEnd, engine(this).freeEnd);
  });
}
XYZ ReferencePlane::get_FreeEnd() const { return get<&eng::RefPlane::freeEnd>(this); }
void ReferencePlane::set_FreeEnd(const XYZ& freeEnd) {
  call([&] {
    requireGiven(freeEnd);
    edit(this)->setEnds(engine(this).getBubbleEnd(), freeEnd);
  });
}
XYZ ReferencePlane::get_Direction() const { return get<&eng::RefPlane::xVec>(this); }
void ReferencePlane::set_Direction(const XYZ& direction) {
  call([&] {
    requireGiven(direction);
    // The ends stay where they are. The length of the vector doesn't matter: (0, -5, 0) gives the
    // direction (0, -1, 0).
    edit(this)->setDirection(direction);
  });
}
XYZ ReferencePlane::get_Normal() const { return get<&eng::RefPlane::getNormal>(this); }
Ref<DB::Plane> ReferencePlane::get_Plane() const {
  return call([&] {
    const eng::RefPlane& own = engine(this);
    // The free end serves as the origin, and the two directions span the plane.
    return New<DB::Plane>(own.xVec, own.yVec, own.freeEnd);
  });
}
Ref<DB::Reference> ReferencePlane::get_Reference() const {
  return call([&] { return DB::Reference::of(eng::geo::Reference{{get_Id()}, {}}, documentOf(this)); });
}
// Turns the normal round, while both ends and the direction stay.
void ReferencePlane::Flip() { set<&eng::RefPlane::flip>(this); }

}  // namespace Vantrel::Tarsil::DB
