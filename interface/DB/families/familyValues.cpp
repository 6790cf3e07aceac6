// What the parameters of a family are: reporting, locked, values and formulas.
#include "engine/families/formulaText.h"
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/families/familyEditor.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ParameterValue;

// --- reporting, and locked

static ParameterType typeOf(const eng::ADocument& document, const Ref<FamilyParameter>& parameter) {
  // Callers run requireOwn first, since the definition found by the parameter's id is dereferenced
  // here without a null test.
  return getParamDef(document, parameter->get_Id())->type;
}
// Shared by both public methods. Ownership is checked first, and a request for the state the
// parameter already has then returns before the other rules are read. So MakeNonReporting on a
// type parameter that does not report does nothing, where MakeReporting on the same parameter
// throws.
static void makeReporting(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, bool is) {
  requireOwn(manager, parameter, "familyParameter");
  const auto refuse = [](const char* message) { throw InvalidOperationException(message, FunctionId::ofMember()); };
  if (parameter->get_IsReporting() == is) return;
  if (!parameter->get_IsInstance()) refuse("A type family parameter cannot be changed to reporting parameter.");
  const eng::ADocument& document = manager->native();
  const ParameterType type = typeOf(document, parameter);
  // This rule and the next bind when reporting is turned on; turning it off does not ask for the
  // type or for a formula.
  if (is && type != ParameterType::Length && type != ParameterType::Angle)
    refuse("This parameter can not be changed to a reporting parameter");
  // A formula and a measurement would both claim to give the value, so the formula has to be
  // removed first.
  if (is && parameter->get_IsDeterminedByFormula())
    refuse("A parameter whose value follows from a formula cannot report another one.");
  change(manager->native(), kNotRenewed,
         [&] { manager->native().edit(familyOf(document))->setReporting(parameter->get_Id(), is); });
}
void FamilyManager::MakeReporting(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeReporting(this, familyParameter, true); });
}
void FamilyManager::MakeNonReporting(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeReporting(this, familyParameter, false); });
}

// Answers false where the family does not allow direct manipulation, whereas IsParameterLocked and
// SetParameterLocked throw in that case through requireManipulation.
bool FamilyManager::IsParameterLockable(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    const ParameterType type = typeOf(native(), familyParameter);
    return familyOf(native()).allowsDirectManipulation() &&
           (type == ParameterType::Length || type == ParameterType::Angle);
  });
}
static void requireManipulation(const FamilyManager* manager, const Ref<FamilyParameter>& parameter) {
  requireOwn(manager, parameter, "familyParameter");
  if (!familyOf(manager->native()).allowsDirectManipulation())
    throw InvalidOperationException("Document doens't support direct manipulation of famimly parameters",
                                    FunctionId::ofMember());
}
bool FamilyManager::IsParameterLocked(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    requireManipulation(this, familyParameter);
    return familyOf(native()).isLocked(familyParameter->get_Id());
  });
}
void FamilyManager::SetParameterLocked(const Ref<FamilyParameter>& familyParameter, bool locked) {
  call([&] {
    requireManipulation(this, familyParameter);
    // Manipulation is known to be allowed by now, so a false answer here means that the type is
    // neither Length nor Angle, and the exception can blame the argument.
    if (!IsParameterLockable(familyParameter)) throw ArgumentException("Not lockable", "familyParameter");
    change(native(), "Document regeneration failed",
           [&] { native().edit(familyOf(native()))->setLocked(familyParameter->get_Id(), locked); });
  });
}

// --- values

// Refuses, in the order in which it is said, what cannot be set at all; then writes the value, with all that follows.
template<class T> static void write(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, const T& value,
                                    std::initializer_list<DB::StorageType> kinds, const char* otherKind) {
  requireOwn(manager, parameter, "familyParameter");
  eng::ADocument& document = manager->native();
  const DB::StorageType storage = parameter->get_StorageType();
  // The storage type is tested before formula and reporting, so a number given to a text parameter
  // that has a formula is refused with ArgumentException and not with InvalidOperationException.
  if (std::find(kinds.begin(), kinds.end(), storage) == kinds.end())
    throw ArgumentException(otherKind, "familyParameter", FunctionId::ofMember());
  if (parameter->get_IsDeterminedByFormula())
    throw InvalidOperationException("Cannot set the value of a parameter determined by a formula.",
                                    FunctionId::ofMember());
  if (parameter->get_IsReporting())
    throw InvalidOperationException("Cannot set the value of a reporting parameter.", FunctionId::ofMember());
  // Text and element ids are stored as they come. Numbers are replaced below, because the stored
  // kind has to follow the parameter's storage and not the overload that was called.
  ParameterValue own = value;
  if constexpr (std::is_same_v<T, ElementId>) {
    // Two different refusals: an id that finds no element is an invalid argument, while an element
    // that exists but that this parameter may not name is out of range.
    const eng::Element* named = document.find(value);
    if (!named) throw ArgumentException("Invalid element id.", "value", FunctionId::ofMember());
    if (!eng::canName(document, parameter->get_Id(), *named))
      throw ArgumentOutOfRangeException("familyParameter", "", FunctionId::ofMember());
  }
  if constexpr (std::is_arithmetic_v<T>) {
    const bool isYesNo = getParamDef(document, parameter->get_Id())->type == ParameterType::YesNo;
    // Runs before the conversion to int, which is undefined for a double that does not fit. The
    // bound is symmetric, so -2147483648 is refused along with 2147483648. A yes/no parameter
    // takes exactly 0 or 1; without that test 0.5 would be cut to 0 and stored.
    if (!std::isfinite(double(value)) || (storage == DB::StorageType::Integer && std::abs(double(value)) > INT_MAX) ||
        (isYesNo && value != T(0) && value != T(1)))
      throw ArgumentOutOfRangeException("familyParameter", "", FunctionId::ofMember());
    // Set(p, 3) on a Double parameter stores 3.0, and Set(p, 2.9) on an Integer parameter stores
    // 2, as the conversion cuts towards zero.
    if (storage == DB::StorageType::Double) own = double(value);
    else own = int(value);
  }
  // The value belongs to the family's current type, also when the parameter is an instance one, so
  // a family without a current type has nowhere to keep it.
  const eng::FamilySymbol* type = currentTypeOf(document);
  if (!type) throw InvalidOperationException("There is no current type.", FunctionId::ofMember());
  change(document, "Parameter set failed.", [&]() -> eng::Err {
    // An InvalidOperationException from setValue is turned into an error code, the form in which
    // change takes a failure; other exceptions pass through.
    try {
      type->setValue(parameter->get_Id(), own);
      return eng::Err::None;
    } catch (const InvalidOperationException&) { return eng::Err::Failed; }
  });
}
// Either storage is accepted by both numeric overloads and by SetValueString; write then converts
// the number to the one the parameter has.
static constexpr std::initializer_list<DB::StorageType> kNumbers{DB::StorageType::Double, DB::StorageType::Integer};
static const char* const kNoNumber = "The storage type of family parameter is not a double type or integer type.";

