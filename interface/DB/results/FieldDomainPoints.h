// Where values lie: at parameters of a curve, at points of a face, or anywhere in the model.
#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine {
// Declared but not defined, so that whoever includes this header does not need the engine's own.
struct FieldDomainPoints;
struct FieldDomainPointsByParameter;
struct FieldDomainPointsByUV;
struct FieldDomainPointsByXYZ;
}
namespace Vantrel::Tarsil::DB::Analysis {

// The common type under which the three kinds are passed on. It adds no members; its inherited
// constructors let the kinds below hand over the engine object they have made.
class FieldDomainPoints : public Owning<Vantrel::Engine::FieldDomainPoints> {
public:
  using Owning::Owning;
};

// Engine is named anew in each kind, hiding that of the base, so that make<Engine> builds this
// kind and not the general one.
class FieldDomainPointsByParameter : public FieldDomainPoints {
public:
  using Engine = Vantrel::Engine::FieldDomainPointsByParameter;
  explicit FieldDomainPointsByParameter(const std::vector<double>& points);
};

class FieldDomainPointsByUV : public FieldDomainPoints {
public:
  using Engine = Vantrel::Engine::FieldDomainPointsByUV;
  // Leaves the grid coordinates unset; they can follow through SetGridCoordinates.
  explicit FieldDomainPointsByUV(const std::vector<UV>& points);
  FieldDomainPointsByUV(const std::vector<UV>& points, const std::vector<double>& uCoordinates,
                        const std::vector<double>& vCoordinates);
  // Both directions are given in one call, so neither can be changed here without stating the
  // other.
  void SetGridCoordinates(const std::vector<double>& uCoordinates, const std::vector<double>& vCoordinates);
};

class FieldDomainPointsByXYZ : public FieldDomainPoints {
public:
  using Engine = Vantrel::Engine::FieldDomainPointsByXYZ;
  explicit FieldDomainPointsByXYZ(const std::vector<XYZ>& points);
};

}  // namespace Vantrel::Tarsil::DB::Analysis
