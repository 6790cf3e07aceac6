// Which bodies of a scene anybody can see.
#pragma once
#include "engine/drawing/Foreground.h"
#include "engine/drawing/Scene.h"

namespace Vantrel::Engine {

struct SeenBodies {
  const Look look;
  Foreground foreground;      // large faces that are seen from there
  std::vector<char> areSeen;  // each body; some may be hidden nevertheless
  SeenBodies(const Scene& scene, const Look& from);
};

geo::Outline outlineOf(const Scene::Body& body);  // a box around it in the model, perhaps a larger one

}  // namespace Vantrel::Engine
