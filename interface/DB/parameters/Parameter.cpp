/*
 * Reads and writes one parameter of an element, known by the element's id and the parameter's id
 * in a weakly held document. Parameter::of makes one only if the element has that parameter, and
 * the Element::get_Parameter overloads turn a name, a definition or a GUID into the id it needs.
 * The As methods look the element up again on each call, except on the quick path of AsDouble. The
 * Set overloads and SetValueString meet in write, which converts and checks the value before it
 * changes the model.
 */
#include "interface/DB/parameters/Parameter.h"
#include <cmath>
#include "engine/document/departures.h"
#include "engine/document/names.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/parameters/fieldOf.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/units/values.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/parameters/Definition.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Tarsil::DB {

using eng::almostEqual, eng::getCarriedParam, eng::getParameterValue, eng::ParameterValue;

// The pointer to the number is good only while eng::departures keeps the value noted here. A 0 in
// m_numberAt means that there is no such pointer, so the quick path in AsDouble counts on
// departures not being 0.
Parameter::Parameter(eng::ADocument& document, ElementId elementId, ElementId paramId, const double* number)
    : m_wpDocument(&document),
      m_elementId(elementId),
      m_paramId(paramId),
      m_number(number),
      m_numberAt(number ? eng::departures : 0) {}
// Null when the element has neither a field for the parameter nor the parameter in another form.
// Only a field stored as a Double gives the new object a direct pointer to its number.
Ref<Parameter> Parameter::of(const eng::Element& element, ElementId paramId) {
  const eng::Field* f = getFieldOf(element, paramId);
  if (!f && !hasParameter(element, paramId)) return nullptr;
  const bool isNumber = f && f->storage == StorageType::Double;
  return New<Parameter>(element.document(), element.id(), paramId,
                        isNumber ? static_cast<const double*>(f->of(element)) : nullptr);
}
void Parameter::Dispose() {
  m_wpDocument.Dispose();
  // Without this, AsDouble could still take its quick path, which never looks at the document
  // pointer.
  m_numberAt = 0;
  m_paramId = nullptr;
}
// Finds the element by its id each time, so a parameter works again once the deletion of its
// element is rolled back. While the element is gone, validateNativeInstance throws.
const eng::Element& Parameter::native() const {
  const eng::Element* element = m_wpDocument.getValidPtr().find(m_elementId);
  validateNativeInstance(element);
  return *element;
}

// --- what it is

Ref<DB::Element> Parameter::get_Element() const {
  return call([&]() -> Ref<DB::Element> {
    // Uses ptr() and find() without validation: a document or element that is gone gives null
    // here, where the readers of values throw.
    const eng::ADocument* document = m_wpDocument.ptr();
    return document ? wrap<DB::Element>(document->find(m_elementId)) : nullptr;
  });
}
Ref<DB::Definition> Parameter::get_Definition() const {
  return call([&]() -> Ref<DB::Definition> {
    eng::ADocument& document = m_wpDocument.getValidPtr();
    return getParamDef(document, m_paramId) ? New<InternalDefinition>(document, m_paramId) : nullptr;
  });
}
StorageType Parameter::get_StorageType() const {
  return call([&] {
    // With an element, what it carries decides. Without one, the storage follows from the type in
    // the definition, and is None if there is no definition either.
    if (m_elementId != ElementId()) return getCarriedParam(native(), m_paramId).storage;
    const auto definition = getParamDef(m_wpDocument.getValidPtr(), m_paramId);
    return definition ? eng::storageOf(definition->type) : DB::StorageType::None;
  });
}
bool Parameter::get_IsReadOnly() const {
  return call([&] { return getCarriedParam(native(), m_paramId).readOnly; });
}
bool Parameter::get_HasValue() const {
  // Index 0 is the empty alternative of the variant, so a stored 0 or an empty text still counts
  // as a value.
  return call([&] { return getParameterValue(native(), m_paramId).index() != 0; });
}
static const eng::ParamElemExternal* sharedParameter(const eng::ADocument& document, ElementId id) {
  return document.find<eng::ParamElemExternal>(id);
}
bool Parameter::get_IsShared() const {
  return call([&] { return sharedParameter(m_wpDocument.getValidPtr(), m_paramId) != nullptr; });
}
Guid Parameter::get_GUID() const {
  return call([&] {
    const eng::ParamElemExternal* shared = sharedParameter(m_wpDocument.getValidPtr(), m_paramId);
    if (!shared) throw Exceptions::InvalidOperationException("Parameter is not a shared parameter.");
    return shared->guid;
  });
}

DisplayUnitType Parameter::get_DisplayUnitType() const {
  return call([&] {
    const eng::ADocument& document = m_wpDocument.getValidPtr();
    const auto unitType = unitTypeOf(document, m_paramId);
    if (!unitType) throw Exceptions::InvalidOperationException("");
    return getAUnits(document).getFormatOptions(*unitType).displayUnits;
  });
}

// --- reading

