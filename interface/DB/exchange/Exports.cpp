// Views as files: pictures, and drawings for other programs.
#include <filesystem>
#include "engine/application/Events.h"
#include "engine/application/TarsilApplication.h"
#include "engine/exchange/exportFbx.h"
#include "engine/exchange/exportFiles.h"
#include "engine/exchange/exportGbxml.h"
#include "engine/exchange/exportMassGbxml.h"
#include "engine/exchange/exportSite.h"
#include "engine/exchange/exportViews.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/site/PropertyLine.h"
#include "foundation/letters.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/views/ViewKinds.h"
#include "runtime/files/fileName.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ADocument, eng::TarsilApplication;

// Either limit is enough to refuse: the one on the document, or the temporary one that the
// application keeps for the API. Callers ask this first, so a limited document is told before a
// wrong folder or view.
static void requireExportable(const ADocument& document) {
  if (document.isLimited(ADocument::Exporting) ||
      TarsilApplication::of(document).isAPITempLimited(ADocument::Exporting))
    throw InvalidOperationException("Export is temporarily disabled.", FunctionId::ofMember());
}

// The folder must be there, and the name may lead to no other one.
static void requireTarget(const std::string& folder, const std::string& name) {
  // An empty folder is caught first, since is_directory would also say no and lead to the other
  // exception. An empty name passes, and the file's name is then left to exportPath.
  if (folder.empty()) throw ArgumentException("NullOrEmpty", "folder", FunctionId::ofMember());
  if (!std::filesystem::is_directory(folder)) throw DirectoryNotFoundException(folder, FunctionId::ofMember());
  if (!name.empty() && !isFileName(name))
    throw ArgumentException("Contains invalid characters", "name", FunctionId::ofMember());
}
static void requirePrintable(const ADocument& document, const std::vector<ElementId>& views) {
  if (views.empty())
    throw ArgumentException("non empty list of views must be provided", "views", FunctionId::ofMember());
  for (const ElementId id : views) {
    // Null when the id belongs to no view, so a wall gets the same answer as a view that cannot be
    // printed. One such id refuses the whole list.
    const auto* view = document.find<eng::DBView>(id);
    if (!view || !view->canBePrinted())
      throw ArgumentException("CanBePrinted = false", "views", FunctionId::ofMember());
  }
}

// Says what is about to be written, and how it ended.
static eng::Err announced(ADocument& document, const std::string& path, ImportExportFileFormat format,
                          FunctionRef<eng::Err()> write) {
  TarsilApplication& application = TarsilApplication::of(document);
  // The call of raise is an argument of perform, so listeners hear of the export before write can
  // start. The report afterwards carries the status in which it ended.
  return application.perform(
      "Export " + path, application.raise<eng::FileExportingEventArgs>(&document, path, format), write,
      [&](auto status) { application.report<eng::FileExportedEventArgs>(&document, status, path, format); });
}

void Document::ExportImage(const Ref<ImageExportOptions>& options) const {
  call(
      [&](const eng::ImageExportOptions& wanted) {
        ADocument& document = engine(this);
        requireExportable(document);
        const eng::Err err = announced(document, wanted.filePath, ImportExportFileFormat::Image,
                                       [&] { return eng::exportImage(document, wanted); });
        // Cancelling gets an exception of its own, so it is picked out before requireDone sees the
        // other results.
        if (err == eng::Err::Cancelled) throw OperationCanceledException("The export was cancelled.");
        requireDone(err, "Failed to export image due to an error with the inputs.");
      },
      ARG(options));
}

ElementId Document::SaveToProjectAsImage(const Ref<ImageExportOptions>& options) {
  return call(
      [&](const eng::ImageExportOptions& wanted) {
        return change(engine(this), "The image could not be saved.", [&] {
          // The image becomes part of the document, so it is made inside a change. An empty id
          // means that the engine made none, and it is turned into an exception so that the caller
          // does not get an id that leads nowhere.
          const ElementId made = eng::saveToProjectAsImage(engine(this), wanted);
          if (made == ElementId())
            throw ArgumentException("The options do not name one view.", "options", FunctionId::ofMember());
          return made;
        });
      },
      ARG(options));
}

