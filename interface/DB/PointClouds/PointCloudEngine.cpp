#include "interface/DB/PointClouds/PointCloudEngine.h"
#include "engine/pointclouds/PointCloudEngine.h"
#include "interface/core/Bridge.h"
#include "interface/DB/geometry/Outline.h"
#include "interface/DB/PointClouds/PointCloudFilter.h"

namespace Vantrel::Tarsil::DB::PointClouds {

using Exceptions::InvalidOperationException;

// An add-in's count is never believed: behind the buffer lies what is not its own.
static int checked(int count, std::span<CloudPoint> buffer) {
  if (count < 0 || std::size_t(count) > buffer.size())
    throw InvalidOperationException("The point cloud engine reports " + std::to_string(count) +
                                    " points in a buffer for " + std::to_string(buffer.size()) + ".");
  return count;
}

class IPointSetIteratorBridge final : public eng::IPointSetIterator, Bridge<IPointSetIterator> {
public:
  using Bridge::Bridge;
  void free() override {
    out([&] { object().Free(); });
  }
  int readPoints(std::span<CloudPoint> buffer) override {
    return out([&] { return checked(object().ReadPoints(buffer), buffer); });
  }
};

class IPointCloudAccessBridge final : public eng::IPointCloudAccess, Bridge<IPointCloudAccess> {
public:
  using Bridge::Bridge;
  double getUnitsToFeetConversionFactor() override {
    return out([&] { return object().GetUnitsToFeetConversionFactor(); });
  }
  Owner<eng::IPointSetIterator> createPointSetIterator(eng::PointCloudFilter& filter, ElementId viewId) override {
    return out([&]() -> Owner<eng::IPointSetIterator> {
      const auto iterator = object().CreatePointSetIterator(New<PointCloudFilter>(filter), viewId);
      return Owner(iterator ? new IPointSetIteratorBridge(iterator) : nullptr);
    });
  }
  int readPoints(eng::PointCloudFilter& filter, ElementId viewId, std::span<CloudPoint> buffer) override {
    return out([&] { return checked(object().ReadPoints(New<PointCloudFilter>(filter), viewId, buffer), buffer); });
  }
  eng::geo::Outline getExtent() override {
    return out([&] {
      const Ref<Outline> extent = object().GetExtent();
      if (!extent) throw InvalidOperationException("The point cloud engine gives no extent.");
      return call([&] { return engine(extent); });
    });
  }
  std::string getName() override {
    return out([&]() -> std::string { return object().GetName(); });
  }
  PointCloudColorEncoding getColorEncoding() override {
    return out([&] { return object().GetColorEncoding(); });
  }
};

class IPointCloudEngineBridge final : public eng::IPointCloudEngine, Bridge<IPointCloudEngine> {
public:
  using Bridge::Bridge;
  Owner<eng::IPointCloudAccess> createPointCloudAccess(const std::string& identifier) override {
    return out([&]() -> Owner<eng::IPointCloudAccess> {
      const auto access = object().CreatePointCloudAccess(identifier);
      return Owner(access ? new IPointCloudAccessBridge(access) : nullptr);
    });
  }
  void free() override {
    out([&] { object().Free(); });
  }
};

static eng::PointCloudEngineRegistry& registry() {
  return eng::TarsilApplication::getApplication_()->service<eng::PointCloudEngineRegistry>();
}

void PointCloudEngineRegistry::RegisterPointCloudEngine(const String& identifier, const Ref<IPointCloudEngine>& engine,
                                                        bool isFileBased) {
  call(
      [&](const std::string& id, const Ref<IPointCloudEngine>& given) {
        registry().registerPointCloudEngine(id, Owner(new IPointCloudEngineBridge(given)), isFileBased);
      },
      ARG(identifier), ARG(engine));
}
void PointCloudEngineRegistry::UnregisterPointCloudEngine(const String& identifier) {
  call([](const std::string& id) { registry().unregisterPointCloudEngine(id); }, ARG(identifier));
}
bool PointCloudEngineRegistry::IsEngineFileBased(const String& identifier) {
  return call([](const std::string& id) { return registry().isEngineFileBased(id); }, ARG(identifier));
}
std::vector<String> PointCloudEngineRegistry::GetSupportedEngines() {
  return call([] {
    const std::vector<std::string> identifiers = registry().getSupportedEngines();
    return std::vector<String>(identifiers.begin(), identifiers.end());
  });
}

}  // namespace Vantrel::Tarsil::DB::PointClouds
