// Curtain systems, whose grids lie on the faces of other elements, and roofs of glass, which have their own.
#include <algorithm>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/gridFaces.h"
#include "engine/curtains/GridInstance.h"
#include "engine/document/places.h"
#include "engine/ifcimport/curtains.h"
#include "engine/ifcimport/slabs.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/ifcplans/GlazedPlan.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

using geo::Vec;

// Finds the faces on which the glass of a file lies, and makes grids there whose lines then come
// from the panels and bars. A curtain system needs a face of the document behind its panels, while
// a glazed roof is drawn from loops of its own. In both, the host is regenerated before layGrids
// reads its grids. Roofs come first, then curtain walls that stand in no other grid, then those
// that do. The ledger holds what became of each product, so what is made already is skipped, and
// fillings are noted against the host found there.
static constexpr double kNearby = 0.02;  // so far beside a face, panels lie on it

// The face on which they lie: most of them, or else the one that is most alike.
static std::optional<geo::Reference> faceBehind(ADocument& document, std::span<const CurtainPart* const> panels,
                                                FunctionRef<bool(const geo::Surface&, const geo::Trf&)> runsThere) {
  geo::Outline box;
  for (const CurtainPart* part : panels)
    for (const Vec p : part->body.points) box.add(p);
  std::optional<geo::Reference> best;
  double most = 0;
  const auto lookAt = [&](const geo::Extract& at, const geo::Trf& trf) {
    // The cheap test of position and direction comes first, before a reference and a grid face are
    // worked out.
    if (!runsThere(at.solid().surface(at.face), trf)) return;
    const auto reference = referenceTo(at);
    const auto face = reference ? findGridFace(document, *reference) : std::nullopt;
    if (!face) return;
    const auto isOn = [&](const CurtainPart* part) {
      const auto lies = [&](Vec p) {
        const geo::Vec2 place = face->placeOf(p);
        const auto [low, high] = cornersAround({face->area});
        // Only the place along the face is compared here; how far the face lies from the glass was
        // settled by runsThere.
        return place.u > low.u - kNearby && place.u < high.u + kNearby && place.v > low.v - kNearby &&
               place.v < high.v + kNearby;
      };
      return std::ranges::all_of(part->body.points, lies);
    };
    // The count of panels decides, and the fraction only parts equals, in favour of the smaller
    // face: with three panels each, an area of 20 scores 3.048 and one of 99 scores 3.01. A face
    // with no panel on it scores 1 at most, which is never enough.
    if (const double worth = double(std::ranges::count_if(panels, isOn)) + 1 / (1 + area(face->area));
        worth > std::max(most, 1.0))
      most = worth, best = reference;
  };
  for (const ElementId id : document.overview<Places>().findNear(box)) {
    const Element* e = document.find(id);
    const geo::RepPtr rep = e && !cast<GridInstance>(e) && !cast<InternalElement>(e) ? e->getGeometry() : nullptr;
    // lookAt needs a reference to each face, so they are asked for along with the shape.
    const geo::Extract shape{.rep = rep, .path = {id}, .wanted = {.references = true}};
    eachPiece(shape, [&](const geo::Extract& piece, const geo::Trf& trf) {
      const auto* solid = std::get_if<geo::SolidPtr>(&piece.node->shape);
      for (int face = 0; solid && face < (*solid)->faces(); ++face) lookAt(piece.ofFace(face), trf);
    });
  }
  return best;
}

static std::optional<geo::Reference> faceBehind(ADocument& document, const GlassPlane& glass) {
  return faceBehind(document, glass.panels, [&](const geo::Surface& surface, const geo::Trf& trf) {
    // Where both run parallel, each point of the plane is equally far along glass.out, so its
    // origin will do. The sign of the normals does not matter, and they may differ by about 0.8
    // degrees.
    const auto* plane = std::get_if<geo::Plane>(&surface);
    return plane && std::abs(dot(trf.point(plane->frame.origin) - glass.middle, glass.out)) < kNearby &&
           std::abs(dot(unit(trf.vector(plane->frame.z())), glass.out)) > 1 - 1e-4;
  });
}

