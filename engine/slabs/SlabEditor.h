// Lifts the points of a slab and folds it along creases. Everything is named by tags: see SlabShape.h.
#pragma once
#include "engine/geometry/Triangulation.h"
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

  explicit SlabEditor(const Slab& slab);  // as it is now; after a change, make another one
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

  geo::SolidPtr makeSolid(double low, double high) const;

private:
  int indexOf(int tag) const;
  int nextNumber() const;
  bool leavesSlab(geo::Vec2 from, geo::Vec2 to) const;
  void splitCreases(SlabShape& shape, int tag, geo::Vec2 at) const;
  geo::Triangulation getMesh() const;
  std::vector<Crease> findCreases() const;

  const Slab& slab_;
  const Sketch& sketch_;
  std::vector<geo::Region> plan_;
  std::vector<geo::Origin> sides_;
  std::vector<geo::FoldPoint> points_;
  std::vector<Kind> kinds_;
  std::vector<Crease> drawn_;
  mutable std::optional<std::vector<Crease>> creases_;  // found when somebody asks
  std::vector<std::array<int, 2>> lines_;               // drawn creases, as numbers of points
};

}  // namespace Vantrel::Engine
