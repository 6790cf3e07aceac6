// Types of families: doors, windows, columns, and what stands in curtain walls.
#include <algorithm>
#include <cmath>
#include "engine/curtains/systemFamilies.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcimport/IFCTypes.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/ifcplans/bulk.h"
#include "engine/ifcplans/CurtainPlan.h"
#include "engine/templates/RoundLengths.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

constexpr int kIsIt = 7;  // named alike, and of the same measures
// The family counts 4, the size 2, and the type's name 1, but that only along with the size. For
// "Door:Oak", the type Oak of the family Door gives 7 if it is sized and 4 if not; a sized type of
// another family and name gives 2. Callers test the bit 2 for the size and compare with 4 for the
// family.
static int likenessOf(const FamilySymbol& type, const std::string& wholeName, bool isSized) {
  return 4 * wholeName.starts_with(type.getFamilyName() + ":") + 2 * isSized +
         (isSized && wholeName.ends_with(type.getName()));
}

// What belongs to a type here belongs to each thing in the file: so each name there is a type of its own here.
const FamilySymbol* IFCTypes::likeNamed(const IFCAnyHandle& product, const FamilySymbol* like, bool fits,
                                        const std::string& measures, const std::string& others,
                                        FunctionRef<void(const FamilySymbol&)> shape) {
  const std::string name = nameOfType(from_, product);
  // A type that fits is used as it is if the product has no type name or the same one. Otherwise a
  // copy is needed, even if only the name differs. Null goes back as null, without a call of
  // shape.
  if (!like || (fits && (name.empty() || like->getName() == name))) return like;
  // One copy serves all products with the same key. The texts in it are parted by line breaks, and
  // "others" tells apart what the measures do not show.
  ElementId& known =
      symbols_[std::to_string(like->familyId.get_IntegerValue()) + "\n" + name + "\n" + measures + "\n" + others];
  // If the type has since gone from the document, it is made anew and the entry overwritten.
  if (const auto* type = document_.find<FamilySymbol>(known)) return type;
  const auto& type = document_.at<FamilySymbol>(copyAs(*like, name.empty() ? measures : name, NewName::OfMeasures));
  shape(type);
  known = type.id();
  return &type;
}

const FamilySymbol* IFCTypes::symbol(BuiltInCategory category, const IFCAnyHandle& product,
                                     const std::string& operation, double width, double height) {
  const std::string name = wholeNameOf(from_, product);
  const FamilySymbol* like = nullptr;
  int best = -1;
  document_.each<FamilySymbol>([&](const FamilySymbol& type) {
    if (!(type.getCategoryId() == ElementId(category))) return;
    // A width that is not above zero means that the size is not known: then every type counts as
    // sized, and a copy keeps the measures of its model.
    const bool isSized = !(width > 0) ||
                         (std::abs(type.width - width) < 0.005 && std::abs(type.height - height) < 0.005);
    // The way of opening outweighs all else: a type that opens as asked but has another family and
    // size gets 8, and one that matches in everything but the opening gets 7. Since 8 leaves the
    // lower bits alone, "best & 2" still tells the size.
    const int fit = 8 * (opensAs(type, false, operation) || opensAs(type, true, operation)) +
                    likenessOf(type, name, isSized);
    // The first of equals wins. As best starts at -1, even a type with 0 is taken, and null
    // remains only if the category has no types.
    if (fit > best) best = fit, like = &type;
  });
  const std::string measures = RoundLengths{getAUnits(document_).system}.name("", {width, height});
  return likeNamed(product, like, best & 2, measures, "", [&](const FamilySymbol& type) {
    if (!(width > 0)) return;
    const auto made = document_.edit(type);
    made->width = width;
    made->height = height;
  });
}

const FamilySymbol* IFCTypes::insert(BuiltInCategory category, const IFCAnyHandle& product, const IFCInsert& like) {
  const std::string name = wholeNameOf(from_, product);
  const auto [known, isNew] = inserts_.try_emplace(std::to_string(int(category)) + " " + name);
  // An invalid id from an earlier call means that nothing was found, and the search is not
  // repeated. A valid id whose type has gone leads to a new search.
  if (const auto* type = document_.find<FamilySymbol>(known->second); type || (!isNew && known->second == ElementId()))
    return type;
  const FamilySymbol* best = nullptr;
  int most = -1;
  document_.each<FamilySymbol>([&](const FamilySymbol& type) {
    const std::string family = type.getFamilyName() + ":";
    const bool isKin = name.starts_with(family) && name.size() > family.size();
    // For "Sink:60", the type 60 of Sink gives 2 and is used as it is; the type 50 of Sink gives 1
    // and is copied with the measures of the insert; a type of another family gives 0 and serves
    // unchanged if there is no better one.
    const int fit = !isKin ? 0 : name == family + type.getName() ? 2 : 1;
    if (fit > most && type.getCategoryId() == ElementId(category)) most = fit, best = &type;
  });
  if (most == 1) {
    const auto& made = document_.at<FamilySymbol>(copyAs(*best, nameOfType(from_, product), NewName::OfMeasures));
    const auto measured = document_.edit(made);
    measured->width = like.width, measured->height = like.height;
    // This points into inserts_, so the entry has to stay in place until replaceInsert has used
    // it.
    best = &made, tried_ = &known->second;
  }
  known->second = best ? best->id() : ElementId();
  return best;
}

