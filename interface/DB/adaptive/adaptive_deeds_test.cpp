// What can be done to components that fit themselves to points.
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/testing/deeds.h"
#include "interface/testing/railFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Loads the family at the first need; later calls find its symbol by the family name. The symbol
// is taken from the load before the document in which the family was drawn is closed.
static Ref<FamilySymbol> railType(Doer& d) {
  try {
    return d.one<FamilySymbol>([](const Ref<FamilySymbol>& s) { return s->get_Family()->get_Name() == "Rail"; });
  } catch (const Exceptions::InvalidOperationException&) {  // it is not loaded yet
    const RailFamily rail(d.host, {{0, 0, 0}, {4, 0, 0}});
    const auto loaded = rail.load(d.document);
    d.host.closeDocument(rail.drawn->native());
    return loaded;
  }
}
// Takes an adaptive component of whatever family, not just "Rail".
static Ref<FamilyInstance> someRail(Doer& d) {
  return d.one<FamilyInstance>(
      [](const Ref<FamilyInstance>& e) { return AdaptiveComponentInstanceUtils::IsAdaptiveComponentInstance(e); });
}

static void addAdaptive(Doer& d) {
  const XYZ at = d.plot();
  const auto made = AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(d.document, railType(d));
  double x = 0;
  // x grows before it is used, so the points land 9, 18 and so on from the plot along x, and no
  // two coincide.
  for (const ElementId id : AdaptiveComponentInstanceUtils::GetInstancePointElementRefIds(made))
    as<ReferencePoint>(d.document->get_Element(id))->set_Position(at + XYZ(x += 9, 0, 0));
}

static const Deed toAdaptive[] = {
    {"CreateAdaptiveComponentInstance",
     [](Doer& d) { AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(d.document, railType(d)); }},
    {"AdaptiveComponentInstanceUtils.SetInstanceFlipped",
     [](Doer& d) {
       // Chosen in a statement of its own, so that it comes before perhaps; the order of two
       // arguments is left to the compiler.
       const auto rail = someRail(d);
       AdaptiveComponentInstanceUtils::SetInstanceFlipped(rail, d.perhaps());
     }},
    {"ReferencePoint.Position, of a component", [](Doer& d) { d.one<ReferencePoint>()->set_Position(d.point()); }},
};
static const Subject adaptive("Adaptive", addAdaptive, toAdaptive);
