// How a model is written for other programs, and how their files are brought in. The setups that a document keeps for
// its drawings have names.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/enumerations/Exchange.h"
#include "runtime/Guid.h"

namespace Vantrel::Engine {

using Tarsil::DB::ExportColorMode, Tarsil::DB::ExportRange, Tarsil::DB::ExportUnit, Tarsil::DB::FitDirectionType,
    Tarsil::DB::IFCVersion, Tarsil::DB::ImageFileType, Tarsil::DB::ImageResolution, Tarsil::DB::ImportColorMode,
    Tarsil::DB::ImportPlacement, Tarsil::DB::ImportUnit, Tarsil::DB::KDRWVersion, Tarsil::DB::KeshObjectPreference,
    Tarsil::DB::LineScaling, Tarsil::DB::PropOverrideMode, Tarsil::DB::SolidGeometry, Tarsil::DB::ZoomFitType;

struct KDRWExportOptions {  // drawings with layers
  PropOverrideMode propOverrides = PropOverrideMode::ByEntity;
  std::string layerMapping{};  // a file that says which layer each category has; empty: they are named like it
  LineScaling lineScaling = LineScaling::ViewScale;
  ExportColorMode colors = ExportColorMode::IndexColors;
  SolidGeometry exportOfSolids = SolidGeometry::Polymesh;
  KeshObjectPreference keshPreference = KeshObjectPreference::Geometry;
  ExportUnit targetUnit = ExportUnit::Default;  // as the document shows lengths
  bool sharedCoords = false;                    // those of the site, not of the model
  bool exportingAreas = false;                  // rooms and areas as outlines
  bool forcedHLR = false;                       // hidden lines are left out, whatever the view says
  KDRWVersion fileVersion = KDRWVersion::Default;
  static constexpr auto members() {
    using O = KDRWExportOptions;
    return std::tuple(&O::propOverrides, &O::layerMapping, &O::lineScaling, &O::colors, &O::exportOfSolids,
                      &O::keshPreference, &O::targetUnit, &O::sharedCoords, &O::exportingAreas, &O::forcedHLR,
                      &O::fileVersion);
  }
};
struct DWGExportOptions : KDRWExportOptions {
  bool mergedViews = false;  // a sheet and its views in one file
};
struct DXFExportOptions : KDRWExportOptions {};

struct DWGImportOptions {
  ImportUnit unit = ImportUnit::Default;  // as the file says
  ImportColorMode colorMode = ImportColorMode::Preserved;
  ImportPlacement placement = ImportPlacement::Centered;
  bool thisViewOnly = false, orientToView = true, visibleLayersOnly = false;
  double customScale = 1;  // where the unit does not say it
  XYZ refPoint;
  kvx::set<std::string> layerSelection;  // none: all
  Arr<int> lineWeights;
};

struct ImageExportOptions {
  ZoomFitType zoomType = ZoomFitType::FitToPage;
  int zoom = 100;       // percent of the size on paper
  int pixelSize = 512;  // along the direction that is to fit
  FitDirectionType fitDirection = FitDirectionType::Horizontal;
  ImageResolution imageResolution = ImageResolution::DPI_72;
  ImageFileType shadowViewsFileType = ImageFileType::PNG;    // of views with surfaces and shadows
  ImageFileType hLRandWFViewsFileType = ImageFileType::PNG;  // of views with lines alone
  std::string viewName;                                      // of the image that stays in the project
  std::string filePath;                                      // several views add their names to it
  bool shouldCreateWebSite = false;                          // a page that shows all pictures
  ExportRange exportRange = ExportRange::CurrentView;
  Arr<ElementId> viewsAndSheets;  // of a SetOfViews

  static bool isValidFileName(const std::string& path);  // its last part can be the name of a file on any machine
  // One picture comes of them, of a view that there is.
  static bool isValidForSaveToProjectAsImage(const ImageExportOptions& options, const ADocument& document);
};

struct IFCExportOptions {
  IFCVersion fileVersion = IFCVersion::Default;
  bool currentViewOnly = false;         // what the view of the filter shows
  bool wallAndColumnSplitting = false;  // by storeys
  bool exportBaseQuantities = false;
  std::string familyMappingFile;  // says what each category becomes; empty: the built-in table does
  int spaceBoundaryLevel = 0;     // 0: none; 1: each face of a room; 2: split by what lies behind
  ElementId filterViewId;
};

// Stands for an element in the files of other programs: the same in each copy of the document, and in every export.
Tarsil::Guid getExportId(const ADocument& document, ElementId id);

// A setup for drawings that the document keeps under a name.
class ExportSetup : public ElementClass<ExportSetup, InternalElement> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(KDRWExportOptions, options, {}, Concerns::Nobody);
  FIELD(bool, mergedViews, {}, Concerns::Nobody);
  std::string getName() const override { return name; }

  static std::vector<std::string> getPredefinedSetupNames(const ADocument& document);  // the eldest first
  static const ExportSetup* find(const ADocument& document, const std::string& name);
  static void addStandard(ADocument& document);  // those of a new project
};

}  // namespace Vantrel::Engine
