// Where instances of a family can be joined to others. It lies in the middle of a face of the family, and goes where
// that goes.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/elements/Limit.h"
#include "engine/geometry/name.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class ConnectorElem : public ElementClass<ConnectorElem, Element> {
public:
  FIELD(geo::Reference, face, {}, Link::PartOf);  // when that is gone, the connector stays where it is
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, xVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, yVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(std::string, description, {}, BuiltInParameter::QYN_CONNECTOR_DESCRIPTION);
  FIELD(double, angle, {}, BuiltInParameter::CONNECTOR_ANGLE);  // at which a fitting leads on
  FIELD(bool, wasChosen);                                       // as the primary one, by the user
  FIELD(ElementId, linkedId, {}, Link::Joins);                  // to which what flows in here leads

  virtual Domain getDomain() const { return Domain::DomainCableTrayConduit; }
  geo::Frame getPlace() const { return {geo::toVec(origin), geo::toVec(xVec), geo::toVec(yVec)}; }
  Connector getConnector() const;  // as instances have it

  // One of each domain. As long as nobody chooses, it is the first.
  bool isPrimary() const;
  void assignAsPrimary() const;

  // What flows in at one connector comes out at the other. Each has one other at most.
  const ConnectorElem* getLinked() const;  // null: none
  void link(const ConnectorElem& other) const;
  void removeLink() const;

  ElementId getCategoryId() const override { return BuiltInCategory::OST_ConnectorElem; }
  geo::RepPtr getGeometry() const override;  // its outline, and an arrow out of the face
  void annotate(Notes& notes) const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<ConnectorElem>& p);
protected:
  virtual std::vector<geo::Curve> getOutline() const;  // in its own axes
};

using Tarsil::DB::ConnectorGenderType, Tarsil::DB::ConnectorJointType, Tarsil::DB::ConnectorProfileType,
    Tarsil::DB::FlowDirectionType;

class DuctConnectorElem : public ElementClass<DuctConnectorElem, ConnectorElem> {
  using Type = Tarsil::DB::Mechanical::DuctSystemType;
  using Configuration = Tarsil::DB::Mechanical::DuctFlowConfigurationType;
  using LossMethod = Tarsil::DB::Mechanical::DuctLossMethodType;
public:
  FIELD(Type, systemType, {}, BuiltInParameter::QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM);
  FIELD(ConnectorProfileType, shape, ConnectorProfileType::RectProfile, BuiltInParameter::CONNECTOR_PROFILE_TYPE);
  FIELD(double, width, 1, {BuiltInParameter::CONNECTOR_WIDTH, Limit::Size});
  FIELD(double, height, 1, {BuiltInParameter::CONNECTOR_HEIGHT, Limit::Size});
  FIELD(double, radius, 0.5, {BuiltInParameter::CONNECTOR_RADIUS, Limit::Size});
  FIELD(FlowDirectionType, flowDirection, {}, BuiltInParameter::QYN_DUCT_FLOW_DIRECTION_PARAM);
  FIELD(Configuration, flowConfiguration, {}, BuiltInParameter::QYN_DUCT_FLOW_CONFIGURATION_PARAM);
  FIELD(double, flow, {}, BuiltInParameter::QYN_DUCT_FLOW_PARAM);
  FIELD(double, flowFactor, {}, BuiltInParameter::QYN_FLOW_FACTOR_PARAM);  // its share of what the system carries
  FIELD(LossMethod, lossMethod, {}, BuiltInParameter::QYN_DUCT_FITTING_LOSS_METHOD_PARAM);
  FIELD(double, lossCoefficient, {}, BuiltInParameter::QYN_LOSS_COEFFICIENT);
  FIELD(double, pressureDrop, {}, BuiltInParameter::QYN_PRESSURE_DROP);
  Domain getDomain() const override { return Domain::DomainHvac; }
protected:
  std::vector<geo::Curve> getOutline() const override;
};

