// What add-ins have measured or calculated, and where: points on a curve, on a face or in the model, and at each of
// them a number or a vector for each measurement.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "engine/geometry/vec.h"
#include "runtime/Values.h"

namespace Vantrel {
class Reader;
class Writer;
}
namespace Vantrel::Engine {

using Tarsil::DB::UV, Tarsil::DB::XYZ;

struct FieldDomainPoints {
  enum class On : std::uint8_t { Curve, Face, Model };
  On on = On::Model;
  std::vector<geo::Vec> points{};          // x: the parameter on a curve; x and y: u and v on a face
  std::vector<double> uLines{}, vLines{};  // of a grid on a face, ascending; none: nobody has said
  bool operator==(const FieldDomainPoints&) const = default;
};
struct FieldDomainPointsByParameter : FieldDomainPoints {
  explicit FieldDomainPointsByParameter(const std::vector<double>& parameters);
};
struct FieldDomainPointsByUV : FieldDomainPoints {
  explicit FieldDomainPointsByUV(const std::vector<UV>& at);
  FieldDomainPointsByUV(const std::vector<UV>& at, const std::vector<double>& uCoordinates,
                        const std::vector<double>& vCoordinates);
  void setGridCoordinates(const std::vector<double>& uCoordinates, const std::vector<double>& vCoordinates);
};
struct FieldDomainPointsByXYZ : FieldDomainPoints {
  explicit FieldDomainPointsByXYZ(const std::vector<XYZ>& at);
};

struct ValueAtPointBase {         // all that was measured at one point
  int width = 1;                  // numbers of one value: three make a vector
  std::vector<double> numbers{};  // of all measurements, one after the other
  std::vector<int> flags{};       // by measurement; none: nothing is marked
  int measurements() const { return int(numbers.size()) / width; }
  void setFlags(int to);
  void setFlags(const std::vector<int>& byMeasurement);
  void clearAllFlags() { flags.clear(); }
  void clearFlagsAt(int measurement);
  int getFlags(int measurement) const;
private:
  void requireMeasurement(int measurement) const;
};
struct ValueAtPoint : ValueAtPointBase {
  explicit ValueAtPoint(const std::vector<double>& values);
};
struct VectorAtPoint : ValueAtPointBase {
  explicit VectorAtPoint(const std::vector<XYZ>& vectors);
};

struct FieldValues {  // of many points, which all have as many measurements
  std::size_t points = 0;
  int measurements = 1, width = 1;
  std::vector<double> numbers{};            // point by point
  std::vector<int> flags{};                 // likewise; none: nothing is marked
  std::optional<geo::Vec> unitDirection{};  // in which numbers point that are shown as arrows
  void add(const ValueAtPointBase& value);
};

// Both together, as a result keeps them: constant, so that undo and copies share them.
class Samples {
public:
  Samples() = default;
  // Refuses what does not belong together. Measurements: so many must each point have.
  Samples(FieldDomainPoints where, const FieldValues& what, int measurements);

  const FieldDomainPoints& where() const { return where_; }
  std::size_t size() const { return where_.points.size(); }
  Samples movedTo(FieldDomainPoints where) const;  // the same values at as many other places
  int measurements() const { return measurements_; }
  bool areVectors() const { return width_ == 3; }
  double valueOf(std::size_t point, int measurement) const;  // the length of a vector
  // Where it points. None: nobody has said.
  std::optional<geo::Vec> vectorOf(std::size_t point, int measurement) const;
  bool isFlagged(std::size_t point, int measurement) const;

  bool isPossible() const;
  bool operator==(const Samples&) const = default;
  void save(Writer& w) const;
  static Samples load(Reader& r);
private:
  // A damaged file may ask for a measurement that is none: it gets the nearest.
  std::size_t place(std::size_t point, int measurement) const {
    return point * std::size_t(measurements_) + std::size_t(std::clamp(measurement, 0, measurements_ - 1));
  }
  FieldDomainPoints where_;
  int measurements_ = 1, width_ = 1;
  std::vector<double> numbers_;
  std::vector<int> flags_;  // none: nothing is marked
  std::optional<geo::Vec> direction_;
};

}  // namespace Vantrel::Engine
