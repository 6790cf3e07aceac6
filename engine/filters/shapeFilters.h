// The filters that look at shapes: at the box around an element, or at its solids.
#pragma once
#include "engine/filters/ElementFilter.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class ElementIsCurveDrivenFilter : public FilterClass<ElementIsCurveDrivenFilter, ElementQuickFilter> {
  using FilterClass::FilterClass;
  bool test(const Element& e) const override;
};

// Names the elements that may reach into a box.
class Nearby {
  Arr<ElementId> found_;
public:
  ElementTable::Lists listsOf(const ADocument& document, const geo::Outline& box);
};

// An element without a shape has no box and passes none of these, only their opposites.
class BoxFilter : public ElementQuickFilter {
public:
  double tolerance;  // how much further the box that is asked about reaches
  explicit BoxFilter(double tolerance, bool inverted) : ElementQuickFilter(inverted), tolerance(tolerance) {}
  Cost cost() const override { return Cost::Box; }
private:
  mutable Nearby nearby_;  // of the latest search
  bool test(const Element& e) const override;
  Lists lists(const ADocument& document) const override {
    return nearby_.listsOf(document, reach().grown(std::max(tolerance, 0.0)));
  }
  virtual geo::Outline reach() const = 0;  // no box outside fits
  virtual bool fits(const geo::Outline& box) const = 0;
};

template<class Self> class OutlineFilter : public FilterClass<Self, BoxFilter> {
public:
  geo::Outline outline;
  explicit OutlineFilter(const geo::Outline& o, double tolerance = 0, bool inverted = false)
      : FilterClass<Self, BoxFilter>(tolerance, inverted),
        outline(o) {}
private:
  geo::Outline reach() const override { return outline; }
};
class BoundingBoxIntersectsFilter : public OutlineFilter<BoundingBoxIntersectsFilter> {
  using OutlineFilter::OutlineFilter;
  bool fits(const geo::Outline& box) const override { return outline.grown(tolerance).intersects(box); }
};
class BoundingBoxIsInsideFilter : public OutlineFilter<BoundingBoxIsInsideFilter> {
  using OutlineFilter::OutlineFilter;
  bool fits(const geo::Outline& box) const override { return outline.grown(tolerance).contains(box); }
};
class BoundingBoxContainsPointFilter : public FilterClass<BoundingBoxContainsPointFilter, BoxFilter> {
public:
  geo::Vec point;
  explicit BoundingBoxContainsPointFilter(geo::Vec p, double tolerance = 0, bool inverted = false)
      : FilterClass(tolerance, inverted),
        point(p) {}
private:
  geo::Outline reach() const override { return {point, point}; }
  bool fits(const geo::Outline& box) const override { return box.grown(tolerance).contains(point); }
};

// Elements whose solids share room with others. Touching is not enough.
class ElementIntersectsFilter : public ElementSlowFilter {
public:
  using ElementSlowFilter::ElementSlowFilter;
  Cost cost() const override { return Cost::Solid; }
  static bool isCategorySupported(const Element& e);  // elements of such categories are built of solids
  static bool isElementSupported(const Element& e);   // it has a solid now
protected:
  static bool intersects(const Element& e, const std::vector<geo::SolidPtr>& solids);
private:
  mutable Nearby nearby_;  // of the latest search
  Lists lists(const ADocument& document) const override { return nearby_.listsOf(document, reach()); }
  virtual geo::Outline reach() const = 0;  // of the solids
};

class ElementIntersectsElementFilter : public FilterClass<ElementIntersectsElementFilter, ElementIntersectsFilter> {
  WeakPointer<ADocument> document_;
  ElementId id_;  // looked up at each test: it may have moved, or be gone
  bool test(const Element& e) const override;
  geo::Outline reach() const override;
public:
  explicit ElementIntersectsElementFilter(const Element& element, bool inverted = false);
  const Element* getElement() const;  // null: it is gone
};

class ElementIntersectsSolidFilter : public FilterClass<ElementIntersectsSolidFilter, ElementIntersectsFilter> {
  bool test(const Element& e) const override { return intersects(e, {solid.as<geo::SolidPtr>()}); }
  geo::Outline reach() const override { return solid.as<geo::SolidPtr>()->outline(); }
public:
  geo::Extract solid;
  explicit ElementIntersectsSolidFilter(const geo::Extract& s, bool inverted = false)
      : FilterClass(inverted),
        solid(s) {}
};

}  // namespace Vantrel::Engine
