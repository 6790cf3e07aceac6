// What gbXML files say of a space, in both directions: which one it is, what is known of its people, lights and
// devices, and what programs calculate from that.
#pragma once
#include <span>
#include "engine/rooms/RoomElem.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

// The same in every copy of the document.
std::string gbxmlIdOf(const Element& space);
// By the number that it had in the model, where a program has given it an id of its own. Null: this model has none
// such.
const RoomElem* findGbxmlSpace(const ADocument& document, const std::string& id, ElementId number);

template<class E> std::string gbxmlNameOf(E value) {  // "OfficeEnclosed" for kOfficeEnclosed
  const std::string name = nameOf(value);
  return name.starts_with('k') ? name.substr(1) : name;
}

struct SpaceFigure {
  struct Unit {
    const char* name;
    DisplayUnitType type;
  };
  const char *name, *kind;  // of the element, and which one of those with that name; null: there is one
  bool isResult;
  std::span<const Unit> units;  // it is written in the first
  std::optional<double> (*get)(const RoomElem& space);
  void (*set)(RoomElem& space, double value);

  static std::span<const SpaceFigure> all();
};

}  // namespace Vantrel::Engine
