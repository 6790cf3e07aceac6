// Walls whose tops lean as the roof does that lies on them. Here they end level: so they reach up into the roof, and
// that cuts them.
#include <algorithm>
#include "engine/cuts/SolidCut.h"
#include "engine/document/places.h"
#include "engine/ifcimport/subjects.h"
#include "engine/slabs/Slab.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kLeaning = 1e-3, kOnIt = 0.02;

// Where that leans across the wall, and not along it. None: it lies level, is a gable, or has several planes.
static std::optional<geo::Frame> leaningTopOf(const IFCBody& body, const VWall& wall) {
  const Vec along = unit(wall.axis->to() - wall.axis->from());
  const double outwards = std::copysign(1.0, volumeOf(body.faces));
  std::optional<geo::Frame> top;
  for (const IFCFace& f : body.faces) {
    const Vec spread = areaVector(f) * outwards;
    if (spread.z < kOnIt * kOnIt) continue;
    const Vec out = unit(spread);
    if (std::hypot(out.x, out.y) < kLeaning) continue;  // the sill of a window
    const bool isSame = !top || (near(top->z(), out, kLeaning) && std::abs(top->height(f[0][0])) < kOnIt);
    if (!isSame || std::abs(dot(out, along)) > kLeaning) return {};
    top = geo::Frame::onNormal(f[0][0], out);
  }
  return top;
}

static bool liesOn(const Slab& roof, const geo::Frame& top) {
  const geo::SolidPtr solid = roof.getThickness() > 0 ? roof.getSolid() : nullptr;
  for (int face = 0; solid && face < solid->faces(); ++face) {
    const geo::Surface surface = solid->surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (plane && near(plane->frame.z(), -top.z(), kLeaning) && std::abs(top.height(plane->frame.origin)) < kOnIt)
      return true;
  }
  return false;
}

namespace {
struct LeaningWall {
  const VWall& wall;
  geo::Frame top;
  geo::Outline box;  // around what the file shows of it
};
}  // namespace
static std::optional<LeaningWall> findLeaning(IFCImport& in, const IFCAnyHandle& product) {
  const auto* wall = in.ledger.findMade<VWall>(product);
  if (!wall || !wall->profile.empty() || wall->axis->kind() != geo::Curve::Kind::line) return {};
  try {
    const IFCBody body = in.from.getCutBody(product);
    const auto top = body.foot.empty() ? leaningTopOf(body, *wall) : std::nullopt;
    if (!top) return {};
    return LeaningWall{*wall, *top, body.box()};
  } catch (const ApplicationException&) { return {}; }  // it stays as it was made
}

void cutWallsByRoofs(IFCImport& in) {
  ADocument& document = in.document;
  for (const IFCAnyHandle& product : in.from.all("IfcWall"))
    if (const auto leaning = findLeaning(in, product)) {
      const auto& [wall, top, box] = *leaning;
      const double across = wall.getWidth() * std::hypot(top.z().x, top.z().y);  // so far it will reach into the roof
      const Slab* roof = nullptr;
      document.overview<Places>().eachNear<Slab>(box, [&](const Slab& slab) {
        if (!roof && liesOn(slab, top)) roof = &slab;
      });
      if (!roof) continue;
      in.ledger.attempt([&] {
        in.endAt(wall, box.max.z);
        const ElementId cut = addCut(document, *roof, wall);
        if (roof->getThickness() <= across) document.edit(document.at<SolidCut>(cut))->beyond = across / top.z().z;
        return cut;
      });
    }
}

}  // namespace Vantrel::Engine
