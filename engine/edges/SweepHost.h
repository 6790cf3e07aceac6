// Gutters, fascias and slab edges: a profile along edges of floors and roofs, mitred where they meet.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"

namespace Vantrel::Engine {

class SweepHostAttr : public ElementClass<SweepHostAttr, HostObjAttr> {
public:
  FIELD(ElementId, profileId, {}, Link::Uses);
  FIELD(ElementId, materialId, {}, Link::Uses);
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
  virtual bool suits(const HostObj&) const { return false; }  // whether it runs along edges of such an element
};
class FasciaAttr : public ElementClass<FasciaAttr, SweepHostAttr> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Fascia; }
  bool suits(const HostObj& host) const override;
  static void properties(Properties<FasciaAttr>& p);
};
class GutterAttr : public ElementClass<GutterAttr, SweepHostAttr> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Gutter; }
  bool suits(const HostObj& host) const override;
  static void properties(Properties<GutterAttr>& p);
};
class EdgeSlabAttr : public ElementClass<EdgeSlabAttr, SweepHostAttr> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_EdgeSlab; }
  bool suits(const HostObj& host) const override;
  static void properties(Properties<EdgeSlabAttr>& p);
};

class SweepHost : public ElementClass<SweepHost, HostObj> {
public:
  struct Segment {
    geo::Reference edge{};
    int tag = 0;                            // names its faces
    double beyondStart = 0, beyondEnd = 0;  // how far it reaches beyond the edge, where no other segment joins it
    ElementId hostId() const { return edge.path.empty() ? ElementId() : edge.path[0]; }
    static constexpr auto members() {
      return std::tuple(&Segment::edge, &Segment::tag, &Segment::beyondStart, &Segment::beyondEnd);
    }
  };
  FIELD(Arr<Segment>, segments, {}, Link::Follows);
  FIELD(int, lastTag, {}, Concerns::Nobody);
  FIELD(double, horizontalOffset, {}, {BuiltInParameter::SWEEP_BASE_OFFSET, Limit::Offset});  // out of the host
  FIELD(double, verticalOffset, {}, {BuiltInParameter::SWEEP_BASE_VERT_OFFSET, Limit::Offset});
  FIELD(double, angle, {}, {BuiltInParameter::PROFILE_ANGLE, Limit::Offset});  // about the edge
  FIELD(bool, mirrored);                                                       // it lies on the host's side of the edge
  FIELD(bool, flipped);                                                        // it hangs from the edge

  static ElementId create(ADocument& document, const SweepHostAttr& type, const std::vector<geo::Reference>& edges);
  static bool isAllowed(const ADocument& document, const SweepHostAttr& type, const geo::Reference& edge);
  ElementId getCategoryId() const override;
  const SweepHostAttr* getType() const;
  int findSegment(const geo::Reference& edge) const;  // -1: it does not run along there
  void addSegment(const geo::Reference& edge);
  void removeSegment(const geo::Reference& edge);
  // What runs along an edge now, the host on its left; none while the edge is gone.
  std::optional<geo::Curve> getCurveAlong(const geo::Reference& edge) const;
  std::vector<geo::CurveLoop> getPaths() const;
  double getLength() const;
  geo::RepPtr getGeometry() const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  void regenerate(ADocument& document) const override;  // refuses what has no room for its profile
  std::span<const Check> getChecks() const override;
  static void properties(Properties<SweepHost>& p);
private:
  using Pieces = std::vector<geo::Curve>;  // of one segment, from its start to its end
  std::vector<Pieces> getPieces() const;
  void moveFreeEnds(geo::CurveLoop& path, const std::vector<Pieces>& pieces) const;
  geo::RepPtr makeShape() const;
};

}  // namespace Vantrel::Engine
