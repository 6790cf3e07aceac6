// A beam that a rule has laid: a joist of a beam system, a chord or a web of a truss. It goes where its holder puts it;
// all else about it is up to users.
#pragma once
#include "engine/families/FamilyInstance.h"
#include "runtime/enumerations/StructuralAnalysis.h"

namespace Vantrel::Engine {

// The number of its line, counted from where the lines are laid out, and of the piece on that. Of a truss: the line
// that its family draws, by its id there.
struct BeamPlace {
  int line = 0, piece = 0;
  static constexpr auto members() { return std::tuple(&BeamPlace::line, &BeamPlace::piece); }
  auto operator<=>(const BeamPlace&) const = default;
};

// How its analytical model lies and ends, as long as nobody says anything of that.
struct UsualModel {
  using Height = Tarsil::DB::Structure::AnalyticalProjectionType;
  using Release = Tarsil::DB::StructuralReleaseType;
  Height height = Height::AutoDetect;
  Release start = Release::kFixed, end = Release::kFixed;
  static constexpr auto members() { return std::tuple(&UsualModel::height, &UsualModel::start, &UsualModel::end); }
  bool operator==(const UsualModel&) const = default;
};

class HeldBeam : public ElementClass<HeldBeam, FamilyInstance> {
public:
  FIELD(ElementId, holderId, {}, Link::PartOf);  // invalid: it was dropped, and is a beam like any other
  FIELD(BeamPlace, place);
  FIELD(bool, isLocked);  // its type is the one that the holder's type says

  FIELD(UsualModel, usualModel);

  bool isHeld() const { return !(holderId == ElementId()); }
  // No hostId: then each change of a joist would lay out all of them.
  ElementId getHostId() const override { return isHeld() ? holderId : Parent::getHostId(); }
  bool canBeMoved() const override { return !isHeld(); }
  bool canBeInDesignOption() const override { return true; }
  Tarsil::DB::WorksetKind getWorksetKind() const override;
  bool allowsCurve(const geo::Curve& curve) const override { return !isHeld() && Parent::allowsCurve(curve); }
  bool isParameterModifiable(ElementId id) const override;
};

}  // namespace Vantrel::Engine
