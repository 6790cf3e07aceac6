// A beam, a brace or a column: files show profiles that are drawn out along lines.
#pragma once
#include "engine/ifcplans/bulk.h"
#include "engine/memberEnds/MemberEnds.h"

namespace Vantrel::Engine {

inline constexpr double kUsualLength = 10;  // feet, of types that nobody has used yet

struct IFCMember {
  geo::Curve line{};                 // as far as the file shows its body, and its axis
  std::optional<geo::Curve> axis{};  // as the file names it: neighbours may have cut what stands along it
  geo::Trf axes{};                   // of its family, where the line begins
  bool isColumn = false;             // in these, it stands along z; all others lie along x
  bool isBearing = true;
  Arr<Notch> notches{};             // at both ends of the line
  std::vector<IFCSweep> section{};  // in these axes, and as long as types are that nobody has used
  IFCBulk shown{};                  // all of it, in these axes; with the chords that bends have here
  ElementId typeId{};
  bool isMirrored = false;
  const geo::Curve& whole() const { return axis ? *axis : line; }
  bool isBent() const { return line.kind() != geo::Curve::Kind::line; }
};

// What is missing at both ends of a member that is as long as its line and as wide as its section: slanted ends, and
// steps, as of a beam whose flanges make room for another. What cannot be told so is left out.
Arr<Notch> notchesOf(const IFCMember& member, const IFCBody& body);

// None: it is of another shape.
std::optional<IFCMember> readMember(IFCSource& from, const IFCAnyHandle& product);
bool bears(IFCSource& from, const IFCAnyHandle& column);  // as the file says

}  // namespace Vantrel::Engine
