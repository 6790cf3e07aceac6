// How a model is written for other programs. Each object is handed to the export that it is named after.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Exchange.h"
#include "runtime/Guid.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct DWGExportOptions;
struct DXFExportOptions;
struct IFCExportOptions;
struct ImageExportOptions;
struct KDRWExportOptions;
}
namespace Vantrel::Tarsil::DB {

class Document;
class PropertyLine;

// --- drawings with layers

class KDRWExportOptions : public Owning<Vantrel::Engine::KDRWExportOptions> {  // what both kinds share
public:
  using Owning::Owning;
  PROPERTY(PropOverrideMode, PropOverrides);
  String get_LayerMapping() const;  // a file that says which layer each category has; empty: they are named like it
  void set_LayerMapping(const String& LayerMapping);
  PROPERTY(DB::LineScaling, LineScaling);
  PROPERTY(ExportColorMode, Colors);
  PROPERTY(SolidGeometry, ExportOfSolids);
  PROPERTY(KeshObjectPreference, KeshPreference);
  PROPERTY(ExportUnit, TargetUnit);
  PROPERTY(bool, SharedCoords);    // those of the site, not of the model
  PROPERTY(bool, ExportingAreas);  // rooms and areas as outlines
  PROPERTY(KDRWVersion, FileVersion);
  PROPERTY(bool, ForcedHLR);  // hidden lines are left out, whatever the view says
  static std::vector<String> GetPredefinedSetupNames(const Ref<Document>& document);
};

class DWGExportOptions : public KDRWExportOptions {
public:
  using Engine = Vantrel::Engine::DWGExportOptions;
  using KDRWExportOptions::KDRWExportOptions;
  DWGExportOptions();
  explicit DWGExportOptions(const Ref<DWGExportOptions>& option);  // a copy
  PROPERTY(bool, MergedViews);                                     // a sheet and its views in one file
  // Those that the document keeps under a name; null when it has no such setup.
  static Ref<DWGExportOptions> GetPredefinedOptions(const Ref<Document>& document, const String& setup);
};

class DXFExportOptions : public KDRWExportOptions {
public:
  using Engine = Vantrel::Engine::DXFExportOptions;
  using KDRWExportOptions::KDRWExportOptions;
  DXFExportOptions();
  explicit DXFExportOptions(const Ref<DXFExportOptions>& option);  // a copy
  static Ref<DXFExportOptions> GetPredefinedOptions(const Ref<Document>& document, const String& setup);
};

// --- other drawings and models

class CADExportOptions : public Object {
protected:
  CADExportOptions() = default;
};

class DGNExportOptions : public CADExportOptions {
public:
  STORED(String, TemplateFile, "");
  STORED(String, LayerMapping, "");
  STORED(SolidGeometry, ExportOfSolids, SolidGeometry::Polymesh);
};

class DWFExportOptions : public CADExportOptions {
public:
  STORED(bool, ExportingAreas, false);
  STORED(bool, MergedViews, false);
  STORED(bool, ExportObjectData, false);
  STORED(bool, StopOnError, false);
  STORED(ExportPaperFormat, PaperFormat, ExportPaperFormat::Default);
  STORED(bool, PortraitLayout, false);
  STORED(DWFImageFormat, ImageFormat, DWFImageFormat::Lossless);
  STORED(DWFImageQuality, ImageQuality, DWFImageQuality::Default);
};
class DWFXExportOptions : public DWFExportOptions {};

class SATExportOptions : public CADExportOptions {};

class FBXExportOptions : public Object {
public:
  STORED(bool, StopOnError, false);
};

class GBXMLExportOptions : public Object {};

class BuildingSiteExportOptions : public Object {
public:
  STORED(Ref<DB::PropertyLine>, PropertyLine, nullptr);
  STORED(double, PropertyLineOffset, 0);
  STORED(double, AreaPerPerson, 0);
  STORED(double, TotalGrossArea, 0);
  STORED(int, TotalOccupancy, 0);
};

// --- pictures

class ImageExportOptions : public Owning<Vantrel::Engine::ImageExportOptions> {
public:
  using Owning::Owning;
  ImageExportOptions();
  PROPERTY(ZoomFitType, ZoomType);
  PROPERTY(int, Zoom);       // percent of the size on paper
  PROPERTY(int, PixelSize);  // of the side that is to fit
  PROPERTY(FitDirectionType, FitDirection);
  PROPERTY(DB::ImageResolution, ImageResolution);
  PROPERTY(ImageFileType, ShadowViewsFileType);    // for views with surfaces and shadows
  PROPERTY(ImageFileType, HLRandWFViewsFileType);  // for views of lines
  PROPERTY(String, ViewName);                      // of the image, when it stays in the project
  PROPERTY(String, FilePath);                      // has to be set; several views add their names to it
  PROPERTY(bool, ShouldCreateWebSite);             // a page that shows all of them
  PROPERTY(DB::ExportRange, ExportRange);
  void SetViewsAndSheets(const std::vector<ElementId>& viewsAndSheets);  // for a SetOfViews
  std::vector<ElementId> GetViewsAndSheets() const;
  static bool IsValidFileName(const String& filePath);
  static bool IsValidForSaveToProjectAsImage(const Ref<ImageExportOptions>& options, const Ref<Document>& doc);
};

// --- building models

class IFCExportOptions : public Owning<Vantrel::Engine::IFCExportOptions> {
public:
  using Owning::Owning;
  IFCExportOptions();
  explicit IFCExportOptions(const Ref<IFCExportOptions>& from);  // a copy
  PROPERTY(IFCVersion, FileVersion);
  PROPERTY(bool, CurrentViewOnly);         // what the view of the filter shows
  PROPERTY(bool, WallAndColumnSplitting);  // by storeys
  PROPERTY(bool, ExportBaseQuantities);
  String get_FamilyMappingFile() const;  // says what each category becomes
  void set_FamilyMappingFile(const String& FamilyMappingFile);
  PROPERTY(int, SpaceBoundaryLevel);  // 0: none; 1: each face of a room; 2: split by what lies behind
  ElementId get_FilterViewId() const;
  void set_FilterViewId(ElementId FilterViewId);
  void Assign(const Ref<IFCExportOptions>& sourceOptions);
};

class ExportUtils : public Object {
public:
  // Stands for the element in the files of other programs: the same in each copy of the document and in every export.
  static Guid GetExportId(const Ref<Document>& document, ElementId elementId);
};

}  // namespace Vantrel::Tarsil::DB
