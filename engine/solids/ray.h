// What a ray comes upon: the faces that it passes, from either side.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

struct Ray {
  Vec from, way;  // of unit length
  bool meets(const Outline&) const;
};

// Adds a pick for each place where the ray passes a face of the shape, with its distance and its point.
void addPicks(std::vector<Pick>& all, const Extract& shape, const Ray&, const Trf& placed = {});

}  // namespace Vantrel::Engine::geo
