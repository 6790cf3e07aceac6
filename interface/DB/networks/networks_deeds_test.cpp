// What can be done to ducts, pipes and their fittings.
#include "engine/networks/Run.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/networks/PipeInsulation.h"
#include "interface/DB/networks/PipingSystem.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Mechanical::Duct, Mechanical::DuctInsulation, Mechanical::DuctType, Mechanical::FlexDuct;
using Plumbing::FlexPipe, Plumbing::Pipe, Plumbing::PipeInsulation, Plumbing::PipeType;

// Adds 9 to the height and leaves the place in plan as it was drawn.
static XYZ inTheAir(const XYZ& at) { return at + XYZ(0, 0, 9); }
// First picks a run with at least one unused connector, then one of those connectors. The filter
// makes sure that the set is not empty, so there is an end to pick.
static Ref<Connector> openEnd(Doer& d) {  // of a run that leads on
  const auto run = d.one<MEPCurve>([](const Ref<MEPCurve>& e) {
    // The cast comes first: a curve whose engine object is no Run is passed over before its
    // connectors are asked for.
    return eng::cast<eng::Run>(&e->native()) && !e->get_ConnectorManager()->get_UnusedConnectors()->get_IsEmpty();
  });
  const auto ends = run->get_ConnectorManager()->get_UnusedConnectors();
  auto end = ends->begin();
  // The set is walked, not indexed: a pick of 0 stays at the first end, a pick of 1 steps on once.
  for (int i = d.pick(ends->get_Size()); i > 0; --i) ++end;
  return *end;
}

// A run that leads on from there, so many times as wide.
static Ref<Connector> drawOn(Doer& d, const Ref<Connector>& from, double share) {
  // The new run starts where the given connector lies and goes 10 along that connector's own Z
  // axis. Its connector 0 is therefore the one at the meeting point, and that is what is returned.
  const XYZ at = from->get_Origin(), to = at + from->get_CoordinateSystem()->get_BasisZ() * 10;
  const auto beginningOf = [](const Ref<MEPCurve>& run) { return New<Connector>(Ref<Element>(run), 0); };
  const auto next = from->get_Domain() == Domain::DomainHvac ? beginningOf(d.create()->NewDuct(at, to, nullptr))
                                                             : beginningOf(d.create()->NewPipe(at, to, nullptr));
  // Only the new run is resized. With a share of 0.5 a radius of 0.4 goes on as 0.2; with a share
  // of 1 both ends match.
  next->set_Radius(from->get_Radius() * share);
  return next;
}

static void addNetworks(Doer& d) {  // a duct and a pipe, each with a corner, and a run of each that ends in the open
  const XYZ at = inTheAir(d.plot());
  const XYZ corner = at + XYZ(20, 0, 0), end = at + XYZ(20, 20, 0), up(0, 0, 2);
  const auto create = d.create();
  // Both legs of a corner are drawn towards it, so connector 1 of each lies at the corner and the
  // elbow is given two ends that meet.
  const auto second = [](const Ref<MEPCurve>& run) { return New<Connector>(Ref<Element>(run), 1); };
  create->NewElbowFitting(second(create->NewDuct(at, corner, nullptr)), second(create->NewDuct(end, corner, nullptr)));
  // The pipes follow the same plan as the ducts but 2 higher, so the two corners do not lie in one
  // another.
  create->NewElbowFitting(second(create->NewPipe(at + up, corner + up, nullptr)),
                          second(create->NewPipe(end + up, corner + up, nullptr)));
  // These two stand apart from the corners and are joined to nothing, so both ends of each are
  // there for openEnd to find.
  create->NewDuct(at + XYZ(0, 30, 0), at + XYZ(9, 30, 0), nullptr);
  create->NewPipe(at + XYZ(0, 35, 0), at + XYZ(9, 35, 0), nullptr);
  // A second type of each gives the deeds that set DuctType and PipeType something to change to.
  d.one<DuctType>()->Duplicate(d.newName());
  d.one<PipeType>()->Duplicate(d.newName());
}

