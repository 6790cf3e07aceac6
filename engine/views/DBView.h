// A view of the model: what it shows, and what was hidden in it.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/Documents.h"
#include "runtime/Shapes.h"

namespace Vantrel::Engine {

namespace geo {
struct Pick;
struct Ray;
}
using Tarsil::DB::DetailLevels;

class DBView : public ElementClass<DBView, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::VIEW_NAME, Concerns::Nobody});
  FIELD(kvx::set<ElementId>, hiddenIds, {}, {Link::Names, Concerns::Nobody});
  FIELD(DetailLevels, detailLevel, DetailLevels::Medium, {BuiltInParameter::VIEW_DETAIL_LEVEL, Concerns::Nobody});
  std::string getName() const override { return name; }
  std::optional<geo::Frame> getPlane() const override;  // on which lines are drawn in it: a plan looks down
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::ViewWorkset; }

  bool isElementHidden(ElementId id) const { return hiddenIds.find(id) != hiddenIds.end(); }
  bool canElementBeHidden(ElementId id) const;                  // only what it can show
  bool shows(const Element& e) const;                           // it is not hidden here, and belongs to no other view
  std::vector<geo::Pick> findAlong(const geo::Ray& ray) const;  // faces of what it shows, the nearest first
};

class DBView3d : public ElementClass<DBView3d, DBView> {  // the model in space
public:
  std::optional<geo::Frame> getPlane() const override;  // none
};

}  // namespace Vantrel::Engine
