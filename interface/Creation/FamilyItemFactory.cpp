/*
 * Tells family documents from others by whether eng::getOwnerFamily finds a family, and hands out
 * the factory for family items only where it does.
 */
#include "interface/Creation/FamilyItemFactory.h"
#include "engine/families/Family.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB {

bool Document::get_IsFamilyDocument() const {
  return call([&] { return eng::getOwnerFamily(engine(this)) != nullptr; });
}
Ref<Family> Document::get_OwnerFamily() const {
  return call([&] { return wrap<Family>(eng::getOwnerFamily(engine(this))); });
}
Ref<Creation::FamilyItemFactory> Document::get_FamilyCreate() const {
  return call([&] {
    if (!eng::getOwnerFamily(engine(this)))
      throw Exceptions::InvalidOperationException(
          "Document.FamilyCreate can only be used in the Tarsil Family Editor. Use Document.Create with project "
          "documents.");
    // Each call makes a factory of its own, so callers must not rely on getting the same object
    // twice.
    return New<Creation::FamilyItemFactory>(Document::of(engine(this)));
  });
}

}  // namespace Vantrel::Tarsil::DB
