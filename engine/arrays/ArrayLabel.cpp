/*
 * Lets a family parameter drive the member count of an array: set() puts the one label on the
 * array and seeds the types, and regenerate() later brings the array to the current value.
 */
#include "engine/arrays/ArrayLabel.h"
#include "engine/arrays/BaseArray.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

const ArrayLabel* ArrayLabel::find(const BaseArray& array) {
  const std::vector<const ArrayLabel*> all = array.document().users<&ArrayLabel::arrayId>(array.id());
  return all.empty() ? nullptr : all[0];
}

void ArrayLabel::set(const BaseArray& array, ElementId parameterId) {
  ADocument& document = array.document();
  if (const ArrayLabel* before = find(array)) document.remove({before->id()});
  if (parameterId == ElementId()) return;
  const Family& family = *getOwnerFamily(document);
  for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(family.id())) {
    const ParameterValue value = type->getValue(parameterId);
    // With 5 members, a type whose value is 0 or empty gets 5, and one that says 8 keeps it. A
    // value that comes from a formula is left alone.
    if ((value.index() == 0 || value == ParameterValue(0)) && !family.isDeterminedByFormula(parameterId))
      type->setValue(parameterId, array.getNumMembers());
  }
  const auto made = document.add<ArrayLabel>();
  made->arrayId = array.id();
  made->parameterId = parameterId;
  made->settingsId = document.only<FamilyDocumentSettings>()->id();
}

void ArrayLabel::regenerate(ADocument& document) const {
  const ParameterValue value = getCurrentValue(document, parameterId);
  const int* count = std::get_if<int>(&value);
  const BaseArray& array = document.at<BaseArray>(arrayId);
  // Equal counts end here, so an array that already fits is not changed again; nor is it when the
  // value is no integer.
  if (!count || *count == array.getNumMembers() || !document.isModifiable()) return;
  if (!array.canHaveNumMembers(*count)) throw InvalidOperationException("The array cannot have that many members.");
  array.changeNumMembers(document, *count, true);
}

}  // namespace Vantrel::Engine
