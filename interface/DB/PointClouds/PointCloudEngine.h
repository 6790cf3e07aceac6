// How an add-in supplies the points of clouds: it registers an engine, and the host asks that for clouds and points.
#pragma once
#include <span>
#include <vector>
#include "runtime/Object.h"
#include "runtime/PointClouds.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
class Outline;
}
namespace Vantrel::Tarsil::DB::PointClouds {

class PointCloudFilter;

// The three interfaces are implemented by add-ins. ReadPoints writes points to the beginning of the buffer and gives
// their number, which the buffer's size limits.

class IPointSetIterator : public virtual Object {
public:
  virtual int ReadPoints(std::span<CloudPoint> buffer) = 0;  // the next ones; 0: there are no more
  virtual void Free() = 0;                                   // it is not read any more
};

class IPointCloudAccess : public virtual Object {  // one cloud, in units and coordinates of its own
public:
  virtual double GetUnitsToFeetConversionFactor() = 0;
  // Null: the cloud has none, and is always read at once.
  virtual Ref<IPointSetIterator> CreatePointSetIterator(const Ref<PointCloudFilter>& rFilter, ElementId viewId) = 0;
  virtual int ReadPoints(const Ref<PointCloudFilter>& rFilter, ElementId viewId, std::span<CloudPoint> buffer) = 0;
  virtual Ref<Outline> GetExtent() = 0;
  virtual String GetName() = 0;
  virtual PointCloudColorEncoding GetColorEncoding() = 0;
};

class IPointCloudEngine : public virtual Object {
public:
  virtual Ref<IPointCloudAccess> CreatePointCloudAccess(const String& identifier) = 0;  // null: there is no such cloud
  virtual void Free() = 0;                                                              // it is not asked any more
};

class PointCloudEngineRegistry {
public:
  static void RegisterPointCloudEngine(const String& identifier, const Ref<IPointCloudEngine>& engine,
                                       bool isFileBased);
  static void UnregisterPointCloudEngine(const String& identifier);
  static bool IsEngineFileBased(const String& identifier);
  static std::vector<String> GetSupportedEngines();  // their identifiers
};

}  // namespace Vantrel::Tarsil::DB::PointClouds
