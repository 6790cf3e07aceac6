/*
 * Passes each call on to the engine's AddInId that this class owns, which is made from the Guid;
 * looking up a name in a document hands over the engine's document.
 */
#include "interface/DB/application/AddInId.h"
#include "engine/application/AddInId.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

AddInId::AddInId(const Guid& val) : Owning(make<Engine>(ARG(val))) {}
Guid AddInId::GetGUID() const { return get<&Engine::getGUID>(this); }
String AddInId::GetAddInName() const { return get<&Engine::getAddInName>(this); }
String AddInId::GetAddInNameFromDocument(const Ref<Document>& aDoc) const {
  return call([&](const eng::ADocument& document) { return engine(this).getAddInNameFromDocument(document); },
              ARG(aDoc));
}

}  // namespace Vantrel::Tarsil::DB
