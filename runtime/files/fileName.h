// Names of files that others choose, such as those of exports and prints.
#pragma once
#include <string>
#include <string_view>

namespace Vantrel {

// It can name a file on every machine, and leads to no other folder.
bool isFileName(std::string_view name);
std::string toFileName(std::string name);  // of a text that people read, such as the name of a view

}  // namespace Vantrel
