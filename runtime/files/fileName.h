// Names of files that others choose, such as those of exports and prints.
#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace Vantrel {

// It can name a file on every machine, and leads to no other folder.
bool isFileName(std::string_view name);
std::string toFileName(std::string name);  // of a text that people read, such as the name of a view
// Adds " (2)", or the next number that is free: those within a name belong to it.
std::string toFreeFileName(const std::string& name, const std::function<bool(const std::string&)>& isFree);

}  // namespace Vantrel
