// The walls of a plan as they stand there, found by their ids and by place.
#pragma once
#include <unordered_map>
#include "engine/geometry/SpaceGrid.h"
#include "engine/options/Stay.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

// Ends that miss each other, or a wall's side, by up to 100 mm were meant to meet.
inline constexpr double kMiss = 0.3285;

// All that its neighbours know of a wall.
struct WallPlace {
  ElementId id{}, level{};
  Stay stay{};
  WallLine line{};
  double left = 0, width = 0;  // the offset of its left side
  double base = 0, top = 0;
  std::array<bool, 2> free{}, leads{};  // its ends: see WallShape
  bool mirrored = false;
  ElementId whole{};        // the stacked wall that it is a part of, or itself
  bool cuts = false;        // of a curtain wall: it cuts the wall in which it stands
  bool isOutlined = false;  // it has an outline of its own, and may be lower than its top
  bool operator==(const WallPlace&) const = default;
  double right() const { return left - width; }
  bool holds(Vec2 point, double beside = 0) const {  // between its ends, in it or so far from its sides
    const Vec2 p = line.unrolled(point);
    return p.u <= left + beside && p.u >= right() - beside && p.v > geo::kShortCurve &&
           p.v < line.length() - geo::kShortCurve;
  }
  geo::Box2 reach() const { return line.box().grown(std::max(left, -right()) + kMiss); }
  geo::Heights heights() const {  // walls that stand on each other share none
    const double gap = std::min(geo::kNear, top - base) / 4;
    return {base + gap, top - gap};
  }
  geo::Outline space() const { return over(reach(), heights()); }
};

class WallPlaces {
public:
  void put(const WallPlace& place);
  void remove(ElementId wall);
  void reserve(std::size_t walls);
  int numberOf(ElementId wall) const;  // below 0: it is not there
  const WallPlace& operator[](int wall) const { return places_[std::size_t(wall)]; }
  template<class F> void eachNear(const geo::Outline& box, F f) const { grid_.eachNear(box, f); }  // f(number)
  geo::Heights heightsOn(ElementId level) const;  // in which walls of that level stand or have stood

private:
  struct Listed : WallPlace {
    int next = -1;  // the number of another one in the same list
  };
  int& listOf(ElementId wall) { return lists_[std::size_t(wall.get_IntegerValue()) % lists_.size()]; }
  std::vector<Listed> places_;
  std::vector<int> free_;
  std::vector<int> lists_ = {-1};  // by ids; an odd number of lists, so that regular gaps between ids fill all of them
  geo::SpaceGrid grid_;
  std::unordered_map<int, geo::Heights> levels_;
};

}  // namespace Vantrel::Engine
