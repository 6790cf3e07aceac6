// The results of analyses that a view shows. Each view that shows the model can have one manager, with so many
// measurements. Register a result, add what its values lie on, and fill that:
//
//   const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
//   const int heat = manager->RegisterResult(New<AnalysisResultSchema>("Temperature", "at noon"));
//   const int floor = manager->AddSpatialFieldPrimitive(face->get_Reference());
//   manager->UpdateSpatialFieldPrimitive(floor, New<FieldDomainPointsByUV>(places), New<FieldValues>(values), heat);
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class AnalysisDisplayLegend;
class SpatialFieldManager;
}
namespace Vantrel::Tarsil::DB {
class Curve;
class Face;
class Transform;
class View;
}
namespace Vantrel::Tarsil::DB::Analysis {

class AnalysisResultSchema;
class FieldDomainPoints;
class FieldValues;

class AnalysisDisplayLegend : public Element {
public:
  using Engine = Vantrel::Engine::AnalysisDisplayLegend;
  using Element::Element;
  PROPERTY(double, Width);  // these two on paper, in feet
  PROPERTY(double, Height);
};

class SpatialFieldManager : public Element {
public:
  using Engine = Vantrel::Engine::SpatialFieldManager;
  using Element::Element;
  static Ref<SpatialFieldManager> CreateSpatialFieldManager(const Ref<DB::View>& view, int numberOfMeasurements);
  static Ref<SpatialFieldManager> GetSpatialFieldManager(const Ref<DB::View>& view);  // null: it has none
  static bool IsTextTypeIdValid(ElementId textTypeId, const Ref<DB::Document>& doc);

  // What values lie on. Each gives a number, which never comes again.
  int AddSpatialFieldPrimitive();                                     // nothing: they have places in the model
  int AddSpatialFieldPrimitive(const Ref<DB::Reference>& reference);  // to a face, an edge or a curve, which it follows
  int AddSpatialFieldPrimitive(const Ref<DB::Face>& face, const Ref<DB::Transform>& trf);  // null: where it is
  int AddSpatialFieldPrimitive(const Ref<DB::Curve>& curve, const Ref<DB::Transform>& trf);
  void RemoveSpatialFieldPrimitive(int idx);
  void Clear();  // all of them; results and measurements stay
  // Null places: those from before stay. Without a result, the first one is filled.
  void UpdateSpatialFieldPrimitive(int idx, const Ref<FieldDomainPoints>& fieldDomainPoints,
                                   const Ref<FieldValues>& fieldValues);
  void UpdateSpatialFieldPrimitive(int idx, const Ref<FieldDomainPoints>& fieldDomainPoints,
                                   const Ref<FieldValues>& fieldValues, int resultIndex);

  int RegisterResult(const Ref<AnalysisResultSchema>& resultSchema);
  Ref<AnalysisResultSchema> GetResultSchema(int idx) const;
  void SetResultSchema(int idx, const Ref<AnalysisResultSchema>& resultSchema);
  std::vector<int> GetRegisteredResults() const;
  bool IsResultSchemaNameUnique(const String& name, int resultIndexToSkip) const;
  double GetMinimum(int resultIndex, bool rawValue) const;  // raw: as it was given, else in the current units
  double GetMaximum(int resultIndex, bool rawValue) const;

  int get_NumberOfMeasurements() const;
  PROPERTY(int, CurrentMeasurement);
  void SetMeasurementNames(const std::vector<String>& measurementNames);
  void SetMeasurementDescriptions(const std::vector<String>& measurementDescriptions);
  void SetUnits(const std::vector<String>& names, const std::vector<double>& multipliers);
  PROPERTY(int, CurrentUnits);
  PROPERTY(bool, UseRangeForAllResults);
  PROPERTY(bool, UseRangeForAllMeasurements);
  PROPERTY(bool, ResultsVisibleInView);
  String GetDescription() const;
  void SetDescription(const String& description);

  Ref<AnalysisDisplayLegend> GetLegend() const;  // null: somebody has deleted it
  PROPERTY(XYZ, LegendPosition);                 // in the model, of its upper left corner
  PROPERTY(ElementId, LegendTextTypeId);
  PROPERTY(bool, LegendShowConfigurationName);  // that is the name of the display style
  PROPERTY(bool, LegendShowDescription);
};

}  // namespace Vantrel::Tarsil::DB::Analysis
