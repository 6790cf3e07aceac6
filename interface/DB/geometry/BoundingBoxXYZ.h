#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct BoundedSpace;
}
namespace Vantrel::Tarsil::DB {

class Transform;

// A box in a place of its own: the extents of an element, a section box, a crop. Each of its six bounds can be switched
// off. In indexes, bound 0 is the minimum and 1 the maximum; dim 0, 1, 2 are x, y, z.
class BoundingBoxXYZ : public Owning<Vantrel::Engine::geo::BoundedSpace, APIObject> {
public:
  using Owning::Owning;
  BoundingBoxXYZ();
  static Ref<BoundingBoxXYZ> of(const Engine& space);  // always right-handed

  Ref<DB::Transform> get_Transform() const;  // from the box to the model
  void set_Transform(const Ref<DB::Transform>& transform);
  XYZ get_Min() const;
  void set_Min(const XYZ& min);
  XYZ get_Max() const;
  void set_Max(const XYZ& max);
  XYZ get_Bounds(int bound) const;
  void set_Bounds(int bound, const XYZ& value);

  bool get_Enabled() const;
  void set_Enabled(bool enabled);
  bool get_MinEnabled(int dim) const;
  void set_MinEnabled(int dim, bool enabled);
  bool get_MaxEnabled(int dim) const;
  void set_MaxEnabled(int dim, bool enabled);
  bool get_BoundEnabled(int bound, int dim) const;
  void set_BoundEnabled(int bound, int dim, bool enabled);
};

}  // namespace Vantrel::Tarsil::DB
