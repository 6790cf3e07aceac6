/*
 * Reads the list of types that may lie beside a family's file and gives a type the values of one
 * row. beside() keeps the cells as texts under the parameter names of the head. apply() pairs both
 * by position, has read() convert each text by the type of its parameter, and sets the result. A
 * bad cell therefore shows only when its row is applied.
 */
#include "engine/families/TypeCatalogue.h"
#include <charconv>
#include <cmath>
#include <filesystem>
#include <sstream>
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/ParamDef.h"
#include "engine/units/values.h"
#include "runtime/files/readFile.h"

namespace Vantrel::Engine {

// An empty last cell counts, as the loop runs up to and including the line's size: "A" and a tab
// give two cells. An empty line gives one, so the caller may rely on cells[0].
static std::vector<std::string> cellsOf(const std::string& line) {
  std::vector<std::string> cells;
  for (std::size_t from = 0; from <= line.size();) {
    const std::size_t to = std::min(line.find('\t', from), line.size());
    cells.push_back(trimmed(line.substr(from, to - from)));
    from = to + 1;
  }
  return cells;
}

TypeCatalogue TypeCatalogue::beside(const std::string& familyFile, const Family& family) {
  TypeCatalogue catalogue;
  const std::filesystem::path path = std::filesystem::path(familyFile).replace_extension(".txt");
  std::error_code none;
  if (!std::filesystem::is_regular_file(path, none)) return catalogue;  // a pipe would never end
  constexpr std::uintmax_t kLongest = 256 << 20;
  std::istringstream in(readFile(path, kLongest));
  bool isHead = true;
  for (std::string line; std::getline(in, line);) {
    std::vector<std::string> cells = cellsOf(line);
    const std::string first = cells[0];
    // The head loses its empty first cell just as a row loses its name, so names and values share
    // their indices.
    cells.erase(cells.begin());
    if (isHead) catalogue.parameters = std::move(cells);
    else if (!first.empty()) catalogue.rows.push_back({first, std::move(cells)});
    const auto isKnown = [&](const std::string& name) {
      return !name.empty() && family.findParam(name) != ElementId();
    };
    // The exchange lets this test run for the head alone, and clears the flag only after the head
    // has been stored.
    if (std::exchange(isHead, false) && std::ranges::none_of(catalogue.parameters, isKnown)) return {};
  }
  return catalogue;
}

static std::optional<ParameterValue> read(const ADocument& document, const ParamDef& def, const std::string& text) {
  if (const auto unit = unitTypeOf(def.type)) {
    const auto value = parseValue(*unit, getAUnits(document), text);
    return value ? std::optional<ParameterValue>(*value) : std::nullopt;
  }
  switch (storageOf(def.type)) {
    case StorageType::String:
      return text;
    case StorageType::ElementId: {
      std::optional<ParameterValue> found;
      // When no material has that name, the result stays empty and apply() refuses the cell.
      document.elements().each(classOf<MaterialElem>(), [&](const Element& e) {
        if (e.getName() == text) found = e.id();
      });
      return found;
    }
    default: {
      if (text == "Yes" || text == "No") return int(text == "Yes");
      double number = 0;
      const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
      // The whole cell has to be a number: "12x" stops before its end and is refused.
      if (error != std::errc() || end != text.data() + text.size()) return {};
      if (storageOf(def.type) == StorageType::Double) return number;
      // 2.0 passes as 2, while 2.5 is refused. The range is tested before the cast, which would be
      // undefined for a double beyond int.
      const bool isWhole = std::abs(number) <= INT_MAX && number == std::floor(number);
      return isWhole ? std::optional<ParameterValue>(int(number)) : std::nullopt;
    }
  }
}

void apply(const TypeCatalogue& catalogue, const TypeCatalogue::Row& row, const FamilySymbol& type) {
  const ADocument& document = type.document();
  const Family& family = document.at<Family>(type.familyId);
  // A row shorter than the head leaves the remaining parameters as they are, and so does an empty
  // cell. Cells beyond the head are ignored.
  for (std::size_t i = 0; i < std::min(row.values.size(), catalogue.parameters.size()); ++i) {
    const std::string &name = catalogue.parameters[i], &text = row.values[i];
    const ElementId id = family.findParam(name);
    if (id == ElementId() || text.empty()) continue;
    const auto refuse = [&] {
      throw InvalidOperationException("The type \"" + row.name + "\" cannot have the " + name + " \"" + text + "\".");
    };
    const auto value = read(document, *getParamDef(document, id), text);
    if (!value) refuse();
    try {
      type.setValue(id, *value);
    } catch (const InvalidOperationException&) { refuse(); }
  }
}

}  // namespace Vantrel::Engine
