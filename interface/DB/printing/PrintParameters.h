// How a view comes onto paper.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Printing.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct PaperSize;
struct PaperSource;
struct PrintParameters;
}
namespace Vantrel::Tarsil::DB {

class PaperSize : public Owning<Vantrel::Engine::PaperSize, APIObject> {  // that a printer has
public:
  using Owning::Owning;
  String get_Name() const;
};
class PaperSource : public Owning<Vantrel::Engine::PaperSource, APIObject> {
public:
  using Owning::Owning;
  String get_Name() const;
};

// Changes count when their setting is made current or saved, and when the print manager applies them or prints.
class PrintParameters : public Owning<Vantrel::Engine::PrintParameters, APIObject> {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  PrintParameters(Vantrel::Engine::ADocument& document, const Vantrel::Engine::PrintParameters& parameters);
  PROPERTY(PageOrientationType, PageOrientation);
  Ref<DB::PaperSize> get_PaperSize() const;
  void set_PaperSize(const Ref<DB::PaperSize>& ps);  // one that the current printer has
  Ref<DB::PaperSource> get_PaperSource() const;
  void set_PaperSource(const Ref<DB::PaperSource>& ps);
  PROPERTY(PaperPlacementType, PaperPlacement);
  PROPERTY(DB::MarginType, MarginType);  // can be set while the placement is Margins
  PROPERTY(double, UserDefinedMarginX);  // feet. While the margins are user defined
  PROPERTY(double, UserDefinedMarginY);
  PROPERTY(DB::ZoomType, ZoomType);
  PROPERTY(int, Zoom);  // percent of the true scale. While the type is Zoom
  PROPERTY(HiddenLineViewsType, HiddenLineViews);
  PROPERTY(RasterQualityType, RasterQuality);
  PROPERTY(ColorDepthType, ColorDepth);
  PROPERTY(bool, ViewLinksinBlue);
  PROPERTY(bool, HideReforWorkPlanes);
  PROPERTY(bool, HideUnreferencedViewTages);
  PROPERTY(bool, HideScopeBoxes);
  PROPERTY(bool, HideCropBoundaries);
  PROPERTY(bool, ReplaceHalftoneWithThinLines);
};

}  // namespace Vantrel::Tarsil::DB
