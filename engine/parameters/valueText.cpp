/*
 * Turns the value of a parameter into text. getValueText first tries getValueString, which formats
 * measured numbers in the units of the document or as the given options say. Only where that gives
 * nothing does it go by the kind of the value: text, name, yes or no, plain number.
 */
#include "engine/parameters/valueText.h"
#include "engine/categories/Category.h"
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

std::optional<UnitType> unitTypeOf(const ADocument& document, ElementId parameterId) {
  const auto definition = getParamDef(document, parameterId);
  return definition ? unitTypeOf(definition->type) : std::nullopt;
}

std::optional<std::string> getValueString(const Element& e, ElementId parameterId, const FormatOptions* how) {
  const ParameterValue value = getParameterValue(e, parameterId);
  const auto type = unitTypeOf(e.document(), parameterId);
  const int* count = std::get_if<int>(&value);
  const double* number = std::get_if<double>(&value);
  if (!type || (!count && !number)) return {};
  // Whole numbers can have a unit type too, and are formatted as doubles.
  const double measured = count ? *count : *number;
  const AUnits& units = getAUnits(e.document());
  if (!how || how->displayUnits == DisplayUnitType::DUT_UNDEFINED) return formatValue(*type, units, measured);
  // The options go into a copy, for this unit type alone; the units of the document stay as they
  // are.
  AUnits own = units;
  own.chosen[*type] = *how;
  return formatValue(*type, own, measured);
}

static std::string nameOfElement(const ADocument& document, ElementId id) {
  if (const Element* e = document.find(id)) return e->getName();
  // An id that is no element may still be a category; if it is neither, the text is empty.
  const auto category = Category::find(document, id);
  return category ? category->getName() : "";
}

std::string getValueText(const Element& e, ElementId parameterId, const FormatOptions* how) {
  if (auto measured = getValueString(e, parameterId, how)) return *std::move(measured);
  const ParameterValue value = getParameterValue(e, parameterId);
  if (const auto* text = std::get_if<std::string>(&value)) return *text;
  if (const auto* id = std::get_if<ElementId>(&value)) return nameOfElement(e.document(), *id);
  const int* choice = std::get_if<int>(&value);
  if (!choice) return "";
  const auto definition = getParamDef(e.document(), parameterId);
  // Any number but 0 reads as Yes.
  if (definition && definition->type == ParameterType::YesNo) return *choice ? "Yes" : "No";
  return std::to_string(*choice);
}

}  // namespace Vantrel::Engine
