// A picture from a file that lies in a view. It keeps its size on paper, whatever the scale.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/vec.h"
#include "runtime/enumerations/Exchange.h"

namespace Vantrel::Engine {

class DBView;
using Tarsil::DB::BoxPlacement;

class RasterImage : public ElementClass<RasterImage, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::RASTER_SYMBOL_FILENAME, Concerns::Nobody});
  FIELD(Shared<Arr<std::uint8_t>>, file, {}, Concerns::Nobody);  // as it was
  FIELD(double, proportion, 1, Limit::Factor);                   // of its height to its width
  FIELD(double, width, 1, {BuiltInParameter::RASTER_SHEETWIDTH, Limit::Size});
  FIELD(XYZ, middle, {}, Placed::Point);
  FIELD(XYZ, right, {}, Placed::Direction);  // where its right side lies, from there
  FIELD(XYZ, up, {}, Placed::Direction);

  // The point that the placement names comes to lie at the given one. Refuses what is no picture.
  static ElementId create(const DBView& view, const std::string& path, int dotsPerInch, const XYZ& at,
                          BoxPlacement placement);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_RasterImages; }
  std::string getName() const override { return name; }
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
  static void properties(Properties<RasterImage>& p);
private:
  std::pair<geo::Vec2, geo::Vec2> getSides(const geo::Frame& paper) const;  // those two directions on it
  double getHeight() const { return width * proportion; }
  void setHeight(double height) { width = height / proportion; }
};

}  // namespace Vantrel::Engine
