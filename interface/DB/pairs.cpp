/*
 * Pairs interface classes with engine classes, so that an engine element can be handed out as an
 * object of the fitting class. Most pairings name just the class. Materials also bring a function
 * that looks into the element, because one engine class there stands for several interface
 * classes.
 */
#include "engine/materials/MaterialElem.h"
#include "interface/core/Registry.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/datums/Grid.h"
#include "interface/DB/datums/Level.h"
#include "interface/DB/datums/LineAndTextAttrSymbol.h"
#include "interface/DB/datums/ReferencePlane.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/families/FamilyInstance.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObjAttributes.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/PropertySetElement.h"
#include "interface/DB/options/DesignOption.h"
#include "interface/DB/patterns/FillPattern.h"
#include "interface/DB/patterns/LinePattern.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "interface/DB/pointclouds/PointCloudType.h"
#include "interface/DB/styles/GraphicsStyle.h"
#include "interface/DB/types/ElementType.h"
#include "interface/DB/types/Instance.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/DB/views/View.h"
#include "interface/DB/walls/Wall.h"
#include "interface/DB/walls/WallType.h"

namespace Vantrel::Tarsil {

// The cast below is unchecked, so this function fits the pairing of MaterialElem and no other.
static Ref<Object> Material_MaterialElem_CustomCreator(const AObject& element) {
  using enum Engine::MaterialType;
  // There is no default label: a kind without a case leaves the switch and becomes a plain
  // Material. Wood, for example, returns a MaterialWood at once, while Other and OtherStructural
  // share one class.
  switch (static_cast<const Engine::MaterialElem&>(element).materialType) {
    case Other:
    case OtherStructural:
      return makeWrapper<DB::MaterialOther>(element);
    case Steel:
      return makeWrapper<DB::MaterialSteel>(element);
    case Concrete:
      return makeWrapper<DB::MaterialConcrete>(element);
    case Wood:
      return makeWrapper<DB::MaterialWood>(element);
    case Generic:
      return makeWrapper<DB::MaterialGeneric>(element);
  }
  return makeWrapper<DB::Material>(element);  // a file may hold other kinds; one of them must not spoil every list
}

void pairDB() {
  using namespace DB;
  pairType<BaseArray>();
  pair<DesignOption>();
  pair<Element>();
  pair<ElementType>();
  pair<Family>();
  pair<FamilyInstance>();
  pair<FamilySymbol>();
  pair<FilterElement>();
  pair<FilledRegion>();
  pair<FillPatternElement>();
  pair<GraphicsStyle>();
  pair<Grid>();
  pair<GridType>();
  pair<Group>();
  pair<GroupType>();
  pair<HostObjAttributes>();
  pair<HostObject>();
  pair<InsertableObject>();
  pair<Instance>();
  pair<Level>();
  pair<LevelType>();
  pair<LineAndTextAttrSymbol>();
  pair<LinearArray>();
  pair<LinePatternElement>();
  // The creator decides by a value in the element, which the engine class alone does not tell. A
  // new subclass of Material needs a case there, not a line here.
  pair<Material>(Material_MaterialElem_CustomCreator);
  pair<ParameterFilterElement>();
  pair<Phase>();
  pair<PointCloudInstance>();
  pair<PointCloudType>();
  pair<ProjectUnit>();
  pair<PropertySetElement>();
  pair<RadialArray>();
  pair<ReferencePlane>();
  pair<View>();
  pair<View3D>();
  pair<Wall>();
  pair<WallType>();
}
}
