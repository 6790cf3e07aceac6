/*
 * Tells which elements can hold bars, what faces they have, and how thick the concrete over the
 * bars must be at each. getFaces reads the faces from the host's geometry at every call. A cover
 * comes from the entry stored for the face, else from the host's common cover, else from the usual
 * one of the document. Writing goes through RebarHostData::open, which makes the record when it is
 * first needed. The cover parameters work on groups of faces, and addCoverParameters puts them on
 * the classes of hosts.
 */
#include "engine/reinforcement/RebarHost.h"
#include "engine/cuts/SolidCut.h"
#include "engine/elements/Joint.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/footings/ContFooting.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- what is stored

const RebarHostData* RebarHostData::of(const Element& host) {
  // Null means that nothing has been stored for this host, and readers fall back to the usual
  // cover. open asks here first, so it does not add a second record.
  const auto all = host.document().users<&RebarHostData::hostId>(host.id());
  return all.empty() ? nullptr : all.front();
}
Edit<RebarHostData> RebarHostData::open(const Element& host) {
  ADocument& document = host.document();
  if (const RebarHostData* data = of(host)) return document.edit(*data);
  const Edit<RebarHostData> made = document.add<RebarHostData>();
  made->hostId = host.id();
  return made;
}

// --- who can hold bars

static const Family* familyOf(const Element& e) {
  const auto* instance = cast<FamilyInstance>(&e);
  const auto* type = instance ? e.document().find<FamilySymbol>(instance->typeId) : nullptr;
  return type ? e.document().find<Family>(type->familyId) : nullptr;
}

static bool isStructural(BuiltInCategory category) {
  using enum BuiltInCategory;
  return category == OST_StructuralColumns || category == OST_StructuralFraming || category == OST_StructuralFoundation;
}

bool RebarHost::canHold(const Element& e) {
  if (const auto* wall = cast<VWall>(&e)) return wall->usage != StructuralWallUsage::NonBearing && !wall->isStacked();
  if (const auto* floor = cast<Floor>(&e)) return floor->isStructural || floor->getIsFooting();
  const Family* family = familyOf(e);
  // A family must both allow bars and be of a structural category. An element without a family can
  // hold them just if it is a ContFooting.
  return family ? family->canHostRebar && isStructural(family->category) : cast<ContFooting>(&e) != nullptr;
}

// --- faces

static HostFace::Plane planeAt(const HostFace& f, geo::Vec2 uv) {
  const geo::SurfacePoint p = f.solid->at(f.face, uv);
  return {f.placed.point(p.point), unit(f.placed.vector(p.normal))};
}
HostFace::Plane HostFace::planeAt(Vec near) const {
  if (!isRound) return plane;
  // A round face has another plane at each point, so the point goes back into the solid's own
  // coordinates and is projected onto the face. If the placement has no inverse, or the projection
  // finds nothing, the plane at the middle of the face serves instead.
  const std::optional<geo::Trf> back = placed.inverse();
  const std::optional<geo::Vec2> foot = back ? solid->project(face, back->point(near)) : std::nullopt;
  return foot ? Engine::planeAt(*this, *foot) : plane;
}

static HostFace faceOf(const geo::Extract& at, const geo::SolidPtr& solid, int face, const geo::Trf& placed) {
  HostFace f;
  const geo::Origin& origin = solid->origin(face);
  // The name leaves out the neighbouring faces, so it does not depend on what lies beside the
  // face.
  f.name = {at.path, geo::Name{origin, {}, {}}};
  f.solid = solid;
  f.face = face;
  f.placed = placed;
  // path[0] is the host, as getFaces sets it. A face that stems from another element is not its
  // own, unless getFaces decides otherwise for a family instance.
  f.isOwn = origin.source == ElementId() || origin.source == at.path[0];
  f.isRound = !std::holds_alternative<geo::Plane>(solid->surface(face));
  const std::array<geo::Vec2, 2> envelope = solid->envelope(face);
  // Taken at the middle of the face's parameter range. planeAt reads solid, face and placed, so
  // these must be set before.
  f.plane = planeAt(f, (envelope[0] + envelope[1]) * 0.5);
  for (const int first : solid->loops(face))
    for (const int half : solid->loop(first)) {
      f.corners.push_back(placed.point(solid->corners[std::size_t(solid->halves[std::size_t(half)].from)]));
      const std::optional<geo::Curve> edge = solid->isPlanar() ? std::nullopt : std::optional(solid->curveAlong(half));
      if (!edge || edge->kind() == geo::Curve::Kind::line) continue;
      constexpr int parts = 16;  // the head of a round column is as wide as the column
      // The corner itself is in already, so i begins at 1. A full circle made of one edge gives
      // that corner and 15 more points, 22.5 degrees apart.
      for (int i = 1; i < parts; ++i)
        f.corners.push_back(placed.point(edge->at(edge->start() + (edge->end() - edge->start()) * i / parts).point));
    }
  return f;
}

