/*
 * Turns views into image files, DXF files or a picture view in the document. For images the
 * options are checked first; then each view is taken as a page, drawn at the dots per inch that
 * the options ask for and written in the format that its shading calls for. For DXF the options
 * become one set of DxfOptions, each view gets a copy with its own place, and drawPages brings the
 * finished drawings to writeDxf. Both kinds of file take their paths from ExportFiles.
 */
#include "engine/exchange/exportViews.h"
#include <fstream>
#include "engine/categories/Category.h"
#include "engine/document/ADocument.h"
#include "engine/exchange/exportFiles.h"
#include "engine/exchange/roomOutlines.h"
#include "engine/files/xml.h"
#include "engine/paper/dxf.h"
#include "engine/paper/images.h"
#include "engine/paper/paint.h"
#include "engine/site/GeoLocation.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/activeView.h"
#include "engine/views/drawPages.h"
#include "engine/views/Page.h"
#include "engine/views/Sheet.h"
#include "engine/views/ViewKinds.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

// --- pictures

struct PictureKind {
  ImageFileType type;
  const char* ending;
  ImageFormat format;
  int quality;
};
static constexpr PictureKind pictureKinds[]{
    {ImageFileType::BMP, ".bmp", ImageFormat::Bmp, 0},
    {ImageFileType::JPEGLossless, ".jpg", ImageFormat::Jpeg, 100},
    {ImageFileType::JPEGMedium, ".jpg", ImageFormat::Jpeg, 80},
    {ImageFileType::JPEGSmallest, ".jpg", ImageFormat::Jpeg, 50},
    {ImageFileType::PNG, ".png", ImageFormat::Png, 0},
    {ImageFileType::TARGA, ".tga", ImageFormat::Targa, 0},
    {ImageFileType::TIFF, ".tif", ImageFormat::Tiff, 0},
};

// Indexed by the number of imageResolution, so the order matters.
static constexpr double resolutions[]{72, 150, 300, 600};

// Has to hold before dotsPerInch is called, which does not check its index into resolutions. A
// negative resolution would turn into a huge std::size_t and is refused too.
static bool isSized(const ImageExportOptions& options) {
  return options.zoomType == ZoomFitType::Zoom
             ? options.zoom > 0 && std::size_t(options.imageResolution) < std::size(resolutions)
             : options.pixelSize > 0;
}
// Paper is measured in feet. A zoom of 50 at 150 dots gives 75 dots per inch; 2400 pixels fitted
// to paper 2 feet wide give 2400 / 24 = 100.
static double dotsPerInch(const ImageExportOptions& options, geo::Vec2 paper) {
  if (options.zoomType == ZoomFitType::Zoom)
    return resolutions[std::size_t(options.imageResolution)] * options.zoom / 100;
  const double side = options.fitDirection == FitDirectionType::Horizontal ? paper.u : paper.v;
  return options.pixelSize / (12 * side);
}

// Those that the options name; none when one of them cannot be drawn.
static std::vector<const DBView*> viewsOf(const ADocument& document, const ImageExportOptions& options) {
  std::vector<const DBView*> views;
  // Any range other than SetOfViews means the active view alone. A view that is not found enters
  // the list as null, so that the test below sees it and rejects the list.
  if (options.exportRange != ExportRange::SetOfViews) views.push_back(getActiveView(document));
  else
    for (const ElementId id : options.viewsAndSheets) views.push_back(document.find<DBView>(id));
  const auto cannot = [](const DBView* view) {  // a schedule cannot be printed, but makes a picture
    return !view || !(view->canBePrinted() || (view->getViewType() == ViewType::Schedule && !view->isTemplate));
  };
  if (std::any_of(views.begin(), views.end(), cannot)) views.clear();
  return views;
}

// In an address a # begins a fragment, a ? a query and a % an escape: "Plan #2.png" becomes "Plan
// %232.png". Other characters stay as they are.
static std::string inUrl(const std::string& file) {  // a name with a # or a % in it is still one name
  std::string out;
  for (const char c : file) {
    char escape[4];
    std::snprintf(escape, sizeof escape, "%%%02X", static_cast<unsigned char>(c));
    out += std::string_view("#%?").find(c) == std::string_view::npos ? std::string(1, c) : escape;
  }
  return out;
}

