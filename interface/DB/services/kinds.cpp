// Which public classes stand for what belongs to the services of the building.
#include "engine/connectors/ConnectorElem.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Call.h"
#include "interface/DB/circuits/Equipment.h"
#include "interface/DB/connectors/DuctConnector.h"
#include "interface/DB/connectors/ElectricalConnector.h"
#include "interface/DB/connectors/PipeConnector.h"
#include "interface/DB/networks/Equipment.h"

namespace Vantrel::Tarsil {

// Returns the function that makes the wrapper, not the wrapper itself. The cast is not checked, so
// the element must be a ConnectorElem. Domains without a class of their own get the common base
// class.
Creator ConnectorElement_ConnectorElem_CustomCreator(const AObject& element) {
  switch (static_cast<const eng::ConnectorElem&>(element).getDomain()) {
    case DB::Domain::DomainHvac:
      return makeWrapper<DB::Mechanical::DuctConnector>;
    case DB::Domain::DomainElectrical:
      return makeWrapper<DB::Electrical::ElectricalConnector>;
    case DB::Domain::DomainPiping:
      return makeWrapper<DB::Plumbing::PipeConnector>;
    default:
      return makeWrapper<DB::ConnectorElement>;
  }
}

namespace DB {

// Returns the base type whatever Model is, so that the functions for all models fit the one
// pointer type in the table.
template<class Model> static Ref<MEPModel> makeModel(const Ref<FamilyInstance>& owner) { return New<Model>(owner); }
Ref<MEPModel> FamilyInstance::get_MEPModel() const {
  return call([&] {
    using enum BuiltInCategory;
    struct Row {
      BuiltInCategory category;
      Ref<MEPModel> (*make)(const Ref<FamilyInstance>&);
    };
    // The category alone decides. Fittings of ducts and of pipes share one class, so they have two
    // rows with the same function.
    static constexpr Row rows[]{{OST_ElectricalEquipment, makeModel<Electrical::ElectricalEquipment>},
                                {OST_MechanicalEquipment, makeModel<Mechanical::MechanicalEquipment>},
                                {OST_LightingDevices, makeModel<Electrical::LightingDevice>},
                                {OST_LightingFixtures, makeModel<Electrical::LightingFixture>},
                                {OST_DuctFitting, makeModel<Mechanical::MechanicalFitting>},
                                {OST_PipeFitting, makeModel<Mechanical::MechanicalFitting>}};
    // The model holds on to its owner by reference, so it needs a wrapper and not the bare this.
    const auto own = wrap<FamilyInstance>(&engine(this));
    for (const Row& row : rows)
      if (engine(this).getCategoryId() == row.category) return row.make(own);
    // Other categories get the plain model, not null.
    return New<MEPModel>(own);
  });
}

}  // namespace DB
}  // namespace Vantrel::Tarsil
