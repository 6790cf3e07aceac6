/*
 * Builds a wall as a slab lying on a flat face of another element. Only the reference to that
 * face, the type and the location line are stored; faceAt looks the face up in the owner's present
 * geometry on each request, so the wall follows whatever the owner becomes. makeSolid does the
 * building, and geometry, faces, volume and area start from its result less the cuts. When the
 * face is gone or will not do, makeSolid gives null, the queries answer with nothing or zero, and
 * the check noted by regenerate posts the failure.
 */
#include "engine/walls/FaceWall.h"
#include "engine/cuts/SolidCut.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/Renewed.h"
#include "engine/elements/Properties.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

// Null when the reference has no path or no name, when its owner is gone, or when what it finds is
// not a face.
static std::optional<geo::Located> faceAt(const ADocument& document, const geo::Reference& face) {
  const Element* owner = face.path.empty() ? nullptr : document.find(face.path[0]);
  auto found = owner && face.name ? locate(owner->getGeometry(), face) : std::nullopt;
  return found && found->face >= 0 ? found : std::nullopt;
}

bool FaceWall::isPossibleOn(const ADocument& document, const geo::Reference& face) {
  const auto found = faceAt(document, face);
  if (!found) return false;
  const geo::Surface surface = found->solid().surface(found->face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  // The normal is turned into the document's coordinates first, as the owner may be placed aslant.
  // A level face gives 1 and is refused, and so is one within about 2.6 degrees of level, whose
  // cosine exceeds 0.999.
  return plane && std::abs(unit(found->trf.vector(plane->frame.z())).z) < 0.999;
}

ElementId FaceWall::create(ADocument& document, const WallType& type, WallLocationLine line,
                           const geo::Reference& face) {
  // The face is not tested here: makeSolid and checkFaces both ask isPossibleOn later.
  const auto wall = document.add<FaceWall>();
  wall->typeId = type.id();
  wall->face = face;
  wall->locationLine = line;
  return wall->id();
}

// It may lean, and its sides may run together upwards: what looks more along the slope than across it is top or bottom.
bool FaceWall::liesOn(Side side, const geo::Solid& solid, int face) const {
  const auto roleIs = [&](int f, geo::Role role) { return solid.origin(f).role == role; };
  if (side == Side::Exterior || side == Side::Interior)
    return roleIs(face, side == Side::Exterior ? geo::Role::front : geo::Role::back);
  const geo::Surface surface = solid.surface(face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  if (!plane || roleIs(face, geo::Role::front) || roleIs(face, geo::Role::back)) return false;
  geo::Vec out;
  for (int f = 0; f < solid.faces(); ++f)
    if (roleIs(f, geo::Role::front)) out = std::get<geo::Plane>(solid.surface(f)).frame.z();
  // Straight up, less its share along the normal, is the way up the slope. For a normal of (0.6,
  // 0, 0.8) that leaves (-0.48, 0, 0.36), so up is (-0.8, 0, 0.6).
  const geo::Vec up = unit(geo::Vec{0, 0, 1} - out * out.z);
  return dot(plane->frame.z(), up) * (side == Side::Top ? 1 : -1) > std::sqrt(0.5);
}

// Its narrow sides bear names of others: all are its own but what was cut out of it.
std::vector<geo::Reference> FaceWall::getFaces(Side side) const {
  const geo::SolidPtr uncut = makeSolid(0), solid = solidLessCuts(*this, uncut);
  std::vector<geo::Reference> all;
  // A face whose origin the uncut solid does not have came with a cut, and is left out.
  for (int face = 0; solid && face < solid->faces(); ++face)
    if (liesOn(side, *solid, face) && std::ranges::count(uncut->origins, solid->origin(face)))
      if (auto name = nameOfFace(*solid, face)) all.push_back({{id()}, std::move(name)});
  return all;
}

// Its narrow sides bear the names of what its face borders on.
geo::SolidPtr FaceWall::makeSolid(int layer) const {
  const WallType* type = document().find<WallType>(typeId);
  // isPossibleOn goes first, so the face is surely a plane when its normal is taken below.
  const auto found = type && isPossibleOn(document(), face) ? faceAt(document(), face) : std::nullopt;
  if (!found || type->getWidth() <= 0) return nullptr;
  const geo::Solid& solid = found->solid();
  const geo::Vec out = unit(std::get<geo::Plane>(solid.surface(found->face)).frame.z());
  // Measured from the face outwards, inner starts at the wall's outer side and goes down layer by
  // layer. With layers of 1 and 2 and no offset it starts at 1.5: the first layer fills 0.5 to
  // 1.5, the second -1.5 to 0.5.
  double inner = type->getWidth() / 2 - type->getCompoundStructure().offsetOf(locationLine), width = 0;
  for (const Layer& l : type->layers) {  // from the outer side
    inner -= l.width;
    if (layer == 0 || l.id == layer) width += l.width;
    if (l.id == layer) break;
  }
  // Also the way out for a layer id that the type does not have.
  if (width <= 0) return nullptr;
  std::vector<geo::CurveLoop> outline;
  std::vector<geo::Origin> borders;
  for (const int first : solid.loops(found->face)) {
    geo::CurveLoop& loop = outline.emplace_back();
    for (const int half : solid.loop(first)) {
      loop.curves.push_back(solid.curveAlong(half).transformed(geo::Trf::move(out * inner)));
      // The number of the edge travels through the extrusion as the curve of the side's origin, so
      // that renaming can find its entry in borders.
      loop.origins.push_back({{}, int(borders.size()), 0, geo::Role::side});
      // The two halves of an edge differ in the last bit, as 6 and 7 do; the other half belongs to
      // the neighbouring face.
      borders.push_back(solid.origin(solid.halves[std::size_t(half ^ 1)].face));
    }
  }
  const geo::SolidPtr wall = renamed(*extrude(outline, out, width), [&](geo::Origin o) -> geo::Origin {
    if (o.role != geo::Role::side) return {{}, 0, layer, o.role == geo::Role::end ? geo::Role::front : geo::Role::back};
    geo::Origin border = borders[std::size_t(o.curve)];
    // An empty source means the owner's own face. Left empty here, it would pass for one of this
    // wall's.
    if (border.source == ElementId()) border.source = face.path[0];
    return border;
  });
  // All was built in the coordinates of the owner's solid, and is placed only now.
  return wall->transformed(found->trf);
}
geo::SolidPtr FaceWall::getLayerSolid(int id, const Standpoint&) const { return makeSolid(id); }

void FaceWall::regenerate(ADocument& document) const { Renewed<FaceWall>::note(document, *this); }
static void checkFaces(ADocument& document) {
  Renewed<FaceWall>::each(document, [&](const FaceWall& wall) {
    if (!FaceWall::isPossibleOn(document, wall.face))
      document.postFailure(
          FailureMessage(BuiltInFailures::WallFailures::FaceWallMissingFace).setFailingElement(wall.id()));
  });
}
std::span<const Check> FaceWall::getChecks() const {
  // The span that is returned points into this array, so it must outlive the call.
  static constexpr Check all[]{checkFaces};
  return all;
}

double FaceWall::getVolume() const {
  const geo::SolidPtr solid = solidLessCuts(*this, makeSolid(0));
  return solid ? solid->mass().volume : 0;
}
double FaceWall::getArea() const {
  const geo::SolidPtr solid = solidLessCuts(*this, makeSolid(0));
  return solid ? getOuterArea(*solid) : 0;
}
void FaceWall::properties(Properties<FaceWall>& p) {
  p.add<&FaceWall::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&FaceWall::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
}

geo::RepPtr FaceWall::getGeometry() const {
  const geo::SolidPtr solid = solidLessCuts(*this, makeSolid(0));
  if (!solid) return nullptr;
  geo::Node node{solid};
  // The outermost layer's material stands for the whole. There is at least one layer, since
  // without any makeSolid gives null.
  node.material = document().at<WallType>(typeId).layers[0].materialId;
  return std::make_shared<const geo::Rep>(geo::Rep{{std::move(node)}});
}

}  // namespace Vantrel::Engine
