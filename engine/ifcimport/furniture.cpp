// Furniture, beams, railings, whatever has no importer of its own: each type becomes a family that is drawn as the file
// shows it, unless the document has the same one.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/loadFamily.h"
#include "engine/families/properties.h"
#include "engine/families/shape.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/forms/GivenForm.h"
#include "engine/forms/RevolutionElem.h"
#include "engine/geometry/loop.h"
#include "engine/hosts/HostObj.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/ifcimport/connectors.h"
#include "engine/ifcimport/faces.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/inserts.h"
#include "engine/materials/MaterialElem.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"
#include "engine/templates/family.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

namespace {

struct TypeName {
  std::string family, type;
  // "Chair", where this is "Chair 17": one of many chairs, if there are others of its shape. Empty: it is the name of
  // its type.
  std::string common{};
  // Sorts products into the lists in which pieceOf looks for a type of the same shape. "Chair 17"
  // and "Chair 18" both give "Chair:Chair", as does a plain "Chair", so they are compared with
  // each other.
  std::string key() const { return common.empty() ? family + ":" + type : common + ":" + common; }
};

constexpr const char* kUnknown = "Its shape is of a kind that cannot be read.";

}  // namespace

// A digit is dropped together with the separators in front of it, and both ends are trimmed last:
// "Lamp-3 left" becomes "Lamp left", and "17" becomes empty, for which the caller needs another
// name.
static std::string withoutNumbers(const std::string& name) {
  constexpr std::string_view kDigits = "0123456789", kBetween = " #.,-_/()";
  std::string rest;
  for (const char c : name) {
    const bool isDigit = kDigits.find(c) != std::string_view::npos;
    if (isDigit)
      while (!rest.empty() && kBetween.find(rest.back()) != std::string_view::npos) rest.pop_back();
    else rest += c;
  }
  const std::size_t first = rest.find_first_not_of(kBetween), last = rest.find_last_not_of(kBetween);
  return first == std::string::npos ? "" : rest.substr(first, last + 1 - first);
}

// "Desk:1600 x 800 mm"; many programs write only one name.
static TypeName typeNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  // The name of the type goes first, then ObjectType, then the product's own name. What follows
  // the first colon is the type; without a colon, the type is called like its family.
  std::string name = from.textOf(from.getType(product), "Name");
  if (name.empty()) name = from.textOf(product, "ObjectType");
  const bool isOfType = !name.empty();
  if (name.empty()) name = from.textOf(product, "Name");
  const std::size_t colon = name.find(':');
  TypeName found{usableName(name.substr(0, colon)),
                 colon == std::string::npos ? "" : usableName(name.substr(colon + 1))};
  const std::string usual = from.file.isA(product, "IfcFurnishingElement")
                                ? "Furniture"
                                : std::string(from.file.entityOf(product).name.substr(std::string_view("Ifc").size()));
  if (found.family.empty()) found.family = usual;
  if (found.type.empty()) found.type = found.family;
  // Products that are named one by one, without a type, get a common name. "Chair 17" gives
  // "Chair", a bare number gives the usual name of its kind, and a name without numbers needs
  // none, as it is common already.
  if (!isOfType && colon == std::string::npos && from.isOwnName(name)) {
    found.common = withoutNumbers(found.family);
    if (found.common.empty()) found.common = usual;
    if (found.common == found.family) found.common.clear();
  }
  return found;
}

static std::string literalIn(const IFCSource& from, const IFCAnyHandle& instance) {
  std::string literal;
  for (const IFCAttribute& a : from.file.entityOf(instance).attributes)
    if (a.type.literals) literal = from.literalOf(instance, a.name);  // the last one says of which kind it is
  // Both say nothing of the kind, so an empty text lets kindOfPiece ask the type instead.
  return literal == "NOTDEFINED" || literal == "USERDEFINED" ? "" : literal;
}
// What the product says of itself goes before what its type says. Without a type, the one that the
// schema pairs with the entity is assumed, if it can have instances: IfcBeamType for an IfcBeam.
IFCKind kindOfPiece(const IFCSource& from, const IFCAnyHandle& product) {
  const IFCAnyHandle type = from.getType(product);
  IFCKind kind{.entity = std::string(from.file.entityOf(product).name), .literal = literalIn(from, product)};
  if (type.hasValue()) {
    kind.type = from.file.entityOf(type).name;
    if (kind.literal.empty()) kind.literal = literalIn(from, type);
  } else if (const IFCEntity* usual = findIfcEntity(kind.entity + "Type"); usual && !usual->isAbstract)
    kind.type = usual->name;
  return kind;
}

