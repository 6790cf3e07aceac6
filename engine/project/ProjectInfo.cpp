/*
 * Checks the views chosen for a document's preview and for its opening before they are stored, and
 * throws without changing anything when one does not fit.
 */
#include "engine/project/ProjectInfo.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

bool DocumentPreviewSettings::isViewIdValidForPreview(const ADocument& document, ElementId viewId) {
  const auto* view = document.find<DBView>(viewId);
  // The empty id passes without a view, so that the choice can be taken back.
  return viewId == ElementId() || (view && view->canBePrinted());
}
void DocumentPreviewSettings::setPreviewViewId(ElementId id) {
  if (!isViewIdValidForPreview(document(), id))
    throw ArgumentException("The view cannot be the preview of this document.", "previewViewId");
  previewViewId = id;
}

bool InitialViewSettings::isAcceptableStartingView(ElementId id) const {
  const auto* view = document().find<DBView>(id);
  // The rule is looser than for the preview: the view need not be printable, only exist and be no
  // template.
  return id == ElementId() || (view && !view->isTemplate);
}
void InitialViewSettings::setViewId(ElementId id) {
  if (!isAcceptableStartingView(id)) throw ArgumentException("The document cannot be opened with this view.", "viewId");
  viewId = id;
}

}  // namespace Vantrel::Engine
