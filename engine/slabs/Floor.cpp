/*
 * Makes floors and ceilings, measures them and lists their properties. The outline lies in one
 * sketch and the slope arrow in a second one on the same plane, told apart by number.
 * drawSlopeArrow writes that second sketch, and regenerate reads it back through getSlopeArrow
 * before the parent class does its work. The properties at the end tie parameters to the getters
 * and setters above them.
 */
#include "engine/slabs/Floor.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/feature.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// --- types

static geo::RepPtr pieceOf(const HostObjAttr& type) {
  // Without a width there is nothing to extrude, so callers must expect null. Otherwise the sample
  // is a square block: a width of 0.5 gives 3 by 3 by 0.5.
  if (type.getWidth() <= 0) return nullptr;
  const std::array<Vec, 4> corners{{{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 3, 0}}};
  const std::array loop{geo::CurveLoop::polygon(corners)};
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{geo::extrude(loop, {0, 0, 1}, type.getWidth())}}});
}
geo::RepPtr FloorAttributes::getSample() const { return pieceOf(*this); }
geo::RepPtr CeilingAttributes::getSample() const { return pieceOf(*this); }

// --- slopes

static constexpr int kArrowSketch = 1;  // the outline is number 0

// The first arrow found in a sketch with the arrow's number counts; null means that none was
// drawn.
const SlopeArrow* CeilingAndFloor::getSlopeArrow() const {
  for (const SketchBase* s : document().users<&Sketch::userId>(id()))
    if (s->number == kArrowSketch)
      for (const CurveElem* c : s->getCurves())
        if (const auto* arrow = cast<SlopeArrow>(c)) return arrow;
  return nullptr;
}

double CeilingAndFloor::getPerimeter() const {
  double sum = 0;
  // All curves of the sketch add up, except arrows, which are no edges. A plain outline of 4 by 3
  // gives 14.
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    if (!cast<SlopeArrow>(c)) sum += c->curve->length();
  return sum;
}
void CeilingAndFloor::drawSlopeArrow(const geo::Curve& line, double slope) const {
  // The outline must exist already, as the arrow borrows its plane.
  const auto& plane = document().at<SketchPlane>(Sketch::of(*this).planeId);
  const Sketch& sketch = document().at<Sketch>(Sketch::create(*this, plane, kArrowSketch));
  sketch.draw<SlopeArrow>(line)->slope = slope;
}

void CeilingAndFloor::regenerate(ADocument& document) const {
  // Tested before the parent regenerates, so that a slope too steep stops the work at once. The
  // sign does not matter: -1.6 fails as 1.6 does, while 1.56 itself still passes.
  if (const SlopeArrow* arrow = getSlopeArrow(); arrow && std::abs(arrow->slope) > 1.56)
    throw ElementFailure(BuiltInFailures::FloorFailures::FloorSlopeExceedsThreshold);
  Parent::regenerate(document);
}

// --- floors

ElementId Floor::create(ADocument& document, const std::vector<geo::Curve>& outline, const FloorAttributes& type,
                        ElementId levelId, double heightAboveLevel, bool isStructural) {
  const auto floor = document.add<Floor>();
  floor->typeId = type.id();
  floor->levelId = levelId;
  floor->heightAboveLevel = heightAboveLevel;
  floor->isStructural = isStructural;
  floor->setUsage(int(type.isFooting ? SlabFoundationType::SlabFoundation : SlabFoundationType::SlabOneWay));
  // Drawn last, when type, level and height are already set.
  floor->drawOutline(outline);
  return floor->id();
}

bool Floor::getIsFooting() const {
  const auto* type = document().find<FloorAttributes>(typeId);
  return type && type->isFooting;
}
// The category follows the type, so a floor changes it when it gets a footing type or loses one.
ElementId Floor::getCategoryId() const {
  return getIsFooting() ? BuiltInCategory::OST_StructuralFoundation : BuiltInCategory::OST_Floors;
}

// The stored usage is only hidden while the floor is neither structural nor a footing, and shows
// again unchanged once it is.
std::optional<int> Floor::getUsage() const {
  return isStructural || getIsFooting() ? std::optional(usage) : std::nullopt;
}
void Floor::setUsage(int value) { usage = value; }

std::optional<Floor::Spot> Floor::getSpot(const Vec& from, FloorFace face) const {
  // Returns before the solid is dereferenced, since a floor without thickness has no faces to look
  // for.
  if (getThickness() <= 0) return {};
  const std::optional<geo::Frame> side = geo::sideAt(*getSolid(), from, face == FloorFace::Top);
  return side ? std::optional(Spot{side->origin, side->z()}) : std::nullopt;
}

// Floors and ceilings keep their height in the same field but show it under different parameters,
// so both use this pair.
static double getOffset(const Slab& s) { return s.heightAboveLevel; }
static void setOffset(Slab& s, double height) { s.heightAboveLevel = height; }
void CeilingAndFloor::properties(Properties<CeilingAndFloor>& p) {
  p.add<&CeilingAndFloor::levelId, &CeilingAndFloor::setLevel>(BuiltInParameter::LEVEL_PARAM);
  // Volume, area and perimeter have no setter, because they are worked out from the element.
  p.add<&CeilingAndFloor::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&CeilingAndFloor::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
  p.add<&CeilingAndFloor::getPerimeter>(BuiltInParameter::HOST_PERIMETER_COMPUTED);
}
void Ceiling::properties(Properties<Ceiling>& p) {
  p.add<&getOffset, &setOffset>(BuiltInParameter::CEILING_HEIGHTABOVELEVEL_PARAM);
}
void Floor::properties(Properties<Floor>& p) {
  p.add<&getOffset, &setOffset>(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM);
  p.add<&Floor::getThickness>(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM);
  p.add<&Floor::getUsage, &Floor::setUsage>(BuiltInParameter::STRUCTURAL_FLOOR_ANALYZES_AS);
}

}  // namespace Vantrel::Engine
