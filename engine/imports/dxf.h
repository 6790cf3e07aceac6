// Drawings that other programs have written as DXF, the open form that all of them know: what is drawn, by layers.
#pragma once
#include <iosfwd>
#include <string>
#include <vector>
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

struct DxfDrawing {
  struct Layer {
    std::string name;
    int number = 0;           // of its colour in the drawing's own list
    std::uint32_t color = 0;  // red in the lowest byte, then green and blue
    bool isVisible = true;
    double width = 0;  // of its lines on paper, in feet; 0: the file does not say it
    std::string lineType{};
    std::vector<double> dashes{};  // their lengths in no certain unit; below 0: of a space; 0: a dot. None: solid
  };
  struct Line {
    geo::Curve curve;  // in units of the drawing
    int layer = 0;
  };
  struct Text {  // one line
    std::string text;
    geo::Vec at, right, up;  // on its base line; up is as long as a capital is high, and right as well
    double align = 0;        // 0: it begins there; 0.5: that is its middle; 1: it ends there
    int layer = 0;
  };
  struct Area {  // filled; a border within another one is a hole
    std::vector<geo::Curve> border;
    int layer = 0;
  };
  std::vector<Layer> layers;  // the first is "0"
  std::vector<Line> lines;    // also those of hatches
  std::vector<Text> texts;
  std::vector<Area> areas;
  double unit = 0;  // in feet; 0: the file does not say it
};

// Solids are left out. Throws when the file holds no such drawing, or more than anybody could use.
DxfDrawing readDxf(const std::string& path);
DxfDrawing readDxf(std::istream& file, const std::string& name);

}  // namespace Vantrel::Engine
