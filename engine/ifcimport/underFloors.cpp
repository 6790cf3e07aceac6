// Walls and columns that end under a floor, a roof or a beam go up with the level of that. They come first: so nobody
// knows before all is there.
#include "engine/datums/Level.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/planes.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/subjects.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

// Finds the lid over a given point. The number stored in places_ is the index in all_, so both
// must grow together: the extent is computed before either changes, and a lid whose extent throws
// enters neither. It keeps bare pointers, so the elements must outlive it.
class Lids {
  std::vector<const Element*> all_{};
  geo::SpaceGrid places_{};
  void add(const Element& e) {
    tryToDraw(e, [&] {
      places_.insert(int(all_.size()), e.getExtent());
      all_.push_back(&e);
    });
  }
public:
  explicit Lids(const ADocument& document) {
    document.each<Slab>([&](const Slab& slab) { add(slab); });
    document.each<FamilyInstance>([&](const FamilyInstance& e) {
      if (e.driver && e.structuralType == StructuralType::Beam) add(e);
    });
  }
  // Of one that lies right on that place, and goes with a higher level. Null: there is none.
  const Level* findLevelOn(Vec place, const Level& own) const {
    const Level* found = nullptr;
    // The grid only narrows the search by boxes. The outline is a single point, widened by
    // kRounded so that a lid just touching it is still met.
    places_.eachNear(geo::Outline{place, place}.grown(kRounded), [&](int number) {
      const Element& lid = *all_[std::size_t(number)];
      const auto* level = lid.document().find<Level>(lid.levelId);
      // The first match wins, not the nearest. A lid on the wall's or column's own level, or below
      // it, would give no higher level to go up with.
      if (found || !level || level->elevation < own.elevation + geo::kShortCurve) return;
      tryToDraw(lid, [&] {
        const std::optional<geo::Frame> underside = lid.getSideAt(geo::toXYZ(place), false);
        // A box says little about a sloping lid, so the height of its underside is measured plumb
        // at this very place.
        if (underside && std::abs(geo::plumbOnto(*underside, place).z - place.z) < kRounded) found = level;
      });
    });
    return found;
  }
};

}  // namespace

// Floors may end within the walls that carry them.
static const Level* findLevelOver(const Lids& lids, const VWall& wall, const Level& own) {
  const geo::Curve& axis = *wall.axis;
  const auto [middle, way, bend] = axis.at((axis.start() + axis.end()) / 2);
  const Vec left = cross(Vec{0, 0, 1}, unit(way));
  const Level* found = nullptr;
  // Two places, a quarter of the width in from either side: with left 0.1 and width 0.2 they lie
  // at 0.05 and -0.05. A floor that ends at the middle of the wall still covers one of them.
  for (const double share : {0.25, 0.75}) {
    const Vec at = middle + left * (wall.getLeft() - share * wall.getWidth());
    if (!found) found = lids.findLevelOn({at.x, at.y, wall.getFoot() + wall.height}, own);
  }
  return found;
}

static const Level* findLevelOver(const Lids& lids, const FamilyInstance& column, const Level& own, double head) {
  geo::Extent box;
  tryToDraw(column, [&] { box = column.getExtent(); });
  return box.isEmpty() ? nullptr : lids.findLevelOn({box.middle().x, box.middle().y, head}, own);
}

void endUnderFloors(IFCImport& in) {
  ADocument& document = in.document;
  in.ledger.attempt([&] {
    const Lids lids(document);
    ElementId last;  // that goes up with another level now; none: nothing has changed
    for (const ElementId id : document.elements().idsOf(classOf<VWall>())) {
      const auto& wall = document.at<VWall>(id);
      const auto* own = document.find<Level>(wall.levelId);
      if (!own || !wall.axis || wall.topLevelId != ElementId() || wall.getWholeId() != id) continue;
      const Level* level = findLevelOver(lids, wall, *own);
      if (!level) continue;
      const auto made = document.edit(wall);
      made->topLevelId = level->id();
      // The top stays where it was: with foot 0, height 2.8 and a level at 3.0, the offset is
      // -0.2.
      made->topOffset = wall.getFoot() + wall.height - level->elevation;
      last = id;
    }
    for (const ElementId id : document.elements().idsOf(classOf<FamilyInstance>())) {
      const auto& column = document.at<FamilyInstance>(id);
      const auto* own = column.top ? document.find<Level>(column.levelId) : nullptr;
      // Only a column whose top still refers to its base level is taken, which is why head can be
      // reckoned from own.
      if (!own || column.driver || column.top->levelId != column.levelId) continue;
      const double head = own->elevation + column.top->offset;
      const Level* level = findLevelOver(lids, column, *own, head);
      if (!level) continue;
      document.edit(column)->top = TopLevel{level->id(), head - level->elevation};
      last = id;
    }
    return last;
  });
}

}  // namespace Vantrel::Engine
