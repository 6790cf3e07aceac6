/*
 * Answers questions about one parameter of the family that a document draws. An object holds just
 * a managed weak pointer to the document and an id, so nothing is cached and each getter looks
 * things up anew. Name, kind, unit and GUID go through getParameter, which checks the id first;
 * the family's own rules, such as formula and reporting, are asked of the owner family. Public
 * getters do their work inside call.
 */
#include "interface/DB/families/FamilyParameter.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/formulaText.h"
#include "engine/parameters/ParamDef.h"
#include "interface/core/Call.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

FamilyParameter::FamilyParameter(eng::ADocument& document, ElementId id) : document_(&document), id_(id) {}
bool FamilyParameter::isOf(const eng::ADocument& document) const { return document_.ptr() == &document; }
// The definition is looked up at each use because the parameter may have been removed since this
// object was made. The empty second argument stands for the element: this parameter belongs to
// none.
Parameter FamilyParameter::getParameter() const {
  eng::ADocument& document = document_.getValidPtr();
  if (!getParamDef(document, id_)) throw Exceptions::InvalidOperationException("This is an invalid family parameter.");
  return {document, {}, id_};
}

Ref<DB::Definition> FamilyParameter::get_Definition() const {
  return call([&] { return getParameter().get_Definition(); });
}
DB::StorageType FamilyParameter::get_StorageType() const {
  return call([&] { return getParameter().get_StorageType(); });
}
DB::DisplayUnitType FamilyParameter::get_DisplayUnitType() const {
  return call([&] { return getParameter().get_DisplayUnitType(); });
}
Guid FamilyParameter::get_GUID() const {
  return call([&] { return getParameter().get_GUID(); });
}
bool FamilyParameter::get_IsInstance() const {
  return call([&] {
    // A document without an owner family gives false here, not an exception. The id is not checked
    // either, unlike in getParameter.
    const eng::Family* family = eng::getOwnerFamily(document_.getValidPtr());
    return family && family->isInstanceParam(id_);
  });
}
bool FamilyParameter::get_IsReporting() const {
  return call([&] {
    const eng::Family* family = eng::getOwnerFamily(document_.getValidPtr());
    return family && family->isReporting(id_);
  });
}
bool FamilyParameter::get_CanAssignFormula() const {
  return call([&] {
    // Checked before getParameter, so that a bad id is reported as an ArgumentException and not as
    // the InvalidOperationException thrown there.
    if (!getParamDef(document_.getValidPtr(), id_))
      throw Exceptions::ArgumentException("It is an invalid family parameter.", "familyParameter");
    const DB::StorageType storage = getParameter().get_StorageType();
    return storage != DB::StorageType::None && storage != DB::StorageType::ElementId && !get_IsReporting();
  });
}
bool FamilyParameter::get_IsDeterminedByFormula() const {
  return call([&] {
    const eng::Family* family = eng::getOwnerFamily(document_.getValidPtr());
    return family && family->isDeterminedByFormula(id_);
  });
}
String FamilyParameter::get_Formula() const {
  return call([&] {
    const eng::ADocument& document = document_.getValidPtr();
    const eng::Family* family = eng::getOwnerFamily(document);
    // This return also guards the find below, whose result is used without a test of its own.
    if (!family || !family->isDeterminedByFormula(id_)) return String();
    // Formulas refer to parameters by id, and the captions are put in when the text is asked for.
    // A renamed parameter thus appears under its present name.
    const auto nameOf = [&](ElementId id) {
      const auto definition = getParamDef(document, id);
      if (!definition) throw Exceptions::InvalidOperationException("Family parameter formula access failed.");
      return eng::KnownParameter{id, definition->caption, definition->type};
    };
    return String(eng::toText(family->formulas.find(id_)->second, nameOf));
  });
}
Ref<ParameterSet> FamilyParameter::get_AssociatedParameters() const {
  return call([&] {
    eng::ADocument& document = document_.getValidPtr();
    const auto all = New<ParameterSet>();
    document.elements().each(eng::classOf<eng::Association>(), [&](const eng::Element& e) {
      const auto& a = static_cast<const eng::Association&>(e);
      if (a.parameterId == id_) all->Insert(New<Parameter>(document, a.elementId, a.propertyId));
    });
    // Locked only once the walk has filled it. If nothing follows the parameter, the caller gets
    // an empty set, not null.
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}

}  // namespace Vantrel::Tarsil::DB
