/*
 * Gathers what a view shows into a Scene: bodies, wires, areas, notes and dots. Elements pass one
 * at a time from take through addShape and addWhole to the add methods, which sort the nodes of a
 * shape by kind; a link sends the elements of its model through addWhole too. On the way the
 * members of Taker hold the state of the current element, and colours, pens and hatches become
 * numbers into the scene's inks and finishes. The lines where bodies meet need all bodies to be
 * there, so they are found afterwards; then notes follow, and point clouds come last.
 */
#include "engine/views/takeScene.h"
#include <map>
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/document/places.h"
#include "engine/drawing/GroundLine.h"
#include "engine/drawing/seenBodies.h"
#include "engine/drawing/surfaces.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/materials/MaterialElem.h"
#include "engine/networks/systems.h"
#include "engine/patterns/PatternElements.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/solids/extent.h"
#include "engine/sun/SunAndShadowSettings.h"
#include "engine/views/DBView.h"
#include "engine/views/NoteWriter.h"
#include "engine/views/reach.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/scans.h"
#include "engine/views/ShownShapes.h"
#include "engine/views/viewPhase.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "engine/worksharing/WorksharingViewModeSettings.h"

namespace Vantrel::Engine {

namespace {

// How one model draws its elements. A linked model brings its own categories and materials.
struct Styles {
  const ADocument& document;
  std::map<std::pair<ElementId, int>, const GStyleElem*> ofCategories;  // looked up once
  std::map<std::array<ElementId, 3>, int> inks;                         // of category, subcategory and material
  explicit Styles(const ADocument& d) : document(d) {
    d.each<GStyleElem>([&](const GStyleElem& style) {
      // emplace keeps the first style found for a category and kind; later ones change nothing.
      ofCategories.emplace(std::pair(style.styledCategoryId, int(style.kind)), &style);
    });
  }
};

// What is not set yet becomes as the system of a duct or a pipe says.
void drawAs(const QynSystemType& type, OverrideGraphicSettings& settings) {
  // Unset is told by kNoColor, a weight below 0 or an empty id, so what the view overrides itself
  // is kept and the system only fills the gaps.
  const auto set = [&](std::uint32_t& color, int& weight, ElementId& pattern) {
    if (color == OverrideGraphicSettings::kNoColor) color = type.lineColor;
    if (weight < 0) weight = type.lineWeight;
    if (pattern == ElementId()) pattern = type.linePatternId;
  };
  set(settings.projectionLineColor, settings.projectionLineWeight, settings.projectionLinePattern);
  set(settings.cutLineColor, settings.cutLineWeight, settings.cutLinePattern);
}

// Good for one scene, as take moves scene_ out. Members are initialised in the order they stand
// in: shapes_ is given scene_.look, and now_ points into styles_, so these have to come first.
// styles_ is a map, whose entries stay in place when linked models are added, and now_ remains
// valid.
class Taker {
  const ADocument& document_;
  const DBView &view_, &settings_;
  Scene scene_;
  const ShownShapes shapes_{view_, settings_, scene_.look};
  std::map<const ADocument*, Styles> styles_;          // of this model and of those that are linked
  Styles* now_;                                        // of the model whose elements are being taken
  bool isOnTop_ = false;                               // the element that is being taken lies on the picture
  ElementId element_;                                  // that is being taken
  int whole_ = 0;                                      // likewise, also within a link: see Scene::Body
  bool isBuiltOver_ = false;                           // likewise: its wall hides it, with its symbols
  bool isPiece_ = false;                               // likewise: a line shows where it meets others
  double deeper_ = 0;                                  // likewise: see deeperInPlans
  bool carriesFraming_ = false;                        // likewise
  // May point at a local of addShape, so it holds no longer than that call; nothing that runs
  // after the elements may read it.
  const OverrideGraphicSettings* override_ = nullptr;  // of the element that is being taken
  ElementId material_{};                               // of what has none there
  ElementOnPhaseStatus status_{};                      // likewise, when the view looks at the building
  const ElementId phaseId_;
  std::vector<PlacedScan> scans_;

