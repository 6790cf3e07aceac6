#include "interface/DB/printing/PrintParameters.h"
#include <algorithm>
#include "engine/printing/PrintService.h"
#include "interface/core/Property.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

String PaperSize::get_Name() const { return get<&Engine::name>(this); }
String PaperSource::get_Name() const { return get<&Engine::name>(this); }

PrintParameters::PrintParameters(eng::ADocument& document, const Engine& parameters)
    : Owning(Owner(new Engine(parameters))),
      m_wpDocument(&document) {}

// A choice that its enumeration has.
template<class E> static E known(E value) {
  if (isMember(value)) return value;
  std::string enumeration = typeOf<E>().get_FullName();
  for (std::size_t dot; (dot = enumeration.find('.')) != enumeration.npos;) enumeration.replace(dot, 1, "::");
  throw ArgumentOutOfRangeException("", nameOf(value) + "does not belong to " + enumeration + "!",
                                    FunctionId::ofMember());
}
#define CHOICE_OF(T, Name, field)                                             \
  T PrintParameters::get_##Name() const { return get<&Engine::field>(this); } \
  void PrintParameters::set_##Name(const T& value) {                          \
    call([&] { engine(this).field = known(value); });                         \
  }
CHOICE_OF(PageOrientationType, PageOrientation, pageOrientation)
CHOICE_OF(PaperPlacementType, PaperPlacement, paperPlacement)
CHOICE_OF(DB::ZoomType, ZoomType, zoomType)
CHOICE_OF(HiddenLineViewsType, HiddenLineViews, hiddenLineViews)
CHOICE_OF(RasterQualityType, RasterQuality, rasterQuality)
CHOICE_OF(ColorDepthType, ColorDepth, colorDepth)
#undef CHOICE_OF

// --- paper

Ref<DB::PaperSize> PrintParameters::get_PaperSize() const { return ref<DB::PaperSize, &Engine::paperSize>(this); }
void PrintParameters::set_PaperSize(const Ref<DB::PaperSize>& ps) {
  call([&] {
    requireGiven(ps);
    const eng::ADocument& document = m_wpDocument.getValidPtr();
    const eng::PaperSize& size = engine(ps);
    if (!eng::PrintService::of(document).deviceOf(document).findPaperSize(size.kind, size.width, size.height))
      throw ArgumentException("Illegal paper size.", "ps");
    engine(this).paperSize = size;
  });
}
Ref<DB::PaperSource> PrintParameters::get_PaperSource() const {
  return ref<DB::PaperSource, &Engine::paperSource>(this);
}
void PrintParameters::set_PaperSource(const Ref<DB::PaperSource>& ps) {
  call([&] {
    requireGiven(ps);
    const eng::ADocument& document = m_wpDocument.getValidPtr();
    if (!eng::PrintService::of(document).deviceOf(document).findPaperSource(engine(ps).kind))
      throw ArgumentException("Illegal paper source.", "ps");
    engine(this).paperSource = engine(ps);
  });
}

// --- what makes sense with some choices alone

static void requireThat(bool fits, const char* otherwise) {
  if (!fits) throw InvalidOperationException(otherwise, FunctionId::ofMember());
}

DB::MarginType PrintParameters::get_MarginType() const { return get<&Engine::marginType>(this); }
void PrintParameters::set_MarginType(const DB::MarginType& value) {
  call([&] {
    known(value);
    requireThat(engine(this).paperPlacement == PaperPlacementType::Margins, "The PaperPlacement is NOT Margins.");
    engine(this).marginType = value;
  });
}

// Its margins, while they are the user's own.
static eng::PrintParameters& userDefined(eng::PrintParameters& p) {
  requireThat(p.paperPlacement == PaperPlacementType::Margins && p.marginType == MarginType::UserDefined,
              "Current PaperPlacement is NOT Margins and Current MarginType is NOT User defined.");
  return p;
}
static double possibleMargin(double feet) {
  if (std::abs(feet) <= 100) return feet;
  throw ArgumentOutOfRangeException("value", "No paper has such a margin.", FunctionId::ofMember());
}
double PrintParameters::get_UserDefinedMarginX() const {
  return call([&] { return userDefined(engine(this)).userDefinedMarginX; });
}
void PrintParameters::set_UserDefinedMarginX(const double& value) {
  call([&] { userDefined(engine(this)).userDefinedMarginX = possibleMargin(value); });
}
double PrintParameters::get_UserDefinedMarginY() const {
  return call([&] { return userDefined(engine(this)).userDefinedMarginY; });
}
void PrintParameters::set_UserDefinedMarginY(const double& value) {
  call([&] { userDefined(engine(this)).userDefinedMarginY = possibleMargin(value); });
}

static void requireZoom(const eng::PrintParameters& p) {
  requireThat(p.zoomType == ZoomType::Zoom, "Current Zoom Type is NOT Zoom.");
}
int PrintParameters::get_Zoom() const {
  return call([&] {
    requireZoom(engine(this));
    return engine(this).zoom;
  });
}
void PrintParameters::set_Zoom(const int& value) {
  call([&] {
    requireZoom(engine(this));
    if (value < 1) throw ArgumentOutOfRangeException("", "Zoom value can not less than 1.");
    engine(this).zoom = value;
  });
}

// --- what is left out, and what looks different

PROPERTY_OF(PrintParameters, bool, ViewLinksinBlue, viewLinksinBlue)
PROPERTY_OF(PrintParameters, bool, HideReforWorkPlanes, hideReforWorkPlanes)
PROPERTY_OF(PrintParameters, bool, HideUnreferencedViewTages, hideUnreferencedViewTages)
PROPERTY_OF(PrintParameters, bool, HideScopeBoxes, hideScopeBoxes)
PROPERTY_OF(PrintParameters, bool, HideCropBoundaries, hideCropBoundaries)
PROPERTY_OF(PrintParameters, bool, ReplaceHalftoneWithThinLines, replaceHalftoneWithThinLines)

}  // namespace Vantrel::Tarsil::DB
