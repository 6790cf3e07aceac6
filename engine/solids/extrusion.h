// Solids seen as extrusions: sections, and how near a solid comes to a plain extrusion.
#pragma once
#include "engine/geometry/region.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {

// What a region's chords stood for comes back: sides in a row with the label of an arc become a piece of it. Curves lie
// in the plane; a label that names none is a line.
CurveLoop drawnBack(const Ring&, const Frame& plane, std::span<const Curve> byLabel,
                    std::vector<int>* labels = nullptr);  // of which of them each is a piece

// Where a plane cuts a solid: its loops, outer ones counterclockwise about the plane's normal. Curves carry the origins
// of the faces that the plane cuts.
std::vector<CurveLoop> section(const Solid&, const Frame& plane);

// A solid compared with the plain extrusion that has the same outline and height, seen along a direction.
struct Extrusion {
  enum Alignment {
    fully,
    partly,
    unaligned
  };  // how much of a face lies on the extrusion; as ExtrusionAnalyzerFaceAlignment
  Vec direction;
  double start = 0, end = 0;  // along the direction, from the plane
  SolidPtr solid;             // the extrusion, moved so that it starts on the plane
  int base = -1;              // its face there
  std::vector<Alignment> faces;
};
Extrusion analyse(const Solid&, const Frame& plane, Vec direction);

}  // namespace Vantrel::Engine::geo
