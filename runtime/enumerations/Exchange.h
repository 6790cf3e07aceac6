// What can be chosen when a model is written for other programs, or their files are brought in. Numbers as in files.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// --- drawings with layers

ENUM(KDRWVersion, Default, R2000, R2004, R2007, R2010 = 16)
ENUM(PropOverrideMode, ByEntity, ByLayer, NewLayer)  // where lines that differ from their category say so
// Who makes dashes as long as on paper: the lines themselves, the scale of the file, or the sheets that show it.
ENUM(LineScaling, ViewScale, ModelSpace, PaperSpace)
// IndexColors: the nearest of the numbered colours. TrueColor: as they are, but not in R2000.
ENUM(ExportColorMode, IndexColors, TrueColor)
ENUM(SolidGeometry, Polymesh, ACIS)
ENUM(KeshObjectPreference, Object, Geometry)
// Default: metres where the document is metric, else feet.
ENUM(ExportUnit, Default, Inch, Foot, Millimeter, Centimeter, Meter)
ENUM(ExportSheetType, ST_Current, ST_Visible, ST_Select)
ENUM(TextTreatment, Exact, Approximate)

// --- drawings as pages

ENUM(ExportPaperFormat, Default, ANSI_A, ANSI_B, ANSI_C, ANSI_D, ANSI_E, ISO_A4, ISO_A3, ISO_A2, ISO_A1, ISO_A0, ISO_B4,
     ISO_B3, ISO_B2, ISO_B1, ARCH_A, ARCH_B, ARCH_C, ARCH_D, ARCH_E, ARCH_E1, ARCH_E2, ARCH_E3)
ENUM(DWFImageFormat, Lossless, Lossy)
ENUM(DWFImageQuality, Default = 10, Low, Medium, High)

// --- pictures

// FitToPage: so many pixels along one side. Zoom: so many percent of the size on paper.
ENUM(ZoomFitType, FitToPage, Zoom)
// Along which side the pixels are counted.
ENUM(FitDirectionType, Horizontal, Vertical)
ENUM(ImageResolution, DPI_72, DPI_150, DPI_300, DPI_600)
ENUM(ImageFileType, BMP, JPEGLossless, JPEGMedium, JPEGSmallest, PNG, TARGA, TIFF)
// The first two give the active view as a whole.
ENUM(ExportRange, CurrentView, VisibleRegionOfCurrentView, SetOfViews)

// --- building models

ENUM(IFCVersion, Default, IFCBCA = 8, IFC2x2, IFC2x3, IFCCOBIE = 17)

// --- what is brought in

// Default: as the file says.
ENUM(ImportUnit, Default, Foot, Inch, Meter, Decimeter, Centimeter, Millimeter)
ENUM(ImportColorMode, Preserved, Inverted, BlackAndWhite)
// What of the drawing comes to the given point: its origin or its middle. Shared: it lies as in the site's coordinates.
ENUM(ImportPlacement, Origin = 1, Centered, Shared)
ENUM(BoxPlacement, Center, TopLeft, TopRight, BottomRight, BottomLeft)

}  // namespace Vantrel::Tarsil::DB
