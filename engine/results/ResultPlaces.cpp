/*
 * Finds where results lie on the shapes of the model, and carries them along when those are
 * mirrored. groundOf turns a primitive into a curve, a laid-out face or nothing; pointsOf places
 * samples on that ground, and spreadOf spreads them over a face. Faces and spreads are kept in
 * laid_, and groundOf is what renews an entry, so it has to run before spreadOf. A mirroring takes
 * two steps: noteMirror writes down the mirrored places while the old shape stands, and hold looks
 * them up on the new one.
 */
#include "engine/results/ResultPlaces.h"
#include "engine/links/LinkedModel.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// Notes in mirrored_ may stay behind; hold looks the manager up again before it uses them.
void ResultPlaces::gone(const Element& manager) {
  std::erase_if(laid_, [&](const auto& entry) { return entry.first.first == manager.id(); });
}

void SpatialFieldManager::noteMirror(const ChosenIds& going, const geo::Trf& by) const {
  document().overview<ResultPlaces>().noteMirror(*this, going, by);
}

// Places on a face or curve are parameters, which can mean other places on the new shape. So they
// are kept as points in the model, already mirrored.
void ResultPlaces::noteMirror(const SpatialFieldManager& manager, const ChosenIds& going, const geo::Trf& by) {
  for (const auto& [number, on] : manager.primitives) {
    if (on.on.path.empty() || !going.has(on.on.path[0])) continue;
    const std::optional<ResultGround> ground = groundOf(manager, number);
    for (const auto& [result, samples] : on.results) {
      const FieldDomainPoints& where = samples->where();
      if (!ground || where.on == FieldDomainPoints::On::Model || where.points.empty()) continue;
      Mirrored& made = mirrored_.emplace_back(Mirrored{{manager.id(), number}, result, {}, {}, {}});
      for (const ResultPoint& p : pointsOf(*samples, *ground)) made.points.push_back(by.point(p.at));
      if (!ground->face) continue;
      const auto at = [&](double u, double v) { return by.point(ground->face->at(ground->face->flat({u, v}))); };
      // One point stands for a whole line, its other parameter taken from the first sample. With
      // that at (1, 5), the lines u = 1 and u = 2 are noted by the mirrored places of (1, 5) and
      // (2, 5).
      for (const double u : where.uLines) made.uLines.push_back(at(u, where.points[0].y));
      for (const double v : where.vLines) made.vLines.push_back(at(where.points[0].x, v));
    }
  }
}

// Whatever has not gone there after all keeps its places.
std::vector<ElementId> ResultPlaces::hold(bool) {
  // The list is emptied first, so a note is tried once and then forgotten, also when it is skipped
  // below.
  for (const Mirrored& m : std::exchange(mirrored_, {})) {
    const auto* manager = document_.find<SpatialFieldManager>(m.on.first);
    const std::optional<ResultGround> ground = manager ? groundOf(*manager, m.on.second) : std::nullopt;
    if (!ground || (!ground->face && !ground->curve) || !document_.isModifiable()) continue;
    bool isThere = true;
    // Gives the parameters of the nearest place on the new ground, and clears isThere if that
    // place is not the point itself.
    const auto find = [&](Vec point) {
      const Vec2 flat = ground->face ? ground->face->nearest(point) : Vec2{ground->curve->closest(point).parameter, 0};
      isThere &= near(ground->face ? ground->face->at(flat) : ground->curve->at(flat.u).point, point, geo::kEqual);
      return ground->face ? ground->face->parametersOf(flat) : flat;
    };
    const auto& results = manager->primitives.find(m.on.second)->second.results;
    const auto samples = results.find(m.result);
    // With another count, the noted points no longer belong to the samples one to one.
    if (samples == results.end() || samples->second->size() != m.points.size()) continue;
    FieldDomainPoints where{samples->second->where().on, {}, {}, {}};
    for (const Vec point : m.points) {
      const Vec2 uv = find(point);
      where.points.push_back({uv.u, uv.v, 0});
    }
    // One point off the new ground is enough to leave the result as it was. Lines are looked up
    // only after this, so they cannot prevent the move.
    if (!isThere) continue;
    for (const Vec point : m.uLines) where.uLines.push_back(find(point).u);
    for (const Vec point : m.vLines) where.vLines.push_back(find(point).v);
    std::ranges::sort(where.uLines), std::ranges::sort(where.vLines);
    // The right side of an assignment is evaluated first, so samples is read before edit opens the
    // manager for writing.
    document_.edit(*manager)->primitives[m.on.second].results[m.result] = samples->second->movedTo(std::move(where));
  }
  return {};
}

