/*
 * Makes, shares and frees texts whose owner count, length and characters lie in one block, so that
 * a single delete frees them all.
 */
#include "ifc/text/shared.h"
#include <atomic>
#include <cstddef>
#include <new>

namespace ifc {

SharedText* SharedText::make(std::string_view characters) {
  void* const block = ::operator new(sizeof(SharedText) + characters.size() + 1);
  auto* const made = new (block) SharedText{.text = {std::uint32_t(characters.size()), 1}};
  characters.copy(made->text.characters(), characters.size());
  made->text.characters()[characters.size()] = 0;
  return made;
}

SharedText& SharedText::of(Text& text) {
  // Steps back from the member to what encloses it, so the Text must lie in a SharedText.
  return *reinterpret_cast<SharedText*>(reinterpret_cast<char*>(&text) - offsetof(SharedText, text));
}

SharedText* SharedText::share() {
  std::atomic_ref(owners).fetch_add(1, std::memory_order_relaxed);
  return this;
}
void SharedText::release() {
  // fetch_sub gives the count from before: 1 means the last owner.
  if (std::atomic_ref(owners).fetch_sub(1, std::memory_order_acq_rel) == 1) ::operator delete(this);
}

}  // namespace ifc
