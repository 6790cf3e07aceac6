// Layers that change over a wall's height: the regions of its section, a plain value.
#pragma once
#include <tuple>
#include <vector>
#include "engine/geometry/region.h"
#include "foundation/Arr.h"

namespace Vantrel::Engine {

// Stored as a grid of cells; those with one number are a region. All else follows from it. Points count from the outer
// side (u) and from the foot (v).
struct LayerRegions {
  struct Region {
    int id = 0, layer = 0;
    static constexpr auto members() { return std::tuple(&Region::id, &Region::layer); }
    bool operator==(const Region&) const = default;
  };
  Arr<double> across, up;  // lines of the grid
  Arr<int> cells;          // the region of each cell, row by row from the foot
  Arr<Region> regions;     // in the order in which they came
  int lastRegion = 0;      // numbers are not used again
  static constexpr auto members() {
    return std::tuple(&LayerRegions::across, &LayerRegions::up, &LayerRegions::cells, &LayerRegions::regions,
                      &LayerRegions::lastRegion);
  }
  bool operator==(const LayerRegions&) const = default;
  bool isPossible() const;  // a damaged file may bring any numbers

  bool isEmpty() const { return regions.empty(); }
  double width() const { return isEmpty() ? 0 : across.last(); }
  double height() const { return isEmpty() ? 0 : up.last(); }
  int columns() const { return across.size() - 1; }
  int rows() const { return up.size() - 1; }
  int at(int column, int row) const { return cells[row * columns() + column]; }
  int rowAt(double height) const;  // the lowest or uppermost one for heights beyond

  // A border between two regions, or of one: then the other is 0.
  struct Segment {
    bool upright;
    double at, from, to;
    int before, after;  // the region on the outer or lower side, and the other one
  };
  std::vector<Segment> getSegments() const;  // by numbers from 0, as add-ins know them
  int find(geo::Vec2 at) const;              // the region there; 0: beside the wall
  int layerOf(int region) const;             // -1: there is no such region
  bool has(int region) const { return layerOf(region) >= 0; }
  std::vector<int> getRow(int row) const;  // its regions from the outer side, each once
  struct Envelope {
    geo::Vec2 min, max;
  };
  Envelope getEnvelope(int region) const;
  bool isRectangular(int region) const;
  std::vector<geo::Region> getOutline(int region) const;  // labels: the lines of the grid, see the source

  void addRegion(double width, int layer);  // behind the others, as high as the wall
  // Cuts the region there along a line as far as it reaches; what lies inside or above is the new one. 0: nothing to
  // cut.
  int split(geo::Vec2 at, bool upright);
  int merge(const Segment& segment, int layer);  // the outer or lower region takes the other one in
  // What lies above and below grows or shrinks with it.
  bool setWidth(int region, double width);
  // The same regions in a wall of another height: lines above the cut-off keep their distance to the top.
  LayerRegions inWall(double height, double cutoff) const;
  double leastHeight(double cutoff) const;  // in which all of them have room

private:
  struct Cut {  // along a line of the grid, through these rows or columns
    bool upright;
    int line, first, last;
  };
  int& cell(int column, int row) { return cells[row * columns() + column]; }
  bool isIn(int region, int column, int row) const {  // false beside the grid, too
    return column >= 0 && row >= 0 && column < columns() && row < rows() && at(column, row) == region;
  }
  void take(int column, int row, int to, const Cut& cut);
  void addLine(bool upright, int after, double where);
  void removeLine(bool upright, int line);
  void dropIdleLines();
};

}  // namespace Vantrel::Engine