bool Document::Export(const String& folder, const String& name, const std::vector<ElementId>& views,
                      const Ref<DXFExportOptions>& options) const {
  return call(
      [&](const std::string& in, const std::string& called, const std::vector<ElementId>& ids,
          const eng::DXFExportOptions* given) {
        ADocument& document = engine(this);
        // All checks come before announced, so listeners are not told of an export that is refused
        // for its arguments.
        requireExportable(document);
        requireTarget(in, called);
        requirePrintable(document, ids);
        // The lambda ends in None whenever exportDxf returns, so a failure in there can only show
        // as an exception. Null options stand for the default ones.
        return announced(document, eng::exportPath(document, in, called, ".dxf"), ImportExportFileFormat::DXF, [&] {
                 eng::exportDxf(document, in, called, ids, given ? *given : eng::DXFExportOptions());
                 return eng::Err::None;
               }) == eng::Err::None;
      },
      ARG(folder), ARG(name), ARG(views), OPTIONAL(options));
}

// A bare nullptr would fit the DXF and the DWG options equally well, and the call would not
// compile. This overload takes it and chooses DXF with the default options.
bool Document::Export(const String& folder, const String& name, const std::vector<ElementId>& views,
                      std::nullptr_t) const {
  return Export(folder, name, views, Ref<DXFExportOptions>());
}

// --- sets of views

static std::vector<ElementId> viewsIn(const ADocument& document, const Ref<ViewSet>& views) {
  if (!views) throw ArgumentNullException("views", "Value cannot be null.", FunctionId::ofMember());
  const std::vector<ElementId> ids = idsOf(views);
  requirePrintable(document, ids);
  return ids;
}

bool Document::Export(const String& folder, const String& name, const Ref<ViewSet>& views,
                      const Ref<FBXExportOptions>& options) const {
  return call([&] {
    ADocument& document = engine(this);
    requireExportable(document);
    const std::vector<ElementId> ids = viewsIn(document, views);
    // Each view is tested before the first file is begun, so a plan at the end of the set does not
    // leave half an export behind.
    for (const ElementId id : ids)
      if (!document.find<eng::DBView3d>(id)) throw ArgumentException("Not View3D", "views");
    requireTarget(folder, name);
    const std::string path = eng::exportPath(document, folder, name, ".fbx");
    eng::ExportFiles files(path, ids.size());
    return announced(document, path, ImportExportFileFormat::FBX, [&] {
             eng::Err outcome = eng::Err::None;
             // Each view has a try of its own, so one failure does not keep the others from being
             // written. Of three views with a bad second one, the first and third are exported,
             // the message goes to the journal and the method returns false. With StopOnError the
             // exception leaves at once and the third is not tried. Null options count as not
             // stopping.
             for (const ElementId id : ids) try {
                 const auto& view = document.at<eng::DBView3d>(id);
                 eng::exportFbx(view, files.next(view, ".fbx"));
               } catch (const ApplicationException& x) {
                 if (options && options->get_StopOnError()) throw;
                 document.application().writeJournal(x.get_Message());
                 outcome = eng::Err::Failed;
               }
             return outcome;
           }) == eng::Err::None;
  });
}

bool Document::Export(const String& folder, const String& name, const Ref<IFCExportOptions>& options) const {
  return call(
      [&](const std::string& in, const std::string& called, const eng::IFCExportOptions* given) {
        ADocument& document = engine(this);
        requireExportable(document);
        requireTarget(in, called);
        const std::string path = eng::exportPath(document, in, called, ".ifc");
        return announced(document, path, ImportExportFileFormat::IFC, [&] {
                 exportIFC(document, path, given ? *given : eng::IFCExportOptions());
                 return eng::Err::None;
               }) == eng::Err::None;
      },
      ARG(folder), ARG(name), OPTIONAL(options));
}

// --- XML files, for those who calculate a building's energy and those who plan the town around it

