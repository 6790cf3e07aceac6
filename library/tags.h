// Tags: one for each category whose elements can be tagged. What they say has no public member: here it is set.
#pragma once
#include <string>
#include <vector>
#include "runtime/BuiltIn.h"

namespace library {

struct Tag {
  std::string name;  // as its category is called: "Door tag"
  Vantrel::Tarsil::DB::BuiltInCategory category;
  Vantrel::Tarsil::DB::BuiltInParameter says;
};
std::vector<Tag> allTags();

}  // namespace library
