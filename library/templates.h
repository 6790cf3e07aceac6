// The templates for new families: one for each category, because a family cannot change its own.
#pragma once
#include "library/Draft.h"

namespace library {

struct Template {
  const char* name;
  BuiltInCategory category;
  void (*draw)(Draft& d);  // what all families of the kind begin with; null: their middle planes are enough
};
extern const std::vector<Template> templates;

}  // namespace library
