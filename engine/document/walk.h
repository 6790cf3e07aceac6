// Walks over many elements at once, which wait for memory most of the time if nobody plans ahead.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Asks the memory for an element that is needed soon. Null: nothing happens.
inline void fetch(const Element* e) {
  constexpr int kLine = 64, kLines = 4;  // the fields of most
  for (int i = 0; e && i < kLines; ++i) __builtin_prefetch(reinterpret_cast<const char*>(e) + i * kLine);
  asm volatile("");  // else the compiler takes this for a function without effect, and leaves out the call
}

struct Nothing {
  void operator()(const auto&) const {}
};
// Runs f on each item of a list, and prepare on the one that comes some steps later: that fetches its elements. Then
// soon can look into these for what else is needed.
template<class List, class Prepare, class F, class Soon = Nothing>
void walk(List&& list, Prepare prepare, F f, Soon soon = {}) {
  constexpr std::size_t kAhead = 16, kSoon = 8;
  for (std::size_t i = 0, count = list.size(); i < count; ++i) {
    if (i + kAhead < count) prepare(list[i + kAhead]);
    if (i + kSoon < count) soon(list[i + kSoon]);
    f(list[i]);
  }
}

// Asks the memory for the curve that an element follows, if any.
inline void fetchCurve(const Element* e) {
  const std::vector<Field>& places = e->getRuntimeClass().places;
  if (places.empty() || !places[0].type->isCurve) return;
  const char* curve = *static_cast<const char* const*>(places[0].of(*e));
  for (int i = 0; curve && i < 3; ++i) __builtin_prefetch(curve + i * 64);
  asm volatile("");
}

// Empties a list that is soon filled again. Most are short: their room is not worth asking for each time.
template<class T> void clearKeepingRoom(std::vector<T>& list) {
  constexpr std::size_t kShort = 1000;
  if (list.capacity() > kShort) list = std::vector<T>();
  else list.clear();
}

}  // namespace Vantrel::Engine
