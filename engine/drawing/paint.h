// Drawings as files. All of them are painted by one routine from the same list; only paint.cpp knows the library.
#pragma once
#include <span>
#include "engine/drawing/Drawing.h"

namespace Vantrel::Engine {

void writePdf(const std::string& path, std::span<const Drawing> pages);  // at true scale, its texts as text
void writeSvg(const std::string& path, const Drawing& drawing);
void writePng(const std::string& path, const Drawing& drawing, double dotsPerInch);
std::string toPng(const Drawing& drawing, double dotsPerInch);          // the same as bytes
geo::Image paint(const Drawing& drawing, double dotsPerInch);           // on white
std::optional<geo::Image> readPng(std::span<const std::uint8_t> file);  // none: it is damaged

}  // namespace Vantrel::Engine
