// How a bar's shape is drawn: as a chain of segments, or as an arc. An add-in fills a definition, and
// RebarShape::Create takes a copy of it.
#pragma once
#include <vector>
#include "interface/DB/reinforcement/RebarShapeConstraint.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct SeveralPlanes;
struct ShapeDraft;
struct ShapeSegment;
struct ShapeVertex;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Structure {

class RebarShapeDefinition : public Owning<Vantrel::Engine::ShapeDraft> {
public:
  using Owning::Owning;
  static Ref<RebarShapeDefinition> of(Owner<Engine> draft);
  bool get_Complete() const;  // all of it is held
  bool get_IsPlanar() const;

  // Parameters are shared ones, which RebarShapeParameters gives their ids. Each has a first value or a formula, in
  // which the others stand by their names.
  void AddParameter(ElementId paramId, double defaultValue);
  void AddFormulaParameter(ElementId paramId, const String& formula);
  std::vector<ElementId> GetParameters() const;
  bool HasParameter(ElementId paramId) const;
  double GetParameterDefaultValue(ElementId paramId) const;
  String GetParameterFormula(ElementId paramId) const;  // empty: it has none
  void SetParameterDefaultValue(ElementId paramId, double value);
  void SetParameterFormula(ElementId paramId, const String& formula);
  void RemoveParameter(ElementId paramId);
  // Whether the first values make a bar that is so thick, and bent so far around its inner side.
  bool CheckDefaultParameterValues(double bendRadius, double barDiameter) const;
};

// Lives as long as its definition.
class RebarShapeSegment : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ShapeDraft> shape_;
  int index_;
public:
  using Engine = Vantrel::Engine::ShapeSegment;
  RebarShapeSegment(Vantrel::Engine::ShapeDraft& shape, int index);
  void Dispose() { shape_.Dispose(); }
  Engine& native() const;
  std::vector<Ref<RebarShapeConstraint>> GetConstraints() const;
  void SetConstraints(const std::vector<Ref<RebarShapeConstraint>>& constraints);
};
class RebarShapeVertex : public Object {  // the bend between a segment and the next one
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ShapeDraft> shape_;
  int index_;
public:
  using Engine = Vantrel::Engine::ShapeVertex;
  RebarShapeVertex(Vantrel::Engine::ShapeDraft& shape, int index);
  void Dispose() { shape_.Dispose(); }
  Engine& native() const;
  RebarShapeVertexTurn get_Turn() const;
  void set_Turn(RebarShapeVertexTurn turn);
  RebarShapeBendAngle get_BendAngle() const;
  void set_BendAngle(RebarShapeBendAngle angle);
  std::vector<Ref<RebarShapeConstraint>> GetConstraints() const;
  void SetConstraints(const std::vector<Ref<RebarShapeConstraint>>& constraints);
};

class RebarShapeDefinitionBySegments : public RebarShapeDefinition {
public:
  using RebarShapeDefinition::RebarShapeDefinition;
  RebarShapeDefinitionBySegments(const Ref<Document>& doc, int numberOfSegments);
  int get_NumberOfSegments() const;
  int get_NumberOfVertices() const;  // one less
  int get_MajorSegmentIndex() const;
  void set_MajorSegmentIndex(int majorSegmentIndex);
  Ref<RebarShapeSegment> GetSegment(int segmentIndex) const;
  Ref<RebarShapeVertex> GetVertex(int vertexIndex) const;

  void SetSegmentFixedDirection(int iSegment, double vecCoordX, double vecCoordY);
  void SetSegmentVariableDirection(int iSegment);
  // Lengths end where a bend begins, or at its outside.
  void AddConstraintParallelToSegment(int iSegment, ElementId paramId, bool measureToOutsideOfBend0,
                                      bool measureToOutsideOfBend1);
  void AddConstraintToSegment(int iSegment, ElementId paramId, double constraintDirCoordX, double constraintDirCoordY,
                              int signOfZCoordOfCrossProductOfConstraintDirBySegmentDir, bool measureToOutsideOfBend0,
                              bool measureToOutsideOfBend1);
  void SetSegmentAs180DegreeBend(int iSegment, ElementId paramId, bool measureToOutsideOfBend);
  void SetSegmentAs180DegreeBend(int iSegment);  // as the bar's type bends
  void RemoveParameterFromSegment(int iSegment, ElementId paramId);
  // Turn: 1 to the left, -1 to the right.
  void AddBendDefaultRadius(int vertexIndex, int turn, RebarShapeBendAngle angle);
  void AddBendVariableRadius(int vertexIndex, int turn, RebarShapeBendAngle angle, ElementId paramId,
                             bool measureIncludingBarThickness);
  // Dimensions that hold nothing: their parameters tell what they measure. Ends are 0 and 1.
  void AddListeningDimensionSegmentToSegment(ElementId paramId, double constraintDirCoordX, double constraintDirCoordY,
                                             int iSegment0, int iSegment1);
  void AddListeningDimensionBendToBend(ElementId paramId, double constraintDirCoordX, double constraintDirCoordY,
                                       int iSegment0, int iEnd0, int iSegment1, int iEnd1);
  void AddListeningDimensionSegmentToBend(ElementId paramId, double constraintDirCoordX, double constraintDirCoordY,
                                          int iSegment0, int iSegment1, int iEnd1);
};

class RebarShapeDefinitionByArc : public RebarShapeDefinition {
public:
  using RebarShapeDefinition::RebarShapeDefinition;
  RebarShapeDefinitionByArc(const Ref<Document>& doc, double height, double pitch, int baseFinishingTurns,
                            int topFinishingTurns);  // a spiral
  RebarShapeDefinitionByArc(const Ref<Document>& doc, RebarShapeDefinitionByArcType type);
  RebarShapeDefinitionByArcType get_Type() const;
  void set_Type(RebarShapeDefinitionByArcType value);
  std::vector<Ref<RebarShapeConstraint>> GetConstraints() const;
  void SetConstraints(const std::vector<Ref<RebarShapeConstraint>>& constraints);
  void SetArcTypeSpiral(double height, double pitch, int baseFinishingTurns, int topFinishingTurns);
  void AddConstraintArcLength(ElementId paramId);
  void AddConstraintRadius(ElementId paramId, RebarShapeArcReferenceType arcRefType);
  void AddConstraintDiameter(ElementId paramId, RebarShapeArcReferenceType arcRefType);
  void AddConstraintCircumference(ElementId paramId, RebarShapeArcReferenceType arcRefType);
  void AddConstraintSagittaLength(ElementId paramId);
  void AddConstraintChordLength(ElementId paramId);
};

// What lies outside the plane of a shape: a second copy of it, and straight pieces that lead there from its ends.
class RebarShapeMultiplanarDefinition : public Owning<Vantrel::Engine::SeveralPlanes> {
public:
  using Owning::Owning;
  explicit RebarShapeMultiplanarDefinition(double outOfPlaneBendDiameter);
  bool get_IsDuplicateShapePresent() const;
  bool get_IsStartConnectorPresent() const;
  bool get_IsEndConnectorPresent() const;
  double get_OutOfPlaneBendDiameter() const;
  void set_OutOfPlaneBendDiameter(double outOfPlaneBendDiameter);
  ElementId get_DepthParamId() const;  // how far apart the planes are
  void set_DepthParamId(ElementId depthParamId);
  void SetPresenceOfSegments(bool isDuplicateShapePresent, bool isStartConnectorPresent, bool isEndConnectorPresent);
};

}  // namespace Vantrel::Tarsil::DB::Structure