void IFCTypes::replaceInsert(ElementId tried, ElementId by) {
  // Only the copy that insert made last can be replaced, and only once, as tried_ is cleared with
  // the exchange. If the new id is invalid, later calls for that name get null.
  if (!tried_ || !(tried == *tried_)) return;
  *std::exchange(tried_, nullptr) = by;
  // The type goes only if no element has it by now.
  if (document_.users<&Element::typeId>(tried).empty()) document_.remove({tried});
}

static CurtainMeasures measuresOfType(const FamilySymbol& type) {
  if (const auto* bar = cast<SysMullionFamSym>(&type))
    return {bar->getHalfWidth(0), bar->getHalfWidth(1), bar->thickness, bar->offset, bar->isRound};
  // The cast relies on the callers: what is no mullion type has to be a panel type, as filling
  // ensures by the class it goes through.
  return {.thickness = type.thickness, .offset = static_cast<const SysPanelFamSym&>(type).offset};
}
static ElementId materialOfType(const FamilySymbol& type) {
  const auto* bar = cast<SysMullionFamSym>(&type);
  return bar ? bar->materialId : static_cast<const SysPanelFamSym&>(type).materialId;
}
const FamilySymbol* IFCTypes::filling(const IFCAnyHandle& part, bool isBar, const CurtainMeasures& size) {
  const std::string name = wholeNameOf(from_, part);
  const ElementId material = materialCalled(from_.getSubstance(part));
  const FamilySymbol *like = nullptr, *namesake = nullptr;
  int best = -1;
  document_.elements().each(isBar ? classOf<SysMullionFamSym>() : classOf<SysPanelFamSym>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    // One that the document had takes the material of the first that is called like it.
    const bool isNew = !knownFillings_.contains(type.id()), isNamesake = likenessOf(type, name, true) == kIsIt,
               isFree = isNew && (isNamesake || material == ElementId()),
               fits = (isFree || materialOfType(type) == material) && measuresOfType(type).isLike(size);
    // Kept apart from the best one, since a type of the right name can have other measures or, by
    // now, lose to another type.
    if (isNew && isNamesake) namesake = &type;
    if (const int fit = likenessOf(type, name, fits); fit > best) best = fit, like = &type;
  });
  // Nobody needs a family file for them, but hands can have given their family another name.
  const std::string family = usableName(name.substr(0, name.find(':')));
  // Below 4 no family matched by name. The set holds ids of families beside those of types, so
  // each family gets here once. For a part "Rail:50" whose best type is of the family Bar, Bar
  // becomes Rail, unless a type in the file starts with "Bar:" and will need that name.
  if (like && best < 4 && family.size() < name.size() && knownFillings_.insert(like->familyId).second) {
    const std::string own = like->getFamilyName() + ":";
    if (std::ranges::none_of(from_.all(isBar ? "IfcMemberType" : "IfcPlateType"),
                             [&](const IFCAnyHandle& type) { return from_.textOf(type, "Name").starts_with(own); }))
      takeName(document_.at<Family>(like->familyId), family);
  }
  const auto useMaterial = [&](const FamilySymbol& type) {
    if (const auto* panel = cast<SysPanelFamSym>(&type)) document_.edit(*panel)->materialId = material;
    if (const auto* bar = cast<SysMullionFamSym>(&type)) document_.edit(*bar)->materialId = material;
  };
  // From here on the type is known and its material settled. A later part of the same name but
  // another material no longer fits it and gets a copy.
  if (like && best == kIsIt && knownFillings_.insert(like->id()).second) useMaterial(*like);  // it is that type
  const RoundLengths round{getAUnits(document_).system};
  const std::string measures = isBar ? round.name("", {size.before + size.behind, size.thickness})
                                     : round.name("Panel", {size.thickness});
  // The measures in the name give a bar's width as one sum, so 20 + 30 and 25 + 25 read alike. The
  // key therefore takes both halves, the offset and the material too, with lengths rounded to
  // steps of kSame.
  std::string others = std::to_string(material.get_IntegerValue()) + (size.isRound ? " round" : "");
  for (const double x : {size.before, size.behind, size.thickness, size.offset})
    others += " " + std::to_string(std::lround(x / CurtainMeasures::kSame));
  const auto shape = [&](const FamilySymbol& type) {
    // Without this, a type shaped for one part would pass for one that the document had, and the
    // next part could reshape it.
    knownFillings_.insert(type.id());
    document_.edit(type)->thickness = size.thickness;
    if (material != ElementId()) useMaterial(type);
    if (const auto* panel = cast<SysPanelFamSym>(&type)) return void(document_.edit(*panel)->offset = size.offset);
    const auto bar = document_.edit(static_cast<const SysMullionFamSym&>(type));
    bar->offset = size.offset;
    bar->before = size.before, bar->behind = size.behind;
    bar->isRound = size.isRound;
  };
  // The type itself is changed, not a copy. This happens once for each, since shape makes it known
  // and it can be no namesake again.
  if (namesake && !(best & 2)) return shape(*namesake), namesake;  // it is that type, in other measures here
  return likeNamed(part, like, best & 2, measures, others, shape);
}

