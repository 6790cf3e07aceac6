// Capitals and small letters, for those who take them as the same.
#pragma once
#include <string>
#include <string_view>

namespace Vantrel {

constexpr int foldCase(unsigned char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }  // ASCII
std::string foldCase(std::string text);  // with small letters only; in the alphabets of Europe
bool equalIgnoringCase(std::string_view a, std::string_view b);

}  // namespace Vantrel
