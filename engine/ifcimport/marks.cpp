// What single things are called, and how their materials look.
#include <algorithm>
#include "engine/document/names.h"
#include "engine/hosts/Insert.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

// A body has the colour of what it mostly consists of.
void importColors(IFCImport& in) {
  ADocument& document = in.document;
  for (const auto& [product, made] : in.ledger.made()) {
    const Element* e = document.find(made);
    const ElementId material = e ? in.types.findMaterialOf(product, *e) : ElementId();
    if (!in.types.isUnpainted(material)) continue;
    in.ledger.attempt([&] {
      const auto look = in.from.getLookOf(product);
      if (!look) return ElementId();
      in.types.paint(material, look->color);
      return material;
    });
  }
}

// "C1", "W-03", "101": on each storey, another thing may have it. Not so "Door", or "300x300".
static bool isNumbered(const std::string& name) {
  constexpr std::size_t kLongest = 8;
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  for (std::size_t i = 1; i + 1 < name.size(); ++i)
    if ((name[i] == 'x' || name[i] == 'X') && isDigit(name[i - 1]) && isDigit(name[i + 1])) return false;
  return name.size() <= kLongest && name.find(' ') == std::string::npos && std::ranges::any_of(name, isDigit);
}

// "Entrance": what one thing alone is called. Many programs, as this one, make up names out of types and numbers.
void importMarks(IFCImport& in) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  std::map<std::string, int> uses;
  std::vector<std::pair<ElementId, std::string>> marks;
  for (const auto& [product, made] : in.ledger.made()) ++uses[trimmed(from.textOf(product, "Name"))];
  for (const auto& [product, made] : in.ledger.made()) {
    const Element* e = document.find(made);
    const std::string name = trimmed(from.textOf(product, "Name"));
    const auto* insert = cast<Insert>(e);
    const bool isCutter = from.file.isA(product, "IfcFeatureElement") && !(insert && insert->isOpening());
    if (!e || isCutter || !from.file.isA(product, "IfcElement") || name.empty()) continue;
    if (uses[name] > 1 && !isNumbered(name)) continue;
    const ParameterValue own = getParameterValue(*e, BuiltInParameter::ALL_MODEL_MARK);
    if (const auto* mark = std::get_if<std::string>(&own); mark && !mark->empty()) continue;  // the file names it
    const std::string tag = from.textOf(product, "Tag");
    const Element* type = document.find(e->typeId);
    const bool isMadeUp = name.find(':') != std::string::npos || (!tag.empty() && name.ends_with(tag)) ||
                          name == from.textOf(from.getType(product), "Name") || name == nameOfType(from, product) ||
                          name == from.textOf(product, "ObjectType") || (type && type->getName() == name);
    if (!isMadeUp) marks.emplace_back(made, name);
  }
  // All at once, for each time they are all renewed; one by one where some cannot have theirs.
  const auto give = [&](std::span<const std::pair<ElementId, std::string>> to) {
    return in.ledger.attempt([&] {
      for (const auto& [id, mark] : to)
        setParameterValue(document.at<Element>(id), BuiltInParameter::ALL_MODEL_MARK, mark);
      return to[0].first;
    });
  };
  if (!marks.empty() && give(marks) == ElementId())
    for (const auto& one : marks) give({&one, 1});
}

}  // namespace Vantrel::Engine
