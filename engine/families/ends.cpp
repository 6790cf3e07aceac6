// Where beams, braces and columns end.
#include "engine/connectors/fittingCategories.h"
#include "engine/elements/Joint.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/systemLines.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

OverviewOf FamilyInstance::getOverview() const { return Parent::getOverview(); }
Joint FamilyInstance::getJoint(int end) const { return Parent::getJoint(end); }
std::vector<CurveEnd> FamilyInstance::getEndsBetween() const { return Parent::getEndsBetween(); }
std::optional<geo::Frame> FamilyInstance::getSideAt(const XYZ&, bool) const { return {}; }
std::optional<double> FamilyInstance::getCutLength() const { return getLength(); }
geo::RepPtr FamilyInstance::getShapeIn(const DBView& view) const {
  return view.detailLevel == DetailLevels::Coarse && joinsRuns(getCategoryId()) ? linesOf(*this, view) : getGeometry();
}

}  // namespace Vantrel::Engine
