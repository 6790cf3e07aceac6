/*
 * Passes the values of the drawing, picture and IFC options on to fields of an engine struct that
 * the options object owns. The DXF, IFC and image exports are handed that struct itself, so what
 * is set here is what the engine reads. DWG and DXF options share one base class but hold the
 * struct of their own kind, and can also be filled from a setup that a document keeps under a
 * name. GetExportId stands apart: it asks the engine for the id that stands for an element in
 * exported files.
 */
#include "interface/DB/exchange/ExportOptions.h"
#include "engine/exchange/options.h"
#include "interface/core/elements.h"
#include "interface/core/Property.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

// --- drawings with layers

PROPERTY_OF(KDRWExportOptions, PropOverrideMode, PropOverrides, propOverrides)
String KDRWExportOptions::get_LayerMapping() const { return get<&Engine::layerMapping>(this); }
void KDRWExportOptions::set_LayerMapping(const String& LayerMapping) {
  set<&Engine::layerMapping>(this, ARG(LayerMapping));
}
// The type has the same name as the property, so it is written with its namespace; ImageResolution
// and ExportRange below do the same.
PROPERTY_OF(KDRWExportOptions, DB::LineScaling, LineScaling, lineScaling)
PROPERTY_OF(KDRWExportOptions, ExportColorMode, Colors, colors)
PROPERTY_OF(KDRWExportOptions, SolidGeometry, ExportOfSolids, exportOfSolids)
PROPERTY_OF(KDRWExportOptions, KeshObjectPreference, KeshPreference, keshPreference)
PROPERTY_OF(KDRWExportOptions, ExportUnit, TargetUnit, targetUnit)
PROPERTY_OF(KDRWExportOptions, bool, SharedCoords, sharedCoords)
PROPERTY_OF(KDRWExportOptions, bool, ExportingAreas, exportingAreas)
PROPERTY_OF(KDRWExportOptions, KDRWVersion, FileVersion, fileVersion)
PROPERTY_OF(KDRWExportOptions, bool, ForcedHLR, forcedHLR)
std::vector<String> KDRWExportOptions::GetPredefinedSetupNames(const Ref<Document>& document) {
  return call(
      [](const eng::ADocument& of) {
        // One list serves both kinds of drawing, since predefined looks up DWG and DXF options in
        // the same ExportSetup.
        const std::vector<std::string> names = eng::ExportSetup::getPredefinedSetupNames(of);
        return std::vector<String>(names.begin(), names.end());
      },
      ARG(document));
}

// Those of a setup, with what only this kind of drawing has.
template<class P, class... More> static Ref<P> predefined(const Arg<Ref<Document>>& document, const Arg<String>& setup,
                                                          More eng::ExportSetup::*... more) {
  return call(
      [&](const eng::ADocument& of, const std::string& name) {
        const eng::ExportSetup* found = eng::ExportSetup::find(of, name);
        // The braces fill the engine struct by position: the shared options first, then the extra
        // members in the order given. For DWG that is the options and mergedViews, for DXF the
        // options alone. A name without a setup gives null and no exception.
        return found ? copyOut<P>({found->options, found->*more...}) : nullptr;
      },
      document, setup);
}

// Engine is the DWG struct here, as the alias in this class hides the one of the base. The base
// holds it by its shared part, so the accessors above work on it too, and MergedViews finds its
// own field.
DWGExportOptions::DWGExportOptions() : KDRWExportOptions(make<Engine>()) {}
DWGExportOptions::DWGExportOptions(const Ref<DWGExportOptions>& option)
    : KDRWExportOptions(make<Engine>(ARG(option))) {}
PROPERTY_OF(DWGExportOptions, bool, MergedViews, mergedViews)
Ref<DWGExportOptions> DWGExportOptions::GetPredefinedOptions(const Ref<Document>& document, const String& setup) {
  return predefined<DWGExportOptions>(ARG(document), ARG(setup), &eng::ExportSetup::mergedViews);
}

DXFExportOptions::DXFExportOptions() : KDRWExportOptions(make<Engine>()) {}
DXFExportOptions::DXFExportOptions(const Ref<DXFExportOptions>& option)
    : KDRWExportOptions(make<Engine>(ARG(option))) {}
Ref<DXFExportOptions> DXFExportOptions::GetPredefinedOptions(const Ref<Document>& document, const String& setup) {
  return predefined<DXFExportOptions>(ARG(document), ARG(setup));
}

