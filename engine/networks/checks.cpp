/*
 * Looks at what a transaction has changed in networks and posts warnings about it. checkNetworks
 * first has open joints reported, then takes each changed run or family instance through the
 * checks of its ends, joints and lining. A second pass goes from changed types and families to the
 * elements that use them and checks only their joints. Both passes share one set of known joints,
 * so a pair of elements that was checked in the first isn't warned of again in the second.
 */
#include "engine/networks/checks.h"
#include "engine/application/ApplicationOptions.h"
#include "engine/checks/warnings.h"
#include "engine/connectors/sayings.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/insulation.h"
#include "engine/networks/refit.h"
#include "engine/networks/systems.h"
#include "engine/runs/classifications.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

static FieldSet placesOfConnectors(const ARuntimeClass& c) {
  using I = FamilyInstance;
  return fieldsIn<Run, &Run::line, &Run::typeId, &Run::width, &Run::height>(c) |
         fieldsIn<I, &I::typeId, &I::hostId, &I::along, &I::sill, &I::position, &I::angle, &I::upright, &I::driver,
                  &I::flippedX, &I::flippedY>(c);
}

static void warn(ADocument& document, const FailureDefinitionId& id, std::vector<ElementId> about) {
  document.postFailure(FailureMessage(id).setFailingElements(std::move(about)));
}

// --- ends that lead nowhere

static bool wantsToKnow(const ADocument& document, Domain domain) {  // the user says so
  const auto& options = document.application().service<ApplicationOptions>();
  if (domain == Domain::DomainHvac) return options.showDuctDisconnects;
  if (domain == Domain::DomainPiping) return options.showPipeDisconnects;
  return domain == Domain::DomainCableTrayConduit && options.showCableTrayConduitDisconnects;
}
// Runs that nobody has put into a system, and trays, may end anywhere; a fitting of trays is there to join some.
static bool shouldLeadOn(const Element& e, Domain domain) {
  if (domain == Domain::DomainCableTrayConduit) return isFitting(e);
  const QynSystem* system = findSystemOf(e);
  return system && !system->isDefault;
}
static void checkEnds(const Element& e) {
  const Run* run = cast<Run>(&e);
  // Only runs that aren't placeholders, and fittings, are asked about open ends. The loop returns
  // at the first open connector, so an element gets one warning however many of its ends are open.
  if (!(run && !run->isPlaceholder) && !isFitting(e)) return;
  for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
    if (!isJoined(e, c.number) && wantsToKnow(e.document(), c.domain) && shouldLeadOn(e, c.domain))
      return warn(e.document(), BuiltInFailures::ConnectorFailures::OpenConnector, {e.id()});
}

// --- what does not match

static void checkSize(const ConnectorAt& one, const ConnectorAt& other) {
  // Taps are of kind Curve, so a branch at the side of a run is not compared with it. Connectors
  // of one size that meet askew don't fit either and get the first message, as their shapes agree.
  if (one.get().kind != ConnectorType::End || other.get().kind != ConnectorType::End) return;
  if (fitEachOther(one, other)) return;
  const bool isOfOneShape = one.profile().shape == other.profile().shape;
  warn(one.owner->document(),
       isOfOneShape ? BuiltInFailures::ConnectorFailures::TransitionDoesNotFitOrConnectorsMismatch
                    : BuiltInFailures::ConnectorFailures::ShapesNotMatch,
       {one.owner->id(), other.owner->id()});
}

// Of what ends a network: whether it flows there as its family says.
static void checkWay(const ConnectorAt& end, const ConnectorAt& run) {
  using enum FlowDirectionType;
  const auto said = valueAt<FlowDirectionType>(*end.owner, end.get(), Saying::FlowDirection);
  if (said == Bidirectional || endsNetworks(*run.owner)) return;
  const QynSystem* system = findSystemOf(*run.owner);
  // toMembers tells which way the connectors of members should flow, so a connector for which
  // findFedBy finds a system is left out. So are systems without base equipment. If members should
  // take in and this connector says out, the two elements are warned of.
  if (!system || !system->getBaseEquipment() || findFedBy(system->document(), {end.owner->id(), end.number})) return;
  const ClassificationInfo* carries = find(system->getClassification());
  if (carries && carries->toMembers != Bidirectional && carries->toMembers != said)
    warn(system->document(), BuiltInFailures::GenericMEPFailures::FlowDirectionMismatch,
         {end.owner->id(), run.owner->id()});
}

