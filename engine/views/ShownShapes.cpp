/*
 * Decides which elements and which parts of their shapes a view shows, and measures how far they
 * reach in its picture. measure() takes a shape from of() and hands it to a Measuring, which walks
 * the nodes, drops those that shows() refuses and widens the outline; for links, eachLinked()
 * first passes on the elements of the other model. Where a shape lies wholly in view its box is
 * enough, and meshes are cut only for the rest. In the axes of the picture z points to the viewer.
 * cutToBox() stands apart and trims a solid to a section box.
 */
#include "engine/views/ShownShapes.h"
#include <algorithm>
#include "engine/categories/Category.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/drawing/surfaces.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/networks/insulation.h"
#include "engine/networks/runShape.h"
#include "engine/options/isBuilt.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/solids/cut.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/views/reach.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/systemLines.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- which of them

static bool isOneOf(std::span<const BuiltInCategory> all, ElementId category) {
  return std::ranges::any_of(all, [&](BuiltInCategory c) { return category == c; });
}
// What only guides those who draw.
static bool isAid(ElementId category) {
  using enum BuiltInCategory;
  static constexpr BuiltInCategory aids[]{OST_SketchLines, OST_InvisibleLines, OST_ReferenceLines};
  return isOneOf(aids, category);
}

// Grids on the faces of masses have a category that is never shown: they look like these.
ElementId ShownShapes::shownAs(const Element& e) {
  const ElementId category = e.getCategoryId();
  return category == BuiltInCategory::OST_DividedSurface ? BuiltInCategory::OST_Mass : category;
}
bool ShownShapes::mayShow(const Element& e) {
  using enum BuiltInCategory;
  static constexpr BuiltInCategory unseen[]{OST_Rooms, OST_MEPSpaces, OST_Areas};
  const ElementId category = shownAs(e);
  if (isAid(category) || isOneOf(unseen, category)) return false;
  const auto kind = Category::find(e.document(), category);  // annotations only stand on the paper
  return kind && kind->getCategoryType() == Tarsil::DB::CategoryKind::Model;
}

static const Run* runOf(const Element& e) {  // itself, or the one that it lies around
  const auto* around = cast<QynInsulationLiningBase>(&e);
  return around ? e.document().find<Run>(around->hostElementId) : cast<Run>(&e);
}

bool ShownShapes::isOfAnalysis(const Element& e) {
  const auto kind = Category::find(e.document(), e.getCategoryId());
  return kind && kind->getCategoryType() == Tarsil::DB::CategoryKind::Analytical;
}

geo::RepPtr ShownShapes::of(const Element& e) const {
  const auto* piece = view_.detailLevel == Tarsil::DB::DetailLevels::Coarse ? cast<FamilyInstance>(&e) : nullptr;
  if (piece && joinsRuns(piece->getCategoryId())) return linesOf(*piece, look_.plane.z(), look_.scale);
  // Level views that look neither along x nor along y, such as a section along (0.7, 0.7, 0): in
  // these, runs and what lies around them are turned to the direction of view. Plans and
  // perspectives keep the shape as it is.
  const bool isAskew = !look_.eye && std::abs(look_.plane.z().z) < 0.001 && sideOf({}) == geo::kInSpace;
  const Run* run = isAskew ? runOf(e) : nullptr;
  return run ? turnedTo(*run, e.getShapeIn(view_), look_.plane.z()) : e.getShapeIn(view_);
}

bool ShownShapes::isHidden(ElementId category, const ADocument& model) const {  // built-in ones are the same everywhere
  // Built-in categories have negative ids. Others only have a meaning in their own model: id 500
  // in a link may be something else than 500 in the view's model, so it does not count as hidden.
  const bool isKnown = category.get_IntegerValue() < 0 || &model == &view_.document();
  return isKnown && settings_.isElementHidden(category);
}

std::uint8_t ShownShapes::sideOf(const geo::Trf& placed) const {
  const Vec way = look_.plane.z();
  // The sign is ignored, so opposite directions count alike, and 0.999 allows about 2.5 degrees.
  // Multiplying by the length lets placements that scale pass too.
  const auto along = [&](Vec axis) { return std::abs(dot(way, axis)) > 0.999 * length(axis); };
  if (look_.eye) return geo::kInSpace;
  if (along(placed.z)) return look_.cuts && !look_.mirrored ? geo::kInPlans : geo::kFromAbove;
  return along(placed.y) ? geo::kFromFront : along(placed.x) ? geo::kFromSide : geo::kInSpace;
}

