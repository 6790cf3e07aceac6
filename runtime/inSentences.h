// Texts that are said one after the other.
#pragma once
#include <string>
#include <string_view>

namespace Vantrel {

// The second behind the first, whether or not that ends with a stop of its own. Either may be empty.
std::string inSentences(std::string first, std::string_view second);

}  // namespace Vantrel
