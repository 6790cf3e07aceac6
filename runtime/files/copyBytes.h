#pragma once
#include <string>

namespace Vantrel {

// Fills a file that is there with what another one holds; it keeps its own access rights. Where the disk can share what
// is equal, nothing is copied. False: it cannot be done, and the file may hold a part.
bool copyBytes(const std::string& from, const std::string& to);

}  // namespace Vantrel
