// What can be done to point clouds.
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudType.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The type goes into the model first, because the instance is created from its id. The cloud is
// placed by a plain move to a plot, without rotation.
static void addPointClouds(Doer& d) {
  eng::ADocument& model = d.document->native();
  const auto type = model.add<eng::PointCloudType>();
  type->name = d.newName();
  eng::PointCloudInstance::create(model, type->id(), eng::geo::Trf::move(eng::geo::toVec(d.plot())));
}

static const Deed toPointClouds[] = {
    SETS(PointCloudType, Scale, d.number(0.5, 3)),
    SETS(PointCloudInstance, FilterAction, SelectionFilterAction(d.pick(3))),
    {"PointCloudInstance.SetSelectionFilter",
     [](Doer& d) {
       // The filter is set on an instance that is already in the document, not on its type.
       const auto cloud = d.one<PointCloudInstance>();
       // With the normal (0, 0, 1) the plane lies level at the height of the given point, and it
       // is the only plane in the filter.
       const auto plane = New<Plane>(XYZ(0, 0, 1), d.point());
       cloud->SetSelectionFilter(PointClouds::PointCloudFilterFactory::CreateMultiPlaneFilter({plane}));
     }},
};
static const Subject pointClouds("PointClouds", addPointClouds, toPointClouds);
