// What a file says and nothing here has a place for becomes parameters of the document, in the group of IFC. They are
// called "Pset_BeamCommon.Span", and go out again in that set.
#include <algorithm>
#include <array>
#include <cmath>
#include "engine/categories/Category.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/ports.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcimport/IFCFacts.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/parameters/bindings.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

namespace {

constexpr std::size_t kMostParameters = 1000;  // some files have a name of its own for each value
constexpr const char* kOwn = "Parameters";     // so we call what has no set elsewhere

// A length from the file is multiplied by linearScaleOf before it is compared; other numbers are
// taken as they are. The tolerance grows with the number: 3000 may differ by about 0.3, and 0 by
// less than 0.0001. If the model has no value, or one of another kind, the answer is false and
// saysMore can let the property through.
bool isSame(const ADocument& document, const IFCPropertyValue& a, const IFCProperty& b) {
  if (const auto* yes = std::get_if<bool>(&a)) return b.value == ParameterValue(int(*yes));
  if (const auto* text = std::get_if<std::string>(&a)) return b.value == ParameterValue(*text);
  const auto *number = std::get_if<double>(&a), *told = std::get_if<double>(&b.value);
  const double scale = b.type == ParameterType::Length ? linearScaleOf(document) : 1;
  return number && told && std::abs(*number - *told * scale) < 1e-4 * (1 + std::abs(*number));
}
// Besides what the model says by itself: which types there are, what is wired to what, how walls end and beams are
// spread.
bool saysMore(const Element& e, const IFCProperty& p) {
  constexpr std::string_view own[]{kCircuitSet, kSystemSet, kBeamSystemSet, kWallEndSet};
  const bool isType = p.name == "Reference" && p.set.starts_with("Pset_") && p.set.ends_with("Common");
  return std::ranges::find(own, p.set) == std::end(own) && !isType &&
         !isSame(e.document(), standardValue(e, p.set, p.name), p);
}
bool hasParameterCalled(const Element& carrier, const std::string& name) {
  return std::ranges::any_of(publicListParams(carrier), [&](ElementId id) {
    const auto def = getParamDef(carrier.document(), id);
    return def && def->caption == name;
  });
}

// The same name and kind in another file is the same parameter.
Guid guidOf(const std::string& name, ParameterType type, ElemOrSymbol kind) {
  // Two runs of 64-bit FNV-1a over the same bytes, from different starts, give the two halves. The
  // numbers behind type and kind are hashed too, so renumbering either enum would give a known
  // name another Guid.
  std::uint64_t halves[]{0xcbf29ce484222325, 0x84222325cbf29ce4};
  for (std::uint64_t& half : halves)
    for (const char c : name + char(type) + char(kind)) half = (half ^ std::uint8_t(c)) * 0x100000001b3;
  return {halves[0], halves[1]};
}

struct Binding {
  std::string name;
  ParameterType type;
  ElemOrSymbol kind;
  auto operator<=>(const Binding&) const = default;
};
// Owns neither: the property lies in the caller's map or in ofPlaces, and both must stay put until
// the last value is written.
struct Told {
  const Element* carrier;
  const IFCProperty* property;
};

}  // namespace

// Works in two passes: the first sorts the properties by binding, the second makes one parameter
// for each binding and writes its values. As hasParameterCalled is asked in the first pass only,
// it finds what was there before and nothing made here.
void IFCFacts::importOthers(const std::map<IFCAnyHandle, IFCProperties>& properties) {
  std::map<Binding, std::vector<Told>> all;
  std::set<Binding> tooMany;
  std::map<std::pair<ElementId, std::string>, bool> known;       // to a category, a family or a type, by its names
  std::set<std::pair<ElementId, std::string_view>> toldOfTypes;  // the first holds
  struct Owner {
    const Element* e;
    const IFCProperties& told;
    std::string whose{};  // see kPlaces
  };
  std::vector<Owner> owners;
  for (const auto& [product, own] : properties)
    if (const Element* e = in_.ledger.findMade<Element>(product)) owners.push_back({e, own});
  std::array<IFCProperties, std::size(kPlaces)> ofPlaces;
  if (const auto* info = document_.only<ProjectInfo>())
    for (std::size_t i = 0; i < std::size(kPlaces); ++i) {
      // The first place with any properties fills the slot; later ones that have some are only
      // counted.
      for (const IFCAnyHandle& place : from_.all(kPlaces[i].second))
        if (IFCProperties told = from_.getProperties(place); ofPlaces[i].empty()) ofPlaces[i] = std::move(told);
        else if (!told.empty()) ++otherPlaces_;
      owners.push_back({info, ofPlaces[i], kPlaces[i].first});
    }
  for (const auto& [e, own, whose] : owners) {
    const Element* type = document_.find(e->typeId);
    const auto* symbol = cast<FamilySymbol>(type);
    // Instances of one family share an answer in known, as do other elements of one category.
    const ElementId kind = symbol ? symbol->familyId : e->getCategoryId();
    for (const IFCProperty& p : own) {
      const bool isOfType = p.set == kTypeSet;
      const Element* carrier = isOfType ? type : e;
      // Each instance brings the properties of its type again, so a name that this type has had is
      // passed over, whatever value comes with it.
      if (carrier && isOfType && !toldOfTypes.emplace(carrier->id(), p.name).second) continue;
      if (!carrier || usableName(std::string(p.name)).empty() || !saysMore(*e, p)) continue;
      // Colour in the set Parameters stays Colour, while other sets go in front with a dot. What
      // comes from a place keeps both its prefix and its set.
      const bool isBare = whose.empty() && (isOfType || p.set == kOwn);
      const std::string name = isBare ? std::string(p.name) : whose + std::string(p.set) + "." + std::string(p.name);
      const auto [isKnown, isNew] = known.try_emplace({isOfType ? carrier->id() : kind, name});
      if (isNew) isKnown->second = hasParameterCalled(*carrier, name);
      // A parameter that was there before keeps its value; the one from the file is dropped.
      if (isKnown->second) continue;
      const Binding binding{name, p.type, isOfType ? ElemOrSymbol::Symbol : ElemOrSymbol::Element};
      // When the map is full, bindings already in it still take more carriers; only new ones are
      // turned away. The set counts each of those once, however many elements have it.
      if (all.size() < kMostParameters || all.contains(binding)) all[binding].push_back({carrier, &p});
      else tooMany.insert(binding);
    }
  }
  kindsOfProperties_ = int(tooMany.size());
  for (const auto& [binding, told] : all)
    in_.ledger.attempt([&, &binding = binding, &told = told] {
      CategoryIds categories;
      for (const Told& t : told) categories.insert(t.carrier->getCategoryId());
      const ParamElemExternal& parameter = acquireParameter(
          document_,
          {.guid = guidOf(binding.name, binding.type, binding.kind), .name = binding.name, .type = binding.type});
      bindParameter(document_, parameter, categories, binding.kind, Tarsil::DB::BuiltInParameterGroup::PG_IFC);
      for (const Told& t : told)
        document_.edit(*t.carrier)->boundParameters.change([&](auto& values) {
          values[parameter.id()] = t.property->value;
        });
      // There is a first one, since an entry in the map arises only with its first carrier. Its
      // measure stands for all the others.
      measures_[parameter.id()] = told[0].property->measure;
      return parameter.id();
    });
}

}  // namespace Vantrel::Engine
