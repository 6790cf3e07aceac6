// What views keep of their own, as values.
#pragma once
#include <tuple>
#include "engine/elements/FieldType.h"
#include "foundation/Pages.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

struct ViewScale {
  int ratio = 100;  // so many times larger is the model than its picture on paper
  bool isPossible() const { return ratio >= 1 && ratio <= 24000; }
  static constexpr auto members() { return std::tuple(&ViewScale::ratio); }
};

// What of the plane the picture shows, from the plane's origin. Along z: how far it looks before and behind the plane.
struct CropRegion {
  bool isSet = false;  // until then it goes around all that there is
  bool active = false, visible = false;
  XYZ min, max;
  static constexpr auto members() {
    using C = CropRegion;
    return std::tuple(&C::isSet, &C::active, &C::visible, &C::min, &C::max);
  }
};

// A box in the model, with axes of its own; see geo::BoundedSpace.
struct SectionBox {
  bool isSet = false, active = false;
  XYZ origin, x{1, 0, 0}, y{0, 1, 0}, min, max;
  static constexpr auto members() {
    using S = SectionBox;
    return std::tuple(&S::isSet, &S::active, &S::origin, &S::x, &S::y, &S::min, &S::max);
  }
};

// How one element is drawn in one view, where that differs from its category.
struct OverrideGraphicSettings {
  static constexpr std::uint32_t kNoColor = 0x01000000;
  std::uint32_t projectionLineColor = kNoColor, cutLineColor = kNoColor;
  ElementId projectionLinePattern{}, cutLinePattern{};
  int projectionLineWeight = -1, cutLineWeight = -1;
  bool operator==(const OverrideGraphicSettings&) const = default;
  static constexpr auto members() {
    using O = OverrideGraphicSettings;
    return std::tuple(&O::projectionLineColor, &O::cutLineColor, &O::projectionLinePattern, &O::cutLinePattern,
                      &O::projectionLineWeight, &O::cutLineWeight);
  }
};
// A picture that a view shows in place of a model.
struct KeptPicture {
  int width = 0, height = 0;
  Arr<std::int32_t> pixels;  // as those of geo::Image
  static constexpr auto members() {
    return std::tuple(&KeptPicture::width, &KeptPicture::height, &KeptPicture::pixels);
  }
  bool isPossible() const { return width >= 0 && height >= 0 && pixels.size() == width * std::int64_t(height); }
};
using WorksetVisibilities = PagedMap<ElementId, Tarsil::DB::WorksetVisibility>;  // a workset is an element
using ElementOverrides = PagedMap<ElementId, OverrideGraphicSettings>;

}  // namespace Vantrel::Engine
