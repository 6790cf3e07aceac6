#include "engine/solids/ray.h"

namespace Vantrel::Engine::geo {

bool Ray::meets(const Outline& box) const {
  double first = 0, last = Outline::kNowhere;  // where the ray is inside, so far
  for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) {
    const double low = box.min.*axis - kNear - from.*axis, high = box.max.*axis + kNear - from.*axis;
    if (way.*axis == 0) {
      if (low > 0 || high < 0) return false;
      continue;
    }
    const auto [enter, leave] = std::minmax({low / way.*axis, high / way.*axis});
    first = std::max(first, enter);
    last = std::min(last, leave);
  }
  return first <= last;
}

void addPicks(std::vector<Pick>& all, const Extract& shape, const Ray& ray, const Trf& placed) {
  const Trf back = *placed.inverse();
  const Ray inside{back.point(ray.from), unit(back.vector(ray.way))};
  const Curve line = Curve::unboundLine(inside.from, inside.way);
  for (const Node& n : shape.rep->nodes) {
    if (!shape.wanted.shows(n)) continue;
    if (const auto* instance = std::get_if<Instance>(&n.shape))
      addPicks(all, shape.into(*instance), ray, placed * instance->trf);
    const auto* solid = std::get_if<SolidPtr>(&n.shape);
    if (!solid || !inside.meets((*solid)->outline())) continue;
    for (int f = 0; f < (*solid)->faces(); ++f)
      for (const Hit& hit : (*solid)->hits(f, line)) {
        if (hit.parameter < -kNear || (*solid)->where(f, hit.uv).at == Place::outside) continue;
        Extract face = shape.at(n).ofFace(f);
        const auto reference = referenceTo(face);
        face.lasting = reference.has_value();  // without a name it is not found again
        const Vec point = placed.point(hit.point);
        all.push_back({reference.value_or(Reference{shape.path, {}}), shape.document, face, placed,
                       distance(ray.from, point), point, hit.uv});
      }
  }
}

}  // namespace Vantrel::Engine::geo
