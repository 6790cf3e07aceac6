#pragma once
#include <cstdint>
#include <string>

namespace Vantrel {

// A whole file that somebody else has written, as bytes. One that is longer than its kind ever is gets refused, and so
// does whatever is no ordinary file: it might never end.
std::string readFile(const std::string& path, std::uintmax_t longest);

}  // namespace Vantrel