// Most are fields: their values need not be wrapped up on the way. Programs read them by the million: what that takes
// stands in one piece, which saves a third of the time.
template<class T> static T valueOr(const eng::Element& e, ElementId id, T otherwise) {
  if constexpr (!std::is_same_v<T, int>)  // which a choice or a yes is, too
    if (const eng::Field* f = getFieldOf(e, id))
      return f->storage == eng::storageOf<T>() ? *static_cast<const T*>(f->of(e)) : otherwise;
  const ParameterValue value = getParameterValue(e, id);
  // Asks for exactly this kind and converts nothing: AsInteger on a length or a text gives 0,
  // although Set would turn an int into a double.
  const T* own = std::get_if<T>(&value);
  return own ? *own : otherwise;
}
[[gnu::flatten]] int Parameter::AsInteger() const {
  return call([&] { return valueOr(native(), m_paramId, 0); });
}
[[gnu::flatten]] double Parameter::AsDouble() const {
  // The kept pointer is followed only if departures has not moved since construction and the
  // caller is not on a foreign thread. Everything else takes the checked way through native().
  if (m_numberAt == eng::departures && !eng::IApplication::isForeignThread()) return *m_number;  // nothing can fail
  return call([&] { return valueOr(native(), m_paramId, 0.0); });
}
[[gnu::flatten]] ElementId Parameter::AsElementId() const {
  return call([&] { return valueOr(native(), m_paramId, ElementId()); });
}
String Parameter::AsString() const {
  return call([&] {
    const ParameterValue value = getParameterValue(native(), m_paramId);
    const auto* text = std::get_if<std::string>(&value);
    // A null String says that the value is no text; an empty text comes back as an empty String
    // that is not null.
    return text ? String(*text) : String();
  });
}
String Parameter::AsValueString() const {
  return call([&] {
    const auto text = getValueString(native(), m_paramId);
    return text ? String(*text) : String();
  });
}

// --- writing

// No element can be demolished before it was created.
static bool isPhaseOrderCorrect(const eng::Element& e, ElementId parameter, ElementId phase) {
  // Only the two phase parameters are checked; the phase that is not being set is read from the
  // element. With creation and demolition both in the first phase, moving creation to the second
  // is refused, since demolition would then come first. An element may lack a demolition phase but
  // not a creation phase.
  const bool creates = parameter == BuiltInParameter::PHASE_CREATED;
  if (!creates && !(parameter == BuiltInParameter::PHASE_DEMOLISHED)) return true;
  if (creates && phase == ElementId()) return false;
  const ElementId created = creates ? phase : e.phaseCreated, demolished = creates ? e.phaseDemolished : phase;
  return demolished == ElementId() || eng::AllProjectPhases::isOrderCorrect(e.document(), created, demolished);
}

// The value in the parameter's own kind; empty when it has none there.
template<class T> static ParameterValue fitting(StorageType storage, const T& value) {
  // Relies on the alternatives of ParameterValue standing in the order of the StorageType members.
  // Changing one order without the other would let values into parameters of the wrong kind.
  if (storage == StorageType(ParameterValue(value).index())) return value;
  if constexpr (std::is_same_v<T, int>) {
    if (storage == StorageType::Double) return double(value);
  } else if constexpr (std::is_same_v<T, double>) {
    // The cast cuts towards zero, so 2.9 becomes 2 and -2.9 becomes -2. The bounds lie one beyond
    // the range of int because a fraction is dropped: 2147483647.5 still fits. NaN fails both
    // comparisons and gives the empty value, as 3e9 does.
    if (storage == StorageType::Integer && value > -2147483649.0 && value < 2147483648.0) return int(value);
  }
  return {};
}

// The order of the checks shows to callers: a read-only parameter throws before the value is
// looked at, a null id throws next, and a value of an unsuitable kind gives false.
template<class T> bool Parameter::write(const T& value) {
  const eng::Element& e = native();
  const auto [storage, readOnly] = getCarriedParam(e, m_paramId);
  if (readOnly) throw Exceptions::InvalidOperationException("");
  if constexpr (std::is_same_v<T, ElementId>)
    if (value.IsNull()) throw Exceptions::ArgumentNullException("value");
  ParameterValue own = fitting(storage, value);
  if (own.index() == 0) return false;
  // Stands before anything that needs a transaction, so setting the present value succeeds even
  // outside one and writes nothing.
  if (almostEqual(getParameterValue(e, m_paramId), own)) return true;
  if (eng::getOwnerFamily(e.document()) && eng::Association::find(e, m_paramId)) return false;  // the family says it
  if constexpr (std::is_same_v<T, ElementId>)
    if (!isPhaseOrderCorrect(e, m_paramId, value)) return false;
  // Trimmed only after the comparison above, so a text that differs just by outer blanks goes on
  // to setParameterValue.
  if (auto* text = std::get_if<std::string>(&own)) *text = eng::trimmed(*text);
  eng::ADocument& document = e.document();
  try {
    // True only for Outcome::Done. An ArgumentException from the change becomes false, while other
    // kinds, such as the one for a missing transaction, reach the caller.
    return attempt(
               document, [&] { return setParameterValue(e, m_paramId, own); },
               !document.suspension.afterParameterSet) == Outcome::Done;
  } catch (const Exceptions::ArgumentException&) { return false; }  // the element cannot live with it
}
bool Parameter::Set(int value) {
  return call([&] { return write(value); });
}
bool Parameter::Set(double value) {
  return call([&] { return write(value); });
}
bool Parameter::Set(const String& value) {
  // The type is named because fitting needs a std::string, which the variant can hold; deduction
  // would pick String.
  return call([&] { return write<std::string>(value); });
}
bool Parameter::Set(ElementId value) {
  return call([&] { return write(value); });
}

