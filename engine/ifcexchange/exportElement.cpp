/*
 * Writes elements of the model as IFC products, with placement, shape, type, materials, properties
 * and storey. StandardExporter gathers what stands in the building and gives each element to
 * exportElement, which chooses a writer by class and kind and falls back on exportPlain. The
 * writers for plain things and for frames make their products with addProduct and complete them
 * with describeProduct. Types, layer sets and shared shapes are kept in the exporter, so that
 * later elements refer to what an earlier one wrote. Rooms follow the other elements, and systems,
 * joints, grids and wholes come after both.
 */
#include "engine/ifcexchange/exportElement.h"
#include "engine/categories/Category.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/WallPanel.h"
#include "engine/document/names.h"
#include "engine/elements/shapes.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/JoistSystem.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/measures.h"
#include "engine/ifcexchange/properties.h"
#include "engine/networks/runs.h"
#include "engine/networks/runShape.h"
#include "engine/openings/openings.h"
#include "engine/parts/DPart.h"
#include "engine/reinforcement/Rebar.h"
#include "engine/reinforcement/Region.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/cut.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Trf;

// --- storeys

std::vector<IFCSpan> spansOf(const ExporterIFC& exporter, const Element& e) {
  // Only walls and columns are split, and only if the option is on. A column is known by its
  // structural type or by its category.
  const auto* piece = cast<FamilyInstance>(&e);
  const bool canBeCut = cast<VWall>(&e) || (piece && piece->structuralType == StructuralType::Column) ||
                        e.getCategoryId() == ElementId(BuiltInCategory::OST_Columns);
  std::vector<IFCSpan> spans;
  if (exporter.options().wallAndColumnSplitting && canBeCut) {
    const geo::Extent box = e.getExtent();
    // A storey counts only if the box reaches into it by more than kShortCurve. A wall that ends
    // at the next floor, or a hair above it, gets no sliver there.
    for (const auto& [id, level] : exporter.getLevels())
      if (level.elevation < box.max.z - geo::kShortCurve && level.getTop() > box.min.z + geo::kShortCurve)
        spans.push_back({id, level.elevation, level.getTop()});
    // Sorted first, since unique drops only equal neighbours.
    std::ranges::sort(spans, {}, &IFCSpan::low);
    const auto again = std::ranges::unique(spans, {}, &IFCSpan::low);  // several levels may go out as one storey
    spans.erase(again.begin(), again.end());
    // The outer spans are open, so that nothing sticks out of them and is lost. With storeys from
    // 0 to 3 and from 3 to 6, a wall from -0.5 to 6.4 is cut at 3 only.
    if (spans.size() > 1) spans.front().low = -INFINITY, spans.back().high = INFINITY;
  }
  // One storey or none: the element stays whole and goes to its own level.
  if (spans.size() < 2) return {{exporter.getLevelOf(e)}};
  return spans;
}

geo::SolidPtr solidWithin(const geo::SolidPtr& solid, const IFCSpan& span) {
  geo::SolidPtr rest = solid;
  // The two planes look away from each other. The upper one looks up; the lower one has its y
  // turned round, so that x cross y points down. What lies between them stays.
  if (rest && span.high < INFINITY) rest = cut(rest, {{0, 0, span.high}}, geo::Origin{{}, 0, 0, geo::Role::top});
  if (rest && span.low > -INFINITY)
    rest = cut(rest, {{0, 0, span.low}, {1, 0, 0}, {0, -1, 0}}, geo::Origin{{}, 0, 0, geo::Role::bottom});
  return rest;
}

// --- products

// "Desk 2" has that number because the project had a desk already: in the file from which it came it had none.
static std::string familyNameOf(const ElementType& type) {
  const std::string name = type.getFamilyName();
  const auto* symbol = cast<FamilySymbol>(&type);
  const auto* known = symbol ? type.document().only<IFCIds>() : nullptr;
  const std::string* was = known ? known->findFamilyName(symbol->familyId) : nullptr;
  // With "Desk" as the former name, "Desk 2" is searched for anything but digits from position 5,
  // just after the space. "Desk 2b" or "Desk large" is a name of its own and stays.
  const bool isNumbered = was && name.starts_with(*was + " ") &&
                          name.find_first_not_of("0123456789", was->size() + 1) == std::string::npos;
  return isNumbered ? *was : name;
}
// Family and type with a colon between. Products carry it as ObjectType and types as Name, so both
// read the same.
static std::string typeTextOf(const Element& e) {
  const auto* type = e.document().find<ElementType>(e.typeId);
  return type ? familyNameOf(*type) + ":" + type->getName() : std::string();
}

