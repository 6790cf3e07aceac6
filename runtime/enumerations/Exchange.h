// What can be chosen when a model is written for other programs, or their files are brought in. Numbers as in files.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// --- drawings with layers

ENUM(KDRWVersion, Default, R2000, R2004, R2007, R2010 = 16)
ENUM(PropOverrideMode, ByEntity, ByLayer, NewLayer)  // where lines that differ from their category say so
ENUM(LineScaling, ViewScale, ModelSpace, PaperSpace)
ENUM(ExportColorMode, IndexColors, TrueColor)
ENUM(SolidGeometry, Polymesh, ACIS)
ENUM(KeshObjectPreference, Object, Geometry)
ENUM(ExportUnit, Default, Inch, Foot, Millimeter, Centimeter, Meter)
ENUM(ExportSheetType, ST_Current, ST_Visible, ST_Select)
ENUM(TextTreatment, Exact, Approximate)

// --- drawings as pages

ENUM(ExportPaperFormat, Default, ANSI_A, ANSI_B, ANSI_C, ANSI_D, ANSI_E, ISO_A4, ISO_A3, ISO_A2, ISO_A1, ISO_A0, ISO_B4,
     ISO_B3, ISO_B2, ISO_B1, ARCH_A, ARCH_B, ARCH_C, ARCH_D, ARCH_E, ARCH_E1, ARCH_E2, ARCH_E3)
ENUM(DWFImageFormat, Lossless, Lossy)
ENUM(DWFImageQuality, Default = 10, Low, Medium, High)

// --- pictures

ENUM(ZoomFitType, FitToPage, Zoom)
ENUM(FitDirectionType, Horizontal, Vertical)
ENUM(ImageResolution, DPI_72, DPI_150, DPI_300, DPI_600)
ENUM(ImageFileType, BMP, JPEGLossless, JPEGMedium, JPEGSmallest, PNG, TARGA, TIFF)
ENUM(ExportRange, CurrentView, VisibleRegionOfCurrentView, SetOfViews)

// --- building models

ENUM(IFCVersion, Default, IFCBCA = 8, IFC2x2, IFC2x3, IFCCOBIE = 17)

// --- what is brought in

ENUM(ImportUnit, Default, Foot, Inch, Meter, Decimeter, Centimeter, Millimeter)
ENUM(ImportColorMode, Preserved, Inverted, BlackAndWhite)
ENUM(ImportPlacement, Origin = 1, Centered, Shared)
ENUM(BoxPlacement, Center, TopLeft, TopRight, BottomRight, BottomLeft)

}  // namespace Vantrel::Tarsil::DB
