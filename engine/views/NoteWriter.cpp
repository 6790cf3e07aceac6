/*
 * Carries what elements write into the drawing of a view. With a margin, it goes first to a
 * drawing of its own, and keep() moves that to the common one if it survives the cut at the
 * border; without a margin, notes go straight to the common drawing. The callbacks set in the
 * constructor tell from the settings what is hidden.
 */
#include "engine/views/NoteWriter.h"
#include "engine/paper/border.h"
#include "engine/views/noted.h"

namespace Vantrel::Engine {

static void takeSize(Drawing& paper, const Look& look) { paper.width = look.paper().u, paper.height = look.paper().v; }

NoteWriter::NoteWriter(const DBView& view, const DBView& settings, const Look& look, Drawing& all, PenOf penOf)
    : view_(view),
      all_(all),
      isCropped_(look.margin > 0),
      notes(look, isCropped_ ? own_ : all_, std::move(penOf)) {
  takeSize(all_, look);
  takeSize(own_, look);
  notes.viewId = view.id();
  notes.settingsId = settings.id();
  notes.isHidden = [&settings](ElementId category) { return settings.isElementHidden(category); };
  notes.shows = [&view, &settings](const geo::Reference& noted) { return showsNoted(view, settings, noted); };
  notes.endPart = [this] { keep(); };
}

// A text that is not wholly on the paper is left out, and all that was written with it.
void NoteWriter::keep() {
  if (!isCropped_) return;
  Drawing written = std::exchange(own_, Drawing());
  takeSize(own_, notes.look);
  // The mark of a lost note is cleared first, even if nothing was written, so that it cannot take
  // the next note with it.
  if (!std::exchange(notes.isLost, false) && !written.items.empty() && cutAtBorder(written))
    all_.place(std::move(written), {});
}
void NoteWriter::write(const Element& e) {
  e.annotate(notes);
  keep();
}
void NoteWriter::writeOwn() {
  view_.drawOwn(notes);
  keep();
}

bool isWrittenIn(const DBView& view, const Element& note) {
  const Look look = view.getLook();
  Drawing paper;
  NoteWriter writer(view, view, look, paper, [](ElementId) { return Pen(); });
  writer.write(note);
  return !paper.items.empty() || !writer.notes.beside.items.empty() || !writer.notes.colored.empty();
}

}  // namespace Vantrel::Engine
