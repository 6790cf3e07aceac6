/*
 * Lets add-ins read and change solid text kept by the engine as a Text3dElem. The setters for
 * text, depth and alignment check their argument first and only then start a change, so a bad
 * argument and a result the engine can't build raise different exceptions. The location is a small
 * object of its own that reads its point from the element, and visibility can be set only in the
 * document of a family.
 */
#include "interface/DB/texts/ModelText.h"
#include "engine/families/Family.h"
#include "engine/texts/Text3dElem.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/families/subcategory.h"
#include "interface/DB/placement/Location.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInParameter;

String ModelText::get_Text() const { return get<&eng::Text3dElem::text>(this); }
void ModelText::set_Text(const String& value) {
  call(
      [&](const std::string& text) {
        // Null never gets this far: the argument check around the lambda turns it into an
        // ArgumentNullException.
        if (text.empty()) throw ArgumentException("The text can't be empty.", "text");
        change<&eng::Text3dElem::text>(this, "Regen failed.", ARG(value));
      },
      Arg(value, ManagedToNativeParameter("text", FunctionId::ofMember())));
}

class ModelTextPoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  // The cast needs no check, since get_Location below makes this object for a ModelText only.
  XYZ get_Point() const override {
    return call([&] { return static_cast<const eng::Text3dElem&>(engine(getAPIElement())).coord; });
  }
};
Ref<DB::Location> ModelText::get_Location() const { return New<ModelTextPoint>(Ref(this)); }

double ModelText::get_Depth() const { return get<&eng::Text3dElem::extrusionHeight>(this); }
void ModelText::set_Depth(double depth) {
  call([&] {
    // This has to come before the limit: a comparison with NaN is false, so NaN would pass the
    // next check.
    requireFinite(depth, "Value is not a finite number.", "depth");
    // The sign is free, so the absolute value is compared. A depth of 0 passes both checks and is
    // refused by the change, as "Regen failed."
    if (std::abs(depth) > geo::kLongest)
      throw ArgumentException("The depth can't be bigger than " + std::to_string(int(geo::kLongest)), "depth");
    change<&eng::Text3dElem::setExtrusionHeight>(this, "Regen failed.", ARG(depth));
  });
}
HorizontalAlign ModelText::get_HorizontalAlignment() const { return get<&eng::Text3dElem::textAlignment>(this); }
void ModelText::set_HorizontalAlignment(HorizontalAlign align) {
  call([&] {
    requireMember(align, "align");
    change<&eng::Text3dElem::textAlignment>(this, "Regen failed.", ARG(align));
  });
}
Ref<DB::ModelTextType> ModelText::get_ModelTextType() const {
  return ref<DB::ModelTextType, &eng::Text3dElem::typeId>(this);
}
void ModelText::set_ModelTextType(const Ref<DB::ModelTextType>& value) {
  setType(this, ARG(value), "Model text type is not valid for this model text.");
}

// --- in families

Ref<FamilyElementVisibility> ModelText::GetVisibility() const {
  return call([&]() -> Ref<FamilyElementVisibility> {
    if (!eng::getOwnerFamily(documentOf(this))) return nullptr;
    return copyOut<FamilyElementVisibility>(engine(this).visibility);
  });
}
void ModelText::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call(
      [&](const auto&) {
        if (!eng::getOwnerFamily(documentOf(this)))
          throw InvalidOperationException("Visibility is accessible only in family document.");
        // Read before the change starts, so if this throws, nothing has been edited.
        const auto record = visibility->getFamElemVisibility(FamilyElementVisibilityType::Model);
        change(this, "Regen failed.", [&] { edit(this)->visibility = record; });
      },
      ARG(visibility));
}
Ref<DB::Category> ModelText::get_Subcategory() const {
  return call(
      [&] { return DB::Category::of(documentOf(this), getElementSubCategory(engine(this), FAMILY_ELEM_SUBCATEGORY)); });
}
void ModelText::set_Subcategory(const Ref<DB::Category>& subcategory) {
  call([&](const auto&) { setElementSubCategory(engine(this), FAMILY_ELEM_SUBCATEGORY, subcategory->get_Id()); },
       ARG(subcategory));
}

}  // namespace Vantrel::Tarsil::DB
