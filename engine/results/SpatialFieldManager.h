// The results of analyses that a view shows: where they lie, what was measured there, and what it means.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/curve.h"
#include "engine/placement/OnFaces.h"
#include "engine/results/AnalysisResultSchema.h"
#include "engine/results/FieldData.h"
#include "engine/results/ResultFace.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class AnalysisDisplayLegend;
class AnalysisDisplayStyle;
class DBView;

struct FieldPrimitive {  // what values lie on; none of the three: points in the model
  geo::Reference on{};   // a face, an edge or a curve of an element
  CurvePtr curve{};      // or these, which no element has
  Shared<FaceMesh> face{};
  kvx::map<int, Shared<Samples>> results{};  // by their numbers
  static constexpr auto members() {
    using Self = FieldPrimitive;
    return std::tuple(&Self::on, &Self::curve, &Self::face, &Self::results);
  }
};
struct FieldPrimitives : PagedMap<int, FieldPrimitive> {  // by number
  static const ManyIds manyIds;
};

using RegisteredResults = kvx::map<int, AnalysisResultSchema>;  // by number

struct ResultRange {
  double least = 0, most = 0;
};

class SpatialFieldManager : public ElementClass<SpatialFieldManager, Element>,
                            public OnFaces {  // of Element::ownerViewId
public:
  FIELD(int, numberOfMeasurements, 1, Concerns::Nobody);
  FIELD(FieldPrimitives, primitives, {}, Link::Uses);
  FIELD(int, lastPrimitive, -1, Concerns::Nobody);  // numbers never come again
  FIELD(RegisteredResults, results, {}, {Link::Needs, Concerns::Nobody});
  FIELD(int, lastResult, -1, Concerns::Nobody);
  FIELD(std::string, description, {}, {BuiltInParameter::SPATIAL_FIELD_MGR_DESCRIPTION, Concerns::Nobody});
  FIELD(Arr<std::string>, measurementNames, {}, Concerns::Nobody);
  FIELD(Arr<std::string>, measurementDescriptions, {}, Concerns::Nobody);
  FIELD(int, currentMeasurement, {}, Concerns::Nobody);
  FIELD(ResultUnits, units, {}, Concerns::Nobody);  // where a result has none of its own
  FIELD(bool, useRangeForAllResults, {}, Concerns::Nobody);
  FIELD(bool, useRangeForAllMeasurements, {}, Concerns::Nobody);
  FIELD(ElementId, legendTextTypeId, {}, {Link::Needs, BuiltInParameter::SPATIAL_FIELD_MGR_LEGEND_TEXT_TYPE});
  FIELD(bool, legendShowConfigurationName, {},
        {BuiltInParameter::SPATIAL_FIELD_MGR_LEGEND_SHOW_CONFIG_NAME, Concerns::Nobody});
  FIELD(bool, legendShowDescription, {},
        {BuiltInParameter::SPATIAL_FIELD_MGR_LEGEND_SHOW_DESCRIPTION, Concerns::Nobody});

  // Only views that show the model can have one, and each of them only one.
  static ElementId create(const DBView& view, int numberOfMeasurements);
  static const SpatialFieldManager* of(const DBView& view);  // null: it has none
  const DBView& getView() const;
  const AnalysisDisplayLegend* getLegend() const;  // null: somebody has deleted it
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AnalysisResults; }
  bool canBeMoved() const override { return false; }

  // --- what values lie on. Each gives its number.

  int addPrimitive() { return add({}); }
  int addPrimitive(const geo::Reference& reference);
  int addPrimitive(const geo::Extract& face, const geo::Trf* placed);  // null: as it is
  int addPrimitive(const geo::Curve& curve, const geo::Trf* placed);
  void removePrimitive(int number);
  void clear() { primitives.clear(); }
  // Null points: those from before stay. Refused, nothing has changed.
  void update(int primitive, const FieldDomainPoints* points, const FieldValues& values);  // of the first result
  void update(int primitive, const FieldDomainPoints* points, const FieldValues& values, int result);

  // --- results

  int registerResult(const AnalysisResultSchema& schema);
  AnalysisResultSchema getResultSchema(int number) const;
  void setResultSchema(int number, const AnalysisResultSchema& schema);
  std::vector<int> getRegisteredResults() const;
  bool isResultSchemaNameUnique(const std::string& name, int except) const;
  // Of all its values of the current measurement; also of others where one range shall hold for all. None: it has none.
  std::optional<ResultRange> getRange(int result) const;
  double getMinimum(int result, bool raw) const;
  double getMaximum(int result, bool raw) const;
  const ResultUnits& unitsOf(const AnalysisResultSchema& schema) const {
    return schema.units.names.empty() ? units : schema.units;
  }

  void setUnits(const std::vector<std::string>& names, const std::vector<double>& multipliers) {
    units.setUnits(names, multipliers);
  }
  int getCurrentUnits() const { return units.current; }
  void setCurrentUnits(int to) { units.setCurrent(to); }
  void setCurrentMeasurement(int to);
  // What a list with a text for each measurement says of the current one.
  std::string getCurrentOf(const Arr<std::string>& texts) const {
    return currentMeasurement >= 0 && currentMeasurement < texts.size() ? texts[currentMeasurement] : std::string();
  }
  void setMeasurementNames(const std::vector<std::string>& to);
  void setMeasurementDescriptions(const std::vector<std::string>& to);
  bool getResultsVisibleInView() const;  // the view says so
  void setResultsVisibleInView(bool to);
  void setLegendTextTypeId(ElementId to);

  geo::Extent getExtent() const override;  // of what lies on no element
  void annotate(Notes& notes) const override;
  void regenerate(ADocument& document) const override;  // what lay on elements that are gone goes
  static void properties(Properties<SpatialFieldManager>& p);

private:
  void noteMirror(const ChosenIds& going, const geo::Trf& by) const override;
  int add(FieldPrimitive primitive);
  const FieldPrimitive& primitiveAt(int number) const;
  Samples samplesFor(int primitive, const FieldDomainPoints* points, const FieldValues& values, int result) const;
  void requireResult(int number) const;
  void requireSchema(const AnalysisResultSchema& schema, int except) const;
  void requireForMeasurements(std::size_t count) const;
};

}  // namespace Vantrel::Engine
