// To what elements belong, and on what they hang. The links say so: see Link. Of one whole alone: Element::getWhole.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

template<class F> void eachWhole(const Element& e, F f) {  // of which it is a part, as a panel of its grid
  for (const Field& link : e.getRuntimeClass().uses)
    if (link.traits.link == Link::PartOf) link.eachId(e, f);
}
// Also what it shapes, as a line the outline of a floor: without any of these it is nothing.
template<class F> void eachWholeOrShaped(const Element& e, F f) {
  for (const Field& link : e.getRuntimeClass().uses)
    if (link.traits.link == Link::PartOf || link.traits.link == Link::Shapes) link.eachId(e, f);
}

// What holds it where it is, though it is a thing of its own: a door its wall, a window its roof, a bar its concrete, a
// gutter the roofs along which it runs; of these one will do. Not what it only stands on: floors are exchanged under
// tables.
void eachSupport(const Element& e, FunctionRef<void(const Element&)> f);

// Its own level, else that of its whole, else that of what holds it. Invalid: it is on none.
ElementId getLevelIdOf(const Element& e);

// A part stands as long as its whole, and in the same alternative. Whether its fields say otherwise; never where the
// whole knows no time, as a division: its parts follow what was divided.
bool differsFromWhole(const Element& part, const Element& whole);
void followWhole(const Element& part, const Element& whole);

}  // namespace Vantrel::Engine
