/*
 * Brings DXF drawings into the model and keeps linked ones up to date. importDrawing first stores
 * the settings in an ImportSymbol; show then reads them from there to turn the drawing into lines,
 * texts, areas and layer styles in feet. An ImportInstance holds the place: getGeometry sets the
 * shared lines and areas there, and annotate writes the texts on the paper of a view. For linked
 * files, a digest kept in the symbol tells whether they changed, and reloadDrawings runs show
 * again with the same settings.
 */
#include "engine/imports/ImportInstance.h"
#include <filesystem>
#include <fstream>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/findNamed.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/Digest.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"
#include "engine/files/ImportFileData.h"
#include "engine/imports/dxf.h"
#include "engine/patterns/PatternElements.h"
#include "engine/site/GeoLocation.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

geo::RepPtr ImportSymbol::getRep() const {
  // Kept until regenerate drops it. Texts are not in it, as annotate writes them for each view.
  if (rep_) return rep_;
  const auto rep = std::make_shared<geo::Rep>();
  const auto add = [&](auto shape, int layer) {
    geo::Node node{std::move(shape)};
    node.style = getStyleId(layer);
    rep->nodes.push_back(std::move(node));
  };
  if (lines)
    for (const DrawnLine& l : *lines) add(l.curve, l.layer);
  if (areas)
    for (const DrawnArea& a : *areas) add(geo::PolyCurve{{a.border.begin(), a.border.end()}, true}, a.layer);
  return rep_ = rep;
}
FieldSet ImportSymbol::getShown() const {
  const ARuntimeClass& c = getRuntimeClass();
  if (!isLinked()) return 0;
  // The unit and the origin count as the file's only where takeUnit may rewrite them. With a unit
  // chosen by the user they belong to the model.
  const FieldSet unitAsThere = hasUnitOfFile ? c.bitOf(&Self::unit) | c.bitOf(&Self::origin) : 0;
  return unitAsThere | c.bitOf(&Self::state) | c.bitOf(&Self::layers) | c.bitOf(&Self::lines) | c.bitOf(&Self::texts) |
         c.bitOf(&Self::areas);
}
ElementId ImportSymbol::getStyleId(int layer) const {
  // Empty too for a layer from which show took nothing.
  return layer >= 0 && layer < layers.size() ? layers[layer].styleId : ElementId();
}

ElementId ImportInstance::getCategoryId() const {
  const ImportSymbol* symbol = getSymbol();
  return symbol ? symbol->categoryId : ElementId();
}
bool ImportInstance::isLinked() const {
  const ImportSymbol* symbol = getSymbol();
  return symbol && symbol->isLinked();
}
geo::Trf ImportInstance::getLift() const {
  // trf does not hold this height, so the drawing follows when its level moves: on a level at 10,
  // a stored height of 2 stands at 12.
  const Level* level = document().find<Level>(levelId);
  return geo::Trf::move({0, 0, elevationOf(level)});
}
geo::Trf ImportInstance::getTrf() const { return getLift() * trf; }
// Takes the level's height out again: a place at 12 on a level at 10 is stored as 2. levelId must
// be right before this call. A mere move has an inverse, so the result needs no test.
void ImportInstance::setTrf(const geo::Trf& place) { trf = *getLift().inverse() * place; }

static void setBaseLevel(ImportInstance& e, ElementId id) {
  if (!e.document().find<Level>(id)) throw ArgumentException("A drawing lies on a level.", "value");
  // trf stays, so the offset is kept and the drawing moves: with an offset of 2, from a level at
  // 10 to one at 20, it goes from 12 to 22.
  e.levelId = id;
}
static double getBaseOffset(const ImportInstance& e) { return e.trf.origin.z; }
static void setBaseOffset(ImportInstance& e, double offset) { e.trf.origin.z = offset; }
void ImportInstance::properties(Properties<ImportInstance>& p) {
  p.add<&ImportInstance::levelId, setBaseLevel>(BuiltInParameter::IMPORT_BASE_LEVEL);
  p.add<getBaseOffset, setBaseOffset>(BuiltInParameter::IMPORT_BASE_LEVEL_OFFSET);
}

