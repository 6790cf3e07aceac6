// Bodies in an IFC file that others cut, or are joined to: beams under a roof, slabs with notches.
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/prisms.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Frame, geo::SolidPtr, geo::Trf, geo::Vec;

// A solid without faces becomes null here, so callers need to ask for null alone to learn that
// nothing is left.
static SolidPtr anyOf(SolidPtr solid) { return solid && solid->faces() > 0 ? solid : nullptr; }

// Faces of one solid that have one origin lie in one plane: those of another have to be told from them.
static SolidPtr asTool(const SolidPtr& solid, int number) {
  return renamed(*solid, [&](geo::Origin o) {
    // Only the part changes: faces that shared an origin within the solid still share it, while
    // those of a solid with another number cannot.
    o.part = number;
    return o;
  });
}

// What of a solid lies on one side of a surface, or within an outline there. Null: nothing.
SolidPtr IFCSource::cutByHalfSpace(const SolidPtr& solid, const IFCAnyHandle& item, const Trf& at, bool isKept) {
  const IFCAnyHandle surface = need(item, "BaseSurface");
  if (!file.isA(surface, "IfcPlane")) throw InvalidOperationException("It is cut by a surface that is no plane.");
  const Trf base = at * placeOf(need(surface, "Position"));
  // Any flag but .F. counts as true: the normal then points away from the solid side.
  const Vec out = file.read(item, "AgreementFlag") == ".F." ? -unit(base.z) : unit(base.z);  // of what is solid
  const geo::Origin cap{{}, 0, ++tools_, geo::Role::end};
  // Without an outline one cut will do. What lies behind the frame's normal stays: with the plane
  // at height 3 and out pointing up, an intersection keeps what is below 3, while a difference
  // turns the normal down and keeps what is above.
  if (!file.isA(item, "IfcPolygonalBoundedHalfSpace"))
    return anyOf(geo::cut(solid, Frame::onNormal(base.origin, isKept ? out : -out), cap));
  const Trf place = at * placeOf(need(item, "Position"));
  const geo::Outline box = solid->outline();
  // No point of the box is farther from the outline's origin than the diagonal and the way to
  // box.min together, so the column passes the solid at both ends. With a diagonal of 5 and a way
  // of 2, it runs from -8 to 8 along the axis.
  const double reach = distance(box.min, box.max) + distance(box.min, place.origin) + 1;
  IFCFace outline{cornersOf(curvesOf(need(item, "PolygonalBoundary")), place)};
  for (Vec& p : outline[0]) p = p - unit(place.z) * reach;
  std::vector<IFCFace> faces;
  addSweep(faces, std::move(outline), unit(place.z) * (2 * reach));
  const SolidPtr column = solidOf(faces);
  if (!column) throw InvalidOperationException("What cuts it is no solid.");
  const SolidPtr tool = anyOf(geo::cut(column, Frame::onNormal(base.origin, out), {{}, 0, tools_, geo::Role::end}));
  // Nothing of the half space lies within the outline: an intersection with it is empty, and a
  // difference takes nothing away.
  if (!tool) return isKept ? nullptr : solid;
  return anyOf(
      combine(*solid, std::array{asTool(tool, tools_)}, isKept ? geo::Combine::intersect : geo::Combine::subtract));
}

// Goes down the tree of operands and combines them on the way back. Null means that nothing is
// left; an operand that cannot be made solid throws instead, which ends the whole tree and not
// just its branch.
SolidPtr IFCSource::solidOfItem(const IFCAnyHandle& item, const Trf& at, int depth) {
  if (depth > kDeepest) return nullptr;
  if (!file.isA(item, "IfcBooleanResult")) {
    IFCBody body{.isCut = true};
    addItem(body, item, at, depth);
    // A body that fell back on its first operand is larger than it should be, so it is refused
    // here.
    SolidPtr solid = body.isKnown && !body.isCombined ? solidOf(body.faces) : nullptr;
    if (!solid) throw InvalidOperationException("A part of it is no solid.");
    return asTool(solid, ++tools_);
  }
  spend(100);
  const SolidPtr first = solidOfItem(need(item, "FirstOperand"), at, depth + 1);
  const IFCAnyHandle other = need(item, "SecondOperand");
  const std::string_view how = file.read(item, "Operator");
  // Whatever is neither a union nor an intersection is taken as a difference.
  const bool isUnion = how == ".UNION.", isKept = how == ".INTERSECTION.";
  // A half space has no end and so no closed skin to sew: its plane does the cutting.
  if (file.isA(other, "IfcHalfSpaceSolid") && !isUnion)
    return first ? cutByHalfSpace(first, other, at, isKept) : nullptr;
  const SolidPtr second = solidOfItem(other, at, depth + 1);
  // With one operand empty, a union gives the other, an intersection gives nothing, and a
  // difference gives the first as it is.
  if (!first || !second) return isUnion && second ? second : isKept ? nullptr : first;
  return anyOf(combine(*first, std::array{second},
                       isUnion  ? geo::Combine::unite
                       : isKept ? geo::Combine::intersect
                                : geo::Combine::subtract));
}

