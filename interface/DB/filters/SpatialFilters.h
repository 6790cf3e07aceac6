// Filters that ask where elements are: in, around or across a box, an element or a solid.
#pragma once
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Engine {
class BoundingBoxContainsPointFilter;
class BoundingBoxIntersectsFilter;
class BoundingBoxIsInsideFilter;
class ElementIntersectsElementFilter;
class ElementIntersectsFilter;
class ElementIntersectsSolidFilter;
}
namespace Vantrel::Tarsil::DB {

class Outline;
class Solid;

// Filters by the upright box around each element. What has no shape has no box, and passes only when inverted. The
// tolerance makes the outline, or the box around the element that shall contain a point, larger on all sides.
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

// Filters for elements whose solids share room with others. Touching is not enough.
class ElementIntersectsFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::ElementIntersectsFilter;
  using ElementSlowFilter::ElementSlowFilter;
  static bool IsCategorySupported(const Ref<Element>& element);  // elements of its category are built of solids
  static bool IsElementSupported(const Ref<Element>& element);   // it has a solid
};
class ElementIntersectsElementFilter : public ElementIntersectsFilter {  // an element intersects itself
public:
  using Engine = Vantrel::Engine::ElementIntersectsElementFilter;
  explicit ElementIntersectsElementFilter(const Ref<Element>& element, bool inverted = false);
  Ref<Element> GetElement() const;  // null: it is gone, and nothing intersects it
};
class ElementIntersectsSolidFilter : public ElementIntersectsFilter {
public:
  using Engine = Vantrel::Engine::ElementIntersectsSolidFilter;
  explicit ElementIntersectsSolidFilter(const Ref<Solid>& solid, bool inverted = false);
  Ref<Solid> GetSolid() const;
};

}  // namespace Vantrel::Tarsil::DB
