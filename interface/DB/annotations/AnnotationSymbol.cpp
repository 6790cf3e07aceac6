/*
 * Decides by category which interface class stands for an engine family instance or symbol, and
 * carries out what annotation symbols can do. A symbol has no engine class of its own: its methods
 * work on the engine's FamilyInstance, which also holds the leaders. Reading goes through call or
 * ref, changing through change, setType or create. The document's set of annotation types is
 * gathered here too.
 */
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/elements.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/leaders/leaders.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Space.h"

namespace Vantrel::Tarsil {

// Components and symbols are one class in the engine.
Creator FamilyInstance_FamilyInstance_CustomCreator(const AObject& instance) {
  using enum DB::BuiltInCategory;
  // A category without a row falls back to a plain FamilyInstance, as a door does. The row for
  // generic annotations is what lets an element fetched by id be cast to AnnotationSymbol.
  return byCategory(instance,
                    {{OST_GenericAnnotation, makeWrapper<DB::AnnotationSymbol>},
                     {OST_CurtainWallMullions, makeWrapper<DB::Mullion>},
                     {OST_CurtainWallPanels, makeWrapper<DB::Panel>}},
                    makeWrapper<DB::FamilyInstance>);
}
Creator FamilySymbol_FamilySymbol_CustomCreator(const AObject& symbol) {
  // The same for types. A new kind of symbol class needs a row here, or its types come out as
  // plain FamilySymbol.
  return byCategory(symbol,
                    {{DB::BuiltInCategory::OST_GenericAnnotation, makeWrapper<DB::AnnotationSymbolType>},
                     {DB::BuiltInCategory::OST_RoomTags, makeWrapper<DB::Architecture::RoomTagType>},
                     {DB::BuiltInCategory::OST_MEPSpaceTags, makeWrapper<DB::Mechanical::SpaceTagType>},
                     {DB::BuiltInCategory::OST_AreaTags, makeWrapper<DB::AreaTagType>},
                     {DB::BuiltInCategory::OST_Truss, makeWrapper<DB::Structure::TrussType>}},
                    makeWrapper<DB::FamilySymbol>);
}

}  // namespace Vantrel::Tarsil
namespace Vantrel::Tarsil::DB {

Ref<FamilyInstance> AnnotationSymbol::get_AsFamilyInstance() const {
  // Wraps the same engine object under its base class; nothing is copied, so both have the same
  // id.
  return call([&] { return wrap<FamilyInstance>(&engine(this)); });
}
Ref<DB::AnnotationSymbolType> AnnotationSymbol::get_AnnotationSymbolType() const {
  return ref<DB::AnnotationSymbolType, &eng::FamilyInstance::typeId>(this);
}
void AnnotationSymbol::set_AnnotationSymbolType(const Ref<DB::AnnotationSymbolType>& value) {
  setType(this, ARG(value), "Annotation symbol type is not valid for this annotation symbol.");
}

Ref<LeaderArray> AnnotationSymbol::get_Leaders() const {
  return call([&] { return leadersOf(engine(this)); });
}
void AnnotationSymbol::addLeader() { change<&eng::FamilyInstance::addLeader>(this); }
void AnnotationSymbol::removeLeader() {
  call([&] {
    // Checked before the change begins, so a symbol without leaders is refused and left as it was.
    if (engine(this).leaders.list.empty()) throw Exceptions::InvalidOperationException("");
    change<&eng::FamilyInstance::removeLeader>(this);
  });
}
Ref<AnnotationSymbol> AnnotationSymbol::duplicate() const {
  return call([&] {
    return create<AnnotationSymbol>(documentOf(this), "", [&](eng::ADocument& document) {
      // One id goes in, so the first id that comes back is the copy. The zero shift keeps it in
      // the same place.
      const std::vector<ElementId> own{engine(this).id()};
      return eng::ElementTransformUtils::copyElements(document, own, XYZ())[0];
    });
  });
}

Ref<AnnotationSymbolTypeSet> Document::get_AnnotationSymbolTypes() const {
  return call([&] {
    const eng::ADocument& document = engine(this);
    // A category can have more than one list of elements, so they are merged before the types are
    // wrapped.
    const auto lists = document.elements().listsOf(BuiltInCategory::OST_GenericAnnotation);
    return list<AnnotationSymbolTypeSet, AnnotationSymbolType>(document, eng::ElementTable::merge(lists));
  });
}

}  // namespace Vantrel::Tarsil::DB
