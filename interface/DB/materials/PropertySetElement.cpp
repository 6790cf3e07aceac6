/*
 * Makes property sets in a document, either empty for one aspect or as a copy of another set, by
 * handing the engine's own maker to create inside call.
 */
#include "interface/DB/materials/PropertySetElement.h"
#include "engine/materials/MaterialProperties.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

Ref<PropertySetElement> PropertySetElement::Create(const Ref<DB::Document>& document, MaterialAspect materialAspect) {
  return call(
      [&](eng::ADocument& in) {
        // A C++ enum can hold a number that names none of its values, so such an aspect is turned
        // away before the engine makes anything.
        if (!isMember(materialAspect)) throw Exceptions::ArgumentOutOfRangeException("materialAspect", "");
        return create<PropertySetElement>(
            in, "", [&](eng::ADocument& d) { return eng::PropertySetElement::create(d, materialAspect); });
      },
      ARG(document));
}
Ref<PropertySetElement> PropertySetElement::Duplicate(const Ref<DB::Document>& document, const String& name) const {
  return call(
      [&](eng::ADocument& into, const std::string& given) {
        // The copy is made in the document that was passed in, which may be another than the one
        // this set is in.
        return create<PropertySetElement>(into, "",
                                          [&](eng::ADocument& d) { return engine(this).duplicate(d, given); });
      },
      ARG(document), ARG(name));
}

}  // namespace Vantrel::Tarsil::DB
