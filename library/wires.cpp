/*
 * Puts electrical connectors on faces of a family's forms and gives them their values. The public
 * functions get their connectors from wire; power then writes fixed values into one, while serve
 * and transform tie connectors to family parameters and fill these type by type. For that the
 * parameters are added first, then nextType makes or renames a type, and only then are its values
 * set. Draft decides between the metric and the imperial lists.
 */
#include "library/wires.h"

namespace library {

using enum BuiltInParameter;
using Electrical::ElectricalSystemType;

// A volt and a volt-ampere both contain square meters, and a square meter has about 10.764 square
// feet: 120 volts are stored as about 1291.67.
constexpr double kUnit = 1 / (0.3048 * 0.3048);  // of volts and volt-amperes: feet stand for meters

static Ref<Element> wire(Draft& d, const Ref<Element>& form, const XYZ& out, ElectricalSystemType carries,
                         const char* kindOfLoad) {
  const auto made = d.create()->NewElectricalConnector(d.face(form, out), carries);
  // Null leaves the connector with the classification it was made with.
  if (kindOfLoad) {
    const auto kind = Electrical::ElectricalLoadClassification::Create(d.document(), kindOfLoad);
    made->get_Parameter(QYN_ELEC_LOAD_CLASSIFICATION)->Set(kind->get_Id());
  }
  return made;
}

void power(Draft& d, const Ref<Element>& form, const XYZ& out, const char* kindOfLoad, double load, int poles) {
  const Ref<Element> made = wire(d, form, out, ElectricalSystemType::PowerCircuit, kindOfLoad);
  // With 1, 2 and 3 poles this gives 230, 230 and 400 volts in metric families, and 120, 208 and
  // 208 in the others.
  const double voltage = d.isMetric() ? (poles == 3 ? 400 : 230) : poles == 1 ? 120 : 208;
  made->get_Parameter(QYN_ELEC_APPARENT_LOAD)->Set(load * kUnit);
  made->get_Parameter(QYN_ELEC_VOLTAGE)->Set(voltage * kUnit);
  made->get_Parameter(QYN_ELEC_NUMBER_OF_POLES)->Set(poles);
}

// Gives the family a type with that name; it begins with one.
static void nextType(Draft& d, const char* name, bool isFirst) {
  // The calls of Set that follow name no type, so they rely on this one being the current type.
  if (isFirst) d.document()->get_FamilyManager()->RenameCurrentType(name);
  else d.document()->get_FamilyManager()->NewType(name);
}

void transform(Draft& d, const Ref<Element>& form, const XYZ& in, const XYZ& out, const Ratios& ratios) {
  const Ref<FamilyManager> manager = d.document()->get_FamilyManager();
  const auto add = [&](const char* name, ParameterType type) {
    return manager->AddParameter(name, BuiltInParameterGroup::PG_ELECTRICAL, type, false);
  };
  const auto fed = add("Primary voltage", ParameterType::ElectricalPotential),
             given = add("Secondary voltage", ParameterType::ElectricalPotential),
             poles = add("Poles", ParameterType::Integer);
  // Each side has a voltage of its own, but both share the parameter for the poles, so their
  // numbers cannot differ within a type.
  for (const auto& [side, voltage] : {std::pair(in, fed), {out, given}}) {  // the first one is the primary one
    const Ref<Element> made = wire(d, form, side, ElectricalSystemType::PowerCircuit, nullptr);
    d.drive(made, QYN_ELEC_VOLTAGE, voltage);
    d.drive(made, QYN_ELEC_NUMBER_OF_POLES, poles);
  }
  const std::vector<Ratio>& all = d.isMetric() ? ratios.metric : ratios.imperial;
  for (const Ratio& ratio : all) {
    // The first entry is known by its address, so the loop must go by reference: a copy would not
    // match. With an empty list the loop does not run, and the family keeps its one type as it
    // was.
    nextType(d, ratio.name, &ratio == &all[0]);
    manager->Set(fed, ratio.in * kUnit);
    manager->Set(given, ratio.out * kUnit);
    manager->Set(poles, ratio.poles);
  }
}

static void giveLight(Draft& d, const Need& need) {
  // Finds the type by its name, so nextType must have given the name before. Lumens contain no
  // length and are set without kUnit.
  for (const Ref<Element>& type : New<FilteredElementCollector>(d.document())->OfClass<FamilySymbol>())
    if (type->get_Name() == String(need.name)) type->get_Parameter(FBX_LIGHT_LIMUNOUS_FLUX)->Set(need.light);
}
void serve(Draft& d, const Ref<Element>& form, const XYZ& out, ElectricalSystemType carries, const char* kindOfLoad,
           const Needs& needs) {
  const Ref<Element> made = wire(d, form, out, carries, kindOfLoad);
  const Ref<FamilyManager> manager = d.document()->get_FamilyManager();
  const auto add = [&](const char* name, ParameterType type, BuiltInParameter property) -> Draft::Parameter {
    // Other circuits than power get no parameters. The null that is returned for them also tells
    // the loop below to set no values.
    if (carries != ElectricalSystemType::PowerCircuit) return nullptr;
    const auto parameter = manager->AddParameter(name, BuiltInParameterGroup::PG_ELECTRICAL, type, false);
    d.drive(made, property, parameter);
    return parameter;
  };
  const auto load = add("Load", ParameterType::ElectricalApparentPower, QYN_ELEC_APPARENT_LOAD),
             voltage = add("Voltage", ParameterType::ElectricalPotential, QYN_ELEC_VOLTAGE),
             poles = add("Poles", ParameterType::Integer, QYN_ELEC_NUMBER_OF_POLES);
  const std::vector<Need>& all = d.isMetric() ? needs.metric : needs.imperial;
  for (const Need& need : all) {
    nextType(d, need.name, &need == &all[0]);
    if (need.light > 0) giveLight(d, need);
    // By now the type and its light are made, which circuits without power need as well.
    if (!load) continue;
    manager->Set(load, need.load * kUnit);
    manager->Set(voltage, need.voltage * kUnit);
    manager->Set(poles, need.poles);
  }
}

}  // namespace library
