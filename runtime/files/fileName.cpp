/*
 * Tells whether a text can name a file, makes such a name from other texts, and numbers it until
 * the caller finds it free.
 */
#include "runtime/files/fileName.h"
#include <algorithm>
#include <cstring>
#include "foundation/utf8.h"

namespace Vantrel {

// Bytes from 0x80 on pass; isUtf8 judges them. Zero has to fail before strchr, which would find
// the end of its list.
static bool isFit(unsigned char c) { return c >= 0x20 && c != 0x7F && !std::strchr("/\\:*?\"<>|", c); }

bool isFileName(std::string_view name) {
  return !name.empty() && name.size() <= 255 && name != "." && name != ".." && isUtf8(name) &&
         std::all_of(name.begin(), name.end(), isFit);
}

std::string toFileName(std::string name) {
  std::replace_if(
      name.begin(), name.end(), [](char c) { return !isFit(c); }, '-');
  while (name.size() > 200 || (!name.empty() && !isUtf8(name))) name.pop_back();  // an ending still fits
  // Only "", "." and ".." are still unfit here; they become "-", "-." and "-..".
  return isFileName(name) ? name : "-" + name;
}

std::string toFreeFileName(const std::string& name, const std::function<bool(const std::string&)>& isFree) {
  std::string free = name;
  for (int number = 2; !isFree(free); ++number) free = name + " (" + std::to_string(number) + ")";
  return free;
}

}  // namespace Vantrel
