// Who meets whom: the one place that decides it. It knows walls as they stand on the plan, and no document.
#pragma once
#include <functional>
#include <unordered_map>
#include "engine/checks/Stay.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

// Ends that miss each other, or a wall's side, by up to 100 mm were meant to meet.
inline constexpr double kMiss = 0.3285;
// The sine of an angle under which walls are taken to run in one direction.
inline constexpr double kAskew = 0.1;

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

struct WallEnd {
  int wall = -1;  // its number in the plan
  int end = 0;
  bool operator==(const WallEnd&) const = default;
};

class WallPlan {
public:
  using Coexist = std::function<bool(const Stay&, const Stay&)>;
  explicit WallPlan(Coexist coexist = {}) : coexist_(std::move(coexist)) {}

  void put(const WallPlace& place);
  void remove(ElementId wall);
  void reserve(std::size_t walls);
  const WallPlace* find(ElementId wall) const;
  const WallPlace& operator[](int wall) const { return places_[std::size_t(wall)]; }

  // What meets in one point, or misses it by so little that it was meant to. The same whichever of its ends asks.
  struct Meeting {
    std::vector<WallEnd> ends;  // also the one asked for, which comes first
    std::vector<int> passing;   // walls that go on there
    Vec2 at;                    // the point
    bool isCrowded = false;     // more end there than anybody could join: all of them end as they are
  };
  Meeting meetingAt(ElementId wall, int end) const;
  bool standTogether(const WallPlace& a, const WallPlace& b) const;  // at one time, at one height
  // Their ends may join: they are of one level, or stand beside each other all the same, as a partition upstairs and a
  // facade that goes through all storeys.
  bool meets(const WallPlace& a, const WallPlace& b) const;
  // Where a change to it may matter: as high as its level has walls, as a low one meets a high one through a third.
  geo::Outline concernedBy(const WallPlace& wall) const { return over(wall.reach(), heightsAround(wall)); }
  geo::Heights heightsAround(const WallPlace& wall) const;
  template<class F> void eachNear(const geo::Outline& box, F f) const {  // f(place)
    grid_.eachNear(box, [&](int wall) { f((*this)[wall]); });
  }

  // The shape as others leave it: how its ends are cut, and what older walls fill of it already.
  void fit(WallShape& shape) const;
  // Around all that it fills, or would if it were the eldest. None: something is round there.
  std::optional<geo::Outline> boxOf(ElementId wall) const;
  // What a wall covers at a height, seen from above; labels are WallFaces. Round sides are chords that lie off their
  // arc by no more than the sag. Empty: it does not reach there.
  geo::Ring coveredAt(ElementId wall, double height, double sag) const;
  std::vector<ElementId> overlapping(const WallPlace& place) const;  // those that run in it or half in it

private:
  struct Near {
    WallEnd end;
    double distance;
  };
  struct Surroundings {
    std::vector<Near> ends;
    std::vector<std::pair<double, int>> bodies;  // how far from their sides; 0: within
    bool isCrowded() const { return ends.size() + bodies.size() > 24; }
  };
  struct Foot {  // from one height to another
    double from, to;
    std::array<EndCut, 2> ends;
    std::array<ElementId, 2> named;  // see Course
  };
  Surroundings around(WallEnd end) const;
  std::optional<WallEnd> aimOf(WallEnd end, const Surroundings& around) const;
  bool isSettled(WallEnd end) const;
  bool mayJoin(WallEnd a, WallEnd b) const;
  Vec2 pointOf(WallEnd end) const { return (*this)[end.wall].line.end(end.end); }
  Vec2 awayFrom(WallEnd end) const;
  int numberOf(ElementId wall) const;
  Meeting meetingAt(WallEnd end) const;
  std::vector<Foot> feetOf(int wall) const;
  std::vector<Foot> feetOf(int wall, const std::array<Meeting, 2>& meetings) const;
  bool isJoined(int wall, int to) const;  // at one of its ends
  bool isPlain(const Meeting& meeting) const;

  struct Listed : WallPlace {
    int next = -1;  // the number of another one in the same list
  };
  int& listOf(ElementId wall) { return lists_[std::size_t(wall.get_IntegerValue()) % lists_.size()]; }
  std::vector<Listed> places_;
  std::vector<int> free_;
  std::vector<int> lists_ = {-1};  // by ids; an odd number of lists, so that regular gaps between ids fill all of them
  geo::SpaceGrid grid_;
  std::unordered_map<int, geo::Heights> levels_;  // in which walls of each level stand or have stood
  Coexist coexist_;
};

// Cuts all ends so that walls that meet share the joint without gap or overlap. Free ends are cut square.
void join(std::span<WallShape> walls);

}  // namespace Vantrel::Engine
