// What has a part in the face of a grid besides the element that it lies on: the openings of a glazed roof, which it
// names, and whatever that element meets or is cut by. They come and go without a word to the grid.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

class CGDriver;

class GridSurroundings final : public Holder {
  ADocument& document_;
  bool isOpen_ = false;            // a shaft has changed since all was up to date
  kvx::set<ElementId> carriers_;   // on which grids lie, or have lain
  kvx::set<ElementId> concerned_;  // grids whose faces may have changed since then
  kvx::set<ElementId> fronts_;     // of walls with other neighbours since then
  bool areFrontsOpen_ = false;     // one of them has changed
  bool isUpToDate_ = false;        // all is: now a face that is not there is gone
  void note(const Element& e);
public:
  explicit GridSurroundings(ADocument& document) : Holder(Turn::GridSurroundings), document_(document) {}
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  void reshaped(ElementId id) override;
  std::vector<ElementId> hold(bool again) override;
  // While a wall and its neighbours are moved one after the other, it may lack a face that it has again afterwards.
  bool mayFindItsFace(const CGDriver& grid) const;
  kvx::set<ElementId> around(const CGDriver& grid) const;
};

}  // namespace Vantrel::Engine
