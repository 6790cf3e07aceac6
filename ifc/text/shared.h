// Texts: UTF-8, and their length.
#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <new>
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
  std::atomic<std::uint32_t> owners = 1;
  std::uint32_t place = 0;   // in the list of the store whose instance shares it
  Text* original = nullptr;  // the instance's own, which stays until the instance lets go of both
  Text text;

  static SharedText* make(std::string_view characters) {
    void* const block = std::malloc(sizeof(SharedText) + characters.size() + 1);
    if (!block) throw std::bad_alloc();
    auto* const made = new (block) SharedText{.text = {std::uint32_t(characters.size()), 1}};
    characters.copy(made->text.characters(), characters.size());
    made->text.characters()[characters.size()] = 0;
    return made;
  }
  static SharedText& of(Text& text) {
    return *reinterpret_cast<SharedText*>(reinterpret_cast<char*>(&text) - offsetof(SharedText, text));
  }
  SharedText* share() {
    owners.fetch_add(1, std::memory_order_relaxed);
    return this;
  }
  void release() {
    if (owners.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(this);
  }
};
}  // namespace ifc
