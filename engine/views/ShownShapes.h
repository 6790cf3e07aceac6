// What a view shows of the shapes of elements. Its picture draws that, and its outline lies around it.
#pragma once
#include "engine/drawing/Look.h"
#include "engine/solids/graphics.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

class TxlLinkInstance;

class ShownShapes {
  const DBView &view_, &settings_;
  const Look& look_;
public:
  ShownShapes(const DBView& view, const DBView& settings, const Look& look)
      : view_(view),
        settings_(settings),
        look_(look) {}

  static ElementId shownAs(const Element& e);  // the category whose pens it has
  // Of the model, and neither an aid for drawing nor a room: known without its shape.
  static bool mayShow(const Element& e);
  static bool isOfAnalysis(const Element& e);  // lines, loads and supports draw themselves, where the model has them
  geo::RepPtr of(const Element& e) const;      // null: there is none
  bool isHidden(ElementId category, const ADocument& model) const;
  std::uint8_t sideOf(const geo::Trf& placed) const;  // from which the view sees what is placed so
  bool shows(const geo::Node& node, std::uint8_t side, const ADocument& model) const;
  // What stands in a linked model, each element by its own category there.
  using Visit = FunctionRef<void(const Element&, const geo::Rep&, const geo::Trf&)>;
  void eachLinked(const TxlLinkInstance& link, const geo::Rep& rep, const geo::Trf& placed, Visit visit) const;
  double depthOf(const Element& e) const;  // so far behind the plane it is seen
  // A door or window under the plane of a plan, with its wall above it: neither it nor its symbol is seen from there.
  // Nor are those above who looks up.
  bool isBuiltOver(const Element& e, const geo::Rep& shape, const geo::Trf& placed) const;

  // Makes a box in the picture grow around what is seen of the element. False: it has no shape.
  bool measure(const Element& e, geo::Outline& all) const;
};

// What of a solid lies in a section box. A sheet has no inside: it is cut by one side after the other. Null: nothing.
geo::SolidPtr cutToBox(const geo::SolidPtr& solid, const geo::BoundedSpace& box);

}  // namespace Vantrel::Engine
