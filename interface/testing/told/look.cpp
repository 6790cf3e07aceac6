// What there is to see of a told house: all that has a shape, with its parameters and what the trades know of it.
#include "engine/document/wholes.h"
#include "engine/elements/shapes.h"
#include "engine/sketches/CurveElem.h"
#include "engine/solids/extent.h"
#include "interface/DB/elements/Element.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Turns each drawn element into a key of class, type, level and box, with facts gathered under it.
// boxOf measures in the house's own coordinates, so the site's position is taken out; look builds
// the key, adds parameters and then lets the trades add facts. findAround uses the same boxes to
// get from a point to an element. Numbers pass through rounded, whose offset keeps values near
// half a hundredth steady: 1.125 and 1.12499 both give 1.13.
std::string rounded(double x) {
  char text[40];
  std::snprintf(text, sizeof text, " %g", std::floor(x * 100 + 0.5137) / 100 + 0.0);
  return text;
}

geo::Extent DrawnHouse::boxOf(const eng::Element& e) const {
  geo::Extent box;
  const geo::Trf home = *site_.inverse();
  for (const geo::SolidPtr& solid : eng::solidsOf(e)) box.add(*solid, home);  // also of rooms, which are not seen
  // The shape counts only when no solid gave a box; the box stays empty if there is neither.
  if (const geo::RepPtr shape = box.isEmpty() ? eng::shapeNow(e) : nullptr) box.add(*shape, home);
  return box;
}
const eng::Element* DrawnHouse::findAround(const eng::ARuntimeClass& of, const DB::XYZ& point, int storey) const {
  const geo::Vec there = geo::toVec(point) + geo::Vec{0, 0, says.elevation(storey)};
  const eng::Element* found = nullptr;
  double least = INFINITY;
  document->native().elements().each(of, [&](const eng::Element& e) {
    const geo::Extent box = boxOf(e);
    const geo::Vec size = box.max - box.min;
    // The smallest box around the point wins, so a door is found before a larger thing around it.
    // Of equal boxes the first one stays.
    if (!box.contains(there) || size.x * size.y * size.z >= least) return;
    found = &e;
    least = size.x * size.y * size.z;
  });
  if (!found) throw std::runtime_error("There is none in storey " + std::to_string(storey));
  return found;
}

bool isTold(const eng::Element& e) {
  return std::ranges::any_of(houseTrades(), [&](const HouseTrade* trade) { return trade->tells && trade->tells(e); });
}

std::map<std::string, HouseFacts> DrawnHouse::look() const {
  const eng::ADocument& model = document->native();
  std::map<std::string, HouseFacts> all;
  const auto nameOf = [&](DB::ElementId id) {
    const eng::Element* e = model.find(id);
    return e ? e->getName() : "nothing";
  };
  model.elements().each([&](const eng::Element& e) {
    // What the house was copied from changes, too, where groups say so.
    const DB::ElementId group = e.getWhole().groupId;
    // Ids up to given_ were there before the house. An element in a group counts only if its group
    // is newer, too.
    if (!(e.getWhole().id() > given_) || !(group == DB::ElementId() || group > given_)) return;
    const geo::Extent box = boxOf(e);
    if (box.isEmpty() && !isTold(e)) return;
    const auto* line = eng::cast<eng::CurveElem>(&e);
    if (line && line->kind == eng::CurveElementType::RoomSeparation) return;  // it may miss a wall: rooms tell the rest
    std::string place = std::string(e.getRuntimeClass().name) + " " + nameOf(e.typeId) + " on " + nameOf(e.levelId);
    if (!box.isEmpty())
      for (const geo::Vec& p : {box.min, box.max}) place += rounded(p.x) + rounded(p.y) + rounded(p.z) + ";";
    // Elements with the same key share one entry, and an element without facts still leaves its
    // key.
    HouseFacts& facts = all[place];
    for (const Ref<DB::Parameter>& p : wrap<DB::Element>(&e)->get_Parameters()) {
      const std::string name = p->get_Definition()->get_Name();
      if (p->get_StorageType() == DB::StorageType::Double) facts.insert(name + rounded(p->AsDouble()));
      if (p->get_StorageType() == DB::StorageType::ElementId) facts.insert(name + " " + nameOf(p->AsElementId()));
    }
    for (const HouseTrade* trade : houseTrades())
      if (trade->look) trade->look(*this, e, facts);
  });
  return all;
}

}  // namespace Vantrel::Tarsil
