// Whatever a drawing from outside holds, reading it ends, with a drawing or with an exception.
#include <cstdint>
#include <sstream>
#include "engine/imports/dxf.h"
#include "runtime/Exceptions.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  std::istringstream file(std::string(reinterpret_cast<const char*>(data), size));
  try {
    const auto drawing = Vantrel::Engine::readDxf(file, "input");
    for (const auto& line : drawing.lines)
      if (line.curve.isPossible()) line.curve.length();
  } catch (const Vantrel::Tarsil::Exceptions::ApplicationException&) {}
  return 0;
}
