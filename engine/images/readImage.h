// Pictures that other programs have made.
#pragma once
#include <cstdint>
#include <span>
#include "engine/solids/preview.h"

namespace Vantrel::Engine {

// A PNG, a JPEG or a plain bitmap. Refuses all others, damaged ones, and those of more than 100 million points with an
// InvalidDataStreamException.
geo::Image readImage(std::span<const std::uint8_t> file);

}  // namespace Vantrel::Engine
