// Names of types as a file has them, and how they come into a document that may have them already.
#pragma once
#include "engine/ifcfile/IFCSource.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

std::string usableName(std::string name);                                      // without what names cannot have here
std::string wholeNameOf(const IFCSource& from, const IFCAnyHandle& product);   // "Door:Oak"; or "Oak", as many write
std::string nameOfType(const IFCSource& from, const IFCAnyHandle& product);    // "Oak"
std::string plainKindOf(const IFCSource& from, const IFCAnyHandle& product);   // of an "IfcDoor": "Door"
std::string familyNameOf(const IFCSource& from, const IFCAnyHandle& product);  // "Door"

// What is new gets its name where others may have that already.
enum class NewName {
  OfKind,     // "Party wall": the file's has it, and one of the template of which nothing stands here gives way
  OfMeasures  // "900 x 2100": another one beside it is "900 x 2100 2"
};
void takeName(const Element& made, const std::string& name);  // of a kind
void tellApart(const Element& e);                             // by its measures
ElementId copyAs(const ElementType& like, const std::string& name, NewName is);

}  // namespace Vantrel::Engine