// No extrusion can be as thin as some sheets are.
static geo::SolidPtr thinSolidOf(const IFCSweep& sweep) {
  std::vector<IFCFace> faces;
  addSweep(faces, sweep);
  return solidOf(faces);
}

// Some screws are too small for sketches.
static bool isDrawn(const ExtrusionElem& form) try {
  return !Sketch::of(form).getPlan().regions.empty();
} catch (const ApplicationException&) { return false; }

// Null: nothing can be turned so, as what crosses its axis.
static const RevolutionElem* drawTurned(ADocument& drawing, const IFCTurn& turn, const Trf& toFamily) {
  // A mirroring transform reverses the sense of turning, so the axis is reversed with it and the
  // angles can stay as they are.
  const Vec from = toFamily.point(turn.from), along = unit(toFamily.vector(turn.along)) * (toFamily.mirrors() ? -1 : 1);
  const Curve axis = Curve::line(from, from + along);
  // Puts the smaller angle first whichever way it turns: -1.5 runs from -1.5 to 0, and 1.5 from 0
  // to 1.5.
  const double start = std::min(0.0, turn.angle), end = std::max(0.0, turn.angle);
  std::vector<Curve> outline;
  std::vector<geo::CurveLoop> profile;
  // The curve start that is farthest from the axis gives the sketch plane its direction away from
  // it. Its offset loses the share along the axis: (3, 0, 4) about z leaves (3, 0, 0). If all
  // curves begin on the axis there is no such direction, and nothing is drawn.
  Vec aside;
  for (const std::vector<Curve>& loop : turn.loops) {
    profile.emplace_back();
    for (const Curve& c : loop) {
      outline.push_back(c.transformed(toFamily));
      profile.back().curves.push_back(outline.back());
      const Vec off = outline.back().from() - from, out = off - along * dot(off, along);
      if (length(out) > length(aside)) aside = out;
    }
  }
  if (length(aside) < geo::kShortCurve) return nullptr;
  // A trial, before an element is added: if the profile cannot be turned, the drawing is left as
  // it was.
  try {
    turnedAbout(axis, profile, start, end);
  } catch (const geo::GeometryError&) { return nullptr; }
  const auto form = drawing.add<RevolutionElem>();
  form->startAngle = start;
  form->endAngle = end;
  const auto& plane = drawing.at<SketchPlane>(SketchPlane::create(drawing, geo::Frame{from, unit(aside), along}));
  form->draw(plane, outline, RevolutionElem::Profile);
  form->draw(plane, std::array{axis}, RevolutionElem::Axis);
  return &*form;
}

// Looks are told apart by name alone: a second one of the same name uses the same material and
// gives it its own colour. Without a name, the form is left as it is.
void paint(const GenSweep& form, const std::optional<IFCLook>& look) {
  ADocument& drawing = form.document();
  const std::string material = look ? usableName(look->name) : "";
  if (material.empty()) return;
  const MaterialElem* known = MaterialElem::find(drawing, material);
  const ElementId id = known ? known->id() : MaterialElem::create(drawing, material);
  drawing.edit(form)->materialId = id;
  drawing.edit(drawing.at<MaterialElem>(id))->color = look->color;
}

