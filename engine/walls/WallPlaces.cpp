/*
 * Keeps walls in numbered slots, found by id through chained hash lists and by space through a
 * grid. A wall keeps its number until it is removed; a later wall may then take it over. put and
 * remove change slots, lists and grid together, while the heights noted for a level stay after a
 * removal.
 */
#include "engine/walls/WallPlaces.h"

namespace Vantrel::Engine {

int WallPlaces::numberOf(ElementId wall) const {
  int number = const_cast<WallPlaces*>(this)->listOf(wall);
  while (number >= 0 && places_[std::size_t(number)].id != wall) number = places_[std::size_t(number)].next;
  return number;
}
void WallPlaces::reserve(std::size_t walls) {
  if (walls < lists_.size()) return;
  places_.reserve(walls | 1);
  std::vector<bool> isFree(places_.size());
  for (const int number : free_) isFree[std::size_t(number)] = true;
  lists_.assign(walls | 1, -1);
  // Free slots still hold the ids of removed walls; linking them would bring those back.
  for (std::size_t i = 0; i < places_.size(); ++i)
    if (!isFree[i]) places_[i].next = std::exchange(listOf(places_[i].id), int(i));
}
geo::Heights WallPlaces::heightsOn(ElementId level) const {
  const auto known = levels_.find(level.get_IntegerValue());
  return known == levels_.end() ? geo::Heights() : known->second;
}
void WallPlaces::put(const WallPlace& place) {
  levels_[place.level.get_IntegerValue()].add(place.heights());
  int number = numberOf(place.id);
  if (number >= 0) {
    WallPlace& known = places_[std::size_t(number)];
    grid_.move(number, known.space(), place.space());
    known = place;
    return;
  }
  if (free_.empty()) {
    number = int(places_.size());
    // Growing comes before the new slot exists, or reserve would link it under an empty id. The
    // lists go from 1 to 3, 7, 15.
    if (places_.size() == lists_.size()) reserve(2 * lists_.size());
    places_.emplace_back();
  } else number = free_.back(), free_.pop_back();
  Listed& made = places_[std::size_t(number)];
  static_cast<WallPlace&>(made) = place;
  if (place.whole == ElementId()) made.whole = place.id;
  made.next = std::exchange(listOf(place.id), number);
  grid_.insert(number, place.space());
}
void WallPlaces::remove(ElementId wall) {
  const int number = numberOf(wall);
  if (number < 0) return;
  grid_.erase(number, places_[std::size_t(number)].space());
  // Points at the link itself, so the head of a list is unlinked like any later entry.
  int* in = &listOf(wall);
  while (*in != number) in = &places_[std::size_t(*in)].next;
  *in = places_[std::size_t(number)].next;
  free_.push_back(number);
}

}  // namespace Vantrel::Engine
