// What the members of air and piping systems share. Not for add-ins.
#pragma once
#include "engine/document/names.h"
#include "engine/networks/Flows.h"
#include "engine/networks/systems.h"
#include "interface/core/elements.h"
#include "interface/core/Property.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/networks/base.h"

namespace Vantrel::Tarsil::DB {

// A symbol that such systems do not have is refused.
template<auto field, class P> void setSymbol(const P* type, Mechanical::RiseDropSymbol symbol, const char* argName,
                                             SourceLocation at = SourceLocation::current()) {
  // The source location is a default argument, so it is taken where setSymbol is called. Taken in
  // here, it would name this header for every caller. It goes both to call and to the argument's
  // description.
  const auto write = [&] {
    // The type itself says which symbols it allows, and is asked before the field is written.
    if (!engine(type).allows(symbol))
      throw Exceptions::ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
    set<field>(type, Arg(symbol, ManagedToNativeParameter(argName, at)));
  };
  call(write, at);
}

template<class P> Ref<P> newSystemType(const Ref<Document>& in, MEPSystemClassification carries, const String& name) {
  return as<P>(create<MEPSystemType>(engine(in), "", [&](eng::ADocument& document) {
    return eng::QynSystemType::create(document, eng::classOf<typename P::Engine>(), carries, name);
  }));
}
template<class P, class Type> Ref<P> newSystem(const Ref<Document>& in, ElementId typeId, const String& name) {
  // Sought as Type, so the id of a system type of the other kind is refused like one that names
  // nothing.
  const auto* type = engine(in).template find<Type>(typeId);
  if (!type)
    throw Exceptions::ArgumentException("The id names no type of such systems.", "typeId", FunctionId::ofMember());
  // Checked after the type and before anything is created: when both are wrong, the type is
  // reported, and a bad name leaves no system behind.
  eng::validateNameString(name, "name");
  return as<P>(create<MEPSystem>(engine(in), "",
                                 [&](eng::ADocument& document) { return eng::createSystem(document, *type, name); }));
}

// Belongs to the document and is given by reference, so the pressure, the connection test and the
// network of its systems come from one shared object.
inline eng::Flows& flowsOf(const MEPSystem* system) { return documentOf(system).overview<eng::Flows>(); }
inline double flowOf(const MEPSystem* system) {
  return call([&] { return eng::flowOf(engine(system)); });
}
inline double staticPressureOf(const MEPSystem* system) {
  return call([&] { return flowsOf(system).getStaticPressure(engine(system)); });
}
inline bool isWellConnected(const MEPSystem* system) {
  return call([&] { return flowsOf(system).isWellConnected(engine(system)); });
}
inline Ref<ElementSet> networkOf(const MEPSystem* system) {
  return call([&] {
    // The engine's runs and fittings are wrapped as elements of the same document and given as one
    // set.
    return list<ElementSet, Element>(documentOf(system), flowsOf(system).getRunsAndFittings(engine(system)));
  });
}

}  // namespace Vantrel::Tarsil::DB