geo::RepPtr ImportInstance::getGeometry() const {
  const ImportSymbol* symbol = getSymbol();
  if (!symbol) return nullptr;
  // Refers to the one rep of the symbol, so more instances do not copy the lines; what differs is
  // the place.
  geo::Node node{geo::Instance{ElementId(0), typeId, getTrf(), symbol->getRep()}};
  node.levels = visibility.getLevels();
  return std::make_shared<const geo::Rep>(geo::Rep{{node}});
}

void ImportInstance::annotate(Notes& notes) const {
  const ImportSymbol* symbol = getSymbol();
  if (!symbol || !symbol->texts) return;
  const Look& look = notes.look;
  const geo::Trf trf = getTrf();
  const bool isMirrored = trf.determinant() < 0;
  for (const DrawnText& t : *symbol->texts) {
    const auto* style = document().find<GStyleElem>(symbol->getStyleId(t.layer));
    if (!style || notes.isHidden(style->styledCategoryId)) continue;
    // right and up are directions, so they are turned and scaled without the origin, then added to
    // the place to give points that the view can project.
    const geo::Vec at = trf.point(geo::toVec(t.at)), right = at + trf.vector(geo::toVec(t.right)),
                   up = at + trf.vector(geo::toVec(t.up));
    const double height = look.see(at).z;
    // A text can be written when its three points lie equally deep in the view, that is when it is
    // parallel to the paper.
    const auto isLevel = [&](geo::Vec p) { return std::abs(look.see(p).z - height) < 1e-4; };
    // What lies in this view alone is seen wherever it lies, as its lines are.
    const bool isOutside = look.cuts && ownerViewId == ElementId() && (height > 0 || height < -look.depth);
    // With a depth of 10, a cutting view keeps texts at heights from -10 to 0.
    if (!isLevel(right) || !isLevel(up) || isOutside) continue;
    geo::Vec2 place = notes.at(at), along = notes.at(right) - place, upwards = notes.at(up) - place;
    double align = t.align;
    if (isMirrored) {  // it covers the same place, and can be read
      // If the text still runs to the right, it starts from its other long side with upwards
      // turned round. Otherwise along is turned round and the alignment swaps ends: a text that
      // began at its place now ends there.
      if (along.u > 0 || (along.u == 0 && along.v > 0)) place = place + upwards, upwards = upwards * -1;
      else along = along * -1, align = 1 - align;
    }
    // A mirrored text was flipped exactly once above, so seen from behind it falls below 0 here
    // just as an unmirrored one does. One squeezed to a line gives 0 and is left out too.
    if (cross(along, upwards) <= 0) continue;  // seen from behind
    notes.paper.write(
        {place, t.text, length(upwards), std::atan2(along.v, along.u), align, style->color, style->styledCategoryId});
  }
}

// --- what a file shows

static std::string stateOfDrawing(const std::string& path) {  // empty: nothing can be read there
  // With an error code, is_regular_file reports a bad path as false and does not throw.
  std::error_code none;
  if (!fs::is_regular_file(path, none)) return {};
  std::ifstream file(path, std::ios::binary);
  Digest digest;
  std::string part(1 << 20, '\0');
  // The last read mostly comes up short and fails, but gcount still tells what it got. A file of
  // 2.5 MiB gives two full parts and a half one; the next read gets nothing and ends the loop.
  for (int i = 0; file.read(part.data(), std::streamsize(part.size())) || file.gcount() > 0; ++i)
    digest.add(Digest::References, i, 0, std::string_view(part.data(), std::size_t(file.gcount())));
  return std::to_string(digest.sum());
}

static std::uint32_t inMode(std::uint32_t color, ImportColorMode mode) {
  if (mode == ImportColorMode::BlackAndWhite) return 0;
  // The mask keeps the top byte 0: 0x0000FF becomes 0xFFFF00.
  return mode == ImportColorMode::Inverted ? ~color & 0xFFFFFF : color;
}

static int penOf(double width) {
  int best = 1;
  for (int pen = 2; pen <= 16; ++pen)
    if (std::abs(widthOfPen(pen) - width) < std::abs(widthOfPen(best) - width)) best = pen;
  return best;
}