using Measures = std::vector<std::pair<ElementId, double>>;  // by their parameters
static double measureOf(const FamilySymbol& type, ElementId parameter) {
  const ParameterValue value = type.getValue(parameter);
  const auto* length = std::get_if<double>(&value);
  // NaN fails every comparison that follows, so a type without such a length neither fits nor
  // counts as massive.
  return length ? *length : NAN;
}
// A tube is as wide and deep as others.
static bool isMassive(const FamilySymbol& type, const geo::Rep& rep, const Measures& measures) {
  double full = type.length;
  for (const auto& [id, length] : measures) full *= measureOf(type, id);
  // A single measure is a diameter: a length of 10 and a diameter of 2 give 10 * 2 * 2 * pi / 4,
  // about 31.4. With a width of 2 and a depth of 3 it is 60, and the volume has to be within 1.2
  // of that.
  if (measures.size() == 1) full *= measureOf(type, measures[0].first) * geo::kPi / 4;
  return std::abs(bulkOf(rep).volume - full) < 0.02 * full;
}

const FamilySymbol* IFCTypes::column(const IFCAnyHandle& product, const Substances& told, bool isBearing, bool isRound,
                                     double width, double depth) {
  const std::string name = wholeNameOf(from_, product);
  const BuiltInCategory category = isBearing ? BuiltInCategory::OST_StructuralColumns : BuiltInCategory::OST_Columns;
  const FamilySymbol* like = nullptr;
  Measures measures;  // that a new type needs
  int best = -1;
  document_.each<FamilySymbol>([&](const FamilySymbol& type) {
    if (!(type.getCategoryId() == ElementId(category))) return;
    const Family& family = document_.at<Family>(type.familyId);
    const Measures own = isRound ? Measures{{family.findParam("Diameter"), width}}
                                 : Measures{{family.findParam("Width"), width}, {family.findParam("Depth"), depth}};
    // A family that lacks one of these parameters cannot take the measures, so its types are
    // passed over.
    if (std::ranges::any_of(own, [](const auto& measure) { return measure.first == ElementId(); })) return;
    // The geometry is fetched only where one of the next two tests needs it.
    const geo::RepPtr rep = isBearing || !told.empty() ? type.getRep() : nullptr;
    if (isBearing && !(rep && isMassive(type, *rep, own))) return;
    // The sets have to be equal: a type of concrete and steel does not serve for a column told to
    // be of concrete alone. If nothing is told, none is passed over for it.
    if (!told.empty() && !(rep && substancesOf(document_, *rep) == told)) return;
    const bool fits = std::ranges::all_of(
        own, [&](const auto& measure) { return std::abs(measureOf(type, measure.first) - measure.second) < 0.005; });
    const int fit = likenessOf(type, name, fits);
    // The measures are kept with the type, as their parameter ids were found in its family and a
    // copy is set through them.
    if (fit > best) best = fit, like = &type, measures = own;
  });
  const RoundLengths round{getAUnits(document_).system};
  const std::string size = isRound ? round.name("", {width}) : round.name("", {width, depth});
  return likeNamed(product, like, best & 2, size, "", [&](const FamilySymbol& type) {
    for (const auto& [id, length] : measures) type.setValue(id, length);
  });
}

}  // namespace Vantrel::Engine
