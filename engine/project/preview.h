// The picture that a file shows of its document.
#pragma once

namespace Vantrel::Engine {

class ADocument;
// Of the view that the document's settings name, or that was chosen for one save. Where nothing has changed, the
// picture stays, unless the settings want it anew.
void drawPreview(ADocument& document);

}  // namespace Vantrel::Engine