// The attributes that say of which kind it is, and others that the schema wants.
static void addWanted(const IFCEntity& entity, const std::string& literal, Arr<IFCValue>& values, std::string& names) {
  // The kind goes into the last attribute that takes a literal, so the whole list is searched
  // before anything is written.
  const IFCAttribute* last = nullptr;
  for (const IFCAttribute& a : entity.attributes)
    if (a.type.literals) last = &a;
  // Whatever is skipped adds neither a value nor a name, which keeps the two lists in step.
  // Required attributes of other types, such as GlobalId, are skipped too: the caller has to give
  // them. An empty literal leaves the last attribute to the same rules as the others.
  for (const IFCAttribute& a : entity.attributes) {
    const bool isKind = &a == last && !literal.empty();
    if (isKind) values.appendOne(literal);
    else if (a.isOptional || a.isDerived) continue;
    else if (a.type.literals) values.appendOne(std::string("NOTDEFINED"));
    else if (a.type.kind == IFCType::Boolean) values.appendOne(false);
    else continue;
    (names += ' ') += a.name;
  }
}

static bool opens(const IFCKind& kind) { return kind.entity == "IfcDoor" || kind.entity == "IfcWindow"; }

IFCAnyHandle addProduct(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const IFCAnyHandle& placement,
                        const IFCAnyHandle& shape, const IFCSpan& span, bool isFirst) {
  // The first piece of an element has an id made from the element alone, as if it were whole.
  // Those on other storeys add the id of their level, or all pieces would have the same one.
  const std::string role = isFirst ? "" : "on " + ifcGuidOf(e.document(), span.levelId);
  Arr<IFCValue> values{ifcGuidOf(e.document(), e.id(), role),
                       exporter.getOwnerHistory(),
                       getElementName(e),
                       typeTextOf(e),
                       placement,
                       shape,
                       std::to_string(e.id().get_IntegerValue())};
  // In the order of the values above; whatever is added to one must be added to the other.
  std::string names = "GlobalId OwnerHistory Name ObjectType ObjectPlacement Representation Tag";
  const auto* piece = cast<FamilyInstance>(&e);
  const FamilySymbol* symbol = piece ? piece->getMasterFamilySymbol() : nullptr;
  if (symbol && opens(kind)) {
    // A door or window in a curtain wall is as large as its cell, whatever its type says.
    const auto* cell = cast<CurtainPanel>(&e);
    values.appendOne(exporter.toFile(cell ? cell->getHeight() : symbol->height));
    values.appendOne(exporter.toFile(cell ? cell->getWidth() : symbol->width));
    names += " OverallHeight OverallWidth";
  }
  addWanted(ifcEntity(kind.entity), kind.literal, values, names);
  return exporter.file().create(kind.entity, values, names);
}