// A deed is a name and a function that looks up what it needs through the Doer at the time it
// runs. None keeps an element for the next, so a deed does not depend on a variable that another
// has filled.
static const Deed toNetworks[] = {
    {"NewDuct",
     [](Doer& d) {
       // The line is taken once and asked for both ends; two calls could give ends of two
       // different lines.
       const auto line = d.line();
       d.create()->NewDuct(inTheAir(line->get_EndPoint(0)), inTheAir(line->get_EndPoint(1)), nullptr);
     }},
    {"NewPipe",
     [](Doer& d) {
       const auto line = d.line();
       d.create()->NewPipe(inTheAir(line->get_EndPoint(0)), inTheAir(line->get_EndPoint(1)), nullptr);
     }},
    {"NewFlexDuct",
     [](Doer& d) {
       const auto line = d.line();
       d.create()->NewFlexDuct({inTheAir(line->get_EndPoint(0)), inTheAir(line->get_EndPoint(1))}, nullptr);
     }},
    {"NewFlexPipe",
     [](Doer& d) {
       const auto line = d.line();
       d.create()->NewFlexPipe({inTheAir(line->get_EndPoint(0)), inTheAir(line->get_EndPoint(1))}, nullptr);
     }},
    {"NewElbowFitting",
     [](Doer& d) {
       // Nothing keeps the two picks apart: they may be the same end, or one of a duct and one of
       // a pipe. They are made in separate statements because C++ leaves the order of a call's
       // arguments open, and the picks would then not come in a fixed order.
       const auto one = openEnd(d);
       const auto other = openEnd(d);
       d.create()->NewElbowFitting(one, other);
     }},
    {"NewUnionFitting",
     [](Doer& d) {
       const auto end = openEnd(d);
       // A union joins ends of one size, so the run drawn on keeps the full radius.
       d.create()->NewUnionFitting(end, drawOn(d, end, 1));
     }},
    {"NewTransitionFitting",
     [](Doer& d) {
       const auto end = openEnd(d);
       // Here the run drawn on has half the radius, which gives the transition two sizes to lead
       // between.
       d.create()->NewTransitionFitting(end, drawOn(d, end, 0.5));
     }},
    SETS(Duct, DuctType, d.one<DuctType>()),
    SETS(Pipe, PipeType, d.one<PipeType>()),
    SETS(MEPCurve, LevelOffset, d.number(2, 11)),
    SETS(MEPCurve, ReferenceLevel, d.one<Level>()),
    {"Connector.Radius, of a run", [](Doer& d) { openEnd(d)->set_Radius(d.number(0.1, 1)); }},
    {"Connector.Origin", [](Doer& d) { openEnd(d)->set_Origin(inTheAir(d.point())); }},
    {"Connector.ConnectTo, of runs",
     [](Doer& d) {
       // The first end is picked before the second, in a statement of its own, as for the elbow.
       const auto one = openEnd(d);
       one->ConnectTo(openEnd(d));
     }},
};
static const Subject networks("Networks", addNetworks, toNetworks);

// --- what serves many places together

static Ref<FamilyInstance> place(Doer& d, const char* family, const XYZ& at) {
  // The symbol is found by the name of its family, so the families named in addSystems have to be
  // in the document already.
  const auto type = d.one<FamilySymbol>(
      [&](const Ref<FamilySymbol>& t) { return t->get_Family()->get_Name() == String(family); });
  const auto made = d.create()->NewFamilyInstance(at, type, d.one<Level>(), Structure::StructuralType::NonStructural);
  // Regenerated before it is returned, as addSystems goes straight on to ask new instances for
  // their connectors.
  d.document->Regenerate();
  return made;
}
// The first connector of the air domain, whatever others the instance has, or null if there is
// none.
static Ref<Connector> airOf(const Ref<FamilyInstance>& e) {
  for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    if (c->get_Domain() == Domain::DomainHvac) return c;
  return nullptr;
}
static Ref<FamilyInstance> oneOfKind(Doer& d, BuiltInCategory category) {
  return d.one<FamilyInstance>([&](const Ref<FamilyInstance>& e) { return e->native().getCategoryId() == category; });
}
// Systems take their terminals as a set of connectors, so the one air connector of a terminal is
// put into a set of its own.
static Ref<ConnectorSet> neckOf(const Ref<FamilyInstance>& terminal) {
  const auto all = New<ConnectorSet>();
  all->Insert(airOf(terminal));
  return all;
}

static void addSystems(Doer& d) {  // a fan with an outlet, another outlet, and what lies around a duct and a pipe
  const XYZ at = inTheAir(d.plot());
  const auto fan = place(d, "Duct fan", at), outlet = place(d, "Supply diffuser", at + XYZ(20, 0, 0));
  // This outlet and the fan after it are left out of the system made below, so there is equipment
  // and a terminal still free for the deeds that make a system, add to one or change what feeds
  // it.
  place(d, "Supply diffuser", at + XYZ(20, 10, 0));
  place(d, "Duct fan", at + XYZ(0, 10, 0));
  d.create()->NewMechanicalSystem(airOf(fan), neckOf(outlet), Mechanical::DuctSystemType::SupplyAir);
  const auto duct = d.create()->NewDuct(at + XYZ(0, 20, 0), at + XYZ(9, 20, 0), nullptr);
  const auto pipe = d.create()->NewPipe(at + XYZ(0, 25, 0), at + XYZ(9, 25, 0), nullptr);
  // The duct and one pipe get insulation, which gives the deed for Thickness something to work on.
  // The pipe drawn between the two calls stays bare.
  DuctInsulation::Create(d.document, duct->get_Id(), d.one<Mechanical::DuctInsulationType>()->get_Id(), 0.1);
  d.create()->NewPipe(at + XYZ(0, 27, 0), at + XYZ(9, 27, 0), nullptr);
  PipeInsulation::Create(d.document, pipe->get_Id(), d.one<Plumbing::PipeInsulationType>()->get_Id(), 0.1);
  const auto tray = d.one<Electrical::CableTrayType>();
  Electrical::CableTray::Create(d.document, tray->get_Id(), at + XYZ(0, 30, 0), at + XYZ(9, 30, 0),
                                d.one<Level>()->get_Id());
  const auto conduit = d.one<Electrical::ConduitType>();
  Electrical::Conduit::Create(d.document, conduit->get_Id(), at + XYZ(0, 32, 0), at + XYZ(9, 32, 0),
                              d.one<Level>()->get_Id());
}

