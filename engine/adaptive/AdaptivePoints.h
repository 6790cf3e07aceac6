// What makes a family adaptive: points of its document that are placed where the family is used.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/points/ReferencePoint.h"

namespace Vantrel::Engine {

class Family;

namespace AdaptivePoints {
using Points = std::vector<const ReferencePoint*>;

// By their numbers: placement points, then shape handles. Also of a loaded family, in its definition.
Points of(const ADocument& familyDocument);
Points of(const Family& family);
Points ofType(Points points, AdaptivePointType type);

// In the family's document. Each type counts from 1, without gaps; both refuse what cannot be.
Err make(const ReferencePoint& point, AdaptivePointType type);
Err setNumber(const ReferencePoint& point, int number);
}  // namespace AdaptivePoints

}  // namespace Vantrel::Engine