// Looks for a type in three steps: by the element's type and whether it is mirrored, then by the
// id that it would get, and only then makes one.
static IFCAnyHandle acquireType(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const BodyItems& body) {
  const auto* type = e.document().find<ElementType>(e.typeId);
  if (!type || kind.type.empty()) return {};
  const auto* piece = cast<FamilyInstance>(&e);
  const bool isMirrored = piece && piece->isMirrored();
  IFCTypeInfo info = exporter.findType(type->id(), isMirrored);
  // Elements of one type can be of different kinds, so a known style serves only if it is of the
  // entity that this kind wants.
  if (info.style.hasValue() && exporter.file().isA(info.style, kind.type)) return info.style;
  // The role goes into the id, so a mirrored type and a plain one differ, as do types written as
  // different entities.
  const std::string role = (isMirrored ? "mirrored " : "") + kind.type, name = typeTextOf(e);
  std::string id = ifcGuidOf(e.document(), type->id(), role);
  // Pieces of several shapes that had one type in the file from which they came have one again, unless it was renamed.
  if (const auto known = exporter.styles.find(id); known != exporter.styles.end()) {
    // The same id alone is not enough: the name and the entity must agree as well. It is then
    // entered for this type too, and the next element finds it in the first step.
    if (known->second.name == name && exporter.file().isA(known->second.style, kind.type)) {
      info.style = known->second.style;
      exporter.addType(type->id(), isMirrored, info);
      return info.style;
    }
    // The id is taken by a type of another name or entity, so a new one is made from the role, the
    // name and that other type.
    id = exporter.relationGuid(role + " " + name, known->second.style);
  }
  // The maps are those of the element that happens to come first with this type. Later ones find
  // the type made and add none.
  Arr<IFCValue> values{id, exporter.getOwnerHistory(), name, body.maps, std::to_string(type->id().get_IntegerValue())};
  std::string names = "GlobalId OwnerHistory Name RepresentationMaps Tag";
  addWanted(ifcEntity(kind.type), kind.literal, values, names);
  info.style = exporter.file().create(kind.type, values, names);
  exporter.styles[id] = {name, info.style};
  if (!body.maps.empty()) info.map3d = body.maps[0];
  if (const auto* door = cast<FamilySymbol>(type); door && kind.type == "IfcDoorStyle")
    exporter.file().set(info.style, "OperationType", int(operationOf(*door, isMirrored)));
  // Info is a copy, so nothing set above is known to the exporter before this.
  exporter.addType(type->id(), isMirrored, info);
  return info.style;
}

IFCAnyHandle acquireLayerSet(ExporterIFC& exporter, const HostObjAttr& type) {
  // A reference to the entry itself: the assignment at the end fills it for all later elements of
  // this type. If no layer is thick it stays empty, and the next call looks again.
  IFCAnyHandle& known = exporter.layerSets[type.id()];
  if (known.hasValue()) return known;
  IFCHandles layers;
  // Where they change over the height, as they are halfway up: together they are as thick as all of it.
  const CompoundStructure all = type.getCompoundStructure(),
                          there = all.at(all.section.sampleHeight / 2, all.section.sampleHeight);
  // Layers without thickness, such as membranes, are left out.
  for (const Layer& l : there.layers)
    if (l.width > 0)
      layers.appendOne(exporter.file().create("IfcMaterialLayer",
                                              {exporter.acquireMaterial(l.materialId), exporter.toFile(l.width)}));
  if (layers.empty()) return {};
  return known = exporter.file().create("IfcMaterialLayerSet", {layers, type.getName()});
}

static void relateMaterials(ExporterIFC& exporter, const Element& e, const IFCAnyHandle& product,
                            const BodyItems& body) {
  const auto* layered = e.document().find<HostObjAttr>(e.typeId);
  // The layers of a type go before the materials found in the body, which are used only if there
  // is no layer set.
  if (const IFCAnyHandle layers = layered ? acquireLayerSet(exporter, *layered) : IFCAnyHandle(); layers.hasValue())
    return exporter.relations.addMaterial(layers, product);
  IFCHandles materials;
  for (const ElementId id : body.materials)
    if (const IFCAnyHandle material = exporter.acquireMaterial(id); material.hasValue()) materials.appendOne(material);
  // One material is related directly and several by a list. Without any, no relation is made.
  if (materials.size() == 1) exporter.relations.addMaterial(materials[0], product);
  else if (materials.size() > 1)
    exporter.relations.addMaterial(exporter.file().create("IfcMaterialList", {materials}), product);
}

void describeProduct(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const IFCAnyHandle& product,
                     const BodyItems& body, ElementId levelId) {
  if (const IFCAnyHandle type = acquireType(exporter, e, kind, body); type.hasValue())
    exporter.relations.addType(type, product);
  // A writer may have related a material already; the product does not get a second one.
  if (!exporter.relations.hasMaterial(product)) relateMaterials(exporter, e, product, body);
  addPropertySets(exporter, e, product);
  addBaseQuantities(exporter, e, product);
  // Frames come here with an empty body, and have no shape to put in a layer.
  if (body.shape.hasValue()) exporter.relations.addToLayer(e.getCategoryId(), body.shape);
  exporter.registerSpaceBoundingElementHandle(product, e.id(), levelId);
  exporter.relateToLevel(product, levelId);
}

// --- shapes that many share

