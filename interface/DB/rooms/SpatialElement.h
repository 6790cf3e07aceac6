// What rooms, spaces and areas have in common: a place in a circuit of their level, and what bounds it.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/Property.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {
class RoomElem;
struct SpatialElementBoundaryOptions;
}
namespace Vantrel::Tarsil::DB {

class Curve;

class SpatialElementBoundaryOptions : public Owning<Vantrel::Engine::SpatialElementBoundaryOptions> {
public:
  using Owning::Owning;
  SpatialElementBoundaryOptions();
  PROPERTY(bool, StoreFreeBoundaryFaces);  // also those parts of its faces that no element bounds
  // At the faces of walls, or in their middle.
  PROPERTY(DB::SpatialElementBoundaryLocation, SpatialElementBoundaryLocation);
};

// A piece of a boundary, as it was when somebody asked.
class BoundarySegment : public APIObject {
  Ref<DB::Document> document_;
  ElementId elementId_;
  Ref<DB::Curve> curve_;
public:
  BoundarySegment(const Ref<DB::Document>& document, ElementId elementId, const Ref<DB::Curve>& curve);
  Ref<DB::Document> get_Document() const { return document_; }
  Ref<DB::Element> get_Element() const;  // that bounds it; null: it is gone
  Ref<DB::Curve> get_Curve() const;      // a copy
};

class SpatialElement : public Element {
public:
  using Engine = Vantrel::Engine::RoomElem;
  using Element::Element;
  void set_Name(const String& name) override;
  String get_Number() const;
  void set_Number(const String& number);
  Ref<DB::Location> get_Location() const override;  // a LocationPoint; null: it is not placed
  double get_Area() const;                          // 0: it is not placed, not enclosed, or an older one lies there
  double get_Perimeter() const;                     // of all its loops: also around what stands free in it
  // The outer loop first. Empty: there is none.
  std::vector<std::vector<Ref<BoundarySegment>>> GetBoundarySegments(
      const Ref<SpatialElementBoundaryOptions>& options) const;
};

}  // namespace Vantrel::Tarsil::DB
