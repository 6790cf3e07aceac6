// What can be done to the openings that families bring.
#include "engine/hosts/HostObj.h"
#include "engine/openings/openings.h"
#include "interface/DB/openings/Opening.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The setters throw for openings that are not of a family, and the document may hold such ones
// too. The interface has one class for both, so the filter has to ask the engine object.
static Ref<Opening> someSlit(Doer& d) {
  return d.one<Opening>([](const Ref<Opening>& o) { return eng::cast<eng::FamilyOpening>(&o->native()) != nullptr; });
}

static void addOpenings(Doer& d) {
  const XYZ at = d.plot();
  const auto wall = d.create()->NewWall(Line::get_Bound(at, at + XYZ(20, 0, 0)), d.one<Level>(), false);
  // The wall runs 20 along x from the plot's point. The corners lie 5 to 6 along it, 1 to 2 up and
  // 0 across, so the triangle is in the plane of the wall's line and well within its length.
  const eng::geo::Vec from = eng::geo::toVec(at);
  const eng::geo::Vec corners[]{from + eng::geo::Vec{5, 0, 1}, from + eng::geo::Vec{6, 0, 1},
                                from + eng::geo::Vec{6, 0, 2}};
  eng::ADocument& model = d.document->native();
  eng::FamilyOpening::create(model, model.at<eng::HostObj>(wall->get_Id()),
                             eng::geo::CurveLoop::polygon(corners).curves);
}

static const Deed toOpenings[] = {
    {"Opening.IsTransparentIn3D", [](Doer& d) { someSlit(d)->set_IsTransparentIn3D(d.perhaps()); }},
    {"Opening.IsTransparentInElevation", [](Doer& d) { someSlit(d)->set_IsTransparentInElevation(d.perhaps()); }},
};
static const Subject openings("Openings", addOpenings, toOpenings);
