// A drawing as a DXF file, at the size of the model: lines, hatches and texts, each category on a layer of its own.
#pragma once
#include <functional>
#include "engine/paper/Drawing.h"
#include "runtime/enumerations/Exchange.h"

namespace Vantrel::Engine {

struct DxfOptions {
  std::string version = "AC1015";  // as the file says it
  double unit = 1;                 // of the file, in feet
  int insertionUnits = 2;          // the file's word for that unit
  geo::Vec2 origin{};              // of the paper, in the file
  double angle = 0;                // by which it is turned there
  bool trueColors = false;         // not in AC1015, which has 255
  // Where lines that differ from their layer say so: themselves, nowhere, or by a layer of their own.
  Tarsil::DB::PropOverrideMode overrides = Tarsil::DB::PropOverrideMode::ByEntity;
  // What makes dashes as long as the view's scale asks: their line type, the whole file, or the paper that shows it.
  Tarsil::DB::LineScaling dashes = Tarsil::DB::LineScaling::ViewScale;
  std::function<std::string(Tarsil::DB::ElementId category)> layerOf = nullptr;  // none: all on layer 0
};
void writeDxf(const std::string& path, const Drawing& drawing, const DxfOptions& options);

}  // namespace Vantrel::Engine
