/*
 * Keeps the tables that lead between engine classes and public types, in both directions. An
 * engine object gets its public form from the nearest class, itself or an ancestor, that has a
 * wrapper function. A public type is looked up among the registered pairs first, then by full name
 * among values and other objects, and what is found by name is added to the pairs. The lookups
 * between types call registerPairs, which fills the table on first use.
 */
#include "interface/core/Registry.h"
#include <algorithm>
#include "foundation/kvx.h"
#include "runtime/Exceptions.h"
#include "runtime/Guid.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

// --- engine object to public object

static std::vector<const ARuntimeClass*>& choosing() {
  // A local static is made on first use, so registration works even from initializers that run
  // before this file's own.
  static std::vector<const ARuntimeClass*> classes;
  return classes;
}
void APIObjectRuntimeMap::registerObjectRuntimeMap(ARuntimeClass& c, Choice choice) {
  c.wrapper = choice;
  choosing().push_back(&c);
}
bool APIObjectRuntimeMap::hasOneCreator(const ARuntimeClass& c) {
  // Stops at the nearest class with a wrapper, or at the root. The answer is false if that class
  // was registered with a choice, since one engine class may then give different public types.
  const ARuntimeClass* by = &c;
  while (by->parent && !by->wrapper) by = by->parent;
  return std::find(choosing().begin(), choosing().end(), by) == choosing().end();
}

APIObjectRuntimeMap::Choice APIObjectRuntimeMap::inheritedChoice(const ARuntimeClass& c) {
  for (const ARuntimeClass* k = &c; k; k = k->parent)
    if (k->wrapper) return k->wrapper;
  throw InternalException(
      "Error converting native object to API. No match found for " + c.name + " or any of its parents.",
      FunctionId("APIObjectRuntimeMap::getAPIObjectCreator"));
}

Creator byCategory(const AObject& element, std::initializer_list<CreatorOfCategory> creators, Creator otherwise) {
  const DB::ElementId category = static_cast<const Engine::Element&>(element).getCategoryId();
  for (const auto& [own, creator] : creators)
    if (category == own) return creator;
  return otherwise;
}

void requirePair(const ARuntimeClass& c, Type type) {
  registerPairs();
  if (!c.wrapper) throw EngineFault(type.get_FullName() + " stands for no class of elements");
}

// --- public class to engine class

namespace {

using Names = kvx::map<std::string_view, std::string_view>;

// Of what is no element, public name to the engine's. The first are values, which the engine has as they are.
const Names& nativeNames() {
  // Keys and values are views, so their text must outlive the map; names made by the macros are
  // literals.
  static const Names all = [] {
    Names names;
    const std::pair<Type, std::string_view> values[] = {
        {typeOf<bool>(), "bool"},
        {typeOf<std::uint8_t>(), "char"},
        {typeOf<std::int16_t>(), "short"},
        {typeOf<int>(), "int"},
        {typeOf<float>(), "float"},
        {typeOf<double>(), "double"},
        {typeOf<String>(), "AStringWrapper"},
        {typeOf<DB::ElementId>(), "ElementId"},
        {typeOf<Guid>(), "GUIDvalue"},
        {typeOf<DB::XYZ>(), "XYZ"},
        {typeOf<DB::UV>(), "UV"},
    };
    for (const auto& [type, native] : values) names[type.get_FullName()] = native;
    names["Vantrel.Tarsil.DB.ExtensibleStorage.Entity"] = "ESEntity";
// OBJECT(DB, A, B) enters Vantrel.Tarsil.DB.A with the value B.
#define OBJECT(area, type, native) names["Vantrel.Tarsil." #area "." #type] = #native;
#include "interface/core/vocabulary/objects.inc"
#define EVENT(Name, ...) OBJECT(DB.Events, Name##EventArgs, Name##EventArgs)
#include "runtime/vocabulary/events.inc"
#undef OBJECT
    return names;
  }();
  return all;
}

const Names& alternatives() {
  static const Names all = [] {
    Names names;
#define INSTEAD(area, type, alternative) names["Vantrel.Tarsil." #area "." #type] = "Vantrel.Tarsil.DB." #alternative;
#include "interface/core/vocabulary/interfaceOnly.inc"
#undef INSTEAD
    return names;
  }();
  return all;
}

kvx::map<Type, const ARuntimeClass*>& types() {
  static kvx::map<Type, const ARuntimeClass*> all;
  return all;
}

// What is no element has no descriptor but its name.
const ARuntimeClass& named(std::string_view native) {
  static kvx::map<std::string_view, ARuntimeClass> all;
  // types() keeps the address of this entry, so it must not move when further names are added.
  // Equal names share one descriptor.
  ARuntimeClass& c = all[native];
  c.name = native;
  return c;
}

[[noreturn]] void refuse(const std::string& message) {
  throw ArgumentException(message, "type", FunctionId("APITypeMap::getNativeType"));
}

}  // namespace

void APITypeMap::registerNativeTypeMap(Type type, const ARuntimeClass& c) { types()[type] = &c; }

const ARuntimeClass& APITypeMap::getNativeType(Type type) {
  registerPairs();
  if (const auto found = types().find(type); found != types().end()) {
    const ARuntimeClass& c = *found->second;
    // An internal class is let through when its parent is not internal, and refused when both are.
    if (c.internal && c.parent->internal) refuse("Input type is not a recognized Tarsil API Element type");
    return c;
  }
  const std::string& name = type.get_FullName();
  if (const auto listed = nativeNames().find(name); listed != nativeNames().end()) {
    // From now on the first lookup finds this type, and no names are compared again.
    registerNativeTypeMap(type, named(listed->second));
    return named(listed->second);
  }
  const std::string onlyHere =
      "Input type is of an element type that exists in the API, but not in Tarsil's native object model. ";
  if (const auto other = alternatives().find(name); other != alternatives().end())
    refuse(onlyHere + "Try using " + std::string(other->second) +
           " instead, and then postprocessing the results to find the elements of interest.");
  if (name == "Vantrel.Tarsil.DB.CombinableElement")
    refuse(onlyHere + "Try using a combination of GenericForm and GeomCombination elements instead.");
  refuse("Input type is not a recognized Tarsil API type");
}

const ARuntimeClass& APITypeMap::getElementType(Type type) {
  const ARuntimeClass& c = getNativeType(type);
  // int, for example, has a descriptor but is not derived from Element, so it passes above and is
  // refused here.
  if (!c.isKindOf(Engine::classOf<Engine::Element>())) refuse("Input type is not a recognized Tarsil API Element type");
  return c;
}

Type APITypeMap::getManagedType(const ARuntimeClass& c) {
  registerPairs();
  // A search through the pairs by address: with several types for one class the first in the map's
  // order is returned.
  for (const auto& [type, native] : types())
    if (native == &c) return type;
  throw InternalException("Unrecognized native class not found in type map.", FunctionId("APITypeMap::getManagedType"));
}

void addListedClasses();  // made of the headers by cmake/classes.cmake

void registerPairs() {
  // The static runs the filling once, also with several threads. addListedClasses must not come
  // back here, as entering the initialization again is undefined.
  static const bool done = [] {
    addListedClasses();
    return true;
  }();
  (void)done;
}

}  // namespace Vantrel::Tarsil
