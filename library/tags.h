// Tags: one for each category whose elements can be tagged. What they say has no public member: here it is set.
#pragma once
#include <string>
#include <vector>
#include "engine/families/FamilySymbol.h"

namespace library {

struct Tag {
  std::string name;  // as its category is called: "Door tag"
  Vantrel::Tarsil::DB::BuiltInCategory category;
  Vantrel::Arr<Vantrel::Engine::TagNote> says;
};
std::vector<Tag> allTags();

}  // namespace library
