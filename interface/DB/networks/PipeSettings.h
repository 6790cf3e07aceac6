// How a document writes, draws and joins its pipes, and which sizes of them there are.
#pragma once
#include <utility>
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/Property.h"

namespace Vantrel::Tarsil::DB {
class MEPSize;
}
namespace Vantrel::Tarsil::DB::Plumbing {

class PipeSettings : public PartOf<PipeSettings, Element> {
public:
  using PartOf::PartOf;
  static Ref<PipeSettings> GetPipeSettings(const Ref<Document>& aDoc);
  PROPERTY(String, SizeSuffix);             // ends the sizes of what is round: "6ø"
  PROPERTY(String, ConnectorSeparator);     // stands between the sizes of a fitting
  PROPERTY(double, ConnectorTolerance);     // the angle by which joined connectors may be off
  PROPERTY(double, FittingAnnotationSize);  // of fittings drawn as symbols, on paper
  PROPERTY(double, ElbowAngleIncrement);    // elbows bend by multiples of it; 0: by any angle
  PROPERTY(bool, UseAnnotationScaleForSingleLineFittings);
  std::vector<double> GetPipeSlopes() const;  // that pipes may have, ascending
  void SetPipeSlopes(const std::vector<double>& slopes);
  void AddPipeSlope(double slope);  // rise over run
};

// The sizes of pipes, in four levels: by material, connection and schedule, then by nominal diameter. Each level stays
// valid while there is something in it; all() lists that.
template<class Level, class Value> class PipeLevelIterator;

class PipeSizes : public PartOf<PipeSizes, Element, ElementId, ElementId, ElementId> {
public:
  using PartOf::PartOf;
  using value_type = Ref<MEPSize>;
  int get_Count() const;
  bool Contains(double nominalDiameter) const;
  Ref<PipeLevelIterator<PipeSizes, Ref<MEPSize>>> GetPipeSizeIterator() const;
  Ref<PipeLevelIterator<PipeSizes, Ref<MEPSize>>> GetEnumerator() const { return GetPipeSizeIterator(); }
  std::vector<value_type> all() const;
};
using PipeSizeIterator = PipeLevelIterator<PipeSizes, Ref<MEPSize>>;

class PipeSchedules : public PartOf<PipeSchedules, Element, ElementId, ElementId> {
public:
  using PartOf::PartOf;
  using value_type = std::pair<ElementId, Ref<PipeSizes>>;
  int get_Count() const;
  Ref<PipeSizes> get_Item(ElementId pipeScheduleTypeId) const;  // null: there are none of it, as at all levels
  std::vector<ElementId> GetPipeScheduleTypeIds() const;
  Ref<PipeLevelIterator<PipeSchedules, value_type>> GetPipeScheduleIterator() const;
  Ref<PipeLevelIterator<PipeSchedules, value_type>> GetEnumerator() const { return GetPipeScheduleIterator(); }
  std::vector<value_type> all() const;
};
using PipeScheduleIterator = PipeLevelIterator<PipeSchedules, PipeSchedules::value_type>;

class PipeConnections : public PartOf<PipeConnections, Element, ElementId> {
public:
  using PartOf::PartOf;
  using value_type = std::pair<ElementId, Ref<PipeSchedules>>;
  int get_Count() const;
  Ref<PipeSchedules> get_Item(ElementId pipeConnectionTypeId) const;
  std::vector<ElementId> GetConnectionTypeIds() const;
  Ref<PipeLevelIterator<PipeConnections, value_type>> GetPipeConnectionIterator() const;
  Ref<PipeLevelIterator<PipeConnections, value_type>> GetEnumerator() const { return GetPipeConnectionIterator(); }
  std::vector<value_type> all() const;
};
using PipeConnectionIterator = PipeLevelIterator<PipeConnections, PipeConnections::value_type>;

class PipeSizeSettings : public PartOf<PipeSizeSettings, Element> {
public:
  using PartOf::PartOf;
  using value_type = std::pair<ElementId, Ref<PipeConnections>>;
  static Ref<PipeSizeSettings> GetPipeSizeSettings(const Ref<Document>& aDoc);
  int get_Count() const;
  Ref<PipeConnections> get_Item(ElementId materialId) const;
  std::vector<ElementId> GetPipeMaterialIds() const;
  void AddSize(ElementId materialId, ElementId pipeConnectionTypeId, ElementId pipeScheduleTypeId,
               const Ref<MEPSize>& size);
  void RemoveSize(ElementId materialId, ElementId pipeConnectionTypeId, ElementId pipeScheduleTypeId,
                  double nominalDiameter);
  Ref<PipeLevelIterator<PipeSizeSettings, value_type>> GetPipeSizeSettingIterator() const;
  Ref<PipeLevelIterator<PipeSizeSettings, value_type>> GetEnumerator() const { return GetPipeSizeSettingIterator(); }
  std::vector<value_type> all() const;
};
using PipeSizeSettingIterator = PipeLevelIterator<PipeSizeSettings, PipeSizeSettings::value_type>;

// Goes through what a level had when the iterator was made. Each has a place of its own.
template<class Level, class Value> class PipeLevelIterator : public Object {
  std::vector<Value> values_;
  std::size_t next_ = 0;
public:
  explicit PipeLevelIterator(std::vector<Value> values) : values_(std::move(values)) {}
  bool MoveNext() {
    if (next_ <= values_.size()) ++next_;
    return HasCurrent();
  }
  bool IsDone() const { return next_ > values_.size() || values_.empty(); }
  void Reset() { next_ = 0; }
  bool HasCurrent() const { return next_ > 0 && next_ <= values_.size(); }
  Value get_Current() const { return HasCurrent() ? values_[next_ - 1] : Value(); }
  Value GetCurrent() const { return get_Current(); }
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
