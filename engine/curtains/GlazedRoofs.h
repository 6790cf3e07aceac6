// The openings in glazed roofs. Shafts come and go without a word to roofs; but panels stand in those or do not, so
// their grids name the openings that they have heard of.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class CGDriver;

class GlazedRoofs final : public Overview {
  ADocument& document_;
  bool isOpen_ = false;  // a shaft has changed since all was up to date
  void note(const Element& e);
public:
  explicit GlazedRoofs(ADocument& document) : document_(document) {}
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  std::vector<ElementId> hold(bool again) override;
  kvx::set<ElementId> openingsOver(const CGDriver& grid) const;  // none: it lies on no roof
};

}  // namespace Vantrel::Engine