// The same manner of table for systems and what lies around runs. Where a line weight is set, 1 is
// added because pick counts from 0: 0 to 15 becomes 1 to 16.
static const Deed toSystems[] = {
    {"NewMechanicalSystem",
     [](Doer& d) {
       // Fan and outlet are chosen by category alone, so either may already belong to a system.
       const auto fan = oneOfKind(d, BuiltInCategory::OST_MechanicalEquipment);
       const auto outlet = oneOfKind(d, BuiltInCategory::OST_DuctTerminal);
       d.create()->NewMechanicalSystem(airOf(fan), neckOf(outlet), Mechanical::DuctSystemType::SupplyAir);
     }},
    {"MechanicalSystem.Create",
     [](Doer& d) {
       const auto type = d.one<Mechanical::MechanicalSystemType>();
       Mechanical::MechanicalSystem::Create(d.document, type->get_Id(), d.name());
     }},
    {"PipingSystem.Create",
     [](Doer& d) {
       const auto type = d.one<Plumbing::PipingSystemType>();
       Plumbing::PipingSystem::Create(d.document, type->get_Id(), d.name());
     }},
    {"MechanicalSystemType.Create",
     [](Doer& d) {
       Mechanical::MechanicalSystemType::Create(d.document, MEPSystemClassification::ReturnAir, d.name());
     }},
    {"MEPSystem.Add",
     [](Doer& d) {
       const auto system = d.one<Mechanical::MechanicalSystem>();
       // The outlet added may be one that the system has already.
       system->Add(neckOf(oneOfKind(d, BuiltInCategory::OST_DuctTerminal)));
     }},
    {"MechanicalSystem.BaseEquipmentConnector",
     [](Doer& d) {
       const auto system = d.one<Mechanical::MechanicalSystem>();
       system->set_BaseEquipmentConnector(airOf(oneOfKind(d, BuiltInCategory::OST_MechanicalEquipment)));
     }},
    SETS(MEPSystemType, Abbreviation, d.name()),
    SETS(MEPSystemType, LineWeight, 1 + d.pick(16)),
    {"PipingSystem.FluidTemperature",
     [](Doer& d) { d.one<Plumbing::PipingSystem>()->set_FluidTemperature(d.number(280, 350)); }},
    {"Connector.AssignedFlow, of a terminal",
     [](Doer& d) { airOf(oneOfKind(d, BuiltInCategory::OST_DuctTerminal))->set_AssignedFlow(d.number(1, 9)); }},
    {"DuctLining.Create",
     [](Doer& d) {
       // The duct from addSystems has insulation but no lining, so this deed can put a lining
       // inside a duct that is covered outside.
       const auto duct = d.one<Duct>();
       Mechanical::DuctLining::Create(d.document, duct->get_Id(), d.one<Mechanical::DuctLiningType>()->get_Id(),
                                      d.number(0.05, 0.2));
     }},
    SETS(InsulationLiningBase, Thickness, d.number(0.05, 0.3)),
    {"CableTray.Create",
     [](Doer& d) {
       const auto type = d.one<Electrical::CableTrayType>();
       const auto line = d.line();
       Electrical::CableTray::Create(d.document, type->get_Id(), inTheAir(line->get_EndPoint(0)),
                                     inTheAir(line->get_EndPoint(1)), d.one<Level>()->get_Id());
     }},
    {"Conduit.Create",
     [](Doer& d) {
       const auto type = d.one<Electrical::ConduitType>();
       const auto line = d.line();
       Electrical::Conduit::Create(d.document, type->get_Id(), inTheAir(line->get_EndPoint(0)),
                                   inTheAir(line->get_EndPoint(1)), d.one<Level>()->get_Id());
     }},
    {"CableTray.RungSpace", [](Doer& d) { d.one<Electrical::CableTray>()->set_RungSpace(d.number(0.5, 2)); }},
    {"Duct.CreatePlaceholder",
     [](Doer& d) {
       const auto type = d.one<DuctType>();
       const auto line = d.line();
       Duct::CreatePlaceholder(d.document, type->get_Id(), d.one<Level>()->get_Id(), inTheAir(line->get_EndPoint(0)),
                               inTheAir(line->get_EndPoint(1)));
     }},
};
// Ties the table to addSystems, which builds what these deeds look for.
static const Subject systems("Systems", addSystems, toSystems);