struct Written {
  std::string name, path;
};
static void writeOverview(const std::string& path, const std::string& title, const std::vector<Written>& pictures) {
  replaceFile(path, [&](const std::string& fresh) {
    std::ofstream page(fresh);
    page << "<!DOCTYPE html>\n<html lang=\"en\"><head><meta charset=\"utf-8\"><title>" << toXml(title)
         << "</title></head>\n<body>\n<h1>" << toXml(title) << "</h1>\n";
    for (const Written& p : pictures) {
      // The file name is enough, as the page lies in the same folder as the pictures. Without a
      // slash, npos + 1 is 0 and the whole path is kept.
      const std::string file = p.path.substr(p.path.rfind('/') + 1);
      page << "<h2>" << toXml(p.name) << "</h2>\n<img src=\"" << toXml(inUrl(file)) << "\" alt=\"" << toXml(p.name)
           << "\">\n";
    }
    page << "</body></html>\n";
    // Closing flushes what is still buffered, so a full disk shows in the state of the stream
    // before it is tested.
    page.close();
    if (!page) throw FileAccessException("The file " + path + " could not be written.");
  });
}

Err exportImage(const ADocument& document, const ImageExportOptions& options) {
  const std::vector<const DBView*> views = viewsOf(document, options);
  // The journal names the first of these that is missing. One unusable view has emptied the whole
  // list, so it stops the export before anything is written.
  const char* missing = options.filePath.empty() ? "path"
                        : views.empty()          ? "view to print"
                        : isSized(options)       ? nullptr
                                                 : "size";
  if (missing) {
    document.application().writeJournal(std::string("No image was exported: the options name no ") + missing + ".");
    return Err::Failed;
  }
  std::vector<Written> pictures;
  ExportFiles files(options.filePath, views.size());
  for (const DBView* view : views) {
    const Page page = takePage(*view);
    // One shaded view on the page decides the file type for all of it, so a single export can
    // write files of two types.
    const bool shaded = std::any_of(page.views.begin(), page.views.end(), [](auto& v) { return v.scene.shading.on; });
    const ImageFileType type = shaded ? options.shadowViewsFileType : options.hLRandWFViewsFileType;
    const auto kind = std::find_if(std::begin(pictureKinds), std::end(pictureKinds),
                                   [&](const PictureKind& k) { return k.type == type; });
    if (kind == std::end(pictureKinds)) return Err::Failed;
    const std::string path = files.next(*view, kind->ending);
    const double dots = dotsPerInch(options, page.size);
    writeImage(path, draw(page, dots), dots, kind->format, kind->quality);
    pictures.push_back({view->name, path});
  }
  if (options.shouldCreateWebSite) writeOverview(options.filePath + ".html", document.getFileName(), pictures);
  return Err::None;
}

// Needs exactly one view and a usable size; otherwise it returns an empty id before anything is
// drawn. Without a name in the options, a view called "Level 1" gives "Level 1 picture".
ElementId saveToProjectAsImage(ADocument& document, const ImageExportOptions& options) {
  const std::vector<const DBView*> views = viewsOf(document, options);
  if (views.size() != 1 || !isSized(options)) return {};
  const Page page = takePage(*views[0]);
  const double dots = dotsPerInch(options, page.size);
  const std::string name = options.viewName.empty() ? views[0]->name + " picture" : options.viewName;
  return DBViewAnonDrafting::createFrom(document, name, paint(draw(page, dots), dots));
}

// --- drawings with layers

struct DxfVersion {
  KDRWVersion version;
  const char* word;
};
static constexpr DxfVersion dxfVersions[]{{KDRWVersion::R2000, "AC1015"},
                                          {KDRWVersion::R2004, "AC1018"},
                                          {KDRWVersion::R2007, "AC1021"},
                                          {KDRWVersion::R2010, "AC1024"}};
struct DxfUnit {
  ExportUnit unit;
  double feet;
  int word;
};
static constexpr DxfUnit dxfUnits[]{
    {ExportUnit::Inch, 1.0 / 12, 1},          {ExportUnit::Foot, 1, 2},
    {ExportUnit::Millimeter, kMillimetre, 4}, {ExportUnit::Centimeter, 10 * kMillimetre, 5},
    {ExportUnit::Meter, 1 / kFoot, 6},
};

// A line for each category: its name, a tab, its layer. Subcategories are called as "Doors - Panel cut".
static kvx::map<std::string, std::string> readLayers(const std::string& path) {
  kvx::map<std::string, std::string> layers;
  std::ifstream file(path);
  if (!file) throw FileNotFoundException("The layer mapping " + path + " cannot be read.");
  for (std::string line; std::getline(file, line);) {
    // getline leaves the carriage return of a Windows line end, which would otherwise become part
    // of the layer's name.
    if (line.ends_with('\r')) line.pop_back();
    const std::size_t tab = line.find('\t');
    // Lines without a tab and those that begin with # are passed over. The first tab splits the
    // line, and a later line for the same category replaces an earlier one.
    if (tab != std::string::npos && line[0] != '#') layers[line.substr(0, tab)] = line.substr(tab + 1);
  }
  return layers;
}

