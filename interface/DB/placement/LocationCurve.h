#pragma once
#include "interface/DB/placement/Location.h"
#include "runtime/Elements.h"

namespace Vantrel::Tarsil::DB {

class Curve;
class ElementArray;

class LocationCurve : public Location {
public:
  using Location::Location;
  Ref<DB::Curve> get_Curve() const;  // read-only
  void set_Curve(const Ref<DB::Curve>& curve);

  // At end 0, where the curve starts, or 1.
  DB::JoinType get_JoinType(int end) const;  // of walls
  void set_JoinType(int end, DB::JoinType joinType);
  // Itself among them; empty when it meets none. Of two walls at a corner, the first goes through.
  Ref<ElementArray> get_ElementsAtJoin(int end) const;
  void set_ElementsAtJoin(int end, const Ref<ElementArray>& elements);
};

}  // namespace Vantrel::Tarsil::DB
