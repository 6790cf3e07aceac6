/*
 * Escapes texts and numbers for XML, and reads XML files with Expat within fixed limits of depth
 * and size. readXml() checks the path and starts a Parsing, which feeds the file to the parser
 * block by block; the handlers collect the text of the open elements and call begin and end. An
 * exception in a handler is kept, stops the parser and is thrown again from run().
 */
#include "engine/files/xml.h"
#include <expat.h>
#include <charconv>
#include <exception>
#include <filesystem>
#include <fstream>
#include <memory>
#include <vector>
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

using namespace Tarsil::Exceptions;

std::string toXml(const std::string& text) {
  std::string out;
  for (const char c : text) {
    if (c == '&') out += "&amp;";
    else if (c == '<') out += "&lt;";
    else if (c == '>') out += "&gt;";
    else if (c == '"') out += "&quot;";
    else if (c == '\n') out += "&#10;";  // in an attribute it would become a space
    else if (c == '\t') out += "&#9;";
    else out += static_cast<unsigned char>(c) < ' ' ? ' ' : c;
    // U+FFFE and U+FFFF are not allowed in XML. They take three bytes each, so they can be
    // recognised only once the last one is appended.
    if (out.ends_with("\xEF\xBF\xBE") || out.ends_with("\xEF\xBF\xBF")) out.replace(out.size() - 3, 3, " ");
  }
  return out;
}

std::string toXml(double number) {
  char digits[32];
  // Without a precision to_chars writes the shortest digits that give the same double again, at
  // most 24 characters.
  return {digits, std::to_chars(digits, std::end(digits), number).ptr};
}

static constexpr std::size_t kDeepest = 100;
static constexpr std::uintmax_t kLargest = 256 << 20;  // bytes

namespace {

struct Parsing {
  const std::string& path;
  FunctionRef<void(const std::string&, const XmlAttributes&)> begin;
  FunctionRef<void(const std::string&, const std::string&)> end;
  const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser{XML_ParserCreate("UTF-8"), XML_ParserFree};
  std::vector<std::string> texts{};  // of the elements that are open
  std::exception_ptr failure{};      // no exception passes through the library

  [[noreturn]] void refuse(const std::string& why) const {
    throw InvalidDataStreamException("The file " + path + " cannot be read: " + why + ".");
  }
  template<class F> static void guarded(void* self, F f) {
    Parsing& p = *static_cast<Parsing*>(self);
    // Expat may still call a handler after it is stopped, such as the end of an empty element
    // whose beginning failed. Going on would take a text from the stack that was never put there.
    if (p.failure) return;
    try {
      f(p);
    } catch (...) {
      p.failure = std::current_exception();
      XML_StopParser(p.parser.get(), XML_FALSE);
    }
  }
  static void onBegin(void* self, const char* name, const char** pairs) {
    guarded(self, [&](Parsing& p) {
      // Asked before the new element is added: 100 may be open at once, and the next one inside
      // them is refused.
      if (p.texts.size() == kDeepest) p.refuse("its elements lie too deep in each other");
      XmlAttributes attributes;
      // Expat gives names and values in turn, with a null pointer at the end.
      for (; *pairs; pairs += 2) attributes[pairs[0]] = pairs[1];
      p.texts.emplace_back();
      p.begin(name, attributes);
    });
  }
  static void onEnd(void* self, const char* name) {
    guarded(self, [&](Parsing& p) {
      // Just the text directly inside: for <a>x<b>y</b>z</a>, b ends with "y" and then a with
      // "xz".
      const std::string text = std::move(p.texts.back());
      p.texts.pop_back();
      p.end(name, text);
    });
  }
  static void onText(void* self, const char* text, int length) {
    // Expat may hand over one text in several pieces, so they are joined.
    guarded(self, [&](Parsing& p) { p.texts.back().append(text, length); });
  }
  static void onDoctype(void* self, const char*, const char*, const char*, int) {
    // Entities are declared inside the document type, so stopping at its beginning keeps them from
    // being expanded.
    guarded(self, [](Parsing& p) { p.refuse("it declares a document type, which may lead anywhere"); });
  }

  void run() {
    XML_SetUserData(parser.get(), this);
    XML_SetElementHandler(parser.get(), onBegin, onEnd);
    XML_SetCharacterDataHandler(parser.get(), onText);
    XML_SetStartDoctypeDeclHandler(parser.get(), onDoctype);
    std::ifstream in(path, std::ios::binary);
    if (!in) throw FileAccessException("The file " + path + " cannot be opened.");
    // The parser begins an attribute anew with each block that does not end it: so they become longer and longer.
    std::string block(1 << 16, '\0');
    // Blocks grow from 64 KiB to at most 256 MiB, as the next full one would break the limit; so
    // their length fits the int below.
    for (std::uintmax_t sum = 0; in; block.resize(2 * block.size())) {  // the file may grow meanwhile
      in.read(block.data(), std::streamsize(block.size()));
      if (in.bad()) throw FileAccessException("The file " + path + " cannot be read.");
      if ((sum += in.gcount()) > kLargest) refuse("it is too large");
      // The end of the file tells Expat that this is the last block, which makes elements that are
      // still open an error.
      if (XML_Parse(parser.get(), block.data(), int(in.gcount()), in.eof()) == XML_STATUS_ERROR) {
        // Comes first: after a stop by a handler, Expat itself would report no more than that
        // parsing was aborted.
        if (failure) std::rethrow_exception(failure);
        refuse("line " + std::to_string(XML_GetCurrentLineNumber(parser.get())) + ", " +
               XML_ErrorString(XML_GetErrorCode(parser.get())));
      }
    }
  }
};

}  // namespace

void readXml(const std::string& path, FunctionRef<void(const std::string&, const XmlAttributes&)> begin,
             FunctionRef<void(const std::string&, const std::string&)> end) {
  std::error_code none;
  if (!std::filesystem::exists(path, none)) throw FileNotFoundException("There is no file " + path + ".");
  if (!std::filesystem::is_regular_file(path, none)) throw FileAccessException(path + " is no file with a text.");
  // The callbacks run while the file is still being read. If this throws, they may have seen its
  // beginning already, so the caller must discard what it gathered.
  Parsing{path, begin, end}.run();
}

}  // namespace Vantrel::Engine
