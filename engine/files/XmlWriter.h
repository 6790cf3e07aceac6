// Writes XML files as a whole: tags close by themselves, and texts cannot break out of theirs.
#pragma once
#include <ostream>
#include <string>
#include <utility>
#include <vector>
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

std::string toDecimal(double number);  // a millionth exact, never with an exponent: many formats know none

class XmlWriter {
public:
  using Attributes = std::vector<std::pair<const char*, std::string>>;
  explicit XmlWriter(std::ostream& out) : out_(out) {}
  void element(const char* name, const Attributes& attributes, FunctionRef<void()> content);
  void empty(const char* name, const Attributes& attributes);
  void text(const char* name, const std::string& text, const Attributes& attributes = {});
  void number(const char* name, double number, const Attributes& attributes = {}) {
    text(name, toDecimal(number), attributes);
  }
private:
  void begin(const char* name, const Attributes& attributes);
  std::ostream& out_;
  int depth_ = 0;
};

// Throws when the file cannot be written; then the one that was there stays.
void writeXml(const std::string& path, FunctionRef<void(XmlWriter&)> content);

}  // namespace Vantrel::Engine