bool Document::Export(const String& folder, const String& name, const Ref<GBXMLExportOptions>&) const {
  // The options are not looked at, as their class has no values; null does as well.
  return call(
      [&](const std::string& in, const std::string& called) {
        ADocument& document = engine(this);
        requireExportable(document);
        requireTarget(in, called);
        const std::string path = eng::exportPath(document, in, called, ".xml");
        return announced(document, path, ImportExportFileFormat::GBXML,
                         [&] { return eng::exportGbxml(document, path); }) == eng::Err::None;
      },
      ARG(folder), ARG(name));
}

// There is no result to return, so an outcome other than success has to become an exception
// through requireDone. The options are taken by reference and not by pointer, so null does not
// stand for defaults as it does in the DXF export.
void Document::Export(const String& folder, const String& name,
                      const Ref<Analysis::MassGBXMLExportOptions>& options) const {
  call(
      [&](const std::string& in, const std::string& called, const eng::MassGBXMLExportOptions& wanted) {
        ADocument& document = engine(this);
        requireExportable(document);
        requireTarget(in, called);
        const std::string path = eng::exportPath(document, in, called, ".xml");
        const eng::Err err = announced(document, path, ImportExportFileFormat::GBXML,
                                       [&] { return eng::exportMassGbxml(document, wanted, path); });
        requireDone(err, "Failed to export gbxml files due to internal errors.");
      },
      ARG(folder), ARG(name), ARG(options));
}

// Gives the engine's element behind an object of the API. One that has been deleted shows up as an
// InvalidObjectException, which is replaced by an ArgumentException so that the caller learns
// which argument was wrong.
template<class P> static auto& requireElement(const ADocument& document, const Ref<P>& object, const char* argName) {
  if (!object) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  try {
    requireIn(document, object, argName);
    return engine(object);
  } catch (const InvalidObjectException&) {  // it has been deleted
    throw ArgumentException("Not a valid element", argName, FunctionId::ofMember());
  }
}

static eng::BuildingSite siteOf(const ADocument& document, const BuildingSiteExportOptions& options) {
  eng::BuildingSite site;
  // Without a property line the offset is not taken over, and so the given one is not checked
  // below either. The line is held as a plain pointer to the document's element, so the site must
  // not outlive it.
  if (const Ref<PropertyLine> line = options.get_PropertyLine()) {
    site.propertyLine = &requireElement(document, line, "options.PropertyLine");
    site.propertyLineOffset = options.get_PropertyLineOffset();
  }
  site.areaPerPerson = options.get_AreaPerPerson();
  site.totalGrossArea = options.get_TotalGrossArea();
  site.totalOccupancy = options.get_TotalOccupancy();
  // The occupancy is turned into a double so that one loop can check all three. Zero passes, and
  // the offset is not in the table, so it may be negative.
  const std::pair<double, const char*> figures[]{{site.areaPerPerson, "options.AreaPerPerson"},
                                                 {site.totalGrossArea, "options.TotalGrossArea"},
                                                 {double(site.totalOccupancy), "options.TotalOccupancy"}};
  for (const auto& [value, argName] : figures)
    if (value < 0) throw ArgumentException("Argument may not be a negative value", argName, FunctionId::ofMember());
  // One sum checks three numbers, since infinity or NaN in any of them makes the sum infinite or
  // NaN. It also catches a NaN that got through the loop, as NaN < 0 is false. Finite numbers
  // whose sum overflows are refused as well, such as two of 1e308.
  if (!std::isfinite(site.propertyLineOffset + site.areaPerPerson + site.totalGrossArea))
    throw ArgumentException("Some of the arguments are not valid", "", FunctionId::ofMember());
  return site;
}

