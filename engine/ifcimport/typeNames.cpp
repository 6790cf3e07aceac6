/*
 * Splits the names that a file gives to types into family and type, and gives such names to
 * elements of the document. A name is read from the product's type or else from its object type,
 * cut at the first colon and rid of characters that cannot stand in a name. On the way in, an
 * unused element of the same class gives way to a new one of its kind, and in other cases the new
 * one's name is changed until it is free.
 */
#include "engine/ifcimport/typeNames.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

// Trimmed last.
std::string usableName(std::string name) {
  if (hasProhibitedChars(name))
    for (char& c : name)
      if (hasProhibitedChars(std::string(1, c))) c = '-';
  return trimmed(name);
}

void tellApart(const Element& e) {
  const std::string name = e.getName();
  const bool endsWithDigit = !name.empty() && name.back() >= '0' && name.back() <= '9';
  // Digits at the end get a number of their own behind them; if that is taken too, the next line
  // goes on.
  if (endsWithDigit && !isNameFree(e, name)) assignName(e, name + " 2");
  makeNameUnique(e);
}

void takeName(const Element& made, const std::string& name) {
  const ADocument& document = made.document();
  const Element* owner = findNamed(document, made.getRuntimeClass(), name, [&](const Element& e) {
    return &e != &made && &e.getRuntimeClass() == &made.getRuntimeClass();
  });
  const auto isUsed = [&](const Element& type) { return !document.users<&Element::typeId>(type.id()).empty(); };
  bool isFree = owner && !isUsed(*owner);
  // A family is used as soon as one of its types is.
  if (cast<Family>(owner))
    for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(owner->id())) isFree &= !isUsed(*type);
  if (isFree) {
    assignName(*owner, name + " of the library");
    makeNameUnique(*owner);
  }
  assignName(made, name);
  tellApart(made);
}

ElementId copyAs(const ElementType& like, const std::string& name, NewName is) {
  ADocument& document = like.document();
  const auto& made = document.at<ElementType>(document.copy({like.id()})[0]);
  if (is == NewName::OfKind) takeName(made, name);
  else assignName(made, name), tellApart(made);
  return made.id();
}

std::string wholeNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string name = from.textOf(from.getType(product), "Name");
  return name.empty() ? from.textOf(product, "ObjectType") : name;
}
std::string nameOfType(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string name = wholeNameOf(from, product);
  // Without a colon, npos + 1 is 0 and the whole name stays. "Door:Oak:Left" gives "Oak:Left".
  return usableName(name.substr(name.find(':') + 1));
}
std::string plainKindOf(const IFCSource& from, const IFCAnyHandle& product) {
  return std::string(from.file.entityOf(product).name.substr(std::string_view("Ifc").size()));
}
std::string familyNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string name = wholeNameOf(from, product), own = usableName(name.substr(0, name.find(':')));
  return own.empty() ? plainKindOf(from, product) : own;
}

}  // namespace Vantrel::Engine
