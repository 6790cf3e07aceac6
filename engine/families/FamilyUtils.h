// Families that were drawn for a wall or a ceiling, and are to stand on any face.
#pragma once
#include "engine/families/Family.h"

namespace Vantrel::Engine {

struct FamilyUtils {
  // Whether its instances stand in hosts of one kind: its document has a piece of that.
  static bool isHosted(const Family& family);
  // Doors and windows cut their wall: they have no place on a face.
  static bool familyCanConvertToFaceHostBased(const Family& family);
  // That piece goes, with the openings in it. Instances stay where they are.
  static Err convertFamilyToFaceHostBased(const Family& family);
};

}  // namespace Vantrel::Engine
