/*
 * Draws pages in batches: each batch is taken on the calling thread, drawn by one helper thread
 * per page, and finished in order before the next is taken.
 */
#include "engine/views/drawPages.h"
#include "foundation/cores.h"

namespace Vantrel::Engine {

std::size_t pagesAtOnce() { return coresHere(); }

void drawPages(std::size_t count, std::size_t atOnce, FunctionRef<std::function<Drawing()>(std::size_t i)> take,
               FunctionRef<void(std::size_t i, std::future<Drawing>& page)> finish) {
  for (std::size_t first = 0; first < count; first += atOnce) {
    std::vector<std::packaged_task<Drawing()>> pages;
    for (std::size_t i = first; i < std::min(count, first + atOnce); ++i) try {
        pages.emplace_back(take(i));
      } catch (...) {
        // A failed take becomes a page that throws, so finish still gets one future for each
        // index.
        pages.emplace_back([why = std::current_exception()]() -> Drawing { std::rethrow_exception(why); });
      }
    if (pages.size() == 1) pages[0]();
    else {
      std::vector<std::jthread> helpers;
      for (std::packaged_task<Drawing()>& page : pages)
        helpers.emplace_back([&] {
          isDrawnBesideOthers = true;
          page();
        });
    }
    // The helpers were joined when their block ended, so each future is ready.
    for (std::size_t i = 0; i < pages.size(); ++i) {
      std::future<Drawing> page = pages[i].get_future();
      finish(first + i, page);
    }
  }
}

}  // namespace Vantrel::Engine
