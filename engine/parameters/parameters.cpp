/*
 * Finds where a parameter of an element lives, and reads, checks and writes its value there. An id
 * of zero or more is a parameter that is an element itself, with its value in boundParameters; a
 * negative one is built in and is sought as a field, then as a computed property, then among the
 * kept values. hasParameter and getCarriedParam share the answer of sourceOf. A write has to pass
 * several gates in order: a parameter that is carried and changeable, the right storage, a
 * possible value, a real difference.
 */
#include "engine/parameters/parameters.h"
#include <algorithm>
#include <cmath>
#include "engine/document/names.h"
#include "engine/parameters/fieldOf.h"
#include "engine/parameters/keptParameters.h"
#include "engine/parameters/ParamDef.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

// Asks the class alone, so the answer is the same for all its elements; whether the field is meant
// for this one is checked apart, with isMeant.
static const Field* fieldOf(const Element& e, ElementId id) {
  return e.getRuntimeClass().field(BuiltInParameter(id.get_IntegerValue()));
}
static const Property* propertyOf(const Element& e, ElementId id) {
  return e.getRuntimeClass().property(BuiltInParameter(id.get_IntegerValue()));
}
// Null means that there is no entry at all, which is not the same as an entry with an empty value.
// The pointer leads into the map and must not be used after a change of it.
static const ParameterValue* valueIn(const ParameterValues& values, ElementId id) {
  const auto found = values->find(id);
  return found == values->end() ? nullptr : &found->second;
}

// A parameter that is an element: carried because its category is bound to it or, in a family, because it has a value.
static StorageType storageOfOwn(const Element& e, ElementId id) {
  ADocument& document = e.document();
  const auto* shared = document.find<ParamElemExternal>(id);
  // Being bound is enough: the storage comes from the definition, so a parameter counts as carried
  // before it has any value.
  if (shared && findInArr(document.overview<ParamBindingTracking>().getParameters(e), id) >= 0)
    return storageOf(shared->type);
  // Without a binding the value itself tells the storage, by its index in the variant: the
  // alternatives of ParameterValue and the enumerators of StorageType must keep the same order. A
  // shared parameter also needs the word of the element that it is its own, as a value left in the
  // map proves nothing.
  const ParameterValue* value = valueIn(e.boundParameters, id);
  return value && (!shared || e.hasOwnParameter(id)) ? StorageType(value->index()) : StorageType::None;
}

namespace {
struct Source {
  StorageType storage = StorageType::None;
  const Property* property = nullptr;  // that computes the value, if one does
};
}  // namespace

static Source sourceOf(const Element& e, ElementId id) {
  if (id.get_IntegerValue() >= 0) return {storageOfOwn(e, id)};
  if (const Field* f = getFieldOf(e, id)) return {f->storage};
  // An optional property counts only while it gives this element a value, so its getter runs even
  // for a mere hasParameter.
  if (const Property* p = propertyOf(e, id); p && (!p->isOptional || p->get(e).index() != 0)) return {p->storage, p};
  // The result of infoOf is used unchecked, so each id that keepsParameter accepts must be known
  // there.
  if (keepsParameter(e, id)) return {storageOf(infoOf(BuiltInParameter(id.get_IntegerValue()))->type)};
  return {};
}
bool hasParameter(const Element& e, ElementId id) { return sourceOf(e, id).storage != StorageType::None; }
CarriedParam getCarriedParam(const Element& e, ElementId id) {
  const auto [storage, property] = sourceOf(e, id);
  // The default is read-only as well, which lets setParameterValue turn down a missing parameter
  // and a fixed one by a single test.
  if (storage == StorageType::None) return {};
  return {storage, (property && !property->set) || !e.isParameterModifiable(id)};
}

