/*
 * Gives callers the connectors of ducts, pipes, wires and family instances: where they are, what
 * they carry and to which others they are joined. A connector is known by its owner and its
 * number, and its native data is looked up at each call. Reads go through valueOf, which asks the
 * owner; writes first check kind, domain, owner and value, in an order that settles which refusal
 * a caller sees, and then run inside change. Small constant tables hold the ids and messages for
 * the sizes and for the values that families assign, so one routine serves many members. Joining
 * and listing work on the same pairs of owner and number.
 */
#include "interface/DB/connectors/Connector.h"
#include "engine/circuits/QynWireCurve.h"
#include "engine/connectors/sayings.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/Flows.h"
#include "engine/networks/QynSystem.h"
#include "engine/networks/transitions.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInParameter;
using enum Domain;
using eng::Saying;

static const char* const kNotRenewed = "Document regeneration failed.";

// --- what it is

static bool has(const Connector* c, ConnectorType bits) { return int(engine(c).kind) & int(bits); }
// For refusals that depend on the state or kind of the connector; wrong arguments get an
// ArgumentException or ArgumentOutOfRangeException instead.
static void requireThat(bool holds, const char* refusal) {
  if (!holds) throw InvalidOperationException(refusal, FunctionId::ofMember());
}
static bool carriesFlow(Domain domain) { return domain == DomainHvac || domain == DomainPiping; }
static bool isOfFamily(const Connector* c) { return eng::cast<eng::FamilyInstance>(&engine(c->owner())); }

Ref<Element> Connector::get_Owner() const {
  // The comma drops the result of engine(this), which is there for the lookup: should that throw,
  // no owner is returned. get_ConnectorManager does the same.
  return call([&] { return engine(this), owner(); });
}
Ref<DB::ConnectorManager> Connector::get_ConnectorManager() const {
  return call([&] { return engine(this), New<DB::ConnectorManager>(owner()); });
}
DB::ConnectorType Connector::get_ConnectorType() const { return get<&eng::Connector::kind>(this); }
DB::Domain Connector::get_Domain() const { return get<&eng::Connector::domain>(this); }
bool Connector::get_IsMovable() const {
  return call([&] { return has(this, ConnectorType::End); });
}

// --- where it is

static geo::Frame placeOf(const Connector* c) {
  const eng::Connector& connector = engine(c);
  return eng::ConnectorOwner::find(engine(c->owner()))->placeOf(connector);
}
Ref<Transform> Connector::get_CoordinateSystem() const {
  return call([&] {
    // has compares bits, so a connector passes if its kind shares even one bit with Physical.
    requireThat(has(this, ConnectorType::Physical),
                "Coordinate System is available only for connectors of PhysicalConn.");
    const geo::Frame at = placeOf(this);
    return copyOut<Transform>({at.x, at.y, at.z(), at.origin});
  });
}
XYZ Connector::get_Origin() const {
  return call([&] {
    requireThat(has(this, ConnectorType::Physical), "Origin is available only for connectors of PhysicalConn type.");
    return geo::toXYZ(placeOf(this).origin);
  });
}
// Narrower than reading: the position can be read of all physical connectors, but only ends can be
// moved, and not those of family instances.
void Connector::set_Origin(const XYZ& origin) {
  call([&] {
    requireThat(has(this, ConnectorType::End), "Origin is available only for connectors of EndConn type.");
    requireThat(!isOfFamily(this), "Origin is not writable for connectors in family instance.");
    requireGiven(origin);
    // Pairs each coordinate with the name that the exception reports, so a wrong Y is refused as
    // origin->Y. All three are checked before anything is changed.
    const struct {
      double value;
      const char* name;
    } all[]{{origin.get_X(), "origin->X"}, {origin.get_Y(), "origin->Y"}, {origin.get_Z(), "origin->Z"}};
    for (const auto& [value, name] : all)
      if (!isDoubleParameterValid(value)) throw ArgumentException("It is invalid.", name, FunctionId::ofMember());
    change(this, {"Failed to set origin.", kNotRenewed}, [&] {
      // The owner is opened for editing and moves its connector itself. The cast is to a
      // reference, so an element that owns no connectors would raise std::bad_cast rather than
      // yield null.
      const eng::Element& e = engine(owner());
      return dynamic_cast<eng::ConnectorOwner&>(*e.document().edit(e)).moveConnector(engine(this), origin);
    });
  });
}