  const GStyleElem* styleOf(ElementId category, GraphicsStyleType kind) const {
    const auto found = now_->ofCategories.find({category, int(kind)});
    return found == now_->ofCategories.end() ? nullptr : found->second;
  }
  // A pattern that is not found leaves the pen's dashes as they are. Dots become dashes as long as
  // the pen is wide, so the width has to be set before this is called.
  void dash(Pen& pen, const ADocument& document, ElementId patternId) const {
    const auto* pattern = document.find<LinePatternElement>(patternId);
    if (!pattern) return;
    pen.dashes.clear();
    for (const LineSeg& s : pattern->segments)
      pen.dashes.push_back(s.type == Tarsil::DB::LinePatternSegmentType::Dot ? pen.width : s.data);
  }
  Pen penOf(const GStyleElem& style) const {
    Pen pen{widthOfPen(style.pen), style.color, {}, style.styledCategoryId};
    dash(pen, now_->document, style.linePatternId);
    return pen;
  }
  // The list only grows, so a number once given stays good. References into it do not, as
  // push_back may move the whole list.
  template<class T> static int numberOf(std::vector<T>& known, const T& wanted) {
    const auto same = std::find(known.begin(), known.end(), wanted);
    if (same != known.end()) return int(same - known.begin());
    known.push_back(wanted);
    return int(known.size()) - 1;
  }
  int numberOf(const Ink& ink) { return numberOf(scene_.inks, ink); }  // shapes with the same one go on in each other
  // Patterns on paper grow with the scale, those of the model do not. At scale 96 a surface passes
  // 1: a drafting pattern gets 96, a model pattern 1. A cut passes 1/96: the drafting pattern gets
  // 1, the model pattern 1/96. So surfaces are measured in the building and cuts on paper.
  Fill fillOf(const FillPatternElement& element, std::uint32_t color, double size, ElementId drawnAs) const {
    const bool onPaper = element.pattern->target == FillPatternTarget::Drafting;
    return {color, element.pattern, onPaper ? size * scene_.look.scale : size, drawnAs};
  }
  Finish finishOf(const MaterialElem& material, ElementId drawnAs) const {
    const float clear = std::clamp(material.transparency, 0.0F, 1.0F);
    // The byte above the colour holds how clear it is: 0.5 gives 127.5, rounded to 128, and that
    // is shifted by 24 bits.
    Finish finish{material.color | std::uint32_t(std::lround(255 * clear)) << 24};
    const auto* pattern = now_->document.find<FillPatternElement>(material.surfacePatternId);
    if (pattern && !pattern->pattern->isSolidFill())
      finish.pattern = fillOf(*pattern, material.surfacePatternColor, 1, drawnAs);
    return finish;
  }
  // Pens come from the subcategory or else the category, colours and hatches from the material, the category's own
  // where a shape has none.
  int inkOf(ElementId category, ElementId styleId, ElementId materialId) {
    // The place is taken with 0 first, and filled below once the ink has its number; asked again
    // for the same three ids, the method ends here.
    const auto [place, isNew] = now_->inks.try_emplace({category, styleId, materialId}, 0);
    if (!isNew) return place->second;
    const auto* own = now_->document.find<GStyleElem>(styleId);
    const ElementId drawnAs = own ? own->styledCategoryId : category;
    Ink ink;
    const GStyleElem* line = styleOf(drawnAs, GraphicsStyleType::Projection);
    const GStyleElem* cut = styleOf(drawnAs, GraphicsStyleType::Cut);
    if (line) ink.line = penOf(*line);
    ink.cut = cut ? penOf(*cut) : ink.line;
    const auto* material = now_->document.find<MaterialElem>(materialId);
    if (!material && line) material = now_->document.find<MaterialElem>(line->materialId);
    if (material) {
      ink.surface = finishOf(*material, drawnAs);
      if (const auto* pattern = now_->document.find<FillPatternElement>(material->cutPatternId)) {
        if (pattern->pattern->isSolidFill()) ink.ground = material->cutPatternColor;
        else ink.hatch = fillOf(*pattern, material->cutPatternColor, 1 / scene_.look.scale, drawnAs);
      }
    }
    place->second = numberOf(ink);
    return place->second;
  }

  // What stood before is grey, and what goes is broken: so a plan tells what there is to build and to tear down.
  bool isOfOldStock() const {
    using enum ElementOnPhaseStatus;
    return status_ == Existing || status_ == Demolished || status_ == Temporary;
  }
  // Called only for old stock, so what is not Existing is Demolished or Temporary: it keeps its
  // line colours, gets dashes of 2 mm with gaps of 1 mm, and loses its hatch for a white ground.
  void showAge(Ink& ink) const {
    for (Pen* pen : {&ink.line, &ink.cut}) {
      if (status_ == ElementOnPhaseStatus::Existing) pen->color = kHalftone;
      else pen->dashes = {2 * kMillimetre, 1 * kMillimetre};
    }
    if (status_ == ElementOnPhaseStatus::Existing) ink.hatch.color = kHalftone;
    else ink.hatch = {}, ink.ground = 0xFFFFFF;
  }

