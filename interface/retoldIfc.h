// A building goes out as an IFC file, and that is rewritten as other programs write them. Not for add-ins.
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil {

// What becomes of such a file in which another way of telling the same makes a difference, a line for each. It takes a
// while, so whoever has several files gives each a number: of them, another third of the ways is tried.
std::vector<std::string> changedWhenRetold(const Ref<ApplicationServices::Application>& application,
                                           const std::string& path, std::optional<int> number = {});

}  // namespace Vantrel::Tarsil