// --- its values

template<class T, class What> static std::optional<T> valueOf(const Connector* c, What what) {
  // Empty where the owner has no such value for this connector. Callers decide what that means: a
  // default, another source or a refusal.
  return eng::findAt<T>(engine(c->owner()), engine(c), what);
}
// Shared by sizes, angle and assigned values. It checks nothing, so callers must have validated
// the value and the connector beforehand.
static void write(const Connector* c, BuiltInParameter id, double value, const char* refusal) {
  change(c, {refusal, kNotRenewed}, [&] { return eng::setValue(engine(c->owner()), engine(c), id, value); });
}

// Ducts say what they are; all pipes are round, and wires have no shape.
static ConnectorProfileType shapeOf(const Connector* c) {
  // A stated profile wins, and the radius is tried only without one. A pipe has no profile but a
  // radius and counts as round; a wire has neither and gets InvalidProfile.
  if (const auto shape = valueOf<ConnectorProfileType>(c, CONNECTOR_PROFILE_TYPE)) return *shape;
  return valueOf<double>(c, CONNECTOR_RADIUS) ? ConnectorProfileType::RoundProfile
                                              : ConnectorProfileType::InvalidProfile;
}

// One dimension of a connector, with all that sets it apart from the others: its parameter, the
// shapes that have it and the texts of its refusals. Width, height and radius are three constants
// of this type, and the members below only pass themselves to get or set.
struct Sizing {
  BuiltInParameter id;
  bool isRound;
  const char *argName, *notDriven, *failure;
  void requireShape(const Connector* c) const {
    const ConnectorProfileType shape = shapeOf(c);
    if (isRound)
      return requireThat(shape == ConnectorProfileType::RoundProfile, "The shape of the connector is not round.");
    // Width and height exist for oval connectors as well as rectangular ones; InvalidProfile fails
    // here as it does for the radius.
    requireThat(shape == ConnectorProfileType::RectProfile || shape == ConnectorProfileType::OvalProfile,
                "The shape of the connector is neither rectangular nor oval.");
  }
  double get(const Connector* c) const {
    requireShape(c);
    // Dereferenced without a further test: a shape that passed the check is taken to imply that
    // the owner states the dimension.
    return *valueOf<double>(c, id);
  }
  void set(const Connector* c, double value) const {
    requireShape(c);
    // Written as a negation so that NaN is refused too: NaN > 0 is false, but so would be NaN <=
    // 0.
    if (!(value > 0) || !isDoubleParameterValid(value))
      throw ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
    const eng::ConnectorOwner& owner = *eng::ConnectorOwner::find(engine(c->owner()));
    const ElementId driver = owner.give(engine(c), id)->driverId;
    // In a family instance, the dimension can be set only if a parameter drives it and the owner
    // lets that one be driven. An invalid id means that there is no driver. Ducts and pipes skip
    // this condition.
    requireThat(!isOfFamily(c) || (!(driver == ElementId()) && owner.canDrive(driver)), notDriven);
    write(c, id, value, failure);
  }
};
static constexpr Sizing kWidth{CONNECTOR_WIDTH, false, "width",
                               "Width must be mapped to an instance parameter in the family definition.",
                               "Failed to set width."};
static constexpr Sizing kHeight{CONNECTOR_HEIGHT, false, "height",
                                "Height must be mapped to an instance parameter in the family definition.",
                                "Failed to set height."};
static constexpr Sizing kRadius{CONNECTOR_RADIUS, true, "radius",
                                "Radius must be mapped to an instance parameter in the family definition.",
                                "Fail to set radius."};

