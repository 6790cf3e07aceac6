// What joins equipment and fixtures to ducts and pipes: short stubs, with the connector on their end.
#pragma once
#include <tarsil/DB/Mechanical.h>
#include <tarsil/DB/Plumbing.h>
#include "library/Draft.h"

namespace library {

struct Air {
  Mechanical::DuctSystemType carries;
  FlowDirectionType flows;
  double cubicFeetAMinute;  // 0: what the others of its system need
};
struct Water {
  Plumbing::PipeSystemType carries;
  FlowDirectionType flows;
  double gallonsAMinute, fixtureUnits;
};

// In the middle of a face of the form.
Ref<Mechanical::DuctConnector> join(Draft& d, const Ref<Element>& form, const XYZ& out, const Air& air, double inches,
                                    double millimetres);
// Square stubs around a point of the family, so far out of it. Lengths are inches and millimetres, as in drafts.
Ref<Mechanical::DuctConnector> join(Draft& d, const XYZ& at, const XYZ& out, const Air& air, double inches,
                                    double millimetres);
Ref<Plumbing::PipeConnector> join(Draft& d, const XYZ& at, const XYZ& out, const Water& water, double inches,
                                  double millimetres);
void is(Draft& d, PartType part);
void fits(Draft& d, FamilyHostingBehavior to);  // on faces it is turned as it belongs there

}  // namespace library