static FamilyDefinitionPtr drawFamily(IFCImporter& importer, BuiltInCategory category, const TypeName& name,
                                      const IFCBody& body, const IFCEnds& ends, const Trf& toFamily,
                                      const IFCInsert* inWall, std::size_t mostFaces) {
  // The family is drawn in a document of its own and comes back as a packed image, so a shape that
  // throws on the way leaves nothing half drawn in the importing document.
  ADocument drawing(importer.document.application());
  Transaction t(drawing, "Furniture");
  t.start();
  addFamilyContent(drawing, category, getAUnits(importer.document).system);
  const auto type = drawing.add<FamilySymbol>();
  type->familyId = getOwnerFamily(drawing)->id();
  type->name = name.type;
  drawing.edit(*drawing.only<FamilyDocumentSettings>())->currentTypeId = type->id();
  const auto give = [&](const geo::SolidPtr& solid, const IFCAnyHandle& item) {
    const auto form = drawing.add<GivenForm>();
    form->take(*solid->transformed(toFamily));
    paint(*form, importer.from.getLook(item));
  };
  for (const IFCBody::Shell& shell : body.shells) {
    // Tried in order: a form turned about its axis, a solid of the faces, and sheets of them. If
    // the last gives nothing either, the exception ends the drawing of the whole family.
    if (const auto* turned = shell.turn ? drawTurned(drawing, *shell.turn, toFamily) : nullptr) {
      paint(*turned, importer.from.getLook(shell.item));
      continue;
    }
    const auto faces = std::span(body.faces).subspan(shell.first, shell.last - shell.first);
    geo::SolidPtr solid = solidOf(faces, mostFaces);
    if (!solid) solid = sheetsOf(faces, mostFaces);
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
    paint(*form, importer.from.getLook(sweep.item));
    form->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, plane)), outline);
    // A form whose sketch came out empty is removed and given as a solid. If that fails as well,
    // the sweep is left out and the rest of the family is still drawn.
    if (isDrawn(*form)) continue;
    drawing.remove({form->id()});
    if (const geo::SolidPtr solid = thinSolidOf(sweep)) give(solid, sweep.item);
  }
  if (inWall) {
    geo::Outline box;
    for (const Vec p : body.points) box.add(toFamily.point(p));
    inWall->drawIn(drawing, *type, box);
  }
  drawConnectors(drawing, ends, toFamily);
  if (t.commit() != TransactionStatus::Committed) return {};
  return FamilyDefinitionPtr(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(drawing))));
}

// Whatever they are called that share a shape, it is drawn once.
FamilyDefinitionPtr IFCImporter::drawShared(const IFCSource::Shared& shape, BuiltInCategory category,
                                            const std::string& connectors, const Trf& toFamily,
                                            FunctionRef<FamilyDefinitionPtr()> draw) {
  // Keeps the last drawing for a shape, category and set of connectors. It is used again as long
  // as the shape lies in the family where it did; if not, it is drawn anew and replaces the one
  // before. A drawing that came out null is tried again.
  DrawnShape& known = drawn_[{shape.shape, category, connectors}];
  const Trf inFamily = toFamily * shape.at;
  if (!known.family || !known.inFamily.isNear(inFamily)) known = {draw(), inFamily};
  return known.family;
}

