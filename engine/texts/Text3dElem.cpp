/*
 * Makes solids from lines of text and keeps them on a sketch plane. The text stores its own place
 * and also the plane's origin and normal as last seen, and regenerate compares these to tell
 * whether the plane or the text has moved. Geometry goes from getWriting, which lays out the
 * lines, through the outlines of each line to solidOf, which draws them out. The result is kept in
 * rep_ until regenerate drops it.
 */
#include "engine/texts/Text3dElem.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/subcategories.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/draw.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

ElementId Text3dAttrSymbol::getOrCreateDefault(ADocument& document) {
  return firstOrNew<Text3dAttrSymbol>(document, "6 in DejaVu Sans");
}

ElementId Text3dElem::create(const SketchPlane& plane, const std::string& text, ElementId typeId, const XYZ& position,
                             HorizontalAlign align, double depth) {
  const auto made = plane.document().add<Text3dElem>();
  made->text = text;
  made->typeId = typeId;
  made->textAlignment = align;
  // The directions come from the plane, the origin from the position, and lieOn then lays the
  // whole on the plane. The height is set last, as it decides whether a valid id comes back.
  const geo::Frame on = *plane.getPlane();
  made->planeId = plane.id();
  made->coord = position;
  made->baseVec = geo::toXYZ(on.x);
  made->upVec = geo::toXYZ(on.y);
  made->lieOn(on);
  return made->setExtrusionHeight(depth) == Err::None ? made->id() : ElementId();
}

static void setSubcategory(Text3dElem& e, ElementId id) {
  requireSubcategory(e.document(), id);
  e.subcategoryId = id;
}
void Text3dElem::properties(Properties<Text3dElem>& p) {
  p.add<&Text3dElem::subcategoryId, &setSubcategory>(BuiltInParameter::FAMILY_ELEM_SUBCATEGORY);
}

geo::Frame Text3dElem::getPlace() const { return {geo::toVec(coord), geo::toVec(baseVec), geo::toVec(upVec)}; }

// --- its plane

void Text3dElem::lieOn(const geo::Frame& plane) {
  // Place and remembered plane change together. If only the place did, the next regenerate would
  // take the plane for moved again.
  const geo::Frame there = geo::laidOn(getPlace(), plane);
  coord = geo::toXYZ(there.origin);
  baseVec = geo::toXYZ(there.x);
  upVec = geo::toXYZ(there.y);
  planeOrigin = geo::toXYZ(plane.origin);
  planeNormal = geo::toXYZ(plane.z());
}

// It follows its plane. Who takes it out of that takes it off for good; and what has gone with the plane already, as
// when a whole building is moved, stays where it is.
void Text3dElem::regenerate(ADocument& document) const {
  rep_ = nullptr;
  const auto* support = document.find<SketchPlane>(planeId);
  if (!support) return;
  const geo::Frame plane = *support->getPlane(), own = getPlace();
  const bool isOn = std::abs(plane.height(own.origin)) < geo::kNear && near(plane.z(), own.z());
  const bool hasMoved = !near(plane.origin, geo::toVec(planeOrigin)) || !near(plane.z(), geo::toVec(planeNormal));
  // A plane raised by 3 takes the text along. If the text alone is raised by 3, the plane is as
  // remembered but the text is off it, so the link is cleared. Moving the text within the plane
  // changes nothing here.
  if (hasMoved) document.edit(*this)->lieOn(plane);
  else if (!isOn) document.edit(*this)->planeId = {};
}

// --- its shape

ElementId Text3dElem::getCategoryId() const {
  const Family* family = getOwnerFamily(document());
  return family ? family->category : BuiltInCategory::OST_GenericModel;
}

Writing Text3dElem::getWriting() const {
  const auto& type = document().at<Text3dAttrSymbol>(typeId);
  const Lettering letters{&Font::find(type.font, type.isBold), type.textSize};
  geo::Frame place = getPlace();
  // The stored point is on the base line, but the writing is aligned by its top, so the origin
  // goes up by the ascent first.
  place.origin += place.y * (letters.font->ascent() * letters.size);
  return write(place, letters, text, 0, textAlignment, TextAlignFlags::TEF_ALIGN_TOP);
}

// The letters of a line share two faces, and each of their sides has its own.
static geo::SolidPtr solidOf(std::vector<geo::Region> letters, const geo::Frame& bottom, double depth, int line) {
  using namespace geo;
  std::vector<Skin> sides;
  const Vec way = bottom.z() * depth;
  const auto number = [&](Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // The label is the index that the side is about to get in sides. Its own number is one
      // higher, as 0 belongs to the two end faces: the first side has label 0 and number 1. Holes
      // count on after the outer ring, so no number comes twice in a line.
      ring[i].label = int(sides.size());
      const Vec from = bottom.at(ring[i].at), to = bottom.at(ring[(i + 1) % ring.size()].at);
      sides.push_back({{{}, int(sides.size()) + 1, line, Role::side}, sweptBy(from, to, way)});
    }
  };
  for (Region& r : letters) {
    number(r.outer);
    for (Ring& hole : r.holes) number(hole);
  }
  Frame top = bottom;
  top.origin += way;
  // The bottom has its y reversed, which turns its normal away from the solid.
  return drawOut(letters, {{{}, 0, line, Role::start}, {bottom.origin, bottom.x, -bottom.y}},
                 {{{}, 0, line, Role::end}, top}, sides, [&](Vec2 corner, std::vector<Vec>& rail) {
                   rail.push_back(bottom.at(corner));
                   rail.push_back(bottom.at(corner) + way);
                 });
}

geo::RepPtr Text3dElem::getGeometry() const {
  if (rep_) return rep_;
  geo::Rep rep;
  const Writing writing = getWriting();
  const double depth = std::abs(extrusionHeight);
  geo::Frame bottom = writing.place;
  // Drawing out always goes along z. For a height of -0.25 the bottom starts at -0.25 and the top
  // ends on the plane.
  if (extrusionHeight < 0) bottom.origin += bottom.z() * extrusionHeight;
  // Too small a depth leaves an empty shape, not a null one. A blank line has no outline and gives
  // no node, but the lines after it keep their numbers.
  for (std::size_t i = 0; i < writing.lines.size() && depth >= geo::kShortCurve; ++i)
    if (std::vector<geo::Region> letters = writing.outlineOf(writing.lines[i]); !letters.empty())
      rep.nodes.push_back({.shape = solidOf(std::move(letters), bottom, depth, int(i)),
                           .style = subcategoryId,
                           .levels = visibility.getLevels(),
                           .sides = visibility.getSides()});
  return rep_ = std::make_shared<const geo::Rep>(std::move(rep));
}

Err Text3dElem::setExtrusionHeight(double height) {
  // Judged without its sign, since text may also go inwards. A refused height leaves the old one
  // in place.
  if (std::abs(height) < geo::kShortCurve) return Err::Failed;
  extrusionHeight = height;
  return Err::None;
}

void Text3dElem::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (!by.mirrors()) return;
  // A text from 0 to 5 mirrored at x = 0 covers -5 to 0 and would read backwards. Turning its base
  // direction round makes it readable, and changing left to right alignment keeps it on the same
  // stretch.
  baseVec = -baseVec;
  textAlignment = mirrored(textAlignment);
}

}  // namespace Vantrel::Engine
