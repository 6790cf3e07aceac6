// How curves are drawn in families: what several classes of curves have in common. Not for add-ins.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Engine {
struct FamElemVisibility;
}
namespace Vantrel::Tarsil::DB {

class CurveElement;
class FamilyElementVisibility;
class GraphicsStyle;

bool isInFamily(const CurveElement* curve);
Ref<FamilyElementVisibility> visibilityOf(const CurveElement* curve);
void setVisibility(const CurveElement* curve, const eng::FamElemVisibility& record);
Ref<GraphicsStyle> subcategoryOf(const CurveElement* curve);  // null: the family's own category
void setSubcategory(const CurveElement* curve, const Arg<Ref<GraphicsStyle>>& subcategory);

}  // namespace Vantrel::Tarsil::DB
