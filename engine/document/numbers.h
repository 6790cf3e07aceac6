// Numbers that users give to elements, as to rooms. An element has one when a field of its class is an Own::Number. It
// tells the element from all others of its category; what stands on a sheet, from the others there.
#pragma once
#include <string>

namespace Vantrel::Engine {

class Element;
// Gives the next one after the latest of its category, when it has none or another one there has the same.
void makeNumberUnique(const Element& e);
// Gives that number, or the next one that is free.
void numberFrom(const Element& e, const std::string& first);
void assignNumber(const Element& e, const std::string& number);
const std::string* getNumber(const Element& e);                  // null: it cannot have one
bool isNumberFree(const Element& e, const std::string& number);  // nobody else there has it

}  // namespace Vantrel::Engine