ConnectorProfileType Connector::get_Shape() const {
  return call([&] { return shapeOf(this); });
}
double Connector::get_Width() const {
  return call([&] { return kWidth.get(this); });
}
void Connector::set_Width(double width) {
  call([&] { kWidth.set(this, width); });
}
double Connector::get_Height() const {
  return call([&] { return kHeight.get(this); });
}
void Connector::set_Height(double height) {
  call([&] { kHeight.set(this, height); });
}
double Connector::get_Radius() const {
  return call([&] { return kRadius.get(this); });
}
void Connector::set_Radius(double radius) {
  call([&] { kRadius.set(this, radius); });
}

// Wider than carriesFlow, since cable trays and conduits have angles as well; of the domains,
// electrical connectors are among those refused.
static void requireAngle(const Connector* c) {
  const Domain domain = engine(c).domain;
  requireThat(carriesFlow(domain) || domain == DomainCableTrayConduit,
              "Angle is available only for connectors of DomainHavc, DomainPiping, DomainCableTrayConduit");
}
double Connector::get_Angle() const {
  // Where the owner states no angle the result is 0, so callers can't tell a missing angle from
  // one that is zero.
  return call([&] { return requireAngle(this), valueOf<double>(this, CONNECTOR_ANGLE).value_or(0); });
}
void Connector::set_Angle(double angle) {
  call([&] {
    requireAngle(this);
    // Needed for setting only. Connectors of other owners can be asked for their angle but not
    // given one.
    requireThat(isOfFamily(this), "Angle is available only for connectors in family instance.");
    if (!isDoubleParameterValid(angle)) throw ArgumentException("It is invalid.", "angle");
    write(this, CONNECTOR_ANGLE, angle, "Failed to set angle.");
  });
}

ConnectorJointType Connector::get_JointType() const {
  // No domain or kind is refused here: without a value, the enumerator numbered 0 is returned.
  // Gender works alike, and the engagement length becomes 0.
  return call([&] { return valueOf<ConnectorJointType>(this, CONNECTOR_JOINT_TYPE).value_or(ConnectorJointType()); });
}
ConnectorGenderType Connector::get_GenderType() const {
  return call(
      [&] { return valueOf<ConnectorGenderType>(this, CONNECTOR_GENDER_TYPE).value_or(ConnectorGenderType()); });
}
double Connector::get_EngagementLength() const {
  return call([&] { return valueOf<double>(this, CONNECTOR_ENGAGEMENT_LENGTH).value_or(0); });
}

// --- what it carries

// What its family says. Runs say nothing of their own: they carry what the system does to which they belong.
template<class T>
static T systemOf(const Connector* c, Domain domain, const char* notAvailable, const char* inaccessible) {
  // The domain is checked before the value is looked up, because T is meaningful only for
  // connectors of that domain.
  requireThat(engine(c).domain == domain, notAvailable);
  auto value = valueOf<T>(c, Saying::System);
  // What the family says takes precedence, and the system is searched for only if it says nothing.
  const eng::QynSystem* system = value ? nullptr : eng::findSystemBehind(engine(c->owner()), c->key());
  // The cast carries the number over unchanged, so the classification and T must number their
  // systems alike.
  if (system) value = T(system->getClassification());
  // Reached without a value when neither the family nor a system says anything, as for a run that
  // belongs to no system.
  requireThat(bool(value), inaccessible);
  return *value;
}
Mechanical::DuctSystemType Connector::get_DuctSystemType() const {
  return call([&] {
    return systemOf<Mechanical::DuctSystemType>(this, DomainHvac,
                                                "Duct system type is available only for connectors of DomainHvac.",
                                                "Duct system type is inaccessible.");
  });
}
Plumbing::PipeSystemType Connector::get_PipeSystemType() const {
  return call([&] {
    return systemOf<Plumbing::PipeSystemType>(this, DomainPiping,
                                              "Pipe system type is available only for connectors of DomainPiping.",
                                              "Pipe System type is inaccessible.");
  });
}
Electrical::ElectricalSystemType Connector::get_ElectricalSystemType() const {
  return call([&] {
    return systemOf<Electrical::ElectricalSystemType>(
        this, DomainElectrical, "Electrical system type is available only for connectors of DomainElectrical.",
        "Electrical system type is inaccessible.");
  });
}

// --- what its family assigns to it

