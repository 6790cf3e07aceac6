/*
 * Creates the element that stands for a point cloud and finds the opened cloud behind it. Creation
 * opens the cloud through the engine registered under the given identifier, copies what must be
 * known without it into fields, and hands the opened cloud to the document's OpenPointClouds
 * overview. Later questions about status or access go through that same overview, after the engine
 * itself has been looked up.
 */
#include "engine/pointclouds/PointCloudType.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

static PointCloudEngineRegistry& registryOf(const ADocument& document) {
  return document.application().service<PointCloudEngineRegistry>();
}

RefPtr<OpenPointCloud> PointCloudType::open(ADocument& document, const std::string& engineIdentifier,
                                            const std::string& typeIdentifier) {
  const RefPtr<RegisteredEngine> engine = registryOf(document).find(engineIdentifier);
  if (!engine) return nullptr;
  // Holds for the rest of this function, so the engine's code runs while the limitation is set.
  const ADocument::APILimitationSetter opening(document, ADocument::Closing);
  Owner<IPointCloudAccess> access = engine->engine->createPointCloudAccess(typeIdentifier);
  return access ? RefPtr(new OpenPointCloud(engine, std::move(access))) : nullptr;
}

ElementId PointCloudType::create(ADocument& document, const std::string& engineIdentifier,
                                 const std::string& typeIdentifier) {
  // Open returns null for a missing engine and for a missing cloud alike; asking for the engine
  // first lets the two failures name different arguments.
  if (!registryOf(document).find(engineIdentifier))
    throw ArgumentException("There is no point cloud engine \"" + engineIdentifier + "\".", "engineIdentifier");
  const RefPtr<OpenPointCloud> cloud = open(document, engineIdentifier, typeIdentifier);
  if (!cloud)
    throw ArgumentException("The point cloud engine does not find \"" + typeIdentifier + "\".", "typeIdentifier");
  IPointCloudAccess& access = *cloud->access;
  // The engine is asked for all of this before an element is added, so an exception from it leaves
  // no half-filled type behind.
  const double toFeet = cloud->unitsToFeet();
  const geo::Outline extent = access.getExtent();
  const std::string given = trimmed(access.getName());
  const PointCloudColorEncoding encoding = access.getColorEncoding();

  const Edit<PointCloudType> made = document.add<PointCloudType>();
  made->engineIdentifier = engineIdentifier;
  made->typeIdentifier = typeIdentifier;
  made->name = given.empty() ? typeIdentifier : given;
  made->colorEncoding = encoding;
  // Stored in feet without the type's own scale: a corner at 10 with a factor of 3.28 is kept as
  // 32.8.
  made->min = geo::toXYZ(extent.min * toFeet);
  made->max = geo::toXYZ(extent.max * toFeet);
  makeNameUnique(*made);
  document.overview<OpenPointClouds>().keep(*made, cloud);
  return made->id();
}

void PointCloudType::setScale(double value) {
  // Written as a negation so that NaN, which fails every comparison, is refused too.
  if (!(value > 0) || !std::isfinite(value)) throw ArgumentException("The scale must be greater than zero.", "scale");
  scale = value;
}

PointCloudFoundStatus PointCloudType::getFoundStatus() const {
  if (!registryOf(document()).find(engineIdentifier)) return PointCloudFoundStatus::Unknown;
  return document().overview<OpenPointClouds>().get(*this) ? PointCloudFoundStatus::FoundOK
                                                           : PointCloudFoundStatus::NotFound;
}

RefPtr<OpenPointCloud> PointCloudType::require() const {
  if (!registryOf(document()).find(engineIdentifier))
    throw InvalidOperationException("The point cloud engine \"" + engineIdentifier + "\" is not there.");
  RefPtr<OpenPointCloud> cloud = document().overview<OpenPointClouds>().get(*this);
  if (!cloud) throw InvalidOperationException("The point cloud \"" + typeIdentifier + "\" was not found.");
  return cloud;
}

}  // namespace Vantrel::Engine
