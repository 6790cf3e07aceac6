// Texts that come from anywhere, as terminals and journals may have them.
#pragma once
#include <string>

namespace Vantrel {

// Without line ends, which would let it look like several, and without codes that terminals obey.
std::string inOneLine(std::string text);

}  // namespace Vantrel
