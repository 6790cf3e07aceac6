// What add-ins create in the document of a family, besides what they create in projects, too.
#pragma once
#include "interface/Creation/ItemFactoryBase.h"

namespace Vantrel::Tarsil::DB {
class ModelText;
class ModelTextType;
class SymbolicCurve;
}
namespace Vantrel::Tarsil::Creation {

class FamilyItemFactory : public ItemFactoryBase {  // the factory behind document->get_FamilyCreate()
public:
  using ItemFactoryBase::ItemFactoryBase;

  // Seen only in views that look at its plane, where it stands for the family's shape.
  Ref<DB::SymbolicCurve> NewSymbolicCurve(const Ref<DB::Curve>& curve, const Ref<DB::SketchPlane>& sketchPlane);
  // Letters as solids, whose lines run along the plane's x direction. The type may be null.
  Ref<DB::ModelText> NewModelText(const String& text, const Ref<DB::ModelTextType>& modelTextType,
                                  const Ref<DB::SketchPlane>& sketchPlane, const DB::XYZ& position,
                                  DB::HorizontalAlign horizontalAlign, double depth);
};

}  // namespace Vantrel::Tarsil::Creation
