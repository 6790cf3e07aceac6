// The model as views in space show it, for programs that render and animate.
#pragma once
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

// An FBX file as text, in centimetres with y up: a node for each element, named by it, in the colours of its materials.
void exportFbx(const DBView3d& view, const std::string& path);

}  // namespace Vantrel::Engine
