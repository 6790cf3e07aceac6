// Gives every wall of a model the same fire rating: finds it where there is one, and adds it where there is none.
//   fire_rating IN.ifc OUT.ifc RATING
#include <cstdio>
#include "guid.h"  // beside this file, wherever that is copied to
#include "ifc/file.h"

namespace {

// The wall's own property; null when it has none.
IfcPropertySingleValue_Hnd findRating(const IfcWall_Hnd& wall) {
  for (const IfcRelDefines_Hnd defines : wall.GetIsDefinedBy()) {
    const IfcPropertySet_Hnd set(IfcRelDefinesByProperties_Hnd(defines).GetRelatingPropertyDefinition());
    for (const IfcProperty_Hnd property : set.GetHasProperties())
      if (property.GetName().IsEqual("FireRating") == IfcTrue) return property.AsIfcPropertySingleValue();
  }
  return {};
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 4) {
    std::fputs("usage: fire_rating IN.ifc OUT.ifc RATING\n", stderr);
    return 2;
  }
  IfcFile file;
  if (!file.ReadFileData(argv[1]) && file.GetCount() == 0) return 2;  // errors that others made are no reason to stop
  const IfcLabel rating = argv[3];
  IfcSet<IfcObject_Hnd> unrated;
  IfcOwnerHistory_Hnd history;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) {
    const IfcWall_Hnd wall(i);
    if (!wall.IsKindOf(wall.entity)) continue;
    history = wall.GetOwnerHistory();
    if (const IfcPropertySingleValue_Hnd property = findRating(wall); property.HasValue())
      property.SetNominalValue(rating);
    else unrated.Add(wall);
  }
  if (unrated.HasElements()) {
    const auto property = file.CreateIfcPropertySingleValue("FireRating", {}, rating, {});
    const auto set = file.CreateIfcPropertySet(newGuid(), history, "Pset_WallCommon", {}, {property});
    file.CreateIfcRelDefinesByProperties(newGuid(), history, {}, {}, unrated, set);
  }
  return file.WriteFileData(argv[2], IfcLevel21, file.GetFileName(), file.GetFileDescription()) ? 0 : 1;
}
