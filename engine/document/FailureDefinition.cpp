/*
 * Keeps the application's catalogue of failures: how grave each kind is, its text, and the types
 * of resolution it admits. The registry fills itself with the built-in kinds when it is
 * constructed, and add-ins put in theirs through createFailureDefinition, which records who made
 * them so that dismiss can take them out again. The registry owns the definitions in one list and
 * finds them by GUID through plain pointers in a map, so the two have to change together. Within a
 * definition, questions about a type go through find or at, which turn "Default" into the type
 * that is the default at that time.
 */
#include "engine/document/FailureDefinition.h"
#include <algorithm>

namespace Vantrel::Engine {

using enum FailureResolutionType;

// --- definitions

FailureDefinition& FailureDefinition::createFailureDefinition(const FailureDefinitionId& id, FailureSeverity severity,
                                                              const std::string& message) {
  // None is a member of the enumeration, too, so it has to be refused by itself.
  if (!isMember(severity) || severity == FailureSeverity::None)
    throw ArgumentException("A failure is a warning, an error or a corruption.", "severity");
  FailureDefinition* made = FailureDefinitionRegistry::get().add(
      RefPtr(new FailureDefinition(id, severity, message, IApplication::current().activeAddIn())));
  if (!made) throw ArgumentException("A failure is defined with this id already.", "id");
  return *made;
}

// While there are no ways, default_ is Invalid. addResolutionType never admits that type, so
// asking for the default then gives null. The pointer leads into ways_ and does not outlast the
// next addition there.
const FailureDefinition::Way* FailureDefinition::find(FailureResolutionType type) const {
  if (type == Default) type = default_;
  const auto way = std::find_if(ways_.begin(), ways_.end(), [&](const Way& w) { return w.type == type; });
  return way == ways_.end() ? nullptr : &*way;
}
const FailureDefinition::Way& FailureDefinition::at(FailureResolutionType type) const {
  if (const Way* way = find(type)) return *way;
  throw ArgumentException("This failure has no resolution of that type.", "type");
}

FailureDefinition& FailureDefinition::addResolutionType(FailureResolutionType type, std::string caption,
                                                        const std::string& resolution) {
  if (!isMember(type) || type == Invalid || type == Default)
    throw ArgumentException("This is no type that a resolution can have.", "type");
  if (find(type)) throw ArgumentException("This failure has a resolution of that type already.", "type");
  if (resolution != "FailureResolution" && resolution != "DeleteElements")
    throw ArgumentException("This is no class of resolutions.", "classOfResolution");
  // Comes before the push, while an empty list still tells that this is the first way.
  if (ways_.empty()) default_ = type;
  ways_.push_back({type, std::move(caption), resolution});
  return *this;
}

FailureDefinition& FailureDefinition::setDefaultResolutionType(FailureResolutionType type) {
  // at() throws before anything is assigned, so a type that the failure lacks leaves the old
  // default standing. Passing Default changes nothing.
  default_ = at(type).type;
  return *this;
}

std::vector<FailureResolutionType> FailureDefinition::getApplicableResolutionTypes() const {
  std::vector<FailureResolutionType> types;
  for (const Way& w : ways_) types.push_back(w.type);
  return types;
}

// A way registered for "FailureResolution" takes a resolution of whatever class; one for
// "DeleteElements" takes that class alone. A type the failure does not have throws in at() instead
// of giving false.
bool FailureDefinition::takes(FailureResolutionType type, const char* resolution) const {
  const std::string& wanted = at(type).resolution;
  return wanted == "FailureResolution" || wanted == resolution;
}

// --- the registry

FailureDefinition* FailureDefinitionRegistry::add(RefPtr<FailureDefinition> definition) {
  // A new GUID gets a null entry here, which is filled below; an entry that is not null means the
  // id is taken. The reference leads into the map, so it stays good while all_ grows.
  FailureDefinition*& place = byId_[definition->getId().get_Guid()];
  if (place) return nullptr;
  all_.push_back(std::move(definition));
  return place = all_.back().ptr();
}

void FailureDefinitionRegistry::dismiss(const AddIn& addIn) {
  std::erase_if(all_, [&](const auto& definition) {
    const bool own = definition->definedBy() == &addIn;
    // The map entry goes first, while the definition is still there to name its GUID; otherwise a
    // plain pointer to a freed definition would be left. Definitions without an add-in have null
    // here and stay.
    if (own) byId_.erase(definition->getId().get_Guid());
    return own;
  });
}

FailureDefinition* FailureDefinitionRegistry::findFailureDefinition(const FailureDefinitionId& id) const {
  const auto found = byId_.find(id.get_Guid());
  return found == byId_.end() ? nullptr : found->second;
}

// What the engine itself can do about some failures, rather than delete what is wrong.
static const struct {
  const FailureDefinitionId& id;
  FailureResolutionType type;
  const char* caption;
} remedies[] = {
    {BuiltInFailures::GeneralFailures::DuplicateValue, SetValue, "Give New Marks"},
    {BuiltInFailures::InaccurateFailures::InaccurateWall, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateGrid, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateLine, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateRoomSeparation, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateSpaceSeparation, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateAreaLine, FixElements, "Straighten"},
    {BuiltInFailures::InaccurateFailures::InaccurateRefPlane, FixElements, "Straighten"},
    {BuiltInFailures::CutFailures::InstanceNotCuttingAnything, MoveElements, "Move into the Host"},
    {BuiltInFailures::InfillFailures::InsertOverlapsOrOut, MoveElements, "Move into the Host"},
    {BuiltInFailures::DimensionFailures::DimensionOverconstrainedError, UnlockConstraints, "Remove Constraints"},
    {BuiltInFailures::DocumentFailures::DUMisbehavingUpdater, Others, "Disable the Updater"},
    {BuiltInFailures::DocumentFailures::DUExcessiveRegeneration, Others, "Disable the Updaters"},
};

// Whatever is wrong with elements, it is settled when they are gone, or as they were before; but for a file that is
// damaged.
FailureDefinitionRegistry::FailureDefinitionRegistry() {
  const struct {
    FailureSeverity severity;
    const FailureDefinitionId* id;
    const char* text;
  } rows[] = {
#define FAILURES(group)
#define END
#define ROW(severity, group, name, high, low, text) {FailureSeverity::severity, &BuiltInFailures::group::name, text},
#include "runtime/vocabulary/failures.inc"
  };
  // If an id occurs twice, the first row counts: add gives null for the second, and nothing is
  // attached. Deletion is added first and so becomes the default. A corruption gets neither way.
  for (const auto& [severity, id, text] : rows)
    if (FailureDefinition* made = add(RefPtr(new FailureDefinition(*id, severity, text)));
        made && severity != FailureSeverity::DocumentCorruption)
      made->addResolutionType(DeleteElements, "Delete Element(s)", "DeleteElements")
          .addResolutionType(SkipElements, "Cancel Changes to Element(s)", "FailureResolution");
  for (const auto* id : {&BuiltInFailures::DocumentFailures::DUMisbehavingUpdater,
                         &BuiltInFailures::DocumentFailures::DUExcessiveRegeneration})
    findFailureDefinition(*id)->settleByDefault();
  // Has to follow the rows above, as it needs their definitions and replaces their default.
  // DuplicateValue, for example, starts with DeleteElements as its default and ends with SetValue,
  // while deletion remains on offer. A type that the definition has already would throw.
  for (const auto& [id, type, caption] : remedies)
    findFailureDefinition(id)->addResolutionType(type, caption, "FailureResolution").setDefaultResolutionType(type);
}

}  // namespace Vantrel::Engine
