// What lies level: floors, ceilings and flat roofs.
#include "engine/ifcimport/slabs.h"
#include <algorithm>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/ifcexchange/shapes.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Turns slabs, roofs and ceilings of the file into elements of the document, then cuts their
// openings. importSlabs goes through one entity after another: addSlab makes each product, by
// addLevelSlab if its body has a foot and by the folded or sloped makers if not, and then cutSlab
// cuts what was made. The ledger joins the two steps, since the second finds its hosts there.
// Outlines are drawn at the elevation of the level, and the true height is kept as an offset from
// it.
static std::vector<Curve> drawnAt(double height, const std::vector<Curve>& loop) {
  std::vector<Curve> all;
  all.reserve(loop.size());
  for (const Curve& c : loop) all.push_back(c.transformed(geo::Trf::move({0, 0, height - c.from().z})));
  return all;
}

// The top is an absolute height and is stored from the level: 5.6 over a level at 3.0 gives 2.6.
// The outline should already lie at the level.
ElementId addCeiling(ADocument& document, const std::vector<Curve>& outline, const HostObjAttr& type,
                     const Level& level, double top) {
  const auto ceiling = document.add<Ceiling>();
  ceiling->typeId = type.id();
  ceiling->levelId = level.id();
  ceiling->heightAboveLevel = top - level.elevation;
  ceiling->drawOutline(outline);
  return ceiling->id();
}

// Of a hole square to one of the slab's upper faces: what is drawn below that. Empty: to none.
static std::vector<Curve> drawnBelow(const Slab& slab, const geo::Solid& hole) {
  // Holds the first outline found until a face turns up that the hole really meets; if none does,
  // that first one is the answer.
  std::vector<Curve> best;
  const geo::SolidPtr solid = slab.getSolid();
  for (int face = 0; face < solid->faces(); ++face) {
    const geo::Surface surface = solid->surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    // Only flat faces that look upwards count: undersides and upright sides are left out.
    if (!plane || plane->frame.z().z < geo::kNear) continue;
    std::vector<Curve> drawn;
    Vec sum;
    for (const std::vector<geo::CurveLoop>& profile : findExtrusions(hole, plane->frame.z()).profiles)
      for (const geo::CurveLoop& loop : profile)
        for (const Curve& c : loop.curves) {
          // Moves a point along the normal into the plane of the face. Only then is z dropped, so
          // a hole square to a slope lands where it meets the slope, not where its far end lies.
          const auto below = [&](Vec p) { return p - plane->frame.z() * plane->frame.height(p); };
          const Vec from = below(c.from()), to = below(c.to());
          // Each curve becomes the straight line between its ends.
          drawn.push_back(Curve::line({from.x, from.y, 0}, {to.x, to.y, 0}));
          sum += from;
        }
    if (drawn.empty()) continue;
    const Vec middle = sum / double(drawn.size());
    // The mean of the starting points stands for the hole. Planes go on beyond their faces, so a
    // hole can be square to a face and still miss it.
    const bool isThere = solid->where(face, *solid->project(face, middle)).at != geo::Place::outside;
    if (isThere || best.empty()) best = std::move(drawn);
    if (isThere) break;
  }
  return best;
}

// All at once: with each of them the slab is cut anew. One that cannot be cut leaves the others, and the slab, as they
// are: it is found by halves.
static void cutSlab(IFCImport& in, const HostObj& slab, const Interval& whole, std::span<const IFCAnyHandle> openings) {
  const double height = in.document.at<Level>(slab.levelId).elevation;
  const auto cut = [&](const IFCAnyHandle& opening) {
    const IFCBody body = in.from.getCutBody(opening);
    Interval reach;
    for (const Vec p : body.points) reach.add(p.z);
    // Only a level slab tells its whole height. For a sloping one the interval is empty, and depth
    // is not tested.
    if (whole.size() > 0 && !leadsThrough(reach, whole)) throw InvalidOperationException(kNiche);
    std::vector<Curve> outline;
    for (const std::vector<Curve>& loop : body.foot)
      for (const Curve& c : drawnAt(height, loop)) outline.push_back(c);
    const auto* own = cast<Slab>(&slab);
    // A hole without a foot does not run straight down. If the host is a Slab it may still be
    // square to the slope, and the opening is then made across it.
    const bool isAcross = outline.empty() && own;
    if (const geo::SolidPtr hole = isAcross ? solidOf(body.faces) : nullptr) outline = drawnBelow(*own, *hole);
    if (outline.empty()) throw InvalidOperationException("It leads neither straight down nor square to the slope.");
    return Opening::create(in.document, slab, outline, isAcross);
  };
  // Here the halving ends: a single opening is taken by itself, so that a failure is its own.
  if (openings.size() == 1) return in.ledger.take(openings[0], [&] { return cut(openings[0]); });
  std::vector<ElementId> made;
  const auto cutAll = [&] {
    for (const IFCAnyHandle& opening : openings) made.push_back(cut(opening));
    return slab.id();
  };
  if (openings.empty()) return;
  // Among eight with one that fails, the tries are of 8, 4, 4, 2, 2, 1 and 1: seven, where eight
  // good ones need a single try. The ids are noted only after success, in the order of the
  // openings.
  if (in.ledger.attempt(cutAll) != ElementId()) {
    for (std::size_t i = 0; i < made.size(); ++i) in.ledger.note(openings[i], made[i]);
    return;
  }
  cutSlab(in, slab, whole, openings.first(openings.size() / 2));
  cutSlab(in, slab, whole, openings.subspan(openings.size() / 2));
}

