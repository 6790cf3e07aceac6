// How runs are drawn from connectors, and joined to them.
#pragma once
#include "engine/document/UndoScope.h"
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

template<class F> bool asOne(ADocument& document, F operation) {  // it tells whether it is done: else nothing is
  SubTransaction step(document);
  step.start();
  const bool isDone = operation();
  if (isDone) step.commit();
  else step.rollBack();
  return isDone;
}

struct ConnectorAt {  // a connector of an element, at hand
  const Element* owner;
  int number;
  const Connector& get() const { return *Connector::find(*owner, number); }
  geo::Frame place() const { return ConnectorOwner::find(*owner)->placeOf(get()); }
  Profile profile() const;
};
bool areAskew(const ConnectorAt& one, const ConnectorAt& other);  // the sides of one lie across those of the other

// The type of that class for those who name none: the first one of that shape, or else the first.
ElementId findDefaultType(const ADocument& document, const ARuntimeClass& kind, const ConnectorAt* drawnFrom);
// As large in another shape, as far as that allows.
Profile inShape(ConnectorProfileType shape, const Profile& size);
// Makes the run as wide and high as the connector, as far as its shape allows, and lays it so where it goes on upright.
void takeSize(const Run& run, const ConnectorAt& from);
// Joins an end of the run to the connector that it meets there, if they face each other; what was joined to that is
// free. A hose turns towards it. False: they do not meet.
bool joinWhereItMeets(const Run& run, const ConnectorAt& to);

}  // namespace Vantrel::Engine
