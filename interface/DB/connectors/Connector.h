// Where elements are joined to others: a duct to a diffuser, a pipe to a basin, a wire to a lamp.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Connectors.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
class ConnectorOwner;
struct Connector;
}
namespace Vantrel::Tarsil::DB {

class ConnectorManager;
class ConnectorSet;
class Element;
class MEPSystem;
class Transform;

// What connectors in a family and those of its instances have in common.
class IConnector {
public:
  virtual Ref<Transform> get_CoordinateSystem() const = 0;  // z leads out of the element
  virtual XYZ get_Origin() const = 0;
  virtual DB::Domain get_Domain() const = 0;
  virtual ConnectorProfileType get_Shape() const = 0;
  virtual double get_Width() const = 0;  // of what is not round, as is the next
  virtual double get_Height() const = 0;
  virtual double get_Radius() const = 0;  // of what is round
protected:
  virtual ~IConnector() = default;
};

// Of an element in the model. It has the values that the family gives it. Sizes change where a parameter of the
// instance drives them.
class Connector : public PartOf<Connector, Element, int>, public IConnector {
public:
  using Engine = Vantrel::Engine::Connector;
  using PartOf::PartOf;
  Ref<Element> get_Owner() const;
  Ref<DB::ConnectorManager> get_ConnectorManager() const;
  DB::ConnectorType get_ConnectorType() const;
  DB::Domain get_Domain() const override;
  Ref<Transform> get_CoordinateSystem() const override;
  XYZ get_Origin() const override;
  void set_Origin(const XYZ& origin);  // refuses the connectors of families: they stand where their faces do
  bool get_IsMovable() const;

  ConnectorProfileType get_Shape() const override;
  double get_Width() const override;
  void set_Width(double width);
  double get_Height() const override;
  void set_Height(double height);
  double get_Radius() const override;
  void set_Radius(double radius);
  double get_Angle() const;  // of fittings: by how much the run turns
  void set_Angle(double angle);
  ConnectorJointType get_JointType() const;
  ConnectorGenderType get_GenderType() const;
  double get_EngagementLength() const;  // by which it reaches into the other one

  Ref<DB::MEPSystem> get_MEPSystem() const;  // to which it belongs; null: to none

  // What it carries
  FlowDirectionType get_Direction() const;
  Mechanical::DuctSystemType get_DuctSystemType() const;
  Plumbing::PipeSystemType get_PipeSystemType() const;
  Electrical::ElectricalSystemType get_ElectricalSystemType() const;

  // What flows there, as the network has it. 0: it is in no system. In the units of the model.
  double get_Flow() const;
  double get_Demand() const;       // of pipes: what the fixture units behind it need
  double get_Coefficient() const;  // of what is lost on the way there, as a part of the next
  double get_VelocityPressure() const;
  double get_PressureDrop() const;

  // What the family says that it needs, or the instance instead. Flows and pressures are in the units of the model.
  FlowDirectionType get_AssignedFlowDirection() const;
  Mechanical::DuctFlowConfigurationType get_AssignedDuctFlowConfiguration() const;
  Mechanical::DuctLossMethodType get_AssignedDuctLossMethod() const;
  Plumbing::PipeFlowConfigurationType get_AssignedPipeFlowConfiguration() const;
  Plumbing::PipeLossMethodType get_AssignedPipeLossMethod() const;
  double get_AssignedFlow() const;
  void set_AssignedFlow(double assignedFlow);
  double get_AssignedFlowFactor() const;
  void set_AssignedFlowFactor(double assignedFlowFactor);
  double get_AssignedPressureDrop() const;
  void set_AssignedPressureDrop(double assignedPressureDrop);
  double get_AssignedLossCoefficient() const;
  void set_AssignedLossCoefficient(double assignedLossCoefficient);
  double get_AssignedFixtureUnits() const;
  void set_AssignedFixtureUnits(double fixtureUnits);
  double get_AssignedKCoefficient() const;
  void set_AssignedKCoefficient(double kCoefficient);

  // Two are joined until somebody separates them or one of them goes. Ducts and pipes join one to one.
  bool get_IsConnected() const;
  Ref<ConnectorSet> get_AllRefs() const;  // those that it is joined to; read-only
  bool IsConnectedTo(const Ref<Connector>& connector) const;
  void ConnectTo(const Ref<Connector>& connector);
  void DisconnectFrom(const Ref<Connector>& connector);
};

class ConnectorManager : public PartOf<ConnectorManager, Element> {  // all connectors of an element
public:
  using Engine = Vantrel::Engine::ConnectorOwner;
  using PartOf::PartOf;
  Ref<Element> get_Owner() const;
  Ref<ConnectorSet> get_Connectors() const;        // read-only, as is the next
  Ref<ConnectorSet> get_UnusedConnectors() const;  // joined to nothing
};

}  // namespace Vantrel::Tarsil::DB
