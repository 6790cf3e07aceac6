// Text as a solid: letters on a building, on a sign.
#pragma once
#include "engine/styles/FamElemVisibility.h"
#include "engine/texts/Writing.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class SketchPlane;

class Text3dAttrSymbol : public ElementClass<Text3dAttrSymbol, ElementType> {
public:
  FIELD(double, textSize, 0.5, {BuiltInParameter::MODEL_TEXT_SIZE, Limit::Size});  // of a capital letter
  FIELD(std::string, font, "DejaVu Sans", BuiltInParameter::TEXT_FONT);
  FIELD(bool, isBold, {}, BuiltInParameter::TEXT_STYLE_BOLD);
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ModelText; }
};

class Text3dElem : public ElementClass<Text3dElem, Element> {
public:
  FIELD(std::string, text, {}, BuiltInParameter::TEXT_TEXT);
  FIELD(XYZ, coord, {}, Placed::Point);  // on the base line of the first line
  FIELD(XYZ, baseVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, upVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(double, extrusionHeight, 0.5, Limit::Offset);  // towards the reader; below 0: into the wall
  FIELD(HorizontalAlign, textAlignment, HorizontalAlign::Left, BuiltInParameter::TEXT_ALIGN_HORZ);
  FIELD(ElementId, planeId, {}, {Link::Uses, Concerns::Nobody});  // on which it lies, and with which it goes
  FIELD(XYZ, planeOrigin);  // these two as they were when the text was last renewed
  FIELD(XYZ, planeNormal, XYZ(0, 0, 1));
  // In families
  FIELD(FamElemVisibility, visibility);
  FIELD(ElementId, subcategoryId, {}, Link::Needs);

  // Its lines run along the plane's x. Invalid: so thin a text is no solid.
  static ElementId create(const SketchPlane& plane, const std::string& text, ElementId typeId, const XYZ& position,
                          HorizontalAlign align, double depth);
  ElementId getCategoryId() const override;  // that of its family
  Writing getWriting() const;
  geo::RepPtr getGeometry() const override;     // a solid for each line
  Err setExtrusionHeight(double height);        // refuses what would be no solid
  void transform(const geo::Trf& by) override;  // it can be read in a mirror, too
  void regenerate(ADocument& document) const override;
  static void properties(Properties<Text3dElem>& p);
private:
  geo::Frame getPlace() const;
  void lieOn(const geo::Frame& plane);
  mutable geo::RepPtr rep_;  // made when somebody looks
};

}  // namespace Vantrel::Engine