  // Works on a copy of the usual ink: first the age is applied, then the overrides, which so have
  // the last word. numberOf gives the changed copy a number of its own, and the ink that others
  // share stays untouched.
  int inkOf(ElementId category, const geo::Node& node) {
    const int usual = inkOf(category, node.style, node.material == ElementId() ? material_ : node.material);
    if (!override_ && !isOfOldStock()) return usual;
    Ink ink = scene_.inks[std::size_t(usual)];
    if (isOfOldStock()) showAge(ink);
    if (!override_) return numberOf(ink);
    const auto change = [&](Pen& pen, std::uint32_t color, int weight, ElementId pattern) {
      if (color != OverrideGraphicSettings::kNoColor) pen.color = color;
      if (weight > 0) pen.width = widthOfPen(weight);
      // Sought in the view's own model, even while elements of a link are drawn: the override is
      // that of the link's instance here.
      dash(pen, document_, pattern);
    };
    const OverrideGraphicSettings& o = *override_;
    change(ink.line, o.projectionLineColor, o.projectionLineWeight, o.projectionLinePattern);
    change(ink.cut, o.cutLineColor, o.cutLineWeight, o.cutLinePattern);
    return numberOf(ink);
  }
  // One finish for each face, in the order of the faces, or none at all where the node names no
  // materials by face. Faces ask through their origin, so a solid that was cut can still be
  // matched with the materials of its node.
  std::vector<int> finishesOf(const geo::Solid& solid, const geo::Node& node, ElementId category) {
    std::vector<int> finishes;
    for (int face = 0; !node.materials.empty() && face < solid.faces(); ++face) {
      const auto* material = now_->document.find<MaterialElem>(node.materialOf(solid.origin(face)));
      finishes.push_back(numberOf(scene_.finishes, material ? finishOf(*material, category) : Finish()));
    }
    return finishes;
  }

  bool isHidden(ElementId category) const { return shapes_.isHidden(category, now_->document); }

  // Cut off where the section box ends.
  void add(Scene::Body body, const geo::Node& node, ElementId category) {
    body.element = element_;
    body.whole = whole_;
    body.apart = isPiece_;
    body.goes = isOfOldStock() && status_ != ElementOnPhaseStatus::Existing;
    body.meets = body.goes ? Scene::Body::Meets::Nothing : meetsOf(category);
    body.deeper = deeper_;
    if (carriesFraming_) body.placed = geo::Trf::move({0, 0, -geo::kSag}) * body.placed;  // below the floor's face
    body.yields = yields(category);
    if (!scene_.look.within) return scene_.bodies.push_back(std::move(body));
    if (body.triangles) {
      body.triangles = std::make_shared<const geo::Mesh>(cutOff(*body.triangles, *scene_.look.within));
      return scene_.bodies.push_back(std::move(body));
    }
    // The body's box is turned into the section box's own axes, corner by corner. The outcome may
    // be larger than the body but not smaller, so none that reaches in is dropped; one wholly
    // inside is taken as it is, without the cost of a cut.
    geo::Extent around;
    around.add(*body.solid, body.placed);
    const geo::Trf toBox = *scene_.look.within->trf.inverse();
    geo::Outline inBox;
    for (int corner = 0; corner < 8; ++corner)
      inBox.add(toBox.point({corner & 1 ? around.max.x : around.min.x, corner & 2 ? around.max.y : around.min.y,
                             corner & 4 ? around.max.z : around.min.z}));
    const geo::Outline box{scene_.look.within->min, scene_.look.within->max};
    if (!box.intersects(inBox)) return;
    if (!box.contains(inBox)) try {
        const geo::SolidPtr left = cutToBox(body.solid->transformed(body.placed), *scene_.look.within);
        if (!left) return;
        body.solid = left;
        // The cut was made with the solid already in its place, so the placement is cleared, else
        // it would be applied twice. The faces are others now, so the finishes are made anew.
        body.placed = {};
        body.finishes = finishesOf(*left, node, category);
      } catch (const geo::GeometryError& x) {  // one element never takes the view with it
        document_.application().writeJournal("The section box of " + view_.name + " does not cut " +
                                             describeElement(document_, element_) + ": " + x.what());
      }
    // Also reached when the cut has failed: then the body stands in the scene uncut.
    scene_.bodies.push_back(std::move(body));
  }

