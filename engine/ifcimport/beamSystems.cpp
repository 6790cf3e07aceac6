// Beam systems: our own files have their outline, and the rule by which their beams are laid. Those of others come in
// as beams that belong together.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/framing/JoistSystem.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcimport/IFCFacts.h"
#include "engine/ifcimport/IFCMembers.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

// The default type scores 1 and every other 0, so that among several types of the same name the
// usual one can be told from the rest.
static ElementId typeOfSystem(IFCImport& in, const std::string& name) {
  const ElementId usual = JoistSystemAttr::getOrCreateDefault(in.document);
  const auto suits = [&](const JoistSystemAttr& type) { return int(type.id() == usual); };
  return in.types.called<JoistSystemAttr>(name, suits)->id();
}

// Of most of its beams: new ones get it, too.
static ElementId mostUsedType(const auto& parts) {
  // The map is in the order of the ids and the first maximum wins, so a tie goes to the lowest id:
  // with two beams each of types 7 and 9 it is 7. Without parts the id is empty, and the caller
  // leaves the system's beam type as it is.
  std::map<ElementId, int> uses;
  for (const auto& s : parts) ++uses[s.member.typeId];
  return uses.empty() ? ElementId() : std::ranges::max_element(uses, {}, [](const auto& u) { return u.second; })->first;
}

// Gives an empty id if there is no footprint, if the parts cannot be read, or if the beams that
// the rule lays cannot be matched with them. Nothing is created before the outline and the parts
// are known.
ElementId IFCMembers::addBeamSystem(const IFCAnyHandle& product) {
  std::vector<Curve> outline = from_.getAxis(product, "FootPrint");
  const std::optional<std::vector<Standing>> parts = outline.empty() ? std::nullopt : readParts(product);
  if (!parts) return {};
  const Trf axes = from_.getPlace(product);
  const Level& level = in_.levelOf(product, axes.origin.z);
  // An axis that points straight down is level too, only mirrored.
  const bool isMirrored = axes.z.z < 0, isLevel = near(axes.z, {0, 0, isMirrored ? -1.0 : 1.0});
  // A level system is sketched on its level and raised by its elevation. With the origin at 13 and
  // the level at 10, the outline goes down by 3 and the elevation is 3. A sloping one keeps its
  // height in its own sketch plane, so nothing is taken off.
  const double rise = isLevel ? axes.origin.z - level.elevation : 0;
  for (Curve& c : outline) c = c.transformed(Trf::move({0, 0, -rise}));
  // Turning y round makes the normal of a mirrored plane point up again.
  const Element& plane = isLevel ? level
                                 : document_.at<Element>(SketchPlane::create(
                                       document_, {axes.origin, axes.x, isMirrored ? -axes.y : axes.y}));
  const auto system = document_.edit(
      document_.at<JoistSystem>(JoistSystem::create(document_, outline, plane, axes.x, false)));
  system->typeId = typeOfSystem(in_, nameOfType(from_, product));
  system->elevation = rise;
  system->isMirrored = isMirrored;
  if (const ElementId type = mostUsedType(*parts); type != ElementId()) system->beamTypeId = type;
  takeTold(*system, from_.getProperties(product, kBeamSystemSet), kBeamSystemSet, kBeamRule);
  // The beams are there only after regenerating, so type, elevation and rule have to be set
  // before.
  if (document_.regenerate() != Err::None || !takeParts(system->getBeams(), *parts)) return {};
  std::set<ElementId> shown;
  // Counts on takeParts having appended one entry for each part: with 12 standing and 5 parts,
  // these are entries 7 to 11.
  for (std::size_t i = standing_.size() - parts->size(); i < standing_.size(); ++i) shown.insert(standing_[i].id);
  for (const HeldBeam* beam : system->getBeams())  // somebody has taken the others away
    if (!shown.contains(beam->id())) document_.remove({beam->id()});
  return system->id();
}

}  // namespace Vantrel::Engine