class PipeConnectorElem : public ElementClass<PipeConnectorElem, ConnectorElem> {
  using Type = Tarsil::DB::Plumbing::PipeSystemType;
  using Configuration = Tarsil::DB::Plumbing::PipeFlowConfigurationType;
  using LossMethod = Tarsil::DB::Plumbing::PipeLossMethodType;
public:
  FIELD(Type, systemType, {}, BuiltInParameter::QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM);
  FIELD(double, radius, 1.0 / 24, {BuiltInParameter::CONNECTOR_RADIUS, Limit::Size});
  FIELD(FlowDirectionType, flowDirection, {}, BuiltInParameter::QYN_PIPE_FLOW_DIRECTION_PARAM);
  FIELD(Configuration, flowConfiguration, {}, BuiltInParameter::QYN_PIPE_FLOW_CONFIGURATION_PARAM);
  FIELD(double, flow, {}, BuiltInParameter::QYN_PIPE_FLOW_PARAM);
  FIELD(double, flowFactor, {}, BuiltInParameter::QYN_FLOW_FACTOR_PARAM);
  FIELD(double, fixtureUnits, {}, BuiltInParameter::QYN_PIPE_FIXTURE_UNITS_PARAM);
  FIELD(LossMethod, lossMethod, {}, BuiltInParameter::QYN_PIPE_FITTING_LOSS_METHOD_PARAM);
  FIELD(double, kCoefficient, {}, BuiltInParameter::QYN_PIPE_FITTING_LOSS_KFACTOR_PARAM);
  FIELD(double, pressureDrop, {}, BuiltInParameter::QYN_PIPE_PRESSUREDROP_PARAM);
  FIELD(ConnectorJointType, jointType, {}, BuiltInParameter::CONNECTOR_JOINT_TYPE);
  FIELD(ConnectorGenderType, genderType, {}, BuiltInParameter::CONNECTOR_GENDER_TYPE);
  FIELD(double, engagementLength, {}, BuiltInParameter::CONNECTOR_ENGAGEMENT_LENGTH);  // that it reaches into the other
  Domain getDomain() const override { return Domain::DomainPiping; }
protected:
  std::vector<geo::Curve> getOutline() const override;
};

class TrayConnectorElem : public ElementClass<TrayConnectorElem, ConnectorElem> {  // of cable trays and conduits
public:
  FIELD(ConnectorProfileType, shape, ConnectorProfileType::RectProfile, BuiltInParameter::CONNECTOR_PROFILE_TYPE);
  FIELD(double, width, 1, {BuiltInParameter::CONNECTOR_WIDTH, Limit::Size});
  FIELD(double, height, 1, {BuiltInParameter::CONNECTOR_HEIGHT, Limit::Size});
  FIELD(double, radius, 0.5, {BuiltInParameter::CONNECTOR_RADIUS, Limit::Size});
protected:
  std::vector<geo::Curve> getOutline() const override;
};

class ElectricalConnectorElem : public ElementClass<ElectricalConnectorElem, ConnectorElem> {
  using Type = Tarsil::DB::Electrical::ElectricalSystemType;
  using FactorState = Tarsil::DB::Electrical::PowerFactorStateType;
public:
  FIELD(Type, systemType, {}, BuiltInParameter::QYN_ELEC_CIRCUIT_TYPE);
  FIELD(double, voltage, {}, BuiltInParameter::QYN_ELEC_VOLTAGE);
  FIELD(int, numberOfPoles, 1, BuiltInParameter::QYN_ELEC_NUMBER_OF_POLES);
  FIELD(double, apparentLoad, {}, BuiltInParameter::QYN_ELEC_APPARENT_LOAD);
  FIELD(double, apparentLoadPhase1, {}, BuiltInParameter::QYN_ELEC_APPARENT_LOAD_PHASE1);  // where phases differ
  FIELD(double, apparentLoadPhase2, {}, BuiltInParameter::QYN_ELEC_APPARENT_LOAD_PHASE2);
  FIELD(double, apparentLoadPhase3, {}, BuiltInParameter::QYN_ELEC_APPARENT_LOAD_PHASE3);
  FIELD(double, powerFactor, 1, BuiltInParameter::QYN_ELEC_POWER_FACTOR);
  FIELD(FactorState, powerFactorState, FactorState::Lagging, BuiltInParameter::QYN_ELEC_POWER_FACTOR_STATE);
  Domain getDomain() const override { return Domain::DomainElectrical; }
};

}  // namespace Vantrel::Engine