const FamilySymbol* loadDrawn(ADocument& document, const std::string& name, const FamilyDefinitionPtr& drawn) {
  // Under a name that no family has, the loaded one cannot be taken for a family that is there
  // already. It gets its real name afterwards.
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
  // The box is measured in the axes of the piece. If it holds the origin in plan, the place stays;
  // else the origin moves to the middle of the box, at its lower side, and the axes stay. A box
  // from (100, 50, 0) to (102, 51, 3) puts it at (101, 50.5, 0).
  const Trf toFamily = *place.inverse();
  geo::Outline box;
  for (const Vec p : body.points) box.add(toFamily.point(p));
  const bool isAround = box.min.x <= 0 && box.min.y <= 0 && box.max.x >= 0 && box.max.y >= 0;
  if (!isAround) place.origin = place.point({(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, box.min.z});
  return place;
}

// In which colours, and of what, its pieces are.
static std::string lookOf(IFCSource& from, const IFCBody& body) {
  // Starts with a sign, so the text is not empty even without a look, because findAlike takes an
  // empty one for not comparing looks at all. Items without a look still add their sign, which
  // keeps the others in their positions.
  std::string all = ";";
  const auto add = [&](const IFCAnyHandle& item) {
    if (const auto look = from.getLook(item)) all += look->name + " " + std::to_string(look->color);
    all += ";";
  };
  for (const IFCSweep& sweep : body.sweeps) add(sweep.item);
  for (const IFCBody::Shell& shell : body.shells) add(shell.item);
  return all;
}

void IFCImporter::keepFamilyName(const FamilySymbol& type, const std::string& name) {
  if (type.getFamilyName() != name) familyNames_[type.familyId] = name;
}

// "Chair 1" is no type of its own any more, now that "Chair 2" has its shape.
void IFCImporter::callInCommon(const FamilySymbol& type, const std::string& name) {
  // Being erased from alone_ makes this happen once for a family: later pieces of the same shape
  // find nothing to erase. The title noted under the old name goes out, and the new one is noted
  // if the family got another name than that.
  if (name.empty() || alone_.erase(type.familyId) == 0) return;
  const Family& family = document.at<Family>(type.familyId);
  takeName(family, name);
  document.edit(type)->name = name;
  familyNames_.erase(family.id());
  if (family.name != name) familyNames_[family.id()] = name;
}

// Openings are its own.
static std::optional<IFCSource::Shared> sharedBy(IFCSource& from, const IFCAnyHandle& product) {
  return from.getOpenings(product).empty() ? from.getShared(product) : std::nullopt;
}

// It may stand there as its own mirror image.
const FamilySymbol* IFCImporter::pieceOf(BuiltInCategory category, const IFCAnyHandle& product, const IFCBody& body,
                                         const Trf& toFamily, bool& isMirrored, const IFCInsert* inWall) {
  // Looks for a type of the same name and shape, then for one in the same family with the same
  // shape and look, which is copied under the new name, and at last draws a new family. New types
  // are added to the lists, so that later products find them. Null if the family could not be
  // loaded.
  const TypeName name = typeNameOf(from, product);
  const IFCKind kind = kindOfPiece(from, product);
  const auto [known, isNew] = pieces_.try_emplace(kind.toText() + ":" + name.key());
  std::vector<Piece>& pieces = known->second;
  // The first product with this key brings in the types of that name which the document has
  // already. Returning false lets the search go on to the last of them. Those of another kind, and
  // those without a shape, are passed over.
  if (isNew) {
    std::vector<const FamilySymbol*> namesakes;
    findNamed(document, classOf<FamilySymbol>(), name.type, [&](const Element& e) {
      const auto* type = cast<FamilySymbol>(&e);
      if (type && type->getFamilyName() == name.family) namesakes.push_back(type);
      return false;
    });
    for (const FamilySymbol* type : namesakes) {
      if (entities_.contains(type->familyId) || IFCKinds(document, "").of(*type).entity != kind.entity) continue;
      if (const geo::RepPtr rep = type->getRep()) pieces.push_back({type->id(), bulkOf(*rep)});
    }
  }
  const IFCBulk bulk = bulkOf(body.faces, toFamily);
  const IFCEnds ends{ports.of(product), partOf(kind)};
  const auto findAlike = [&](const std::vector<Piece>& among, const std::string& look) -> const FamilySymbol* {
    // Unmirrored goes first, so a piece that looks the same both ways is not mirrored. Pieces in
    // walls are mirrored across x, others across y, just as shapeInsert turns flippedX and
    // addPiece sets flippedY.
    for (const bool mirrors : {false, true}) {
      const IFCBulk seen = mirrors ? inMirror(bulk, inWall ? &Vec::x : &Vec::y) : bulk;
      for (const Piece& p : among)
        if (const auto* type = document.find<FamilySymbol>(p.typeId);
            type && isAlike(p.bulk, seen) && (look.empty() || p.look == look) &&
            (!inWall || inWall->allows(*type, mirrors)) && hasConnectorsAt(*type, ends.ports, toFamily, mirrors)) {
          isMirrored = mirrors;
          return type;
        }
    }
    return nullptr;
  };
  // The empty text leaves looks out: under the same name, another colour does not make another
  // type.
  if (const FamilySymbol* type = findAlike(pieces, "")) {
    callInCommon(*type, name.common);
    return type;
  }
  const std::string look = lookOf(from, body);
  std::vector<Piece>& kin = families_[kind.toText() + ":" + name.family];
  if (const FamilySymbol* like = findAlike(kin, look)) {  // but for its name
    const auto& type = document.at<FamilySymbol>(like->createIdenticalAndAddNamed(document, name.type));
    tellApart(type);
    pieces.push_back({type.id(), isMirrored ? inMirror(bulk, inWall ? &Vec::x : &Vec::y) : bulk, look});
    return &type;
  }
  isMirrored = inWall && inWall->opensRight();
  const IFCInsert other = isMirrored ? inWall->mirrored() : IFCInsert();
  constexpr std::size_t kMostOfOne = 10'000;
  const bool isLarge = body.faces.size() > kMostFaces;
  const auto uses = std::size_t(isLarge ? from.countUses(product) : 1);
  const auto whole = sharedBy(from, product);
  const bool isPaidFor = whole && largeShapes_.contains(whole->shape);
  // What is left for large pieces is shared among the uses: with 100,000 left and 20 uses, 5,000
  // faces, unless kMostFaces is more; with 5 uses, 20,000 is cut to 10,000. A shape that was paid
  // for before may have the most at once.
  const std::size_t most = isPaidFor ? kMostOfOne : std::clamp(forLargePieces_ / uses, kMostFaces, kMostOfOne);
  const auto draw = [&] {
    return isMirrored ? drawFamily(*this, category, name, body, {}, kMirror * toFamily, &other, most)
                      : drawFamily(*this, category, name, body, ends, toFamily, inWall, most);
  };
  const std::string connectors = std::to_string(int(ends.part)) + describePorts(ends.ports, toFamily);
  const FamilySymbol* made = loadDrawn(
      document, name.family, whole && !inWall ? drawShared(*whole, category, connectors, toFamily, draw) : draw());
  if (made && made->name != name.type) document.edit(*made)->name = name.type;
  if (made && !name.common.empty()) alone_.insert(made->familyId);
  // A shared shape pays once, with its faces times its uses. The subtraction stops at zero, as the
  // count has no sign: 2,000 faces used 30 times would cost 60,000, but take 50,000 if no more is
  // left.
  if (made && isLarge && !isPaidFor) {
    forLargePieces_ -= std::min(forLargePieces_, body.faces.size() * uses);
    if (whole) largeShapes_.insert(whole->shape);
  }
  if (made) {
    pieces.push_back({made->id(), isMirrored ? inMirror(bulk, &Vec::x) : bulk, look});
    kin.push_back(pieces.back());
  }
  if (made && IFCKinds(document, "").of(*made).toText() != kind.toText()) entities_[made->familyId] = kind.toText();
  if (made) keepFamilyName(*made, name.family);
  return made;
}

IFCImporter::PlacedPiece IFCImporter::readPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const IFCBody body = from.getPiercedBody(product);
  if (!body.isKnown || body.isCombined) throw InvalidOperationException(kUnknown);
  if (body.faces.empty()) throw InvalidOperationException(kNoShape);
  const Trf place = placeOfPiece(body, from.getPlace(product));
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(category, product, body, *place.inverse(), isMirrored);
  return {type, place, isMirrored};
}

