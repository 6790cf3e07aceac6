// Drawn curves: of the model, of one view, and those that stand for a family in its views.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class CurveElem;
class SketchPlane;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class ElementArray;
class FamilyElementVisibility;
class GraphicsStyle;
class SketchPlane;

class CurveElement : public Element {
public:
  using Engine = Vantrel::Engine::CurveElem;
  using Element::Element;
  Ref<Curve> get_GeometryCurve() const;  // read-only; it refers to this element
  // By a curve of the same kind. What it met at its ends follows.
  void set_GeometryCurve(const Ref<Curve>& curve);
  Ref<DB::SketchPlane> get_SketchPlane() const;                   // null: it belongs to a path in space
  void set_SketchPlane(const Ref<DB::SketchPlane>& sketchPlane);  // a parallel one
  Ref<Element> get_LineStyle() const;
  void set_LineStyle(const Ref<Element>& lineStyle);
  Ref<ElementArray> get_LineStyles() const;  // that it may have; null: there is no choice
  DB::CurveElementType get_CurveElementType() const;
protected:
  virtual const Vantrel::Engine::SketchPlane& chooseSketchPlaneToSet(const Ref<DB::SketchPlane>& sketchPlane) const;
};

class ModelCurve : public CurveElement {
public:
  using CurveElement::CurveElement;
  // In families. In a project, GetVisibility gives null.
  Ref<FamilyElementVisibility> GetVisibility() const;
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  Ref<GraphicsStyle> get_Subcategory() const;  // null: the family's own category
  void set_Subcategory(const Ref<GraphicsStyle>& subcategory);
  DB::TrussCurveType get_TrussCurveType() const;
  void set_TrussCurveType(DB::TrussCurveType type);
  bool get_IsReferenceLine() const;
  void ChangeToReferenceLine();  // for good
};
class ModelLine : public ModelCurve {
public:
  using ModelCurve::ModelCurve;
};
class ModelArc : public ModelCurve {
public:
  using ModelCurve::ModelCurve;
};
class ModelEllipse : public ModelCurve {
public:
  using ModelCurve::ModelCurve;
};
class ModelHermiteSpline : public ModelCurve {
public:
  using ModelCurve::ModelCurve;
};
class ModelNurbSpline : public ModelCurve {
public:
  using ModelCurve::ModelCurve;
};

class DetailCurve : public CurveElement {  // stays in the plane of its view
public:
  using CurveElement::CurveElement;
protected:
  const Vantrel::Engine::SketchPlane& chooseSketchPlaneToSet(const Ref<DB::SketchPlane>& sketchPlane) const override;
};
class DetailLine : public DetailCurve {
public:
  using DetailCurve::DetailCurve;
};
class DetailArc : public DetailCurve {
public:
  using DetailCurve::DetailCurve;
};
class DetailEllipse : public DetailCurve {
public:
  using DetailCurve::DetailCurve;
};
class DetailNurbSpline : public DetailCurve {
public:
  using DetailCurve::DetailCurve;
};

class SymbolicCurve : public CurveElement {  // of a family, seen in views that look at its plane
public:
  using CurveElement::CurveElement;
  bool get_IsDrawnInForeground() const;
  void set_IsDrawnInForeground(bool value);
  DB::ReferenceType get_ReferenceType() const;
  void set_ReferenceType(DB::ReferenceType referenceType);
  Ref<FamilyElementVisibility> GetVisibility() const;
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  Ref<GraphicsStyle> get_Subcategory() const;  // null: the family's own category
  void set_Subcategory(const Ref<GraphicsStyle>& subcategory);
};

}  // namespace Vantrel::Tarsil::DB
