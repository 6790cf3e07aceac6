// The solids that families are built of, and the voids that cut them.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class BlendElem;
class ExtrusionElem;
class FamilyGeomCombination;
class GenSweep;
class RevolutionElem;
class SweepElem;
class SweptBlendElem;
}
namespace Vantrel::Tarsil::DB {

class CombinableElementArray;
class Curve;
class CurveArrArray;
class FamilyElementVisibility;
class FamilySymbolProfile;
class GeomCombinationSet;
class ModelLine;
class Path3d;
class Sketch;
class VertexIndexPairArray;

class CombinableElement : public Element {  // can be joined with others: see Document::CombineElements
public:
  using Element::Element;
  Ref<GeomCombinationSet> get_Combinations() const;  // read-only
};

class GenericForm : public CombinableElement {
public:
  using Engine = Vantrel::Engine::GenSweep;
  using CombinableElement::CombinableElement;
  bool get_Visible() const;
  bool get_IsSolid() const;  // else it is a void
  using Element::get_Name;
  void set_Name(const String& name) override;  // refuses every name
  Ref<FamilyElementVisibility> GetVisibility() const;
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  Ref<DB::Category> get_Subcategory() const;  // null: that of its family
  void set_Subcategory(const Ref<DB::Category>& subcategory);
};

class GeomCombination : public CombinableElement {
public:
  using Engine = Vantrel::Engine::FamilyGeomCombination;
  using CombinableElement::CombinableElement;
  Ref<CombinableElementArray> get_AllMembers() const;  // read-only
};

// Offsets are measured from the plane of the sketch.
class Extrusion : public GenericForm {
public:
  using Engine = Vantrel::Engine::ExtrusionElem;
  using GenericForm::GenericForm;
  Ref<DB::Sketch> get_Sketch() const;
  double get_StartOffset() const;
  void set_StartOffset(double startOffset);
  double get_EndOffset() const;
  void set_EndOffset(double endOffset);
};

class Blend : public GenericForm {
public:
  using Engine = Vantrel::Engine::BlendElem;
  using GenericForm::GenericForm;
  Ref<DB::Sketch> get_BottomSketch() const;
  Ref<DB::Sketch> get_TopSketch() const;
  double get_BottomOffset() const;
  void set_BottomOffset(double bottomOffset);
  double get_TopOffset() const;
  void set_TopOffset(double topOffset);
  Ref<CurveArrArray> get_BottomProfile() const;
  Ref<CurveArrArray> get_TopProfile() const;
  // Which corners of the profiles an edge connects.
  Ref<VertexIndexPairArray> GetVertexConnectionMap() const;
  void SetVertexConnectionMap(const Ref<VertexIndexPairArray>& vertexMap);
};

class Revolution : public GenericForm {
public:
  using Engine = Vantrel::Engine::RevolutionElem;
  using GenericForm::GenericForm;
  Ref<DB::Sketch> get_Sketch() const;
  Ref<ModelLine> get_Axis() const;
  double get_StartAngle() const;
  void set_StartAngle(double startAngle);
  double get_EndAngle() const;
  void set_EndAngle(double endAngle);
};

class Sweep : public GenericForm {
public:
  using Engine = Vantrel::Engine::SweepElem;
  using GenericForm::GenericForm;
  Ref<DB::Sketch> get_ProfileSketch() const;           // null: a family gives its profile
  Ref<FamilySymbolProfile> get_ProfileSymbol() const;  // null: it is drawn
  Ref<DB::Sketch> get_PathSketch() const;              // null: it has a Path3d
  Ref<DB::Path3d> get_Path3d() const;                  // null: it has a sketch
  // Whether bends become chords, and by how much each may turn.
  bool get_IsTrajectorySegmentationEnabled() const;
  void set_IsTrajectorySegmentationEnabled(bool value);
  double get_MaxSegmentAngle() const;
  void set_MaxSegmentAngle(double maxSegAngle);
};

class SweptBlend : public GenericForm {
public:
  using Engine = Vantrel::Engine::SweptBlendElem;
  using GenericForm::GenericForm;
  Ref<DB::Sketch> get_BottomSketch() const;
  Ref<DB::Sketch> get_TopSketch() const;
  Ref<FamilySymbolProfile> get_BottomProfileSymbol() const;
  Ref<FamilySymbolProfile> get_TopProfileSymbol() const;
  Ref<DB::Sketch> get_PathSketch() const;  // null: it follows a selected path
  Ref<Curve> get_SelectedPath() const;     // null: it has a sketch
  Ref<CurveArrArray> get_BottomProfile() const;
  Ref<CurveArrArray> get_TopProfile() const;
  Ref<VertexIndexPairArray> GetVertexConnectionMap() const;
  void SetVertexConnectionMap(const Ref<VertexIndexPairArray>& vertexMap);
};

}  // namespace Vantrel::Tarsil::DB
