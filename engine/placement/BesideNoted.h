// A note stays beside what it speaks of, wherever that goes: with its storey, by its sill, onto another line. Who is
// moved by hand takes its notes along already: see ElementTransformUtils.
#pragma once
#include <optional>
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class BesideNoted {  // where both stood when the note was renewed last
public:
  struct Place {  // of what it speaks of
    ElementId id{};
    CurvePtr line{};                  // that it follows
    std::optional<geo::Vec> point{};  // on it
    std::optional<double> height{};   // of what has neither, as a floor
    std::vector<double> above{};      // its levels, at which it begins and ends
    geo::Vec wayTo(const Place& now, geo::Vec beside) const;
    Place moved(const geo::Trf& by) const;
  };
  static Place placeOf(const Element& noted);

  // So far the note has to go, which is being renewed and stands there. Whoever moves it tells: see goWith.
  geo::Vec wayOf(const Element& note, const Tarsil::DB::XYZ& at, const Place& noted);
  void goWith(const geo::Trf& by) { since_ = by * since_; }  // the note has been moved so, alone or with all others
  std::optional<geo::Vec> getMirrored() const;  // the point, if both were mirrored since; none: the note was not

private:
  const ADocument* document_ = nullptr;
  Place noted_{};
  geo::Vec at_{};
  geo::Trf since_{};
};

}  // namespace Vantrel::Engine
