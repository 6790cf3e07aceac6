// Engines of add-ins that supply the points of clouds, and the clouds that they have open.
#pragma once
#include <span>
#include "engine/application/TarsilApplication.h"
#include "engine/pointclouds/PointCloudFilter.h"

namespace Vantrel::Engine {

class PointCloudType;
using Tarsil::DB::PointClouds::PointCloudColorEncoding;

// Each reading gives how many points it wrote to the beginning of the buffer.

class IPointSetIterator {
public:
  virtual ~IPointSetIterator() = default;
  virtual void free() = 0;                                   // it is not read any more
  virtual int readPoints(std::span<CloudPoint> buffer) = 0;  // the next ones; 0: there are no more
};

class IPointCloudAccess {  // an open cloud, in units and coordinates of its own
public:
  virtual ~IPointCloudAccess() = default;
  virtual double getUnitsToFeetConversionFactor() = 0;
  virtual Owner<IPointSetIterator> createPointSetIterator(PointCloudFilter& filter, ElementId viewId) = 0;  // or null
  virtual int readPoints(PointCloudFilter& filter, ElementId viewId, std::span<CloudPoint> buffer) = 0;
  virtual geo::Outline getExtent() = 0;
  virtual std::string getName() = 0;
  virtual PointCloudColorEncoding getColorEncoding() = 0;
};

class IPointCloudEngine {
public:
  virtual ~IPointCloudEngine() = default;
  virtual Owner<IPointCloudAccess> createPointCloudAccess(const std::string& identifier) = 0;  // null: no such cloud
  virtual void free() = 0;  // it is not asked any more
};

// For what an add-in is told when it is too late to change anything: a failure only goes into the journal.
void freeQuietly(FunctionRef<void()> free);

struct RegisteredEngine : ThreadSafeReferenceCount {
  const Owner<IPointCloudEngine> engine;
  const bool isFileBased;
  const AddIn* const addIn = TarsilApplication::getApplication_()->activeAddIn();  // whose it is
  RegisteredEngine(Owner<IPointCloudEngine> e, bool fileBased) : engine(std::move(e)), isFileBased(fileBased) {}
  ~RegisteredEngine() {
    freeQuietly([&] { engine->free(); });
  }
};

class PointCloudEngineRegistry : public Service {
  kvx::map<std::string, RefPtr<RegisteredEngine>> engines_;
public:
  void registerPointCloudEngine(const std::string& identifier, Owner<IPointCloudEngine> engine, bool isFileBased);
  // Whoever is reading goes on to the end of that; then the engine is freed.
  void unregisterPointCloudEngine(const std::string& identifier);
  void dismiss(const AddIn& addIn) override;
  bool isEngineFileBased(const std::string& identifier) const;
  std::vector<std::string> getSupportedEngines() const;                // ascending
  RefPtr<RegisteredEngine> find(const std::string& identifier) const;  // null: there is none
};

struct OpenPointCloud : ThreadSafeReferenceCount {
  const RefPtr<RegisteredEngine> engine;  // outlives the access
  const Owner<IPointCloudAccess> access;
  OpenPointCloud(RefPtr<RegisteredEngine> e, Owner<IPointCloudAccess> a) : engine(std::move(e)), access(std::move(a)) {}
  double unitsToFeet() const;  // checked
};

// The clouds of a document that are open, each from its first use until its type or its engine goes.
class OpenPointClouds : public Overview {
  kvx::map<ElementId, RefPtr<OpenPointCloud>> open_;
public:
  explicit OpenPointClouds(const ADocument&) {}
  void changed(const Element&) override {}
  void gone(const Element& e) override { open_.erase(e.id()); }
  void keep(const PointCloudType& type, const RefPtr<OpenPointCloud>& cloud);
  RefPtr<OpenPointCloud> get(const PointCloudType& type);  // null: its engine is not there, or does not find it
  void close(const RegisteredEngine& engine, std::vector<RefPtr<OpenPointCloud>>& closed);
};

}  // namespace Vantrel::Engine