enum class Of { Both, Air, Water };  // those connectors alone have such a value

// A value that the family assigns, together with the domains that have it and the texts for each
// way in which reading can fail. The checks run from domain to owner to value, so a cable tray
// connector hears about its domain even if its owner is no family instance either.
struct Assigned {
  eng::Saying what;
  Of domains;
  const char *notAvailable, *notOfFamily, *inaccessible;
  BuiltInParameter idFor(const Connector* c, const char* refusal) const {
    const Domain domain = engine(c).domain;
    // Of::Both passes for air and for water. Of::Air fails for DomainPiping, Of::Water for
    // DomainHvac, and all other domains fail whatever is stated.
    requireThat((domain == DomainHvac && domains != Of::Water) || (domain == DomainPiping && domains != Of::Air),
                refusal);
    // The same saying has a parameter of its own in each domain, so the id can't be stored in the
    // table and is found for each connector.
    return parameterOf(what, domain);
  }
  template<class T> T get(const Connector* c) const {
    const BuiltInParameter id = idFor(c, notAvailable);
    requireThat(isOfFamily(c), notOfFamily);
    const auto value = valueOf<T>(c, id);
    requireThat(bool(value), inaccessible);
    return *value;
  }
};
struct Assignable : Assigned {  // members say other things when they are set
  // Kept apart from the texts for reading, as the wording differs between the two, down to how the
  // domains are listed.
  struct {
    const char *notAvailable, *notOfFamily, *argName, *failure;
  } setting;
  void set(const Connector* c, double value) const {
    const BuiltInParameter id = idFor(c, setting.notAvailable);
    requireThat(isOfFamily(c), setting.notOfFamily);
    // Zero and negative numbers get no refusal of their own here, in contrast to the sizes, which
    // have to be positive.
    if (!isDoubleParameterValid(value)) refuse();
    write(c, id, value, setting.failure);
  }
  [[noreturn]] void refuse() const {
    // Singles out the K coefficient, which shares its saying with the loss coefficient of ducts
    // and differs by its domain. It alone raises ArgumentException; the others raise
    // ArgumentOutOfRangeException.
    if (what == Saying::LossCoefficient && domains == Of::Water)
      throw ArgumentException("It is invalid.", setting.argName, FunctionId::ofMember());
    throw ArgumentOutOfRangeException(setting.argName, "", FunctionId::ofMember());
  }
};

static constexpr Assigned kDirection{
    Saying::FlowDirection, Of::Both,
    "Assigned flow direction is available only for connectors of DomainHavc and DomainPiping.",
    "Assigned flow direction is only supported for family connectors.", "Assigned flow direction is inaccessible."};
// Ducts and pipes have the same saying for their configuration but return different enumerations,
// hence two constants, each tied to one domain. The loss methods are split likewise.
static constexpr Assigned kDuctConfiguration{
    Saying::FlowConfiguration, Of::Air,
    "Assigned duct flow configuration is available only for connectors of DomainHvac.",
    "Assigned duct flow configuration is available only for connectors in family instance.",
    "Assigned duct flow configuration is inaccessible."};
static constexpr Assigned kPipeConfiguration{
    Saying::FlowConfiguration, Of::Water,
    "Assigned pipe flow configuration is available only for connectors of DomainPiping.",
    "Assigned pipe flow configuration is available only for connectors in family instance.",
    "Assigned pipe flow configuration is inaccessible."};
static constexpr Assigned kDuctLossMethod{
    Saying::LossMethod, Of::Air, "Assigned duct loss method is available only in connectors of DomainHvac.",
    "Assigned duct loss method is only available for connectors in family instance.",
    "Assigned duct loss method is inaccessible."};
static constexpr Assigned kPipeLossMethod{
    Saying::LossMethod, Of::Water, "Assigned pipe loss method is available only for connectors of DomainPiping.",
    "Assigned pipe loss method is only available for connectors in family instance.",
    "Assigned pipe loss method is inaccessible."};
