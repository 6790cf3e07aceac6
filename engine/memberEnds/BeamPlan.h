// Who stops at whom: beams, braces and columns as boxes along their lines. It knows no document.
#pragma once
#include <array>
#include <functional>
#include <unordered_map>
#include "engine/elements/Joint.h"
#include "engine/geometry/curve.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/options/Stay.h"

namespace Vantrel::Engine {

struct MemberPlace {
  enum Kind : std::uint8_t { Beam, Brace, Column };
  ElementId id;
  Kind kind = Beam;
  Stay stay{};
  geo::Curve line{};                  // a column's leads up
  std::array<geo::Frame, 2> frame{};  // at its start and its end: x leads along the line
  geo::Vec2 low{}, high{};            // its section, in y and z of these
  std::array<int, 2> extending{};     // see MemberEnd
  bool operator==(const MemberPlace&) const = default;

  geo::Vec end(int number) const { return frame[std::size_t(number)].origin; }
  geo::Vec out(int number) const {  // the way in which it would go on there
    return number ? frame[1].x : -frame[0].x;
  }
  geo::Outline reach() const;
};

// What neighbours leave of an end, and what it gets beyond its line.
struct BeamEndCut {
  double reach = 0;                  // so far beyond the end of the line, below 0 before it
  std::vector<geo::Frame> planes{};  // and nothing above these; none: it ends square
  bool isWhole() const { return reach == 0 && planes.empty(); }
};
BeamEndCut cutAlong(const MemberPlace& place, int end, std::vector<geo::Frame> planes);  // above which nothing is left

class BeamPlan {
public:
  using IsThere = std::function<bool(const Stay& other, const Stay& own)>;  // while somebody looks at the own one
  explicit BeamPlan(IsThere isThere) : isThere_(std::move(isThere)) {}
  void put(const MemberPlace& place);
  void remove(ElementId id);
  const MemberPlace* find(ElementId id) const;
  void eachNear(const geo::Outline& box, FunctionRef<void(const MemberPlace&)> f) const;
  std::size_t size() const { return slots_.size(); }

  // Whom it meets there: others that end in the same point, the one that leads first, and whoever goes on.
  struct Meeting {
    struct End {
      const MemberPlace* member;
      int number;
      bool isExtended;
    };
    std::vector<End> ends;                    // also its own
    std::vector<const MemberPlace*> passing;  // columns and beams at which it stops
    int extended() const {
      return int(std::count_if(ends.begin(), ends.end(), [](const End& e) { return e.isExtended; }));
    }
  };
  Meeting meetingAt(const MemberPlace& place, int end) const;
  BeamEndCut cutOf(const MemberPlace& place, int end) const;
  bool stopsAt(const MemberPlace& place, int end, const MemberPlace& other) const;  // which goes on there
  bool endsAt(const MemberPlace& place, int end, const MemberPlace& other) const {  // or in the same point
    return stopsAt(place, end, other) || meets(place, end, other, 0) || meets(place, end, other, 1);
  }

private:
  bool meets(const MemberPlace& a, int endOfA, const MemberPlace& b, int endOfB) const;

  const IsThere isThere_;
  std::vector<MemberPlace> places_;
  std::vector<geo::Outline> boxes_;  // their reach
  std::vector<int> free_;
  std::unordered_map<int, int> slots_;  // by ids
  geo::SpaceGrid grid_;
};

}  // namespace Vantrel::Engine
