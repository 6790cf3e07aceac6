// The vocabularies of printing.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(PrintRange, Current, Visible, Select)  // the view that the user looks at, its visible part, a set of views
ENUM(VirtualPrinterType, None, AdobePDF, DWFWriter, XPSWriter)  // None: it prints on paper
ENUM(PageOrientationType, Portrait, Landscape)
ENUM(PaperPlacementType, Center, Margins)
ENUM(MarginType, NoMargin, PrinterLimit, UserDefined)
ENUM(ZoomType, FitToPage, Zoom)
ENUM(HiddenLineViewsType, VectorProcessing, RasterProcessing)
ENUM(RasterQualityType, Low = 72, Medium = 150, High = 300, Presentation = 600)  // dots per inch
ENUM(ColorDepthType, BlackLine, GrayScale, Color)

}  // namespace Vantrel::Tarsil::DB
