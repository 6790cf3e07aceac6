/*
 * Holds an energy model together with an index from its spaces to their surfaces, and lets it be
 * emptied or transformed later. It also gives the centroid of a loop and translates kinds of
 * openings.
 */
#include "engine/energy/EnergyDetailModel.h"

namespace Vantrel::Engine {

using geo::Vec;

Vec Polyloop::getCentroid() const {
  const Vec out = unit(areaVector(points));
  Vec sum;
  double all = 0;
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    // Twice the signed area of one triangle of a fan from the first point. Triangles that turn
    // against the loop count as negative, so concave loops come out right, and the factor of two
    // cancels in the division. The loop must have an area. A rectangle of 2 by 1 from the origin
    // has two triangles of size 2 and gives (1, 0.5).
    const double size = dot(cross(points[i] - points[0], points[i + 1] - points[0]), out);
    sum += (points[0] + points[i] + points[i + 1]) * (size / 3);
    all += size;
  }
  return sum / all;
}

// A surface between two spaces is listed under both. The numbers in spaces must be indices into
// model.spaces, whose size sets that of surfacesOf.
LivingEnergyModel::LivingEnergyModel(EnergyModel made) : model(std::move(made)), surfacesOf(model.spaces.size()) {
  for (std::size_t i = 0; i < model.surfaces.size(); ++i)
    for (const int space : model.surfaces[i].spaces) surfacesOf[std::size_t(space)].push_back(int(i));
}

EnergyDetailModel::EnergyDetailModel(ADocument& document, const EnergyModelOptions& options)
    : living_(new LivingEnergyModel(EnergyModel::of(document, options))),
      document_(&document) {}
void EnergyDetailModel::destroy() {
  // Copied before the old model is replaced, so that the empty one keeps the options.
  const EnergyModelOptions options = get().model.options;
  living_ = Owner(new LivingEnergyModel());
  get().model.options = options;
}
bool EnergyDetailModel::transform() const {
  const ADocument* document = document_.ptr();
  if (document) get().model.transform(*document);
  return document;
}

analysis::EnergyAnalysisOpeningType kindOf(analysis::gbXMLOpeningType type) {
  using enum analysis::EnergyAnalysisOpeningType;
  // Indexed by the value of the gbXML type, so the entries must follow the order of that
  // enumeration: value 2 gives Skylight.
  static constexpr analysis::EnergyAnalysisOpeningType kinds[]{Window, Window, Skylight, Skylight, Door, Door, Air};
  return kinds[std::size_t(type)];
}

}  // namespace Vantrel::Engine
