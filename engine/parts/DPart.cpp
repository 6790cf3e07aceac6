/*
 * Derives the shape, faces, material and volume of a part from what it was divided from. wholeOf
 * gets the solid of the source, the PartMaker cuts the piece out of it, and the offsets then move
 * single faces. getShapeAt runs these steps and remembers results in made_, and getSolid, with the
 * volume and the naming of faces, builds on it. regenerate empties made_, removes copies and
 * brings level, phases and design option in line with the source.
 */
#include "engine/parts/DPart.h"
#include "engine/cuts/SolidCut.h"
#include "engine/document/IApplication.h"
#include "engine/document/occupy.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"
#include "engine/elements/shapes.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/parts/PartMaker.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"
#include "engine/views/viewPhase.h"

namespace Vantrel::Engine {

void Piece::readIds(ReadId f) const { Engine::readIds(source, f); }
// Maps the dividers although readIds leaves them out: front would otherwise go on naming the old
// ids.
void Piece::mapIds(MapId f) {
  Engine::mapIds(source, f);
  Engine::mapIds(front, f);
}

const PartMaker& DPart::getPartMaker() const { return document().at<PartMaker>(makerId); }

// The list has at least one entry, the source itself, because nothing is in it yet when the loop
// starts; callers rely on that when they take back(). For a part of a part of a wall it is the
// first part, then the wall.
std::vector<ElementId> DPart::getDividedParents() const {
  std::vector<ElementId> all;
  const auto isNew = [&](ElementId id) { return std::ranges::find(all, id) == all.end(); };  // in a ring none is
  for (const DPart* part = this; part && isNew(part->piece.source); part = document().find<DPart>(all.back()))
    all.push_back(part->piece.source);
  return all;
}

// --- its shape

// The parts of what others can change without a word, as the neighbours of a wall do. Null for all else.
static geo::SolidPtr restlessSolidOf(const Element& source, int layer, const Standpoint& when) {
  if (const auto* part = cast<DPart>(&source)) return part->getSolid(when);
  // A host as a whole is not answered here; restOf stands for it in the key of made_, and wholeOf
  // draws it.
  const auto* host = layer == 0 ? nullptr : cast<HostObj>(&source);
  return host ? host->getLayerSolid(layer, when) : nullptr;
}

// Those that cut it can change without a word, too.
static geo::SolidPtr restOf(const Element& source, int layer, const Standpoint& when) {
  const auto* host = cast<HostObj>(&source);
  if (cuttersOf(source).empty() && !(host && layer == 0)) return nullptr;
  const geo::RepPtr shape = host ? host->getShapeAt(when) : source.getGeometry();
  // The first node is enough, as this solid is only compared with a remembered one and never cut.
  const auto* solid = shape && !shape->nodes.empty() ? std::get_if<geo::SolidPtr>(&shape->nodes[0].shape) : nullptr;
  return solid ? *solid : nullptr;
}

geo::SolidPtr wholeOf(const Element& source, int layer, const Standpoint& when) {
  // With layer 0 only a part gets here, and its solid is taken as it is. The solid of a layer must
  // still lose what cuts its host.
  if (const geo::SolidPtr solid = restlessSolidOf(source, layer, when))
    return layer == 0 ? solid : solidLessCuts(source, solid, when);
  // A layer without a solid must not end up as the whole element.
  if (layer != 0) return nullptr;
  const auto* host = cast<HostObj>(&source);
  if (!host) return geo::unite(solidsOf(source));
  geo::RepPtr shape;
  tryToDraw(source, [&] { shape = host->getShapeAt(when); });
  return shape ? geo::unite(geo::solidsOf(*shape)) : nullptr;
}

// Needs a face with a name, as setFaceOffset writes it. Null means that no face of that name is
// left or that it could not be moved; where several have the name, the first is moved.
static geo::SolidPtr withOffset(const geo::SolidPtr& solid, const FaceOffset& offset) {
  const std::vector<int> faces = solid ? find(*solid, *offset.face.name) : std::vector<int>();
  return faces.empty() ? nullptr : withFaceMoved(*solid, faces[0], offset.by);
}

geo::SolidPtr DPart::makePiece(const Element& source, const Standpoint& when) const {
  return getPartMaker().cutOut(piece, wholeOf(source, piece.layer, when));
}
geo::SolidPtr DPart::makeSolid(const Element& source, const Standpoint& when) const {
  // Each offset works on the solid that the one before it left. One that fails is skipped but
  // stays in the list, so it takes effect again once there is room.
  geo::SolidPtr solid = makePiece(source, when);
  for (const FaceOffset& offset : offsets)  // a face stays where it is while there is no room for it to move
    if (const geo::SolidPtr moved = withOffset(solid, offset)) solid = moved;
  return solid;
}

geo::RepPtr DPart::getShapeAt(const Standpoint& when) const {
  // Must come before the solid is asked for: in a ring restlessSolidOf would lead back here
  // without end.
  const std::vector<ElementId> parents = getDividedParents();
  if (std::ranges::find(parents, id()) != parents.end()) return nullptr;  // a file may say that it is a part of itself
  const Element* source = document().find(piece.source);
  // These two are the key of made_. They are compared as pointers, not by their geometry, and a
  // source without either is remembered under two nulls.
  const geo::SolidPtr of = source ? restlessSolidOf(*source, piece.layer, when) : nullptr;
  const geo::SolidPtr rest = source ? restOf(*source, piece.layer, when) : nullptr;
  for (const Made& made : made_)
    if (made.of == of && made.rest == rest) return made.shape;
  // Stays null on failure and is remembered like any other result, so repeated calls with the same
  // key do not fill the journal.
  geo::RepPtr shape;
  try {
    const geo::SolidPtr solid = source ? makeSolid(*source, when) : nullptr;
    if (solid && solid->faces() > 0) {
      geo::Node node{solid};
      node.material = getMaterialId();
      shape = std::make_shared<const geo::Rep>(geo::Rep{{std::move(node)}});
    }
  } catch (const geo::GeometryError& x) {  // one that has lost its shape must not end a search through all
    document().application().writeJournal("Part " + id().ToString() + " has no shape: " + x.what());
  }
  constexpr std::size_t kKept = 2;
  // The oldest result goes first: with two kept, a third drops the one that was made before the
  // other.
  if (made_.size() == kKept) made_.erase(made_.begin());
  made_.push_back({of, rest, shape});
  return shape;
}
geo::RepPtr DPart::getShapeIn(const DBView& view) const { return getShapeAt(standpointOf(view)); }
geo::SolidPtr DPart::getSolid(const Standpoint& when) const {
  const geo::RepPtr shape = getShapeAt(when);
  // The first node and its solid are sure to be there, since getShapeAt builds no other kind of
  // shape.
  return shape ? std::get<geo::SolidPtr>(shape->nodes[0].shape) : nullptr;
}

// --- offsets

// Other parts have faces of that name: is it the one that lies there?
static bool liesOn(const geo::SolidPtr& solid, const geo::Name& name, const geo::Extract& face) {
  const std::vector<int> found = solid ? find(*solid, name) : std::vector<int>();
  if (found.empty()) return false;
  // The middle of the parameter range stands for the face: a reach from (0, 0) to (4, 2) gives the
  // point at (2, 1).
  const std::array<geo::Vec2, 2> reach = face.solid().envelope(face.face);
  const geo::Vec middle = face.solid().at(face.face, (reach[0] + reach[1]) * 0.5).point;
  const std::optional<geo::Vec2> foot = solid->project(found[0], middle);
  // Meeting the surface is not enough, because parts side by side can have faces in one plane; the
  // point must also lie within the outline of this solid.
  return foot && near(solid->at(found[0], *foot).point, middle) && solid->outline().grown(geo::kNear).contains(middle);
}

// Also of one that was taken before any face was moved.
std::optional<geo::Name> DPart::nameOf(const geo::Extract& face) const {
  const std::optional<geo::Name> name = face.face < 0 ? std::nullopt : nameOfFace(face.solid(), face.face);
  const Element* source = document().find(piece.source);
  const bool isOwn = name && source && (liesOn(getSolid(), *name, face) || liesOn(makePiece(*source), *name, face));
  return isOwn ? name : std::nullopt;
}

bool DPart::canOffsetFace(const geo::Extract& face) const {
  const std::optional<geo::Name> name = nameOf(face);
  const geo::SolidPtr solid = name ? getSolid() : nullptr;
  const std::vector<int> found = solid ? find(*solid, *name) : std::vector<int>();
  // A trial with a tiny move outwards; the moved solid is thrown away and only its existence
  // counts.
  return !found.empty() && withFaceMoved(*solid, found[0], geo::kShortCurve);
}

void DPart::setFaceOffset(const geo::Extract& face, double by) {
  const std::optional<geo::Name> name = nameOf(face);
  if (!name) throw ArgumentException("It is no face of this part.", "face");
  // Written as a negated comparison so that NaN, which compares false with everything, is refused
  // too.
  if (!(std::abs(by) <= geo::kLongest)) throw ArgumentException("The offset must be a number.", "offset");
  const geo::Reference named{{}, name};
  Arr<FaceOffset> others;
  // The former offset of this face goes first, as offsets do not add up: 2 and then -1 gives -1,
  // not 1. One near zero just leaves it out.
  for (const FaceOffset& o : offsets)
    if (!(o.face == named)) others.appendOne(o);
  offsets = std::move(others);
  if (std::abs(by) < geo::kNear) return;
  const FaceOffset offset{named, by};
  // The list holds only the other offsets at this point, so the trial moves the face from its
  // unmoved place.
  if (!withOffset(makeSolid(document().at<Element>(piece.source)), offset))
    throw InvalidOperationException("There is no room to move the face there.");
  offsets.appendOne(offset);
}

// --- what it is

double DPart::getVolume() const {
  const geo::SolidPtr solid = getSolid();
  return solid ? solid->mass().volume : 0;
}

static const Layer* layerOf(const DPart& part) {
  const ADocument& document = part.document();
  if (const auto* parent = document.find<DPart>(part.piece.source)) return layerOf(*parent);
  const Element* source = document.find(part.piece.source);
  const auto* type = source ? document.find<HostObjAttr>(source->typeId) : nullptr;
  // Compares ids, not positions, so a part keeps its layer when the order of layers changes. The
  // pointer leads into the type and is for immediate use.
  for (int i = 0; type && i < type->layers.size(); ++i)
    if (type->layers[i].id == part.piece.layer) return &type->layers[i];
  return nullptr;
}
std::optional<double> DPart::getLayerWidth() const {
  const Layer* layer = layerOf(*this);
  return layer ? std::optional(layer->width) : std::nullopt;
}

// Of what has no layers, that of which there is most.
ElementId DPart::getMaterialId() const {
  if (const Layer* layer = layerOf(*this)) return layer->materialId;
  const Element* original = document().find(getDividedParents().back());
  MaterialQuantity most;
  // Of equal volumes the first wins: 2, 5 and 5 give the material of the second entry.
  for (const MaterialQuantity& q : original ? original->getMaterialQuantities() : std::vector<MaterialQuantity>())
    if (q.volume > most.volume) most = q;
  return most.materialId;
}

std::vector<MaterialQuantity> DPart::getMaterialQuantities() const {
  const auto* host = document().find<HostObj>(getDividedParents().back());
  const auto* type = host ? document().find<HostObjAttr>(host->typeId) : nullptr;
  // Only pieces of a layered host are measured here, as one material each; all others go the
  // general way.
  if (!type || type->layers.empty()) return Parent::getMaterialQuantities();
  const geo::SolidPtr solid = getSolid();
  const ElementId material = getMaterialId();
  if (!solid || !document().find(material)) return {};
  return {{material, host->getOuterArea(*solid), solid->mass().volume}};
}

// What a part takes over from its source. regenerate goes through this list, so a field added here
// follows without further code.
static constexpr ElementId Element::*followed[]{&Element::levelId, &Element::phaseCreated, &Element::phaseDemolished,
                                                &Element::designOptionId};

void DPart::regenerate(ADocument& document) const {
  // Comes before any return, as remembered shapes are out of date even where the document may not
  // be changed.
  made_.clear();
  if (!document.isModifiable()) return;
  const auto* maker = document.find<PartMaker>(makerId);
  if (maker &&
      maker->partIds.find(id()) == maker->partIds.end()) {  // a copy: there are no parts but those of a division
    removeHere(document, {id()});
    return;
  }
  if (maker) maker->review(document);
  const Element* source = document.find(piece.source);
  // Opens the part for change only on a real difference, so one that agrees with its source is
  // left alone.
  for (ElementId Element::*field : followed)
    if (source && !(this->*field == source->*field)) (*document.edit(*this)).*field = source->*field;
}

void DPart::properties(Properties<DPart>& p) {
  p.add<&DPart::getVolume>(BuiltInParameter::DPART_VOLUME_COMPUTED);
  p.add<&DPart::getLayerWidth>(BuiltInParameter::DPART_LAYER_WIDTH);
  p.add<&DPart::getMaterialId>(BuiltInParameter::DPART_MATERIAL_ID_PARAM);
}

}  // namespace Vantrel::Engine
