#include "interface/Creation/ItemFactoryBase.h"
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "interface/core/checks.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::Creation {

using DB::Structure::StructuralType;

Ref<DB::Level> ItemFactoryBase::NewLevel(double elevation) {
  return call([&] {
    validateFamilyCreationMethod(engine(document_), eng::FamilyOperation::Level);
    return create<DB::Level>(engine(document_), "",
                             [&](eng::ADocument& document) { return eng::Level::create(document, elevation); });
  });
}

// The engine makes no instance of a null symbol, which has no argument name of its own in the message.
Ref<DB::FamilyInstance> ItemFactoryBase::place(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                               const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                               StructuralType structuralType) {
  if (!symbol) throw Exceptions::ArgumentNullException("", "Value cannot be null.", FunctionId::ofMember());
  return call(
      document_.ptr(),
      [&](const DB::XYZ& location) {
        const eng::ADocument& here = engine(document_);
        requireIn(here, symbol, "symbol");
        requireIn(here, host, "host");
        requireIn(here, level, "level");
        return create<DB::FamilyInstance>(engine(document_), "Could not regenerate", [&](eng::ADocument& document) {
          const DB::ElementId on = level ? engine(level).id() : host ? engine(host).levelId : DB::ElementId();
          return eng::FamilyInstance::create(document, location, engine(symbol), host ? &engine(host) : nullptr, on,
                                             structuralType);
        });
      },
      Arg(location, ManagedToNativeParameter("location", FunctionId::ofMember())));
}

Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                           StructuralType structuralType) {
  return call([&] { return place(location, symbol, nullptr, nullptr, structuralType); });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                           const Ref<DB::Element>& host,
                                                           StructuralType structuralType) {
  return call([&] { return place(location, symbol, host, nullptr, structuralType); });
}

}  // namespace Vantrel::Tarsil::Creation
