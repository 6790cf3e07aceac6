// What was measured at the points of a FieldDomainPoints, in their order: numbers or vectors.
#pragma once
#include "interface/DB/results/ValueAtPointBase.h"

namespace Vantrel::Engine {
struct FieldValues;
struct ValueAtPoint;
struct VectorAtPoint;
}
namespace Vantrel::Tarsil::DB::Analysis {

class ValueAtPoint : public ValueAtPointBase {
public:
  using Engine = Vantrel::Engine::ValueAtPoint;
  explicit ValueAtPoint(const std::vector<double>& values);  // one for each measurement
  explicit ValueAtPoint(const Ref<ValueAtPoint>& otherObject);
};

class VectorAtPoint : public ValueAtPointBase {
public:
  using Engine = Vantrel::Engine::VectorAtPoint;
  explicit VectorAtPoint(const std::vector<XYZ>& vectors);
  explicit VectorAtPoint(const Ref<VectorAtPoint>& otherObject);
};

class FieldValues : public Owning<Vantrel::Engine::FieldValues> {  // keeps copies of what it is made from
public:
  using Owning::Owning;
  explicit FieldValues(const std::vector<Ref<ValueAtPoint>>& valueAtPoint);
  // Shown as arrows, the numbers point there.
  FieldValues(const std::vector<Ref<ValueAtPoint>>& valueAtPoint, const XYZ& unitDirection);
  explicit FieldValues(const std::vector<Ref<VectorAtPoint>>& vectorAtPoint);
  explicit FieldValues(const Ref<FieldValues>& otherObject);
};

}  // namespace Vantrel::Tarsil::DB::Analysis
