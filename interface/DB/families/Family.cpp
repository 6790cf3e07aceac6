#include "interface/DB/families/Family.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/partAtom.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

Ref<FamilySymbolSet> Family::get_Symbols() const {
  return call([&] {
    const auto set = New<FamilySymbolSet>();
    const eng::Family& family = engine(this);
    for (const auto* s : family.document().users<&eng::FamilySymbol::familyId>(family.id()))
      set->Insert(wrap<FamilySymbol>(s));
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}

void Family::ExtractPartAtom(const String& xmlFilePath) const {
  call([&] {
    const std::string& path = xmlFilePath;
    if (path.empty())
      throw Exceptions::ArgumentException("The xmlFilePath should not be null or empty.", "xmlFilePath");
    try {
      eng::extractPartAtomFromFamily(engine(this), path);
    } catch (const Exceptions::IOException&) {
      throw Exceptions::InternalException("Failed to extract PartAtom from the family object.",
                                          std::current_exception());
    }
  });
}

Ref<DB::Family> FamilySymbol::get_Family() const { return ref<DB::Family, &eng::FamilySymbol::familyId>(this); }

}  // namespace Vantrel::Tarsil::DB
