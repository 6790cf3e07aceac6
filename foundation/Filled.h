// Long lists that somebody fills at once, on many threads.
#pragma once
#include <memory>
#include <vector>
#include "foundation/largePages.h"

namespace Vantrel {

// There are no first values: else one thread would write to all of the memory before the others do.
template<class T> struct Unwritten : std::allocator<T> {
  template<class U> struct rebind { using other = Unwritten<U>; };
  T* allocate(std::size_t n) {
    T* const memory = std::allocator<T>::allocate(n);
    useLargePages(memory, n * sizeof(T));
    return memory;
  }
  template<class U> void construct(U*) {}
  template<class U, class... A> void construct(U* at, A&&... arguments) {
    std::construct_at(at, std::forward<A>(arguments)...);
  }
};
template<class T> using Filled = std::vector<T, Unwritten<T>>;

}  // namespace Vantrel
