// Whatever a file from outside holds, reading it ends, with what it says or with an exception.
//   program [seconds] [seed] [file...]
// With Clang's fuzzer, which finds its way by what it reaches, one reader at a time and for as long as you like:
//   cmake --preset sanitized -D FUZZER=ON && cmake --build build-sanitized --target fuzz_outside_files
//   mkdir found && READER=gbxml build-sanitized/fuzz_outside_files -rss_limit_mb=3000 -timeout=150 found fuzz/outside
#include <cstdint>
#include <cstdlib>
#include "engine/outsideReaders.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Vantrel::Engine::OutsideReaders readers;
  static const char* const only = std::getenv("READER");
  readers.read(std::string(reinterpret_cast<const char*>(data), size), only ? only : "");
  return 0;
}