// --- pictures

ImageExportOptions::ImageExportOptions() : Owning(make<Engine>()) {}
PROPERTY_OF(ImageExportOptions, ZoomFitType, ZoomType, zoomType)
PROPERTY_OF(ImageExportOptions, int, Zoom, zoom)
PROPERTY_OF(ImageExportOptions, int, PixelSize, pixelSize)
PROPERTY_OF(ImageExportOptions, FitDirectionType, FitDirection, fitDirection)
PROPERTY_OF(ImageExportOptions, DB::ImageResolution, ImageResolution, imageResolution)
PROPERTY_OF(ImageExportOptions, ImageFileType, ShadowViewsFileType, shadowViewsFileType)
PROPERTY_OF(ImageExportOptions, ImageFileType, HLRandWFViewsFileType, hLRandWFViewsFileType)
PROPERTY_OF(ImageExportOptions, String, ViewName, viewName)
PROPERTY_OF(ImageExportOptions, String, FilePath, filePath)
PROPERTY_OF(ImageExportOptions, bool, ShouldCreateWebSite, shouldCreateWebSite)
PROPERTY_OF(ImageExportOptions, DB::ExportRange, ExportRange, exportRange)
void ImageExportOptions::SetViewsAndSheets(const std::vector<ElementId>& viewsAndSheets) {
  set<&Engine::viewsAndSheets>(this, ARG(viewsAndSheets));
}
std::vector<ElementId> ImageExportOptions::GetViewsAndSheets() const { return get<&Engine::viewsAndSheets>(this); }
// Static, so a name can be tried before there are any options; the rule itself is the engine's.
bool ImageExportOptions::IsValidFileName(const String& filePath) {
  return call([](const std::string& path) { return Engine::isValidFileName(path); }, ARG(filePath));
}
bool ImageExportOptions::IsValidForSaveToProjectAsImage(const Ref<ImageExportOptions>& options,
                                                        const Ref<Document>& doc) {
  return call([](const Engine& given,
                 const eng::ADocument& document) { return Engine::isValidForSaveToProjectAsImage(given, document); },
              ARG(options), ARG(doc));
}

// --- building models

IFCExportOptions::IFCExportOptions() : Owning(make<Engine>()) {}
IFCExportOptions::IFCExportOptions(const Ref<IFCExportOptions>& from) : Owning(make<Engine>(ARG(from))) {}
PROPERTY_OF(IFCExportOptions, IFCVersion, FileVersion, fileVersion)
PROPERTY_OF(IFCExportOptions, bool, CurrentViewOnly, currentViewOnly)
PROPERTY_OF(IFCExportOptions, bool, WallAndColumnSplitting, wallAndColumnSplitting)
PROPERTY_OF(IFCExportOptions, bool, ExportBaseQuantities, exportBaseQuantities)
String IFCExportOptions::get_FamilyMappingFile() const { return get<&Engine::familyMappingFile>(this); }
void IFCExportOptions::set_FamilyMappingFile(const String& FamilyMappingFile) {
  set<&Engine::familyMappingFile>(this, ARG(FamilyMappingFile));
}
PROPERTY_OF(IFCExportOptions, int, SpaceBoundaryLevel, spaceBoundaryLevel)
ElementId IFCExportOptions::get_FilterViewId() const { return get<&Engine::filterViewId>(this); }
void IFCExportOptions::set_FilterViewId(ElementId FilterViewId) { set<&Engine::filterViewId>(this, ARG(FilterViewId)); }
// Replaces every value of this object at once and leaves the source as it is. Those who already
// hold a reference to this object see the new values, which a copy made with the constructor would
// not give them.
void IFCExportOptions::Assign(const Ref<IFCExportOptions>& sourceOptions) {
  call([&](const Engine& source) { engine(this) = source; }, ARG(sourceOptions));
}

Guid ExportUtils::GetExportId(const Ref<Document>& document, ElementId elementId) {
  return call(
      [](const eng::ADocument& of, ElementId id) {
        // An id that belongs to no element is refused here under the name of its argument, before
        // the engine is asked to derive anything from it.
        requireFound(of, {id}, "elementId");
        return eng::getExportId(of, id);
      },
      ARG(document), ARG(elementId));
}

}  // namespace Vantrel::Tarsil::DB
