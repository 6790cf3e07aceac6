// The templates for new families: one for each category, because a family cannot change its own.
#pragma once
#include "library/Draft.h"

namespace library {

struct Template {
  const char* name;
  BuiltInCategory category;
  void (*draw)(Draft& d);  // what all families of the kind begin with; null: their middle planes are enough
  // Of what its instances stand in there is a piece in the drawing, which they can open. Doors and windows have a wall.
  BuiltInCategory host = BuiltInCategory::INVALID;
  bool isAlongLine = false;  // its instances reach from one point to another
};
extern const std::vector<Template> templates;

}  // namespace library