// A slab whose predefined type is ROOF counts as well, and is made as a roof.
static bool isRoof(const IFCSource& from, const IFCAnyHandle& product) {
  return from.file.isA(product, "IfcRoof") || from.literalOf(product, "PredefinedType") == "ROOF";
}

ElementId addLevelSlab(IFCImport& in, const IFCAnyHandle& product, std::span<const std::vector<Curve>> loops,
                       double low, double high) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  // A floor belongs to the level at its top, where one stands; roofs and coverings go by their
  // underside. A floor from 2.8 to 3.0 with its level at 3.0 gets an offset of 0.
  const bool isStoodOn = !isRoof(from, product) && !from.file.isA(product, "IfcCovering");
  const Level& level = in.levelOf(product, isStoodOn ? high : low);
  std::vector<Curve> outline;
  for (const std::vector<Curve>& loop : loops)
    std::ranges::move(drawnAt(level.elevation, loop), std::back_inserter(outline));
  const double thickness = high - low;
  if (isRoof(from, product)) {
    const auto& type = in.types.layered(classOf<RoofAttributesBase>(), product, thickness, "Roof");
    std::vector<ElementId> drawn;
    const ElementId made = ProfileRoof::create(document, outline, static_cast<const RoofAttributesBase&>(type),
                                               level.id(), drawn);
    // Counted from the underside, unlike floors and ceilings, which are given their top.
    document.edit(document.at<ProfileRoof>(made))->heightAboveLevel = low - level.elevation;
    return made;
  }
  if (from.file.isA(product, "IfcCovering"))
    return addCeiling(document, outline, in.types.layered(classOf<CeilingAttributes>(), product, thickness, "Ceiling"),
                      level, high);
  const bool isFooting = from.literalOf(product, "PredefinedType") == "BASESLAB";
  const auto& type = in.types.layered(classOf<FloorAttributes>(), product, thickness, "Floor", isFooting);
  return Floor::create(document, outline, static_cast<const FloorAttributes&>(type), level.id(), high - level.elevation,
                       false);
}

static ElementId addSlab(IFCImport& in, const IFCAnyHandle& product) {
  const IFCBody body = in.from.getJoinedBody(product);
  // No foot means that it is not level. A roof is tried as sloped first, any other slab as folded
  // first. The first try goes through attempt, which gives an invalid id on failure; the second
  // runs bare, so that its exception reaches the ledger in importSlabs.
  if (body.foot.empty()) {
    const auto fold = [&] { return addFoldedSlab(in, product, body); };
    if (isRoof(in.from, product)) {  // hips are folds, too
      const ElementId made = in.ledger.attempt([&] { return addSlopedRoof(in, product, body); });
      return made != ElementId() ? made : fold();
    }
    const ElementId made = in.ledger.attempt(fold);
    return made != ElementId() ? made : addSlopedSlab(in, product, body);
  }
  const auto [low, high] = std::ranges::minmax(body.points, {}, &Vec::z);
  // The holes in one piece become openings, which users can move; several pieces lie side by side.
  const std::size_t pieces = body.sweeps.size() == 1 ? 1 : body.foot.size();
  const ElementId made = addLevelSlab(in, product, std::span(body.foot).first(pieces), low.z, high.z);
  const HostObj& slab = in.document.at<HostObj>(made);
  const double height = in.document.at<Level>(slab.levelId).elevation;
  // One sweep with an outline and two holes has three loops: the first was drawn, the other two
  // are cut here. With several pieces all loops are drawn, and this does nothing.
  for (std::size_t i = pieces; i < body.foot.size(); ++i)
    Opening::create(in.document, slab, drawnAt(height, body.foot[i]), false);
  return made;
}

void importSlabs(IFCImport& in) {
  IFCSource& from = in.from;
  const auto edges = Category::find(in.document, BuiltInCategory::OST_EdgeSlab);
  for (const char* const entity : {"IfcSlab", "IfcRoof", "IfcCovering"}) {
    for (const IFCAnyHandle& product : from.all(entity)) {
      // Coverings are taken only if they are ceilings.
      const bool isFinish = from.file.isA(product, "IfcCovering") &&
                            from.literalOf(product, "PredefinedType") != "CEILING";
      const bool runsAlongEdge = edges && familyNameOf(from, product) == edges->getName();  // of a floor: it is none
      if (!in.ledger.isMade(product) && !isFinish && !runsAlongEdge)
        in.ledger.take(product, [&] { return addSlab(in, product); });
    }
    // A pass of its own, after all products of this entity were tried. Those that gave no host are
    // skipped, and their openings with them.
    for (const IFCAnyHandle& product : from.all(entity))
      if (const HostObj* slab = in.ledger.findMade<HostObj>(product)) {
        const IFCHandles openings = from.getOpenings(product);
        if (openings.empty()) continue;
        // Stays empty for a sloping slab, which turns off the test for niches in cutSlab.
        Interval whole;  // of one that is level
        if (const IFCBody body = from.getJoinedBody(product); !body.foot.empty())
          for (const Vec p : body.points) whole.add(p.z);
        cutSlab(in, *slab, whole, std::vector(openings.begin(), openings.end()));
      }
  }
}

}  // namespace Vantrel::Engine