// Files give the lengths of dashes for a scale that they do not name. Here each pattern can be told on paper.
static ElementId patternOf(ADocument& document, const DxfDrawing::Layer& layer) {
  constexpr double repeats = 12 * kMillimetre;
  double length = 0;
  for (const double l : layer.dashes) length += std::abs(l);
  // No dashes, dots alone or lengths that are not finite give no pattern. This also keeps the
  // division below from a length of 0.
  if (!(length > 0) || !std::isfinite(length)) return {};
  // A pattern of this name is taken as it is; its dashes are not compared with those of the file.
  if (const LinePatternElement* known = LinePatternElement::find(document, layer.lineType)) return known->id();
  const auto made = document.add<LinePatternElement>();
  made->name = layer.lineType;
  for (const double l : layer.dashes) {
    using enum LinePatternSegmentType;
    // The whole pattern is stretched to 12 mm: 0.5, -0.25, 0, -0.25 add up to 1 and become a dash
    // of 6 mm, a space of 3, a dot and a space of 3.
    made->segments.appendOne({l > 0 ? Dash : l < 0 ? Space : Dot, std::abs(l) * repeats / length});
  }
  makeNameUnique(*made);
  return made->id();
}

// The layers that are there already keep the looks that users have given them.
static ElementId styleOfLayer(ADocument& document, const ImportSymbol& symbol, const DxfDrawing::Layer& layer) {
  // When a drawing is read again, its layers are found here by name. An entry without a living
  // style, as an unused layer has, falls through to the search below.
  for (const DrawnLayer& known : symbol.layers)
    if (known.name == layer.name && document.find(known.styleId)) return known.styleId;
  // Somebody else may have shown this layer before.
  const Element* const known = findNamed(document, classOf<CategoryElem>(), layer.name, [&](const Element& e) {
    // Layers of the same name in other drawings have another parent and keep their own looks.
    return static_cast<const CategoryElem&>(e).parentId == symbol.categoryId;
  });
  if (known)
    if (const GStyleElem* style = Category::find(document, known->id())->getGStyle(GraphicsStyleType::Projection))
      return style->id();
  // From here on the layer is new, and the colour, pen and pattern of the file are used.
  const ElementId category = createSubcategory(document, symbol.categoryId, layer.name);
  const GStyleElem* style = Category::find(document, category)->getGStyle(GraphicsStyleType::Projection);
  const auto drawn = document.edit(*style);
  drawn->color = inMode(layer.color, symbol.colorMode);
  // Colour numbers begin at 1: colour 3 takes pens[2], held between 1 and 16. Without an entry
  // there the width in the file decides, and without a width the pen of the new category stays.
  if (layer.number > 0 && layer.number <= symbol.pens.size())
    drawn->pen = std::clamp(symbol.pens[layer.number - 1], 1, 16);
  else if (layer.width > 0) drawn->pen = penOf(layer.width);
  drawn->linePatternId = patternOf(document, layer);
  return style->id();
}

static void show(ADocument& document, const ImportSymbol& symbol, const DxfDrawing& drawing) {
  // Marks the layers from which something is really taken, so that the others get no category.
  std::vector<bool> isUsed(drawing.layers.size());
  const auto isWanted = [&](int number) {
    const DxfDrawing::Layer& layer = drawing.layers[std::size_t(number)];
    const auto& chosen = symbol.chosenLayers;
    // Both must hold: a chosen layer that is not visible stays out when visibleLayersOnly is set.
    return (layer.isVisible || !symbol.visibleLayersOnly) &&
           (chosen.empty() || chosen.find(layer.name) != chosen.end());
  };
  const double unit = symbol.unit;
  // Gives unit * (point - origin). In inches with the origin at 120, a point at 132 lands at 11 -
  // 10 = 1 foot.
  const geo::Trf toFeet{{unit, 0, 0}, {0, unit, 0}, {0, 0, unit}, geo::toVec(symbol.origin) * -unit};
  Arr<DrawnLine> lines;
  for (const DxfDrawing::Line& l : drawing.lines)
    if (const geo::Curve curve = l.curve.transformed(toFeet); isWanted(l.layer) && curve.isPossible()) {
      isUsed[std::size_t(l.layer)] = true;
      lines.appendOne({curve, l.layer});
    }
  const auto use = [&](int layer) {
    isUsed[std::size_t(layer)] = true;
    return layer;
  };
  Arr<DrawnText> texts;
  for (const DxfDrawing::Text& t : drawing.texts) {
    // The place goes through toFeet with its shift; right and up are directions and are scaled
    // alone.
    const DrawnText made{t.text, geo::toXYZ(toFeet.point(t.at)), geo::toXYZ(t.right * unit), geo::toXYZ(t.up * unit),
                         t.align};
    if (!isWanted(t.layer) || !isPossible(made)) continue;
    texts.appendOne(made);
    texts[texts.size() - 1].layer = use(t.layer);
  }
  Arr<DrawnArea> areas;
  for (const DxfDrawing::Area& a : drawing.areas) {
    DrawnArea made;
    for (const geo::Curve& side : a.border) made.border.appendOne(side.transformed(toFeet));
    if (!isWanted(a.layer) || !isPossible(made)) continue;
    made.layer = use(a.layer);
    areas.appendOne(made);
  }
  Arr<DrawnLayer> layers;
  for (std::size_t i = 0; i < drawing.layers.size(); ++i) {
    const DxfDrawing::Layer& layer = drawing.layers[i];
    // Unused layers keep an entry as well, since the layer numbers of lines, texts and areas are
    // indexes into this list.
    layers.appendOne({layer.name, isUsed[i] ? styleOfLayer(document, symbol, layer) : ElementId()});
  }
  // Comes last, because styleOfLayer above still searches the former layers of the symbol.
  const auto writable = document.edit(symbol);
  writable->layers = std::move(layers);
  writable->lines = std::move(lines);
  writable->texts = std::move(texts);
  writable->areas = std::move(areas);
}

