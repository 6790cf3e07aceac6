// Rooms, what bounds them, and their tags.
#pragma once
#include "interface/DB/families/Family.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/rooms/SpatialElementTag.h"

namespace Vantrel::Engine {
class RoomFilter;
class RoomTagFilter;
}
namespace Vantrel::Tarsil::DB::Architecture {

class BoundarySegmentArrayArray;

class BoundarySegment : public DB::BoundarySegment {
public:
  using DB::BoundarySegment::BoundarySegment;
};

class Room : public SpatialElement {
public:
  using SpatialElement::SpatialElement;
  Ref<BoundarySegmentArrayArray> get_Boundary() const;  // null: it is not enclosed
  Ref<GeometryElement> get_ClosedShell() const;         // the solid that it fills; null: it fills none
  bool IsPointInRoom(const XYZ& point) const;           // between its foot and its upper limit
  void Unplace();                                       // it leaves its place, and can be given another one

  // How high it is
  Ref<DB::Level> get_UpperLimit() const;  // null: its own level
  void set_UpperLimit(const Ref<DB::Level>& upperLimit);
  double get_LimitOffset() const;  // from there
  void set_LimitOffset(double limitOffset);
  double get_BaseOffset() const;  // from its own level
  void set_BaseOffset(double baseOffset);
  double get_UnboundedHeight() const;  // whatever hangs in between
  double get_Volume() const;           // 0 while the document calculates none: see VolumeCalculationSetting
};

class RoomTagType : public FamilySymbol {
public:
  using FamilySymbol::FamilySymbol;
};

class RoomTag : public SpatialElementTag {
public:
  using SpatialElementTag::SpatialElementTag;
  Ref<Architecture::Room> get_Room() const;  // null: it is gone
  Ref<Architecture::RoomTagType> get_RoomTagType() const;
  void set_RoomTagType(const Ref<Architecture::RoomTagType>& tagType);
};

class RoomFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::RoomFilter;
  RoomFilter();
};
class RoomTagFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::RoomTagFilter;
  RoomTagFilter();
};

}  // namespace Vantrel::Tarsil::DB::Architecture
