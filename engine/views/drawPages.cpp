#include "engine/views/drawPages.h"
#include <algorithm>
#include <thread>

namespace Vantrel::Engine {

std::size_t pagesAtOnce() { return std::max(1u, std::thread::hardware_concurrency()); }

void drawPages(std::size_t count, std::size_t atOnce, FunctionRef<std::function<Drawing()>(std::size_t i)> take,
               FunctionRef<void(std::size_t i, std::future<Drawing>& page)> finish) {
  for (std::size_t first = 0; first < count; first += atOnce) {
    std::vector<std::packaged_task<Drawing()>> pages;
    for (std::size_t i = first; i < std::min(count, first + atOnce); ++i) try {
        pages.emplace_back(take(i));
      } catch (...) {
        pages.emplace_back([why = std::current_exception()]() -> Drawing { std::rethrow_exception(why); });
      }
    {
      std::vector<std::jthread> helpers;
      for (std::size_t i = 1; i < pages.size(); ++i) helpers.emplace_back(std::ref(pages[i]));
      pages[0]();
    }
    for (std::size_t i = 0; i < pages.size(); ++i) {
      std::future<Drawing> page = pages[i].get_future();
      finish(first + i, page);
    }
  }
}

}  // namespace Vantrel::Engine
