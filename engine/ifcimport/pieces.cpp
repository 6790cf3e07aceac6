// Furniture, railings, machines, and whatever else no other subject has made: each type becomes a family that is drawn
// as the file shows it, unless the document has the same one.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/hostAtSill.h"
#include "engine/families/shape.h"
#include "engine/hosts/HostObj.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/inserts.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

// Empty also for the two literals that say nothing, so that kindOfPiece goes on to ask the type
// and importKinds has nothing to compare.
static std::string literalIn(const IFCSource& from, const IFCAnyHandle& instance) {
  std::string literal;
  for (const IFCAttribute& a : from.file.entityOf(instance).attributes)
    if (a.type.literals) literal = from.literalOf(instance, a.name);  // the last one says of which kind it is
  return literal == "NOTDEFINED" || literal == "USERDEFINED" ? "" : literal;
}
// What the product says of itself goes before what its type says. Without a type, the schema is
// asked for the usual one: IfcBeam gives IfcBeamType. If there is none, or it is abstract, the
// type stays empty.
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

IFCPieces::IFCPieces(IFCImport& in) : in_(in), document_(in.document), from_(in.from) {}

// Returns a null id if findPiece has no type for the product. Creation takes only the origin, so
// placeAt has to follow with the whole place; a mirrored piece uses the same type and is flipped.
ElementId IFCPieces::addPiece(BuiltInCategory category, const IFCAnyHandle& product) {
  const auto [type, place, isMirrored] = findPiece(category, product);
  if (!type) return {};
  const Level& level = in_.levelOf(product, place.origin.z);
  const ElementId made = FamilyInstance::create(document_, geo::toXYZ(place.origin), *type, nullptr, level.id(),
                                                StructuralType::NonStructural);
  const auto piece = document_.edit(document_.at<FamilyInstance>(made));
  piece->placeAt(place);
  piece->flippedY = isMirrored;
  // The extent can be read only after the document has regenerated with the piece in its place. If
  // that fails, or the extent is not finite, the top stays as it was created.
  if (piece->top && document_.regenerate() == Err::None)  // a column is as high as its shape
    if (const double head = piece->getExtent().max.z; std::isfinite(head)) piece->top = in_.topOf(level, head);
  return made;
}

// First tries the type that the insert has, as it is and then in the mirror; only if neither fits
// does pieceOf look for another. False means that the insert could not be given this shape, which
// includes an ApplicationException on the way.
bool IFCPieces::shapeInsert(const FamilyInstance& insert, const IFCAnyHandle& product, const IFCBody& body,
                            const IFCInsert& as) try {
  if (body.faces.empty() || !body.isKnown || body.isCombined) return false;
  // Bodies are compared in the coordinates of the family, so the place of the insert is taken out
  // first.
  const Trf toFamily = *insert.getTrf().inverse();
  const auto& own = document_.at<FamilySymbol>(insert.typeId);  // some are as deep as their walls
  // Toggles the flip instead of setting it, because the shapes were compared with the insert as it
  // stood. It returns true so that callers can end with it.
  const auto turn = [&](bool mirrors) {
    if (mirrors) document_.edit(insert)->flippedX = !insert.flippedX;
    return true;
  };
  if (const geo::RepPtr rep = own.getShape(hostAtSillOf(insert).width, own.instanceValues)->rep) {
    const IFCBulk shown = bulkOf(*rep), bulk = bulkOf(body.faces, toFamily);
    const Substances told = IFCSubstances(from_, product, body).all();
    // A file that names no substances agrees with any; otherwise they must be the same, or an
    // equal shape is still refused.
    const bool isOfThat = told.empty() || told == substancesOf(document_, *rep);
    for (const bool mirrors : {false, true})
      if (isOfThat && as.allows(own, mirrors) && isAlike(shown, mirrors ? inMirror(bulk, &Vec::x) : bulk))
        return turn(mirrors);
  }
  bool isMirrored = false;
  const FamilySymbol* type = pieceOf(BuiltInCategory(own.getCategoryId().get_IntegerValue()), product, body, toFamily,
                                     isMirrored, &as);
  if (!type) return false;
  // The type has to carry the size of the insert; the two deviations are added, and a sum within
  // kShortCurve leaves it alone.
  if (std::abs(type->width - as.width) + std::abs(type->height - as.height) > geo::kShortCurve) {
    const auto measured = document_.edit(*type);
    measured->width = as.width, measured->height = as.height;
  }
  document_.edit(insert)->typeId = type->id();
  // The insert has its new type by now, but own still refers to the former one, and that is the
  // one to be replaced.
  in_.types.replaceInsert(own.id(), type->id());
  return turn(isMirrored);
} catch (const ApplicationException&) { return false; }