static void checkJointsOf(const Element& e, kvx::set<std::pair<ElementId, ElementId>>& known) {
  for (const Connector& c : ConnectorOwner::find(e)->getConnectors()) {
    if (c.domain != Domain::DomainHvac && c.domain != Domain::DomainPiping) continue;
    for (const ConnectorId& joined : getJoined(e, c.number)) {
      // The smaller id goes first, so elements 12 and 7 give the pair (7, 12) from either side and
      // are checked once. Either of the two may be what ends the network, so the way is tested
      // from both.
      if (!known.insert(std::minmax(e.id(), joined.ownerId)).second) continue;
      const ConnectorAt one{&e, c.number}, other{e.document().find(joined.ownerId), joined.number};
      checkSize(one, other);
      if (endsNetworks(e)) checkWay(one, other);
      if (endsNetworks(*other.owner)) checkWay(other, one);
    }
  }
}

// Of what has become narrower since it was lined.
static void checkLining(const Element& host) {
  for (const QynInsulationLiningBase* lining : findAround(host, true))
    if (const FailureDefinitionId* why = whyClosed(host, lining->thickness))
      warn(host.document(), *why, {host.id(), lining->id()});
}

// --- all

template<class E> static FieldSet jointsIn(const ARuntimeClass& c) {
  // The cast turns a pointer to a member of ConnectorOwner into one of E. A class that isn't an E
  // gives no bits, so the sets can be joined with a plain or.
  return c.isKindOf(classOf<E>())
             ? c.bitOf(static_cast<Arr<OwnConnector> E::*>(&ConnectorOwner::ownConnectors)) | c.bitOf(&E::typeId)
             : 0;
}
static FieldSet fieldsOfNetworks(const ARuntimeClass& c) {
  return jointsIn<Run>(c) | jointsIn<FamilyInstance>(c) | fieldsIn<Run, &Run::width, &Run::height>(c) |
         fieldsIn<FamilyInstance, &Element::boundParameters, &FamilyInstance::angle, &FamilyInstance::upright>(c);
}

// A family that was loaded again, or a type with other values, may have connectors of other sizes.
static FieldSet shapesOfTypes(const ARuntimeClass& c) {
  return fieldsIn<Family, &Family::definition>(c) | fieldsIn<FamilySymbol, &Element::boundParameters>(c);
}
// A symbol leads straight to its elements, a family first to its symbols. Users without connectors
// are passed over, so f may rely on finding a ConnectorOwner.
static void eachShapedBy(const Element& typeOrFamily, FunctionRef<void(const Element&)> f) {
  const ADocument& document = typeOrFamily.document();
  const auto eachOf = [&](const Element& type) {
    for (const Element* e : document.users<&Element::typeId>(type.id()))
      if (ConnectorOwner::find(*e)) f(*e);
  };
  if (cast<FamilySymbol>(&typeOrFamily)) return eachOf(typeOrFamily);
  for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(typeOrFamily.id())) eachOf(*type);
}

void checkNetworks(ADocument& document) {
  warnOfOpenJoints(document, placesOfConnectors);
  kvx::set<ElementId> met;
  kvx::set<std::pair<ElementId, ElementId>> joints;
  const FieldsOf fields = fieldsOfNetworks, ofTypes = shapesOfTypes;
  document.eachChanged(fields, [&](const Element& e, bool) {
    // The watched fields belong to runs and family instances, both of which own connectors, so
    // find needs no test for null here. met keeps an element from being checked twice.
    if (ConnectorOwner::find(e)->getConnectors().empty() || !met.insert(e.id()).second) return;
    checkEnds(e);
    checkJointsOf(e, joints);
    checkLining(e);
  });
  document.eachChanged(ofTypes, [&](const Element& e, bool isNew) {
    // New types are skipped: an element that is given one has its typeId changed, which the first
    // pass watches already.
    if (!isNew) eachShapedBy(e, [&](const Element& shaped) { checkJointsOf(shaped, joints); });
  });
}

}  // namespace Vantrel::Engine
