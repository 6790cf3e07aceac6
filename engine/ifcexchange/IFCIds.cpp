/*
 * Looks up the texts that are kept by element numbers, and offers global ids as parameters. The
 * find functions share findIn(), which gives null for a number that has no text.
 * addIFCParameters() enters idOf(), idOfType() and idInProject() in the property lists of their
 * classes, from where they are called for single elements.
 */
#include "engine/ifcexchange/IFCIds.h"
#include <algorithm>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

IFCIds::Texts IFCIds::textsOf(const std::map<ElementId, std::string>& all) {
  Texts texts;
  for (const auto& [id, text] : all) texts.insert({id.get_IntegerValue(), text});
  return texts;
}

// The pointer leads to the text in the map, not to a copy, so take what is needed before the map
// changes.
static const std::string* findIn(const IFCIds::Texts& texts, int number) {
  const auto found = texts.find(number);
  return found == texts.end() ? nullptr : &found->second;
}
const std::string* IFCIds::find(int number) const { return findIn(guids, number); }
const std::string* IFCIds::findEntity(ElementId of) const { return findIn(pieceKinds, of.get_IntegerValue()); }
const std::string* IFCIds::findFamilyName(ElementId family) const {
  return findIn(familyTitles, family.get_IntegerValue());
}
const std::string* IFCIds::findPorts(ElementId of) const { return findIn(ports, of.get_IntegerValue()); }
const std::string* IFCIds::findMeasure(ElementId parameter) const {
  return findIn(measures, parameter.get_IntegerValue());
}

// --- as parameters

static std::optional<std::string> idOf(const Element& e) {
  // Types are elements too, so they would get this parameter as well; theirs is IFC_TYPE_GUID.
  if (cast<ElementType>(&e)) return {};
  const auto category = Category::find(e.document(), e.getCategoryId());
  const bool isOfBuilding = category && category->getCategoryType() == CategoryKind::Model && !cast<CurveElem>(&e);
  // Levels and rooms have an id whatever their category. Others need a model category, must not be
  // curves, and must have an entity to go out as; that is looked up last, when the cheaper tests
  // have passed.
  const bool goesOut = cast<Level>(&e) || cast<RoomElem>(&e) ||
                       (isOfBuilding && !IFCKinds(e.document(), "").of(e).entity.empty());
  return goesOut ? std::optional(ifcGuidOf(e.document(), e.id())) : std::nullopt;
}
// The entity of the type also goes into the request for its id, as the role; a type without one
// has no id.
static std::optional<std::string> idOfType(const ElementType& type) {
  const std::string entity = IFCKinds(type.document(), "").of(type).type;
  return entity.empty() ? std::nullopt : std::optional(ifcGuidOf(type.document(), type.id(), entity));
}
// add() takes the function as a template argument, so the role has to be one too. A string literal
// cannot be that, but a reference to a static pointer can, and each role makes a function of its
// own.
template<const char* const& role> static std::string idInProject(const ProjectInfo& info) {
  return ifcGuidOf(info.document(), {}, role);
}
static constexpr const char *kProject = "", *kSite = "IfcSite", *kBuilding = "IfcBuilding";

void addIFCParameters() {
  using enum BuiltInParameter;
  std::vector<Property>& all = descriptorOf<Element>->properties;
  // The lists belong to the classes and outlive a call, so a second call would enter everything
  // twice. IFC_GUID stands for all five, which are added together.
  if (std::ranges::any_of(all, [](const Property& p) { return p.id == IFC_GUID; })) return;
  Properties<Element>(all).add<idOf>(IFC_GUID);
  Properties<ElementType>(descriptorOf<ElementType>->properties).add<idOfType>(IFC_TYPE_GUID);
  Properties<ProjectInfo> project(classOf<ProjectInfo>().properties);
  project.add<idInProject<kProject>>(IFC_PROJECT_GUID);
  project.add<idInProject<kSite>>(IFC_SITE_GUID);
  project.add<idInProject<kBuilding>>(IFC_BUILDING_GUID);
}

}  // namespace Vantrel::Engine
