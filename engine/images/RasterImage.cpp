/*
 * Places picture files in views and draws them. create decodes the file once for its size, but the
 * element keeps the bytes as they were read, and ReadPictures decodes them again when annotate
 * first needs the points. Width and height are sizes on paper; the scale of the view comes in
 * where the place in the model matters, as in create and getExtent.
 */
#include "engine/images/RasterImage.h"
#include <filesystem>
#include <fstream>
#include <map>
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/images/readImage.h"
#include "engine/images/turnImage.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

// Only a view of the bytes: it holds no share in them, so file has to outlive it.
static std::span<const std::uint8_t> bytesOf(const Shared<Arr<std::uint8_t>>& file) {
  return {file->begin(), std::size_t(file->size())};
}

static Arr<std::uint8_t> read(const std::string& path) {
  constexpr std::uintmax_t kLargest = 200 << 20;  // bytes
  // With an error code, a missing path ends in the exception below instead of one from the
  // filesystem library.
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
  // A value outside the enumeration gets past the cases and throws at the end.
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
  // Reading and decoding come before add, so a file that fails there leaves no element behind.
  Shared<Arr<std::uint8_t>> file = read(path);
  const geo::Image image = readImage(bytesOf(file));
  const auto made = view.document().add<RasterImage>();
  made->name = std::filesystem::path(path).filename();
  made->file = std::move(file);
  // Points to feet on paper: 1200 points at 100 per inch are 1 foot.
  made->width = image.width / (dotsPerInch * 12.0);
  made->proportion = double(image.height) / image.width;
  made->ownerViewId = view.id();
  const geo::Frame plane = view.getFrame();
  const geo::Vec2 anchor = anchorOf(placement);
  // From the middle to the given point, in the size of the model. With TopLeft, a width of 1, a
  // height of 0.5 and a scale of 48 this is (-24, 12), so the middle comes to lie 24 to the right
  // of the point and 12 below it.
  const geo::Vec2 aside = geo::Vec2{anchor.u * made->width, anchor.v * made->getHeight()} * scaleOf(view);
  made->middle = geo::toXYZ(plane.at(plane.in(geo::toVec(at)) - aside));
  made->right = geo::toXYZ(plane.x), made->up = geo::toXYZ(plane.y);
  return made->id();
}

// Upright, unless both lie on the paper.
std::pair<geo::Vec2, geo::Vec2> RasterImage::getSides(const geo::Frame& paper) const {
  const auto on = [&](const XYZ& way) {
    return geo::Vec2{dot(geo::toVec(way), paper.x), dot(geo::toVec(way), paper.y)};
  };
  const geo::Vec2 across = on(right), upwards = on(up);
  // A direction that leaves the plane of the paper gets shorter when projected, so a length of 1
  // shows that it lies in it.
  const auto lies = [](geo::Vec2 way) { return std::abs(length(way) - 1) < geo::kNear; };
  return lies(across) && lies(upwards) ? std::pair(across, upwards) : std::pair(geo::Vec2{1, 0}, geo::Vec2{0, 1});
}

geo::Extent RasterImage::getExtent() const {
  geo::Extent around;
  // Without its owner view there is neither plane nor scale, and the extent stays empty.
  const auto* view = document().find<DBView>(ownerViewId);
  if (!view) return around;
  const geo::Frame plane = view->getFrame();
  const auto [across, upwards] = getSides(plane);
  const double half = scaleOf(*view) / 2;
  const geo::Vec2 a = across * (width * half), b = upwards * (getHeight() * half);
  for (const geo::Vec2 corner : {a + b, a - b, b - a, (a + b) * -1})
    around.add(geo::toVec(middle) + plane.x * corner.u + plane.y * corner.v);
  return around;
}

// As they were read last: a view is drawn often. All together they have no more than so many points.
class ReadPictures final : public Overview {
  static constexpr std::size_t kMost = 50'000'000;
  std::map<ElementId, geo::Image> all_;
  std::size_t points_ = 0;
  void forget(ElementId id) {
    // points_ has to go down by just what the entry added, or the limit in get would drift. An id
    // that is not kept is no error.
    const auto known = all_.find(id);
    if (known == all_.end()) return;
    points_ -= known->second.pixels.size();
    all_.erase(known);
  }
public:
  explicit ReadPictures(const ADocument&) : Overview(classOf<RasterImage>()) {}
  void changed(const Element& e) override { forget(e.id()); }
  void gone(const Element& e) override { forget(e.id()); }
  geo::Image get(const RasterImage& e) {
    if (const auto known = all_.find(e.id()); known != all_.end()) return known->second;
    geo::Image image = readImage(bytesOf(e.file));
    // Makes room by dropping all pictures: with 30 million points kept, one of 25 million clears
    // them and is then kept alone. One above kMost is returned but not kept.
    if (points_ + image.pixels.size() > kMost) all_.clear(), points_ = 0;
    if (image.pixels.size() <= kMost) points_ += all_.emplace(e.id(), image).first->second.pixels.size();
    return image;
  }
};

void RasterImage::annotate(Notes& notes) const {
  // A copy, so it can be turned and moved away below without touching the kept one.
  geo::Image image = document().overview<ReadPictures>().get(*this);
  const auto [across, upwards] = getSides(notes.look.plane);
  if (across.u < 1 - geo::kNear || upwards.v < 1 - geo::kNear) image = turnImage(image, across, upwards);
  const double high = getHeight();
  // The upright box around the turned picture. At a quarter turn, a width of 4 and a height of 2
  // give half sizes of 1 and 2. No scale is applied, as these are sizes on paper.
  const geo::Vec2 at = notes.at(geo::toVec(middle)),
                  half = geo::Vec2{std::abs(across.u) * width + std::abs(upwards.u) * high,
                                   std::abs(across.v) * width + std::abs(upwards.v) * high} *
                         0.5;
  notes.paper.show({at - half, at + half, std::move(image)});
}

void RasterImage::properties(Properties<RasterImage>& p) {
  p.add<&RasterImage::getHeight, &RasterImage::setHeight>(BuiltInParameter::RASTER_SHEETHEIGHT, &RasterImage::width,
                                                          &RasterImage::proportion);
}

}  // namespace Vantrel::Engine
