/*
 * Keeps the engines of add-ins under their identifiers and, for each document, the clouds opened
 * through them. A cloud is opened at its first use and found again by the id of its type. Engines
 * and clouds are counted references, so whoever holds one can go on reading after the engine was
 * unregistered.
 */
#include "engine/pointclouds/PointCloudEngine.h"
#include "engine/pointclouds/PointCloudType.h"

namespace Vantrel::Engine {

// Destructors call this, and an exception that left one would end the program.
void freeQuietly(FunctionRef<void()> free) {
  try {
    free();
  } catch (const std::exception& e) {
    if (auto* application = static_cast<TarsilApplication*>(IApplication::running()))
      application->journal.push_back(std::string("A point cloud engine failed to free an object: ") + e.what());
  }
}

// --- engines

void PointCloudEngineRegistry::registerPointCloudEngine(const std::string& identifier, Owner<IPointCloudEngine> engine,
                                                        bool isFileBased) {
  if (find(identifier))
    throw ArgumentException("There is already a point cloud engine \"" + identifier + "\".", "identifier");
  // The entry notes which add-in is active at this moment, and dismiss later goes by that.
  engines_[identifier] = RefPtr(new RegisteredEngine(std::move(engine), isFileBased));
}

// Hands back its own argument: where that is a temporary from find, copy it or use it within the
// same statement.
static const RefPtr<RegisteredEngine>& require(const RefPtr<RegisteredEngine>& engine, const std::string& identifier) {
  if (!engine) throw ArgumentException("There is no point cloud engine \"" + identifier + "\".", "identifier");
  return engine;
}

void PointCloudEngineRegistry::unregisterPointCloudEngine(const std::string& identifier) {
  // What an add-in does when its objects end may lead back to here: they end last.
  const RefPtr<RegisteredEngine> engine = require(find(identifier), identifier);
  // Declared after the engine, so it ends before it: first the clouds go, then the engine.
  std::vector<RefPtr<OpenPointCloud>> closed;
  engines_.erase(identifier);
  for (const auto& document : TarsilApplication::getApplication_()->documents())
    document->overview<OpenPointClouds>().close(*engine, closed);
}

void PointCloudEngineRegistry::dismiss(const AddIn& addIn) {
  // The names are a copy, as unregistering changes the map; each is looked up again, as the end of
  // one engine may have removed another.
  for (const std::string& identifier : getSupportedEngines())
    if (const auto engine = find(identifier); engine && engine->addIn == &addIn) unregisterPointCloudEngine(identifier);
}

bool PointCloudEngineRegistry::isEngineFileBased(const std::string& identifier) const {
  return require(find(identifier), identifier)->isFileBased;
}

std::vector<std::string> PointCloudEngineRegistry::getSupportedEngines() const {
  std::vector<std::string> identifiers;
  for (const auto& [identifier, engine] : engines_) identifiers.push_back(identifier);
  return identifiers;
}

RefPtr<RegisteredEngine> PointCloudEngineRegistry::find(const std::string& identifier) const {
  const auto found = engines_.find(identifier);
  return found == engines_.end() ? nullptr : found->second;
}

// --- clouds

double OpenPointCloud::unitsToFeet() const {
  const double factor = access->getUnitsToFeetConversionFactor();
  if (!(factor > 0) || !std::isfinite(factor))
    throw InvalidOperationException("The point cloud engine gives no valid factor from its units to feet.");
  return factor;
}

RefPtr<OpenPointCloud> OpenPointClouds::get(const PointCloudType& type) {
  if (const auto open = open_.find(type.id()); open != open_.end()) return open->second;
  const RefPtr<OpenPointCloud> cloud = PointCloudType::open(type.document(), type.engineIdentifier,
                                                            type.typeIdentifier);
  if (cloud) keep(type, cloud);
  return cloud;
}

void OpenPointClouds::keep(const PointCloudType& type, const RefPtr<OpenPointCloud>& cloud) {
  const auto& registry = type.document().application().service<PointCloudEngineRegistry>();
  // Another engine may have taken the same identifier, so the objects themselves are compared.
  if (registry.find(type.engineIdentifier) == cloud->engine) open_[type.id()] = cloud;  // it may have gone meanwhile
}

void OpenPointClouds::close(const RegisteredEngine& engine, std::vector<RefPtr<OpenPointCloud>>& closed) {
  for (auto cloud = open_.begin(); cloud != open_.end();) {
    if (cloud->second->engine.ptr() != &engine) ++cloud;
    else {
      // Handed to the caller rather than ended here, since the end of a cloud may run add-in code
      // while this loop is still in the map.
      closed.push_back(cloud->second);
      cloud = open_.erase(cloud);
    }
  }
}

}  // namespace Vantrel::Engine
