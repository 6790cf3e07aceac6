/*
 * Reads and changes where an element stands by passing each request to the engine element behind
 * it. Element::get_Location picks the kind of location, which keeps only a reference to its
 * element, so each read or edit goes back to the engine. Moves and rotations report success as a
 * bool, while the curve and join setters check their input first and throw before any change to
 * the document begins.
 */
#include "interface/DB/placement/Location.h"
#include "engine/elements/Joint.h"
#include "engine/placement/curveDriver.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/walls/VWall.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveKinds.h"

namespace Vantrel::Tarsil::DB {

bool Location::Move(const XYZ& translation) {
  return call([&] {
    requireGiven(translation);
    const eng::Element& e = engine(m_pElement);
    return moved(e.document(),
                 [&] { eng::ElementTransformUtils::moveElements(e.document(), std::vector{e.id()}, translation); });
  });
}

bool Location::Rotate(const Ref<Line>& axis, double angle) {
  return call([&] {
    requireGiven(axis);
    const eng::Element& e = engine(m_pElement);
    return moved(e.document(), [&] {
      eng::ElementTransformUtils::rotateElements(e.document(), std::vector{e.id()}, engine(axis), angle);
    });
  });
}

Ref<DB::Location> Element::get_Location() const {
  return call([&]() -> Ref<DB::Location> {
    // Null needs both tests to fail; passing either one is enough to get a location.
    if (!engine(this).canBeMoved() && !engine(this).canBeInDesignOption()) return nullptr;  // a joist has a place
    // LocationCurve::get_Curve dereferences the engine curve untested, so that class is chosen
    // only when there is one.
    if (engine(this).getCurve()) return New<LocationCurve>(Ref(this));
    return New<DB::Location>(Ref(this));
  });
}

// --- LocationCurve

Ref<DB::Curve> LocationCurve::get_Curve() const {
  return call([&] {
    const Ref<DB::Curve> curve = DB::Curve::of(*engine(getAPIElement()).getCurve());
    // Edits go through set_Curve, which asks the element whether it allows the curve and applies
    // it inside a document change.
    curve->set_IsReadOnlyInternal(true);
    return curve;
  });
}

void LocationCurve::set_Curve(const Ref<DB::Curve>& curve) {
  call(
      [&](const eng::geo::Curve& driving) {
        const eng::Element& e = engine(getAPIElement());
        if (!e.allowsCurve(driving)) throw Exceptions::ArgumentException("", "");
        change(e.document(), [&] { e.document().edit(e)->setCurve(driving); });
      },
      ARG(curve));
}

static bool isEnd(int end) { return end == 0 || end == 1; }

DB::JoinType LocationCurve::get_JoinType(int end) const {
  return call([&] {
    // A bad end never reaches getJoint; it yields no type and so the same exception as an end
    // without one, unlike the setter, which throws ArgumentException.
    const auto type = isEnd(end) ? engine(getAPIElement()).getJoint(end).type : std::nullopt;
    if (!type) throw Exceptions::InvalidOperationException("Unable to get join type for the current element.");
    return *type;
  });
}
void LocationCurve::set_JoinType(int end, DB::JoinType joinType) {
  call([&] {
    if (!isEnd(end)) throw Exceptions::ArgumentException("", "");
    const eng::Element& e = engine(getAPIElement());
    if (!eng::cast<eng::VWall>(&e))
      throw Exceptions::InvalidOperationException("Unable to set join type on the current element.");
    change(e.document(), [&] { e.setJoinType(end, joinType); });
  });
}
void LocationCurve::set_ElementsAtJoin(int end, const Ref<ElementArray>& elements) {
  const auto* self = getAPIElement().ptr();
  call(
      self,
      [&](const Ref<ElementArray>& given) {
        if (!isEnd(end)) throw Exceptions::ArgumentException("", "");
        const eng::Element& e = engine(self);
        const std::vector<ElementId> present = eng::getElementsAtJoin(e, end);
        std::vector<ElementId> order;
        // Nulls and elements not at this join are dropped here, which leaves the count short for
        // the test below.
        for (const Ref<Element>& one : given)
          if (one && std::find(present.begin(), present.end(), one->get_Id()) != present.end())
            order.push_back(one->get_Id());
        // With three elements at the join, giving two of them fails the second comparison, and
        // giving two plus a stranger fails the first (2 against 3). A join of fewer than two has
        // no order to set.
        const bool whole = int(order.size()) == given->get_Size() && order.size() == present.size();
        if (!whole || order.size() < 2) throw Exceptions::InvalidOperationException("");
        change(e.document(), [&] { return eng::setJoinOrder(e, end, order) ? eng::Err::None : eng::Err::Failed; });
      },
      ARG(elements));
}
Ref<ElementArray> LocationCurve::get_ElementsAtJoin(int end) const {
  return call([&] {
    if (!isEnd(end)) throw Exceptions::ArgumentException("", "");
    const eng::Element& e = engine(getAPIElement());
    return list<ElementArray, Element>(e.document(), eng::getElementsAtJoin(e, end), false);
  });
}

// --- LocationPoint

void LocationPoint::set_Point(const XYZ& point) {
  call([&] {
    requireGiven(point);
    // The move is relative: from (2,0,0) to (5,1,0) it is (3,1,0). A refused move, which Move
    // reports as false, becomes an exception here.
    if (!Move(point - get_Point())) throw Exceptions::InvalidOperationException("");
  });
}
double LocationPoint::get_Rotation() const { throw Exceptions::InvalidOperationException(""); }

}  // namespace Vantrel::Tarsil::DB
