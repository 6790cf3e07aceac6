/*
 * Throws std::bad_alloc, after telling memoryJournal, where one is set, the line and file; a raise
 * from inside the journal's own call skips the journal.
 */
#include "foundation/kvx.h"
#include <new>
#include <string>

namespace Vantrel::kvx {

void raiseMemoryException(int line, const char* file) {
  static int depth = 0;
  const struct Inside {
    const bool first = depth++ == 0;
    ~Inside() { --depth; }
  } inside;
  if (inside.first && memoryJournal) try {  // the journal may need memory itself
      memoryJournal(("A MemoryException is raised on line " + std::to_string(line) + " of " + file).c_str());
    } catch (...) {}
  throw std::bad_alloc();
}

}  // namespace Vantrel::kvx
