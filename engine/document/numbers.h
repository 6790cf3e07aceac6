// Numbers that users give to elements, as to rooms. An element has one when its class has a text field "number".
#pragma once

namespace Vantrel::Engine {

class Element;
// Gives the next one after the latest of its category, when it has none or another one there has the same.
void makeNumberUnique(const Element& e);

}  // namespace Vantrel::Engine
