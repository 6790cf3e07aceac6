/*
 * Offers the engine's connection types to callers: it creates them, lists them, and reads or
 * changes the symbol that stands for them. Single values pass straight through get and set to the
 * engine's members. Create and ValidFamilySymbolId put the same question to the engine, so callers
 * can find out beforehand whether a symbol will be accepted.
 */
#include "interface/DB/framing/StructuralConnectionType.h"
#include "engine/framing/StructuralConnectionType.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Structure {

using namespace Exceptions;

StructuralConnectionApplyTo StructuralConnectionType::get_ApplyTo() const { return get<&Engine::applyTo>(this); }
ElementId StructuralConnectionType::GetFamilySymbolId() const { return get<&Engine::familySymbolId>(this); }
void StructuralConnectionType::SetFamilySymbolId(ElementId familySymbolId) {
  set<&Engine::setFamilySymbolId>(this, ARG(familySymbolId));
}

Ref<StructuralConnectionType> StructuralConnectionType::Create(const Ref<Document>& doc,
                                                               StructuralConnectionApplyTo applyTo, const String& name,
                                                               ElementId familySymbolId) {
  return call(
      [&](eng::ADocument& document, const std::string& text, ElementId symbol) {
        // Asked before anything is created, so a refused symbol adds no type to the document. The
        // answer depends on applyTo as well as on the symbol.
        if (!Engine::validFamilySymbolId(document, applyTo, symbol))
          throw ArgumentException("The type cannot stand for a connection.", "familySymbolId", FunctionId::ofMember());
        return create<StructuralConnectionType>(
            document, "", [&](eng::ADocument& d) { return Engine::create(d, applyTo, text, symbol); });
      },
      ARG(doc), ARG(name), ARG(familySymbolId));
}
void StructuralConnectionType::GetAllStructuralConnectionTypeIds(const Ref<Document>& cda,
                                                                 std::vector<ElementId>& ids) {
  call(
      [&](const eng::ADocument& document) {
        // Collected apart from the caller's vector, so ids keeps its contents if something throws
        // on the way.
        std::vector<ElementId> all;
        document.elements().each(eng::classOf<Engine>(), [&](const eng::Element& e) { all.push_back(e.id()); });
        // The ascending order comes from here and does not depend on how the document walks its
        // elements.
        std::sort(all.begin(), all.end());
        // Replaces what the caller had in ids; nothing is appended.
        ids = std::move(all);
      },
      ARG(cda));
}
bool StructuralConnectionType::ValidFamilySymbolId(const Ref<Document>& doc, StructuralConnectionApplyTo applyTo,
                                                   ElementId familySymbolId) {
  return call(
      [&](const eng::ADocument& document, ElementId id) { return Engine::validFamilySymbolId(document, applyTo, id); },
      ARG(doc), ARG(familySymbolId));
}

}  // namespace Vantrel::Tarsil::DB::Structure
