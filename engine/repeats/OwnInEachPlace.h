// Says in the source of a class which of its fields nobody chooses: what its elements remember, and what programs have
// worked out for one of them. Each place of a group or an array has its own. All else that can be set is shared.
//   static const OwnInEachPlace ownOfLines(&CurveElem::wasCarried);
#pragma once
#include <functional>
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class OwnInEachPlace {
  using Told = std::function<FieldSet(const ARuntimeClass&)>;
  static std::vector<Told>& all();
public:
  template<class E, class... T> explicit OwnInEachPlace(T E::*... fields) {
    all().push_back(
        [=](const ARuntimeClass& c) { return c.isKindOf(classOf<E>()) ? (c.bitOf(fields) | ...) : FieldSet(0); });
  }
  static FieldSet in(const ARuntimeClass& c);
};

// Whether somebody chooses it, though nothing follows from it: a finish, a load. Not what tells an element from others.
bool isChosen(const Field& f, const Element& e);
FieldSet chosenFields(const Element& e);  // all of these, and what it has for its parameters
// Whether it holds both: what is chosen, and what joins the element to others.
bool isMixed(const Field& f, const Element& e);
// Of such fields, and of the values that an element has for its parameters, the wanted one keeps what is its place's
// own: marks, comments, what follows where it stands, joints that lead out.
void keepOwnValues(Element& wanted, const Element& e, FunctionRef<bool(ElementId)> isHere);

// Whether some group or array repeats both.
bool areRepeatedTogether(const Element& e, ElementId other);

}  // namespace Vantrel::Engine