  void addHeights(const geo::Mesh& mesh) {  // of the ground
    constexpr BuiltInCategory lines = BuiltInCategory::OST_TopographyContours;
    if (isHidden(lines)) return;
    const int ink = inkOf(lines, {}, {});
    eachHeightLine(mesh, [&](geo::Vec from, geo::Vec to) {
      scene_.wires.push_back({geo::Curve::line(from, to), ink, false});
    });
  }

  void addGroundLines() {  // where what is built meets the ground
    // Needs all bodies, since the ground may have been taken before or after what stands on it.
    // Each mesh is tried with each solid that is seen; layers that only fill a cut are not seen
    // and give no lines.
    for (const Scene::Body& ground : scene_.bodies) {
      if (!ground.triangles) continue;
      const GroundLine line(*ground.triangles);
      for (const Scene::Body& body : scene_.bodies)
        if (body.solid && body.seen)
          line.eachMeeting(*body.solid, body.placed, [&](geo::Vec from, geo::Vec to) {
            scene_.wires.push_back({geo::Curve::line(from, to), body.ink, false});
          });
    }
  }

  // Where a roof or a floor goes into a wall, or a chimney through them.
  void addLinesOnRoofs() {
    const auto isRoof = [](const Scene::Body& b) { return b.solid && b.seen && b.meets == Scene::Body::Meets::GoesOn; };
    if (std::ranges::none_of(scene_.bodies, isRoof)) return;
    geo::SpaceGrid places;
    // Runs parallel to the bodies, so a mesh or what is unseen still gets an empty box; the
    // numbers in the grid then serve for both lists.
    std::vector<geo::Outline> boxes;
    for (const Scene::Body& body : scene_.bodies) {
      boxes.push_back(body.solid && body.seen ? outlineOf(body) : geo::Outline());
      places.insert(int(boxes.size()) - 1, boxes.back());
    }
    for (std::size_t i = 0; i < boxes.size(); ++i) {
      const Scene::Body& roof = scene_.bodies[i];
      if (!isRoof(roof)) continue;
      std::optional<GroundLine> line;
      places.eachNear(boxes[i], [&](int number) {
        const geo::Outline& box = boxes[std::size_t(number)];
        const Scene::Body& body = scene_.bodies[std::size_t(number)];
        // Heights must overlap by more than kNear: a wall that ends at the underside of a floor
        // touches it but gives no line.
        const bool reachesOver = box.max.z > boxes[i].min.z + geo::kNear && box.min.z < boxes[i].max.z - geo::kNear;
        if (body.whole == roof.whole || !reachesOver || !box.intersects(boxes[i])) return;
        if (!line) line.emplace(*roof.solid, roof.placed);
        line->eachMeeting(*body.solid, body.placed, [&](geo::Vec from, geo::Vec to) {
          scene_.wires.push_back({geo::Curve::line(from, to), roof.ink, false});
        });
      });
    }
  }

