// How elements become part of a definition, where they stand nowhere, and how they stand in a place again.
#pragma once
#include "engine/document/wholes.h"
#include "engine/repeats/Definition.h"

namespace Vantrel::Engine {

// In a definition, links from one of its elements to another name that by its number.
constexpr int kFirstInner = 2'000'000'000;
inline bool isInner(ElementId id) { return id.get_IntegerValue() >= kFirstInner; }
// An array in a group has a definition of its own, whose elements may name others of the group, as doors do their wall.
// There these have numbers below its own: further below for each definition in between.
ElementId seenFromOutside(ElementId id);
ElementId seenFromInside(ElementId id);
inline int innerNumberOf(ElementId inner) { return inner.get_IntegerValue() - kFirstInner; }

void renewWholes(ADocument& document, const Element& part);  // they arrange their parts

// Groups and arrays, and what defines them, name all that they repeat: they only remember it, and do not use it. Who
// looks for users asks this of them first: they need not be read for each of their thousands.
inline bool onlyRemembers(const Element& user) {
  return std::ranges::any_of(user.getRuntimeClass().links, [](const Field& link) {
    return link.role().gathers || link.type == &fieldType<Shared<Definition>>();
  });
}

// InAnother, PartOfAnother: of the same place. Elsewhere: in something that is not repeated.
enum class Stands { Free, InAnother, PartOfAnother, Elsewhere };
Stands howStands(const Element& e, FunctionRef<bool(ElementId)> isHere);
// False: it goes by itself, as parts do with their whole, and has no heights of its own.
bool carry(Element& e, const geo::Trf& by, Stands how);
// With its level, which lies higher in one place than in another. What stands in another element stays there: where it
// is for a moment, another wall may cross.
void riseInPlace(Element& e, Stands how, double by);
// Walls are drawn at the height of their level. Sign: up to there from zero, or down.
void moveLine(ADocument& document, Element& e, double sign);

Owner<Element> standIn(ADocument& document, const Element& e);  // a copy to be moved and changed; it touches nobody
// Ground: from which the heights of a place count that has levels of its own; null: it has none. NameInner: by what
// number those are known that have no slot here. Invalid: by none.
State stateOf(ADocument& document, const Element& e, const Slots& slots, const geo::Trf& back, const Level* ground,
              MapId nameInner);
// As that state would stand here, where they stand for its numbers.
Owner<Element> placed(ADocument& document, const Element& state, MapId whoIs, const geo::Trf& frame,
                      const Level* ground);

}  // namespace Vantrel::Engine
