// Pieces of one shape are of one type, whoever drew them: the document's own, or the one that came first.
#include <algorithm>
#include "engine/document/findNamed.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/connectors.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/typeNames.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

namespace {

// Finds a family type that stands for a piece of the file, or draws one. A product enters through
// findPiece, which looks for the same shared shape met before and otherwise hands on to readPiece;
// that one fetches the body, settles its place and asks pieceOf for a type. There names say where
// to look first, and bulk, substances and connectors decide. The results stay in maps of
// IFCPieces, so what an earlier piece left there decides what a later one gets, its name included.
struct TypeName {
  std::string family, type;
  // "Chair", where this is "Chair 17": one of many chairs, if there are others of its shape. Empty: it is the name of
  // its type.
  std::string common{};
  // "Chair 1" and "Chair 2" both give "Chair:Chair", and so does a plain "Chair", whose type is
  // named as its family. So they meet in one list of pieceOf.
  std::string key() const { return common.empty() ? family + ":" + type : common + ":" + common; }
};

constexpr const char* kUnknown = "Its shape is of a kind that cannot be read.";

}  // namespace

// Each digit goes, along with the separators right before it: "Chair 17" gives "Chair", "A-12-B"
// gives "A-B". Of nothing but digits and separators, nothing is left, and the caller needs another
// word.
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
  std::string name = wholeNameOf(from, product);
  const bool isOfType = !name.empty();
  if (name.empty()) name = from.textOf(product, "Name");
  const std::size_t colon = name.find(':');
  TypeName found{usableName(name.substr(0, colon)),
                 colon == std::string::npos ? "" : usableName(name.substr(colon + 1))};
  const std::string usual = from.file.isA(product, "IfcFurnishingElement") ? "Furniture" : plainKindOf(from, product);
  // The family comes first, since the type falls back on it.
  if (found.family.empty()) found.family = usual;
  if (found.type.empty()) found.type = found.family;
  // Only a name of the product itself, without a colon, can be one of a numbered row. A name told
  // by its type is kept with its numbers.
  if (!isOfType && colon == std::string::npos && from.isOwnName(name)) {
    found.common = withoutNumbers(found.family);
    if (found.common.empty()) found.common = usual;
    // There was no number in it. Left in place, it would put the family into alone_ for a renaming
    // that changes nothing.
    if (found.common == found.family) found.common.clear();
  }
  return found;
}

// Whatever they are called that share a shape, it is drawn once.
FamilyDefinitionPtr IFCPieces::drawShared(const IFCSource::Shared& shape, BuiltInCategory category,
                                          const std::string& variant, const Trf& toFamily,
                                          FunctionRef<FamilyDefinitionPtr()> draw) {
  DrawnShape& known = drawn_[{shape.shape, category, variant}];
  const Trf inFamily = toFamily * shape.at;
  // Drawn again if the last try gave no family, or if the shape lies elsewhere in this one: a
  // family holds its shape at one place only.
  if (!known.family || !known.inFamily.isNear(inFamily)) known = {draw(), inFamily};
  return known.family;
}

