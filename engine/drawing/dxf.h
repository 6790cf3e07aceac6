// A drawing as a DXF file, at the size of the model: lines, hatches and texts, each category on a layer of its own.
#pragma once
#include <functional>
#include "engine/drawing/Drawing.h"

namespace Vantrel::Engine {

struct DxfOptions {
  std::string version = "AC1015";                                                // as the file says it
  double unit = 1;                                                               // of the file, in feet
  int insertionUnits = 2;                                                        // the file's word for that unit
  geo::Vec2 origin{};                                                            // of the paper, in the file
  bool trueColors = false;                                                       // not in AC1015, which has 255
  std::function<std::string(Tarsil::DB::ElementId category)> layerOf = nullptr;  // none: all on layer 0
};
void writeDxf(const std::string& path, const Drawing& drawing, const DxfOptions& options);

}  // namespace Vantrel::Engine
