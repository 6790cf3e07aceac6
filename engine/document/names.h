// Names that users give to elements. An element can be named when its class has a text field "name".
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

std::string trimmed(const std::string& text);  // without the white space at its ends
bool hasProhibitedChars(const std::string& text);
// Refuses, for an argument, what is no name.
void validateNameString(const std::string& value, const char* argName);

const Field* getNameField(const Element& e);  // null: it cannot be named
inline bool canBeNamed(const Element& e) { return getNameField(e); }
// Whether the element may have the name: nobody else among whom it is named has it.
bool isNameFree(const Element& e, const std::string& name);
void assignName(const Element& e, const std::string& name);
// The next after a name that is free: "Level 3" after "Level 2".
std::string nextName(const std::string& name, FunctionRef<bool(const std::string&)> isFree);
void makeNameUnique(const Element& e);         // the next of its own name, when somebody has that
std::string getElementName(const Element& e);  // what users read: its own name, or that of its type
// By which somebody finds it whom a message tells of it: "Office 117 (1303)".
std::string describeElement(const ADocument& document, ElementId id);

}  // namespace Vantrel::Engine