// Placed: in the axes of all that share it.
static const IFCShapeMap& acquireMap(ExporterIFC& exporter, const geo::RepPtr& rep, const Trf& placed) {
  IFCShapeMap& map = exporter.shapeMaps[rep];
  if (map.isMade) return map;
  // Set before the attempt, so that a shape with nothing to write is not tried again for each
  // element that shares it. Its handle stays empty, which addMapped takes as a failure.
  map.isMade = true;
  BodyItems body;
  if (!addShape(exporter, body, *rep, placed)) return map;
  const auto shape = addRepresentation(exporter, "Body", body.type(), body.items);
  map.handle = exporter.file().create("IfcRepresentationMap", {exporter.axes({}), shape});
  map.materials = body.materials;
  return map;
}
static bool addMapped(ExporterIFC& exporter, BodyItems& body, const geo::RepPtr& rep, const Trf& placed) {
  const IFCShapeMap& map = acquireMap(exporter, rep, placed);
  if (!map.handle.hasValue()) return false;
  // The copy is not moved at all: the placement of the product carries the whole position, so
  // elements that share a shape differ only there.
  const auto target = exporter.file().create("IfcCartesianTransformationOperator3D", {exporter.point({})},
                                             "LocalOrigin");
  body.items.appendOne(exporter.file().create("IfcMappedItem", {map.handle, target}));
  // From here acquireType takes the maps that it gives to a new type.
  body.maps.appendOne(map.handle);
  body.materials = map.materials;
  return body.anyMapped = true;
}

// --- elements

// Of a bar that came from a file as nothing but a body: its skin and its volume say how thick it is, however it bends.
static void tellDiameter(ExporterIFC& exporter, const Element& bar, const IFCAnyHandle& product) {
  constexpr std::size_t kEnough = 10;  // a spiral consists of hundreds of pieces, and each takes a while to measure
  double volume = 0, skin = 0;
  std::vector<geo::SolidPtr> pieces = solidsOf(bar);
  // The smaller of the two sizes, so the list is only ever shortened and gets no null solids.
  pieces.resize(std::min(pieces.size(), kEnough));
  for (const geo::SolidPtr& solid : pieces) volume += solid->mass().volume, skin += solid->totalArea();
  // A cylinder has a volume of pi d d L / 4 and a skin of pi d L, so four times the volume over
  // the skin is d. The ends add some skin and make it a little less: a diameter of 20 and a length
  // of 1000 give about 19.8. Without skin it is 0.
  const double diameter = exporter.toFile(skin > 0 ? 4 * std::abs(volume) / skin : 0);
  exporter.file().set(product, "NominalDiameter", diameter);
  exporter.file().set(product, "CrossSectionArea", geo::kPi * diameter * diameter / 4);
}

// Keeps what lies in the span. Each solid is first moved to where it stands in the model, since
// the span is given in those heights. Pieces that are no solids are left out, and so are those of
// which nothing remains.
static geo::Rep within(const geo::Rep& rep, const IFCSpan& span) {
  geo::Rep rest;
  eachPiece(rep, kWritten, [&](const geo::Node& piece, const Trf& placed) {
    const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape);
    geo::SolidPtr left = solid ? solidWithin((*solid)->transformed(placed), span) : nullptr;
    if (!left) return;
    // The node is copied and only its shape replaced, so that whatever else it holds stays with
    // the cut solid.
    rest.nodes.push_back(piece);
    rest.nodes.back().shape = std::move(left);
  });
  return rest;
}

// The line that a beam follows, in its own axes: its ends may lie within others, which cut its body. None: it does not
// lie flat there.
static IFCAnyHandle addAxis(ExporterIFC& exporter, const Element& e, const Trf& toPlace) {
  const auto* member = cast<FamilyInstance>(&e);
  if (!member) return addAxisOfHose(exporter, e, toPlace);
  if (!member->driver || member->isSlantedColumn()) return {};
  const geo::Curve line = member->driver->transformed(toPlace);
  // The axis is written as a flat curve, which has no room for heights. One point off the plane is
  // enough to leave it out.
  if (std::ranges::any_of(line.tessellate(), [](geo::Vec p) { return std::abs(p.z) > geo::kNear; })) return {};
  return addRepresentation(exporter, "Axis", "Curve2D", {addCurve(exporter, {&line, 1}, {})});
}