// Some programs draw each piece where it stands, from the origin of the building. Its family has it in the middle.
static Trf placeOfPiece(const IFCBody& body, Trf place) {
  // Measured in the axes of the piece. With x from 40 to 42, y from 10 to 11 and z from 3, the
  // origin moves to (41, 10.5, 3), the middle of its underside; the axes stay.
  const geo::Outline box = body.box(*place.inverse());
  const bool isAround = box.min.x <= 0 && box.min.y <= 0 && box.max.x >= 0 && box.max.y >= 0;
  if (!isAround) place.origin = place.point({(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, box.min.z});
  return place;
}

// An entry is made only where the family goes by another name in the document than the one asked
// for.
void IFCPieces::keepFamilyName(const FamilySymbol& type, const std::string& name) {
  if (type.getFamilyName() != name) familyNames_[type.familyId] = name;
}

// "Chair 1" is no type of its own any more, now that "Chair 2" has its shape.
void IFCPieces::callInCommon(const FamilySymbol& type, const std::string& name) {
  // Erasing is the test as well: a family is renamed at most once, and only if pieceOf put it
  // there. An empty name leaves it waiting for a later one.
  if (name.empty() || alone_.erase(type.familyId) == 0) return;
  const Family& family = document_.at<Family>(type.familyId);
  takeName(family, name);
  document_.edit(type)->name = name;
  // What was kept belongs to the old name. The new one may be taken, too, so it is compared after
  // takeName.
  familyNames_.erase(family.id());
  if (family.name != name) familyNames_[family.id()] = name;
}

// Openings are its own.
static std::optional<IFCSource::Shared> sharedBy(IFCSource& from, const IFCAnyHandle& product) {
  return from.getOpenings(product).empty() ? from.getShared(product) : std::nullopt;
}

static bool isInsert(const IFCKind& kind) { return kind.entity == "IfcDoor" || kind.entity == "IfcWindow"; }

// It may stand there as its own mirror image.
const FamilySymbol* IFCPieces::pieceOf(BuiltInCategory category, const IFCAnyHandle& product, const IFCBody& body,
                                       const Trf& toFamily, bool& isMirrored, const IFCInsert* inWall) {
  const TypeName name = typeNameOf(from_, product);
  const IFCKind kind = kindOfPiece(from_, product);
  const auto [known, isNew] = pieces_.try_emplace(kind.toText() + ":" + name.key());
  std::vector<Piece>& pieces = known->second;
  // Once for each key, the types that the document already has under this name are put first in
  // the list.
  if (isNew) {
    std::vector<const FamilySymbol*> namesakes;
    findNamed(document_, classOf<FamilySymbol>(), name.type, [&](const Element& e) {
      const auto* type = cast<FamilySymbol>(&e);
      if (type && type->getFamilyName() == name.family) namesakes.push_back(type);
      return false;
    });
    for (const FamilySymbol* type : namesakes) {
      // Families in entities_ read as another kind than the one they were drawn for, so what
      // IFCKinds says of them does not count.
      if (entities_.contains(type->familyId) || IFCKinds(document_, "").of(*type).entity != kind.entity) continue;
      if (const geo::RepPtr rep = type->getRep())
        pieces.push_back({type->id(), bulkOf(*rep), {}, substancesOf(document_, *rep), true});
    }
  }
  const IFCBulk bulk = bulkOf(body.faces, toFamily);
  // Types are compared as they are drawn, so it is the piece that is turned over: along the wall
  // for an insert, else along y, as findPiece does it.
  const auto bulkSeen = [&](bool mirrors) { return mirrors ? inMirror(bulk, inWall ? &Vec::x : &Vec::y) : bulk; };
  const auto hole = inWall ? std::optional(inWall->boxOfHole()) : std::nullopt;
  const auto cutsAlike = [&](const Piece& p) {  // mirrored or not, it is as large
    constexpr double kSome = 0.02;
    return !p.hole || !hole || near(p.hole->max - p.hole->min, hole->max - hole->min, kSome);
  };
  const IFCEnds ends{in_.ports.of(product), partOf(kind)};
  const IFCSubstances of(from_, product, body);
  const auto findAlike = [&](const std::vector<Piece>& among) -> const FamilySymbol* {
    // Unmirrored first, over the whole list: a mirrored match is taken only if there is no plain
    // one. isMirrored is left alone where nothing fits.
    for (const bool mirrors : {false, true}) {
      const IFCBulk seen = bulkSeen(mirrors);
      // A type that has left the document is passed over. One of the document's own also fits a
      // piece that tells no substances.
      for (const Piece& p : among)
        if (const auto* type = document_.find<FamilySymbol>(p.typeId);
            type && isAlike(p.bulk, seen) && cutsAlike(p) && (p.of == of.all() || (p.isOurs && of.all().empty())) &&
            (!inWall || inWall->allows(*type, mirrors)) && hasConnectorsAt(*type, ends.ports, toFamily, mirrors)) {
          isMirrored = mirrors;
          return type;
        }
    }
    return nullptr;
  };
  if (const FamilySymbol* type = findAlike(pieces)) {
    callInCommon(*type, name.common);
    return type;
  }
  // The same kind and family under any type name. A match there is copied under the new name, so
  // that both names last while the shape is not drawn again.
  std::vector<Piece>& kin = families_[kind.toText() + ":" + name.family];
  if (const FamilySymbol* like = findAlike(kin)) {  // but for its name
    const auto& type = document_.at<FamilySymbol>(copyAs(*like, name.type, NewName::OfMeasures));
    pieces.push_back({type.id(), bulkSeen(isMirrored), hole, of.all()});
    return &type;
  }
  // No type fits, so one is drawn. An insert that opens right is drawn as its mirror image and
  // placed mirrored.
  isMirrored = inWall && inWall->opensRight();
  const IFCInsert other = isMirrored ? inWall->mirrored() : IFCInsert();
  constexpr std::size_t kMostOfOne = 10'000;
  const bool isLarge = body.faces.size() > kMostFaces;
  const auto uses = std::size_t(isLarge ? from_.countUses(product) : 1);
  const auto whole = sharedBy(from_, product);
  const bool isPaidFor = whole && largeShapes_.contains(whole->shape);
  // What is left for large pieces is split among the uses of this one. With 100'000 left and 5
  // uses that is 20'000 each, held to 10'000. A shape that was counted before is not counted
  // again.
  const std::size_t most = isPaidFor ? kMostOfOne : std::clamp(forLargePieces_ / uses, kMostFaces, kMostOfOne);
  const auto draw = [&] {
    return isMirrored ? drawPiece(in_, category, name.type, body, of, {}, kMirror * toFamily, &other, most)
                      : drawPiece(in_, category, name.type, body, of, ends, toFamily, inWall, most);
  };
  // Whatever changes the family besides shape and category must be in here, or drawShared would
  // hand out one with other connectors or substances.
  const std::string variant = std::to_string(int(ends.part)) + describePorts(ends.ports, toFamily) + of.told();
  const FamilySymbol* made = loadDrawn(
      document_, name.family, whole && !inWall ? drawShared(*whole, category, variant, toFamily, draw) : draw());
  if (!made) return nullptr;
  // A shared family bears the type name of the piece it was first drawn for.
  if (made->name != name.type) document_.edit(*made)->name = name.type;
  if (!inWall && isInsert(kind)) {
    const auto told = [&](const char* attribute) { return from_.lengthOf(product, attribute).value_or(0); };
    const Vec size = bulk.box.max - bulk.box.min;  // skylights lie
    const double width = told("OverallWidth"), height = told("OverallHeight");
    const auto measured = document_.edit(*made);
    measured->width = width > 0 ? width : size.x;
    measured->height = height > 0 ? height : std::max(size.y, size.z);
  }
  if (!name.common.empty()) alone_.insert(made->familyId);
  if (isLarge && !isPaidFor) {
    // Stops at zero, as the count is unsigned: 30'000 less 40'000 would wrap to a huge allowance.
    forLargePieces_ -= std::min(forLargePieces_, body.faces.size() * uses);
    if (whole) largeShapes_.insert(whole->shape);
  }
  // Kept as the family has it, after mirroring, not as the piece stands. The next one is compared
  // with that.
  pieces.push_back({made->id(), bulkSeen(isMirrored), hole, of.all()});
  kin.push_back(pieces.back());
  if (IFCKinds(document_, "").of(*made).toText() != kind.toText()) entities_[made->familyId] = kind.toText();
  keepFamilyName(*made, name.family);
  return made;
}

// Throws where the body cannot be read or is empty; findPiece keeps that for the others of its
// shape. The type may still be null, if none could be drawn.
IFCPieces::PlacedPiece IFCPieces::readPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const IFCBody body = from_.getPiercedBody(product);
  if (!body.isKnown || body.isCombined) throw InvalidOperationException(kUnknown);
  if (body.faces.empty()) throw InvalidOperationException(kNoShape);
  const Trf place = placeOfPiece(body, from_.getPlace(product));
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(category, product, body, *place.inverse(), isMirrored);
  return {type, place, isMirrored};
}

