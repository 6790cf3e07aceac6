// Instances of flat families, which are drawn in one view.
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/Call.h"
#include "interface/Creation/ItemFactoryBase.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using DB::BuiltInCategory;
using Exceptions::ArgumentException;

// The lambda takes its arguments in the order of the ARG list, which is type, view, point, and not
// that of the method. All checks are done before create() is entered.
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& origin, const Ref<DB::FamilySymbol>& symbol,
                                                           const Ref<DB::View>& specView) {
  return call(
      getDocument().ptr(),
      [&](const eng::FamilySymbol& type, const eng::DBView& view, const DB::XYZ& at) {
        if (eng::cast<eng::DBView3d>(&view))
          throw ArgumentException("A view-specific family instance can't be created in a 3d view.", "specView");
        // The family is looked up in the symbol's own document, because its id has a meaning only
        // there.
        if (!type.document().at<eng::Family>(type.familyId).is2d())
          throw ArgumentException("Only a 2D family can be placed on a specific view.", "symbol");
        const bool isSheet = view.getViewType() == DB::ViewType::DrawingSheet;
        // The two category tests mirror each other: title blocks need a sheet and detail
        // components must not be on one. Other flat families pass on either.
        if (type.getCategoryId() == BuiltInCategory::OST_TitleBlocks && !isSheet)
          throw ArgumentException("Title blocks may only be created in sheets.", "symbol");
        if (type.getCategoryId() == BuiltInCategory::OST_DetailComponents && isSheet)
          throw ArgumentException("Detail components may not be created in sheets.", "symbol");
        return create<DB::FamilyInstance>(engine(getDocument()), "Could not regenerate", [&](eng::ADocument& document) {
          const DB::ElementId made = eng::FamilyInstance::create(document, at, type, nullptr, {}, {});
          const auto instance = document.edit(document.at<eng::FamilyInstance>(made));
          // Ties the instance to the view, which create() was not told about.
          instance->ownerViewId = view.id();
          // Where the view's plane does not face straight up, the instance is turned into that
          // plane. Going through in() and at() drops the point's distance from it: on a plane at y
          // = 0, the point (2, 5, 3) lands at (2, 0, 3). In other views it stays as created.
          if (const auto paper = view.getPlane(); paper && !near(paper->z(), {0, 0, 1}))  // a section's, say
            instance->placeAt({paper->x, paper->y, paper->z(), paper->at(paper->in(eng::geo::toVec(at)))});
          return made;
        });
      },
      ARG(symbol), ARG(specView), ARG(origin));
}

Ref<DB::AnnotationSymbol> ItemFactoryBase::NewAnnotationSymbol(
    const DB::XYZ& origin, const Ref<DB::AnnotationSymbolType>& annotationSymbolType, const Ref<DB::View>& specView) {
  // All the checks on view and family are those of NewFamilyInstance. Only the class of the result
  // differs.
  return call([&] { return as<DB::AnnotationSymbol>(NewFamilyInstance(origin, annotationSymbolType, specView)); });
}

}  // namespace Vantrel::Tarsil::Creation
