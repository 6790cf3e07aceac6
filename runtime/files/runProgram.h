// Other programs of the machine.
#pragma once
#include <string>
#include <vector>

namespace Vantrel {

struct ProgramResult {
  int exitCode = 127;  // as here: it is not there, or did not end by itself
  std::string output, errors;
};
// Waits until it has ended. No shell reads the arguments: each reaches the program as it is.
ProgramResult runProgram(const std::vector<std::string>& command);

}  // namespace Vantrel
