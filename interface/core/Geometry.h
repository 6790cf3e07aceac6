// What the public classes of geometry share. Not for add-ins.
#pragma once
#include "engine/geometry/vec.h"
#include "interface/core/Call.h"

namespace Vantrel::Engine::geo {
inline Tarsil::DB::XYZ published(Vec v) { return toXYZ(v); }  // get<&geo::Trf::x>(this) gives an XYZ
}

namespace Vantrel::Tarsil {

namespace geo = eng::geo;

// The public object of a value, which it owns a copy of.
template<class P> Ref<P> copyOut(const typename P::Engine& value) {
  return New<P>(Owner(new typename P::Engine(value)));
}

inline void requireFinite(double value, const char* refusal, const char* name, const Exceptions::FunctionId& at = {}) {
  if (!std::isfinite(value)) throw Exceptions::ArgumentException(refusal, name, at);
}
inline void requireEnd(int index, const char* name, const Exceptions::FunctionId& at = {}) {
  if (index != 0 && index != 1) throw Exceptions::ArgumentOutOfRangeException(name, "Value must be either 0 or 1.", at);
}
// For what is refused without a word.
inline void require(bool good, const Exceptions::FunctionId& at = {}) {
  if (!good) throw Exceptions::ArgumentException("", "", at);
}

// What the engine makes of arguments. Those that make no shape are refused: without a word, or naming one of them.
template<class F> auto shapeOf(F make, const char* name = "", const Exceptions::FunctionId& at = {}) {
  try {
    return make();
  } catch (const geo::GeometryError& e) { throw Exceptions::ArgumentException(*name ? e.get_Message() : "", name, at); }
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
