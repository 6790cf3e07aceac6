// How a door or a window opens, as its type says.
#pragma once
#include <string>

namespace Vantrel::Engine {

class ElementType;

// In small letters and figures alone: "Single swing left" is "singleswingleft". Empty: it does not say so.
std::string getOperation(const ElementType& type);

}  // namespace Vantrel::Engine
