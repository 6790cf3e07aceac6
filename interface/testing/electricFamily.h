// Things that circuits serve: a box with a wire at the middle of its foot. What it needs is up to each instance.
#pragma once
#include "engine/families/Family.h"
#include "engine/units/volt.h"
#include "interface/DB/demand/ElectricalDemand.h"
#include "interface/testing/fanFamily.h"

namespace Vantrel::Tarsil {

// Builds small electrical families from a description and gives tests a model to place and connect
// them in. drawElectricFamily makes a family document with a box, its connectors and an instance
// parameter Load that drives the load of the connector at the foot. loadElectricFamily draws such
// a document, loads it into a project in a transaction of its own and returns its type.
// ElectricModel then places instances, sets their Load and joins them into circuits. Left as they
// are, the fields describe a lamp with one pole at 120 volts.
struct Needs {
  const char* family = "Lamp";
  DB::BuiltInCategory category = DB::BuiltInCategory::OST_LightingFixtures;
  int poles = 1;
  double volts = 120;
  DB::Electrical::ElectricalSystemType carries = DB::Electrical::ElectricalSystemType::PowerCircuit;
  // With null no load classification is created and the connector keeps the one it has.
  const char* kindOfLoad = nullptr;
  double gives = 0;  // volts, at the upper side of a transformer
};

// Draws it in a document of its own.
inline Ref<DB::Document> drawElectricFamily(eng::TarsilApplication& host, const Needs& needs) {
  using namespace DB;
  using enum BuiltInParameter;
  // This document stays open after the return; closing it is left to the caller, as electricType
  // does once the family is loaded.
  eng::ADocument& made = host.newDocument();
  const Ref<Document> document = Document::of(made);
  {
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, needs.category);
    made.edit(*eng::getOwnerFamily(made))->name = needs.family;
    const auto draws = document->get_FamilyCreate();
    const auto square = profileOf({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    const auto box = draws->NewExtrusion(true, square, draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 1);
    // Voltage comes in volts and is multiplied by kVolt for storage. The number of poles is the
    // same for both sides of a transformer.
    const auto connect = [&](const XYZ& side, double volts) {
      const auto wire = draws->NewElectricalConnector(FanFamily::faceOf(box, side), needs.carries);
      wire->get_Parameter(QYN_ELEC_NUMBER_OF_POLES)->Set(needs.poles);
      wire->get_Parameter(QYN_ELEC_VOLTAGE)->Set(volts * eng::kVolt);
      return wire;
    };
    // A transformer gets a second connector on its top face. That wire is not kept, since the
    // primary role, the classification and the Load below concern the foot only.
    if (needs.gives > 0) {
      connect({0, 0, 1}, needs.gives);
      made.edit(*eng::getOwnerFamily(made))->partType = PartType::Transformer;
    }
    const auto wire = connect({0, 0, -1}, needs.volts);
    if (needs.gives > 0) wire->AssignAsPrimary();
    if (needs.kindOfLoad) {
      const auto kind = Electrical::ElectricalLoadClassification::Create(document, needs.kindOfLoad);
      wire->get_Parameter(QYN_ELEC_LOAD_CLASSIFICATION)->Set(kind->get_Id());
    }
    const auto manager = document->get_FamilyManager();
    // The type must exist before values are set, since the manager sets them for its current type.
    manager->NewType(needs.family);
    // The last argument makes Load an instance parameter, so two things of one type can need
    // different amounts.
    const auto load = manager->AddParameter("Load", BuiltInParameterGroup::PG_ELECTRICAL,
                                            ParameterType::ElectricalApparentPower, true);
    manager->Set(load, 0.0);
    manager->AssociateElementParameterToFamilyParameter(wire->get_Parameter(QYN_ELEC_APPARENT_LOAD), load);
    EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  }
  return document;
}
inline Ref<DB::FamilySymbol> loadElectricFamily(eng::TarsilApplication& host, const Ref<DB::Document>& into,
                                                const Needs& needs) {
  const Ref<DB::Document> document = drawElectricFamily(host, needs);
  eng::Transaction t(into->native(), "Load family");
  t.start();
  // The first type is the only one, because drawElectricFamily creates just one.
  const Ref<DB::FamilySymbol> type = *document->LoadFamily(into)->get_Symbols()->begin();
  EXPECT_EQ(t.commit(), DB::TransactionStatus::Committed);
  return type;
}

struct ElectricModel : TestModel {
  // Volt-amperes use the same factor as volts, so a load of 100 is stored as 100 * kVolt.
  static constexpr double VA = eng::kVolt;
  using Instance = Ref<DB::FamilyInstance>;
  using Circuit = Ref<DB::Electrical::ElectricalSystem>;

  // A load of 0 leaves the parameter untouched, which keeps the family's own 0.0 and also lets
  // types without a Load be placed.
  Instance place(const Ref<DB::FamilySymbol>& type, const DB::XYZ& at, double load = 0) {
    const Instance made = document->get_Create()->NewFamilyInstance(at, type, level,
                                                                    DB::Structure::StructuralType::NonStructural);
    if (load != 0) made->get_Parameter(String("Load"))->Set(load * VA);
    return made;
  }
  static Ref<DB::ElementSet> setOf(const std::vector<Instance>& things) {
    const auto set = New<DB::ElementSet>();
    for (const Instance& thing : things) set->Insert(thing);
    return set;
  }
  Circuit circuitOf(const std::vector<Instance>& things) {
    return document->get_Create()->NewElectricalSystem(setOf(things),
                                                       DB::Electrical::ElectricalSystemType::PowerCircuit);
  }
};

}  // namespace Vantrel::Tarsil
