// Views of every kind.
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/views/Sheet.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

// Makes a floor or ceiling plan for a level. The level is tested for null, then for belonging to
// this document, before its name or id is read.
Ref<DB::ViewPlan> ItemFactoryBase::NewViewPlan(const String& pViewName, const Ref<DB::Level>& pLevel,
                                               DB::ViewPlanType viewType) {
  return call([&] {
    requireGiven(pLevel);
    requireIn(engine(getDocument()), pLevel, "pLevel");
    require(isMember(viewType));
    const std::string& given = pViewName;
    // Without a name the plan takes that of its level: a level called L2 gives a plan called L2.
    const std::string name = given.empty() ? engine(pLevel).name : given;
    validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::ViewPlan);
    return create<DB::ViewPlan>(engine(getDocument()), "", [&](eng::ADocument& document) {
      // CeilingPlan alone sets the flag; any other member gives a plan that isn't a ceiling plan.
      const DB::ElementId made = eng::DBViewPlan::create(document, name, engine(pLevel).id(),
                                                         viewType == DB::ViewPlanType::CeilingPlan);
      // isNameFree asks on behalf of an element, so the plan has to exist first. Names taken from
      // the level are tested too, and the throw leaves the lambda before the id is returned.
      if (!eng::isNameFree(*document.find(made), name)) throw InvalidOperationException("The name is not unique!");
      return made;
    });
  });
}

Ref<DB::View3D> ItemFactoryBase::NewView3D(const DB::XYZ& viewDirection) {
  return call([&] {
    requireGiven(viewDirection);
    // Comes after the null test, since it reads the vector. Any other length will do: the vector
    // is passed on unscaled.
    if (viewDirection.IsZeroLength())
      throw ArgumentException("The direction vector can't be zero.", "viewDirection", FunctionId::ofMember());
    validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::View3D);
    return create<DB::View3D>(engine(getDocument()), "", [&](eng::ADocument& document) {
      return eng::DBView3d::create(document, geo::toVec(viewDirection));
    });
  });
}

Ref<DB::ViewSection> ItemFactoryBase::NewViewSection(const Ref<DB::BoundingBoxXYZ>& box) {
  return call([&] {
    if (!box) throw ArgumentNullException("pBox", "Value cannot be null.", FunctionId::ofMember());
    validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::ViewSection);
    return create<DB::ViewSection>(engine(getDocument()), {"", "Document regeneration failed"},
                                   [&](eng::ADocument& document) {
                                     const DB::ElementId made = eng::DBViewSection::create(document, engine(box));
                                     // A default id stands for no section made, so it must not be
                                     // returned as one.
                                     if (made == DB::ElementId()) throw InvalidOperationException("");
                                     return made;
                                   });
  });
}

// Takes no name and no level, and asks no validateFamilyCreationMethod, unlike the three methods
// above, which are on ItemFactoryBase.
Ref<DB::ViewDrafting> Document::NewViewDrafting() {
  return call([&] {
    return create<DB::ViewDrafting>(engine(getDocument()), "",
                                    [](eng::ADocument& document) { return eng::DBViewAnonDrafting::create(document); });
  });
}

// The title block may be null; the engine is then given a null symbol.
Ref<DB::ViewSheet> Document::NewViewSheet(const Ref<DB::FamilySymbol>& titleBlock) {
  return call(
      getDocument().ptr(),
      [&](const eng::FamilySymbol* symbol) {
        return create<DB::ViewSheet>(engine(getDocument()), "", [&](eng::ADocument& document) {
          // Sheets come from DBViewDrafting, while the drafting views above come from
          // DBViewAnonDrafting; the two are easily mixed up.
          return eng::DBViewDrafting::create(document, symbol);
        });
      },
      OPTIONAL(titleBlock));
}

}  // namespace Vantrel::Tarsil::Creation
