// Values as they stand in STEP files.
#pragma once
#include <string>
#include <string_view>

namespace Vantrel::Engine {

void addStepReal(std::string& out, double value);           // 1., 0.25, 1.E-05
void addStepText(std::string& out, std::string_view utf8);  // in quotes; what is not ASCII by its codes
std::string fromStepText(std::string_view value);           // as UTF-8; empty for what is no text
// Of what some programs have written in the code page of their country, as if it were Latin; all else as it is.
std::string inOwnLetters(const std::string& text);

// The parts of "(#1,'a,b',$)", or of one value that is no list: what stands between the commas.
class StepValues {
  std::string_view rest_;
public:
  explicit StepValues(std::string_view list) : rest_(list.substr(1, list.size() - 2)) {}
  bool atEnd() const { return rest_.empty(); }
  std::string_view next();
};

}  // namespace Vantrel::Engine