void IFCSource::addCombined(IFCBody& body, const IFCAnyHandle& item, const Trf& at, int depth) {
  try {
    // This and the test for round solids come before the body is changed, so the fallback below
    // starts with the body as it was.
    const SolidPtr solid = solidOfItem(item, at, depth);
    if (!solid) return;
    if (!solid->isPlanar()) throw InvalidOperationException("It is round.");
    const std::size_t first = body.faces.size();
    addFaces(body.faces, *solid);
    body.points.insert(body.points.end(), solid->corners.begin(), solid->corners.end());
    body.shells.push_back({first, body.faces.size(), item});
  } catch (const ApplicationException&) {  // what is cut out of it stays in it
    // Keeps getPiercedBody, getJoinedBody and solidOfItem from calculating with a shape that lacks
    // a cut.
    body.isCombined = true;
    addItem(body, file.getHandle(item, "FirstOperand"), at, depth + 1);
  }
}

IFCBody IFCSource::getPiercedBody(const IFCAnyHandle& product) {
  const IFCBody body = getCutBody(product);
  std::vector<SolidPtr> holes;
  for (const IFCAnyHandle& opening : getOpenings(product)) {
    // An opening that is no solid is passed over, but a piece of the product that is none throws
    // below.
    const SolidPtr hole = solidOf(getCutBody(opening).faces);
    if (hole) holes.push_back(asTool(hole, ++tools_));
  }
  if (holes.empty() || !body.isKnown || body.isCombined) return body;
  IFCBody pierced{.isCut = true, .substance = body.substance};
  const auto add = [&](std::span<const IFCFace> faces, const IFCAnyHandle& item) {
    const SolidPtr whole = solidOf(faces);
    if (!whole) throw InvalidOperationException("What has openings is no solid.");
    // The whole needs a number of its own as well: solidOf counts the faces of each solid from 1,
    // so they would otherwise share origins with others.
    const SolidPtr rest = anyOf(combine(*asTool(whole, ++tools_), holes, geo::Combine::subtract));
    if (!rest) return;
    const std::size_t first = pierced.faces.size();
    addFaces(pierced.faces, *rest);
    pierced.points.insert(pierced.points.end(), rest->corners.begin(), rest->corners.end());
    pierced.shells.push_back({first, pierced.faces.size(), item});
  };
  for (const IFCSweep& sweep : body.sweeps) {
    std::vector<IFCFace> faces;
    addSweep(faces, sweep);
    add(faces, sweep.item);
  }
  for (const IFCBody::Shell& shell : body.shells)
    add(std::span(body.faces).subspan(shell.first, shell.last - shell.first), shell.item);
  findPrisms(pierced);
  return pierced;
}

IFCBody IFCSource::getJoinedBody(const IFCAnyHandle& product) {
  constexpr std::size_t kMostLayers = 20;
  IFCBody body = getCutBody(product);
  const std::size_t pieces = body.sweeps.size() + body.shells.size();
  if (pieces < 2 || pieces > kMostLayers || !body.isKnown || body.isCombined) return body;
  std::vector<SolidPtr> solids;
  for (const IFCSweep& sweep : body.sweeps) {
    std::vector<IFCFace> faces;
    addSweep(faces, sweep);
    solids.push_back(solidOf(faces));
  }
  for (const IFCBody::Shell& shell : body.shells)
    solids.push_back(solidOf(std::span(body.faces).subspan(shell.first, shell.last - shell.first)));
  for (SolidPtr& solid : solids) {
    // One piece that is round or no solid is enough to leave them all apart.
    if (!solid || !solid->isPlanar()) return body;
    solid = asTool(solid, ++tools_);
  }
  SolidPtr whole;
  try {
    whole = anyOf(combine(*solids[0], std::span(solids).subspan(1), geo::Combine::unite));
  } catch (const geo::GeometryError&) {}  // then they stay apart
  if (!whole) return body;
  IFCBody joined{.points = whole->corners, .isCut = true};
  addFaces(joined.faces, *whole);
  // The first solid came from the first sweep if there is one, else from the first shell: the
  // joined shell goes by the item of that piece.
  joined.shells.push_back({0, joined.faces.size(), body.sweeps.empty() ? body.shells[0].item : body.sweeps[0].item});
  findPrisms(joined);
  return joined;
}

}  // namespace Vantrel::Engine
