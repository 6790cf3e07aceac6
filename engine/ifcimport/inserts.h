// What stands in the walls of an IFC file: doors, windows, and holes that are nothing else.
#pragma once
#include <optional>
#include <span>
#include "engine/geometry/region.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcimport/IFCImport.h"

namespace Vantrel::Engine {

class VWall;

std::string operationOf(const IFCSource& from, const IFCAnyHandle& door);  // "SINGLE_SWING_LEFT"; empty: nobody says it
bool opensAs(const FamilySymbol& type, bool isMirrored, std::string operation);  // as the schema calls that
bool isOuterRight(const IFCSource& from, const IFCAnyHandle& wall);  // walls.cpp: as the order of its layers tells

// What an opening takes out of a wall: from where to where along its line, and how high.
struct WallHole {
  Interval along, height;
  double within = 0;                  // so much of its width lies between the ends
  std::vector<geo::Curve> outline{};  // along the wall; none: it is an upright rectangle
};
// One that is seen in the wall's own outline, which lies in an upright plane. It counts from where the wall begins.
WallHole holeAlong(const geo::Frame& plane, const geo::Ring& ring, double start);
// Upright, along the middle of a straight wall, from where that begins.
geo::Frame middleOf(const VWall& wall);
ElementId addHole(ADocument& document, const VWall& wall, const WallHole& hole);

// A product can have become several walls: each opening lies in one of them. Empty ones come when all doors are there.
void addOpenings(IFCImport& in, std::span<const VWall* const> pieces, const IFCAnyHandle& product, bool areEmpty);
// Some programs name no opening for their doors: each stands in the wall that holds its middle.
void addInsertsWithoutOpenings(IFCImport& in, std::span<const VWall* const> walls);

inline constexpr geo::Trf kMirror{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}};  // from one end of its hole to the other

// How a family that is drawn as the file shows a door or a window cuts its wall, and how it opens.
struct IFCInsert {
  double width = 0, height = 0;
  std::vector<geo::Curve> hole{};  // in the axes of the family
  std::string operation{};         // "SINGLE_SWING_LEFT"; empty: the file does not say
  bool allows(const FamilySymbol& type, bool isMirrored) const {
    return operation.empty() || opensAs(type, isMirrored, operation);
  }
  bool opensRight() const { return operation.find("RIGHT") != std::string::npos; }
  IFCInsert mirrored() const;  // which opens left, as all families do: its instances are flipped
  geo::Outline boxOfHole() const;
  void drawIn(ADocument& family, const FamilySymbol& type, const geo::Outline& body) const;
};

}  // namespace Vantrel::Engine