static geo::RepPtr shapeThen(const Element& e, const Standpoint& when) {
  if (const auto* host = cast<HostObj>(&e)) return host->getShapeAt(when);
  if (const auto* piece = cast<FamilyInstance>(&e)) return shapeThen(*piece, when);
  const auto* part = cast<DPart>(&e);
  // Anything that is no host, family instance or part has one shape, whatever the standpoint.
  return part ? part->getShapeAt(when) : e.getGeometry();
}

IFCHandles exportPlain(ExporterIFC& exporter, const Element& e, const IFCKind& kind, geo::RepPtr shape) {
  const geo::RepPtr rep = shape ? shape : shapeThen(e, exporter.when());
  IFCHandles products;
  // Without a shape there are no spans, so the loop does not run and no product is made.
  const std::vector<IFCSpan> spans = rep ? spansOf(exporter, e) : std::vector<IFCSpan>();
  const auto* piece = cast<FamilyInstance>(&e);
  // Doors, windows and pieces with a driver or a top are placed by their own axes. Others are
  // placed at the origin of their storey, with the position left in the body.
  const bool hasOwnAxes = piece && (opens(kind) || piece->driver || piece->top);
  const Trf turn = opens(kind) && piece ? turnToOpening(piece->isMirrored()) : Trf();
  for (const IFCSpan& span : spans) {
    const IFCLevelInfo* level = exporter.findLevel(span.levelId);
    // From heights of the model to those of the storey: on a level at 3, a body from 3 to 6 goes
    // from 0 to 3.
    const Trf down = Trf::move({0, 0, -elevationOf(level)});
    BodyItems body;
    Trf place = hasOwnAxes ? down * piece->getTrf() * turn : Trf();
    // A shape is shared only if it is all there is: one visible instance, not cut at storeys. It
    // must not be mirrored either, because its transformation becomes the placement, and an IFC
    // placement cannot mirror.
    const auto* shared = span.isWhole() && rep->nodes.size() == 1 ? std::get_if<geo::Instance>(&rep->nodes[0].shape)
                                                                  : nullptr;
    if (shared && shared->rep && rep->nodes[0].visible && !shared->trf.mirrors()) {
      // The turn is in the placement, and its inverse goes into the shared shape. Together they
      // cancel out, and the body stands where the instance has it.
      place = down * shared->trf * turn;
      if (!addMapped(exporter, body, shared->rep, *turn.inverse())) continue;
    } else if (!addShape(exporter, body, span.isWhole() ? *rep : within(*rep, span), *place.inverse() * down)) continue;
    body.shape = addRepresentation(exporter, "Body", body.type(), body.items);
    IFCHandles shapes;
    // Only a whole element gets its axis, since the line is not cut along with the body.
    if (const auto axis = span.isWhole() ? addAxis(exporter, e, *place.inverse() * down) : IFCAnyHandle();
        axis.hasValue())
      shapes.appendOne(axis);
    shapes.appendOne(body.shape);
    const auto placement = exporter.place(exporter.getPlacementOf(span.levelId), place);
    // The first product made counts as the first, not the first span: if the lowest is empty, the
    // next one takes the plain id.
    const auto product = addProduct(exporter, e, kind, placement, addProductShape(exporter, shapes), span,
                                    products.empty());
    if (kind.entity == "IfcReinforcingBar") tellDiameter(exporter, e, product);
    describeProduct(exporter, e, kind, product, body, span.levelId);
    if (const auto* insert = cast<Insert>(&e); insert && products.empty())
      exporter.relations.addInsert(e.id(), product);
    products.appendOne(product);
  }
  return products;
}