  // Here seen means that the shape itself is looked at, filled that it stands for what shows where
  // it is cut; addWhole may split these between two shapes of one element. Nested shapes come back
  // here with their placements multiplied, under the category of the outermost.
  void add(const geo::Rep& rep, const geo::Trf& placed, ElementId category, bool seen, bool filled) {
    const std::uint8_t side = shapes_.sideOf(placed);
    for (const geo::Node& n : rep.nodes) {
      if (!shapes_.shows(n, side, now_->document)) continue;
      if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape))
        add({*solid, placed, inkOf(category, n), finishesOf(**solid, n, category), seen, filled}, n, category);
      else if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&n.shape)) {
        auto inModel = std::make_shared<const geo::Mesh>(geo::transformed(**mesh, placed));
        if (seen && scene_.look.plane.z().z > 0.999) addHeights(*inModel);
        if (seen && !filled) continue;  // it has no inside: where it is cut, its layers stand for all of it
        add({nullptr, {}, inkOf(category, n), {}, true, filled, {}, {}, std::move(inModel)}, n, category);
      } else if (const auto* curve = std::get_if<geo::Curve>(&n.shape))
        scene_.wires.push_back({curve->transformed(placed), inkOf(category, n), isOnTop_});
      else if (const auto* outline = std::get_if<geo::PolyCurve>(&n.shape); outline && !outline->filled)
        for (const geo::Curve& side : outline->curves)
          scene_.wires.push_back({side.transformed(placed), inkOf(category, n), isOnTop_});
      else if (const auto* area = std::get_if<geo::PolyCurve>(&n.shape)) {
        const Pen& pen = scene_.inks[std::size_t(inkOf(category, n))].line;
        scene_.areas.push_back({area->curves, {.color = pen.color, .category = pen.category}});
        for (geo::Curve& side : scene_.areas.back().border) side = side.transformed(placed);
      } else if (const auto* inner = std::get_if<geo::Instance>(&n.shape))
        add(*inner->rep, placed * inner->trf, category, seen, filled);
    }
    // Ends only the symbols, as the nodes above have been added. For what lies on the picture, it
    // is not asked whether the view reaches it.
    if (!rep.symbols.empty() && !isOnTop_ && (isBuiltOver_ || !reachesSymbols(scene_.look, rep, placed))) return;
    for (const geo::Node& n : rep.symbols)
      if (shapes_.shows(n, side, now_->document))
        scene_.wires.push_back({std::get<geo::Curve>(n.shape).transformed(placed), inkOf(category, n), true});
  }

  void addLinked(const TxlLinkInstance& link, const geo::Rep& rep, const geo::Trf& placed) {
    shapes_.eachLinked(link, rep, placed, [&](const Element& e, const geo::Rep& inner, const geo::Trf& trf) {
      // Pens and materials are now looked up in the linked model, and in the outer one again
      // afterwards. element_, status_ and override_ stay those of the link instance, so what it
      // brings is drawn with its overrides and carries its id.
      Styles* const outer = std::exchange(now_, &styles_.try_emplace(&e.document(), e.document()).first->second);
      addWhole(e, inner, trf);
      now_ = outer;
    });
  }

  bool isCut(const geo::Rep& rep, const geo::Trf& placed) const {
    geo::Extent around;
    around.add(rep, placed);
    const geo::Outline seen = seeBox(scene_.look, around);
    return !seen.isEmpty() && seen.min.z < -geo::kNear && seen.max.z > geo::kNear;
  }
  // With what lies near, others are found: which ones depends on what was built when, and no drawing shall.
  bool isNear(const geo::Rep& rep) const {
    // A view that neither cuts nor has a section box takes everything, and what lies on the
    // picture or has no extent is taken too. Where the view cuts, the box is enlarged by 4 feet on
    // all sides: one that ends at -3, left of an edge at 0, then reaches 1 and stays; one that
    // ends at -5 reaches -1 and goes.
    const Look& look = scene_.look;
    if (!(look.cuts || look.within) || isOnTop_) return true;
    geo::Extent around;
    around.add(rep);
    if (around.isEmpty()) return true;
    if (!look.cuts) return mayBeWithin(look, around);
    const geo::Outline seen = seeBox(scene_.look, around).grown(kBeside);
    return seen.min.z < 0 && seen.max.z > -look.depth && seen.min.x < look.max.u && seen.max.x > look.min.u &&
           seen.min.y < look.max.v && seen.max.y > look.min.v;
  }
  static bool isAmong(std::span<const BuiltInCategory> all, ElementId category) {
    return std::any_of(all.begin(), all.end(), [&](BuiltInCategory c) { return category == c; });
  }

  // What is made in pieces that stand side by side: units in a kitchen, beds, the leaves of a door.
  static bool isPiece(const Element& e) {
    const ElementId category = ShownShapes::shownAs(e);
    return category == BuiltInCategory::OST_Parts || category == BuiltInCategory::OST_CurtainWallPanels ||
           cast<FamilyInstance>(&e);
  }

  // From above, a slab with what is cast along it is one surface.
  bool yields(ElementId category) const {
    using enum BuiltInCategory;
    static constexpr BuiltInCategory castAlong[]{OST_EdgeSlab, OST_StructuralFoundation};
    return scene_.look.plane.z().z > 0.999 && isAmong(castAlong, category);
  }

  // Sections show floor slabs and roofs that go through walls and columns, however these were drawn. So do views from
  // above, where these end flush with them.
  Scene::Body::Meets meetsOf(ElementId category) const {
    using enum Scene::Body::Meets;
    // Above 0.5 the axis is more than 30 degrees off the level: a view that cuts and looks so
    // steeply, as a plan, joins nothing.
    if (scene_.look.cuts && std::abs(scene_.look.plane.z().z) > 0.5) return Nothing;
    using enum BuiltInCategory;
    static constexpr BuiltInCategory ending[]{OST_Walls, OST_Columns, OST_StructuralColumns, OST_Parts};
    return isAmong(ending, category) ? Ends : category == OST_Floors || category == OST_Roofs ? GoesOn : Nothing;
  }

  // Sets the members that tell of the element, then hands its shape on. isOnTop_ has to come
  // before isNear, which reads it, and status_, override_ and material_ before addWhole, where
  // inks are made from them. An element without a shape, or out of reach, ends early and leaves
  // older values there, which the next one overwrites before use.
  void addShape(const Element& e) {
    const ElementId category = ShownShapes::shownAs(e);
    element_ = e.id();
    // Boundaries of areas run along the walls that enclose them.
    const bool isBorder = category == BuiltInCategory::OST_AreaSeparationLines;
    isOnTop_ = e.ownerViewId == view_.id() || isBorder;
    const geo::RepPtr shape = shapes_.of(e);
    if (!shape || (isBorder && !reachesSymbols(scene_.look, *shape, {})) || !isNear(*shape)) return;
    status_ = phaseId_ == ElementId() ? ElementOnPhaseStatus::None : getStatusWithWhole(e, phaseId_);
    override_ = view_.findOverrides(e);
    OverrideGraphicSettings shared;
    const QynSystemType* systemType = findSystemTypeOf(e);
    material_ = systemType ? systemType->materialId : ElementId();
    if (systemType) {
      // The view's own overrides are copied first, as drawAs fills only what they leave open.
      if (override_) shared = *override_;
      drawAs(*systemType, shared);
      override_ = &shared;
    }
    // Who has it shows instead of how it is drawn.
    if (const auto graphics = WorksharingViewModeSettings::getGraphics(e, view_.worksharingDisplayMode)) {
      shared.projectionLineColor = shared.cutLineColor = graphics->lineColor;
      override_ = &shared;
    }
    if (const auto* link = cast<TxlLinkInstance>(&e)) {
      const auto& placed = std::get<geo::Instance>(shape->nodes[0].shape);
      return addLinked(*link, *placed.rep, placed.trf);
    }
    addWhole(e, *shape, {});
  }
  // A table or a sheet shows nothing but what is drawn in it.
  template<class F> void eachThatMayShow(F f) const {
    if (view_.showsModel()) return document_.elements().each(f);
    for (const Element* e : document_.users<&Element::ownerViewId>(view_.id())) f(*e);
  }
  // What others have drawn in their views is most of all that writes, and never asked.
  template<class F> void eachThatMayWrite(F f) const {
    if (!view_.showsModel()) return eachThatMayShow(f);
    Arr<ElementId> ids = view_.document().overview<Places>().findWriting();
    for (const Element* e : document_.users<&Element::ownerViewId>(view_.id())) ids.appendOne(e->id());
    // Sorting also brings equal ids side by side, as unique needs them: an element found in both
    // ways would else be written twice.
    std::sort(ids.begin(), ids.end());  // later notes lie above
    ids.shrink(int(ids.end() - std::unique(ids.begin(), ids.end())));
    for (const ElementId id : ids)
      if (const Element* e = document_.find(id)) f(*e);
  }
  // What a link shows stands in another model, which has phases of its own.
  ElementId phaseOf(const Element& e) const { return &e.document() == &document_ ? phaseId_ : ElementId(); }
  // Where the view cuts it, the layers of an element show; those of a wall that changes over its height, as a plinth
  // below bricks, also from outside.
  void addWhole(const Element& e, const geo::Rep& shape, const geo::Trf& placed) {
    // Clouds are only noted here with their place; addScans asks them at the very end.
    if (cast<PointCloudInstance>(&e)) return scans_.push_back({&e.document(), e.id(), placed});
    // Counts up for each element within a link too, so those are told apart although they share
    // element_.
    ++whole_;
    const ElementId category = ShownShapes::shownAs(e);
    isBuiltOver_ = shapes_.isBuiltOver(e, shape, placed);
    isPiece_ = isPiece(e);
    const ElementId as = builtAs(e);
    deeper_ = deeperInPlans(scene_.look, as);
    carriesFraming_ = showsFraming(scene_.look, as);
    const bool isCutHere = scene_.look.cuts && isCut(shape, placed);
    const auto* wallType = cast<VWall>(&e) ? e.document().find<WallType>(e.typeId) : nullptr;
    if (wallType && !wallType->section.regions.isEmpty() && !isCutHere)
      if (const geo::RepPtr layers = e.getLayers(phaseOf(e))) {
        geo::Rep all = *layers;
        // The layers replace the first node of the shape, which therefore has to exist; the nodes
        // after it are kept.
        all.nodes.insert(all.nodes.end(), shape.nodes.begin() + 1, shape.nodes.end());  // profiles along the wall
        return add(all, placed, category, true, true);
      }
    // Cut and not coarse, an element with layers is added twice: its shape seen but not filled,
    // its layers filled but not seen. So the outside shows the whole and the cut shows the layers.
    // Without layers, or in coarse views, the one shape does both.
    const bool fine = isCutHere && scene_.look.level != Tarsil::DB::DetailLevels::Coarse;
    const geo::RepPtr layers = fine ? e.getLayers(phaseOf(e)) : nullptr;
    add(shape, placed, category, true, !layers);
    if (layers) add(*layers, placed, category, false, true);
  }

