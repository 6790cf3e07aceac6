// A model as it stands in this document: that of the document itself, or one that its links show.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/box.h"
#include "engine/links/TxlLink.h"

namespace Vantrel::Engine {

struct ModelPlace {
  ADocument* model;
  const TxlLinkInstance* link = nullptr;  // of this document; null: it is the document's own model
  int number = -1;                        // tells the models behind one link apart: those that a linked one links
  geo::Trf trf{};                         // from the model into the document
  std::vector<ElementId> path{};          // the links that lead there

  // All that one link shows, its own model first. Links that lead back end there.
  static std::vector<ModelPlace> behind(const TxlLinkInstance& link);
  // The document's own, and those of links that bound its rooms; or of all links.
  static std::vector<ModelPlace> in(ADocument& document, bool onlyBounding = true);

  geo::Outline into(const geo::Outline& box) const;  // a box of the document, in the model
  geo::Vec into(const geo::Vec& point) const { return link ? trf.inverse()->point(point) : point; }
  // Of a linked model, all counts that stands in its last phase, with the main one of each design option.
  static bool stands(const Element& linked);
  // The element of the document under which something there is known, and its number behind that. None: it is its own.
  ElementId idOf(const Element& e) const;
  ElementId linkedIdOf(const Element& e) const { return link ? e.id() : ElementId(); }
};

// What bounds a room there: its boundary names the element, or the link behind which that stands.
struct Bounding {
  const Element* element = nullptr;  // null: it is gone
  ModelPlace place{nullptr};
  static Bounding find(const ADocument& document, const geo::Origin& side);
};

}  // namespace Vantrel::Engine