// Nothing but its parts, as a curtain wall, a glazed roof or a truss. They find it by its id.
static bool isFrame(const Element& e, const IFCKind& kind) {
  const bool isWhole = kind.entity == "IfcCurtainWall" || kind.entity == "IfcElementAssembly";
  // Something with a body of its own is no frame, even if it has grids, and goes to one of the
  // other writers.
  return (isWhole || !CGDriver::gridsOf(e).empty()) && !e.getGeometry();
}
static IFCHandles exportFrame(ExporterIFC& exporter, const Element& e, const IFCKind& kind) {
  const std::vector<const CGDriver*> grids = CGDriver::gridsOf(e);
  const auto isBare = [](const CGDriver* grid) {  // its face may be gone: nothing in it has a body then
    const auto hasBody = [](const Element* part) { return bool(part->getGeometry()); };
    return std::ranges::none_of(grid->getPanels(), hasBody) && std::ranges::none_of(grid->getMullions(), hasBody) &&
           grid->getWalls().empty();
  };
  const bool hasGrids = kind.entity == "IfcCurtainWall" || !grids.empty();  // a system may have lost them
  // For an empty list this holds as well, so a curtain wall without any grid is not written.
  // Trusses and beam systems have no grids to ask and pass.
  if (hasGrids && std::ranges::all_of(grids, isBare)) return {};
  const ElementId levelId = exporter.getLevelOf(e);
  const auto* system = cast<JoistSystem>(&e);
  const IFCLevelInfo* level = exporter.findLevel(levelId);
  // A beam system is placed in the axes of its beams, and its outline is given in the same ones.
  // Other frames have no shape and stand at the origin of their storey.
  const Trf place = system ? Trf::move({0, 0, -elevationOf(level)}) * axesOfBeams(*system) : Trf();
  const auto placement = exporter.place(exporter.getPlacementOf(levelId), place);
  const auto product = addProduct(exporter, e, kind, placement,
                                  system ? addOutline(exporter, *system) : IFCAnyHandle());
  describeProduct(exporter, e, kind, product, {}, levelId);
  if (system) addRule(exporter, *system, product);
  return {product};
}

static bool shouldHaveBody(const Element& e) {  // all others may be nothing but lines
  const auto* piece = cast<FamilyInstance>(&e);
  if (piece) return piece->isVisible && !piece->hasParts;  // else all of it may be parts that are elements themselves
  return cast<HostObj>(&e);
}

// Null: it has the shape that everybody sees.
static geo::RepPtr hollowOf(const Element& e) {
  const auto* pipe = cast<QynPipeCurve>(&e);
  // A pipe is written with its bore, as a tube between both profiles. For all else exportPlain
  // gets null and takes the element's own shape.
  return pipe ? tubeAlong(*pipe, pipe->getOuterProfile(), pipe->getInnerProfile()) : nullptr;
}

IFCHandles exportElement(ExporterIFC& exporter, const Element& e) {
  // Rooms and spaces go their own way, before a kind is asked for. Areas do not, and are treated
  // like any other element.
  if (const auto* room = cast<RoomElem>(&e); room && room->kind != RoomKind::Area) {
    try {
      return exportRoom(exporter, *room);
    } catch (const ApplicationException& x) { exporter.omit(e, x.get_Message()); }
    return {};
  }
  const IFCKind kind = exporter.kinds().of(e);
  if (kind.entity.empty()) {
    // An element that is not exported gets a line in the journal only if its kind gives a reason.
    if (!kind.whyNot.empty()) exporter.omit(e, kind.whyNot + ".");
    return {};
  }
  // Popped again at the end. Application exceptions are caught in between, so a failed element
  // does not leave its state behind, and the export goes on with the next.
  exporter.pushExportState(e);
  IFCHandles products;
  try {
    const auto* wall = cast<VWall>(&e);
    const auto* slab = cast<Slab>(&e);
    const auto* bars = cast<Rebar>(&e);
    const auto* region = cast<ReinforcementRegion>(&e);
    const auto* piece = cast<FamilyInstance>(&e);
    const bool isMember = piece && piece->structuralType != StructuralType::NonStructural;
    // The order decides, as several of these can be true at once. Frames go before slabs and
    // walls, because a curtain wall can be a VWall too. A wall without width has no thickness to
    // work with and is written as plain.
    products = bars                           ? exportBars(exporter, *bars, kind)
               : region                       ? exportBars(exporter, *region, kind)
               : isFrame(e, kind)             ? exportFrame(exporter, e, kind)
               : slab                         ? exportSlab(exporter, *slab, kind)
               : isMember                     ? exportMember(exporter, *piece, kind)
               : wall && wall->getWidth() > 0 ? exportWall(exporter, *wall, kind)
                                              : exportPlain(exporter, e, kind, hollowOf(e));
    // Within the try, so an element that failed is noted once, with its own message, and not as
    // one without a body as well.
    if (products.empty() && shouldHaveBody(e)) exporter.omit(e, "it has no body.");
  } catch (const ApplicationException& x) { exporter.omit(e, x.get_Message()); }
  exporter.popExportState();
  return products;
}

