/*
 * Draws the ports that a file tells of as connectors in the drawing of a family, and checks
 * whether a type already has connectors to match them. Both bring the ports into the family's
 * coordinates first. Each connector gets its place, then general defaults, then the values told in
 * the file, which therefore win. Only when all of them stand are they linked to each other and the
 * family's part type chosen, since both depend on the whole set. Ports without a known domain are
 * neither drawn nor asked for in a type.
 */
#include "engine/ifcimport/connectors.h"
#include <algorithm>
#include "engine/connectors/ConnectorElem.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/findNamed.h"
#include "engine/families/Family.h"
#include "engine/ifcexchange/ports.h"
#include "engine/parameters/parameters.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using geo::Trf, geo::Vec;

// Also the step in which describePorts counts.
static constexpr double kBeside = 0.01;  // so far off, in feet, it is the same one

static bool canBeDrawn(const IFCPort& port) { return port.domain != Domain::DomainUndefined; }

// Every port that can be drawn needs a connector of its domain at its place; for a missing one the
// domain is enough. Connectors that no port asks for do no harm, and without ports any type will
// do. When mirrored, y changes its sign after the move into the family, so the mirror is the
// family's own xz plane.
bool hasConnectorsAt(const FamilySymbol& type, std::span<const IFCPort> ports, const Trf& toFamily, bool mirrors) {
  const std::vector<Connector>& own = type.getShape(0, type.instanceValues)->connectors;
  return std::ranges::all_of(ports, [&](const IFCPort& port) {
    Vec at = toFamily.point(port.place.origin);
    if (mirrors) at.y = -at.y;
    return !canBeDrawn(port) || std::ranges::any_of(own, [&](const Connector& c) {
      return c.domain == port.domain && (port.isMissing || near(c.place.origin, at, kBeside));
    });
  });
}

// Places are rounded to hundredths of a foot, so that tiny differences mostly vanish: (1.234, 0,
// -0.5) becomes 123 0 -50. The order of the ports counts: the same ones in another order give
// another text.
std::string describePorts(std::span<const IFCPort> ports, const Trf& to) {
  std::string text;
  for (const IFCPort& port : ports) {
    const Vec at = to.point(port.place.origin);
    text += wordOf(port.domain);
    for (const double v : {at.x, at.y, at.z}) text += " " + std::to_string(std::lround(v / kBeside));
  }
  return text;
}

// --- what files say of them

// Of the classes of connectors in families: their own parameters, by the names that users read.
static const ARuntimeClass& classFor(Domain domain) {
  // Whatever is neither duct, pipe nor electrical ends up with the tray class, so callers sort out
  // undefined domains before they draw.
  switch (domain) {
    case Domain::DomainHvac:
      return classOf<DuctConnectorElem>();
    case Domain::DomainPiping:
      return classOf<PipeConnectorElem>();
    case Domain::DomainElectrical:
      return classOf<ElectricalConnectorElem>();
    default:
      return classOf<TrayConnectorElem>();
  }
}

// Goes by the parameters of the connector's class, so what the file tells beyond these is passed
// over. Only values that differ from the present ones are given.
void eachToldValue(const IFCPort& port, FunctionRef<ParameterValue(BuiltInParameter)> now,
                   FunctionRef<void(BuiltInParameter, const ParameterValue&)> give) {
  for (const Field& field : classFor(port.domain).fields) {
    const BuiltInParameter id = field.traits.parameter;
    const ParameterValue* told = id == INVALID ? nullptr : port.find(id);
    if (!told) continue;
    const ParameterValue own = now(id);
    const auto* number = std::get_if<double>(told);
    // The file has a number where the parameter holds an integer: 2.0 becomes 2. Without this the
    // two kinds would not compare as equal.
    const bool isChoice = number && std::holds_alternative<int>(own);  // one of several
    const ParameterValue value = isChoice ? ParameterValue(int(std::lround(*number))) : *told;
    if (!almostEqual(own, value)) give(id, value);
  }
}

// Creates the classification at its first use; later connectors that name it find the same one.
static ElementId loadsCalled(ADocument& document, const std::string& name) {
  const Element* known = findNamed(document, classOf<ElectricalLoadClassification>(), name);
  return known ? known->id() : ElectricalLoadClassification::create(document, name);
}

// --- drawn

