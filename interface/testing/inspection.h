// What can be seen of a whole model, to compare its states, and what must hold whatever has been done to it.
#pragma once
#include <sstream>
#include "engine/document/places.h"
#include "engine/solids/extent.h"
#include "engine/views/Page.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using namespace DB;

// The shape of all that follows from what is stored. Sums may be made in another order, so the last digits differ.
// The corners of rooms are found to a shortest curve.
struct Shape : std::vector<double> {
  double slack = 1e-9;
  bool operator==(const Shape& o) const {
    return std::equal(begin(), end(), o.begin(), o.end(),
                      [&](double a, double b) { return a == b || std::abs(a - b) <= slack * (1 + std::abs(a)); });
  }
};
using Shapes = std::map<ElementId, Shape>;
inline Shapes shapes(const Ref<DB::Document>& model) {
  Shapes all;
  model->native().elements().each([&](const eng::Element& e) {
    const auto element = as<Element>(wrap<Element>(&e));
    Shape& mine = all[e.id()];
    if (as<SpatialElement>(element)) mine.slack = eng::geo::kShortCurve;
    if (const auto box = element->get_BoundingBox(nullptr))
      for (const XYZ& p : {box->get_Min(), box->get_Max()}) mine.insert(mine.end(), {p.get_X(), p.get_Y(), p.get_Z()});
    if (const auto geometry = element->get_Geometry(New<Options>()))
      for (const Ref<GeometryObject>& part : geometry->get_Objects())
        if (const auto solid = as<Solid>(part)) mine.push_back(solid->get_Volume());
    for (const Ref<Parameter>& p : element->get_Parameters())
      if (p->get_IsReadOnly() && p->get_StorageType() == StorageType::Double) mine.push_back(p->AsDouble());
  });
  return all;
}
// The elements whose shapes are others, with their classes. What is around them comes first.
inline std::string difference(const eng::ADocument& document, const Shapes& a, const Shapes& b) {
  std::ostringstream text;
  text.precision(17);
  int most = 6;
  for (const auto& [id, shape] : a) {
    const auto other = b.find(id);
    if (other != b.end() && other->second == shape) continue;
    if (most-- == 0) break;
    const eng::Element* e = document.find(id);
    text << id.get_IntegerValue() << ' ' << (e ? e->getRuntimeClass().name : "gone") << ':';
    for (const double number : shape) text << ' ' << number;
    text << " and";
    for (const double number : other == b.end() ? Shape() : other->second) text << ' ' << number;
    text << '\n';
  }
  return text.str().empty() && a.size() != b.size() ? "there are more" : text.str();
}

// What each view shows: so many lines, areas and texts of each category.
using Drawings = std::map<std::pair<ElementId, ElementId>, int>;
inline Drawings drawings(const eng::ADocument& model) {
  Drawings all;
  model.elements().each(eng::classOf<eng::DBView>(), [&](const eng::Element& e) {
    const auto& view = static_cast<const eng::DBView&>(e);
    if (!view.canBePrinted()) return;
    const eng::Drawing drawn = eng::draw(eng::takePage(view), 0);
    for (const eng::Drawing::Item& i : drawn.items) {
      const auto look = std::size_t(i.look);
      ElementId category;
      if (i.kind == eng::Drawing::Kind::Lines) category = drawn.pens[look].category;
      if (i.kind == eng::Drawing::Kind::Area) category = drawn.fills[look].category;
      if (i.kind == eng::Drawing::Kind::Text) category = drawn.texts[look].category;
      ++all[{e.id(), category}];
    }
  });
  return all;
}
inline std::string difference(const Drawings& a, const Drawings& b) {
  std::string text;
  for (const auto& [place, count] : a)
    if (const auto other = b.find(place); other == b.end() || other->second != count)
      text += "view " + std::to_string(place.first.get_IntegerValue()) + ", category " +
              std::to_string(place.second.get_IntegerValue()) + ": " + std::to_string(count) + " and " +
              std::to_string(other == b.end() ? 0 : other->second) + '\n';
  return text.empty() && a.size() != b.size() ? "there are more" : text;
}

// Elements that are not found where they stand.
inline std::string lostInSearches(eng::ADocument& model) {
  std::string lost;
  eng::Places& places = model.overview<eng::Places>();
  model.elements().each([&](const eng::Element& e) {
    const eng::geo::Outline box = e.getRuntimeClass().internal ? eng::geo::Outline() : e.getExtent();
    for (const eng::geo::Vec corner : {box.min, box.max})
      if (const auto near = places.findNear(eng::geo::Outline{corner, corner}.grown(eng::geo::kNear));
          !box.isEmpty() && !std::binary_search(near.begin(), near.end(), e.id()))
        lost += e.getRuntimeClass().name + ' ' + std::to_string(e.id().get_IntegerValue()) + ' ';
  });
  return lost;
}

// Elements that name others which do not know them as their users.
inline std::string lostUsers(const eng::ADocument& model) {
  std::map<ElementId, std::set<ElementId>> users;  // by whom they use
  model.elements().each([&](const eng::Element& e) {
    for (const eng::Field& link : e.getRuntimeClass().links)
      link.eachId(e, [&](ElementId id) {
        if (model.find(id)) users[id].insert(e.id());
      });
  });
  std::string lost;
  for (auto& [target, all] : users) {
    model.elements().eachUser(target, [&](const eng::Element& user, const eng::Field&) { all.erase(user.id()); });
    for (const ElementId id : all)
      lost += model.find(id)->getRuntimeClass().name + ' ' + std::to_string(id.get_IntegerValue()) + " of " +
              model.find(target)->getRuntimeClass().name + ' ' + std::to_string(target.get_IntegerValue()) + '\n';
  }
  return lost;
}

}  // namespace Vantrel::Tarsil
