// What add-ins create in projects and in families alike.
#pragma once
#include <vector>
#include "runtime/enumerations/StructuralType.h"
#include "runtime/enumerations/Texts.h"
#include "runtime/enumerations/Views.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
class AnnotationSymbol;
class AnnotationSymbolType;
class BoundingBoxXYZ;
class Curve;
class CurveArray;
class DetailCurve;
class DetailCurveArray;
class Dimension;
class DimensionType;
class Document;
class Element;
class ElementSet;
class Face;
class FamilyInstance;
class FamilySymbol;
class Group;
class GroupType;
class Level;
class Line;
class ModelCurve;
class ModelCurveArray;
class PlanarFace;
class Plane;
class Reference;
class ReferenceArray;
class ReferencePlane;
class SketchPlane;
class TextNote;
class View3D;
class View;
class ViewPlan;
class ViewSection;
}
namespace Vantrel::Tarsil::Creation {

class FamilyInstanceCreationData;
class TextNoteCreationData;

class ItemFactoryBase : public DB::APIObject {
  Ref<DB::Document> document_;
public:
  explicit ItemFactoryBase(Ref<DB::Document> document) : document_(std::move(document)) {}
  const Ref<DB::Document>& getDocument() const { return document_; }
  bool isSameAs(const Object& other) const override {  // that of one document, however often somebody asks for it
    const auto* factory = dynamic_cast<const ItemFactoryBase*>(&other);
    return factory && document_ == factory->document_;
  }

  Ref<DB::Level> NewLevel(double elevation);  // no plan shows it yet: see NewViewPlan
  // Through both ends and along the cut vector, which is square to the line between them; or through a third point. All
  // views of the model show it, whichever is named here; what is drawn in a drafting view or on a sheet belongs to
  // that.
  Ref<DB::ReferencePlane> NewReferencePlane(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd, const DB::XYZ& cutVec,
                                            const Ref<DB::View>& pView);
  Ref<DB::ReferencePlane> NewReferencePlane2(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd, const DB::XYZ& thirdPnt,
                                             const Ref<DB::View>& pView);
  Ref<DB::ViewPlan> NewViewPlan(const String& pViewName, const Ref<DB::Level>& pLevel, DB::ViewPlanType viewType);
  Ref<DB::View3D> NewView3D(const DB::XYZ& viewDirection);  // in which it looks
  // Cut where the box ends along z, and looking down its z; as wide and as deep as the box.
  Ref<DB::ViewSection> NewViewSection(const Ref<DB::BoundingBoxXYZ>& box);

  // Planes to draw on: a fixed one, or one that follows a face.
  Ref<DB::SketchPlane> NewSketchPlane(const Ref<DB::Plane>& geometryPlane);
  Ref<DB::SketchPlane> NewSketchPlane(const Ref<DB::PlanarFace>& planarFace);
  // Lines of the model lie in their plane. Those of a view are laid onto its plane from any parallel one.
  Ref<DB::ModelCurve> NewModelCurve(const Ref<DB::Curve>& geometryCurve, const Ref<DB::SketchPlane>& sketchPlane);
  Ref<DB::ModelCurveArray> NewModelCurveArray(const Ref<DB::CurveArray>& geometryCurveArray,
                                              const Ref<DB::SketchPlane>& sketchPlane);
  Ref<DB::DetailCurve> NewDetailCurve(const Ref<DB::View>& view, const Ref<DB::Curve>& geometryCurve);
  Ref<DB::DetailCurveArray> NewDetailCurveArray(const Ref<DB::View>& view,
                                                const Ref<DB::CurveArray>& geometryCurveArray);

