// Bodies that are given by their faces alone, though somebody drew them out: outlines, and how far each of them goes.
#pragma once
#include <span>
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

// None: they enclose something else. Faces may be triangles, lie on each other's sides, and look either way; corners
// may stand a little beside their planes, as those of files in whole millimetres do.
std::vector<IFCSweep> findPrisms(std::span<const IFCFace> faces);
void findPrisms(IFCBody& body);  // in its shells: those that are found are drawn out from now on

// Drawn straight up from one height to another, all of them.
bool haveOneFoot(const std::vector<IFCSweep>& sweeps);

// Many short chords around one point were a circle.
std::vector<geo::Curve> curvesAround(const geo::Ring& ring, const geo::Frame& plane);

}  // namespace Vantrel::Engine