// Walls of which none here has the shape, and doors and windows that stand in no wall, too. Parts of what is there have
// come with it.
void IFCPieces::importRest() {
  constexpr const char* others[] = {"IfcFeatureElement", "IfcVirtualElement"};
  for (const IFCAnyHandle& product : from_.all("IfcElement")) {
    const auto isIt = [&](const char* entity) { return from_.file.isA(product, entity); };
    if (in_.ledger.isMade(product) || in_.ledger.isMade(from_.getWhole(product)) || std::ranges::any_of(others, isIt))
      continue;
    // Without a representation there is nothing to draw; such a product can still become a whole
    // in importWholes, if it has parts.
    if (from_.file.getHandle(product, "Representation").hasValue())
      in_.ledger.take(product, [&] { return addPiece(categoryOfPiece(kindOfPiece(from_, product)), product); });
  }
}

// Wholes of wholes come later than their parts.
void IFCPieces::importWholes() {
  // Runs after the parts are made, for it looks them up in the ledger. A whole that is listed
  // before the whole it contains finds no part in the first pass and is made in the second. The
  // passes end when one makes nothing new, or after five.
  constexpr int kDeepest = 5;
  bool isAny = true;
  for (int depth = 0; isAny && depth < kDeepest; ++depth) {
    isAny = false;
    for (const IFCAnyHandle& product : from_.all("IfcElement")) {
      Arr<int> parts;
      if (in_.ledger.isMade(product)) continue;
      for (const IFCAnyHandle& part : from_.getParts(product))
        if (const Element* made = in_.ledger.findMade<Element>(part)) parts.appendOne(made->id().get_IntegerValue());
      if (parts.empty()) continue;
      const auto whole = document_.add<IFCWhole>();
      whole->kind = kindOfPiece(from_, product).toText();
      whole->title = from_.textOf(product, "Name");
      whole->levelId = in_.levelOf(product, 0).id();
      whole->parts = parts;
      // Noted at once, so that a whole further on in the same pass can already count this one
      // among its parts.
      in_.ledger.note(product, whole->id());
      isAny = true;
    }
  }
}

// A landing is a floor here, and goes out as a landing; a rafter is a beam. Other families have told already what they
// were.
void IFCPieces::importKinds(IFCIds& ids) {
  const IFCKinds kinds(document_, "");
  for (const auto& [product, made] : in_.ledger.made()) {
    const Element* e = document_.find(made);
    const auto* piece = cast<FamilyInstance>(e);
    const bool isCut = from_.file.isA(product, "IfcFeatureElement");  // by what stands there
    const bool isMember = piece && (piece->driver || piece->structuralType != StructuralType::NonStructural);
    if (!(isMember || cast<HostObj>(e)) || isCut || !from_.file.isA(product, "IfcElement") ||
        from_.file.isA(product, "IfcWall"))
      continue;
    // Compares what the file said with what the element would go out as. If both are IfcSlab but
    // the file says LANDING and the other is FLOOR, the former kind is noted; had the file given
    // no literal, nothing would be.
    const IFCKind was = kindOfPiece(from_, product), now = kinds.of(*e);
    if (was.entity != now.entity || (!was.literal.empty() && was.literal != now.literal))
      entities_[made] = was.toText();
  }
  // Elements may have been deleted since they were noted. Their entries must go before the texts
  // are made, or ids would name elements that no longer exist.
  const auto isGone = [&](const auto& known) { return !document_.find(known.first); };
  std::erase_if(entities_, isGone);
  std::erase_if(familyNames_, isGone);
  ids.pieceKinds = IFCIds::textsOf(entities_);
  ids.familyTitles = IFCIds::textsOf(familyNames_);
}

}  // namespace Vantrel::Engine
