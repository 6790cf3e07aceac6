// XML files: how texts stand in them, and a reader for files that anybody may have written.
#pragma once
#include <map>
#include <string>
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

std::string toXml(const std::string& text);  // as text or in an attribute. What XML cannot hold at all becomes a space
std::string toXml(double number);            // all digits that it takes to read the same number again

using XmlAttributes = std::map<std::string, std::string>;

// Tells of each element where it begins and where it ends, then with the text that stands directly in it. A file that
// cannot be read so is refused as a whole with an InvalidDataStreamException: also one that declares entities, or that
// is as deep or as large as no tool writes it.
void readXml(const std::string& path, FunctionRef<void(const std::string& name, const XmlAttributes&)> begin,
             FunctionRef<void(const std::string& name, const std::string& text)> end);

}  // namespace Vantrel::Engine
