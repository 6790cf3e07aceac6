// Where elements are joined to others: a duct to a diffuser, a pipe to a basin, a wire to a lamp.
#pragma once
#include <optional>
#include <span>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"
#include "runtime/enumerations/Connectors.h"

namespace Vantrel::Engine {

using Tarsil::DB::ConnectorType, Tarsil::DB::Domain;

// A connector as the shape of its element has it, in the axes of that.
struct Connector {
  struct Value {
    ElementId parameterId;  // built in
    ParameterValue value;
    ElementId driverId;  // the parameter of the element that gives the value; invalid: none does
  };
  int number = 0;  // tells it from others of its element, and lasts
  Domain domain{};
  ConnectorType kind = ConnectorType::End;
  geo::Frame place;  // z leads out of the element
  std::vector<Value> values;

  const Value* find(BuiltInParameter id) const;                    // null: such connectors have none
  static const Connector* find(const Element& owner, int number);  // null: there is none (any more)
};

struct ConnectorId {
  ElementId ownerId;
  int number = 0;
  static constexpr auto members() { return std::tuple(&ConnectorId::ownerId, &ConnectorId::number); }
  friend bool operator==(const ConnectorId&, const ConnectorId&) = default;
};

// What an element itself says of one of its connectors.
struct OwnConnector {
  int number = 0;
  Arr<ConnectorId> joined{};  // these say so, too
  ParameterValues values{};   // that differ from those of its shape
  ElementId systemId{};       // into which somebody has put it; invalid: see engine/networks
  static constexpr auto members() {
    return std::tuple(&OwnConnector::number, &OwnConnector::joined, &OwnConnector::values, &OwnConnector::systemId);
  }
};

// Implemented by the classes of elements that have connectors.
class ConnectorOwner {
public:
  FIELD(Arr<OwnConnector>, ownConnectors, {}, {Link::Joins, Concerns::Nobody});
  virtual std::span<const Connector> getConnectors() const = 0;      // ascending
  virtual geo::Frame placeOf(const Connector& connector) const = 0;  // in the model
  // Whether the element can have a value of its own where a parameter drives it: not if its type says it.
  virtual bool canDrive(ElementId driverId) const = 0;

  struct Given {
    ParameterValue value;
    ElementId driverId;  // the parameter of the element that gives the value; invalid: none does
    double share = 1;    // of that: a radius is half of a diameter
  };
  // What a connector has of a parameter. None: such connectors lack it. Runs share one list of connectors for all, so
  // what differs is asked here.
  virtual std::optional<Given> give(const Connector& connector, BuiltInParameter id) const {
    const Connector::Value* given = connector.find(id);
    return given ? std::optional(Given{given->value, given->driverId}) : std::nullopt;
  }
  // Moves the end of a run. Others stand where their shapes have them.
  virtual Err moveConnector(const Connector&, const XYZ&) { return Err::Failed; }

  static const ConnectorOwner* find(const Element& e) { return dynamic_cast<const ConnectorOwner*>(&e); }  // or null
protected:
  ~ConnectorOwner() = default;
};

}  // namespace Vantrel::Engine
