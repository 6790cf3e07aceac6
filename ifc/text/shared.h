// Texts: UTF-8, and their length.
#pragma once
#include <cstdint>
#include <string_view>

namespace ifc {

struct Text {
  std::uint32_t length : 31, shared : 1;
  char* characters() { return reinterpret_cast<char*>(this + 1); }
  std::string_view view() { return {characters(), length}; }
};

// One that several have at a time: the values that programs hold, and the instance that they have it from. It never
// changes, ends with a zero byte, and goes with the last of its owners.
struct SharedText {
  std::uint32_t owners = 1;  // counted by several threads
  std::uint32_t place = 0;   // in the list of the store whose instance shares it
  Text* original = nullptr;  // the instance's own, which stays until the instance lets go of both
  Text text;

  static SharedText* make(std::string_view characters);
  static SharedText& of(Text&);
  SharedText* share();
  void release();
};

}  // namespace ifc
