// How a view comes onto paper.
#pragma once
#include "engine/elements/FieldType.h"
#include "runtime/enumerations/Printing.h"

namespace Vantrel::Engine {

using Tarsil::DB::ColorDepthType, Tarsil::DB::HiddenLineViewsType, Tarsil::DB::MarginType,
    Tarsil::DB::PageOrientationType, Tarsil::DB::PaperPlacementType, Tarsil::DB::RasterQualityType,
    Tarsil::DB::VirtualPrinterType, Tarsil::DB::ZoomType;

struct PaperSize {
  std::string name = "A4";
  unsigned kind = 9;
  int width = 2100, height = 2970;  // tenths of a millimetre, upright
  // Each sheet has its own, as files can: a set of sheets comes out in its true sizes.
  static PaperSize ofDrawing() { return {"<size of the drawing>", 0, 0, 0}; }
  bool isOfDrawing() const { return *this == ofDrawing(); }
  static constexpr auto members() {
    return std::tuple(&PaperSize::name, &PaperSize::kind, &PaperSize::width, &PaperSize::height);
  }
  bool isPossible() const;
  friend bool operator==(const PaperSize&, const PaperSize&) = default;
};
struct PaperSource {
  std::string name = "<default tray>";
  int kind = -1;
  static constexpr auto members() { return std::tuple(&PaperSource::name, &PaperSource::kind); }
  friend bool operator==(const PaperSource&, const PaperSource&) = default;
};

struct PrintParameters {
  PageOrientationType pageOrientation = PageOrientationType::Landscape;
  PaperSize paperSize;
  PaperSource paperSource{};
  PaperPlacementType paperPlacement = PaperPlacementType::Center;
  MarginType marginType = MarginType::NoMargin;
  double userDefinedMarginX = 0, userDefinedMarginY = 0;  // feet from the lower left corner
  ZoomType zoomType = ZoomType::FitToPage;
  int zoom = 100;  // percent of the true scale
  HiddenLineViewsType hiddenLineViews = HiddenLineViewsType::VectorProcessing;
  RasterQualityType rasterQuality = RasterQualityType::High;
  ColorDepthType colorDepth = ColorDepthType::Color;
  bool viewLinksinBlue = false, hideScopeBoxes = true, hideReforWorkPlanes = true, hideCropBoundaries = true,
       hideUnreferencedViewTages = true, replaceHalftoneWithThinLines = false;
  static constexpr auto members() {
    using P = PrintParameters;
    return std::tuple(&P::pageOrientation, &P::paperSize, &P::paperSource, &P::paperPlacement, &P::marginType,
                      &P::userDefinedMarginX, &P::userDefinedMarginY, &P::zoomType, &P::zoom, &P::hiddenLineViews,
                      &P::rasterQuality, &P::colorDepth, &P::viewLinksinBlue, &P::hideScopeBoxes,
                      &P::hideReforWorkPlanes, &P::hideCropBoundaries, &P::hideUnreferencedViewTages,
                      &P::replaceHalftoneWithThinLines);
  }
  friend bool operator==(const PrintParameters&, const PrintParameters&) = default;
};

// What prints: a file in the portable document format, or a printer of the system's spooler.
struct PrintDevice {
  std::string name;
  VirtualPrinterType kind = VirtualPrinterType::None;
  Arr<PaperSize> paperSizes{};
  Arr<PaperSource> paperSources{};                                             // the default tray is always there
  bool isVirtual() const { return kind != VirtualPrinterType::None; }          // it makes files, also of several views
  const PaperSize* findPaperSize(unsigned kind, int width, int height) const;  // of that kind if it can be
  const PaperSource* findPaperSource(int kind) const;
  void fit(PrintParameters& parameters) const;  // another paper and tray where it has not those
};

}  // namespace Vantrel::Engine