std::optional<ResultGround> ResultPlaces::groundOf(const SpatialFieldManager& manager, int primitive) {
  const auto entry = manager.primitives.find(primitive);
  if (entry == manager.primitives.end()) return {};
  const FieldPrimitive& on = entry->second;
  if (on.curve) return ResultGround{*on.curve, nullptr};
  if (on.on.path.empty() && !on.face) return ResultGround();
  Laid now;
  if (on.face) now.kept = on.face;
  else {
    const Target target = follow(manager.document(), on.on);
    if (!target.element) return {};
    if (!on.on.name) {  // the curve that the element follows
      const CurvePtr& own = target.element->getCurve();
      return own ? std::optional(ResultGround{own->transformed(target.trf), nullptr}) : std::nullopt;
    }
    const auto found = geo::locate(target.element->getGeometry(), target.within);
    if (!found) return {};
    now.placed = target.trf * found->trf;
    if (const auto* curve = std::get_if<geo::Curve>(&found->node->shape))
      return ResultGround{curve->transformed(now.placed), nullptr};
    now.solid = found->as<geo::SolidPtr>();
    if (found->face < 0) return ResultGround{now.solid->curve(found->edge).transformed(now.placed), nullptr};
    now.number = found->face;
  }
  // With a mesh of its own, the primitive leaves solid, number and placement at their defaults, so
  // the mesh alone decides.
  Laid& known = laid_[{manager.id(), primitive}];
  const bool isSame = known.face && known.solid == now.solid && known.number == now.number &&
                      known.placed.isNear(now.placed) && known.kept.isSameAs(now.kept);
  if (!isSame) {
    now.face = std::make_shared<const ResultFace>(
        std::make_shared<const FaceMesh>(now.kept ? *now.kept : FaceMesh::of(*now.solid, now.number, now.placed)));
    // The new entry has no spreads yet, so moving it in also drops those made on the old face.
    known = std::move(now);
  }
  return ResultGround{{}, known.face};
}

// Gives one point for each sample in the same order, so a place in this list is also the number of
// the sample; Spread relies on that. Points given in the model keep their place even when it is
// off the ground.
std::vector<ResultPoint> ResultPlaces::pointsOf(const Samples& samples, const ResultGround& ground) {
  using On = FieldDomainPoints::On;
  std::vector<ResultPoint> all;
  all.reserve(samples.size());
  for (const Vec& p : samples.where().points) {
    ResultPoint& made = all.emplace_back(ResultPoint{p});
    if (ground.face) {
      made.on = samples.where().on == On::Face ? ground.face->flat({p.x, p.y}) : ground.face->nearest(p);
      made.out = ground.face->normal(made.on);
      if (samples.where().on == On::Face) made.at = ground.face->at(made.on);
    } else if (ground.curve) {
      const double parameter = samples.where().on == On::Curve ? p.x : ground.curve->closest(p).parameter;
      made.on.u = ground.curve->length(ground.curve->start(), parameter);
      if (samples.where().on == On::Curve) made.at = ground.curve->at(parameter).point;
    }
  }
  return all;
}

// The primitive and the result must exist, and the ground must come fresh from groundOf: only the
// samples are compared here, not the face.
std::shared_ptr<const Spread> ResultPlaces::spreadOf(const SpatialFieldManager& manager, int primitive, int result,
                                                     const ResultGround& ground) {
  const FieldPrimitive& on = manager.primitives.find(primitive)->second;
  const Shared<Samples>& samples = on.results.find(result)->second;
  Laid::Of& known = laid_[{manager.id(), primitive}].spreads[result];
  if (known.spread && known.samples.isSameAs(samples)) return known.spread;
  std::vector<Vec2> points;
  for (const ResultPoint& p : pointsOf(*samples, ground)) points.push_back(p.on);
  known = {samples, std::make_shared<const Spread>(*ground.face, points)};
  return known.spread;
}

}  // namespace Vantrel::Engine
