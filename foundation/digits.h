// Numbers as texts that are the same everywhere. C's own functions write and read a comma where an add-in has set a
// language that has one.
#pragma once
#include <charconv>
#include <iterator>
#include <string>
#include <string_view>

namespace Vantrel {

inline std::string toDigits(double number, int significant) {  // "0.25", "1e+20"
  char digits[400];
  return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::general, significant).ptr};
}

inline double numberIn(std::string_view text) {  // with which it begins. 0: with none
  if (text.starts_with('+')) text.remove_prefix(1);
  double number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

}  // namespace Vantrel
