/*
 * Creates bar shapes, reads them back and looks up the shared parameters that describe them. A
 * definition is drawn in a ShapeDraft that remembers its document; Create takes such a draft, and
 * GetRebarShapeDefinition gives one back for an existing shape. RebarShapeParameters translates
 * between definitions from a shared parameter file and the elements that stand for them in a
 * document. The document's own list of shapes is gathered at the end.
 */
#include "interface/DB/reinforcement/RebarShape.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/reinforcement/RebarShape.h"
#include "engine/reinforcement/ShapeDraft.h"
#include "engine/reinforcement/ShapeParameters.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/reinforcement/RebarShapeDefinition.h"
#include "interface/DB/reinforcement/RebarTypes.h"

namespace Vantrel::Tarsil::DB::Structure {

using Shape = eng::RebarShape;

Ref<RebarShape> RebarShape::Create(const Ref<DB::Document>& doc, const Ref<RebarShapeDefinition>& definition,
                                   const Ref<RebarShapeMultiplanarDefinition>& multiplanarDefinition, RebarStyle style,
                                   StirrupTieAttachmentType attachmentType, int startHookAngle,
                                   RebarHookOrientation startHookOrientation, int endHookAngle,
                                   RebarHookOrientation endHookOrientation, int higherEnd) {
  // The definition must be given, while the one for several planes is optional and arrives as a
  // null pointer for a flat shape.
  return call(
      [&](eng::ADocument& document, const eng::ShapeDraft& drawn, const eng::SeveralPlanes* planes) {
        // Compares the documents by address: a draft made for another open document is refused
        // even if the two have the same content.
        if (drawn.document.ptr() != &document)
          throw Exceptions::ArgumentException("The definition was drawn for another document.", "definition");
        return create<RebarShape>(document, "", [&](eng::ADocument& in) {
          // The hooks go in as start and then end, each an angle in whole degrees with its
          // orientation. GetHookAngle and GetHookOrientation later read such a pair by index.
          return Shape::create(
              in, drawn.definition, planes, style, attachmentType,
              {eng::HookOfShape{startHookAngle, startHookOrientation}, {endHookAngle, endHookOrientation}}, higherEnd);
        });
      },
      ARG(doc), ARG(definition), OPTIONAL(multiplanarDefinition));
}
bool RebarShape::get_SimpleLine() const { return get<&Shape::isSimpleLine>(this); }
bool RebarShape::get_SimpleArc() const { return get<&Shape::isSimpleArc>(this); }
DB::Structure::RebarStyle RebarShape::get_RebarStyle() const { return get<&Shape::style>(this); }
StirrupTieAttachmentType RebarShape::get_StirrupTieAttachment() const { return get<&Shape::attachment>(this); }
int RebarShape::get_HigherEnd() const { return get<&Shape::higherEnd>(this); }

// Makes a new draft on each call and hands it to an Owner, which is to free it. The draft carries
// this shape's document, so it passes the document check in Create for that document.
Ref<RebarShapeDefinition> RebarShape::GetRebarShapeDefinition() const {
  return call(
      [&] { return RebarShapeDefinition::of(Owner(new eng::ShapeDraft(documentOf(this), *engine(this).definition))); });
}
Ref<RebarShapeMultiplanarDefinition> RebarShape::GetMultiplanarDefinition() const {
  return call([&]() -> Ref<RebarShapeMultiplanarDefinition> {
    // The engine has no planes for a flat shape, and the caller then gets null instead of an empty
    // definition.
    const auto& planes = engine(this).planes;
    return planes ? copyOut<RebarShapeMultiplanarDefinition>(*planes) : nullptr;
  });
}
void RebarShape::SetAllowed(const Ref<RebarBarType>& barType, bool allowed) {
  call(
      this, [&](const eng::RebarBarType& type) { edit(this)->setAllowed(type.id(), allowed); }, ARG(barType));
}
// The engine keeps the permission by the id of the bar type, not by the handle, so two handles to
// one type give the same answer.
bool RebarShape::GetAllowed(const Ref<RebarBarType>& barType) const {
  return call(
      this, [&](const eng::RebarBarType& type) { return engine(this).isAllowed(type.id()); }, ARG(barType));
}
// The index goes to the engine as it is; no range is checked at this point.
int RebarShape::GetHookAngle(int index) const {
  return call([&] { return engine(this).getHook(index).degrees; });
}
RebarHookOrientation RebarShape::GetHookOrientation(int index) const {
  return call([&] { return engine(this).getHook(index).side; });
}
std::vector<Ref<DB::Curve>> RebarShape::GetCurvesForBrowser() const {
  return call([&] {
    std::vector<Ref<DB::Curve>> curves;
    // A shape for which the engine has no first bar gives an empty list, not an error.
    if (const std::optional<eng::BentBar> bar = engine(this).getFirstBar())
      for (const geo::Curve& c : eng::curvesOf(bar->pieces)) curves.push_back(DB::Curve::of(c));
    return curves;
  });
}
bool RebarShape::IsSameShapeIgnoringHooks(const Ref<RebarShape>& otherShape) const {
  return call(
      this, [&](const Shape& other) { return engine(this).isSameShapeIgnoringHooks(other); }, ARG(otherShape));
}

// --- parameters

static const eng::ExternalParam& sharedOf(const Ref<ExternalDefinition>& definition, const char* argName) {
  // The null check is made here because these definitions do not pass through ARG. The caller's
  // parameter name comes along so that the error names the argument of the public method.
  if (!definition) throwNullArgument(ManagedToNativeParameter(argName));
  return definition->native();
}
bool RebarShapeParameters::IsValidExternalDefinition(const Ref<ExternalDefinition>& param) {
  // Only the parameter's type decides; its name, group and GUID play no part.
  return call([&] { return eng::ShapeParameters::isSuitable(sharedOf(param, "param").type); });
}
ElementId RebarShapeParameters::GetElementIdForExternalDefinition(const Ref<DB::Document>& doc,
                                                                  const Ref<ExternalDefinition>& externalDefinition) {
  // Looks without creating: the document is taken as const. An empty ElementId means that it has
  // no such parameter.
  return call(
      [&](const eng::ADocument& document) {
        return eng::ShapeParameters::find(document, sharedOf(externalDefinition, "externalDefinition"));
      },
      ARG(doc));
}
ElementId RebarShapeParameters::GetOrCreateElementIdForExternalDefinition(
    const Ref<DB::Document>& doc, const Ref<ExternalDefinition>& externalDefinition) {
  return call(
      [&](eng::ADocument& document) {
        const eng::ExternalParam& shared = sharedOf(externalDefinition, "externalDefinition");
        // Looks first and returns a known id without opening a change, so asking again for the
        // same parameter leaves the document untouched. Only when the search gives an empty id is
        // the element made, inside a change.
        const ElementId known = eng::ShapeParameters::find(document, shared);
        if (!(known == ElementId())) return known;
        return change(document, "", [&] { return eng::ShapeParameters::getOrCreate(document, shared); });
      },
      ARG(doc));
}
Ref<ExternalDefinition> RebarShapeParameters::GetExternalDefinitionForElementId(
    const Ref<DB::Document>& doc, ElementId paramId, const Ref<DefinitionFile>& definitionFile) {
  return call(
      [&](const eng::ADocument& document, ElementId id) -> Ref<ExternalDefinition> {
        if (!definitionFile) throwNullArgument(ManagedToNativeParameter("definitionFile"));
        // Null if the id is not that of a shared parameter. The loops still run then, but the test
        // on shared lets nothing match, and the result is null.
        const auto* shared = document.find<eng::ParamElemExternal>(id);
        // The match goes by GUID and not by name, so a definition is found even if its name in the
        // file differs. The first match in the order of the groups wins.
        for (const Ref<DefinitionGroup>& group : definitionFile->get_Groups())
          for (const Ref<Definition>& d : group->get_Definitions())
            if (const auto known = as<ExternalDefinition>(d); shared && known && known->get_GUID() == shared->guid)
              return known;
        return nullptr;
      },
      ARG(doc), ARG(paramId));
}
std::vector<ElementId> RebarShapeParameters::GetAllRebarShapeParameters(const Ref<DB::Document>& doc) {
  return call([](const eng::ADocument& document) { return eng::ShapeParameters::getAll(document); }, ARG(doc));
}

}  // namespace Vantrel::Tarsil::DB::Structure
namespace Vantrel::Tarsil::DB {

// A member of Document has to be defined in a namespace that encloses the class, so Structure is
// closed before it and its types are named in full.
Ref<Structure::RebarShapeSet> Document::get_RebarShapes() const {
  return call([&] { return collect<Structure::RebarShapeSet, Structure::RebarShape>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
