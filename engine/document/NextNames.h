// Finds the next free name for those who ask a thousand times.
#pragma once
#include <map>
#include <string>
#include <unordered_map>
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

// Knows which numbers are taken one after the other, so that nobody tries them all again.
class NextNames {
  std::unordered_map<std::string, std::map<int, int>> runs_;  // of taken numbers: behind the first, up to the last
public:
  // "Level 3" after "Level 2". Group: only within one the names have to differ.
  std::string next(const std::string& group, const std::string& name, FunctionRef<bool(const std::string&)> isFree);
  void release(const std::string& group, const std::string& name);  // nobody has it any more
};

}  // namespace Vantrel::Engine
