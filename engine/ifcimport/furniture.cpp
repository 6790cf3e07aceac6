// Furniture, beams, railings, whatever has no importer of its own: each type becomes a family that is drawn as the file
// shows it, unless the document has the same one.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/loadFamily.h"
#include "engine/families/properties.h"
#include "engine/families/shape.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/forms/GivenForm.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/ifcimport/faces.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/materials/MaterialElem.h"
#include "engine/openings/openings.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/templates/family.h"
#include "engine/units/UnitsElem.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

namespace {

struct TypeName {
  std::string family, type;
};

constexpr const char* kUnknown = "Its shape is of a kind that cannot be read.";

}  // namespace

// "Desk:1600 x 800 mm"; many programs write only one name.
static TypeName typeNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  std::string name = from.textOf(from.getType(product), "Name");
  if (name.empty()) name = from.textOf(product, "ObjectType");
  if (name.empty()) name = from.textOf(product, "Name");
  const std::size_t colon = name.find(':');
  TypeName found{usableName(name.substr(0, colon)),
                 colon == std::string::npos ? "" : usableName(name.substr(colon + 1))};
  if (found.family.empty())
    found.family = from.file.isA(product, "IfcFurnishingElement")
                       ? "Furniture"
                       : from.file.entityOf(product).name.substr(std::string_view("Ifc").size());
  if (found.type.empty()) found.type = found.family;
  return found;
}

static std::string literalIn(const IFCSource& from, const IFCAnyHandle& instance) {
  std::string literal;
  for (const IFCAttribute& a : from.file.entityOf(instance).attributes)
    if (a.type.literals) literal = from.literalOf(instance, a.name);  // the last one says of which kind it is
  return literal == "NOTDEFINED" || literal == "USERDEFINED" ? "" : literal;
}
static IFCKind kindOfPiece(const IFCSource& from, const IFCAnyHandle& product) {
  const IFCAnyHandle type = from.getType(product);
  IFCKind kind{.entity = std::string(from.file.entityOf(product).name), .literal = literalIn(from, product)};
  if (type.hasValue()) {
    kind.type = from.file.entityOf(type).name;
    if (kind.literal.empty()) kind.literal = literalIn(from, type);
  } else if (const IFCEntity* usual = findIfcEntity(kind.entity + "Type"); usual && !usual->isAbstract)
    kind.type = usual->name;
  return kind;
}

// Adds the pyramid over a triangle, seen from the origin.
static void addTriangle(IFCBulk& bulk, Vec a, Vec b, Vec c) {
  const double volume = dot(a, cross(b, c)) / 6;
  const Vec sum = a + b + c;
  for (const Vec p : {a, b, c}) bulk.box.add(p);
  bulk.volume += volume;
  bulk.moment += sum * (volume / 4);
  const auto twist = [&](double Vec::*u, double Vec::*v) {
    return (sum.*u * sum.*v + a.*u * a.*v + b.*u * b.*v + c.*u * c.*v) * volume / 20;
  };
  bulk.twist += {twist(&Vec::y, &Vec::z), twist(&Vec::z, &Vec::x), twist(&Vec::x, &Vec::y)};
}
static IFCBulk bulkOf(const std::vector<IFCFace>& faces, const Trf& toFamily) {
  IFCBulk bulk;
  for (const IFCFace& face : faces)
    for (const std::vector<Vec>& loop : face)
      for (std::size_t i = 2; i < loop.size(); ++i)
        addTriangle(bulk, toFamily.point(loop[0]), toFamily.point(loop[i - 1]), toFamily.point(loop[i]));
  return bulk;
}
static IFCBulk bulkOf(const geo::Rep& rep) {
  IFCBulk bulk;
  for (const geo::Node& node : rep.nodes) {
    const auto* solid = std::get_if<geo::SolidPtr>(&node.shape);
    if (!solid || !geo::Wanted().shows(node) || !(node.sides & geo::kInSpace)) continue;
    for (int face = 0; face < (*solid)->faces(); ++face) {
      const geo::Mesh mesh = (*solid)->mesh(face, geo::kSag);
      const auto at = [&](int corner) { return mesh.points[std::size_t(corner)]; };
      for (const auto& [a, b, c] : mesh.triangles) addTriangle(bulk, at(a), at(b), at(c));
    }
  }
  return bulk;
}
static bool isAlike(const IFCBulk& a, const IFCBulk& b) {  // bends have other chords
  const double some = 0.01 * std::abs(b.volume);
  constexpr double kSlip = 0.01;
  const Vec size = b.box.max - b.box.min;
  return near(a.box.min, b.box.min, kSlip) && near(a.box.max, b.box.max, kSlip) &&
         std::abs(a.volume - b.volume) < some && near(a.moment, b.moment, some) &&
         near(a.twist, b.twist, some * (1 + dot(size, size) / 12));
}