bool Document::Export(const String& folder, const String& name, const Ref<View3D>& view,
                      const Ref<ViewPlan>& grossAreaPlan, const Ref<BuildingSiteExportOptions>& options) const {
  return call(
      [&](const std::string& in, const std::string& called) {
        ADocument& document = engine(this);
        requireExportable(document);
        requireTarget(in, called);
        const eng::DBView3d& shown = requireElement(document, view, "view");
        const eng::DBViewPlan& plan = requireElement(document, grossAreaPlan, "grossAreaPlan");
        // The scheme decides twice: a plan whose id leads to none is refused as no area plan, and
        // one whose scheme is not gross is refused by the next test.
        const auto* scheme = document.find<eng::AreaMeasureElem>(plan.areaSchemeId);
        if (!scheme) throw ArgumentException("Not an Area plan", "grossAreaPlan", FunctionId::ofMember());
        if (!scheme->isGross)
          throw ArgumentException("Not a Gross Building Area Plan", "grossAreaPlan", FunctionId::ofMember());
        // Stays empty when no options are given, so exportSite can tell that from options in which
        // all figures are 0.
        std::optional<eng::BuildingSite> site;
        if (options) site = siteOf(document, *options);
        const std::string path = eng::exportPath(document, in, called, ".xml");
        return announced(document, path, ImportExportFileFormat::Gradex3D, [&] {
                 eng::exportSite(shown, plan, site, path);
                 return eng::Err::None;
               }) == eng::Err::None;
      },
      ARG(folder), ARG(name));
}

// --- formats that nobody can write here. Whoever asks hears so, after the checks that all exports share

static bool refuseFormat(const ADocument& document, const String& folder, const String& name,
                         const Ref<ViewSet>& views) {
  // Ends in an exception whatever is asked; the bool is there so that callers can return the call.
  // The result of viewsIn is dropped, as only its checks are wanted.
  requireExportable(document);
  requireTarget(folder, name);
  viewsIn(document, views);
  throw ApplicationException("NotImplemented", FunctionId::ofMember());
}

bool Document::Export(const String&, const String&, const Ref<ViewSet>&, const Ref<DWFExportOptions>&) const {
  // The return type is written out because the lambda only throws: left to be deduced it would be
  // void, and the method would have no bool to return. Folder, name and views are not checked
  // here.
  return call([&]() -> bool {
    engine(this);
    throw OptionalFunctionalityNotAvailableException(
        "The DWF/DWFx Export module is not available in the installed Tarsil.");
  });
}
bool Document::Export(const String& folder, const String& name, const Ref<ViewSet>& views,
                      const Ref<SATExportOptions>&) const {
  return call([&] { return refuseFormat(engine(this), folder, name, views); });
}
bool Document::Export(const String& folder, const String& name, const Ref<ViewSet>& views,
                      const Ref<DGNExportOptions>& options) const {
  return call([&] {
    // Asked here already, so that a limited document is told before a wrong template; refuseFormat
    // asks once more.
    requireExportable(engine(this));
    const std::string file = options ? std::string(options->get_TemplateFile()) : "";
    // Case does not matter, so "SEED.DGN" passes. The ending is tested before the file is looked
    // for, so a missing "seed.txt" is refused for its ending. With no options or an empty template
    // both tests are passed over.
    if (!file.empty() && !equalIgnoringCase(std::filesystem::path(file).extension().string(), ".dgn"))
      throw ArgumentException("Not DGN template file.", "options.TemplateFile");
    if (!file.empty() && !std::filesystem::exists(file))
      throw ArgumentException("Template file doesn't exist.", "options.TemplateFile");
    return refuseFormat(engine(this), folder, name, views);
  });
}
bool Document::Export(const String& folder, const String& name, const std::vector<ElementId>& views,
                      const Ref<DWGExportOptions>&) const {
  return call(
      [&](const std::string& in, const std::string& called, const std::vector<ElementId>& ids) {
        // The checks are those of the DXF export, in the same order, so wrong arguments lead to
        // the same exceptions. After them the answer is false: nothing is written and no event is
        // raised.
        requireExportable(engine(this));
        requireTarget(in, called);
        requirePrintable(engine(this), ids);
        return false;
      },
      ARG(folder), ARG(name), ARG(views));
}

}  // namespace Vantrel::Tarsil::DB
