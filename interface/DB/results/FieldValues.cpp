/*
 * Builds what callers hand over as results: the points where values lie, the values or vectors at
 * one point, and the collection of these for many points. Points and single values are made
 * straight from their lists. A collection is made by valuesOf, which packs the objects of all
 * points into one engine structure, with a direction if one is given. After that it no longer
 * needs the objects it was made from.
 */
#include "interface/DB/results/FieldValues.h"
#include "engine/results/FieldData.h"
#include "interface/core/Call.h"
#include "interface/DB/results/FieldDomainPoints.h"

namespace Vantrel::Tarsil::DB {

// --- where

namespace Analysis {
// The base class holds the object, but Engine is here the kind for parameters, so its own
// constructor receives the points. The other kinds work alike.
FieldDomainPointsByParameter::FieldDomainPointsByParameter(const std::vector<double>& points)
    : FieldDomainPoints(make<Engine>(ARG(points))) {}
FieldDomainPointsByXYZ::FieldDomainPointsByXYZ(const std::vector<XYZ>& points)
    : FieldDomainPoints(make<Engine>(ARG(points))) {}
FieldDomainPointsByUV::FieldDomainPointsByUV(const std::vector<UV>& points)
    : FieldDomainPoints(make<Engine>(ARG(points))) {}
FieldDomainPointsByUV::FieldDomainPointsByUV(const std::vector<UV>& points, const std::vector<double>& uCoordinates,
                                             const std::vector<double>& vCoordinates)
    : FieldDomainPoints(make<Engine>(ARG(points), ARG(uCoordinates), ARG(vCoordinates))) {}
void FieldDomainPointsByUV::SetGridCoordinates(const std::vector<double>& uCoordinates,
                                               const std::vector<double>& vCoordinates) {
  set<&Engine::setGridCoordinates>(this, ARG(uCoordinates), ARG(vCoordinates));
}
}  // namespace Analysis

// --- what

void ValueAtPointBase::SetFlags(int flags) {
  call([&] { engine(this).setFlags(flags); });
}
void ValueAtPointBase::SetFlags(const std::vector<int>& flags) {
  // A list and a single number reach different overloads of the engine, so the type of the
  // argument decides which one runs.
  call([&](const std::vector<int>& all) { engine(this).setFlags(all); }, ARG(flags));
}
void ValueAtPointBase::ClearAllFlags() { set<&Engine::clearAllFlags>(this); }
void ValueAtPointBase::ClearFlagsAt(int measurement) { set<&Engine::clearFlagsAt>(this, ARG(measurement)); }
int ValueAtPointBase::GetFlags(int measurement) const {
  return call([&] { return engine(this).getFlags(measurement); });
}

namespace Analysis {
ValueAtPoint::ValueAtPoint(const std::vector<double>& values) : ValueAtPointBase(make<Engine>(ARG(values))) {}
ValueAtPoint::ValueAtPoint(const Ref<ValueAtPoint>& otherObject) : ValueAtPointBase(make<Engine>(ARG(otherObject))) {}
VectorAtPoint::VectorAtPoint(const std::vector<XYZ>& vectors) : ValueAtPointBase(make<Engine>(ARG(vectors))) {}
VectorAtPoint::VectorAtPoint(const Ref<VectorAtPoint>& otherObject)
    : ValueAtPointBase(make<Engine>(ARG(otherObject))) {}

// One template for plain values and for vectors, whose engine objects both offer numbers and can
// be added. No direction means that the values carry none.
template<class P> static Owner<eng::FieldValues> valuesOf(const Arg<std::vector<Ref<P>>>& values,
                                                          std::optional<eng::geo::Vec> direction) {
  return call(
      [&](const std::vector<Ref<P>>& all) {
        // Held by an Owner from the start, so that it is freed if adding a value throws.
        Owner<eng::FieldValues> made(new eng::FieldValues);
        made->unitDirection = direction;
        // Takes the first point as the measure for the rest: 100 points with 3 numbers each
        // reserve 300. This merely saves reallocations, so points of other sizes do no harm to it.
        // The test for an empty list protects all[0].
        if (!all.empty()) made->numbers.reserve(all.size() * engine(all[0]).numbers.size());
        // Added in the order of the list, so the caller's order decides which numbers come first.
        for (const Ref<P>& value : all) made->add(engine(value));
        return made;
      },
      values);
}
FieldValues::FieldValues(const std::vector<Ref<ValueAtPoint>>& valueAtPoint)
    : Owning(valuesOf(ARG(valueAtPoint), {})) {}
FieldValues::FieldValues(const std::vector<Ref<VectorAtPoint>>& vectorAtPoint)
    : Owning(valuesOf(ARG(vectorAtPoint), {})) {}
FieldValues::FieldValues(const Ref<FieldValues>& otherObject) : Owning(make<Engine>(ARG(otherObject))) {}
FieldValues::FieldValues(const std::vector<Ref<ValueAtPoint>>& valueAtPoint, const XYZ& unitDirection)
    : Owning(call(
          [&](auto&, const XYZ& way) {
            const eng::geo::Vec direction = eng::geo::toVec(way);
            // Written as a negation so that a length that is not a number is refused too: every
            // comparison with it is false, which "<=" would let pass.
            if (!(length(direction) > eng::geo::kNear))
              throw Exceptions::ArgumentException("A direction has a length.", "unitDirection");
            // Scaled to length 1, so a caller may pass any length above the limit: (3, 0, 4) has
            // length 5 and becomes (0.6, 0, 0.8). This must follow the test, since a vector
            // without length has no direction to keep.
            return valuesOf(ARG(valueAtPoint), unit(direction));
          },
          ARG(valueAtPoint), ARG(unitDirection))) {}
}  // namespace Analysis

}  // namespace Vantrel::Tarsil::DB
