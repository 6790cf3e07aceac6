// Drawings as pictures made of pixels, in the formats that other programs read.
#pragma once
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

enum class ImageFormat { Bmp, Jpeg, Png, Targa, Tiff };
// Quality: of a JPEG, up to 100.
void writeImage(const std::string& path, const Drawing& drawing, double dotsPerInch, ImageFormat format,
                int quality = 100);

}  // namespace Vantrel::Engine
