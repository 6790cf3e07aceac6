// What tells a shape from others, however its faces are written: where it lies, and how it leans.
#pragma once
#include <span>
#include "engine/ifcfile/IFCSource.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct IFCBulk {
  double volume = 0;
  geo::Vec moment{};
  geo::Vec twist{};    // between y and z, z and x, x and y: what leans one way is not what leans the other
  geo::Outline box{};  // around it
  // The same aslant: around y + z, z + x and x + y, and around y - z, z - x and x - y. A long beam whose ends are cut
  // the other way differs here alone.
  geo::Outline sums{}, differences{};

  void addTriangle(geo::Vec a, geo::Vec b, geo::Vec c);  // seen from outside
};
IFCBulk bulkOf(std::span<const IFCFace> faces, const geo::Trf& to);
IFCBulk bulkOf(const geo::Rep& rep, const geo::Trf& to = {});
IFCBulk inMirror(const IFCBulk& bulk, double geo::Vec::*way);  // x or y
bool isAlike(const IFCBulk& a, const IFCBulk& b);              // bends have other chords
bool isSameProfile(const IFCBulk& a, const IFCBulk& b);        // thin ones differ by little

}  // namespace Vantrel::Engine