// As its line says; else a subcategory goes with its category, and what has no line at all is called as in the model.
// Doors and windows have subcategories of the same names.
static std::string layerOf(const ADocument& document, const kvx::map<std::string, std::string>& layers, ElementId id) {
  const auto category = Category::find(document, id);
  if (!category) return {};
  const auto parent = Category::find(document, category->getParentCategoryId());
  const std::string name = parent ? parent->getName() + " - " + category->getName() : category->getName();
  // With a line for "Doors" alone, "Doors - Panel cut" takes the layer of "Doors"; with no line
  // for either, its layer is called "Doors - Panel cut".
  if (const auto own = layers.find(name); own != layers.end()) return own->second;
  const auto whole = parent ? layers.find(parent->getName()) : layers.end();
  return whole == layers.end() ? name : whole->second;
}

// When nobody has chosen one: the earliest that has the colors.
static KDRWVersion versionOf(const DXFExportOptions& options) {
  if (options.fileVersion != KDRWVersion::Default) return options.fileVersion;
  return options.colors == ExportColorMode::TrueColor ? KDRWVersion::R2004 : KDRWVersion::R2000;
}

static DxfOptions dxfOptions(const ADocument& document, const DXFExportOptions& options) {
  DxfOptions made;
  for (const DxfVersion& v : dxfVersions)
    if (v.version == versionOf(options)) made.version = v.word;
  const bool metric = getAUnits(document).system == Tarsil::DB::DisplayUnit::METRIC;
  const ExportUnit unit = options.targetUnit != ExportUnit::Default ? options.targetUnit
                          : metric                                  ? ExportUnit::Meter
                                                                    : ExportUnit::Foot;
  for (const DxfUnit& u : dxfUnits)
    if (u.unit == unit) made.unit = u.feet, made.insertionUnits = u.word;
  made.overrides = options.propOverrides;
  made.dashes = options.lineScaling;
  // R2000 has no true colors, so they are dropped when that version was chosen expressly.
  made.trueColors = options.colors == ExportColorMode::TrueColor && made.version != std::string("AC1015");
  const auto layers = options.layerMapping.empty() ? kvx::map<std::string, std::string>()
                                                   : readLayers(options.layerMapping);
  // The lambda keeps its own copy of the layers, as the local map ends with this function, but
  // only a reference to the document, which must outlive the options.
  made.layerOf = [&document, layers](ElementId id) { return layerOf(document, layers, id); };
  return made;
}

// The drawing lies in the file as in the model, or as in the coordinates of the site where it is seen from above.
static void placeIn(DxfOptions& file, const Look& look, const GeoLocation* site) {
  // Where the paper's origin lies, measured from the origin of the view's plane in units of the
  // file. If the plane's origin falls 0.5 feet to the right on paper at a scale of 100, the result
  // in feet is -50.
  const geo::Vec2 corner = look.onPaper(geo::Vec2()) * (-look.scale / file.unit);
  file.origin = corner;
  // Only a plane whose normal is within about 2.5 degrees of straight up is turned to the site;
  // sections and elevations keep the corner found above.
  if (!site || look.plane.z().z < 0.999) return;
  const geo::Trf toSite = site->fromInternalTrf();
  const geo::Vec right = toSite.vector(look.plane.x), up = toSite.vector(look.plane.y),
                 origin = toSite.point(look.plane.origin) / file.unit;
  file.angle = std::atan2(right.y, right.x);
  // The corner is measured along the turned axes. With a turn of 90 degrees, right is (0, 1) and
  // up is (-1, 0), so a corner at (-50, -20) adds (20, -50) to the origin.
  file.origin = {origin.x + right.x * corner.u + up.x * corner.v, origin.y + right.y * corner.u + up.y * corner.v};
}

void exportDxf(const ADocument& document, const std::string& folder, const std::string& name,
               const std::vector<ElementId>& views, const DXFExportOptions& options) {
  const DxfOptions usual = dxfOptions(document, options);
  ExportFiles files(exportPath(document, folder, name, ".dxf"), views.size());
  // A copy for each view, since placeIn changes origin and angle. The vector has its full size
  // from the start, so no element moves while pages are taken.
  std::vector<DxfOptions> own(views.size(), usual);
  const auto take = [&](std::size_t i) -> std::function<Drawing()> {
    const auto& view = document.at<DBView>(views[i]);
    Page page = takePage(view);
    if (options.exportingAreas) addRoomOutlines(document, page);
    if (!cast<DBViewDrafting>(&view))
      placeIn(own[i], page.views[0].scene.look, options.sharedCoords ? GeoLocation::getActive(document) : nullptr);
    // The function owns its page, so it needs nothing from the document when it runs later.
    return [page = std::move(page)] { return draw(page, 0); };
  };
  drawPages(views.size(), pagesAtOnce(), take, [&](std::size_t i, std::future<Drawing>& drawing) {
    writeDxf(files.next(document.at<DBView>(views[i]), ".dxf"), drawing.get(), own[i]);
  });
}

}  // namespace Vantrel::Engine
