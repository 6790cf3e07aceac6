// What elements write on the drawing of a view. In a cropped one the paper ends at the margin: what runs over is cut
// off or left out here, for notes of all kinds, so that none can run over a sheet.
#pragma once
#include "engine/drawing/Notes.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

class NoteWriter {
  const DBView& view_;
  Drawing& all_;
  const bool isCropped_;
  Drawing own_;  // of the note that is being written, in cropped views
  void keep();
public:
  Notes notes;
  using PenOf = std::function<Pen(ElementId category)>;
  NoteWriter(const DBView& view, const DBView& settings, const Look& look, Drawing& all, PenOf penOf);
  NoteWriter(const NoteWriter&) = delete;
  void write(const Element& e);
  void writeOwn();  // what the view shows besides elements
};

// Whether the picture has anything that this one writes.
bool isWrittenIn(const DBView& view, const Element& note);

}  // namespace Vantrel::Engine
