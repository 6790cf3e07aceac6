// Shapes for exporters of add-ins: as instances of the file, or as the solids and meshes that they are.
#pragma once
#include "engine/ifcexchange/exportElement.h"

namespace Vantrel::Engine {

struct IFCAPIGeometryInfo {  // gathers instances
  enum Kind { Curves, Surfaces, Faces } kind = Faces;
  geo::Frame plane{};  // onto which curves are projected
  geo::Vec projection{};
  bool planViewOnly = false;  // only what shows in plans
  double epsilon = 0;         // closer points are one
  IFCHandles curves{};
  std::set<IFCAnyHandle> surfaces{};
  std::vector<std::set<IFCAnyHandle>> faces{};  // of each solid and mesh

  void collect(ExporterIFC& exporter, const geo::Node& node, const geo::Trf& placed, bool forceVisible);
};

struct IFCSolidMeshGeometryInfo : ReferenceableClass {
  std::vector<geo::SolidPtr> solids{};
  std::vector<std::shared_ptr<const geo::Mesh>> meshes{};
  void add(const geo::Extract& shape, const geo::Trf& placed);  // what was asked for of it
  void split();                                                 // solids that do not hang together become several
  void clip(const IFCSpan& span);
};

}  // namespace Vantrel::Engine
