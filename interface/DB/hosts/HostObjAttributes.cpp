/*
 * Hands out the layers of a host type as a structure of its own and takes one back, so edits reach
 * the type only when they are set.
 */
#include "interface/DB/hosts/HostObjAttributes.h"
#include "engine/hosts/HostObjAttr.h"
#include "interface/core/Call.h"
#include "interface/DB/hosts/CompoundStructure.h"

namespace Vantrel::Tarsil::DB {

Ref<CompoundStructure> HostObjAttributes::GetCompoundStructure() const {
  return call([&]() -> Ref<CompoundStructure> {
    if (engine(this).layers.empty()) return nullptr;
    return New<CompoundStructure>(Owner(new eng::CompoundStructure(engine(this).getCompoundStructure())));
  });
}
void HostObjAttributes::SetCompoundStructure(const Ref<CompoundStructure>& compoundStructure) {
  call(
      [&](const eng::CompoundStructure& structure) {
        // Checked against the document of the type, before the change begins, so a refused
        // structure leaves the type untouched.
        if (!structure.check(documentOf(this)).empty())
          throw Exceptions::ArgumentException(
              "CompoundStructure is not valid. You can get more details abou the errors by calling the method "
              "IsValid() and checking the output arguments.",
              "compoundStructure");
        change(this, [&] { edit(this)->setCompoundStructure(structure); });
      },
      ARG(compoundStructure));
}

}  // namespace Vantrel::Tarsil::DB