// No extrusion can be as thin as some sheets are.
static geo::SolidPtr thinSolidOf(const IFCSweep& sweep) {
  std::vector<IFCFace> faces;
  addSweep(faces, sweep);
  return solidOf(faces);
}

static FamilyDefinitionPtr drawFamily(IFCImporter& importer, BuiltInCategory category, const TypeName& name,
                                      const IFCBody& body, const Trf& toFamily, const std::vector<Curve>& hole) {
  ADocument drawing(importer.document.application());
  Transaction t(drawing, "Furniture");
  t.start();
  addFamilyContent(drawing, category, getAUnits(importer.document).system);
  const auto type = drawing.add<FamilySymbol>();
  type->familyId = getOwnerFamily(drawing)->id();
  type->name = name.type;
  drawing.edit(*drawing.only<FamilyDocumentSettings>())->currentTypeId = type->id();
  const auto paint = [&](const GenSweep& form, const IFCAnyHandle& item) {
    const auto look = importer.from.getLook(item);
    const std::string material = look ? usableName(look->name) : "";
    if (material.empty()) return;
    const MaterialElem* known = MaterialElem::find(drawing, material);
    const ElementId id = known ? known->id() : MaterialElem::create(drawing, material);
    drawing.edit(form)->materialId = id;
    drawing.edit(drawing.at<MaterialElem>(id))->color = look->color;
  };
  const auto give = [&](const geo::SolidPtr& solid, const IFCAnyHandle& item) {
    const auto form = drawing.add<GivenForm>();
    form->take(*solid->transformed(toFamily));
    paint(*form, item);
  };
  for (const IFCBody::Shell& shell : body.shells) {
    const auto faces = std::span(body.faces).subspan(shell.first, shell.last - shell.first);
    geo::SolidPtr solid = solidOf(faces);
    if (!solid) solid = sheetsOf(faces);
    if (!solid) throw InvalidOperationException("It has too many faces.");
    give(solid, shell.item);
  }
  for (const IFCSweep& sweep : body.sweeps) {
    if (length(sweep.by) < geo::kShortCurve) {
      const geo::SolidPtr solid = thinSolidOf(sweep);
      if (!solid) throw InvalidOperationException("It is too thin.");
      give(solid, sweep.item);
      continue;
    }
    const Vec by = toFamily.vector(sweep.by);
    std::vector<Curve> outline;
    for (const std::vector<Curve>& loop : sweep.loops)
      for (const Curve& c : loop) outline.push_back(c.transformed(toFamily));
    const geo::Frame plane = geo::Frame::onNormal(outline[0].from(), by);
    const auto form = drawing.add<ExtrusionElem>();
    form->up = geo::toXYZ(unit(by));
    form->endOffset = length(by);
    paint(*form, sweep.item);
    form->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, plane)), outline);
  }
  if (const auto* wall = hole.empty() ? nullptr : drawing.only<VWall>()) FamilyOpening::create(drawing, *wall, hole);
  if (t.commit() != TransactionStatus::Committed) return {};
  return FamilyDefinitionPtr(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(drawing))));
}

static const FamilySymbol* loadDrawn(ADocument& document, const std::string& name, const FamilyDefinitionPtr& drawn) {
  constexpr const char* kNobodysName = "?";  // names cannot have that
  const auto keep = [](const Family&, bool, bool&) { return false; };
  const auto keepShared = [](const Family&, bool, bool& fromProject, bool&) { return fromProject = true; };
  const Family* family = drawn ? loadFamily(document, drawn, kNobodysName, keep, keepShared) : nullptr;
  if (!family) return nullptr;
  takeName(*family, name);
  return document.users<&FamilySymbol::familyId>(family->id()).at(0);
}