static double feetOf(ImportUnit unit, const DxfDrawing& drawing, double customScale) {
  // Indexed by the value of ImportUnit, so its order must follow that enumeration. Default has
  // returned by the time this is read, or the index is tested first.
  static constexpr double kFeet[] = {0, 1, 1.0 / 12, 1 / kFoot, 100 * kMillimetre, 10 * kMillimetre, kMillimetre};
  if (unit == ImportUnit::Default) return drawing.unit > 0 ? drawing.unit : customScale;
  // The cast turns a value below 0 into a huge one, so this test refuses it too.
  if (std::size_t(unit) >= std::size(kFeet)) throw InvalidOperationException("The options name no unit.");
  return kFeet[std::size_t(unit)];
}

static geo::Extent extentOf(const DxfDrawing& drawing) {
  // Lines alone count here; texts and areas do not shift the middle.
  geo::Extent around;
  for (const DxfDrawing::Line& l : drawing.lines) around.add(l.curve);
  return around;
}
static geo::Vec middleOf(const DxfDrawing& drawing) {
  const geo::Vec middle = extentOf(drawing).middle();
  // The height stays 0, so that moving the origin to the middle leaves heights as they are in the
  // file.
  return {middle.x, middle.y, 0};
}
static bool hasHeightsIn(const DxfDrawing& drawing) {  // as a survey has, and a plan has not
  const geo::Extent around = extentOf(drawing);
  return !around.isEmpty() && (around.min.z != 0 || around.max.z != 0);
}

// --- bringing it in

// On the plane of the view, that is on its level or in its section, or where the survey says.
static geo::Trf placeOf(const DWGImportOptions& options, const DBView& view, bool hasHeights) {
  // Without an active location, a shared placement falls through to the plane of the view.
  if (options.placement == ImportPlacement::Shared)
    if (const GeoLocation* location = GeoLocation::getActive(view.document())) {
      geo::Trf place = location->getTrf();
      // A drawing with heights keeps those of the survey. A flat one goes to the height of the
      // view's level, or to 0 if the view has none.
      if (!hasHeights) place.origin.z = view.document().find<Level>(view.getGenElemId()) ? view.getFrame().origin.z : 0;
      return place;
    }
  const bool isFlat = options.orientToView && view.getViewType() != ViewType::ThreeD;
  const geo::Frame plane = isFlat ? view.getFrame() : geo::Frame();
  // The move is applied first, so refPoint counts along the axes of the plane: (1, 0, 0) lies one
  // foot from its origin along plane.x.
  return geo::Trf{plane.x, plane.y, plane.z(), plane.origin} * geo::Trf::move(geo::toVec(options.refPoint));
}