static constexpr Assignable kFlow{
    {Saying::Flow, Of::Both, "Assigned flow is available only for connectors of DomainHavc or DomainPiping.",
     "Assigned flow available only for connectors in family instance.", "Assigned flow is inaccessible."},
    {"Assigned flow is available only for connectors of DomainHavc and DomainPiping.",
     "Assigned flow is available only for connectors in family instance.", "assignedFlow",
     "Fail to set assigned flow."}};
static constexpr Assignable kFlowFactor{
    {Saying::FlowFactor, Of::Both,
     "Assigned flow factor is available only for connectors of DomainPiping or DomainHvac.",
     "Assigned flow factor is available only for connectors in family instance.",
     "Assigned flow factor is inaccessible."},
    {"Assigned flow factor is available only for connectors of DomainHavc and DomainPiping.",
     "Assigned flow factor is available only for connectors in family instance.", "assignedFlowFactor",
     "Fail to set assigned flow factor."}};
static constexpr Assignable kPressureDrop{
    {Saying::PressureDrop, Of::Both,
     "Assigned pressure drop is available only for connectors of DomainHavc and DomainPiping.",
     "Assigned pressure drop is available only for connectors in family instance.",
     "Assigned pressure drop is inaccessible."},
    {"Assigned pressure drop is available only for connectors of DomainHavc or DomainPiping.",
     "Assigned pressure drop is available only for connectors in family instance.", "assignedPressureDrop",
     "Failed to set assigned pressure drop."}};
static constexpr Assignable kLossCoefficient{
    {Saying::LossCoefficient, Of::Air, "Assigned loss coefficient is available only for connectors of DomainHavc.",
     "Assigned loss coefficient is available only for connectors in family instance.",
     "Assigned loss coefficient is inaccessible."},
    {"Assigned loss coefficient is available only for connectors of DomainHavc.",
     "Assigned loss coefficient is available only for connectors in family instance.", "assignedLossCoefficient",
     "Fail to set assigned loss coefficient."}};
static constexpr Assignable kFixtureUnits{
    {Saying::FixtureUnits, Of::Water, "Assigned fixture units available only for connectors of DomainPiping.",
     "Assigned fixture units is available only for connectors in family instance.",
     "Assigned fixture units is inaccessible."},
    {"Assigned fixtureUnits is available only for connectors of DomainPiping.",
     "Assigned fixtureUnits is available only for connectors in family instance.", "fixtureUnits.Value",
     "Fail to set fixtureUnits."}};
static constexpr Assignable kKCoefficient{
    {Saying::LossCoefficient, Of::Water, "Assigned KCoefficient is available only for connectors of DomainPiping.",
     "Assigned KCoefficient is available only for connectors in family instance.",
     "Assigned KCoefficent is inaccessible."},
    {"Assigned kCoefficient is available only for connectors of DomainPiping.",
     "Assigned kCoefficient is available only for connectors in family instance.", "kCoefficient.Value",
     "Fail to set kCoefficient."}};

FlowDirectionType Connector::get_AssignedFlowDirection() const {
  return call([&] { return kDirection.get<FlowDirectionType>(this); });
}
Mechanical::DuctFlowConfigurationType Connector::get_AssignedDuctFlowConfiguration() const {
  return call([&] { return kDuctConfiguration.get<Mechanical::DuctFlowConfigurationType>(this); });
}
Plumbing::PipeFlowConfigurationType Connector::get_AssignedPipeFlowConfiguration() const {
  return call([&] { return kPipeConfiguration.get<Plumbing::PipeFlowConfigurationType>(this); });
}
Mechanical::DuctLossMethodType Connector::get_AssignedDuctLossMethod() const {
  return call([&] { return kDuctLossMethod.get<Mechanical::DuctLossMethodType>(this); });
}
Plumbing::PipeLossMethodType Connector::get_AssignedPipeLossMethod() const {
  return call([&] { return kPipeLossMethod.get<Plumbing::PipeLossMethodType>(this); });
}

// Writes the getter and the setter of one assigned number, both from the same constant. The third
// argument only names the setter's parameter; the name that exceptions report comes from the
// constant.
#define ASSIGNED(Name, value, argument)                   \
  double Connector::get_Assigned##Name() const {          \
    return call([&] { return value.get<double>(this); }); \
  }                                                       \
  void Connector::set_Assigned##Name(double argument) {   \
    call([&] { value.set(this, argument); });             \
  }
