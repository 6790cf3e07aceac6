// Circuits and their wires.
#include "engine/circuits/atConnector.h"
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/circuits/QynWireCurve.h"
#include "engine/circuits/QynWireType.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/elements.h"
#include "interface/Creation/Document.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/circuits/plans.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::Electrical::ElectricalSystem, DB::Electrical::ElectricalSystemType, DB::Electrical::Wire;

// Builds one circuit from a set of elements. The checks come before create(), so refused input
// does not reach the document.
Ref<ElectricalSystem> Document::NewElectricalSystem(const Ref<DB::ElementSet>& electComponents,
                                                    ElectricalSystemType elecSysType) {
  return call([&] {
    // A null set and an empty one are answered alike, with the same null-argument exception.
    if (!electComponents || electComponents->get_IsEmpty())
      throw ArgumentNullException("", "Value cannot be null.", FunctionId::ofMember());
    requireMember(elecSysType);
    eng::ADocument& document = engine(getDocument());
    requireIn(document, electComponents, "electComponents");
    // Borrowed pointers to the engine's elements, in the order of the set; the vector owns none of
    // them.
    std::vector<const eng::Element*> things;
    for (const Ref<DB::Element>& e : electComponents) {
      // A null entry inside the set is an invalid operation, unlike a null set, which is an
      // argument error.
      if (!e) throw InvalidOperationException("");
      things.push_back(&engine(e));
    }
    // Judges the elements together with the system type, before anything is created.
    if (!eng::QynElectricalSystem::canCreate(things, elecSysType)) throw InvalidOperationException("");
    return create<ElectricalSystem>(
        document, "", [&](eng::ADocument& d) { return eng::QynElectricalSystem::create(d, things, elecSysType); });
  });
}

// Starts a circuit from a single connector. The element that owns it is looked up, because both
// the check and the creation need the pair.
Ref<ElectricalSystem> Document::NewElectricalSystem(const Ref<DB::Connector>& connector,
                                                    ElectricalSystemType elecSysType) {
  return call([&] {
    requireGiven(connector);
    requireMember(elecSysType);
    eng::ADocument& document = engine(getDocument());
    requireIn(document, connector, "connector");
    const eng::Element& owner = engine(connector->owner());
    if (!eng::QynElectricalSystem::canJoin(owner, engine(connector), elecSysType)) throw InvalidOperationException("");
    // The document parameter stays unnamed because this form of create works from the owner and
    // its connector.
    return create<ElectricalSystem>(document, "", [&](eng::ADocument&) {
      return eng::QynElectricalSystem::create(owner, engine(connector), elecSysType);
    });
  });
}

// --- wires

static void requireElectrical(const Ref<DB::Connector>& connector) {
  // A null connector passes, as a wire end may be left free; a connector of another domain is
  // refused.
  if (connector && engine(connector).domain != eng::Domain::DomainElectrical) throw ArgumentException("", "");
}
// An arc is known by its ends and its middle.
static std::vector<eng::geo::Vec> pointsOf(const eng::geo::Curve& curve) {
  // Reduces a curve to the points a wire is made from: two for a line, three for an arc, a
  // tessellation for other kinds. An arc with parameters 1 to 3 gives its middle at (1 + 3) / 2 =
  // 2.
  if (curve.kind() == eng::geo::Curve::Kind::line) return {curve.from(), curve.to()};
  if (curve.kind() == eng::geo::Curve::Kind::arc)
    return {curve.from(), curve.at((curve.start() + curve.end()) / 2).point, curve.to()};
  return curve.tessellate(0.1);
}

Ref<Wire> Document::NewWire(const Ref<DB::Curve>& curve, const Ref<DB::View>& view,
                            const Ref<DB::Connector>& startConnector, const Ref<DB::Connector>& endConnector,
                            const Ref<DB::Electrical::WireType>& wireType, DB::Electrical::WiringType wiringType) {
  // The connectors are kept out of the ARG list and captured as references, because either may be
  // null and is then skipped.
  return call(
      getDocument().ptr(),
      [&](const eng::geo::Curve& line, const eng::DBView& plan, const eng::QynWireType& type) {
        eng::ADocument& document = engine(getDocument());
        // Index 0 is the start and 1 the end; the same index is passed to connect() below, so the
        // order matters.
        const Ref<DB::Connector>* const ends[]{&startConnector, &endConnector};
        for (const auto* end : ends) {
          if (*end) requireIn(document, *end, "connector");
          requireElectrical(*end);
        }
        // An unbound curve has no ends, so pointsOf could not name a first and last point for it.
        if (!isMember(wiringType) || !line.isBound()) throw ArgumentException("", "");
        DB::Electrical::requirePlan(plan);
        return create<Wire>(document, "", [&](eng::ADocument& d) {
          const DB::ElementId made = eng::QynWireCurve::create(plan, pointsOf(line), wiringType, type.id());
          const eng::Edit<eng::QynWireCurve> wire = d.edit(d.at<eng::QynWireCurve>(made));
          // The wire must exist before it can be connected, so this runs after creation, within
          // the same create() call.
          for (const int end : {0, 1}) {
            const Ref<DB::Connector>& to = *ends[end];
            if (!to) continue;
            const eng::Element& thing = engine(to->owner());
            // The owner must be a family instance. If it is not, the second half is skipped and
            // connect() is not tried.
            if (!eng::cast<eng::FamilyInstance>(&thing) ||
                wire->connect(end, {thing.id(), to->key()}) != eng::Err::None)
              throw ArgumentException("", "");
          }
          // True when exactly one end has a connector: a start without an end gives true, while
          // both or neither give false.
          wire->isHomeRun = bool(startConnector) != bool(endConnector);
          return made;
        });
      },
      ARG(curve), ARG(view), ARG(wireType));
}

}  // namespace Vantrel::Tarsil::Creation
