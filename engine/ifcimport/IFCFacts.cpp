// What an IFC file says of its elements: who they are, and what their sets of properties hold.
#include "engine/ifcimport/IFCFacts.h"
#include <algorithm>
#include <atomic>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/Insert.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/parameters/keptParameters.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "foundation/inParallel.h"

namespace Vantrel::Engine {

// Ids come last, when all is there. Some files give one to several things: the first keeps it.
void IFCFacts::importIds(const IFCServices& services) {
  IFCIds::Texts ids;
  std::set<std::string> taken;
  // Asking claims the id: a second call for the same thing gives an empty text, as does an id that
  // is malformed or already claimed. So ask once for each thing, and only when the answer is used.
  const auto idOf = [&](const IFCAnyHandle& of) {
    const std::string id = from_.textOf(of, "GlobalId");
    return isIfcGuid(id) && taken.insert(id).second ? id : "";
  };
  const auto keep = [&](int number, const IFCAnyHandle& of) {
    if (ids.find(number) != ids.end()) return;
    if (const std::string id = idOf(of); !id.empty()) ids.insert({number, id});
  };
  std::map<IFCAnyHandle, std::string> ofTypes;  // things of one type there may need several here
  // The id is claimed on the first call and remembered, even an empty one. Further types here that
  // come from the same type of the file share it, which idOf alone would refuse.
  const auto keepOfType = [&](int number, const IFCAnyHandle& type) {
    const auto [known, isNew] = ofTypes.try_emplace(type);
    if (isNew) known->second = idOf(type);
    if (!known->second.empty()) ids.insert({number, known->second});
  };
  for (const auto& [product, made] : in_.ledger.made()) {
    const Element* e = document_.find(made);
    const auto* insert = cast<Insert>(e);
    // A feature can be noted as made into a wall, or into an insert that is no opening. Its id
    // must not take the place of theirs.
    const bool isCutter = from_.file.isA(product, "IfcFeatureElement") &&
                          (cast<VWall>(e) || (insert && !insert->isOpening()));
    if (!e || isCutter) continue;  // it has an id of its own
    keep(made.get_IntegerValue(), product);
    const auto* room = cast<RoomElem>(e);  // without a shape, it is known by its id to have come from a file
    if (room && !room->isPlaced) ids.insert({made.get_IntegerValue(), ifcGuidOf(document_, made)});
    const IFCAnyHandle type = from_.getType(product);
    if (!type.hasValue() || !document_.find(e->typeId)) continue;
    const auto* piece = cast<FamilyInstance>(e);
    // A mirrored piece enters its type under the negated number: type 412 is 412, or -412 where
    // the piece is mirrored, and both share the id of the file's type.
    keepOfType(piece && piece->isMirrored() ? -e->typeId.get_IntegerValue() : e->typeId.get_IntegerValue(), type);
  }
  // Has to follow the loop above, which fills in the ids of the storeys. A level that already has
  // an id keeps it.
  for (const auto& [level, storey] : in_.levelsWithin)  // they go out as one again
    if (const auto own = ids.find(storey.get_IntegerValue()); own != ids.end())
      ids.insert({level.get_IntegerValue(), std::string(own->second)});
  const auto first = [&](const char* entity) {
    const IFCHandles all = from_.all(entity);
    return all.empty() ? IFCAnyHandle() : all[0];
  };
  const IFCAnyHandle project = first("IfcProject"), site = first("IfcSite"), building = first("IfcBuilding");
  const auto all = document_.add<IFCIds>();
  all->ports = services.getPortIds(taken);
  all->guids = ids;
  // These three claim theirs last, so an id that a product or a type already has comes back empty
  // here.
  all->projectId = idOf(project);
  all->siteId = idOf(site);
  all->buildingId = idOf(building);
  all->siteName = from_.textOf(site, "Name");
  all->buildingName = from_.textOf(building, "Name");
  all->measures = IFCIds::textsOf(measures_);
  in_.pieces.importKinds(*all);
}

void IFCFacts::tellOmissions(const std::string& path) const {
  if (kindsOfProperties_ > 0)
    in_.ledger.tell(path, std::to_string(kindsOfProperties_) + " kinds of properties left out. There are too many.");
  if (withoutProperties_ > 0)
    in_.ledger.tell(path,
                    "Properties of " + std::to_string(withoutProperties_) + " elements left out. There are too many.");
  if (otherPlaces_ > 0)
    in_.ledger.tell(path, "Properties of " + std::to_string(otherPlaces_) +
                              " sites and buildings left out. A project has one of each.");
}

// The first match wins, so the order of the list decides between duplicates. The pointer leads
// into the list and holds only while that stays unchanged.
static const ParameterValue* findIn(const IFCProperties& all, std::string_view set, std::string_view name) {
  const auto told = std::ranges::find_if(all, [&](const IFCProperty& p) { return p.set == set && p.name == name; });
  return told == all.end() ? nullptr : &told->value;
}
// get_if answers null with null, so a missing property and one that holds another kind of value
// look the same to callers.
template<class T> static const T* findIn(const IFCProperties& all, std::string_view set, std::string_view name) {
  return std::get_if<T>(findIn(all, set, name));
}

const ParameterValue* findTold(const IFCProperties& all, const char* set, BuiltInParameter id) {
  return findIn(all, set, infoOf(id)->label);
}

void takeTold(const Element& e, const IFCProperties& told, const char* set,
              std::initializer_list<BuiltInParameter> ids) {
  ADocument& document = e.document();
  for (const BuiltInParameter id : ids) {
    const ParameterValue* value = findTold(told, set, id);
    if (!value) continue;
    const ParameterValue now = getParameterValue(e, id);
    const auto* number = std::get_if<double>(value);
    // Where the parameter holds a whole number, a real one is rounded: 2.6 becomes 3, and so does
    // 2.5, as lround takes halves away from zero.
    ParameterValue own = number && std::holds_alternative<int>(now) ? ParameterValue(int(std::lround(*number)))
                                                                    : *value;
    // Here the text is the name of a type. The first type that this parameter can name and that is
    // called exactly so is taken; without one, own stays empty and fails the comparison of kinds
    // below.
    if (const auto* name = std::get_if<std::string>(value); name && std::holds_alternative<ElementId>(now)) {
      own = {};
      document.each<ElementType>([&](const ElementType& other) {
        if (own.index() == 0 && canName(document, id, other) && getElementName(other) == *name) own = other.id();
      });
    }
    if (own.index() != now.index() || almostEqual(own, now)) continue;
    try {
      setParameterValue(e, id, own);
    } catch (const ApplicationException&) {}  // it stays as it is
  }
}

// What a file says of each thing, and belongs to its type here.
namespace {
// Both facts together are a key: elements with equal facts share a type. isExternal has three
// states, since a file that says nothing does not say "inside".
struct TypeFacts {
  std::string fireRating{};
  std::optional<bool> isExternal{};
  auto operator<=>(const TypeFacts&) const = default;
};
}  // namespace
static std::string inWords(const TypeFacts& facts) {  // " F30 outside"
  std::string words;
  if (!facts.fireRating.empty()) words += " " + usableName(facts.fireRating);
  if (facts.isExternal) words += *facts.isExternal ? " outside" : " inside";
  return words;
}
static void tellType(const Element& type, const TypeFacts& facts) {
  if (!facts.fireRating.empty()) setParameterValue(type, BuiltInParameter::DOOR_FIRE_RATING, facts.fireRating);
  const auto* wall = cast<WallType>(&type);
  if (!wall || !facts.isExternal) return;
  // Every function but these two counts as outer, so a type that is already on the told side keeps
  // its more exact function instead of becoming plain Exterior or Interior.
  const bool isOuter = wall->function != WallFunction::Interior && wall->function != WallFunction::Coreshaft;
  if (isOuter != *facts.isExternal)
    type.document().edit(*wall)->function = *facts.isExternal ? WallFunction::Exterior : WallFunction::Interior;
}

// Things of one type of which the file says different things need several: a door that is not rated must not become one
// that is.
void IFCFacts::importTypeFacts(const std::map<IFCAnyHandle, IFCProperties>& properties) {
  // Grouped by type, then by facts. Of seven doors of one type, five unrated and two F30, the five
  // keep the type, and the two move to a copy with F30 added to its name.
  std::map<ElementId, std::map<TypeFacts, std::vector<const Element*>>> byType;
  for (const auto& [product, made] : in_.ledger.made()) {
    const Element* e = document_.find(made);
    const bool isWall = from_.file.isA(product, "IfcWall"), isDoor = from_.file.isA(product, "IfcDoor");
    if (!e || (!isWall && !isDoor) || !document_.find<ElementType>(e->typeId)) continue;
    const char* const set = isWall ? "Pset_WallCommon" : "Pset_DoorCommon";
    TypeFacts facts;
    if (const auto* rating = findIn<std::string>(properties.at(product), set, "FireRating")) facts.fireRating = *rating;
    if (const auto* outer = isWall ? findIn<int>(properties.at(product), set, "IsExternal") : nullptr)
      facts.isExternal = *outer != 0;
    byType[e->typeId][facts].push_back(e);
  }
  for (const auto& [typeId, groups] : byType) {
    // Among groups of equal size the first in the map wins: of two unrated doors and two F30 ones,
    // the unrated keep the type, as an empty rating sorts first.
    const auto most = std::ranges::max_element(groups, {}, [](const auto& group) { return group.second.size(); });
    const auto give = [&](const TypeFacts& facts, const std::vector<const Element*>& elements, bool isOwn) {
      in_.ledger.attempt([&] {
        const auto* type = document_.find<ElementType>(typeId);
        if (!isOwn) {
          type = document_.find<ElementType>(copyAs(*type, type->name + inWords(facts), NewName::OfKind));
          for (const Element* e : elements) changeTypeId(*e, type->id());
        }
        tellType(*type, facts);
        return type->id();
      });
    };
    // Compares addresses, not values, as both are keys of the same map. With a single group
    // nothing is copied.
    for (const auto& [facts, elements] : groups)
      if (&facts != &most->first) give(facts, elements, false);
    give(most->first, most->second, true);  // most keep the type: last, for the others are copies of it as it was
  }
}

// Zero is a value, not a gap: only nothing at all or an empty text counts as empty, so importTexts
// leaves a 0 alone.
static bool isEmpty(const ParameterValue& value) {
  return value.index() == 0 || value == ParameterValue(std::string());
}

// Under the names that users read: comments, finishes. Other sets name such things alike, as a rule.
static void importTexts(const Element& e, const IFCProperties& properties, std::string_view set) {
  if (properties.empty()) return;
  std::vector<ElementId> ids = getKeptParameters(e);
  // An empty set stands for the element itself, which takes texts from whichever set has them.
  // Types come with a set, and so get no mark here.
  if (set.empty() && hasParameter(e, BuiltInParameter::ALL_MODEL_MARK)) ids.push_back(BuiltInParameter::ALL_MODEL_MARK);
  for (const ElementId id : ids) {
    const auto def = getParamDef(e.document(), id);
    const auto told = std::ranges::find_if(properties, [&](const IFCProperty& p) {
      return def && p.name == def->caption && (p.set == set || set.empty());
    });
    // Only fills gaps: a value that is there already stays, whatever the file says.
    if (told != properties.end() && isEmpty(getParameterValue(e, id))) setParameterValue(e, id, told->value);
  }
}

static std::size_t weightOf(const IFCProperties& all) {
  constexpr std::size_t kUsual = 100;  // letters
  // A property weighs 1, and its text 1 more for each full hundred letters: one with 250 letters
  // weighs 3, one with 99 weighs 1.
  std::size_t weight = all.size();
  for (const IFCProperty& p : all)
    if (const auto* text = std::get_if<std::string>(&p.value)) weight += text->size() / kUsual;
  return weight;
}

// Thousands of things may share thousands of properties, or a long one: far more than any file that is meant to be
// read.
static std::size_t mostProperties(const IFCSource& from) { return 500'000 + 10 * std::size_t(from.file.count()); }

std::map<IFCAnyHandle, IFCProperties> IFCFacts::readProperties() {
  const std::size_t most = mostProperties(from_);
  std::map<IFCAnyHandle, IFCProperties> properties;
  // Nodes of a std::map do not move, so these pointers stay good. All entries exist before the
  // parallel reading starts, which then fills them without changing the map itself.
  std::vector<std::pair<const IFCAnyHandle, IFCProperties>*> places;
  for (const auto& [product, made] : in_.ledger.made())
    places.push_back(&*properties.try_emplace(properties.end(), product));
  std::atomic<std::size_t> count = 0;
  const auto read = [&](std::size_t i) {
    if (count < most) count += weightOf(places[i]->second = from_.getProperties(places[i]->first));
  };
  inParallel(
      places.size(), [&] { return read; }, 256);
  // Below the limit no place was skipped, as the count only grows. Otherwise, which ones were
  // skipped depends on how the threads ran, so all is read again in the order of the map.
  if (count < most) return properties;
  std::size_t left = most;  // the first ones keep theirs
  for (auto& [product, own] : properties) {
    // Whoever finds anything left keeps its whole list: with 3 left, one that weighs 10 is kept,
    // and the next gets nothing.
    if (left > 0) own = from_.getProperties(product);
    else own.clear(), ++withoutProperties_;
    left -= std::min(left, weightOf(own));
  }
  return properties;
}

void IFCFacts::importProperties() {
  std::map<IFCAnyHandle, IFCProperties> properties = readProperties();
  std::set<ElementId> types;  // the first thing of each type tells what its type says
  std::size_t left = mostProperties(from_);
  for (const auto& [product, made] : in_.ledger.made()) {
    const Element* e = document_.find(made);
    if (!e || !document_.find(e->typeId) || !types.insert(e->typeId).second) continue;
    if (left == 0) {
      ++withoutProperties_;
      continue;
    }
    IFCProperties own = from_.getTypeProperties(from_.getType(product));
    left -= std::min(left, weightOf(own));
    // They go behind the product's own: searches take the first match, so what is said of the
    // thing itself comes before what is said of its type.
    std::ranges::move(own, std::back_inserter(properties[product]));
  }
  // Has to come before the loop below, which writes to the type that each element has by then:
  // this may give it another.
  importTypeFacts(properties);
  for (const auto& [product, made] : in_.ledger.made()) {
    const IFCProperties& own = properties[product];
    const Element* e = document_.find(made);
    if (!e || own.empty()) continue;
    in_.ledger.attempt([&] {
      importTexts(*e, own, "");
      if (const Element* type = document_.find(e->typeId)) importTexts(*type, own, kTypeSet);
      const auto* wall = cast<VWall>(e);
      const int* bears = wall ? findIn<int>(own, "Pset_WallCommon", "LoadBearing") : nullptr;
      // Any usage but NonBearing counts as bearing, so a wall with a more special one keeps it
      // when the file says that it bears.
      if (bears && (*bears != 0) != (wall->usage != StructuralWallUsage::NonBearing))
        document_.edit(*wall)->usage = *bears ? StructuralWallUsage::Bearing : StructuralWallUsage::NonBearing;
      if (const auto* floor = cast<Floor>(e))
        if (const int* carries = findIn<int>(own, "Pset_SlabCommon", "LoadBearing"))
          document_.edit(*floor)->isStructural = *carries != 0;
      return e->id();
    });
  }
  importOthers(properties);
}

}  // namespace Vantrel::Engine
