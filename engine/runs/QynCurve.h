// What networks consist of between their fittings: ducts, pipes, trays, conduits, and what lies around them.
#pragma once
#include "engine/hosts/HostObj.h"
#include "runtime/enumerations/Connectors.h"

namespace Vantrel::Engine {

using Tarsil::DB::ConnectorProfileType;

struct Profile {  // across a run
  ConnectorProfileType shape = ConnectorProfileType::RoundProfile;
  double width = 1, height = 1;  // of a round one, both are its diameter
  bool isRound() const { return shape == ConnectorProfileType::RoundProfile; }
  bool operator==(const Profile&) const = default;
};

class QynCurve : public ElementClass<QynCurve, HostObj> {
public:
  virtual std::optional<Profile> getProfile() const { return {}; }  // none: it has several, as around a fitting
  virtual std::optional<double> getOffset() const { return {}; }    // of its start, above its level; none: it bends
};

}  // namespace Vantrel::Engine
