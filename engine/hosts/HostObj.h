// What others are placed in: walls, floors, roofs.
#pragma once
#include "engine/elements/Element.h"
#include "engine/elements/Standpoint.h"

namespace Vantrel::Engine {

namespace geo {
class Solid;
struct Reference;
struct Vec;
enum class Role : std::uint8_t;
}

class Insert;

class HostObj : public ElementClass<HostObj, Element> {
public:
  FIELD(bool, boundsRooms, true, {BuiltInParameter::WALL_ATTR_ROOM_BOUNDING, Concerns::Nobody});
  bool knowsPhases() const override { return true; }

  enum class Side { Interior, Exterior, Top, Bottom };  // the first two as ShellLayerType
  // References to the faces that it has on a side; openings have none there.
  virtual std::vector<geo::Reference> getFaces(Side side) const;
  // Doors, windows and the like, and openings when asked for.
  std::vector<ElementId> findInserts(bool openings) const;
  virtual geo::RepPtr getShapeAt(const Standpoint&) const { return getGeometry(); }  // as it stood then
  virtual double getFoot() const;                                                    // from where inserts count upwards
  virtual double getMiddle() const { return 0; }  // of its thickness, where they stand: to the left of its curve
  // The layers of its type that have a thickness, by their lasting ids, and what it had of one then. Null: it has none.
  std::vector<int> getLayerIds() const;
  virtual std::shared_ptr<const geo::Solid> getLayerSolid(int /*id*/, const Standpoint& = {}) const { return nullptr; }
  std::vector<MaterialQuantity> getMaterialQuantities() const override;  // of its layers, each seen from outside
  double getOuterArea(const geo::Solid& solid) const;                    // of such a layer, or of a part of it
  // The host of its kind that stands at a point while that is there which wants to stand in it; null: there is none.
  virtual const HostObj* hostAt(const geo::Vec& at, const Insert& insert) const;
  // What stands in it goes along when the host is moved, and stays where it is when the host's curve is drawn anew.
  void transform(const geo::Trf& by) override;
  void setCurve(const geo::Curve& curve) override;
  std::span<const Check> getChecks() const override;
protected:
  void takeInsertsAlong(const geo::Trf& by);
  virtual geo::Role getOuterRole() const;  // of the faces from which its layers are seen
  virtual bool liesOn(Side side, const geo::Solid& solid, int face) const;  // top and bottom: it looks up or down
};

}  // namespace Vantrel::Engine
