// Drawings as files. All of them are painted by one routine from the same list; only paint.cpp knows the library.
#pragma once
#include <span>
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

// A PDF that takes its pages one by one: none waits in memory for the others.
class PdfPages {
public:
  virtual void add(const Drawing& page, double dotsPerInch = 0) = 0;  // at true scale; above 0: all of it as pixels
protected:
  ~PdfPages() = default;
};
// False: there was no page, and the file is as it was.
bool writePages(const std::string& path, FunctionRef<void(PdfPages&)> addThem);
void writePdf(const std::string& path, std::span<const Drawing> pages);  // its texts as text
void writePng(const std::string& path, const Drawing& drawing, double dotsPerInch);
std::string toPng(const Drawing& drawing, double dotsPerInch);          // the same as bytes
geo::Image paint(const Drawing& drawing, double dotsPerInch);           // on white
std::optional<geo::Image> readPng(std::span<const std::uint8_t> file);  // none: it is damaged

}  // namespace Vantrel::Engine
