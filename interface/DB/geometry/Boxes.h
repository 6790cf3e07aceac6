// Boxes around things: along the axes, turned, and in the plane of a view.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Engine::geo {
struct BoundedSpace;
struct Outline;
}
namespace Vantrel::Tarsil::DB {

class Transform;

class Outline : public Owning<Vantrel::Engine::geo::Outline> {  // a box along the axes of the model
public:
  using Owning::Owning;
  Outline(const XYZ& minimumPoint, const XYZ& maximumPoint);
  explicit Outline(const Ref<Outline>& OtherOutline);
  XYZ get_MinimumPoint() const;
  void set_MinimumPoint(const XYZ& minimumPoint);
  XYZ get_MaximumPoint() const;
  void set_MaximumPoint(const XYZ& maximumPoint);
  bool get_IsEmpty() const;  // its minimum lies above its maximum

  void AddPoint(const XYZ& point);  // grows until the point lies in it
  void Scale(double scale);         // about its middle
  bool IsScaleValid(double scale) const;
  bool Intersects(const Ref<Outline>& outline, double tolerance) const;
  bool Contains(const XYZ& point, double tolerance) const;
  bool ContainsOtherOutline(const Ref<Outline>& otherOutline, double tolerance) const;
};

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

class BoundingBoxUV : public Object {  // in the parameters of a face, or on a sheet
  UV min_, max_;
public:
  BoundingBoxUV() = default;
  BoundingBoxUV(double min_u, double min_v, double max_u, double max_v) : min_(min_u, min_v), max_(max_u, max_v) {}
  UV get_Min() const { return min_; }
  void set_Min(const UV& min);  // a null one changes nothing
  UV get_Max() const { return max_; }
  void set_Max(const UV& max);
  UV get_Bounds(int idx) const;  // 0: Min, 1: Max
};

}  // namespace Vantrel::Tarsil::DB
