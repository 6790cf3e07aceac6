// Families in files of earlier versions, which kept all that there was to say of a parameter in one row.
#include "engine/elements/fieldTypes.h"
#include "engine/families/Family.h"

namespace Vantrel::Engine {

namespace {
struct ParamRow {
  ElementId id;
  bool isInstance = false;
  Formula formula{};
  static constexpr auto members() { return std::tuple(&ParamRow::id, &ParamRow::isInstance, &ParamRow::formula); }
};
}  // namespace

void Family::readEarlier(Element& e, std::string_view field, Reader& value) {
  if (field != "params") return;
  Family& family = static_cast<Family&>(e);
  Arr<ParamRow> rows;
  read(value, rows);
  for (const ParamRow& row : rows) {
    if (row.id == ElementId()) continue;  // it was deleted
    const bool isBuiltIn = row.id.get_IntegerValue() < 0;
    if (!isBuiltIn) family.params[row.id] = row.isInstance;
    if (!row.formula.empty()) family.formulas[row.id] = row.formula;
  }
}

}  // namespace Vantrel::Engine
