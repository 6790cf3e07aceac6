// What bars have in common: sizes, hooks and covers; and how a single bar is bent. Lengths are in feet.
#pragma once
#include "interface/core/Held.h"
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Reinforcement.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class CoverType;
class RebarBarType;
class RebarHookType;
struct RebarBendData;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Structure {

// Bends are measured at their inner side. For each type of hooks it may say something of its own.
class RebarBarType : public ElementType {
public:
  using Engine = Vantrel::Engine::RebarBarType;
  using ElementType::ElementType;
  static Ref<RebarBarType> Create(const Ref<DB::Document>& ADoc);
  double get_MaximumBendRadius() const;
  void set_MaximumBendRadius(double maximumBendRadius);
  double get_StandardBendDiameter() const;
  void set_StandardBendDiameter(double standardBendDiam);
  double get_StandardHookBendDiameter() const;
  void set_StandardHookBendDiameter(double standardHookBendDiam);
  double get_StirrupTieBendDiameter() const;
  void set_StirrupTieBendDiameter(double stirrupTieBendDiam);
  double get_BarDiameter() const;
  void set_BarDiameter(double barDiam);

  bool GetHookPermission(ElementId hookId) const;
  void SetHookPermission(ElementId hookId, bool permission);
  bool GetAutoCalcHookLengths(ElementId hookId) const;
  void SetAutoCalcHookLengths(ElementId hookId, bool autoCalculated);
  double GetHookLength(ElementId hookId) const;             // of the straight piece behind the bend
  void SetHookLength(ElementId hookId, double hookLength);  // no longer calculated, as the next
  double GetHookOffsetLength(ElementId hookId) const;       // how far the tip lies from the bar
  void SetHookOffsetLength(ElementId hookId, double newLength);
};

class RebarHookType : public ElementType {
public:
  using Engine = Vantrel::Engine::RebarHookType;
  using ElementType::ElementType;
  static Ref<RebarHookType> Create(const Ref<DB::Document>& doc, double angle, double multiplier);
  RebarStyle get_Style() const;
  void set_Style(RebarStyle style);
  double get_HookAngle() const;  // radians
  void set_HookAngle(double hookAngle);
  double get_StraightLineMultiplier() const;  // of the bar's diameter
  void set_StraightLineMultiplier(double straightLineMultiplier);
  bool IsOffsetLengthRequired() const;  // for all but right angles and half turns
  double GetDefaultHookLength(double barDiameter) const;
  double GetHookExtensionLength(const Ref<RebarBarType>& barType) const;  // as that type says
};

class RebarCoverType : public ElementType {
public:
  using Engine = Vantrel::Engine::CoverType;
  using ElementType::ElementType;
  static Ref<RebarCoverType> Create(const Ref<DB::Document>& doc, const String& name, double coverDistance);
  double get_CoverDistance() const;
  void set_CoverDistance(double coverDistance);
};

class RebarBarTypeSet : public TypedSet<RebarBarTypeSet, RebarBarType, ById> {};
using RebarBarTypeSetIterator = RebarBarTypeSet::Iterator;
class RebarHookTypeSet : public TypedSet<RebarHookTypeSet, RebarHookType, ById> {};
using RebarHookTypeSetIterator = RebarHookTypeSet::Iterator;
class RebarCoverTypeSet : public TypedSet<RebarCoverTypeSet, RebarCoverType, ById> {};
using RebarCoverTypeSetIterator = RebarCoverTypeSet::Iterator;

// How one bar is bent. Changing it changes no model. Radii are those of the inner side.
class RebarBendData : public Owning<Vantrel::Engine::RebarBendData> {
public:
  using Owning::Owning;
  RebarBendData();
  RebarBendData(const Ref<RebarBarType>& barType, const Ref<RebarHookType>& hookType0,
                const Ref<RebarHookType>& hookType1, RebarStyle style);  // hooks may be null
  double get_BendRadius() const;
  void set_BendRadius(double bendRadius);
  double get_BarDiameter() const;
  void set_BarDiameter(double barDiameter);
  double get_HookLength0() const;
  void set_HookLength0(double hookLength0);
  double get_HookLength1() const;
  void set_HookLength1(double hookLength1);
  double get_HookBendRadius() const;
  void set_HookBendRadius(double hookBendRadius);
};

}  // namespace Vantrel::Tarsil::DB::Structure
