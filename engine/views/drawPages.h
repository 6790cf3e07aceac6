// Many pages: taken on the document's thread, drawn side by side, and finished in their order.
#pragma once
#include <functional>
#include <future>
#include "engine/paper/Drawing.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

std::size_t pagesAtOnce();  // as many as there are cores

// take(i) gives what draws page i; what it throws, finish(i, page) hears from the page. No page is taken before those
// before it are finished, but for so many at once.
void drawPages(std::size_t count, std::size_t atOnce, FunctionRef<std::function<Drawing()>(std::size_t i)> take,
               FunctionRef<void(std::size_t i, std::future<Drawing>& page)> finish);

}  // namespace Vantrel::Engine
