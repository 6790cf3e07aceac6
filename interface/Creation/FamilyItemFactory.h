// What add-ins create in the document of a family, besides what they create in projects, too.
#pragma once
#include "interface/Creation/ItemFactoryBase.h"

namespace Vantrel::Tarsil::DB {
class Arc;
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

  // Dimensions. Without a type they are of the usual one. An arc says which of the angles is meant.
  Ref<DB::Dimension> NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                        const Ref<DB::ReferenceArray>& references,
                                        const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                        const Ref<DB::ReferenceArray>& references);
  Ref<DB::Dimension> NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                         const Ref<DB::Reference>& firstRef, const Ref<DB::Reference>& secondRef,
                                         const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                         const Ref<DB::Reference>& firstRef, const Ref<DB::Reference>& secondRef);
  Ref<DB::Dimension> NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                           const Ref<DB::Reference>& arcRef, const Ref<DB::Reference>& firstRef,
                                           const Ref<DB::Reference>& secondRef,
                                           const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                           const Ref<DB::Reference>& arcRef, const Ref<DB::Reference>& firstRef,
                                           const Ref<DB::Reference>& secondRef);
  Ref<DB::Dimension> NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                        const DB::XYZ& origin, const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                        const DB::XYZ& origin);
  // Letters as solids, whose lines run along the plane's x direction. The type may be null.
  Ref<DB::ModelText> NewModelText(const String& text, const Ref<DB::ModelTextType>& modelTextType,
                                  const Ref<DB::SketchPlane>& sketchPlane, const DB::XYZ& position,
                                  DB::HorizontalAlign horizontalAlign, double depth);
};

}  // namespace Vantrel::Tarsil::Creation
