#include "engine/project/ProjectInfo.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

bool DocumentPreviewSettings::isViewIdValidForPreview(const ADocument& document, ElementId viewId) {
  return viewId == ElementId() || document.find<DBView>(viewId);
}
void DocumentPreviewSettings::setPreviewViewId(ElementId id) {
  if (!isViewIdValidForPreview(document(), id))
    throw ArgumentException("The view cannot be the preview of this document.", "previewViewId");
  previewViewId = id;
}

bool InitialViewSettings::isAcceptableStartingView(ElementId id) const {
  return id == ElementId() || document().find<DBView>(id);
}
void InitialViewSettings::setViewId(ElementId id) {
  if (!isAcceptableStartingView(id)) throw ArgumentException("The document cannot be opened with this view.", "viewId");
  viewId = id;
}

}  // namespace Vantrel::Engine
