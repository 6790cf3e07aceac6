// Where beams, braces and columns end.
#include "engine/elements/Joint.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

OverviewOf FamilyInstance::getOverview() const { return Parent::getOverview(); }
Joint FamilyInstance::getJoint(int end) const { return Parent::getJoint(end); }
std::vector<CurveEnd> FamilyInstance::getEndsBetween() const { return Parent::getEndsBetween(); }
std::optional<geo::Frame> FamilyInstance::getSideAt(const XYZ&, bool) const { return {}; }
std::optional<double> FamilyInstance::getCutLength() const { return getLength(); }
geo::RepPtr FamilyInstance::getShapeIn(const DBView&) const { return getGeometry(); }

}  // namespace Vantrel::Engine
