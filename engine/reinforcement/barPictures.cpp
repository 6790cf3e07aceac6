// How bars show: as lines, as solids where a view asks for them, and as dots where it cuts them.
#include "engine/reinforcement/BarSet.h"
#include "engine/reinforcement/Region.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec;

static void setNamed(Arr<ElementId>& views, ElementId view, bool is) {
  views.removeIf([&](ElementId id) { return id == view; });
  if (is) views.appendOne(view);
}
bool Rebar::isInFrontIn(const DBView& view) const { return isInArr(inFrontIn, view.id()); }
void Rebar::setInFrontIn(const DBView& view, bool is) { setNamed(inFrontIn, view.id(), is); }
bool Rebar::isSolidIn(const DBView& view) const { return isInArr(solidIn, view.id()); }
void Rebar::setSolidIn(const DBView& view, bool is) { setNamed(solidIn, view.id(), is); }

// All bars share the shape of the first one.
static geo::RepPtr repeated(const BarSet& set, geo::Rep first) {
  const auto shared = std::make_shared<const geo::Rep>(std::move(first));
  geo::Rep all;
  int number = 0;
  set.layout.eachBar(set.size.diameter, [&](double at) {
    all.nodes.push_back({geo::Instance{ElementId(number++), {}, geo::Trf::move(set.getAxis() * at), shared}});
  });
  return std::make_shared<const geo::Rep>(std::move(all));
}

geo::RepPtr Rebar::getGeometry() const {
  const BarSet set(*this);
  if (!set.bar) return nullptr;
  geo::Rep line;
  for (geo::Curve& c : curvesOf(set.getPieces())) line.nodes.push_back({std::move(c)});
  return repeated(set, std::move(line));
}

geo::Extent Rebar::getExtent() const {
  geo::Extent around;
  const BarSet set(*this);
  if (!set.bar) return around;
  const auto reach = [&](Vec way) { return set.getReach(way); };
  around.add(Vec{-reach({-1, 0, 0}), -reach({0, -1, 0}), -reach({0, 0, -1})});
  around.add(Vec{reach({1, 0, 0}), reach({0, 1, 0}), reach({0, 0, 1})});
  return around;
}

void Rebar::annotate(Notes&) const {}

// --- regions

geo::RepPtr ReinforcementRegion::getGeometry() const {
  geo::Rep rep;
  for (const LaidBar& bar : getBars().bars)
    for (geo::Curve& c : curvesOf(bar.pieces)) rep.nodes.push_back({std::move(c)});
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}
geo::RepPtr ReinforcementRegion::getShapeIn(const DBView&) const { return nullptr; }
geo::Extent ReinforcementRegion::getExtent() const {
  geo::Extent around;
  if (const Element* host = document().find(hostId)) around = host->getExtent();
  return around;
}
void ReinforcementRegion::annotate(Notes&) const {}
std::span<const Check> ReinforcementRegion::getChecks() const { return {}; }

}  // namespace Vantrel::Engine
