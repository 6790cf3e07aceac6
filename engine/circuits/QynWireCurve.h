// A wire as a plan shows it: from one thing of a circuit to the next, or towards the panel. It lies on the level of its
// plan, whatever the height of what it leads to.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::WiringType;
class DBView;
class QynElectricalSystem;
class QynSystem;

class QynWireCurve : public ElementClass<QynWireCurve, HostObj>, public ConnectorOwner {
public:
  FIELD(WiringType, type);
  FIELD(Arr<XYZ>, vertices, {},
        Placed::Point);  // from end to end; their height is that of its level, whatever they say
  FIELD(ElementId, circuitId, {}, Link::DiesWith);
  // At its ends. They are joined, too, but joints renew nobody; invalid: it ends in the open.
  FIELD(ElementId, startThingId, {}, Link::Measures);
  FIELD(ElementId, endThingId, {}, Link::Measures);
  FIELD(bool, isHomeRun);  // it leads towards the panel, and says to which
  // So many conductors more than its circuit has
  FIELD(int, hotAdjustment, {}, BuiltInParameter::QYN_ELEC_WIRE_HOT_ADJUSTMENT);
  FIELD(int, neutralAdjustment, {}, BuiltInParameter::QYN_ELEC_WIRE_NEUTRAL_ADJUSTMENT);
  FIELD(int, groundAdjustment, {}, BuiltInParameter::QYN_ELEC_WIRE_GROUND_ADJUSTMENT);
  FIELD(bool, showsMarks, true, BuiltInParameter::QYN_ELEC_WIRE_TICKMARK_STATE);  // for its conductors

  static ElementId create(const DBView& plan, const std::vector<geo::Vec>& vertices, WiringType type, ElementId typeId);
  Err connect(int end, const ConnectorId& to);  // ends there from now on
  const QynElectricalSystem* getCircuit() const;
  std::string getCircuitText() const;  // "P1-3"; empty: it is on no panel
  std::vector<geo::Vec> getPoints() const;
  std::vector<geo::Curve> getCurves() const;
  int countConductors() const;  // with its adjustments

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Wire; }
  bool knowsPhases() const override { return false; }  // it is drawn in a plan
  std::shared_ptr<const geo::Rep> getGeometry() const override;
  void annotate(Notes& notes) const override;  // marks for its conductors; of a home run an arrow and what it says
  std::span<const Connector> getConnectors() const override;  // 0 and 1: its ends
  geo::Frame placeOf(const Connector& connector) const override;
  bool canDrive(ElementId) const override { return false; }
  void letGo() override;  // a copy of the wire alone ends in the open
  void regenerate(ADocument& document) const override;
  static void properties(Properties<QynWireCurve>& p);
private:
  void drawMarks(Notes& notes, const geo::Curve& along) const;
  void drawHomeRun(Notes& notes, const geo::Curve& last) const;
};

// To which system a connector leads whoever follows it. Null: to none. From a wire's end that is its circuit, which
// does not count wires among its members.
const QynSystem* findSystemBehind(const Element& owner, int number);

// The wires of a circuit on a plan: from thing to thing on that storey, and one from the first towards the panel.
std::vector<ElementId> drawWires(const QynElectricalSystem& circuit, const DBView& plan, WiringType type);
// These things have left the circuit: a wire that led there leads on to where the next one went; the last one goes.
void leadWiresPast(const QynElectricalSystem& circuit, const std::vector<ElementId>& things);

}  // namespace Vantrel::Engine
