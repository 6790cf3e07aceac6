// Filters by the upright box around each element. What has no shape has no box, and passes only when inverted. The
// tolerance makes the outline, or the box around the element that shall contain a point, larger on all sides.
#pragma once
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Engine {
class BoundingBoxContainsPointFilter;
class BoundingBoxIntersectsFilter;
class BoundingBoxIsInsideFilter;
}
namespace Vantrel::Tarsil::DB {

class Outline;

class BoundingBoxIntersectsFilter : public ElementQuickFilter {
public:
  using Engine = Vantrel::Engine::BoundingBoxIntersectsFilter;
  explicit BoundingBoxIntersectsFilter(const Ref<Outline>& outline, bool inverted = false);
  BoundingBoxIntersectsFilter(const Ref<Outline>& outline, double tolerance, bool inverted = false);
  Ref<Outline> GetBoundingBox() const;  // a copy
  double get_Tolerance() const;
  void set_Tolerance(double tolerance);
};
class BoundingBoxIsInsideFilter : public ElementQuickFilter {
public:
  using Engine = Vantrel::Engine::BoundingBoxIsInsideFilter;
  explicit BoundingBoxIsInsideFilter(const Ref<Outline>& outline, bool inverted = false);
  BoundingBoxIsInsideFilter(const Ref<Outline>& outline, double tolerance, bool inverted = false);
  Ref<Outline> GetBoundingBox() const;  // a copy
  double get_Tolerance() const;
  void set_Tolerance(double tolerance);
};
class BoundingBoxContainsPointFilter : public ElementQuickFilter {
public:
  using Engine = Vantrel::Engine::BoundingBoxContainsPointFilter;
  explicit BoundingBoxContainsPointFilter(const XYZ& point, bool inverted = false);
  BoundingBoxContainsPointFilter(const XYZ& point, double tolerance, bool inverted = false);
  XYZ get_Point() const;
  void set_Point(const XYZ& point);
  double get_Tolerance() const;
  void set_Tolerance(double tolerance);
};

}  // namespace Vantrel::Tarsil::DB