ASSIGNED(Flow, kFlow, assignedFlow)
ASSIGNED(FlowFactor, kFlowFactor, assignedFlowFactor)
ASSIGNED(PressureDrop, kPressureDrop, assignedPressureDrop)
ASSIGNED(LossCoefficient, kLossCoefficient, assignedLossCoefficient)
ASSIGNED(FixtureUnits, kFixtureUnits, fixtureUnits)
ASSIGNED(KCoefficient, kKCoefficient, kCoefficient)
#undef ASSIGNED

// --- joined to others

static int numberOf(const Connector* c) { return c->key(); }
// Looks the connector up before its owner, so a failure to find it surfaces here, ahead of any
// work on joints.
static const eng::Element& ownerOf(const Connector* c) { return engine(c), engine(c->owner()); }
static eng::ConnectorAt atHand(const Connector* c) { return {&ownerOf(c), numberOf(c)}; }

// Makes new wrappers at each call. Two of them may stand for the same connector, so they must be
// compared with areOne and not by address.
static std::vector<Ref<Connector>> joinedTo(const Connector* c) {
  std::vector<Ref<Connector>> all;
  const eng::Element& owner = ownerOf(c);
  for (const eng::ConnectorId& other : eng::getJoined(owner, numberOf(c)))
    all.push_back(New<Connector>(wrap<Element>(owner.document().find(other.ownerId)), other.number));
  return all;
}
// The number alone is not enough, since it counts within one owner. Owners are compared as native
// elements, which stay the same however many wrappers there are.
static bool areOne(const Connector* a, const Connector* b) {
  return numberOf(a) == numberOf(b) && &engine(a->owner()) == &engine(b->owner());
}
// Also by a transition that came to a neck after they were joined.
static bool areJoined(const Connector* a, const Connector* b) {
  const std::vector<Ref<Connector>> others = joinedTo(a);
  return std::any_of(others.begin(), others.end(), [&](const Ref<Connector>& c) { return areOne(c.ptr(), b); }) ||
         eng::isLedOver(atHand(a), atHand(b));
}
static Ref<ConnectorSet> setOf(const std::vector<Ref<Connector>>& connectors) {
  const auto all = New<ConnectorSet>();
  for (const Ref<Connector>& c : connectors) all->Insert(c);
  // Locked only after the last insertion, as it is handed to callers as a finished result.
  all->set_IsReadOnlyInternal(true);
  return all;
}

// Where it may go either way, the network decides, or the one that it is joined to.
FlowDirectionType Connector::get_Direction() const {
  return call([&] {
    using enum FlowDirectionType;
    requireThat(carriesFlow(engine(this).domain),
                "Direction is available only for connectors of DomainHvac and DoaminPiping.");
    // Uses the checks of kDirection for the domain only. It doesn't ask for a family instance, so
    // it works for ducts and pipes too, where a missing value counts as Bidirectional.
    const auto own = [](const Connector* c) {
      return valueOf<FlowDirectionType>(c, kDirection.idFor(c, "Direction is inaccessible.")).value_or(Bidirectional);
    };
    // The sources are tried from the nearest to the farthest, and the first that names one way
    // ends the search: the connector itself, then the flows of the network, then its neighbours.
    if (own(this) != Bidirectional) return own(this);
    const eng::Element& e = engine(owner());
    if (const auto way = e.document().overview<eng::Flows>().getDirection(e, key()); way != Bidirectional) return way;
    // What flows out of the neighbour flows into this one, so Out there gives In here and the
    // reverse. Only the neighbour's own value is used, without asking its network or its
    // neighbours in turn.
    for (const Ref<Connector>& other : joinedTo(this))
      if (const FlowDirectionType way = own(other.ptr()); way != Bidirectional) return way == In ? Out : In;
    return Bidirectional;
  });
}