static bool isJoinedAt(const Element& host, const HostFace& face) {
  const geo::Role role = face.name.name->face.role;
  // Just the two end faces of a wall can be hidden by a joint; any other face counts as exposed.
  if (!cast<VWall>(&host) || (role != geo::Role::start && role != geo::Role::end)) return false;
  const Joint joint = host.getJoint(role == geo::Role::end);
  return !joint.ends.empty() || !joint.passing.empty();
}

static bool areSame(const geo::Reference& a, const geo::Reference& b) {  // whatever lies beside them
  return leadToSame(a.path, b.path) && a.name && b.name && a.name->face == b.name->face && !a.name->isEdge() &&
         !b.name->isEdge();
}

// Bars pass them. Where another member notches this one, it ends.
static std::vector<ElementId> holesIn(const Element& host) {
  // getFaces looks up ids in this list by binary search, so they must be in ascending order.
  // Erasing keeps the order that cuttersOf gives.
  std::vector<ElementId> holes = cuttersOf(host);
  std::erase_if(holes, [&](ElementId id) { return !cutsWithVoids(host.document().at<Element>(id)); });
  return holes;
}

std::vector<HostFace> RebarHost::getFaces() const {
  std::vector<HostFace> all;
  const geo::RepPtr rep = host_.getGeometry();
  if (!rep) return all;
  const geo::Extract whole{.rep = rep, .path = {host_.id()}, .wanted = geo::kAllThere};
  eachPiece(whole, [&](const geo::Extract& piece, const geo::Trf& placed) {
    const auto* solid = std::get_if<geo::SolidPtr>(&piece.node->shape);
    for (int face = 0; solid && face < (*solid)->faces(); ++face) all.push_back(faceOf(piece, *solid, face, placed));
  });
  const CoverType* common = getCommonCover();
  const RebarHostData* data = RebarHostData::of(host_);
  const std::vector<ElementId> holes = holesIn(host_);
  for (HostFace& f : all) {
    // Faces of an instance may name a source other than the instance itself. They count as its own
    // all the same, except where a hole has made them.
    f.isOwn |= cast<FamilyInstance>(&host_) && !std::ranges::binary_search(holes, f.name.name->face.source);
    f.isExposed = !isJoinedAt(host_, f);
    // A joined face stays in the list, marked as not exposed, and is given no cover.
    if (!f.isExposed) continue;
    // The common cover comes first, and the face's own replaces it. An entry whose cover type is
    // no longer found is passed over, so the common one stays.
    f.cover = common ? common->coverDistance : 0;
    if (data)
      for (const FaceCover& c : data->covers)
        if (const auto* own = areSame(c.face, f.name) ? host_.document().find<CoverType>(c.coverId) : nullptr)
          f.cover = own->coverDistance;
  }
  return all;
}

std::vector<geo::Reference> RebarHost::getExposedFaces() const {
  std::vector<geo::Reference> all;
  for (const HostFace& f : getFaces())
    if (const std::optional<geo::Name> name = f.isExposed ? nameOfFace(*f.solid, f.face) : std::nullopt)
      all.push_back({f.name.path, *name});
  return all;
}

bool RebarHost::isExposed(const geo::Reference& face) const {
  const std::vector<HostFace> all = getFaces();
  return std::any_of(all.begin(), all.end(), [&](const HostFace& f) { return f.isExposed && areSame(f.name, face); });
}

// --- covers

const CoverType* RebarHost::getCommonCover() const {
  const RebarHostData* data = RebarHostData::of(host_);
  const auto* own = data ? host_.document().find<CoverType>(data->commonCoverId) : nullptr;
  return own ? own : CoverType::getUsual(host_.document());
}

const CoverType* RebarHost::getCover(const geo::Reference& face) const {
  if (const RebarHostData* data = RebarHostData::of(host_))
    for (const FaceCover& c : data->covers)
      if (const auto* own = areSame(c.face, face) ? host_.document().find<CoverType>(c.coverId) : nullptr) return own;
  return getCommonCover();
}

static void assign(RebarHostData& data, const geo::Reference& face, ElementId coverId) {
  // An entry that is there already is changed rather than doubled, for getCover stops at the first
  // that it finds.
  for (FaceCover& c : data.covers)
    if (areSame(c.face, face)) {
      c.coverId = coverId;
      return;
    }
  // The face must have a name here. setCover makes sure of it through isExposed, which matches no
  // face without one.
  data.covers.appendOne({{face.path, geo::Name{face.name->face, {}, {}}}, coverId});
}

Err RebarHost::setCover(const geo::Reference& face, const CoverType& cover) {
  // Asked before the record is opened, so a refused face does not leave an empty record behind.
  if (!isExposed(face)) return Err::Failed;
  assign(*RebarHostData::open(host_), face, cover.id());
  return Err::None;
}
void RebarHost::setCommonCover(const CoverType& cover) { RebarHostData::open(host_)->commonCoverId = cover.id(); }