// Seven hundred lamps are one shape: whatever became of the first, becomes of the others.
IFCImporter::PlacedPiece IFCImporter::findPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const auto whole = sharedBy(from, product);
  const std::optional<Trf> back = whole ? whole->at.inverse() : std::nullopt;
  if (!back) return readPiece(category, product);
  const TypeName name = typeNameOf(from, product);
  const auto [place,
              isNew] = shared_.try_emplace({whole->shape, kindOfPiece(from, product).toText() + ":" + name.key() + ":" +
                                                              describePorts(ports.of(product), *back)});
  SharedPiece& known = place->second;
  // The first one is read in full, and its place is kept in the axes of the shared shape. Its
  // failure is kept as well, and rethrown for the others without reading them again.
  if (isNew) {
    known.mirrors = whole->at.mirrors();
    known.scale = whole->at.scale();
    try {
      const PlacedPiece read = readPiece(category, product);
      known.typeId = read.type ? read.type->id() : ElementId();
      known.place = *back * read.place;
      known.isMirrored = read.isMirrored;
      return read;
    } catch (const ApplicationException&) {
      known.why = std::current_exception();
      throw;
    }
  }
  if (known.why) std::rethrow_exception(known.why);
  // A use that is the mirror image of the first can have the same family with flippedY, unless it
  // has ports: then it is read by itself, as it is when its scale differs.
  const bool isInMirror = known.mirrors != whole->at.mirrors();
  const bool isAlike = std::abs(known.scale - whole->at.scale()) < geo::kEqual &&
                       (!isInMirror || ports.of(product).empty());
  if (const auto* type = document.find<FamilySymbol>(known.typeId); type && isAlike) {
    callInCommon(*type, name.common);
    // The kept place is carried over to where this use of the shape lies. In a mirror, y is
    // reversed to take the mirroring out of the axes, and the flip in the result puts it back.
    Trf there = whole->at * known.place;
    if (isInMirror) there.y = -there.y;
    return {type, there, known.isMirrored != isInMirror};
  }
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
  // The offset counts from the level: with the level at 10 and the head at 13, top gets 3. An
  // extent that is not finite leaves top as it was.
  if (piece->top && document.regenerate() == Err::None)  // a column is as high as its shape
    if (const double head = piece->getExtent().max.z; std::isfinite(head))
      piece->top = TopLevel{level.id(), head - level.elevation};
  return made;
}

