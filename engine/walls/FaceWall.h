// A wall that stands on a face of another element, as on a slanted side of a mass, and follows it.
#pragma once
#include "engine/geometry/name.h"
#include "engine/hosts/HostObj.h"
#include "runtime/enumerations/Walls.h"

namespace Vantrel::Engine {

class WallType;
using Tarsil::DB::WallLocationLine;

class FaceWall : public ElementClass<FaceWall, HostObj> {
public:
  FIELD(geo::Reference, face, {}, Link::LiesIn);
  FIELD(WallLocationLine, locationLine);  // what of the wall lies on the face

  static bool isPossibleOn(const ADocument& document, const geo::Reference& face);  // a plane one that is not level
  static ElementId create(ADocument& document, const WallType& type, WallLocationLine line, const geo::Reference& face);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Walls; }
  geo::RepPtr getGeometry() const override;  // none while the face is gone
  std::shared_ptr<const geo::Solid> getLayerSolid(int id, const Standpoint& = {}) const override;
  std::vector<geo::Reference> getFaces(Side side) const override;
  void regenerate(ADocument& document) const override;
  std::span<const Check> getChecks() const override;
  bool canBeCut() const override { return true; }
  double getVolume() const;
  double getArea() const;  // of its outer side
  static void properties(Properties<FaceWall>& p);
protected:
  bool liesOn(Side side, const geo::Solid& solid, int face) const override;
private:
  std::shared_ptr<const geo::Solid> makeSolid(int layer) const;  // 0: of all of them
};

}  // namespace Vantrel::Engine
