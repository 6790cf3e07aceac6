// What lays beams by a rule: beam systems and trusses. Beams stay who they are while their places are still wanted, and
// what users have taken away stays away.
#pragma once
#include "engine/framing/HeldBeam.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

class BeamHolder : public ElementClass<BeamHolder, Element> {
public:
  std::vector<const HeldBeam*> getBeams() const;  // by ascending ids
  void drop() const;  // it goes, and leaves its beams as they are, wherever groups repeat it
  bool canBeMoved() const override { return true; }
  bool knowsPhases() const override { return true; }

protected:
  struct Stretch {
    BeamPlace place;
    geo::Curve line;
    ElementId typeId;  // of a new beam. Invalid: there is none
    StructuralInstanceUsage usage;
    bool isLocked = false;
    UsualModel usualModel{};
    double angle = 0;  // about its line
    double turn = 0;   // from there, as its holder's type has it: in a mirror, the other way
    double angleOf(const HeldBeam& beam) const { return angle + (beam.flippedY ? -turn : turn); }
  };
  void layBeams(std::vector<Stretch> stretches) const;  // each place once
  // Places count from elsewhere now: by so many lines further.
  void renumber(std::int64_t shift) const;
  static ElementId firstBeamType(const ADocument& document);  // where nobody has chosen one. Invalid: there is none
private:
  FIELD(PagedSet<BeamPlace>, filled, {}, Concerns::Nobody);  // places that have had a beam
};

// A line of whole millionths of a foot: beams that are equally long share their shape.
geo::Curve evenLine(geo::Vec from, geo::Vec to);

}  // namespace Vantrel::Engine