// Goes down through the grids of a host. What stands in them is hung on that host and added to the
// list, and then each part is searched as a host itself, so nested fillings hang on the nearest
// one.
static void addFillings(ExporterIFC& exporter, const Element& host, IFCHandles& all) {
  const auto add = [&](const auto& parts) {
    for (const Element* part : parts) {
      for (const IFCAnyHandle& made : exportElement(exporter, *part)) {
        exporter.relations.hang(made, host.id());
        all.appendOne(made);
      }
      addFillings(exporter, *part, all);  // in a cell, another curtain wall can stand
    }
  };
  for (const CGDriver* grid : CGDriver::gridsOf(host)) {
    add(grid->getPanels());
    add(grid->getWalls());
    add(grid->getMullions());
  }
}

IFCHandles exportCurtainWall(ExporterIFC& exporter, const Element& e) {
  // The wall's own product comes first in the list, if it has one; the fillings are written either
  // way.
  IFCHandles all = exportElement(exporter, e);
  addFillings(exporter, e, all);
  return all;
}

// --- the exporter that serves when no add-in has one

namespace {

// Goes through the document once and sorts what belongs to the building into rooms and other
// elements. Each is written by exportElement, and parts of frames are then hung on their frame by
// its id.
class StandardExporter final : public IExporterIFC {
  // The curtain wall, the truss or the beam system of which it is a part. Invalid: it stands alone.
  static ElementId frameOf(const Element& e) {
    if (const auto* wall = cast<WallPanel>(&e)) return wall->getGrid().hostId;
    const auto* piece = cast<FamilyInstance>(&e);
    const ElementId frameId = piece ? piece->getHostId() : ElementId();
    // The host may also be what the piece is set into or the floor on which it stands. Only an id
    // that is neither of these names a frame.
    const bool isThereOnItsOwn = !piece || frameId == piece->hostId || frameId == piece->floorId;
    return isThereOnItsOwn ? ElementId() : frameId;
  }
  // What is exported at all: what stands in the building, and not what is drawn in views or belongs to the document.
  static bool isPartOfBuilding(const Element& e) {
    // What a view owns, such as an annotation, is recognised by that view being found in the
    // document.
    if (cast<InternalElement>(&e) || cast<ElementType>(&e) || e.document().find(e.ownerViewId)) return false;
    if (const auto* insert = cast<Insert>(&e); insert && insert->isOpening()) return false;  // its host has it
    const auto category = Category::find(e.document(), e.getCategoryId());
    // An element without a known category is left out too.
    return category && category->getCategoryType() == CategoryKind::Model;
  }
public:
  void exportIFC(ADocument& document, ExporterIFC& exporter, const DBView*, const DBView*) override {
    std::vector<const Element*> elements, rooms;
    document.elements().each([&](const Element& e) {
      if (isPartOfBuilding(e) && exporter.includes(e)) (cast<RoomElem>(&e) ? rooms : elements).push_back(&e);
    });
    constexpr std::size_t kOfEach = 32;  // instances, as a rule
    // For 1000 elements this announces 32000 instances.
    exporter.file().expect(kOfEach * elements.size());
    for (const Element* e : elements) {
      const IFCHandles products = exportElement(exporter, *e);
      if (const ElementId frameId = frameOf(*e); frameId != ElementId())
        for (const IFCAnyHandle& part : products) exporter.relations.hang(part, frameId);
    }
    // After the others, because describeProduct has by then registered the products that may bound
    // a room.
    for (const Element* e : rooms) exportElement(exporter, *e);
    // Systems and joints relate things that are already written, and wholes gather their parts, so
    // they must wait until all elements are through.
    exportSystems(exporter);
    exportJoints(exporter);
    exportGrids(exporter);
    exportWholes(exporter);
    addPropertySetsOfPlaces(exporter);
  }
};

}  // namespace

RefPtr<IExporterIFC> makeStandardExporter() { return RefPtr<IExporterIFC>(new StandardExporter); }

}  // namespace Vantrel::Engine
