// What the public classes of geometry share. Not for add-ins.
#pragma once
#include "engine/geometry/vec.h"
#include "interface/core/Call.h"

namespace Vantrel::Engine::geo {
// get<&geo::Trf::x>(this) gives an XYZ, and set<&geo::Trf::x>(this, ARG(point)) takes one.
inline Tarsil::DB::XYZ published(Vec v) { return toXYZ(v); }
inline void assign(Vec& to, const Tarsil::DB::XYZ& from) { to = toVec(from); }
inline Tarsil::DB::UV published(Vec2 v) { return {v.u, v.v}; }
inline void assign(Vec2& to, const Tarsil::DB::UV& from) { to = {from.get_U(), from.get_V()}; }
}

namespace Vantrel::Tarsil {

namespace geo = eng::geo;

inline void requireFinite(double value, const char* refusal, const char* name) {
  if (!std::isfinite(value)) throw Exceptions::ArgumentException(refusal, name, FunctionId::ofMember());
}
inline void requireEnd(int index, const char* name) {
  if (index != 0 && index != 1)
    throw Exceptions::ArgumentOutOfRangeException(name, "Value must be either 0 or 1.", FunctionId::ofMember());
}
// For what is refused without a word.
inline void require(bool good) {
  if (!good) throw Exceptions::ArgumentException("", "", FunctionId::ofMember());
}

// What the engine makes of arguments. Those that make no shape are refused: without a word, or naming one of them.
template<class F> auto shapeOf(F make, const char* name = "") {
  try {
    return make();
  } catch (const geo::GeometryError& e) {
    throw Exceptions::ArgumentException(*name ? e.get_Message() : "", name, FunctionId::ofMember());
  }
}

// A collection that is only to be read.
template<class Array, class List> Ref<Array> arrayOf(const List& items) {
  const auto array = New<Array>();
  for (const auto& item : items) array->Append(item);
  array->set_IsReadOnlyInternal(true);
  return array;
}
inline std::vector<DB::XYZ> pointsOf(const std::vector<geo::Vec>& points) {
  std::vector<DB::XYZ> all;
  for (const geo::Vec p : points) all.push_back(geo::toXYZ(p));
  return all;
}
inline std::vector<geo::Vec> pointsOf(const std::vector<DB::XYZ>& points) {
  std::vector<geo::Vec> all;
  for (const DB::XYZ& p : points) all.push_back(geo::toVec(p));
  return all;
}

}  // namespace Vantrel::Tarsil
