/*
 * Registers the point cloud type and its instance as element classes.
 */
#include "engine/elements/addClasses.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudType.h"

namespace Vantrel::Engine {
void addPointCloudClasses() { addClasses<PointCloudType, PointCloudInstance>(); }
}
