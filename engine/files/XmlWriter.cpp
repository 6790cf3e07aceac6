/*
 * Writes indented XML to a stream and, with writeXml(), to a file that takes its place once it is
 * complete. Tags begin in begin(), which escapes the attribute values; element() runs its callback
 * one level deeper and then closes the tag.
 */
#include "engine/files/XmlWriter.h"
#include <charconv>
#include <fstream>
#include "engine/files/xml.h"
#include "runtime/Exceptions.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

std::string toDecimal(double number) {
  // The largest double has 309 digits before the point; with sign, point and six decimals it fits.
  char digits[340];
  std::string text(digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 6).ptr);
  // 2.500000 becomes "2.5", and 3.000000 first "3." and then "3". The point keeps the zeros of 100
  // from going too. A tiny negative number ends as "-0", hence the last line.
  text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return text == "-0" ? "0" : text;
}

void XmlWriter::begin(const char* name, const Attributes& attributes) {
  out_ << std::string(std::size_t(2 * depth_), ' ') << '<' << name;
  for (const auto& [key, value] : attributes) out_ << ' ' << key << "=\"" << toXml(value) << '"';
}
void XmlWriter::element(const char* name, const Attributes& attributes, FunctionRef<void()> content) {
  begin(name, attributes);
  out_ << ">\n";
  ++depth_;
  content();
  --depth_;
  out_ << std::string(std::size_t(2 * depth_), ' ') << "</" << name << ">\n";
}
void XmlWriter::empty(const char* name, const Attributes& attributes) {
  begin(name, attributes);
  out_ << "/>\n";
}
void XmlWriter::text(const char* name, const std::string& text, const Attributes& attributes) {
  begin(name, attributes);
  // Stays on one line, as indentation would become part of the text.
  out_ << '>' << toXml(text) << "</" << name << ">\n";
}

void writeXml(const std::string& path, FunctionRef<void(XmlWriter&)> content) {
  replaceFile(path, [&](const std::string& fresh) {
    std::ofstream out(fresh);
    out << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
    XmlWriter writer(out);
    content(writer);
    // Flushes before asking, since an error may show only when the buffer is written out. Throwing
    // here keeps the incomplete file from replacing the old one.
    if (!out.flush()) throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be written.");
  });
}

}  // namespace Vantrel::Engine
