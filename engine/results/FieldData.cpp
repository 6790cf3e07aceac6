/*
 * Gathers points and the values measured at them, and joins both into Samples. The domain
 * constructors bring parameters, UV and XYZ into one list of vectors; FieldValues::add() strings
 * the values of single points together, and the Samples constructor refuses lists that do not
 * match. Numbers and flags lie flat, point by point and within a point by measurement, so that
 * place() finds both. An empty flag list stands for zeros throughout. save() and load() must keep
 * the same order of fields.
 */
#include "engine/results/FieldData.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

using geo::Vec;
using Tarsil::Exceptions::ArgumentOutOfRangeException, Tarsil::Exceptions::ArgumentsInconsistentException;

// --- where

template<class P, class F> static std::vector<Vec> pointsOf(const std::vector<P>& all, F pointOf) {
  // One vector for each input, in the same order, since values are matched to points by their
  // position.
  std::vector<Vec> points(all.size());
  std::ranges::transform(all, points.begin(), pointOf);
  return points;
}
FieldDomainPointsByParameter::FieldDomainPointsByParameter(const std::vector<double>& parameters)
    : FieldDomainPoints{On::Curve, pointsOf(parameters, [](double p) {
                          return Vec{p, 0, 0};
                        })} {}
FieldDomainPointsByXYZ::FieldDomainPointsByXYZ(const std::vector<XYZ>& at)
    : FieldDomainPoints{On::Model, pointsOf(at, [](const XYZ& p) { return geo::toVec(p); })} {}
FieldDomainPointsByUV::FieldDomainPointsByUV(const std::vector<UV>& at)
    : FieldDomainPoints{On::Face, pointsOf(at, [](const UV& p) {
                          return Vec{p.get_U(), p.get_V(), 0};
                        })} {}
FieldDomainPointsByUV::FieldDomainPointsByUV(const std::vector<UV>& at, const std::vector<double>& uCoordinates,
                                             const std::vector<double>& vCoordinates)
    : FieldDomainPointsByUV(at) {
  setGridCoordinates(uCoordinates, vCoordinates);
}
// Works on its own copy. Sorting must come first, because std::unique drops equal neighbours only:
// 3, 1, 3 becomes 1, 3.
static std::vector<double> inOrder(std::vector<double> lines) {
  std::ranges::sort(lines);
  lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
  return lines;
}
void FieldDomainPointsByUV::setGridCoordinates(const std::vector<double>& uCoordinates,
                                               const std::vector<double>& vCoordinates) {
  uLines = inOrder(uCoordinates);
  vLines = inOrder(vCoordinates);
}

// --- what

ValueAtPoint::ValueAtPoint(const std::vector<double>& values) { numbers = values; }
// Three numbers in a row make one measurement: two vectors give six numbers, and measurements()
// says 2.
VectorAtPoint::VectorAtPoint(const std::vector<XYZ>& vectors) {
  width = 3;
  for (const XYZ& v : vectors)
    for (const double part : {v.get_X(), v.get_Y(), v.get_Z()}) numbers.push_back(part);
}
void ValueAtPointBase::requireMeasurement(int measurement) const {
  if (measurement < 0 || measurement >= measurements())
    throw ArgumentOutOfRangeException("measurement", "There is no such measurement.");
}
// Writes one flag for each measurement there is now, so the values must be in place before. Zero
// gives a full list of zeros, which getFlags() reads just like an empty one.
void ValueAtPointBase::setFlags(int to) { flags.assign(std::size_t(measurements()), to); }
void ValueAtPointBase::setFlags(const std::vector<int>& byMeasurement) {
  if (int(byMeasurement.size()) != measurements())
    throw ArgumentsInconsistentException("There must be one flag for each measurement.");
  flags = byMeasurement;
}
void ValueAtPointBase::clearFlagsAt(int measurement) {
  requireMeasurement(measurement);
  // Without a list the flag is zero already.
  if (!flags.empty()) flags[std::size_t(measurement)] = 0;
}
int ValueAtPointBase::getFlags(int measurement) const {
  requireMeasurement(measurement);
  return flags.empty() ? 0 : flags[std::size_t(measurement)];
}

void FieldValues::add(const ValueAtPointBase& value) {
  // The first point decides how many measurements and what width the whole set has.
  if (points == 0) measurements = value.measurements(), width = value.width;
  // Refused before anything is appended, so what was gathered so far stays whole.
  if (value.measurements() != measurements)
    throw ArgumentsInconsistentException("Each point must have a value for each measurement.");
  if (!value.flags.empty()) {
    // Earlier points may have come without flags and get zeros here. With two measurements, a
    // third point that is the first to bring flags finds four zeros before its own two.
    flags.resize(points * std::size_t(measurements));
    flags.insert(flags.end(), value.flags.begin(), value.flags.end());
  } else if (!flags.empty()) flags.resize(flags.size() + std::size_t(measurements));
  numbers.insert(numbers.end(), value.numbers.begin(), value.numbers.end());
  ++points;
}

