/*
 * Gives load combinations their names, kinds, components and usages. Values are read from the
 * engine element, and type and state each come both as an index and as a text made from that
 * index. Only the name can be changed here, and that goes through its built-in parameter, not
 * through the field that the getter reads.
 */
#include "interface/DB/loads/LoadCase.h"
#include "engine/loads/orders.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::Structure {

using Combination = eng::LoadCombinationElem;

String LoadCombination::get_Name() const { return get<&Combination::name>(this); }
void LoadCombination::set_Name(const String& name) { set<BuiltInParameter::LOAD_COMBINATION_NAME>(this, ARG(name)); }
int LoadCombination::get_CombinationTypeIndex() const { return get<&Combination::type>(this); }
int LoadCombination::get_CombinationStateIndex() const { return get<&Combination::state>(this); }

// Index 1 of "Combination" and "Envelope" gives "Envelope"; an index other than 0 and 1 gives an
// empty text instead of reading past the array.
static String textAt(const char* const (&texts)[2], int index) { return index == 0 || index == 1 ? texts[index] : ""; }
String LoadCombination::get_CombinationType() const {
  return textAt({"Combination", "Envelope"}, get_CombinationTypeIndex());
}
String LoadCombination::get_CombinationState() const {
  return textAt({"Serviceability", "Ultimate"}, get_CombinationStateIndex());
}

int LoadCombination::get_NumberOfComponents() const {
  return call([&] { return engine(this).components.size(); });
}
double LoadCombination::get_Factor(int index) const {
  return call([&] { return engine(this).getComponent(index).factor; });
}
String LoadCombination::get_CombinationCaseName(int index) const {
  return call([&] { return String(engine(this).getComponentName(index)); });
}
String LoadCombination::get_CombinationNatureName(int index) const {
  return call([&] { return String(engine(this).getComponentNatureName(index)); });
}
int LoadCombination::get_NumberOfUsages() const {
  return call([&] { return engine(this).usages.size(); });
}
String LoadCombination::get_UsageName(int index) const {
  return call([&] { return String(engine(this).getUsageName(index)); });
}

}  // namespace Vantrel::Tarsil::DB::Structure
