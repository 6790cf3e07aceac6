// What can be done to ducts, pipes and their fittings.
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Mechanical::Duct, Mechanical::DuctInsulation, Mechanical::DuctType, Mechanical::FlexDuct;
using Plumbing::FlexPipe, Plumbing::Pipe, Plumbing::PipeType;

static XYZ inTheAir(const XYZ& at) { return at + XYZ(0, 0, 9); }
static Ref<Connector> openEnd(Doer& d) {  // of a run that leads on
  const auto run = d.one<MEPCurve>([](const Ref<MEPCurve>& e) {
    const auto all = e->get_ConnectorManager();
    return all && !all->get_UnusedConnectors()->get_IsEmpty();
  });
  const auto ends = run->get_ConnectorManager()->get_UnusedConnectors();
  auto end = ends->begin();
  for (int i = d.pick(ends->get_Size()); i > 0; --i) ++end;
  return *end;
}

static void addNetworks(Doer& d) {  // a duct and a pipe, each with a corner, and a run of each that ends in the open
  const XYZ at = inTheAir(d.plot());
  const XYZ corner = at + XYZ(20, 0, 0), end = at + XYZ(20, 20, 0), up(0, 0, 2);
  const auto create = d.create();
  const auto second = [](const Ref<MEPCurve>& run) { return New<Connector>(Ref<Element>(run), 1); };
  create->NewElbowFitting(second(create->NewDuct(at, corner, nullptr)), second(create->NewDuct(end, corner, nullptr)));
  create->NewElbowFitting(second(create->NewPipe(at + up, corner + up, nullptr)),
                          second(create->NewPipe(end + up, corner + up, nullptr)));
  create->NewDuct(at + XYZ(0, 30, 0), at + XYZ(9, 30, 0), nullptr);
  create->NewPipe(at + XYZ(0, 35, 0), at + XYZ(9, 35, 0), nullptr);
  d.one<DuctType>()->Duplicate(d.newName());
  d.one<PipeType>()->Duplicate(d.newName());
}

static const Deed toNetworks[] = {
    {"NewDuct",
     [](Doer& d) {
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
       const auto one = openEnd(d), other = openEnd(d);
       d.create()->NewElbowFitting(one, other);
     }},
    {"NewUnionFitting",
     [](Doer& d) {
       const auto one = openEnd(d), other = openEnd(d);
       d.create()->NewUnionFitting(one, other);
     }},
    {"NewTransitionFitting",
     [](Doer& d) {
       const auto one = openEnd(d), other = openEnd(d);
       d.create()->NewTransitionFitting(one, other);
     }},
    SETS(Duct, DuctType, d.one<DuctType>()),
    SETS(Pipe, PipeType, d.one<PipeType>()),
    SETS(MEPCurve, LevelOffset, d.number(2, 11)),
    SETS(MEPCurve, ReferenceLevel, d.one<Level>()),
    {"Connector.Radius, of a run", [](Doer& d) { openEnd(d)->set_Radius(d.number(0.1, 1)); }},
    {"Connector.Origin", [](Doer& d) { openEnd(d)->set_Origin(inTheAir(d.point())); }},
    {"Connector.ConnectTo, of runs",
     [](Doer& d) {
       const auto one = openEnd(d);
       one->ConnectTo(openEnd(d));
     }},
};
static const Subject networks("Networks", addNetworks, toNetworks);
