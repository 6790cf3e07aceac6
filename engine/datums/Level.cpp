#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

ElementId Level::create(ADocument& document, double elevation) {
  kvx::set<std::string> taken;
  document.elements().each(classOf<Level>(), [&](const Element& e) { taken.insert(e.getName()); });
  std::string name;
  for (std::size_t number = taken.size() + 1; name.empty() || taken.find(name) != taken.end(); ++number)
    name = "Level " + std::to_string(number);
  const ElementId type = LevelAttributes::getOrCreateDefault(document);
  const auto level = document.add<Level>();
  level->typeId = type;
  level->name = name;
  level->elevation = elevation;
  return level->id();
}

std::optional<geo::Frame> Level::getPlane() const { return geo::Frame{{0, 0, elevation}}; }
geo::Feature Level::getFeature(const geo::Reference&) const { return {*getPlane()}; }

const Level* findNearestLevel(const ADocument& document, double height, double* offset) {
  const Level* nearest = nullptr;
  const auto order = [&](const Level& l) { return std::pair(std::abs(height - l.elevation), l.elevation); };
  document.elements().each(classOf<Level>(), [&](const Element& e) {
    const Level& level = static_cast<const Level&>(e);
    if (!nearest || order(level) < order(*nearest)) nearest = &level;
  });
  if (offset && nearest) {
    *offset = height - nearest->elevation;
    if (std::abs(*offset) <= 1e-9) *offset = 0;
  }
  return nearest;
}

}  // namespace Vantrel::Engine
