// Dimensions measure between references, and hold what they measure when they are locked, equal or labelled.
#pragma once
#include <optional>
#include "interface/DB/elements/Element.h"
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Dimensions.h"

namespace Vantrel::Engine {
class Dimension;
class DimensionStyle;
class SpotElevation;
class SpotElevationStyle;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class DimensionSegmentArray;
class FamilyParameter;
class Location;
class ReferenceArray;

class DimensionType : public ElementType {
public:
  using Engine = Vantrel::Engine::DimensionStyle;
  using ElementType::ElementType;
  DimensionStyleType get_StyleType() const;  // which dimensions can be of this type
};

class Dimension : public Element {
public:
  using Engine = Vantrel::Engine::Dimension;
  using Element::Element;
  void set_Name(const String& name) override;  // always refused
  DB::DimensionShape get_DimensionShape() const;
  Ref<DB::DimensionType> get_DimensionType() const;
  void set_DimensionType(const Ref<DB::DimensionType>& value);
  Ref<DB::View> get_View() const;
  Ref<DB::Curve> get_Curve() const;            // on which it is drawn, read-only; null: none
  Ref<ReferenceArray> get_References() const;  // without those that lead nowhere now

  std::optional<double> get_Value() const;          // feet or radians; none: each segment has its own
  String get_ValueString() const;                   // as people read it; null where there is no value
  int get_NumberOfSegments() const;                 // 0: it has a single value
  Ref<DimensionSegmentArray> get_Segments() const;  // none where it has a single value

  // What it holds. Elements are moved to fit, datums last; what was moved by hand or is pinned stays.
  bool get_IsLocked() const;
  void set_IsLocked(bool isLocked);
  bool get_AreSegmentsEqual() const;
  void set_AreSegmentsEqual(bool areSegmentsEqual);
  Ref<FamilyParameter> get_Label()
      const;  // in families: it keeps the value that the current type has. Null: it has none
  void set_Label(const Ref<FamilyParameter>& label);
};

class SpotDimensionType : public DimensionType {
public:
  using Engine = Vantrel::Engine::SpotElevationStyle;
  using DimensionType::DimensionType;
};

class SpotDimension : public Dimension {  // tells how high a point lies, or its coordinates
public:
  using Engine = Vantrel::Engine::SpotElevation;
  using Dimension::Dimension;
  Ref<DB::Location> get_Location() const override;  // a LocationPoint: the measured point, which only its host moves
  Ref<DB::SpotDimensionType> get_SpotDimensionType() const;
  void set_SpotDimensionType(const Ref<DB::SpotDimensionType>& value);
};

// One of several between the references of a dimension. It is looked up at each call: it may vanish and come back.
class DimensionSegment : public APIObject {
  Ref<Document> document_;
  ElementId dimension_;
  int index_;
  const Vantrel::Engine::Dimension& dimension() const;
public:
  DimensionSegment(Ref<Document> document, ElementId dimension, int index)
      : document_(std::move(document)),
        dimension_(dimension),
        index_(index) {}
  XYZ get_Origin() const;  // where its value is written
  std::optional<double> get_Value() const;
  String get_ValueString() const;
  bool get_IsLocked() const;
  void set_IsLocked(bool isLocked);
};

}  // namespace Vantrel::Tarsil::DB
