// Takes what a view shows from the document, in one go and on the thread that the document belongs to.
#pragma once
#include "engine/drawing/Scene.h"

namespace Vantrel::Engine {

class DBView;

Scene takeScene(const DBView& view);
Scene takeScene(const DBView& view, const DBView& settings);  // as it would look with those of a template

}  // namespace Vantrel::Engine