// --- both together

Samples::Samples(FieldDomainPoints where, const FieldValues& what, int measurements)
    : where_(std::move(where)),
      measurements_(measurements),
      width_(what.width),
      numbers_(what.numbers),
      flags_(what.flags),
      direction_(what.unitDirection) {
  // Compares with where_, as the parameter has been moved from by now.
  if (what.points != where_.points.size())
    throw ArgumentsInconsistentException("There must be one value for each point.");
  // An empty set has never learnt its number of measurements, so it fits whatever number is asked
  // for.
  if (what.points > 0 && what.measurements != measurements)
    throw ArgumentsInconsistentException("Each point must have a value for each measurement.");
}

// The new points must be as many as the old ones: size() counts points, while numbers_ stays as it
// is. A mismatch makes isPossible() fail.
Samples Samples::movedTo(FieldDomainPoints where) const {
  Samples moved = *this;
  moved.where_ = std::move(where);
  return moved;
}

double Samples::valueOf(std::size_t point, int measurement) const {
  // vectorOf() has a result whenever areVectors() holds, so it can be dereferenced. A vector (3,
  // 4, 0) counts as 5; plain numbers keep their sign.
  return areVectors() ? length(*vectorOf(point, measurement)) : numbers_[place(point, measurement)];
}
std::optional<Vec> Samples::vectorOf(std::size_t point, int measurement) const {
  const std::size_t at = place(point, measurement);
  // With two measurements, measurement 1 of point 2 has place 5 and so takes numbers 15 to 17.
  if (areVectors()) return Vec{numbers_[3 * at], numbers_[3 * at + 1], numbers_[3 * at + 2]};
  // A negative number points against the direction.
  return direction_ ? std::optional(*direction_ * numbers_[at]) : std::nullopt;
}
bool Samples::isFlagged(std::size_t point, int measurement) const {
  return !flags_.empty() && flags_[place(point, measurement)] != 0;
}

bool Samples::isPossible() const {
  // Squares then stay near 1e200, which a double can hold. NaN fails the comparison as well.
  const auto isGood = [](double x) { return std::abs(x) <= 1e100; };  // so that vectors have lengths, too
  const auto isPoint = [&](Vec p) { return isGood(p.x) && isGood(p.y) && isGood(p.z); };
  const std::size_t values = size() * std::size_t(measurements_);
  // At least one measurement is also what the clamp in place() needs, or its upper bound would lie
  // below its lower one.
  return measurements_ > 0 && (width_ == 1 || width_ == 3) && numbers_.size() == values * std::size_t(width_) &&
         (flags_.empty() || flags_.size() == values) && std::ranges::all_of(where_.points, isPoint) &&
         std::ranges::all_of(where_.uLines, isGood) && std::ranges::all_of(where_.vLines, isGood) &&
         std::ranges::all_of(numbers_, isGood) && (!direction_ || isPoint(*direction_)) &&
         where_.on <= FieldDomainPoints::On::Model;
}

// Writes the raw bytes of the elements, so T must be a type that can be copied byte by byte.
template<class T> static void put(Writer& w, const std::vector<T>& list) {
  w.put(std::string_view(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T)));
}
template<class T> static void take(Reader& r, std::vector<T>& list) {
  const std::string_view bytes = r.text();
  // The number of elements follows from the number of bytes; a remainder too short for an element
  // is dropped.
  list.resize(bytes.size() / sizeof(T));
  if (!list.empty()) std::memcpy(list.data(), bytes.data(), list.size() * sizeof(T));
}
void Samples::save(Writer& w) const {
  w.put(where_.on);
  put(w, where_.points);
  put(w, where_.uLines);
  put(w, where_.vLines);
  w.put(measurements_);
  w.put(width_);
  put(w, numbers_);
  put(w, flags_);
  w.put(bool(direction_));
  // Written even when there is no direction, so that load() can read the same fields in either
  // case.
  w.put(direction_.value_or(Vec()));
}
// Takes the fields as they come, without judging them; isPossible() tells whether they fit
// together.
Samples Samples::load(Reader& r) {
  Samples s;
  s.where_.on = r.get<FieldDomainPoints::On>();
  take(r, s.where_.points);
  take(r, s.where_.uLines);
  take(r, s.where_.vLines);
  s.measurements_ = r.get<int>();
  s.width_ = r.get<int>();
  take(r, s.numbers_);
  take(r, s.flags_);
  const bool directed = r.get<std::uint8_t>() != 0;
  const Vec direction = r.get<Vec>();
  if (directed) s.direction_ = direction;
  return s;
}

}  // namespace Vantrel::Engine