// Of a round wall, say, on which panels stand along an arc.
static std::optional<geo::Reference> faceBehind(ADocument& document, const std::vector<CurtainPart>& parts,
                                                const geo::Ellipse& arc) {
  // Parts that are not flat are left out, so they neither widen the box that is searched nor count
  // for a face.
  std::vector<const CurtainPart*> panels;
  for (const CurtainPart& part : parts)
    if (part.isFlat()) panels.push_back(&part);
  return faceBehind(document, panels, [&](const geo::Surface& surface, const geo::Trf& trf) {
    const auto* round = std::get_if<geo::Cylinder>(&surface);
    // The radius is in the axes of the piece, so it is scaled before it is compared with the arc.
    if (!round || std::abs(round->radius * trf.scale() - arc.rx) > kNearby) return false;
    const Vec aside = trf.point(round->frame.origin) - arc.frame.origin;
    // The axis must stand upright, and its origin may lie at any height, so only x and y count:
    // 0.01 aside in both is 0.014 and passes, 0.015 in both is 0.021 and does not.
    return std::abs(unit(trf.vector(round->frame.z())).z) > 1 - 1e-4 && std::hypot(aside.x, aside.y) < kNearby;
  });
}

// Of that name, or a new one, whose lines hands have laid. Null: there is none like it.
template<class Type> static const Type* gridTypeOf(IFCImport& in, const IFCAnyHandle& product) {
  const auto any = [](const Type&) { return 0; };
  const auto withoutLines = [&](const Type& made) {
    // Without rules in either direction the type lays no lines itself, which leaves them to
    // layGrids.
    const auto type = in.document.edit(made);
    type->rules.u = type->rules.v = {};
  };
  return in.types.called<Type>(nameOfType(in.from, product), any, withoutLines);
}

static bool isGlazing(const IFCSource& from, const IFCAnyHandle& part) {
  return from.file.isA(part, "IfcPlate") || from.file.isA(part, "IfcMember");
}
static bool isGlazedRoof(const IFCSource& from, const IFCAnyHandle& roof) {
  const IFCHandles parts = from.getParts(roof);
  const auto canBe = [&](const IFCAnyHandle& p) { return isGlazing(from, p) || from.file.isA(p, "IfcWall"); };
  // An empty list would pass all_of, so it is any_of that turns away a roof without parts, and
  // also one of walls alone. A plate and a wall pass together; a plate and a slab do not.
  return std::ranges::any_of(parts, [&](const IFCAnyHandle& p) { return isGlazing(from, p); }) &&
         std::ranges::all_of(parts, canBe);
}
bool isInGrid(const IFCSource& from, const IFCAnyHandle& part) {
  const IFCAnyHandle whole = from.getWhole(part);
  return from.file.isA(whole, "IfcCurtainWall") || (from.file.isA(whole, "IfcRoof") && isGlazedRoof(from, whole));
}

bool isCurtainSystem(const IFCImport& in, const IFCAnyHandle& product) {
  const std::string type = in.from.textOf(in.from.getType(product), "Name");
  bool isSo = false;
  // The colon ends the family name, so a family "A" matches the type "A:1" but not "AB:1".
  in.document.each<CurtaSystemAttr>(
      [&](const CurtaSystemAttr& e) { isSo |= type.starts_with(e.getFamilyName() + ":"); });
  return isSo;
}

// Invalid: there is no face on which it could lie.
static ElementId addCurtainSystem(IFCImport& in, const IFCAnyHandle& product) {
  ADocument& document = in.document;
  const std::vector<CurtainPart> parts = curtainPartsOf(in.from, product);
  std::vector<geo::Reference> faces;
  const auto bend = bendBehind(parts);
  // If no round face lies behind the arc, the flat planes among the parts are tried instead.
  if (const auto face = bend ? faceBehind(document, parts, std::get<geo::Ellipse>(bend->shape())) : std::nullopt)
    faces.push_back(*face);
  else
    for (const GlassPlane& glass : GlassPlane::among(parts)) {
      const auto face = faceBehind(document, glass);
      // One plane without a face gives up the whole system, before a type is sought or anything is
      // created.
      if (!face) return {};
      faces.push_back(*face);
    }
  const CurtaSystemAttr* type = faces.empty() ? nullptr : gridTypeOf<CurtaSystemAttr>(in, product);
  if (!type) return {};
  const ElementId made = CurtaSystem::create(document, *type, faces);
  // The grids must be there before layGrids asks for them.
  document.regenerate();
  layGrids(document.at<CurtaSystem>(made), parts);
  return made;
}