// Some programs draw each piece where it stands, from the origin of the building. Its family has it in the middle.
static Trf placeOfPiece(const IFCBody& body, Trf place) {
  const Trf toFamily = *place.inverse();
  geo::Outline box;
  for (const Vec p : body.points) box.add(toFamily.point(p));
  const bool isAround = box.min.x <= 0 && box.min.y <= 0 && box.max.x >= 0 && box.max.y >= 0;
  if (!isAround) place.origin = place.point({(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, box.min.z});
  return place;
}

// It may stand there as its own mirror image.
const FamilySymbol* IFCImporter::pieceOf(BuiltInCategory category, const IFCAnyHandle& product, const IFCBody& body,
                                         const Trf& toFamily, bool& isMirrored, const std::vector<Curve>& hole) {
  const TypeName name = typeNameOf(from, product);
  const IFCKind kind = kindOfPiece(from, product);
  const auto [known, isNew] = pieces_.try_emplace(kind.toText() + ":" + name.family + ":" + name.type);
  std::vector<Piece>& pieces = known->second;
  if (isNew)
    document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
      const auto& type = static_cast<const FamilySymbol&>(e);
      if (type.getName() != name.type || type.getFamilyName() != name.family) return;
      if (entities_.contains(type.familyId) || IFCKinds(document, "").of(type).entity != kind.entity) return;
      if (const geo::RepPtr rep = type.getRep()) pieces.push_back({type.id(), bulkOf(*rep)});
    });
  const IFCBulk bulk = bulkOf(body.faces, toFamily);
  for (const bool mirrors : {false, true}) {
    IFCBulk seen = bulk;
    if (mirrors) {
      seen.moment.y = -seen.moment.y, seen.twist.x = -bulk.twist.x, seen.twist.z = -bulk.twist.z;
      seen.box.min.y = -bulk.box.max.y, seen.box.max.y = -bulk.box.min.y;
    }
    for (const Piece& p : pieces)
      if (const auto* type = document.find<FamilySymbol>(p.typeId); type && isAlike(p.bulk, seen)) {
        isMirrored = mirrors;
        return type;
      }
  }
  const FamilySymbol* made = loadDrawn(document, name.family, drawFamily(*this, category, name, body, toFamily, hole));
  alike_.clear();
  if (made) pieces.push_back({made->id(), bulk});
  if (made && IFCKinds(document, "").of(*made).toText() != kind.toText()) entities_[made->familyId] = kind.toText();
  if (made && made->getFamilyName() != name.family) familyNames_[made->familyId] = name.family;
  return made;
}

IFCImporter::PlacedPiece IFCImporter::readPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const IFCBody body = from.getCutBody(product);
  if (!body.isKnown || body.isCombined) throw InvalidOperationException(kUnknown);
  if (body.faces.empty()) return {};
  const Trf place = placeOfPiece(body, from.getPlace(product));
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(category, product, body, *place.inverse(), isMirrored);
  return {type, place, isMirrored};
}

// Seven hundred lamps are one shape: whatever became of the first, becomes of the others.
IFCImporter::PlacedPiece IFCImporter::findPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const auto whole = from.getShared(product);
  const std::optional<Trf> back = whole ? whole->at.inverse() : std::nullopt;
  if (!back) return readPiece(category, product);
  const TypeName name = typeNameOf(from, product);
  const auto [place, isNew] = shared_.try_emplace(
      {whole->map, kindOfPiece(from, product).toText() + ":" + name.family + ":" + name.type});
  SharedPiece& known = place->second;
  if (isNew) {
    known.mirrors = whole->at.mirrors();
    known.scale = whole->at.scale();
    try {
      const PlacedPiece read = readPiece(category, product);
      known.typeId = read.type ? read.type->id() : ElementId();
      known.place = *back * read.place;
      known.isMirrored = read.isMirrored;
      return read;
    } catch (const ApplicationException& x) {
      known.why = x.get_Message();
      throw;
    }
  }
  if (!known.why.empty()) throw InvalidOperationException(known.why);
  const bool isAlike = known.mirrors == whole->at.mirrors() && std::abs(known.scale - whole->at.scale()) < geo::kEqual;
  if (const auto* type = document.find<FamilySymbol>(known.typeId); type && isAlike)
    return {type, whole->at * known.place, known.isMirrored};
  return readPiece(category, product);
}

ElementId IFCImporter::addPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const auto [type, place, isMirrored] = findPiece(category, product);
  if (!type) return {};
  const Level& level = levelOf(product, place.origin.z);
  const ElementId made = FamilyInstance::create(document, geo::toXYZ(place.origin), *type, nullptr, level.id(),
                                                StructuralType::NonStructural);
  const auto piece = document.edit(document.at<FamilyInstance>(made));
  piece->placeAt(place);
  piece->flippedY = isMirrored;
  return made;
}

