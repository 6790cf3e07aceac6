/*
 * Reads the values that one type of a family holds for its parameters. An object keeps the
 * document and the type's id, and getType finds the engine's type again at each call, throwing if
 * it is gone. The As... methods share read, which checks the argument and then compares the kind
 * of the stored value with the kind asked for. A value of another kind is not converted.
 */
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"
#include "interface/DB/families/familyEditor.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ParameterValue;

FamilyType::FamilyType(const eng::FamilySymbol& type) : document_(&type.document()), id_(type.id()) {}
const eng::FamilySymbol& FamilyType::getType() const {
  const auto* type = document_ ? document_.ptr()->find<eng::FamilySymbol>(id_) : nullptr;
  if (type) return *type;
  throw InvalidOperationException("The family type does not exist in current document.", FunctionId::ofMember());
}
std::int64_t FamilyType::orderByAge() const { return id_.get_IntegerValue(); }

String FamilyType::get_Name() const {
  return call([&] { return String(getType().name); });
}

// Its value, if it is of that kind.
template<class T> static std::optional<T> read(const FamilyType* type, const Ref<FamilyParameter>& parameter) {
  // The order decides which error is seen: a null parameter first, then one with the default id,
  // and only then a type that no longer exists.
  if (!parameter) throw ArgumentNullException("familyParameter", "Value cannot be null.", FunctionId::ofMember());
  if (parameter->get_Id() == ElementId())
    throw ArgumentException("It is an invalid family parameter.", "familyParameter", FunctionId::ofMember());
  const ParameterValue value = type->getType().getValue(parameter->get_Id());
  // An integer parameter read as double gives nullopt here, so AsDouble does not turn a 3 into
  // 3.0.
  const T* own = std::get_if<T>(&value);
  return own ? std::optional(*own) : std::nullopt;
}
std::optional<double> FamilyType::AsDouble(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<double>(this, familyParameter); });
}
std::optional<int> FamilyType::AsInteger(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<int>(this, familyParameter); });
}
String FamilyType::AsString(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    const auto text = read<std::string>(this, familyParameter);
    return text ? String(*text) : String();
  });
}
ElementId FamilyType::AsElementId(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<ElementId>(this, familyParameter).value_or(ElementId()); });
}
String FamilyType::AsValueString(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    const std::optional<double> number = read<double>(this, familyParameter);
    const eng::ADocument& document = getType().document();
    const auto unit = eng::unitTypeOf(getParamDef(document, familyParameter->get_Id())->type);
    // Only doubles of a kind that has a unit are written out, in the units of the document. Whole
    // numbers, texts and ids give a null string.
    return number && unit ? String(formatValue(*unit, getAUnits(document), *number)) : String();
  });
}
bool FamilyType::HasValue(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    // Called for its checks of the argument alone; the result is dropped, so the int has no
    // bearing on the answer. What counts is the next line, where the first alternative of the
    // variant means that there is no value.
    read<int>(this, familyParameter);
    return getType().getValue(familyParameter->get_Id()).index() != 0;
  });
}

}  // namespace Vantrel::Tarsil::DB
