// What families are built of: solids that are drawn out, turned, blended or swept from sketches, and voids that cut.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"
#include "engine/styles/FamElemVisibility.h"

namespace Vantrel::Engine {

namespace geo {
class Solid;
}
class Sketch;
class SketchPlane;

class GenSweep : public ElementClass<GenSweep, Element> {
public:
  FIELD(bool, isCutting);  // a void
  FIELD(bool, isVisible, true, BuiltInParameter::IS_VISIBLE_PARAM);
  FIELD(FamElemVisibility, visibility);
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::MATERIAL_ID_PARAM});
  FIELD(ElementId, subcategoryId, {}, Link::Uses);    // invalid: its family's
  FIELD(ElementId, combinationId, {}, Link::Shapes);  // in which it is joined to others, or cuts them

  // Draws outlines or a path for it, in a new sketch with that number. They must lie in the plane.
  const Sketch& draw(const SketchPlane& plane, std::span<const geo::Curve> curves, int number = 0) const;

  using Solids = std::vector<std::shared_ptr<const geo::Solid>>;
  const Solids& getSolids() const { return solids_; }  // several where its sketch has loops side by side
  ElementId getCategoryId() const override;
  geo::RepPtr getGeometry() const override;
  bool canBeMoved() const override { return true; }
  bool hasOwnPlace() const override { return true; }
  void regenerate(ADocument& document) const override;  // refuses measures that make no solid
  static void properties(Properties<GenSweep>& p);
protected:
  virtual Solids makeSolids() const { return {}; }
private:
  mutable Solids solids_;
};

}  // namespace Vantrel::Engine