std::vector<ElementId> publicListParams(const Element& e) {
  std::vector<ElementId> ids;
  // The first place wins: an id that comes up again from a later source keeps its position in the
  // list.
  const auto add = [&](ElementId id) {
    if (std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
  };
  for (const Field& f : e.getRuntimeClass().fields)
    if (f.traits.parameter != BuiltInParameter::INVALID && isMeant(e, f.traits.parameter)) add(f.traits.parameter);
  // Properties are gathered from the class of the element up through its parents, so those of the
  // nearest class come first.
  for (const ARuntimeClass* c = &e.getRuntimeClass(); c; c = c->parent)
    for (const Property& p : c->properties)
      if (!p.isOptional || p.get(e).index() != 0) add(p.id);
  // Serves both loops below. Bindings bring parameters that may have no value yet, the map brings
  // those with a value, and hasParameter drops values whose parameter this element does not carry.
  const auto own = [&](ElementId id) {
    const auto* elem = e.document().find<ParamElem>(id);
    if (elem && elem->visible && hasParameter(e, id)) add(id);
  };
  for (ElementId id : e.document().overview<ParamBindingTracking>().getParameters(e)) own(id);
  for (const auto& [id, value] : *e.boundParameters) own(id);
  for (ElementId id : getKeptParameters(e)) add(id);
  return ids;
}

ParameterValue getParameterValue(const Element& e, ElementId id) {
  if (id.get_IntegerValue() >= 0) {
    const ParameterValue* value = valueIn(e.boundParameters, id);
    // A value can stay in the map when the parameter is no longer carried; it then reads as empty.
    return value && hasParameter(e, id) ? *value : ParameterValue();
  }
  // A field that is not meant for this element ends the search: neither a property nor a kept
  // value is tried after it.
  if (const Field* f = fieldOf(e, id)) return isMeant(e, id) ? f->type->get(f->of(e)) : ParameterValue();
  if (const Property* p = propertyOf(e, id)) return p->get(e);
  const ParameterValue* kept = valueIn(e.keptParameters, id);
  return kept ? *kept : ParameterValue();
}

// The tolerance grows with the numbers but never falls below 1e-9: 2000 and 2000.000001 are equal,
// as 1e-6 is within 2e-6. Infinities and NaN are compared exactly, since a difference of two
// infinities is NaN. An int and a double never match, even for the same number.
bool almostEqual(const ParameterValue& a, const ParameterValue& b) {
  const double *x = std::get_if<double>(&a), *y = std::get_if<double>(&b);
  if (!x || !y || !std::isfinite(*x) || !std::isfinite(*y)) return a == b;
  return std::abs(*x - *y) <= 1e-9 * std::max({1.0, std::abs(*x), std::abs(*y)});
}

// Built-in parameters that name elements of one category: types, but for levels.
static BuiltInCategory categoryNamedBy(ElementId parameter) {
  switch (BuiltInParameter(parameter.get_IntegerValue())) {
    case BuiltInParameter::WALL_HEIGHT_TYPE:
      return BuiltInCategory::OST_Levels;
    case BuiltInParameter::QYN_PIPE_MATERIAL_PARAM:
      return BuiltInCategory::OST_PipeMaterials;
    case BuiltInParameter::QYN_PIPE_CONNECTIONTYPE_PARAM:
      return BuiltInCategory::OST_PipeConnections;
    case BuiltInParameter::QYN_PIPE_CLASS_PARAM:
      return BuiltInCategory::OST_PipeSchedules;
    case BuiltInParameter::QYN_PIPE_FLUID_TYPE_PARAM:
      return BuiltInCategory::OST_Fluids;
    case BuiltInParameter::FASCIA_PROFILE_PARAM:
    case BuiltInParameter::GUTTER_PROFILE_PARAM:
    case BuiltInParameter::SLAB_EDGE_PROFILE_PARAM:
    case BuiltInParameter::WALL_SWEEP_PROFILE_PARAM:
      return BuiltInCategory::OST_ProfileFamilies;
    case BuiltInParameter::QYN_DISTRIBUTIONSYS_VLL_PARAM:
    case BuiltInParameter::QYN_DISTRIBUTIONSYS_VLG_PARAM:
      return BuiltInCategory::OST_ElectricalVoltage;
    case BuiltInParameter::QYN_FAMILY_CONTENT_DISTRIBUTION_SYSTEM:
      return BuiltInCategory::OST_ElecDistributionSys;
    case BuiltInParameter::QYN_ELEC_CIRCUIT_WIRE_TYPE_PARAM:
    case BuiltInParameter::QYN_ELEC_WIRE_TYPE:
      return BuiltInCategory::OST_Wire;
    case BuiltInParameter::QYN_WIRE_MATERIAL_PARAM:
      return BuiltInCategory::OST_WireMaterials;
    case BuiltInParameter::QYN_WIRE_TEMPERATURE_RATING_PARAM:
      return BuiltInCategory::OST_WireTemperatureRatings;
    case BuiltInParameter::QYN_WIRE_INSULATION_PARAM:
      return BuiltInCategory::OST_WireInsulations;
    // Tells canName that no category is fixed, so that it asks the element and the parameter
    // instead.
    default:
      return BuiltInCategory::INVALID;
  }
}

// Those that name elements of one kind, which know it themselves.
static bool asksWhatItNames(ElementId parameter) {
  return isPhase(parameter) || parameter == BuiltInParameter::LOAD_CASE_ID ||
         parameter == BuiltInParameter::LOAD_CASE_NATURE;
}

bool canName(const ADocument& document, ElementId parameter, const Element& named) {
  const ParameterType type = getParamDef(document, parameter)->type;
  // For the parameters listed above the category and this test decide alone. A level passes
  // because both sides are false; a type in one of the other categories passes because both are
  // true.
  if (const BuiltInCategory category = categoryNamedBy(parameter); category != BuiltInCategory::INVALID)
    return named.getCategoryId() == category &&
           bool(cast<ElementType>(&named)) == (category != BuiltInCategory::OST_Levels);
  // If the parameter does not ask, just the parameter element can object, and where there is none
  // any element will do.
  const bool asks = asksWhatItNames(parameter) || storageOf(type) == StorageType::ElementId;
  const auto* own = document.find<ParamElem>(parameter);
  return (!asks || named.canBeValueOf(parameter, type)) && (!own || own->allows(named));
}

// Whether the parameter can hold the value, which is of its kind.
static bool isPossible(const Element& e, ElementId id, const ParameterValue& value) {
  if (const double* number = std::get_if<double>(&value)) return std::isfinite(*number);
  if (const ElementId* named = std::get_if<ElementId>(&value)) {
    // A negative id is not looked up in the document; it passes unless it is the null id.
    if (named->get_IntegerValue() < 0) return !named->IsNull();
    const Element* there = e.document().find(*named);
    return there && canName(e.document(), id, *there);
  }
  // Only a yes-or-no parameter is held to 0 and 1. A choice of 2 is fine for other whole numbers,
  // and 0 or 1 needs no look at the definition.
  if (const int* choice = std::get_if<int>(&value))
    return *choice == 0 || *choice == 1 || getParamDef(e.document(), id)->type != ParameterType::YesNo;
  // Throws for an empty value, so the storage must have been compared before, as setParameterValue
  // does. Text is restricted only where it is the name of the element.
  const std::string& text = std::get<std::string>(value);
  const Field* name = getNameField(e);
  return !name || name != fieldOf(e, id) || (!hasProhibitedChars(text) && isNameFree(e, text));
}

// A value that may not be in a model changes nothing.
static Err setField(const Field& f, const Element& e, const ParameterValue& value) {
  // The check reads the place in the element, so the value must be written first and the former
  // one kept to be put back.
  void* const place = e.document().open(e, f);
  const ParameterValue before = f.type->get(place);
  f.type->set(place, value);
  if (f.isPossible(place)) return Err::None;
  f.type->set(place, before);
  return Err::Failed;
}
static Err setProperty(const Property& p, Element& e, const ParameterValue& value) {
  const ParameterValue before = p.get(e);
  p.set(e, value);
  // Only an id has to read back as it was given. The whole element is then checked, as it is after
  // the setter has run, and on failure the setter gets the former value, which it must be able to
  // take.
  const bool isTaken = !std::holds_alternative<ElementId>(value) || p.get(e) == value;  // some name one kind alone
  if (isTaken && !e.getRuntimeClass().findImpossible(e)) return Err::None;
  p.set(e, before);
  return Err::Failed;
}

Err setParameterValue(const Element& e, ElementId id, const ParameterValue& value) {
  const auto [storage, readOnly] = getCarriedParam(e, id);
  // A parameter that is missing or fixed throws, while a value that does not fit only returns
  // Err::Failed.
  if (readOnly) throw InvalidOperationException("The element has no such parameter to change.");
  if (storage != StorageType(value.index()) || !isPossible(e, id, value)) return Err::Failed;
  // Stands before any write. A difference within the tolerance of almostEqual leaves the old value
  // in place and still counts as success.
  if (almostEqual(getParameterValue(e, id), value)) return Err::None;
  // The type and the name have their own ways to be changed and must be caught before the plain
  // write to a field.
  if (id == BuiltInParameter::ELEM_TYPE_PARAM) return changeTypeId(e, std::get<ElementId>(value)), Err::None;
  const Field* const name = getNameField(e);
  // A name that the field itself refuses falls through to setField, which writes it, finds it
  // impossible, puts the old one back and reports the failure.
  if (name && name == fieldOf(e, id) && name->isPossible(&std::get<std::string>(value)))
    return assignName(e, std::get<std::string>(value)), Err::None;
  if (const Field* f = id.get_IntegerValue() < 0 ? fieldOf(e, id) : nullptr) return setField(*f, e, value);
  Element& writable = *e.document().edit(e);
  const auto keep = [&](auto& values) { values[id] = value; };
  // The same split as in getParameterValue, so that a value is read from where it was written.
  if (id.get_IntegerValue() >= 0) writable.boundParameters.change(keep);
  else if (const Property* p = propertyOf(e, id)) return setProperty(*p, writable, value);
  else writable.keptParameters.change(keep);
  return Err::None;
}

}  // namespace Vantrel::Engine
