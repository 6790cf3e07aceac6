/*
 * Draws one view of a document as a PNG and keeps it in the document's file data until something
 * calls for a new one. drawPreview decides whether to draw and from which view; pictureOf does the
 * drawing.
 */
#include "engine/project/preview.h"
#include "engine/document/IApplication.h"
#include "engine/paper/paint.h"
#include "engine/project/ProjectInfo.h"
#include "engine/views/DBView.h"
#include "engine/views/Page.h"

namespace Vantrel::Engine {

static std::string pictureOf(const DBView& view) {
  constexpr double kDots = 512;  // along its longer side
  const Page page = takePage(view);
  const double side = std::max(page.size.u, page.size.v);
  if (!(side > 0)) return {};  // it shows nothing
  // Page sizes count in feet, hence the 12: a longer side of 2 gives 512 / 24, about 21.3 dots per
  // inch.
  const double dotsPerInch = kDots / (side * 12);
  return toPng(draw(page, dotsPerInch), dotsPerInch);
}

void drawPreview(ADocument& document) {
  const auto* settings = document.only<DocumentPreviewSettings>();
  const bool chosen = document.file.previewViewId != ElementId();
  const bool anew = chosen || !settings || settings->forceUpdatePreview || document.isModified();
  if (!anew && !document.file.preview.empty()) return;
  const auto* view = document.find<DBView>(chosen     ? document.file.previewViewId
                                           : settings ? settings->previewViewId
                                                      : ElementId());
  // Emptied first, so that without a view, or after a failed drawing, no outdated picture stays;
  // an empty one is also tried again next time.
  document.file.preview.clear();
  if (view) try {
      document.file.preview = pictureOf(*view);
    } catch (const std::exception& x) {  // the document is worth more than its picture
      document.application().writeJournal("The preview could not be drawn: " + std::string(x.what()));
    }
}

}  // namespace Vantrel::Engine
