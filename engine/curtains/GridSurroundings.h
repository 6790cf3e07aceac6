// What has a part in the face of a grid besides the element that it lies on: the openings of a glazed roof, the
// neighbours of a wall. They come and go without a word to the grid: so that names those that it has heard of.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class CGDriver;

class GridSurroundings final : public Overview {
  ADocument& document_;
  bool isOpen_ = false;           // a shaft has changed since all was up to date
  kvx::set<ElementId> carriers_;  // on which grids lie, or have lain
  kvx::set<ElementId> changed_;   // since all was up to date, what may stand beside these
  kvx::set<ElementId> renewed_;   // grids that lie on others
  void note(const Element& e);
public:
  explicit GridSurroundings(ADocument& document) : document_(document) {}
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  std::vector<ElementId> hold(bool again) override;
  kvx::set<ElementId> around(const CGDriver& grid) const;
};

}  // namespace Vantrel::Engine
