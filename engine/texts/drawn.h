// Texts and their leaders on a drawing.
#pragma once
#include "engine/drawing/Notes.h"
#include "engine/texts/Writing.h"

namespace Vantrel::Engine {

Lettering letteringOf(const Text& letters, double scale);  // in the model, at a scale
void draw(Notes& notes, const Pen& pen, const Writing& writing);
void coverGround(Notes& notes, const Writing& writing);  // so that nothing shines through its box

}  // namespace Vantrel::Engine