bool ShownShapes::shows(const geo::Node& node, std::uint8_t side, const ADocument& model) const {
  if (!geo::Wanted{look_.level}.shows(node) || !(node.sides & side)) return false;
  const auto* own = model.find<GStyleElem>(node.style);  // its subcategory
  return !own || !(isAid(own->styledCategoryId) || isHidden(own->styledCategoryId, model));
}

// A link's shape holds instances whose tag is the id of an element in the linked model. Links
// within links are followed with their placements multiplied, the outer one on the left, so that
// visit() gets each shape's place in the view's model. If no model is found, nothing is visited.
void ShownShapes::eachLinked(const TxlLinkInstance& link, const geo::Rep& rep, const geo::Trf& placed,
                             Visit visit) const {
  const TxlLinkSymbol* symbol = link.getSymbol();
  const ADocument* model = symbol ? view_.document().overview<Links>().modelOf(*symbol) : nullptr;
  if (!model) return;
  // The linked model is shown as it stands in its own last phase.
  const ElementId last = AllProjectPhases::getLastPhaseId(*model);
  for (const geo::Node& n : rep.nodes) {
    const auto* inner = std::get_if<geo::Instance>(&n.shape);
    const Element* e = inner ? model->find(inner->tag) : nullptr;
    if (!e || !mayShow(*e) || isHidden(e->getCategoryId(), *model) || !isBuilt(*e, last)) continue;
    if (const auto* further = cast<TxlLinkInstance>(e)) eachLinked(*further, *inner->rep, placed * inner->trf, visit);
    else visit(*e, *inner->rep, placed * inner->trf);
  }
}

double ShownShapes::depthOf(const Element& e) const { return look_.depth + deeperInPlans(look_, builtAs(e)); }

bool ShownShapes::isBuiltOver(const Element& e, const geo::Rep& shape, const geo::Trf& placed) const {
  // About 1 when seen from above and -1 from below; other values, also the 0 of looks that are
  // mirrored or do not cut, leave insert null.
  const double up = look_.cuts && !look_.mirrored ? look_.plane.z().z : 0;  // towards the viewer
  const auto* insert = std::abs(up) >= 0.999 ? cast<Insert>(&e) : nullptr;
  const HostObj* host = insert ? e.document().find<HostObj>(insert->hostId) : nullptr;
  if (!host || !host->getCurve()) return false;
  geo::Extent own;
  own.add(shape);
  if (own.isEmpty() || insert->getOpenings().empty()) return false;
  // From below, the floor on which it stands hides it, or its wall.
  if (up < 0) return placed.point(own.min).z >= look_.plane.origin.z - geo::kSag;
  // With the cut at 1.2 m, a window that ends at 0.9 m in a wall of 3 m is built over; a door of
  // 2.1 m is cut itself and is not. Insert and host are compared without the placement, since both
  // belong to the same model.
  return placed.point(own.max).z <= look_.plane.origin.z - geo::kSag && host->getExtent().max.z > own.max.z + geo::kSag;
}

// --- how far they reach

namespace {
class Measuring {
  const ShownShapes& shapes_;
  const Look& look_;
  const ADocument& model_;
  const double depth_;
  const geo::Trf toPicture_;
  geo::Outline& all_;
  const bool isPlan_;
  bool isBuiltOver_ = false;