// Its hole as the file shows it, be it round, where it is drawn straight through the wall.
static std::vector<Curve> holeOf(const IFCBody& opening, const Trf& toFamily, double width, double height) {
  std::vector<Curve> hole;
  if (opening.isSwept() && opening.sweeps.size() == 1 &&
      std::abs(unit(toFamily.vector(opening.sweeps[0].by)).y) > 0.999)
    for (const Curve& c : opening.sweeps[0].loops.at(0)) {
      const Curve there = c.transformed(toFamily);
      hole.push_back(there.transformed(Trf::move({0, -there.from().y, 0})));
    }
  if (!hole.empty()) return hole;
  const Vec corners[]{{-width / 2, 0, 0}, {width / 2, 0, 0}, {width / 2, 0, height}, {-width / 2, 0, height}};
  return geo::CurveLoop::polygon(corners).curves;
}

bool IFCImporter::shapeWindow(const FamilyInstance& window, const IFCAnyHandle& product, const IFCAnyHandle& opening,
                              double width, double height) try {
  const IFCBody body = from.getBody(product);
  if (body.faces.empty() || !body.isKnown || body.isCombined) return false;
  const Trf toFamily = *window.getTrf().inverse();
  const auto& own = document.at<FamilySymbol>(window.typeId);  // some are as deep as their walls
  if (const geo::RepPtr rep = own.getShape(hostWidthOf(window), own.instanceValues).rep)
    if (isAlike(bulkOf(*rep), bulkOf(body.faces, toFamily))) return true;
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(
      BuiltInCategory::OST_Windows, product, body, toFamily, isMirrored,
      holeOf(opening.hasValue() ? from.getBody(opening) : IFCBody(), toFamily, width, height));
  if (!type) return false;
  if (std::abs(type->width - width) + std::abs(type->height - height) > geo::kShortCurve) {
    const auto measured = document.edit(*type);
    measured->width = width, measured->height = height;
  }
  const auto made = document.edit(window);
  made->typeId = type->id();
  if (isMirrored) made->flippedX = !made->flippedX;
  return true;
} catch (const ApplicationException&) { return false; }

// What cannot be a wall, or a door in one, is told instead. Parts of what is there have come with it.
void IFCImporter::importFurniture() {
  constexpr const char* others[] = {"IfcFeatureElement", "IfcVirtualElement", "IfcWall", "IfcDoor", "IfcWindow"};
  for (const IFCAnyHandle& product : from.all("IfcElement")) {
    const auto isIt = [&](const char* entity) { return from.file.isA(product, entity); };
    if (isMade(product) || isMade(from.getWhole(product)) || std::ranges::any_of(others, isIt)) continue;
    if (from.file.getHandle(product, "Representation").hasValue())
      take(product, [&] { return addPiece(categoryOfPiece(kindOfPiece(from, product)), product); });
  }
}

// Wholes of wholes come later than their parts.
void IFCImporter::importWholes() {
  constexpr int kDeepest = 5;
  bool isAny = true;
  for (int depth = 0; isAny && depth < kDeepest; ++depth) {
    isAny = false;
    for (const IFCAnyHandle& product : from.all("IfcElement")) {
      Arr<int> parts;
      if (isMade(product)) continue;
      for (const IFCAnyHandle& part : from.getParts(product))
        if (const Element* made = findMade<Element>(part)) parts.appendOne(made->id().get_IntegerValue());
      if (parts.empty()) continue;
      const auto whole = document.add<IFCWhole>();
      whole->kind = kindOfPiece(from, product).toText();
      whole->title = from.textOf(product, "Name");
      whole->levelId = levelOf(product, 0).id();
      whole->parts = parts;
      note(product, whole->id());
      isAny = true;
    }
  }
}

// A landing is a floor here, and goes out as a landing. Families have told already what they were.
void IFCImporter::importKinds() {
  const IFCKinds kinds(document, "");
  for (const auto& [product, made] : made_) {
    const auto* e = document.find<HostObj>(made);
    const bool isCut = from.file.isA(product, "IfcFeatureElement");  // by what stands there
    if (!e || isCut || !from.file.isA(product, "IfcElement") || from.file.isA(product, "IfcWall")) continue;
    const IFCKind was = kindOfPiece(from, product), now = kinds.of(*e);
    if (was.entity != now.entity || (!was.literal.empty() && was.literal != now.literal))
      entities_[made] = was.toText();
  }
}

}  // namespace Vantrel::Engine
