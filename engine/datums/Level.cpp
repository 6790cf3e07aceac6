#include "engine/datums/Level.h"
#include "engine/core/ADocument.h"

namespace Vantrel::Engine {

ElementId Level::create(ADocument& document, double elevation) {
  kvx::set<std::string> taken;
  document.elements().each(classOf<Level>(), [&](const Element& e) { taken.insert(e.getName()); });
  std::string name;
  for (std::size_t number = taken.size() + 1; name.empty() || taken.find(name) != taken.end(); ++number)
    name = "Level " + std::to_string(number);
  const auto level = document.add<Level>();
  level->name = name;
  level->elevation = elevation;
  return level->id();
}

}  // namespace Vantrel::Engine
