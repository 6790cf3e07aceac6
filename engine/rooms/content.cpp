/*
 * Fills a document with starting content for rooms from two tables, one of tags and one of area
 * schemes. A tag row becomes a family with one symbol, a scheme row a scheme with its area types.
 * What is owned refers to its owner by id, so the owner is added first. The default zone and the
 * project's construction set follow.
 */
#include "engine/rooms/content.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/rooms/ConstructionSet.h"
#include "engine/rooms/ZoneElement.h"

namespace Vantrel::Engine {

struct TagRowOfRooms {
  const char* name;
  BuiltInCategory category;
  std::initializer_list<BuiltInParameter> says;  // a line for each
};
static const TagRowOfRooms tagsOfRooms[] = {
    {"Room tag", BuiltInCategory::OST_RoomTags, {BuiltInParameter::ROOM_NAME, BuiltInParameter::ROOM_NUMBER}},
    {"Space tag", BuiltInCategory::OST_MEPSpaceTags, {BuiltInParameter::ROOM_NAME, BuiltInParameter::ROOM_NUMBER}},
    {"Area tag", BuiltInCategory::OST_AreaTags, {BuiltInParameter::ROOM_NAME, BuiltInParameter::ROOM_AREA}},
};

struct SchemeRow {
  const char* name;
  bool isGross;
  std::initializer_list<const char*> types;  // of its areas
};
static const SchemeRow schemes[] = {
    {"Gross building", true, {"Gross building area", "Exterior area"}},
    {"Rentable", false, {"Office area", "Store area", "Building common area", "Major vertical penetration"}},
};

void addRoomContent(ADocument& document) {
  for (const TagRowOfRooms& row : tagsOfRooms) {
    const auto family = document.add<Family>();
    family->name = row.name;
    family->category = row.category;
    const auto symbol = document.add<FamilySymbol>();
    symbol->familyId = family->id();
    symbol->name = row.name;
    Arr<TagNote> notes;
    // With name and number this gives two notes, both ending their line. The last one is then
    // cleared, so that one break stays between them and none follows. A row must therefore name at
    // least one parameter.
    for (const BuiltInParameter p : row.says) notes.appendOne({.parameterId = p, .endsLine = true});
    notes.last().endsLine = false;
    symbol->setTagNotes(notes);
  }
  for (const SchemeRow& row : schemes) {
    const auto scheme = document.add<AreaMeasureElem>();
    scheme->name = row.name;
    scheme->isGross = row.isGross;
    // Gross types get 0 and 1, rentable ones 2, 3, 4 and 5. The order of names in the table thus
    // decides the number, and a name put in between shifts those after it.
    int kind = row.isGross ? 0 : 2;  // 0 and 1 are those of gross schemes
    for (const char* name : row.types) {
      const auto type = document.add<AreaTypeElem>();
      type->name = name;
      type->schemeId = scheme->id();
      type->areaSpaceType = kind++;
    }
  }
  ZoneElement::getOrAddDefault(document);
  ConstructionSetBase::getOrAddOfProject(document);
}

}  // namespace Vantrel::Engine