// Seven hundred lamps are one shape: whatever became of the first, becomes of the others.
IFCPieces::PlacedPiece IFCPieces::findPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const auto whole = sharedBy(from_, product);
  const std::optional<Trf> back = whole ? whole->at.inverse() : std::nullopt;
  // Without a shared shape, or with a placement that cannot be inverted, there is nothing to carry
  // over to others.
  if (!back) return readPiece(category, product);
  const TypeName name = typeNameOf(from_, product);
  // Ports are described in the axes of the shape, so that equal pieces agree wherever they stand.
  const std::string kind = kindOfPiece(from_, product).toText(), ports = describePorts(in_.ports.of(product), *back);
  const IFCSubstances of(from_, product, std::span<const IFCAnyHandle>());
  const auto [place,
              isNew] = shared_.try_emplace({whole->shape, kind + ":" + name.key() + ":" + of.told() + ":" + ports});
  SharedPiece& known = place->second;
  if (isNew) {
    known.mirrors = whole->at.mirrors();
    known.scale = whole->at.scale();
    try {
      const PlacedPiece read = readPiece(category, product);
      known.typeId = read.type ? read.type->id() : ElementId();
      // Relative to the shape: a later piece puts its own placement before it and needs no body.
      known.place = *back * read.place;
      known.isMirrored = read.isMirrored;
      return read;
    } catch (const ApplicationException&) {
      known.why = std::current_exception();
      throw;
    }
  }
  if (known.why) std::rethrow_exception(known.why);
  const bool isInMirror = known.mirrors != whole->at.mirrors();
  // A type has one size, so another scale is read on its own. So is a mirrored piece with ports,
  // as its connectors would change sides.
  const bool isAlike = std::abs(known.scale - whole->at.scale()) < geo::kEqual &&
                       (!isInMirror || in_.ports.of(product).empty());
  if (const auto* type = document_.find<FamilySymbol>(known.typeId); type && isAlike) {
    callInCommon(*type, name.common);
    Trf there = whole->at * known.place;
    // The mirrored placement turned the axes left-handed; flipping y rights them, and the flag
    // takes over the mirroring. Two mirrorings cancel out.
    if (isInMirror) there.y = -there.y;
    return {type, there, known.isMirrored != isInMirror};
  }
  return readPiece(category, product);
}

}  // namespace Vantrel::Engine