// Invalid: it is none.
static ElementId addGlazedRoof(IFCImport& in, const IFCAnyHandle& product) {
  if (!isGlazedRoof(in.from, product)) return {};
  const std::vector<CurtainPart> parts = curtainPartsOf(in.from, product);
  const GlazedPlan plan(parts);
  const std::vector<RoofLoop> loops = plan.getLoops();
  const auto* type = loops.empty() ? nullptr : gridTypeOf<CurtainRoofAttributes>(in, product);
  const auto* roof = type ? in.document.find<ProfileRoof>(drawGlazedRoof(in, product, loops, *type)) : nullptr;
  if (!roof || in.document.regenerate() != Err::None) return {};
  // The roof that was drawn is held against the plan first; if they do not agree, no line is laid
  // and the id stays invalid.
  if (!plan.liesOn(CGDriver::gridsOf(*roof))) return {};
  layGrids(*roof, parts);
  return roof->id();
}

// On a mass that the file does not show: then each of its sides is a wall.
static void addCurtainWalls(IFCImport& in, const IFCAnyHandle& product) {
  const std::vector<CurtainPart> parts = curtainPartsOf(in.from, product);
  // Fewer parts than the file lists means that some could not be read, and noteFillings is told
  // so.
  const bool areAllKnown = int(parts.size()) == in.from.getParts(product).size();
  std::vector<GlassPlane> planes = GlassPlane::withBars(parts);
  // Each insert joins the plane nearest to it. Without planes there would be no least element to
  // take, hence the check. The planes keep pointers into parts, which must not change until the
  // last wall is made.
  for (const CurtainPart& part : parts)
    if (part.kind == CurtainPart::Insert && !planes.empty())
      std::ranges::min_element(planes, {}, [&](const GlassPlane& p) {
        return p.distanceTo(part.body);
      })->panels.push_back(&part);
  for (const GlassPlane& glass : planes) {
    std::vector<CurtainPart> own;
    for (const CurtainPlan::Parts& some : {glass.panels, glass.bars})
      for (const CurtainPart* part : some) own.push_back(*part);
    // A plane that fails does not stop the others. If the second of three fails, the product
    // stands for the first wall, the third is still made, and nothing is refused.
    const ElementId made = in.ledger.attempt([&] { return addCurtainWall(in, product, own); });
    if (made == ElementId()) continue;
    if (!in.ledger.isMade(product)) in.ledger.note(product, made);
    noteFillings(in, own, areAllKnown, in.document.at<HostObj>(made));
  }
  if (!in.ledger.isMade(product)) in.ledger.refuse(product, in.ledger.why());
}

void importCurtainSystems(IFCImport& in) {
  for (const IFCAnyHandle& product : in.from.all("IfcRoof")) {
    if (in.ledger.isMade(product)) continue;
    in.ledger.take(product, [&] { return addGlazedRoof(in, product); });
    if (const auto* roof = in.ledger.findMade<HostObj>(product)) noteFillings(in, product, *roof);
  }
  for (const bool areInOthers : {false, true})  // then they have found no cell there
    for (const IFCAnyHandle& product : in.from.all("IfcCurtainWall")) {
      if (in.ledger.isMade(product) || isInGrid(in.from, product) != areInOthers) continue;
      if (!areInOthers) in.ledger.take(product, [&] { return addCurtainSystem(in, product); });
      else in.ledger.take(product, [&] { return addCurtainWall(in, product, curtainPartsOf(in.from, product)); });
      // A curtain system that found no face falls back to walls, one for each plane of its glass.
      // That happens in the first round only.
      if (const auto* host = in.ledger.findMade<HostObj>(product)) noteFillings(in, product, *host);
      else if (!areInOthers && isCurtainSystem(in, product)) addCurtainWalls(in, product);
    }
}

}  // namespace Vantrel::Engine
