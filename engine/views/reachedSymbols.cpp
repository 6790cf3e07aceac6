/*
 * Turns boxes into the coordinates of a view's picture, and tells by their height there whether
 * the symbols of a shape show.
 */
#include "engine/views/reachedSymbols.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

geo::Outline seeBox(const Look& look, const geo::Outline& box) {
  geo::Outline seen;
  // The three bits of corner pick the sides: 5, binary 101, is max x, min y, max z.
  for (int corner = 0; corner < 8 && !box.isEmpty(); ++corner)
    seen.add(look.see(
        {corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y, corner & 4 ? box.max.z : box.min.z}));
  return seen;
}

bool reachesSymbols(const Look& look, const geo::Rep& rep, const geo::Trf& placed) {
  if (!look.cuts) return true;
  geo::Extent around;
  around.add(rep, placed);
  if (around.isEmpty())  // it is a symbol only
    for (const geo::Node& n : rep.symbols) around.add(std::get<geo::Curve>(n.shape).transformed(placed));
  const geo::Outline seen = seeBox(look, around);
  const bool isFlat = seen.max.z - seen.min.z < geo::kSag;
  const double depth = std::min(look.depth, look.symbolDepth);
  // What has height must reach more than 2 * kSag above the far end; flat things need no such
  // margin.
  return (isFlat ? seen.min.z <= 0 : seen.min.z < 0) && seen.max.z > -depth + (isFlat ? 0 : 2 * geo::kSag);
}

}  // namespace Vantrel::Engine
