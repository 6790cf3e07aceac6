#include "engine/ifcexchange/IFCIds.h"
#include <algorithm>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/elements/Properties.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

Edit<IFCIds> IFCIds::keep(ADocument& document, const std::map<int, std::string>& ids) {
  const auto all = document.add<IFCIds>();
  for (const auto& [number, id] : ids) {
    all->numbers.appendOne(number);
    all->ids.appendOne(id);
  }
  return all;
}

static void keepBeside(Arr<int>& numbers, Arr<std::string>& texts, const std::map<ElementId, std::string>& all) {
  for (const auto& [id, text] : all) {
    numbers.appendOne(id.get_IntegerValue());
    texts.appendOne(text);
  }
}
void IFCIds::keepEntities(const std::map<ElementId, std::string>& all) { keepBeside(pieceTypes, pieceEntities, all); }
void IFCIds::keepFamilyNames(const std::map<ElementId, std::string>& all) { keepBeside(families, familyNames, all); }

static const std::string* findBeside(const Arr<int>& numbers, int number, const Arr<std::string>& texts) {
  const auto place = std::lower_bound(numbers.begin(), numbers.end(), number);
  const auto at = int(place - numbers.begin());
  return place != numbers.end() && *place == number && at < texts.size() ? &texts[at] : nullptr;
}
const std::string* IFCIds::find(int number) const { return findBeside(numbers, number, ids); }
const std::string* IFCIds::findEntity(ElementId of) const {
  return findBeside(pieceTypes, of.get_IntegerValue(), pieceEntities);
}
const std::string* IFCIds::findFamilyName(ElementId family) const {
  return findBeside(families, family.get_IntegerValue(), familyNames);
}

// --- as parameters

static std::optional<std::string> idOf(const Element& e) {
  if (cast<ElementType>(&e)) return {};
  const auto category = Category::find(e.document(), e.getCategoryId());
  const bool isOfBuilding = category && category->getCategoryType() == CategoryKind::Model && !cast<CurveElem>(&e);
  const bool goesOut = cast<Level>(&e) || cast<RoomElem>(&e) ||
                       (isOfBuilding && !IFCKinds(e.document(), "").of(e).entity.empty());
  return goesOut ? std::optional(ifcGuidOf(e.document(), e.id())) : std::nullopt;
}
static std::optional<std::string> idOfType(const ElementType& type) {
  const std::string entity = IFCKinds(type.document(), "").of(type).type;
  return entity.empty() ? std::nullopt : std::optional(ifcGuidOf(type.document(), type.id(), entity));
}
template<const char* const& role> static std::string idInProject(const ProjectInfo& info) {
  return ifcGuidOf(info.document(), {}, role);
}
static constexpr const char *kProject = "", *kSite = "IfcSite", *kBuilding = "IfcBuilding";

void addIFCParameters() {
  using enum BuiltInParameter;
  std::vector<Property>& all = descriptorOf<Element>->properties;
  if (std::ranges::any_of(all, [](const Property& p) { return p.id == IFC_GUID; })) return;
  Properties<Element>(all).add<idOf>(IFC_GUID);
  Properties<ElementType>(descriptorOf<ElementType>->properties).add<idOfType>(IFC_TYPE_GUID);
  Properties<ProjectInfo> project(classOf<ProjectInfo>().properties);
  project.add<idInProject<kProject>>(IFC_PROJECT_GUID);
  project.add<idInProject<kSite>>(IFC_SITE_GUID);
  project.add<idInProject<kBuilding>>(IFC_BUILDING_GUID);
}

}  // namespace Vantrel::Engine
