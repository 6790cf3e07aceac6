// A shape in the hands of an add-in, which draws it before a document has it.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/reinforcement/ShapeDefinition.h"

namespace Vantrel::Engine {

struct ShapeDraft : ReferenceableClass {
  ShapeDefinition definition;
  WeakPointer<ADocument> document;  // whose parameters it names

  ShapeDraft(ADocument& whose, ShapeDefinition drawn) : definition(std::move(drawn)), document(&whose) {}
  ShapeDraft(ADocument& whose, int segments) : ShapeDraft(whose, ShapeDefinition(segments)) {}
  ShapeDraft(ADocument& whose, RebarShapeDefinitionByArcType type);
  ShapeDraft(ADocument& whose, double height, double pitch, int baseTurns, int topTurns);

  bool isComplete() const { return definition.isComplete(); }
  // Whether its first values make a bar.
  bool checkValues(double bendRadius, double barDiameter) const;

  // Parameters. Names in formulas are those of the shape's own.
  std::vector<ElementId> getParameters() const;
  bool hasParameter(ElementId id) const { return definition.findParameter(id); }
  void addParameter(ElementId id, double value);
  void addFormulaParameter(ElementId id, const std::string& formula);
  void removeParameter(ElementId id);  // refuses one that holds something
  double getValue(ElementId id) const;
  void setValue(ElementId id, double value);
  std::string getFormula(ElementId id) const;
  void setFormula(ElementId id, const std::string& formula);

  // Segments and bends. All refuse what is no such constraint, and parameters that the shape does not have.
  ShapeSegment& segment(int index);
  ShapeVertex& vertex(int index);
  void setMajor(int index);
  void setFixedDirection(int segment, double x, double y);
  void setVariableDirection(int segment);
  void addToSegment(int segment, const ShapeConstraint& constraint);
  void setHalfTurn(int segment, const ShapeConstraint& constraint);
  void removeFromSegment(int segment, ElementId parameter);
  void bend(int vertex, int turn, RebarShapeBendAngle angle, const ShapeConstraint* radius);
  void listen(const ListeningDimension& dimension);
  void replace(ShapeConstraints& constraints, const ShapeConstraints& with);

  // Arcs
  void setType(RebarShapeDefinitionByArcType type);
  void setSpiral(double height, double pitch, int baseTurns, int topTurns);
  void addToArc(const ShapeConstraint& constraint);
private:
  void requireParameter(ElementId id) const;
  void requirePossible(const ShapeDefinition& changed) const;
  Formula parse(ElementId id, const std::string& text) const;
  template<class F> void change(F f) {  // as a whole, or not at all
    ShapeDefinition changed = definition;
    f(changed);
    requirePossible(changed);
    definition = std::move(changed);
  }
};

}  // namespace Vantrel::Engine
