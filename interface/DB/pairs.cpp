#include "engine/materials/MaterialElem.h"
#include "interface/core/Registry.h"
#include "interface/DB/BaseArray.h"
#include "interface/DB/DesignOption.h"
#include "interface/DB/ElementType.h"
#include "interface/DB/Family.h"
#include "interface/DB/FamilyInstance.h"
#include "interface/DB/FillPattern.h"
#include "interface/DB/GraphicsStyle.h"
#include "interface/DB/Grid.h"
#include "interface/DB/Group.h"
#include "interface/DB/HostObjAttributes.h"
#include "interface/DB/HostObject.h"
#include "interface/DB/Instance.h"
#include "interface/DB/Level.h"
#include "interface/DB/LineAndTextAttrSymbol.h"
#include "interface/DB/LinePattern.h"
#include "interface/DB/Material.h"
#include "interface/DB/ParameterFilterElement.h"
#include "interface/DB/Phase.h"
#include "interface/DB/PointCloudInstance.h"
#include "interface/DB/PointCloudType.h"
#include "interface/DB/ProjectUnit.h"
#include "interface/DB/PropertySetElement.h"
#include "interface/DB/ReferencePlane.h"
#include "interface/DB/View.h"
#include "interface/DB/Wall.h"
#include "interface/DB/WallType.h"

namespace Vantrel::Tarsil {

static Ref<Object> Material_MaterialElem_CustomCreator(const AObject& element) {
  using enum Engine::MaterialType;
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
