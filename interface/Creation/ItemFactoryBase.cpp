/*
 * Makes a level in the document the factory was given: the check for family documents runs first,
 * then create has the engine make it and hands back the interface's object.
 */
#include "interface/Creation/ItemFactoryBase.h"
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "interface/core/checks.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::Creation {

Ref<DB::Level> ItemFactoryBase::NewLevel(double elevation) {
  return call([&] {
    validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::Level);
    return create<DB::Level>(engine(getDocument()), "",
                             [&](eng::ADocument& document) { return eng::Level::create(document, elevation); });
  });
}

}  // namespace Vantrel::Tarsil::Creation