  static geo::Trf toPicture(const Look& look) {
    const geo::Frame& f = look.plane;
    // From the model to the picture. For a mirrored look z is turned round, so that the depth runs
    // below 0 there as well.
    const geo::Trf flat = *geo::Trf{f.x, f.y, f.z(), f.origin}.inverse();
    return look.mirrored ? geo::Trf{{1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {}} * flat : flat;
  }
  void add(Vec seen) {  // a picture of what is cut is flat
    if (look_.cuts) seen.z = 0;
    all_.add(seen);
  }

  // Some of it may lie before the plane, too deep, or outside of the section box.
  void addPieces(geo::Mesh mesh) {
    if (look_.within) mesh = cutOff(mesh, *look_.within);
    if (look_.cuts) {
      const geo::Frame& f = look_.plane;
      // The frame of the plane is not turned round for mirrored looks, so what is visible lies
      // between 0 and the depth there, instead of between -depth and 0. The 1e9 leaves the sides
      // open.
      const double low = look_.mirrored ? 0 : -depth_, high = look_.mirrored ? depth_ : 0;
      constexpr double far = 1e9;
      mesh = cutOff(mesh, {{f.x, f.y, f.z(), f.origin}, {-far, -far, low}, {far, far, high}});
    }
    for (const auto& triangle : mesh.triangles)
      for (const int corner : triangle) add(look_.see(mesh.points[std::size_t(corner)]));
  }

  // A shape can tell its box in any axes, and what it consists of.
  template<class Add, class Triangles> void addShape(Add addTo, Triangles triangles) {
    geo::Extent seen;
    addTo(seen, toPicture_);
    if (seen.isEmpty()) return;
    // In perspective the corners of a box do not tell how far its content reaches in the picture,
    // so the mesh is used.
    bool isWhole = !look_.eye;
    if (look_.cuts) {
      // With a depth of 10, a shape from -3 to -1 is whole, one from -12 to -1 has to be cut, and
      // one from 1 to 4 is left out.
      if (seen.min.z >= 0 || seen.max.z <= -depth_) return;
      isWhole &= seen.max.z <= 0 && seen.min.z >= -depth_;
      const Vec min{seen.min.x, seen.min.y, 0}, max{seen.max.x, seen.max.y, 0};
      // Made flat like the outline itself, so that the test below can end early for what is
      // already covered, even if only a part of it would be visible.
      if (isWhole || all_.contains(geo::Outline{min, max})) seen.min = min, seen.max = max;
    }
    if (!look_.eye && all_.contains(seen)) return;
    if (const auto& box = look_.within) {
      geo::Extent inBox;
      addTo(inBox, *box->trf.inverse());
      const geo::Outline around{box->min, box->max};
      if (!around.intersects(inBox)) return;
      isWhole &= around.contains(inBox);
    }
    if (!isWhole) return addPieces(triangles());
    add(seen.min);
    add(seen.max);
  }
  void add(const geo::Curve& curve) {
    addShape([&](geo::Extent& box, const geo::Trf& to) { box.add(curve.transformed(to)); },
             [&] {
               geo::Mesh mesh{curve.tessellate(geo::kSag), {}};
               // Each piece of the curve becomes a triangle with one corner doubled, so that
               // addPieces() can cut it like a mesh: three points give 0, 1, 1 and 1, 2, 2.
               for (int i = 1; i < int(mesh.points.size()); ++i) mesh.triangles.push_back({i - 1, i, i});
               return mesh;
             });
  }
public:
  Measuring(const ShownShapes& shapes, const Look& look, const Element& e, geo::Outline& all)
      : shapes_(shapes),
        look_(look),
        model_(e.document()),
        depth_(shapes.depthOf(e)),
        toPicture_(toPicture(look)),
        all_(all),
        isPlan_(look.cuts && std::abs(look.plane.z().z) > 0.999) {}

  void add(const geo::Rep& rep, const geo::Trf& placed) {
    const std::uint8_t side = shapes_.sideOf(placed);
    for (const geo::Node& n : rep.nodes) {
      if (!shapes_.shows(n, side, model_)) continue;
      if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape))
        addShape([&](geo::Extent& box, const geo::Trf& to) { box.add(**solid, to * placed); },
                 [&] {
                   geo::Mesh all;
                   for (int face = 0; face < (*solid)->faces(); ++face) {
                     const geo::Mesh part = (*solid)->mesh(face, geo::kSag);
                     // Each face counts its points from 0: after a first face with 4 points,
                     // triangle 0, 1, 2 of the second becomes 4, 5, 6.
                     const int first = int(all.points.size());
                     all.points.insert(all.points.end(), part.points.begin(), part.points.end());
                     for (const auto& [a, b, c] : part.triangles)
                       all.triangles.push_back({first + a, first + b, first + c});
                   }
                   return geo::transformed(std::move(all), placed);
                 });
      else if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&n.shape))
        addShape(
            [&](geo::Extent& box, const geo::Trf& to) {
              for (const Vec p : (*mesh)->points) box.add((to * placed).point(p));
            },
            [&] { return geo::transformed(**mesh, placed); });
      else if (const auto* curve = std::get_if<geo::Curve>(&n.shape)) add(curve->transformed(placed));
      else if (const auto* outline = std::get_if<geo::PolyCurve>(&n.shape))
        for (const geo::Curve& part : outline->curves) add(part.transformed(placed));
      else if (const auto* inner = std::get_if<geo::Instance>(&n.shape)) add(*inner->rep, placed * inner->trf);
    }
    // The way of a door leads out of its wall. In other views symbols lie on what they stand for.
    const bool areSeen = isPlan_ && !isBuiltOver_ && !rep.symbols.empty() && reachesSymbols(look_, rep, placed);
    // What has no nodes is measured by its symbols in other views too. They have to be curves:
    // std::get throws for another shape.
    if (areSeen || rep.nodes.empty())
      for (const geo::Node& n : rep.symbols)
        if (shapes_.shows(n, side, model_)) add(std::get<geo::Curve>(n.shape).transformed(placed));
  }
  // The ground has no inside: where it rises above the cut of a plan, the earth below it is drawn.
  void addWithEarth(const Element& e, const geo::Rep& rep, const geo::Trf& placed) {
    // Must be set before add(), which reads it for the symbols of nested shapes too.
    isBuiltOver_ = shapes_.isBuiltOver(e, rep, placed);
    add(rep, placed);
    if (!isPlan_ || look_.level == Tarsil::DB::DetailLevels::Coarse || rep.nodes.empty()) return;
    if (!std::holds_alternative<std::shared_ptr<const geo::Mesh>>(rep.nodes[0].shape)) return;
    geo::Extent around;
    around.add(rep, placed);
    const double cut = look_.plane.origin.z;
    // A cut at 4 runs through ground from 2 to 6 and brings in the layers; ground that ends at 3
    // or begins at 5 does not.
    if (around.isEmpty() || around.min.z >= cut || around.max.z <= cut) return;
    if (const geo::RepPtr earth = e.getLayers()) add(*earth, placed);
  }
};
}  // namespace

