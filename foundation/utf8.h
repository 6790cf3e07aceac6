// Whether bytes that come from outside are a text.
#pragma once
#include <string_view>

namespace Vantrel {

bool isUtf8(std::string_view text);

}  // namespace Vantrel