  // Distances along the line, between references that stand square to it; others are left out. Null: fewer than two do.
  Ref<DB::Dimension> NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                  const Ref<DB::ReferenceArray>& references);
  Ref<DB::Dimension> NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                  const Ref<DB::ReferenceArray>& references,
                                  const Ref<DB::DimensionType>& dimensionType);
  // Moves what the second reference belongs to until both stand in one line or plane, and keeps it there.
  Ref<DB::Dimension> NewAlignment(const Ref<DB::View>& view, const Ref<DB::Reference>& reference1,
                                  const Ref<DB::Reference>& reference2);

  Ref<DB::Group> NewGroup(const Ref<DB::ElementSet>& elements);  // of those that are in no group yet
  // Once more, with its origin there.
  Ref<DB::Group> PlaceGroup(const DB::XYZ& location, const Ref<DB::GroupType>& groupType);
  // At a height of 0, a point is one of the plan: the instance stands on its level, the given one or its host's. Any
  // other height is that in the model. Columns begin at their level, whatever the height.
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                            DB::Structure::StructuralType structuralType);
  // In a wall the instance stands where the location comes nearest to the wall's line.
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                            const Ref<DB::Element>& host, DB::Structure::StructuralType structuralType);
  // Its x leads along the direction, which may be of no length.
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                            const DB::XYZ& referenceDirection, const Ref<DB::Element>& host,
                                            DB::Structure::StructuralType structuralType);
  // On a plane face or a plane, with which it goes from then on: at a point, or along a line.
  Ref<DB::FamilyInstance> NewFamilyInstance(const Ref<DB::Reference>& reference, const DB::XYZ& location,
                                            const DB::XYZ& referenceDirection, const Ref<DB::FamilySymbol>& symbol);
  Ref<DB::FamilyInstance> NewFamilyInstance(const Ref<DB::Reference>& reference, const Ref<DB::Line>& position,
                                            const Ref<DB::FamilySymbol>& symbol);
  Ref<DB::FamilyInstance> NewFamilyInstance(const Ref<DB::Face>& face, const DB::XYZ& location,
                                            const DB::XYZ& referenceDirection, const Ref<DB::FamilySymbol>& symbol);
  Ref<DB::FamilyInstance> NewFamilyInstance(const Ref<DB::Face>& face, const Ref<DB::Line>& position,
                                            const Ref<DB::FamilySymbol>& symbol);
  Ref<DB::ElementSet> NewFamilyInstances(const std::vector<Ref<FamilyInstanceCreationData>>& dataList);  // all or none
  // In one view alone, of a family that is flat; along a line, of one that is made for lines.
  Ref<DB::FamilyInstance> NewFamilyInstance(const Ref<DB::Line>& line, const Ref<DB::FamilySymbol>& symbol,
                                            const Ref<DB::View>& specView);
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& origin, const Ref<DB::FamilySymbol>& symbol,
                                            const Ref<DB::View>& specView);
  Ref<DB::AnnotationSymbol> NewAnnotationSymbol(const DB::XYZ& origin,
                                                const Ref<DB::AnnotationSymbolType>& annotationSymbolType,
                                                const Ref<DB::View>& specView);

  // Texts. Their lines run along the base vector; lineWidth is their length on paper, where they are broken. 0: only
  // where the text says. A text of blanks makes no note, and the result is null.
  // The origin is the point of its box that the alignment names.
  Ref<DB::TextNote> NewTextNote(const Ref<DB::View>& pView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                                const DB::XYZ& upVec, double lineWidth, DB::TextAlignFlags textAlign,
                                const String& strText);
  Ref<DB::TextNote> NewTextNote(const Ref<DB::View>& pView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                                const DB::XYZ& upVec, double lineWidth, DB::TextAlignFlags textAlign,
                                DB::TextNoteLeaderTypes leaderType, DB::TextNoteLeaderStyles leaderStyle,
                                const DB::XYZ& leaderEnd, const DB::XYZ& leaderElbow, const String& strText);
  Ref<DB::ElementSet> NewTextNotes(const std::vector<Ref<TextNoteCreationData>>& dataList);  // all of them or none
protected:
  Ref<DB::FamilyInstance> place(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                DB::Structure::StructuralType structuralType);
};

// What one instance is made from, for those who make many at once. What is not given stays as it is by itself.
class FamilyInstanceCreationData : public Object {
  friend struct InstanceMaker;
  int kind_;  // of constructor
  DB::XYZ location_ = nullptr, referenceDirection_ = nullptr;
  Ref<DB::FamilySymbol> symbol_;
  Ref<DB::Curve> curve_;
  Ref<DB::Level> level_;
  Ref<DB::Element> host_;
  Ref<DB::Face> face_;
  DB::Structure::StructuralType structuralType_{};
  Ref<DB::Line> axis_;
  double rotateAngle_ = 0;
public:
  using StructuralType = DB::Structure::StructuralType;
  FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                             StructuralType structuralType);
  FamilyInstanceCreationData(const Ref<DB::Curve>& curve, const Ref<DB::FamilySymbol>& symbol,
                             const Ref<DB::Level>& level, StructuralType structuralType);
  FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Level>& level,
                             StructuralType structuralType);
  FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Element>& host,
                             StructuralType structuralType);
  FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Element>& host,
                             const Ref<DB::Level>& level, StructuralType structuralType);
  FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                             const DB::XYZ& referenceDirection, const Ref<DB::Element>& host,
                             StructuralType structuralType);
  FamilyInstanceCreationData(const Ref<DB::Face>& face, const DB::XYZ& location, const DB::XYZ& referenceDirection,
                             const Ref<DB::FamilySymbol>& symbol);
  FamilyInstanceCreationData(const Ref<DB::Face>& face, const Ref<DB::Line>& position,
                             const Ref<DB::FamilySymbol>& symbol);
  const Ref<DB::Line>& get_Axis() const { return axis_; }  // about which it is turned when it is there; null: it is not
  void set_Axis(const Ref<DB::Line>& value) { axis_ = value; }
  double get_RotateAngle() const { return rotateAngle_; }
  void set_RotateAngle(double value);
};

// What one text note is made from, for those who make many at once. Nothing is checked before the note is made.
class TextNoteCreationData : public Object {
  friend struct TextNoteMaker;
  Ref<DB::View> view_;
  DB::XYZ origin_, baseVec_, upVec_;
  double lineWidth_;
  DB::TextAlignFlags textAlign_;
  String text_;
  DB::TextNoteLeaderTypes leaderType_{};
  DB::TextNoteLeaderStyles leaderStyle_{};  // LCS_NONE
  DB::XYZ leaderEnd_, leaderElbow_;
public:
  TextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                       const DB::XYZ& upVec, double lineWidth, DB::TextAlignFlags textAlign, const String& strText);
  TextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin, const DB::XYZ& baseVec,
                       const DB::XYZ& upVec, double lineWidth, DB::TextAlignFlags textAlign,
                       DB::TextNoteLeaderTypes leaderType, DB::TextNoteLeaderStyles leaderStyle,
                       const DB::XYZ& leaderEnd, const DB::XYZ& leaderElbow, const String& strText);
};

}  // namespace Vantrel::Tarsil::Creation
