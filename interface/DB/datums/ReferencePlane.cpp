/*
 * Reads and edits an engine reference plane through its two ends, direction and normal. Reads take
 * the engine's current values, while edits check that a vector was given before they open the
 * element with edit. The name takes another path, through a parameter.
 */
#include "interface/DB/datums/ReferencePlane.h"
#include "engine/datums/RefPlane.h"
#include "engine/geometry/name.h"
#include "interface/core/elements.h"
#include "interface/DB/geometry/Plane.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

void ReferencePlane::set_Name(const String& name) {
  call([&] {
    // The name is stored as the datum text parameter, so Set applies that parameter's own rules;
    // without the parameter the call is refused.
    const Ref<Parameter> text = get_Parameter(BuiltInParameter::DATUM_TEXT);
    if (!text) throw Exceptions::InvalidOperationException("");
    text->Set(name);
  });
}

XYZ ReferencePlane::get_BubbleEnd() const { return get<&eng::RefPlane::getBubbleEnd>(this); }
void ReferencePlane::set_BubbleEnd(const XYZ& bubbleEnd) {
  call([&] {
    requireGiven(bubbleEnd);
    // setEnds takes both ends at once, so the end that stays is read back and passed along
    // unchanged.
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
    edit(this)->setDirection(direction);
  });
}
XYZ ReferencePlane::get_Normal() const { return get<&eng::RefPlane::getNormal>(this); }
Ref<DB::Plane> ReferencePlane::get_Plane() const {
  return call([&] {
    const eng::RefPlane& own = engine(this);
    // Built anew at each call from both in-plane vectors and the free end.
    return New<DB::Plane>(own.xVec, own.yVec, own.freeEnd);
  });
}
Ref<DB::Reference> ReferencePlane::get_Reference() const {
  return call([&] { return DB::Reference::of(eng::geo::Reference{{get_Id()}, {}}, documentOf(this)); });
}
void ReferencePlane::Flip() { set<&eng::RefPlane::flip>(this); }

}  // namespace Vantrel::Tarsil::DB
