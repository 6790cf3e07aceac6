// Lifts the points of a slab and folds it along creases. Everything is named by tags: see SlabShape.h.
#pragma once
#include <unordered_map>
#include "engine/geometry/PlanGrid.h"
#include "engine/slabs/fold.h"
#include "engine/slabs/Slab.h"

namespace Vantrel::Engine {

class SlabEditor {
public:
  // Values of the kinds are those that add-ins see, in two enumerations.
  enum Kind { None, Corner, Edge, Interior, Drawn, Boundary, Auto };
  struct Crease {
    int tag;
    Kind kind;
    std::array<int, 2> ends;  // tags of points
  };

  // Knows the slab as it is now; after a change, ask again. The slab keeps its editor: who draws thousands of points,
  // one by one, shall not wait for all the others each time.
  static const SlabEditor& of(const Slab& slab);
  static bool isApplicable(const Slab& slab);

  Kind getKind(int tag) const;
  const std::vector<geo::FoldPoint>& getPoints() const { return points_; }  // corners first
  const std::vector<Crease>& getCreases() const;                            // those along the outline first
  const Crease* findCrease(int tag) const;
  std::optional<geo::Vec> getPosition(int tag) const;  // on the slab's upper side

  Err setOffset(int tag, double offset) const;  // of a point, or of both ends of a crease
  int addPoint(geo::Vec2 at) const;  // on the slab as it is; below zero: it lies beside it, or another is there
  std::vector<int> addCrease(int from, int to) const;  // in pieces from point to point; none: it would leave the slab
  bool canLieOn(geo::Vec from, geo::Vec to) const;
  Err lieOn(geo::Vec from, geo::Vec to) const;  // its underside comes to lie on that line

  void noteCorners() const;  // when the slab is renewed

  geo::SolidPtr makeSolid(double low, double high) const;

private:
  explicit SlabEditor(const Slab& slab) : slab_(slab) {}
  // What follows from the slab, and goes along with it.
  struct End {  // of a side of the outline
    int tag;
    geo::Vec2 at;
    bool isFirst;  // of its ring
    bool operator==(const End&) const = default;
  };
  static std::vector<End> endsOf(const SketchPlan& drawn, bool isMirrored);
  void follow();
  void beginAnew(const SketchPlan& drawn);
  bool goesOn(const SlabShape& now) const;  // all points are still there, though perhaps higher
  void takePoint(int number);               // of the shape
  void takeCrease(int number);
  void add(const geo::FoldPoint& point, Kind kind, int stored);

  int indexOf(int tag) const;
  int findNear(geo::Vec2 at, double tolerance) const;  // one of the points; -1: there is none
  bool isOnEdge(geo::Vec2 at) const;
  bool isInside(geo::Vec2 at) const;
  std::vector<int> creasesNear(geo::Vec2 from, geo::Vec2 to) const;  // their numbers in the shape, ascending
  std::optional<std::array<int, 3>> cornersAround(geo::Vec2 at) const;
  double offsetAt(geo::Vec2 at) const;
  int nextNumber() const;
  bool leavesSlab(geo::Vec2 from, geo::Vec2 to) const;
  bool runsAlongSide(geo::Vec2 from, geo::Vec2 to) const;
  void splitCreases(SlabShape& shape, int tag, geo::Vec2 at) const;
  std::vector<std::array<int, 2>> getLines() const;
  const geo::FoldMesh& getMesh() const;
  std::vector<Crease> findCreases() const;

  const Slab& slab_;
  SlabShape shape_;                    // of the slab when it was last asked for
  std::optional<bool> followsCurves_;  // its outline; none: nobody has looked yet
  bool isMirrored_ = false;            // since it was folded
  std::vector<End> outline_;
  std::vector<geo::Region> plan_;
  std::vector<geo::Origin> sides_;
  std::vector<geo::FoldPoint> points_;
  std::vector<Kind> kinds_;
  std::vector<int> stored_;                // their numbers in the shape; -1: a corner that nobody has lifted
  std::unordered_map<int, int> numbers_;   // of points, by their tags
  std::map<double, int> offsets_;          // how many points have each
  geo::PlanGrid grid_;                     // of points
  std::vector<std::array<int, 2>> lines_;  // for each crease of the shape, its points; below zero: one is not there
  geo::PlanGrid lineGrid_;
  // Made when somebody asks:
  mutable std::unique_ptr<geo::GrowingTriangulation> plain_;  // of the points, without any lines
  mutable std::optional<std::vector<Crease>> creases_;
  mutable std::optional<geo::FoldMesh> mesh_;
};

}  // namespace Vantrel::Engine
