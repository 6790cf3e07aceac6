// What can be done to the connectors of equipment.
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/testing/deeds.h"
#include "interface/testing/fanFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Matches by the name of the family, not of the type, so any type of that family will do.
static Ref<FamilySymbol> equipment(Doer& d, const char* family) {
  return d.one<FamilySymbol>([=](const Ref<FamilySymbol>& s) { return s->get_Family()->get_Name() == family; });
}
static void loadCrate(Doer& d) {  // equipment without any connector
  const auto drawn = d.newFamilyOf(BuiltInCategory::OST_MechanicalEquipment);
  DB::Transaction t(drawn, "Draw");
  t.Start();
  // The name is set before the family is loaded, so that the project receives it as Crate.
  drawn->native().edit(*eng::getOwnerFamily(drawn->native()))->name = "Crate";
  const auto draws = drawn->get_FamilyCreate();
  draws->NewExtrusion(true, profileOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}}),
                      draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 2);
  t.Commit();
  drawn->LoadFamily(d.document);
  d.host.closeDocument(drawn->native());
}
static Ref<FamilySymbol> fanType(Doer& d) {
  // The first call loads both families; later ones find the fan and skip that. d.one throws
  // InvalidOperationException when nothing matches.
  try {
    return equipment(d, "Fan");
  } catch (const Exceptions::InvalidOperationException&) {  // it is not loaded yet
    const FanFamily fan(d.host, BuiltInCategory::OST_MechanicalEquipment);
    const Ref<Family> loaded = fan.document->LoadFamily(d.document);
    d.host.closeDocument(fan.document->native());
    // Crate gives the category a type without connectors, so the deed that changes the symbol can
    // take connectors away as well as swap them.
    loadCrate(d);
    return *loaded->get_Symbols()->begin();
  }
}
static Ref<FamilyInstance> ownerOfConnectors(Doer& d) {
  // An instance can lack a model, and a model its manager, so both are tested before it counts.
  return d.one<FamilyInstance>([](const Ref<FamilyInstance>& e) {
    const auto model = e->get_MEPModel();
    return model && model->get_ConnectorManager();
  });
}
// The owner is chosen first and its connectors are filtered afterwards, so two calls may give
// connectors of different instances.
static Ref<Connector> connectorOf(Doer& d, Domain domain) {
  const auto owner = ownerOfConnectors(d);
  std::vector<Ref<Connector>> all;
  for (const Ref<Connector>& c : owner->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    if (c->get_Domain() == domain) all.push_back(c);
  return all.at(std::size_t(d.pick(int(all.size()))));
}
static Ref<Connector> ductOf(Doer& d) { return connectorOf(d, Domain::DomainHvac); }

static void addConnectors(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  const auto type = fanType(d);
  // Three in a row, at x 0, 2 and 10 from the plot: gaps of 2 and 8, so there are near and distant
  // pairs to connect.
  for (const double x : {0, 2, 10})
    d.create()->NewFamilyInstance(at + XYZ(x, 5, 0), type, level, Structure::StructuralType::NonStructural);
}

static const Deed toConnectors[] = {
    {"FamilyInstance.Symbol, with other connectors",
     [](Doer& d) {
       const auto e = ownerOfConnectors(d);
       e->set_Symbol(d.oneOf(BuiltInCategory::OST_MechanicalEquipment));
     }},
    {"Connector.Width", [](Doer& d) { ductOf(d)->set_Width(d.number(0.5, 3)); }},
    {"Connector.Angle", [](Doer& d) { ductOf(d)->set_Angle(d.number(0, 1)); }},
    {"Connector.AssignedFlow", [](Doer& d) { ductOf(d)->set_AssignedFlow(d.number(0, 90)); }},
    {"Connector.ConnectTo",
     [](Doer& d) {
       // One domain is drawn for both ends, so that a duct connector is not paired with a pipe
       // connector.
       const auto domain = d.oneOf({Domain::DomainHvac, Domain::DomainPiping});
       const auto from = connectorOf(d, domain);
       from->ConnectTo(connectorOf(d, domain));
     }},
    {"Connector.DisconnectFrom",
     [](Doer& d) {
       const auto from = ductOf(d);
       // An unconnected duct connector is connected instead, so a later run of this deed has
       // something to take apart.
       if (!from->get_IsConnected()) from->ConnectTo(ductOf(d));
       else from->DisconnectFrom(*from->get_AllRefs()->begin());
     }},
};
static const Subject connectors("Connectors", addConnectors, toConnectors);