// Nobody reads a scan to tell how far it reaches.
static geo::RepPtr boxOf(const Element& e) {
  const auto* scan = cast<PointCloudInstance>(&e);
  return scan ? scan->getBox() : nullptr;
}

bool ShownShapes::measure(const Element& e, geo::Outline& all) const {
  geo::RepPtr shape = boxOf(e);
  if (!shape) tryToDraw(e, [&] { shape = of(e); });
  if (!shape) return false;
  const auto* link = cast<TxlLinkInstance>(&e);
  if (!link) Measuring(*this, look_, e, all).addWithEarth(e, *shape, {});
  else if (const auto* placed = std::get_if<geo::Instance>(&shape->nodes[0].shape))
    eachLinked(*link, *placed->rep, placed->trf, [&](const Element& inner, const geo::Rep& rep, const geo::Trf& trf) {
      // A scan in a link, too, is measured by its box.
      const geo::RepPtr around = boxOf(inner);
      Measuring(*this, look_, inner, all).addWithEarth(inner, around ? *around : rep, trf);
    });
  // True means that there was a shape, even if none of it widened the outline.
  return true;
}

// --- section boxes

geo::SolidPtr cutToBox(const geo::SolidPtr& solid, const geo::BoundedSpace& box) {
  const Vec a = box.min, b = box.max;
  // What has a volume is intersected with the box as a solid; null means that nothing is left
  // inside.
  if (solid->mass().volume > 1e-9) {
    const Vec foot[]{a, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}};
    const geo::SolidPtr within =
        geo::extrude(std::array{geo::CurveLoop::polygon(foot)}, {0, 0, 1}, b.z - a.z)->transformed(box.trf);
    const geo::SolidPtr left = geo::combine(*solid, {&within, 1}, geo::Combine::intersect);
    return left && left->faces() > 0 ? left : nullptr;
  }
  // Shapes without volume are cut by six planes instead, three through each of the two corners,
  // with normals that point out of the box. Once nothing is left, the remaining cuts are skipped.
  geo::SolidPtr left = solid;
  const std::pair<Vec, Vec> sides[]{{a, {-1, 0, 0}}, {a, {0, -1, 0}}, {a, {0, 0, -1}},
                                    {b, {1, 0, 0}},  {b, {0, 1, 0}},  {b, {0, 0, 1}}};
  for (const auto& [corner, out] : sides)
    if (left) left = geo::cut(left, geo::Frame::onNormal(box.trf.point(corner), box.trf.vector(out)), {});
  return left;
}

}  // namespace Vantrel::Engine
