/*
 * Turns a value measured on a curve into the curve's own parameter, and back. A table holds a pair
 * of functions for each way of measuring, and these count from the start of the curve they are
 * given. What is measured from the end goes through the reversed curve, whose parameters are the
 * negated ones. Both isValidOn and parameterOn start from parameterOf: the one refuses what lies
 * beyond the curve, the other clamps it.
 */
#include "engine/points/PointLocationOnCurve.h"
#include <limits>

namespace Vantrel::Engine {

using geo::Curve;
// Not a number survives the arithmetic after it: isValidOn refuses it, and parameterOn falls back
// to the start.
static constexpr double kNowhere = std::numeric_limits<double>::quiet_NaN();

// The first point at that distance from where the curve starts, as the crow flies.
static double atChord(const Curve& c, double chord) {
  const auto excess = [&](double t) { return distance(c.from(), c.at(t).point) - chord; };
  // Put as a negation, so that a chord that is not a number is refused too.
  if (!(chord >= 0)) return kNowhere;
  double from = c.start();
  for (const double to : c.steps()) {
    if (excess(to) < 0) {
      from = to;
      continue;
    }
    // The distance is reached between these two. Each halving keeps high where it is reached, so a
    // chord of 0 brings high down to the start.
    double low = from, high = to;
    for (int i = 0; i < 60; ++i) {
      const double middle = (low + high) / 2;
      (excess(middle) < 0 ? low : high) = middle;
    }
    return high;
  }
  // Infinity is not finite for isValidOn, but parameterOn can still clamp it to an end.
  return excess(c.end()) > -geo::kNear ? c.end() : std::numeric_limits<double>::infinity();
}

namespace {
// What a value means, counted from where the curve starts, and back. Beyond the curve, any greater parameter will do.
struct Measure {
  double (*parameter)(const Curve& c, double value);
  double (*value)(const Curve& c, double parameter);
};
}  // namespace
static double along(const Curve& c, double length) {
  // Outside the curve the excess is added to the parameter as it is, just to land beyond the end:
  // with a length of 10, a value of 12 gives the end plus 2.
  const double whole = c.length();
  return length < 0 ? c.start() + length : length > whole ? c.end() + length - whole : c.parameterAt(length);
}
static constexpr Measure measures[]{
    /* NonNormalizedCurveParameter */ {[](const Curve& c, double v) { return c.start() + v; },
                                       [](const Curve& c, double t) { return t - c.start(); }},
    /* NormalizedCurveParameter */
    {[](const Curve& c, double v) { return c.start() + v * (c.end() - c.start()); },
     [](const Curve& c, double t) { return (t - c.start()) / (c.end() - c.start()); }},
    /* SegmentLength */ {along, [](const Curve& c, double t) { return c.length(c.start(), t); }},
    /* NormalizedSegmentLength */
    {[](const Curve& c, double v) { return along(c, v * c.length()); },
     [](const Curve& c, double t) { return c.length(c.start(), t) / c.length(); }},
    /* ChordLength */ {atChord, [](const Curve& c, double t) { return distance(c.from(), c.at(t).point); }},
    /* Angle */
    {[](const Curve& c, double v) { return c.kind() == Curve::Kind::arc ? c.start() + v : kNowhere; },
     [](const Curve& c, double t) { return t - c.start(); }},
};

static const Measure& measureOf(PointOnCurveMeasurementType type) {
  // The table follows the order of the enumerators, which count from 1. An unknown type is
  // measured as a normalized one, so the index stays within the table.
  return measures[std::size_t(isMember(type) ? type : PointOnCurveMeasurementType::NormalizedCurveParameter) - 1];
}
static bool isBack(const PointLocationOnCurve& at) { return at.from == PointOnCurveMeasureFrom::End; }
// From the beginning, a plain parameter is the curve's own.
static double ownStart(const PointLocationOnCurve& at, const Curve& curve) {
  return at.type == PointOnCurveMeasurementType::NonNormalizedCurveParameter && !isBack(at) ? curve.start() : 0;
}
// A line without ends has no parts that could be measured.
static bool isEndless(const Curve& c) { return !c.isBound() && !c.period(); }

static double parameterOf(const PointLocationOnCurve& at, const Curve& curve) {
  if (isEndless(curve))
    return at.type == PointOnCurveMeasurementType::NonNormalizedCurveParameter ? at.value : kNowhere;
  const Curve way = isBack(at) ? curve.reversed() : curve;
  const double t = measureOf(at.type).parameter(way, at.value - ownStart(at, curve));
  // On a curve from 2 to 5, a plain value of 1 from the end starts at -5 on the reversed curve,
  // gives -4, and so 4 here.
  return isBack(at) ? -t : t;
}

bool PointLocationOnCurve::isValidOn(const Curve& curve) const {
  // The slack grows with the parameter range, so that rounding does not refuse a place right at an
  // end.
  const double t = parameterOf(*this, curve), slack = geo::kEqual * (1 + std::abs(curve.end() - curve.start()));
  if (!isMember(type) || !isMember(from) || !std::isfinite(t)) return false;
  return isEndless(curve) || (t >= curve.start() - slack && t <= curve.end() + slack);
}

double PointLocationOnCurve::parameterOn(const Curve& curve) const {
  const double t = parameterOf(*this, curve);
  if (std::isnan(t)) return curve.start();
  return isEndless(curve) ? t : std::clamp(t, curve.start(), curve.end());
}

PointLocationOnCurve PointLocationOnCurve::at(const Curve& curve, double parameter) const {
  if (isEndless(curve)) return {type, parameter, from};
  const Curve way = isBack(*this) ? curve.reversed() : curve;
  return {type, measureOf(type).value(way, isBack(*this) ? -parameter : parameter) + ownStart(*this, curve), from};
}

}  // namespace Vantrel::Engine