public:
  Taker(const DBView& view, const DBView& settings)
      : document_(view.document()),
        view_(view),
        settings_(settings),
        now_(&styles_.try_emplace(&document_, document_).first->second),
        phaseId_(getViewPhaseId(view)) {
    scene_.look = view.getLook(settings);
    scene_.shading.on = settings.shaded && !scene_.look.cuts;
    const auto* own = SunAndShadowSettings::of(view);
    const auto* sun = own && !own->sharesSettings ? own : SunAndShadowSettings::getActive(document_);
    if (sun) {
      scene_.shading.light = {sun->getDirection(scene_.look.plane), sun->visible, {}};
      if (sun->visible && sun->usesGroundPlane) scene_.shading.light.ground = sun->getGroundPlaneHeight();
    }
  }
  Scene take() {
    const auto add = [&](const Element& e) {
      if (ShownShapes::mayShow(e) && view_.shows(e, settings_)) tryToDraw(e, [&] { addShape(e); });
    };
    if (scene_.look.cuts)  // what lies further away throws no shadow there
      for (const ElementId id : view_.findReached(kBeside)) {
        if (const Element* e = document_.find(id)) add(*e);  // some may be gone
      }
    else eachThatMayShow(add);
    addGroundLines();
    addLinesOnRoofs();
    NoteWriter writer(view_, settings_, scene_.look, scene_.notes, [this](ElementId category) {
      const GStyleElem* style = styleOf(category, GraphicsStyleType::Projection);
      return style ? penOf(*style) : Pen{widthOfPen(1)};
    });
    Notes& notes = writer.notes;
    // Upright views learn the top of the highest solid before any note is written; meshes, as the
    // ground, do not count.
    if (notes.isUpright())
      for (const Scene::Body& body : scene_.bodies)
        if (body.solid) {
          geo::Extent around;
          around.add(*body.solid, body.placed);
          notes.skyline = std::max(notes.skyline, around.max.z);
        }
    writer.writeOwn();
    eachThatMayWrite([&](const Element& e) {
      if (e.hasNotes() && view_.shows(e, settings_)) writer.write(e);
    });
    scene_.colored = std::move(notes.colored);
    scene_.look.beside = notes.beside.width;
    // Read before the width grows: with notes 2 wide and 0.5 beside them, those go to x = 2 and
    // the whole becomes 2.5 wide.
    const geo::Vec2 beside{scene_.notes.width, 0};
    scene_.notes.width += notes.beside.width;
    scene_.notes.place(std::move(notes.beside), beside);
    addScans(view_, scans_, scene_);
    return std::move(scene_);
  }
};

}  // namespace

// With one view, elements and settings come from the same; with two, the elements are those of the
// first, shown by the settings of the second.
Scene takeScene(const DBView& view) { return takeScene(view, view); }
Scene takeScene(const DBView& view, const DBView& settings) { return Taker(view, settings).take(); }

}  // namespace Vantrel::Engine
