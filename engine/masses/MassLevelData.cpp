#include "engine/masses/MassLevelData.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Slice;

ElementId MassLevelData::create(const FamilyInstance& mass, const Level& level) {
  if (const MassLevelData* known = find(mass, level.id())) return known->id();
  const auto made = mass.document().add<MassLevelData>();
  made->massId = mass.id();
  made->levelId = level.id();
  return made->id();
}

static double heightOf(const MassLevelData* floor) { return floor->document().at<Level>(floor->levelId).elevation; }
std::vector<const MassLevelData*> MassLevelData::of(const Element& mass) {
  std::vector<const MassLevelData*> floors = mass.document().users<&MassLevelData::massId>(mass.id());
  std::stable_sort(floors.begin(), floors.end(),
                   [](const MassLevelData* a, const MassLevelData* b) { return heightOf(a) < heightOf(b); });
  return floors;
}
const MassLevelData* MassLevelData::find(const Element& mass, ElementId levelId) {
  for (const MassLevelData* floor : mass.document().users<&MassLevelData::massId>(mass.id()))
    if (floor->levelId == levelId) return floor;
  return nullptr;
}

static const ADocument* definitionOf(const Element& mass) {
  const auto* type = mass.document().find<FamilySymbol>(mass.typeId);
  const auto* family = type ? mass.document().find<Family>(type->familyId) : nullptr;
  return family && family->definition ? &family->definition->getDocument(mass.document().application()) : nullptr;
}
// Of what stands within its family only other masses belong to its body: the panels on its faces do not.
static void gatherBody(const geo::Rep& rep, const geo::Trf& placed, const ADocument* definition,
                       std::vector<geo::SolidPtr>& solids) {
  for (const geo::Node& n : rep.nodes) {
    if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) solids.push_back((*solid)->transformed(placed));
    const auto* in = std::get_if<geo::Instance>(&n.shape);
    if (!in) continue;
    const Element* part = definition ? definition->find(in->tag) : nullptr;
    if (!cast<FamilyInstance>(part) || part->getCategoryId() == ElementId(BuiltInCategory::OST_Mass))
      gatherBody(*in->rep, placed * in->trf, definition, solids);
  }
}

namespace {
// What has been measured since it last changed.
class MassMeasures final : public Overview {
  struct Measured {
    MassQuantities whole{};
    kvx::map<ElementId, Slice> floors{};
  };
  kvx::map<ElementId, Measured> masses_;

  static geo::SolidPtr bodyOf(const Element& mass) {
    std::vector<geo::SolidPtr> solids;
    if (const geo::RepPtr shape = mass.getGeometry()) gatherBody(*shape, {}, definitionOf(mass), solids);
    if (solids.size() < 2) return solids.empty() ? nullptr : solids[0];
    return geo::combine(*solids[0], std::span(solids).subspan(1), geo::Combine::unite);
  }
  static Measured measure(const Element& mass) {
    Measured m;
    const geo::SolidPtr body = bodyOf(mass);
    if (!body) return m;
    m.whole.surfaceArea = body->totalArea();
    m.whole.volume = body->mass().volume;
    const std::vector<const MassLevelData*> floors = MassLevelData::of(mass);
    std::vector<double> heights;
    for (const MassLevelData* floor : floors) heights.push_back(heightOf(floor));
    const std::vector<Slice> measured = geo::slices(*body, heights);
    for (std::size_t i = 0; i < floors.size(); ++i) {
      m.floors[floors[i]->id()] = measured[i];
      m.whole.floorArea += measured[i].area;
    }
    return m;
  }
public:
  explicit MassMeasures(const ADocument&) {}
  void changed(const Element& e) override {
    const auto* floor = cast<MassLevelData>(&e);
    masses_.erase(floor ? floor->massId : e.id());
  }
  void gone(const Element& e) override { changed(e); }
  const Measured& of(const Element& mass) {
    const auto known = masses_.find(mass.id());
    return known != masses_.end() ? known->second : masses_[mass.id()] = measure(mass);
  }
};
}  // namespace

MassQuantities quantitiesOf(const Element& mass) { return mass.document().overview<MassMeasures>().of(mass).whole; }

Slice MassLevelData::getMeasures() const {
  const auto& floors = document().overview<MassMeasures>().of(document().at<Element>(massId)).floors;
  const auto measured = floors.find(id());
  return measured == floors.end() ? Slice() : measured->second;
}

std::vector<ElementId> getJoinedElementIds(const Element& mass) {
  std::vector<ElementId> ids = cuttersOf(mass);
  for (const ElementId id : cutBy(mass)) ids.push_back(id);
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

template<double Slice::*measure> static double getMeasure(const MassLevelData& floor) {
  return floor.getMeasures().*measure;
}
void MassLevelData::properties(Properties<MassLevelData>& p) {
  using enum BuiltInParameter;
  p.add<&getMeasure<&Slice::area>>(LEVEL_DATA_FLOOR_AREA);
  p.add<&getMeasure<&Slice::perimeter>>(LEVEL_DATA_FLOOR_PERIMETER);
  p.add<&getMeasure<&Slice::surface>>(LEVEL_DATA_SURFACE_AREA);
  p.add<&getMeasure<&Slice::volume>>(LEVEL_DATA_VOLUME);
  p.add<&MassLevelData::levelId>(LEVEL_DATA_OWNING_LEVEL);
}

}  // namespace Vantrel::Engine