bool Connector::get_IsConnected() const {
  return call([&] {
    requireThat(has(this, ConnectorType::Physical),
                "Connection status is available only for connectors of PhysicalConn type.");
    return eng::isJoined(ownerOf(this), numberOf(this));
  });
}
Ref<ConnectorSet> Connector::get_AllRefs() const {
  // Lists direct joints only. A connector reached over a transition is missing here, although
  // IsConnectedTo reports it as connected.
  return call([&] { return setOf(joinedTo(this)); });
}
bool Connector::IsConnectedTo(const Ref<Connector>& connector) const {
  // Those of another document are joined to none here.
  return callChecked([&](const auto&) { return areJoined(this, connector.ptr()); }, ARG(connector));
}
void Connector::ConnectTo(const Ref<Connector>& connector) {
  call(
      this,
      [&](const eng::Connector& other) {
        requireThat(has(this, ConnectorType::End) && has(connector.ptr(), ConnectorType::End),
                    "Only connectors of EndConn can be connected.");
        // Comes after the test for ends and before that for an existing joint, so of several
        // reasons to refuse, the earliest is the one reported.
        if (engine(this).domain != other.domain)
          throw ArgumentException("Connectors of different domains can't be connected.", "");
        requireThat(!areJoined(this, connector.ptr()), "Connection already exists.");
        if (areOne(this, connector.ptr())) throw ArgumentException("Connector can't connect to itself.", "connector");
        change(this, {"Failed to make connection.", kNotRenewed}, [&] {
          // Both sides are cleared of what removeLoose takes away before they are joined, within
          // the same change as the joint itself.
          for (const Connector* c : {this, connector.ptr()}) eng::removeLoose(atHand(c));
          return eng::join(ownerOf(this), numberOf(this), ownerOf(connector.ptr()), numberOf(connector.ptr()));
        });
      },
      ARG(connector));
}
void Connector::DisconnectFrom(const Ref<Connector>& connector) {
  call(
      this,
      [&](const auto&) {
        // Counts a link over a transition as a connection, just as ConnectTo does when it refuses
        // a second one. Whatever IsConnectedTo affirms can therefore be asked to come apart here.
        requireThat(areJoined(this, connector.ptr()), "Connection does not exist.");
        change(this, {"Fail to remove connection.", kNotRenewed},
               [&] { eng::takeApart(atHand(this), atHand(connector.ptr())); });
      },
      ARG(connector));
}

// --- all of an element, or of a system's members

static Ref<ConnectorSet> connectorsOf(const ConnectorManager* manager, bool unusedOnly) {
  std::vector<Ref<Connector>> all;
  // A system has no connectors of its own: its manager lists those of its members, which belong to
  // various elements. Each is wrapped with its real owner, not with the system.
  if (const auto* system = eng::cast<eng::QynSystem>(&engine(manager->owner()))) {
    for (const eng::ConnectorId& c : system->getMembers()) {
      // The owner is dereferenced at once, which relies on a system naming only members that are
      // still in its document.
      const eng::Element& owner = *system->document().find(c.ownerId);
      if (!unusedOnly || !eng::isJoined(owner, c.number))
        all.push_back(New<Connector>(wrap<Element>(&owner), c.number));
    }
    return setOf(all);
  }
  // For all other owners, the connectors are the manager's own, and the manager's owner is theirs.
  for (const eng::Connector& c : engine(manager).getConnectors())
    if (!unusedOnly || !eng::isJoined(engine(manager->owner()), c.number))
      all.push_back(New<Connector>(manager->owner(), c.number));
  return setOf(all);
}
Ref<Element> ConnectorManager::get_Owner() const {
  return call([&] {
    // For a system, connectorsOf never looks the manager up either, so the lookup is left out
    // here. For other owners it runs before the owner is returned, and its result is dropped.
    if (!eng::cast<eng::QynSystem>(&engine(owner()))) engine(this);
    return owner();
  });
}
Ref<ConnectorSet> ConnectorManager::get_Connectors() const {
  return call([&] { return connectorsOf(this, false); });
}
Ref<ConnectorSet> ConnectorManager::get_UnusedConnectors() const {
  return call([&] { return connectorsOf(this, true); });
}

}  // namespace Vantrel::Tarsil::DB
