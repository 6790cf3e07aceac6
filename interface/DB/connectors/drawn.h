// What the connector elements of ducts, pipes and wires have in common. Not for add-ins.
#pragma once
#include "engine/connectors/ConnectorElem.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/ConnectorElement.h"

namespace Vantrel::Tarsil::DB {

// Its kind of system; the value that it has already writes nothing.
template<class T> void setSystemType(const ConnectorElement* c, BuiltInParameter id, T value, const char* notKnown) {
  using namespace Exceptions;
  if (!isMember(value)) throw ArgumentException(notKnown, "", FunctionId::ofMember());
  if (eng::getParameterValue(engine(c), id) == eng::ParameterValue(int(value))) return;
  if (eng::setParameterValue(engine(c), id, int(value)) != eng::Err::None)
    throw InvalidOperationException("Parameter setting failed.", FunctionId::ofMember());
}

// The other one of its kind into which it leads. Null: none.
template<class P> Ref<P> getLinked(const P* c) { return as<P>(wrap<ConnectorElement>(engine(c).getLinked())); }
template<class P> void setLinked(const P* c, const Ref<P>& other, const char* invalid) {
  if (other) requireIn(documentOf(c), other, "otherConnector");
  const eng::ConnectorElem& own = engine(c);
  if (other && &engine(other) == &own)
    throw Exceptions::ArgumentException(invalid, "otherConnector", FunctionId::ofMember());
  if (other && own.getLinked() == &engine(other)) return;
  change(c, "Document regeneration failed.", [&] { other ? own.link(engine(other)) : own.removeLink(); });
}

}  // namespace Vantrel::Tarsil::DB
