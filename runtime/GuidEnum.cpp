#include "runtime/GuidEnum.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil::DB {

static std::string digitsOf(const std::string& numbers) {
  static constexpr std::size_t widths[]{8, 4, 4, 2, 2, 2, 2, 2, 2, 2, 2};
  std::string digits;
  std::size_t at = 0;
  for (const std::size_t width : widths) {
    const std::size_t begin = std::min(numbers.find_first_not_of(", ", at), numbers.size());
    at = std::min(numbers.find_first_of(", ", begin), numbers.size());
    const std::string number = numbers.substr(begin, at - begin);
    if (!number.starts_with("0x") || number.size() < 3 || number.size() > width + 2) return {};
    digits.append(width + 2 - number.size(), '0').append(number, 2);
  }
  return digits;
}

GuidEnum::GuidEnum(const char* numbers) : guid_(digitsOf(numbers)) {}

}  // namespace Vantrel::Tarsil::DB
