// The shapes of panels and mullions, which their types give them for their places. Equal places of one type share one
// shape, for as long as somebody shows it.
#pragma once
#include <map>
#include "engine/curtains/GridFace.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/region.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilySymbol;
class SysMullionFamSym;

class FittedShapes final : public Overview {
  struct Key {
    std::vector<std::int64_t> place;
    std::vector<std::pair<ElementId, ParameterValue>> own;  // values that the instance has for itself
    auto operator<=>(const Key&) const = default;
  };
  const ADocument& document_;
  std::map<ElementId, std::map<Key, std::weak_ptr<const geo::Rep>>> known_;  // by types
  // Where something has changed since somebody asked: what stands in a grid fits its neighbours there, and on ridges
  // and hips those in the next grid of the same host.
  kvx::set<ElementId> grids_, hosts_;
  void forget(const Element& e);
  geo::RepPtr find(const FamilySymbol& type, Key key, const ParameterValues& own, FunctionRef<geo::RepPtr()> make);
public:
  explicit FittedShapes(const ADocument& document) : document_(document) {}
  void changed(const Element& e) override { forget(e); }
  void gone(const Element& e) override { forget(e); }
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  // Where a panel stands, along x and up, its foot at 0; or a mullion, whose line lies at x = 0.
  // Null: nothing can be made there.
  geo::RepPtr get(const FamilySymbol& type, std::vector<geo::Region> place, const ParameterValues& own);
  // A mullion of any profile, seen along its line; its bars reach from one height to another.
  geo::RepPtr get(const SysMullionFamSym& type, geo::Region profile, std::vector<geo::Interval> bars,
                  const ParameterValues& own);
};

}  // namespace Vantrel::Engine
