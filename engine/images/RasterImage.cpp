#include "engine/images/RasterImage.h"
#include <filesystem>
#include <fstream>
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/images/readImage.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

static std::span<const std::uint8_t> bytesOf(const Shared<Arr<std::uint8_t>>& file) {
  return {file->begin(), std::size_t(file->size())};
}

static Arr<std::uint8_t> read(const std::string& path) {
  constexpr std::uintmax_t kLargest = 200 << 20;  // bytes
  std::error_code none;
  if (!std::filesystem::is_regular_file(path, none) || std::filesystem::file_size(path, none) > kLargest)
    throw InvalidDataStreamException("The file " + path + " is no picture.");
  std::ifstream in(path, std::ios::binary);
  std::string bytes(std::size_t(std::filesystem::file_size(path)), '\0');
  if (!in.read(bytes.data(), std::streamsize(bytes.size())))
    throw FileAccessException("The file " + path + " cannot be read.");
  Arr<std::uint8_t> all;
  all.append(bytes);
  return all;
}

// Where the given point lies in the picture: as shares of its size, from its middle to the right and up.
static geo::Vec2 anchorOf(BoxPlacement placement) {
  switch (placement) {
    case BoxPlacement::Center:
      return {0, 0};
    case BoxPlacement::TopLeft:
      return {-0.5, 0.5};
    case BoxPlacement::TopRight:
      return {0.5, 0.5};
    case BoxPlacement::BottomRight:
      return {0.5, -0.5};
    case BoxPlacement::BottomLeft:
      return {-0.5, -0.5};
  }
  throw ArgumentOutOfRangeException("placement", "");
}

static double scaleOf(const DBView& view) { return view.hasScale() ? view.scale.ratio : 1; }

ElementId RasterImage::create(const DBView& view, const std::string& path, int dotsPerInch, const XYZ& at,
                              BoxPlacement placement) {
  Shared<Arr<std::uint8_t>> file = read(path);
  const geo::Image image = readImage(bytesOf(file));
  const auto made = view.document().add<RasterImage>();
  made->name = std::filesystem::path(path).filename();
  made->file = std::move(file);
  made->width = image.width / (dotsPerInch * 12.0);
  made->proportion = double(image.height) / image.width;
  made->ownerViewId = view.id();
  const geo::Frame plane = view.getFrame();
  const geo::Vec2 anchor = anchorOf(placement);
  const geo::Vec2 aside = geo::Vec2{anchor.u * made->width, anchor.v * made->getHeight()} * scaleOf(view);
  made->middle = geo::toXYZ(plane.at(plane.in(geo::toVec(at)) - aside));
  return made->id();
}

geo::Extent RasterImage::getExtent() const {
  geo::Extent around;
  const auto* view = document().find<DBView>(ownerViewId);
  if (!view) return around;
  const geo::Frame plane = view->getFrame();
  const geo::Vec2 half = geo::Vec2{width, getHeight()} * (scaleOf(*view) / 2);
  for (const geo::Vec2 corner : {half, half * -1, geo::Vec2{half.u, -half.v}, geo::Vec2{-half.u, half.v}})
    around.add(geo::toVec(middle) + plane.x * corner.u + plane.y * corner.v);
  return around;
}

void RasterImage::annotate(Notes& notes) const {
  const geo::Vec2 at = notes.at(geo::toVec(middle)), half = geo::Vec2{width, getHeight()} * 0.5;
  notes.paper.show({at - half, at + half, readImage(bytesOf(file))});
}

void RasterImage::properties(Properties<RasterImage>& p) {
  p.add<&RasterImage::getHeight, &RasterImage::setHeight>(BuiltInParameter::RASTER_SHEETHEIGHT, &RasterImage::width,
                                                          &RasterImage::proportion);
}

}  // namespace Vantrel::Engine