ElementId importDrawing(ADocument& document, const std::string& path, const DWGImportOptions& options,
                        const DBView& view, bool linked) {
  const std::string file = fs::absolute(path).lexically_normal(), name = fs::path(file).filename();
  // Read before anything is added, so a file that cannot be read leaves no half-made type behind.
  const DxfDrawing drawing = readDxf(file);
  const auto symbol = document.add<ImportSymbol>();
  symbol->name = name;
  makeNameUnique(*symbol);
  // Needs the name that makeNameUnique has settled, as the category bears it too.
  symbol->categoryId = createSubcategory(document, BuiltInCategory::OST_ImportObjectStyles, symbol->name);
  symbol->unit = feetOf(options.unit, drawing, options.customScale);
  symbol->hasUnitOfFile = options.unit == ImportUnit::Default && drawing.unit > 0;
  geo::Vec shift;
  if (options.placement != ImportPlacement::Origin) symbol->origin = geo::toXYZ(middleOf(drawing));
  // Gives back at the instance what origin takes away in the symbol. With the middle at 5000000
  // feet, a point at 5000010 is stored as 10 and still stands where the survey says, while the
  // stored numbers stay small.
  if (options.placement == ImportPlacement::Shared) shift = geo::toVec(symbol->origin) * symbol->unit;  // it may be far
  symbol->visibleLayersOnly = options.visibleLayersOnly;
  symbol->chosenLayers = options.layerSelection;
  symbol->colorMode = options.colorMode;
  symbol->pens = options.lineWeights;
  if (linked) {
    symbol->file = referTo(file, ExternalFileReferenceType::CADLink, document.getPathName());
    symbol->state = stateOfDrawing(file);
  }
  show(document, *symbol, drawing);

  const auto placed = document.add<ImportInstance>();
  placed->typeId = symbol->id();
  // Before setTrf, which takes the height of this level out of the place.
  placed->levelId = view.getGenElemId();
  placed->setTrf(placeOf(options, view, hasHeightsIn(drawing)) * geo::Trf::move(shift));
  if (options.thisViewOnly) placed->ownerViewId = view.id();
  return placed->id();
}

// --- linked drawings

static void eachChanged(const ADocument& document,
                        FunctionRef<void(const ImportSymbol&, const std::string& path, const std::string& state)> f) {
  document.each<ImportSymbol>([&](const ImportSymbol& symbol) {
    if (!symbol.isLinked() || !symbol.file.wanted) return;
    const std::string path = findOutsideFile(symbol.file, document.getPathName()), state = stateOfDrawing(path);
    // An empty state means that no file is there; the drawing then stays as it was last read.
    if (!state.empty() && state != symbol.state) f(symbol, path, state);
  });
}

// The drawing keeps its size and its place when it comes in another unit.
static void takeUnit(ADocument& document, const ImportSymbol& symbol, const DxfDrawing& drawing) {
  if (!symbol.hasUnitOfFile || !(drawing.unit > 0) || drawing.unit == symbol.unit) return;
  const auto writable = document.edit(symbol);
  // Keeps unit * origin the same: an origin of 12 in inches becomes 1 when the file turns to feet.
  // It needs the old unit, so it stands before the next line.
  writable->origin = symbol.origin * (symbol.unit / drawing.unit);
  writable->unit = drawing.unit;
}

void reloadDrawings(ADocument& document) {
  eachChanged(document, [&](const ImportSymbol& symbol, const std::string& path, const std::string& state) {
    try {
      // If this throws an IOException, nothing of the symbol has been changed yet.
      const DxfDrawing drawing = readDxf(path);
      takeUnit(document, symbol, drawing);
      show(document, symbol, drawing);
      // Stored after show has succeeded. A file that could not be read keeps its former state, so
      // it counts as changed and is tried again next time.
      document.edit(symbol)->state = state;
      document.edit(symbol)->file.found = path;
    } catch (const IOException& x) {
      document.application().tellUser("The drawing stays as it was. " + std::string(x.what()));
    }
  });
}

void bringDrawingsUpToDate(ADocument& document) {
  // The first pass merely asks, so a document whose drawings are unchanged gets no transaction.
  bool differ = false;
  eachChanged(document, [&](auto&, auto&, auto&) { differ = true; });
  if (!differ) return;
  Transaction t(document, "Reload drawings");
  t.start();
  reloadDrawings(document);
  t.commit();
}

}  // namespace Vantrel::Engine
