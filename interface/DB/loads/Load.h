// Loads at points, along lines and on areas, and their types. Forces and moments count along the axes of the model.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class AreaLoad;
class AreaLoadType;
class LineLoad;
class LineLoadType;
class LoadBase;
class LoadTypeBase;
class PointLoad;
class PointLoadType;
}
namespace Vantrel::Tarsil::DB {
class Curve;
}
namespace Vantrel::Tarsil::DB::Structure {

class LoadTypeBase : public ElementType {
public:
  using Engine = Vantrel::Engine::LoadTypeBase;
  using ElementType::ElementType;
};
class PointLoadType : public LoadTypeBase {
public:
  using Engine = Vantrel::Engine::PointLoadType;
  using LoadTypeBase::LoadTypeBase;
};
class LineLoadType : public LoadTypeBase {
public:
  using Engine = Vantrel::Engine::LineLoadType;
  using LoadTypeBase::LoadTypeBase;
};
class AreaLoadType : public LoadTypeBase {
public:
  using Engine = Vantrel::Engine::AreaLoadType;
  using LoadTypeBase::LoadTypeBase;
};
class LoadTypeBaseSet : public TypedSet<LoadTypeBaseSet, LoadTypeBase, ById> {};
using LoadTypeBaseSetIterator = LoadTypeBaseSet::Iterator;
class PointLoadTypeSet : public TypedSet<PointLoadTypeSet, PointLoadType, ById> {};
using PointLoadTypeSetIterator = PointLoadTypeSet::Iterator;
class LineLoadTypeSet : public TypedSet<LineLoadTypeSet, LineLoadType, ById> {};
using LineLoadTypeSetIterator = LineLoadTypeSet::Iterator;
class AreaLoadTypeSet : public TypedSet<AreaLoadTypeSet, AreaLoadType, ById> {};
using AreaLoadTypeSetIterator = AreaLoadTypeSet::Iterator;

// In the units of the model, with feet for meters: a newton is 3.28084, a newton per square meter 0.3048.
class LoadBase : public Element {
public:
  using Engine = Vantrel::Engine::LoadBase;
  using Element::Element;
  String get_LoadCaseName() const;  // these three are empty where there is none
  String get_LoadNatureName() const;
  String get_LoadCategoryName() const;       // of its case
  Ref<DB::Element> get_HostElement() const;  // the analytical model on which it lies; null: it is free
};

class PointLoad : public LoadBase {
public:
  using Engine = Vantrel::Engine::PointLoad;
  using LoadBase::LoadBase;
  XYZ get_Point() const;
  XYZ get_Force() const;
  XYZ get_Moment() const;
};

// Indexes are 0 and 1, for its ends. Any other gives a zero.
class LineLoad : public LoadBase {
public:
  using Engine = Vantrel::Engine::LineLoad;
  using LoadBase::LoadBase;
  bool get_UniformLoad() const;  // then its first force acts everywhere
  XYZ get_StartPoint() const;
  XYZ get_EndPoint() const;
  XYZ get_Point(int index) const;
  XYZ get_Force1() const;
  XYZ get_Force2() const;
  XYZ get_Force(int index) const;
  XYZ get_Moment1() const;
  XYZ get_Moment2() const;
  XYZ get_Moment(int index) const;
  bool get_ProjectedLoad() const;
};

// Up to three reference points have forces of their own.
class AreaLoad : public LoadBase {
public:
  using Engine = Vantrel::Engine::AreaLoad;
  using LoadBase::LoadBase;
  XYZ get_Force1() const;
  XYZ get_Force2() const;
  XYZ get_Force3() const;
  XYZ get_Force(int index) const;
  int get_NumRefPoints() const;  // at least 1
  XYZ get_RefPoint(int index) const;
  int get_NumLoops() const;
  int get_NumCurves(int index) const;                             // of a loop
  Ref<DB::Curve> get_Curve(int loopIndex, int curveIndex) const;  // null: there is none
};

}  // namespace Vantrel::Tarsil::DB::Structure
