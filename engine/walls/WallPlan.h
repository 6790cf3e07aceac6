// Who meets whom: the one place that decides it. It knows walls as they stand on the plan, and no document.
#pragma once
#include <functional>
#include "engine/walls/WallPlaces.h"

namespace Vantrel::Engine {

// The sine of an angle under which walls are taken to run in one direction.
inline constexpr double kAskew = 0.1;

struct WallEnd {
  int wall = -1;  // its number in the plan
  int end = 0;
  bool operator==(const WallEnd&) const = default;
};

class WallPlan {
public:
  using Coexist = std::function<bool(const Stay&, const Stay&)>;
  explicit WallPlan(Coexist coexist = {}) : WallPlan(std::make_shared<WallPlaces>(), std::move(coexist)) {}
  // The same walls, of which only those meet that these say: so it is asked for one time.
  WallPlan when(Coexist areThere) const { return {walls_, std::move(areThere)}; }

  void put(const WallPlace& place) { walls_->put(place); }
  void remove(ElementId wall) { walls_->remove(wall); }
  void reserve(std::size_t walls) { walls_->reserve(walls); }
  const WallPlace* find(ElementId wall) const {
    const int number = walls_->numberOf(wall);
    return number < 0 ? nullptr : &(*this)[number];
  }
  const WallPlace& operator[](int wall) const { return (*walls_)[wall]; }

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
    walls_->eachNear(box, [&](int wall) { f((*this)[wall]); });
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
  Meeting meetingAt(WallEnd end) const;
  std::vector<Foot> feetOf(int wall) const;
  std::vector<Foot> feetOf(int wall, const std::array<Meeting, 2>& meetings) const;
  bool isJoined(int wall, int to) const;  // at one of its ends
  bool isPlain(const Meeting& meeting) const;

  WallPlan(std::shared_ptr<WallPlaces> walls, Coexist coexist)
      : walls_(std::move(walls)),
        coexist_(std::move(coexist)) {}

  std::shared_ptr<WallPlaces> walls_;
  Coexist coexist_;
};

// Cuts all ends so that walls that meet share the joint without gap or overlap. Free ends are cut square.
void join(std::span<WallShape> walls);

}  // namespace Vantrel::Engine