void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, double value) {
  call([&] { write(this, familyParameter, value, kNumbers, kNoNumber); });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, int value) {
  call([&] { write(this, familyParameter, value, kNumbers, kNoNumber); });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, const String& value) {
  call([&] {
    // Tested ahead of the value so that when both arguments are null the exception names the
    // parameter.
    if (!familyParameter) throw ArgumentNullException("familyParameter");
    if (value.IsNull()) throw ArgumentNullException("value");
    write(this, familyParameter, static_cast<const std::string&>(value), {DB::StorageType::String},
          "The storage type of family parameter is not a string type.");
  });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, ElementId value) {
  call([&] {
    write(this, familyParameter, value, {DB::StorageType::ElementId},
          "The storage type of family parameter is not an Vantrel::Tarsil::DB::ElementId^ type.");
  });
}
// Reads the text in the units of the document and hands the number to write. Formula and reporting
// are tested here as well, before the text is parsed, so a parameter that cannot be set is
// reported as such even if the text is unreadable too.
void FamilyManager::SetValueString(const Ref<FamilyParameter>& familyParameter, const String& value) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    if (value.IsNull()) throw ArgumentNullException("value");
    if (familyParameter->get_IsDeterminedByFormula())
      throw InvalidOperationException("Cannot set the value of a parameter determined by a formula.");
    if (familyParameter->get_IsReporting())
      throw InvalidOperationException("Cannot set the value of a reporting parameter.");
    // Empty for a parameter type that has no unit; there is then no way to read the text as a
    // value.
    const auto unit = eng::unitTypeOf(getParamDef(native(), familyParameter->get_Id())->type);
    if (!unit) throw InvalidOperationException("Cannot set the parameter which is not value type.");
    const auto number = parseValue(*unit, getAUnits(native()), static_cast<const std::string&>(value));
    if (!number) throw ArgumentException("It is an illegal string.", "value");
    // The checks of write still apply to the parsed number: range, storage type and the need for a
    // current type.
    write(this, familyParameter, *number, kNumbers, kNoNumber);
  });
}

// Parses the formula into steps and stores them under the parameter's id. A null formula leaves
// the steps empty, which removes the formula the parameter had. At least one family type must
// exist, for removing as well as for setting.
void FamilyManager::SetFormula(const Ref<FamilyParameter>& familyParameter, const String& formula) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    if (!familyParameter->get_CanAssignFormula())
      throw ArgumentException("This parameter cannot be assigned a formula.", "familyParameter");
    if (typesOf(native()).empty()) throw InvalidOperationException("There is no valid family type.");
    const ElementId id = familyParameter->get_Id();
    eng::Formula steps;
    if (!formula.IsNull()) {
      const std::string& text = formula;
      std::vector<eng::KnownParameter> known;
      for (const ElementId other : familyOf(native()).getParamIds()) {
        const auto* own = native().find<eng::ParamElem>(other);
        // A cheap filter before the definition is fetched. It looks for the name anywhere in the
        // text, so for "Width * 2" a parameter W is kept too; that costs one needless entry, while
        // a name that does not occur cannot be meant. Parameters without a ParamElem are kept, as
        // there is no name to test here.
        if (own && text.find(own->name) == std::string::npos) continue;  // there may be thousands
        // Parameters that hold element ids have no value to reckon with, so the parser is not told
        // of them.
        if (const eng::ParamDef d = *getParamDef(native(), other); eng::storageOf(d.type) != DB::StorageType::ElementId)
          known.push_back({other, d.caption, d.type});
      }
      steps = eng::parseFormula(text, getParamDef(native(), id)->type, known, getAUnits(native()));
    }
    // Steps are parsed before the change begins, so a formula that the parser throws on leaves the
    // family untouched.
    change(native(), "Formula setting failed.", [&] {
      eng::Family::Formulas& formulas = native().edit(familyOf(native()))->formulas;
      if (steps.empty()) formulas.erase(id);
      else formulas[id] = steps;
      // Asked after the edit, because the answer depends on the formula just stored. If instance
      // parameters would now drive a type parameter, change is told that it failed.
      return familyOf(native()).areTypeParamsDrivenByInstance() ? eng::Err::Failed : eng::Err::None;
    });
  });
}

}  // namespace Vantrel::Tarsil::DB