bool Parameter::SetValueString(const String& valueString) {
  return call([&] {
    const auto unitType = unitTypeOf(native().document(), m_paramId);
    // A parameter without a unit type, such as a text, cannot be typed in this way and gives
    // false.
    if (!unitType) return false;
    const std::string& text = valueString;
    const auto number = parseValue(*unitType, getAUnits(native().document()), text);
    // The first half asks whether the text could be parsed, not whether the number is other than
    // zero; a typed 0 is written like any number.
    return number && write(*number);
  });
}

// --- the parameters of an element

[[gnu::flatten]] Ref<DB::Parameter> Element::get_Parameter(BuiltInParameter parameterId) const {
  return call([&] { return DB::Parameter::of(engine(this), parameterId); });
}
Ref<DB::Parameter> Element::get_Parameter(const String& paramName) const {
  return call([&]() -> Ref<DB::Parameter> {
    const std::string& name = paramName;
    if (paramName.IsNull()) return nullptr;
    // Compares captions exactly, case included, and takes the first match in the order of
    // publicListParams.
    for (ElementId id : publicListParams(engine(this)))
      if (getParamDef(documentOf(this), id)->caption == name) return DB::Parameter::of(engine(this), id);
    return nullptr;
  });
}
Ref<DB::Parameter> Element::get_Parameter(const Ref<Definition>& definition) const {
  return call([&]() -> Ref<DB::Parameter> {
    // A definition may come from another document, so its id is first translated into the one used
    // here. An external definition is looked up by its GUID.
    if (const auto internal = as<InternalDefinition>(definition))
      return DB::Parameter::of(engine(this), internal->paramIdIn(documentOf(this)));
    const auto external = as<ExternalDefinition>(definition);
    return external ? get_Parameter(external->get_GUID()) : nullptr;
  });
}
Ref<DB::Parameter> Element::get_Parameter(const Guid& guid) const {
  return call([&]() -> Ref<DB::Parameter> {
    // The document must hold the shared parameter before an element can have it; either one
    // missing gives null.
    const auto* shared = eng::ParamElemExternal::find(documentOf(this), guid);
    return shared ? DB::Parameter::of(engine(this), shared->id()) : nullptr;
  });
}

Ref<ParameterSet> Element::get_Parameters() const {
  return call([&] {
    const auto set = New<ParameterSet>();
    for (ElementId id : publicListParams(engine(this))) set->Insert(DB::Parameter::of(engine(this), id));
    // Locked only after it is filled, because a read-only set refuses Insert. Programs get a list
    // of the moment that they cannot change.
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}
Ref<ParameterMap> Element::get_ParametersMap() const {
  return call([&] {
    const auto map = New<ParameterMap>();
    for (ElementId id : publicListParams(engine(this)))
      map->Insert(getParamDef(documentOf(this), id)->caption, DB::Parameter::of(engine(this), id));
    // Locked last for the same reason as the set above.
    map->set_IsReadOnlyInternal(true);
    return map;
  });
}

// --- LabelUtils

template<class E> static String labelOf(E value, const char* refusal) {
  // The refusal is the start of the message; the name of the value and a full stop complete it.
  const auto* info = infoOf(value);
  if (!info || !*info->label) throw Exceptions::InvalidOperationException(refusal + nameOf(value) + ".");
  return info->label;
}
String LabelUtils::GetLabelFor(BuiltInParameter builtInParam) {
  return call([&] { return labelOf(builtInParam, "Cannot find the BuiltInParameter "); });
}
String LabelUtils::GetLabelFor(BuiltInParameterGroup builtInParamGroup) {
  const ParameterGroupInfo* info = infoOf(builtInParamGroup);
  // A group without an entry gives an empty string instead of an exception, unlike the other
  // vocabularies.
  return info ? info->label : "";
}
String LabelUtils::GetLabelFor(ParameterType paramType) {
  return call([&] { return labelOf(paramType, "Failed to get user-visible name for the ParameterType "); });
}
String LabelUtils::GetLabelFor(DisplayUnitType displayUnitType) {
  return call([&] { return labelOf(displayUnitType, "Cannot find the information for the DisplayUnitType "); });
}
String LabelUtils::GetLabelFor(UnitType unitType) {
  return call([&] { return labelOf(unitType, "Cannot find the information for the UnitType "); });
}
String LabelUtils::GetLabelFor(Analysis::gbXMLBuildingType gbXMLBuildingType, const Ref<Document>& doc) {
  return call([&](auto&) { return labelOf(gbXMLBuildingType, "Cannot find the gbXMLBuildingType "); }, ARG(doc));
}

}  // namespace Vantrel::Tarsil::DB