// --- parameters of the host

bool RebarHost::has(Group group) const {
  // Columns have the group All alone. Walls have Exterior, Interior and Other, and the remaining
  // hosts Top, Bottom and Other.
  if (!canHold(host_)) return false;
  const auto* instance = cast<FamilyInstance>(&host_);
  const bool isColumn = instance && instance->structuralType == StructuralType::Column;
  if (group == Group::All) return isColumn;
  if (group == Group::Exterior || group == Group::Interior) return cast<VWall>(&host_) != nullptr;
  return !isColumn && (group == Group::Other || !cast<VWall>(&host_));
}

bool RebarHost::isIn(Group group, const HostFace& face) const {
  if (!face.isExposed) return false;
  if (group == Group::All) return true;
  if (const auto* wall = cast<VWall>(&host_)) {
    const auto isOn = [&](HostObj::Side side) {
      const std::vector<geo::Reference> all = wall->getFaces(side);
      return std::any_of(all.begin(), all.end(), [&](const geo::Reference& r) { return areSame(r, face.name); });
    };
    if (group == Group::Exterior) return isOn(HostObj::Side::Exterior);
    // Other is what lies on neither side of the wall, such as its ends.
    return isOn(HostObj::Side::Interior) ? group == Group::Interior
                                         : group == Group::Other && !isOn(HostObj::Side::Exterior);
  }
  // For a unit vector this is the cosine of its angle to the upright, so 0.7 lies near 45 degrees:
  // a face that slopes by 30 degrees has 0.87 and is Top, one at 60 degrees has 0.5 and is Other.
  // A round face is judged by the plane at its middle.
  const double up = face.plane.out.z;
  return group == (up > 0.7 ? Group::Top : up < -0.7 ? Group::Bottom : Group::Other);
}

ElementId RebarHost::getCoverOf(Group group) const {
  const CoverType* common = getCommonCover();
  const RebarHostData* data = RebarHostData::of(host_);
  if (!data || data->covers.empty()) return common ? common->id() : ElementId();  // no need of its shape
  // Stays invalid if the group has no faces. Two faces with different covers also give an invalid
  // id, since no single one could stand for the group.
  ElementId shared;
  for (const HostFace& f : getFaces()) {
    if (!isIn(group, f)) continue;
    const CoverType* cover = getCover(f.name);
    const ElementId id = cover ? cover->id() : ElementId();
    if (shared == ElementId()) shared = id;
    else if (!(shared == id)) return {};
  }
  return shared;
}

void RebarHost::setCoverOf(Group group, const CoverType& cover) {
  if (group == Group::All) {
    // Entries of single faces would go on overriding the common cover, so they have to go.
    RebarHostData::open(host_)->covers.clear();
    return setCommonCover(cover);
  }
  std::vector<HostFace> faces = getFaces();
  std::erase_if(faces, [&](const HostFace& f) { return !isIn(group, f); });
  const Edit<RebarHostData> data = RebarHostData::open(host_);
  for (const HostFace& f : faces) assign(*data, f.name, cover.id());
}

template<RebarHost::Group group> static std::optional<ElementId> getCover(const Element& e) {
  const RebarHost host(e);
  // No value for a group that this host does not have, such as Top in a wall: the parameters
  // belong to the whole class, and each element answers for itself.
  return host.has(group) ? std::optional(host.getCoverOf(group)) : std::nullopt;
}
template<RebarHost::Group group> static void setCover(Element& e, ElementId coverId) {
  if (const auto* cover = e.document().find<CoverType>(coverId)) RebarHost(e).setCoverOf(group, *cover);
}
template<class E> static void addCoversTo() {
  using enum BuiltInParameter;
  using enum RebarHost::Group;
  std::vector<Property>& all = classOf<E>().properties;
  // CLEAR_COVER is added first and stands for all six, so a second call does not add them twice.
  if (std::any_of(all.begin(), all.end(), [](const Property& p) { return p.id == CLEAR_COVER; })) return;
  Properties<E> p(all);
  p.template add<getCover<All>, setCover<All>>(CLEAR_COVER);
  p.template add<getCover<Top>, setCover<Top>>(CLEAR_COVER_TOP);
  p.template add<getCover<Bottom>, setCover<Bottom>>(CLEAR_COVER_BOTTOM);
  p.template add<getCover<Exterior>, setCover<Exterior>>(CLEAR_COVER_EXTERIOR);
  p.template add<getCover<Interior>, setCover<Interior>>(CLEAR_COVER_INTERIOR);
  p.template add<getCover<Other>, setCover<Other>>(CLEAR_COVER_OTHER);
}
// These are the classes that canHold accepts. Another one accepted there needs its line here too,
// or its elements have no cover parameters.
void addCoverParameters() {
  addCoversTo<VWall>();
  addCoversTo<Floor>();
  addCoversTo<ContFooting>();
  addCoversTo<FamilyInstance>();
}

}  // namespace Vantrel::Engine
