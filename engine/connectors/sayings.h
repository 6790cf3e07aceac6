// What the family of a thing says of its connectors. Each domain has parameters of its own for the same: the table
// names them.
#pragma once
#include "engine/connectors/joints.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::ElectricalSystemType;

// Power is of one kind for circuits, however a thing spreads its load over the lines.
inline ElectricalSystemType kindOfCircuit(ElectricalSystemType type) {
  using enum ElectricalSystemType;
  return type == PowerBalanced || type == PowerUnBalanced ? PowerCircuit : type;
}

enum class Saying {
  System,  // what it carries
  FlowDirection,
  FlowConfiguration,  // how its flow is known
  Flow,
  FlowFactor,  // its share of what the system carries
  FixtureUnits,
  LossMethod,
  LossCoefficient,
  PressureDrop
};
constexpr BuiltInParameter parameterOf(Saying what, Domain domain) {  // INVALID: such connectors say nothing of it
  using enum BuiltInParameter;
  struct Row {
    BuiltInParameter air, water, power = INVALID;
  };
  constexpr Row rows[]{
      {QYN_DUCT_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM, QYN_PIPE_CONNECTOR_SYSTEM_CLASSIFICATION_PARAM,
       QYN_ELEC_CIRCUIT_TYPE},
      {QYN_DUCT_FLOW_DIRECTION_PARAM, QYN_PIPE_FLOW_DIRECTION_PARAM},
      {QYN_DUCT_FLOW_CONFIGURATION_PARAM, QYN_PIPE_FLOW_CONFIGURATION_PARAM},
      {QYN_DUCT_FLOW_PARAM, QYN_PIPE_FLOW_PARAM},
      {QYN_FLOW_FACTOR_PARAM, QYN_FLOW_FACTOR_PARAM},
      {INVALID, QYN_PIPE_FIXTURE_UNITS_PARAM},
      {QYN_DUCT_FITTING_LOSS_METHOD_PARAM, QYN_PIPE_FITTING_LOSS_METHOD_PARAM},
      {QYN_LOSS_COEFFICIENT, QYN_PIPE_FITTING_LOSS_KFACTOR_PARAM},
      {QYN_PRESSURE_DROP, QYN_PIPE_PRESSUREDROP_PARAM},
  };
  const Row& row = rows[int(what)];
  switch (domain) {
    case Domain::DomainHvac:
      return row.air;
    case Domain::DomainPiping:
      return row.water;
    case Domain::DomainElectrical:
      return row.power;
    default:
      return INVALID;
  }
}

// The value that a connector has; none: it has no such one.
template<class T> std::optional<T> findAt(const Element& owner, const Connector& connector, BuiltInParameter id) {
  const ParameterValue value = getValue(owner, connector, id);
  if (StorageType(value.index()) != storageOf<T>()) return {};
  if constexpr (storageOf<T>() == StorageType::Integer) return T(std::get<int>(value));
  else return std::get<T>(value);
}
template<class T> std::optional<T> findAt(const Element& owner, const Connector& connector, Saying what) {
  const BuiltInParameter id = parameterOf(what, connector.domain);
  return id == BuiltInParameter::INVALID ? std::nullopt : findAt<T>(owner, connector, id);
}
template<class T, class What> T valueAt(const Element& owner, const Connector& connector, What what) {  // or nothing
  return findAt<T>(owner, connector, what).value_or(T());
}

}  // namespace Vantrel::Engine