// If the type that the insert has already shows the body, it is at most turned. Else pieceOf finds
// or draws one, in the axes of the insert. False means that the body could not be used, and an
// exception of the application counts as that, too.
bool IFCImporter::shapeInsert(const FamilyInstance& insert, const IFCAnyHandle& product, const IFCBody& body,
                              const IFCInsert& as) try {
  if (body.faces.empty() || !body.isKnown || body.isCombined) return false;
  const Trf toFamily = *insert.getTrf().inverse();
  const auto& own = document.at<FamilySymbol>(insert.typeId);  // some are as deep as their walls
  const auto turn = [&](bool mirrors) {
    if (mirrors) document.edit(insert)->flippedX = !insert.flippedX;
    return true;
  };
  if (const geo::RepPtr rep = own.getShape(hostWidthOf(insert), own.instanceValues).rep) {
    const IFCBulk shown = bulkOf(*rep), bulk = bulkOf(body.faces, toFamily);
    for (const bool mirrors : {false, true})
      if (as.allows(own, mirrors) && isAlike(shown, mirrors ? inMirror(bulk, &Vec::x) : bulk)) return turn(mirrors);
  }
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(BuiltInCategory(own.getCategoryId().get_IntegerValue()), product, body, toFamily,
                                     isMirrored, &as);
  if (!type) return false;
  if (std::abs(type->width - as.width) + std::abs(type->height - as.height) > geo::kShortCurve) {
    const auto measured = document.edit(*type);
    measured->width = as.width, measured->height = as.height;
  }
  document.edit(insert)->typeId = type->id();
  if (tried_ && own.id() == *tried_) {
    // Leaves tried_ null and puts the new type where it pointed, while the id that stood there
    // comes out. That type is removed if nothing has it any more, which is why the insert must
    // have changed its type before.
    const ElementId tried = std::exchange(*std::exchange(tried_, nullptr),
                                          type->id());  // the next one begins with this
    if (document.users<&Element::typeId>(tried).empty()) document.remove({tried});
  }
  return turn(isMirrored);
} catch (const ApplicationException&) { return false; }

// Walls of which none here has the shape, and doors and windows that stand in no wall, too. Parts of what is there have
// come with it.
void IFCImporter::importFurniture() {
  constexpr const char* others[] = {"IfcFeatureElement", "IfcVirtualElement"};
  for (const IFCAnyHandle& product : from.all("IfcElement")) {
    const auto isIt = [&](const char* entity) { return from.file.isA(product, entity); };
    // Products that are made already, and parts whose whole is made, are passed over, so the
    // importers for walls, doors and the like must have run before this.
    if (isMade(product) || isMade(from.getWhole(product)) || std::ranges::any_of(others, isIt)) continue;
    if (from.file.getHandle(product, "Representation").hasValue())
      take(product, [&] { return addPiece(categoryOfPiece(kindOfPiece(from, product)), product); });
  }
}

// Wholes of wholes come later than their parts.
void IFCImporter::importWholes() {
  // A whole is made once one of its parts is there, so a whole of wholes may have to wait for the
  // next round. Rounds end when one has made nothing, or after five.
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

// A landing is a floor here, and goes out as a landing; a rafter is a beam. Other families have told already what they
// were.
void IFCImporter::importKinds(IFCIds& ids) {
  const IFCKinds kinds(document, "");
  for (const auto& [product, made] : made_) {
    const Element* e = document.find(made);
    const auto* piece = cast<FamilyInstance>(e);
    const bool isCut = from.file.isA(product, "IfcFeatureElement");  // by what stands there
    const bool isMember = piece && (piece->driver || piece->structuralType != StructuralType::NonStructural);
    // Members and hosts are compared with what the file called them; walls, cuts and what is no
    // IfcElement are passed over. A differing literal counts only where the file has one.
    if (!(isMember || cast<HostObj>(e)) || isCut || !from.file.isA(product, "IfcElement") ||
        from.file.isA(product, "IfcWall"))
      continue;
    const IFCKind was = kindOfPiece(from, product), now = kinds.of(*e);
    if (was.entity != now.entity || (!was.literal.empty() && was.literal != now.literal))
      entities_[made] = was.toText();
  }
  // Whatever has been removed since it was noted goes out before the texts are made, so that they
  // do not name elements that are gone.
  const auto isGone = [&](const auto& known) { return !document.find(known.first); };
  std::erase_if(entities_, isGone);
  std::erase_if(familyNames_, isGone);
  ids.pieceKinds = IFCIds::textsOf(entities_);
  ids.familyTitles = IFCIds::textsOf(familyNames_);
}

}  // namespace Vantrel::Engine
