// Views and sheets as files of their own: pictures, and drawings for other programs.
#pragma once
#include "engine/exchange/options.h"

namespace Vantrel::Engine {

// Failed: the options name no view that can be drawn. Pictures that were written before another one fails stay.
Err exportImage(const ADocument& document, const ImageExportOptions& options);

// The picture of one view, in a view of its own. Invalid: the options do not name one view.
ElementId saveToProjectAsImage(ADocument& document, const ImageExportOptions& options);

// A file for each view; several add their names to that of the file.
void exportDxf(const ADocument& document, const std::string& folder, const std::string& name,
               const std::vector<ElementId>& views, const DXFExportOptions& options);

}  // namespace Vantrel::Engine