static void take(const ConnectorElem& made, const IFCPort& port) {
  ADocument& drawing = made.document();
  const auto set = [&](BuiltInParameter id, const ParameterValue& value) {
    // Not every connector has every parameter; one that it lacks is skipped.
    if (hasParameter(made, id)) setParameterValue(made, id, value);
  };
  const bool isAir = port.domain == Domain::DomainHvac;
  using enum Tarsil::DB::MEPSystemClassification;
  // What it carries if the file says nothing: power for electrical ones, global for ducts and
  // pipes. Cable trays get neither this nor a flow direction.
  const int carries = port.domain == Domain::DomainElectrical ? int(PowerCircuit) : int(Global);
  if (port.domain == Domain::DomainElectrical) set(QYN_ELEC_CIRCUIT_TYPE, carries);
  else if (port.domain != Domain::DomainCableTrayConduit) {
    set(isAir ? QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM : QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM,
        carries);
    set(isAir ? QYN_DUCT_FLOW_DIRECTION_PARAM : QYN_PIPE_FLOW_DIRECTION_PARAM, int(port.way));
  }
  if (port.profile) {
    set(CONNECTOR_PROFILE_TYPE, int(port.profile->shape));
    // A round profile has its diameter as width: 0.5 gives a radius of 0.25.
    if (port.profile->isRound()) set(CONNECTOR_RADIUS, port.profile->width / 2);
    else set(CONNECTOR_WIDTH, port.profile->width), set(CONNECTOR_HEIGHT, port.profile->height);
  }
  const auto now = [&](BuiltInParameter id) { return getParameterValue(made, id); };
  // Has to come after the defaults above, or they would overwrite what the file tells.
  eachToldValue(port, now, [&](BuiltInParameter id, const ParameterValue& value) {
    // The file tells the load classification by name, but the parameter refers to an element, so
    // the name is exchanged for an id.
    const auto* name = id == QYN_ELEC_LOAD_CLASSIFICATION ? std::get_if<std::string>(&value) : nullptr;
    set(id, name ? ParameterValue(loadsCalled(drawing, *name)) : value);
  });
}

// What a fitting does: one with two ends that look past each other is an elbow.
static PartType partWith(std::span<const ConnectorElem* const> ends) {
  // The number of ends decides, except for two; none, or more than four, make a normal part.
  if (ends.size() == 1) return PartType::Cap;
  if (ends.size() == 3) return PartType::Tee;
  if (ends.size() == 4) return PartType::Cross;
  if (ends.size() != 2) return PartType::Normal;
  const geo::Frame one = ends[0]->getPlace(), other = ends[1]->getPlace();
  // In a straight piece the two directions are opposite and their product is -1; at a right angle
  // it is 0. The margin lets about 0.8 degrees still pass as straight.
  if (dot(one.z(), other.z()) > 1e-4 - 1) return PartType::Elbow;
  const auto sizes = [](const ConnectorElem& e) {
    return std::array{getParameterValue(e, CONNECTOR_PROFILE_TYPE), getParameterValue(e, CONNECTOR_RADIUS),
                      getParameterValue(e, CONNECTOR_WIDTH), getParameterValue(e, CONNECTOR_HEIGHT)};
  };
  // Profile and sizes must be equal exactly; any difference makes it a transition.
  return sizes(*ends[0]) == sizes(*ends[1]) ? PartType::Union : PartType::Transition;
}

// A distribution point is a panel board unless the file calls it a switchboard outright.
PartType partOf(const IFCKind& kind) {
  if (kind.type == "IfcTransformerType") return PartType::Transformer;
  if (kind.entity != "IfcElectricDistributionPoint") return PartType::Normal;
  return kind.literal == "SWITCHBOARD" ? PartType::SwitchBoard : PartType::PanelBoard;
}

void drawConnectors(ADocument& drawing, const IFCEnds& ends, const Trf& toFamily) {
  // The two lists run in step: the connector at an index was drawn from the port at the same
  // index. Ports that are skipped enter neither.
  std::vector<const ConnectorElem*> made;
  std::vector<const IFCPort*> drawn;
  for (const IFCPort& port : ends.ports) {
    if (!canBeDrawn(port)) continue;
    const Edit<Element> own = drawing.add(classFor(port.domain));
    auto& connector = static_cast<ConnectorElem&>(*own);
    const Vec z = unit(toFamily.vector(port.place.z)), x = toFamily.vector(port.place.x);
    // What is left of x at right angles to z, so that the three axes are square even if the file's
    // are not quite: x (1, 0, 0.1) with z (0, 0, 1) gives (1, 0, 0). An x parallel to z would
    // leave nothing to make a unit of.
    const Vec level = unit(x - z * dot(x, z));
    connector.origin = geo::toXYZ(toFamily.point(port.place.origin));
    connector.xVec = geo::toXYZ(level);
    connector.yVec = geo::toXYZ(cross(z, level));
    made.push_back(&connector), drawn.push_back(&port);
    take(connector, port);
  }
  for (std::size_t i = 0; i < made.size(); ++i) {
    if (drawn[i]->valueOf<double>(QYN_CONNECTOR_ISPRIMARY)) made[i]->assignAsPrimary();
    const auto linked = drawn[i]->valueOf<std::string>(CONNECTOR_REFERENCE_INDEX);
    // Looks only at earlier ones, so two that name each other are linked once, when the later has
    // its turn.
    for (std::size_t k = 0; linked && k < i; ++k)
      if (drawn[k]->name == *linked) made[i]->link(*made[k]);
  }
  const Family& family = *getOwnerFamily(drawing);
  // Only categories that join runs get their part from the ends drawn; others keep the one that
  // came with the ports.
  const PartType part = joinsRuns(ElementId(family.category)) ? partWith(made) : ends.part;
  if (family.partType != part) drawing.edit(family)->partType = part;
}

}  // namespace Vantrel::Engine
