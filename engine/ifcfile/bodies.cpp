// What products show. Thousands may share one shape: it is read twice at most, and moved to where each of them stands.
#include <algorithm>
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/ifcfile/prisms.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

// Reads the bodies of products, and moves those already read to where other products stand.
// getBody asks getShared for the shape and its place; getPlaced then either has readBody read it,
// or takes the kept body, which levelWay and placed bring over. Points are kept as they lie at one
// place, so that place is kept with them.
static void place(std::vector<std::vector<Curve>>& loops, const Trf& by) {
  for (std::vector<Curve>& loop : loops)
    for (Curve& c : loop) c = c.transformed(by);
}
static IFCBody placed(IFCBody body, const Trf& by) {
  for (Vec& p : body.points) p = by.point(p);
  place(body.foot, by);
  for (IFCFace& face : body.faces)
    for (std::vector<Vec>& loop : face)
      for (Vec& p : loop) p = by.point(p);
  // What a sweep is drawn out by is a way, not a point: it turns with the body, but must not be
  // shifted.
  for (IFCSweep& sweep : body.sweeps) place(sweep.loops, by), sweep.by = by.vector(sweep.by);
  for (IFCBody::Shell& shell : body.shells)
    if (shell.turn) {
      place(shell.turn->loops, by);
      shell.turn->from = by.point(shell.turn->from), shell.turn->along = by.vector(shell.turn->along);
    }
  return body;
}

// How what stands in one place comes to another without being tilted, mirrored or stretched: then all that has been
// found out about it, as what is its foot, stays true.
static std::optional<Trf> levelWay(const Trf& from, const Trf& to) {
  const std::optional<Trf> back = from.inverse();
  if (!back) return {};
  const Trf way = to * *back;
  if (way.mirrors() || !near(way.z, {0, 0, 1}, 1e-9) || std::abs(way.scale() - 1) > 1e-9) return {};
  // Built anew from the flattened x axis, so that what is upright stays exactly so. A quarter turn
  // gives x = (0, 1, 0) and y = (-1, 0, 0).
  const Vec x = unit(Vec{way.x.x, way.x.y, 0});
  return Trf{x, cross({0, 0, 1}, x), {0, 0, 1}, way.origin};
}

IFCAnyHandle IFCSource::shapeOf(const IFCAnyHandle& product) const {
  const IFCAnyHandle body = representationOf(product, "Body");
  const IFCHandles items = body.hasValue() ? file.getHandles(body, "Items") : IFCHandles();
  return items.empty() ? IFCAnyHandle() : items.size() == 1 ? items[0] : body;
}
std::optional<IFCSource::Shared> IFCSource::getShared(const IFCAnyHandle& product) {
  const IFCAnyHandle shape = shapeOf(product);
  if (!shape.hasValue()) return {};
  if (!file.isA(shape, "IfcMappedItem")) return Shared{shape, getPlace(product)};
  // Products with mapped items of their own meet under the one source; the mapping then has to be
  // part of the place.
  return Shared{need(shape, "MappingSource"), getPlace(product) * mappedBy(shape).to};
}

int IFCSource::countUses(const IFCAnyHandle& product) {
  if (shown_.empty())
    for (const IFCAnyHandle& p : all("IfcProduct")) ++shown_[shapeOf(p)];
  int most = std::max(1, shown_[shapeOf(product)]);
  // Where each product has its own mapped item, shown_ tells 1 for it, and only the count of the
  // source tells more.
  for (const IFCAnyHandle& item : itemsOf(product, "Body"))
    if (file.isA(item, "IfcMappedItem")) most = std::max(most, uses_[file.getHandle(item, "MappingSource")]);
  return most;
}

IFCBody IFCSource::getPlaced(const IFCAnyHandle& shape, const Trf& at, bool isCut, FunctionRef<IFCBody()> read) {
  constexpr std::size_t kMostPoints = 300'000;
  constexpr int kQuicker = 10;  // than to read it
  // The first request only leaves an empty entry, the second reads again and keeps the body, and
  // from the third on it can be moved.
  const auto [place, isFirst] = bodies_.try_emplace({shape, isCut});
  if (isFirst) return read();
  if (const auto& known = place->second)
    if (const std::optional<Trf> way = levelWay(known->at, at)) {
      spend(std::int64_t(known->body.points.size()) / kQuicker);
      if (IFCBody body = placed(known->body, *way); areInReach(body.faces)) return body;
    }
  IFCBody body = read();
  // Beyond the limit all entries go, the empty ones too, and the count starts again with this
  // body.
  if (keptPoints_ += body.points.size(); keptPoints_ > kMostPoints) {
    bodies_.clear();
    keptPoints_ = body.points.size();
  }
  // Looked up by its key again, since clear() may have made the iterator from above invalid.
  bodies_[{shape, isCut}] = KnownBody{at, body};
  return body;
}

IFCBody IFCSource::getBody(const IFCAnyHandle& product, bool isCut) {
  beginShape();
  const std::optional<Shared> shared = getShared(product);
  const auto read = [&] { return readBody(product, isCut); };
  IFCBody body = shared ? getPlaced(shared->shape, shared->at, isCut, read) : read();
  // Set after the shape is there, as products that share one may differ in material.
  body.substance = getSubstance(product);
  return body;
}

IFCBody IFCSource::readBody(const IFCAnyHandle& product, bool isCut) {
  IFCBody body{.isCut = isCut};
  const IFCHandles items = itemsOf(product, "Body");
  for (const IFCAnyHandle& item : items) addItem(body, item, getPlace(product));
  // One foot can stand for several pieces only if all are sweeps over the same one; a single shell
  // among them is enough to drop it.
  if (body.sweeps.size() + body.shells.size() > 1 && !(body.isSwept() && haveOneFoot(body.sweeps))) body.foot.clear();
  // Such a product has no shape to be known by, so getBody reads it anew at each call.
  if (items.empty())  // it is made of layers that have bodies of their own
    for (const IFCAnyHandle& part : getParts(product))
      if (file.isA(part, "IfcBuildingElementPart"))
        for (const IFCAnyHandle& item : itemsOf(part, "Body")) addItem(body, item, getPlace(part));
  if (isCut) findPrisms(body);
  return body;
}

}  // namespace Vantrel::Engine
