/*
 * Draws the legend of a view's results and keeps its place and size. LegendWriter writes downwards
 * from 0, with a column for each result that is told, and drawLegend stretches this to the chosen
 * size. annotate then puts it at its place or into the row beside the view. sizeOf draws the same
 * on a paper of its own, only to measure it, so what is reported and what is drawn go by the same
 * steps.
 */
#include "engine/results/AnalysisDisplayLegend.h"
#include "engine/drawing/Notes.h"
#include "engine/results/ResultLook.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec2;
static constexpr double mm = kMillimetre;

namespace {

// What the legend tells, line by line from its upper left corner at 0; a column for each result.
class LegendWriter {
  const Notes& notes_;
  const SpatialFieldManager& manager_;
  const ElementId category_ = BuiltInCategory::OST_AnalysisResults;
  Drawing out_;
  // Heights count below 0: down_ is where the current column has got to, lowest_ the deepest end
  // of the finished ones. left_ is where the column begins.
  double left_ = 0, right_ = 0, down_ = 0, lowest_ = 0;

  Script scriptOf(ElementId textTypeId) const { return scriptOfResult(notes_, manager_.document(), textTypeId); }
  // Only texts widen right_, from which the next column and the width of the whole follow. Lines
  // and colours do not, so each scale relies on the numbers written to its right.
  void write(Script script, double at, double height, const std::string& text) {  // beside the colours
    script.letters.at = {at, height}, script.letters.text = text;
    right_ = std::max(right_, at + script.widthOf(text));
    out_.write(script.letters);
  }
  void line(ElementId textTypeId, const std::string& text) {
    if (text.empty()) return;
    constexpr double widest = 70 * mm;
    Script script = scriptOf(textTypeId);
    script.fit(text, widest);
    // The room is taken before writing, as a text stands on its lower edge: letters of 2 mm take
    // 2.8 mm, 0.8 of them as a gap.
    down_ -= 1.4 * script.letters.height;
    write(script, left_, down_, text);
  }
  void fill(std::uint32_t color, Vec2 min, Vec2 max) {
    const geo::Region area{{{min}, {{max.u, min.v}}, {max}, {{min.u, max.v}}}, {}};
    out_.area({.color = color, .category = category_}, {&area, 1});
  }

  // One picture, as bands side by side show seams; below it the bands, for drawings without pictures.
  void colors(const ResultLook& result, const AnalysisDisplayLegendSettings& settings) {
    const double wide = settings.colorRangeWidth * mm, high = settings.colorRangeHeight * mm;
    const Vec2 low{left_, down_ - 3 * mm - high}, top{left_ + wide, low.v + high};
    const auto valueAt = [&](double share) {
      return result.range.least + (result.range.most - result.range.least) * share;
    };
    constexpr int bands = 30, rows = 512, columns = 64;
    // Each band has the colour of its middle: the lowest of 30 that at 0.5 / 30 of the range.
    for (int i = 0; i < bands; ++i)
      fill(result.colors->at(valueAt((i + 0.5) / bands)), {low.u, low.v + high * i / bands},
           {top.u, low.v + high * (i + 1) / bands});
    geo::Image image{columns, rows, {}};
    // Rows go from the top down, so the first has nearly the highest value, at 1 - 0.5 / 512 of
    // the range.
    for (int row = 0; row < rows; ++row)
      image.pixels.insert(image.pixels.end(), columns, result.colors->at(valueAt(1 - (row + 0.5) / rows)));
    out_.show({low, top, std::move(image)});
    const Pen pen{widthOfPen(1), 0, {}, category_};
    out_.line(pen, {low, {top.u, low.v}, top, {low.u, top.v}, low});
    const Script script = scriptOf(settings.textTypeId);
    // Where all values are equal, one number at half height is enough. Otherwise 4 steps give 5
    // numbers, at 0, 0.25, 0.5, 0.75 and 1.
    const bool isOne = result.range.least == result.range.most;
    for (int i = 0; i <= (isOne ? 0 : settings.numberOfSteps); ++i) {
      const double share = isOne ? 0.5 : double(i) / settings.numberOfSteps, at = low.v + high * share;
      out_.line(pen, {{top.u, at}, {top.u + mm, at}});
      // The range stays in the numbers as given, which the colours go by; only the text is in the
      // current units. With a multiplier of 1000, 2.5 reads as 2500.
      write(script, top.u + 1.8 * mm, at - script.letters.height / 2,
            textOfResult(valueAt(share) * result.units.multiplier(), settings.rounding));
    }
    // The lowest number reaches half its height below the colours, so this leaves another half
    // free.
    down_ = low.v - script.letters.height;
  }

  // How high a fence is, or how long an arrow, for one number.
  void lengths(const ResultLook& result, const AnalysisDisplayLegendSettings& settings) {
    const double most = std::max(std::abs(result.range.least), std::abs(result.range.most)),
                 factor = std::abs(result.units.multiplier());
    // Where all is 0 nothing has a length, and the division by the longest below would have no
    // meaning.
    if (!(most > 0)) return;
    // The number for the scale is in the units shown, so it is first brought back: 5000 at a
    // factor of 1000 is 5, and where the results reach only 3, it is 3. If it is not above 0, the
    // height is given instead and the number follows: 5 mm, where the longest is 10 mm for 3,
    // stand for 1.5.
    const double given = std::min(settings.numberForScale / factor, most);
    const double high = given > 0 ? result.lengthOf(given) : settings.scaleHeight * mm;
    const double value = given > 0 ? given : high / result.longest * most;
    const Script script = scriptOf(settings.textTypeId);
    const Pen pen{widthOfPen(3), 0, {}, category_};
    const double foot = down_ - 2 * mm - high, middle = left_ + mm;
    out_.line(pen, {{middle, foot}, {middle, foot + high}});
    for (const double end : {foot, foot + high}) out_.line(pen, {{left_, end}, {left_ + 2 * mm, end}});
    write(script, left_ + 3.2 * mm, foot + (high - script.letters.height) / 2,
          textOfResult(value * factor, settings.rounding));
    down_ = foot - script.letters.height / 2;
  }

  // Each step takes its room from down_, so the order of the calls is the order on paper. Empty
  // texts take none.
  void add(const ResultLook& result) {
    const AnalysisDisplayLegendSettings& settings = result.style.legendSettings;
    if (settings.showDataName) {
      line(settings.headingTextTypeId, result.schema.name);
      line(settings.textTypeId, manager_.getCurrentOf(manager_.measurementNames));
    }
    if (settings.showDataDescription) {
      line(settings.textTypeId, result.schema.description);
      line(settings.textTypeId, manager_.getCurrentOf(manager_.measurementDescriptions));
    }
    if (manager_.legendShowConfigurationName) line(manager_.legendTextTypeId, result.style.name);
    if (settings.showUnits) line(settings.textTypeId, result.units.name());
    colors(result, settings);
    const bool hasLengths = result.style.drawnAs == ResultsDrawnAs::Fences ||
                            result.style.drawnAs == ResultsDrawnAs::Arrows;
    if (hasLengths) lengths(result, settings);
  }

public:
  LegendWriter(const Notes& notes, const SpatialFieldManager& manager) : notes_(notes), manager_(manager) {}
  Drawing write() {
    const std::vector<ResultLook> shown = getResultLooks(manager_, notes_.settingsId);
    const auto isTold = [](const ResultLook& r) { return r.style.legendSettings.showLegend; };
    // An empty drawing has no width, by which drawLegend and annotate know that there is nothing
    // to show.
    if (std::ranges::none_of(shown, isTold)) return {};
    if (manager_.legendShowDescription) line(manager_.legendTextTypeId, manager_.description);
    // The description stands once above all columns, and each of them begins again below it.
    const double top = down_;
    for (const ResultLook& result : shown) {
      if (!isTold(result)) continue;
      down_ = top;
      add(result);
      lowest_ = std::min(lowest_, down_);
      left_ = right_ + 4 * mm;
    }
    out_.width = right_, out_.height = -lowest_;
    // The drawing is given away, so a writer can write only once.
    return std::move(out_);
  }
};

// Wider and higher, letters and all.
void stretch(Drawing& drawing, double wider, double higher) {
  const auto go = [&](Vec2& p) { p = {p.u * wider, p.v * higher}; };
  for (Vec2& p : drawing.points) go(p);
  // The stretch of letters is relative to their height, so it takes only what the height does not
  // bring: 3 times wider and 2 times higher make it 1.5 times as much.
  for (Text& t : drawing.texts) go(t.at), t.height *= higher, t.stretch *= wider / higher;
  for (Picture& p : drawing.pictures) go(p.min), go(p.max);
  drawing.width *= wider, drawing.height *= higher;
}

}  // namespace

// From its upper left corner at 0. Without a width there is none.
static Drawing drawLegend(const AnalysisDisplayLegend& legend, const Notes& notes) {
  Drawing drawing = LegendWriter(notes, legend.getManager()).write();
  // Each direction goes by itself: 40 mm with a chosen width of 60 are drawn 1.5 times as wide,
  // and the height stays if none is chosen.
  if (drawing.width > 0)
    stretch(drawing, legend.width > 0 ? legend.width / drawing.width : 1,
            legend.height > 0 ? legend.height / drawing.height : 1);
  return drawing;
}
static Vec2 sizeOf(const AnalysisDisplayLegend& legend) {
  const DBView& view = legend.getManager().getView();
  Look look;
  look.scale = view.scale.ratio;
  Drawing paper;
  Notes notes(look, paper, [](ElementId) { return Pen{widthOfPen(1)}; });
  // Needed before drawing, as the results to be told are looked up by it.
  notes.settingsId = view.id();
  const Drawing drawing = drawLegend(legend, notes);
  return {drawing.width, drawing.height};
}

ElementId AnalysisDisplayLegend::create(const SpatialFieldManager& manager) {
  const Edit<AnalysisDisplayLegend> made = manager.document().add<AnalysisDisplayLegend>();
  made->managerId = manager.id();
  made->ownerViewId = manager.ownerViewId;
  return made->id();
}
const SpatialFieldManager& AnalysisDisplayLegend::getManager() const {
  return document().at<SpatialFieldManager>(managerId);
}

static constexpr double kGap = 4 * mm;  // around a legend that stands beside the view
XYZ AnalysisDisplayLegend::getPlace() const {
  if (isPlaced) return place;
  const Look look = getManager().getView().getLook();
  // The gap is a length on paper, so it is added before the scale: at 100, its 4 mm are 400 mm in
  // the model.
  const Vec2 corner = (look.paper() + Vec2{kGap - look.margin, -kGap - look.margin}) * look.scale + look.min;
  return geo::toXYZ(look.plane.at(corner));
}
void AnalysisDisplayLegend::setPlace(const XYZ& to) {
  place = to;
  isPlaced = true;
}
geo::Extent AnalysisDisplayLegend::getExtent() const {
  geo::Extent box;
  if (!isPlaced) return box;  // beside the view, it is in nobody's way
  box.lasts = false;          // it grows with what it tells
  const DBView& view = getManager().getView();
  const geo::Frame plane = view.getFrame();
  const Vec2 size = sizeOf(*this) * view.scale.ratio;
  box.add(geo::toVec(place));
  // The place is the upper left corner, so the height goes against the plane's y. The size on
  // paper grows with the view's scale: 100 mm at 50 cover 5 m.
  box.add(geo::toVec(place) + plane.x * size.u - plane.y * size.v);
  return box;
}
// Moving a legend that stood beside the view gives it a place: it starts from where it was shown
// and no longer follows the view's edge.
void AnalysisDisplayLegend::transform(const geo::Trf& by) {
  const XYZ from = getPlace();
  setPlace(geo::toXYZ(by.point(geo::toVec(from))));
}
double AnalysisDisplayLegend::getWidth() const { return sizeOf(*this).u; }
double AnalysisDisplayLegend::getHeight() const { return sizeOf(*this).v; }
static void requireSize(double size, const char* name) {
  // Asked this way round, it refuses what is not a number, too. It also refuses 0, so a chosen
  // size can be changed here but not taken back.
  if (!(size >= mm && size <= 100)) throw ArgumentOutOfRangeException(name, "A legend has from 1 mm to 100 feet.");
}
void AnalysisDisplayLegend::setWidth(double to) {
  requireSize(to, "width");
  width = to;
}
void AnalysisDisplayLegend::setHeight(double to) {
  requireSize(to, "height");
  height = to;
}

void AnalysisDisplayLegend::annotate(Notes& notes) const {
  Drawing drawing = drawLegend(*this, notes);
  if (!(drawing.width > 0)) return;
  // Places beside the view count from the right edge of the paper, so its width is taken off. The
  // row's width stays as it is, and nobody else moves.
  if (isPlaced)  // it stays whole where somebody has put it, also where a cropped view ends
    return notes.beside.place(std::move(drawing), notes.at(geo::toVec(place)) - Vec2{notes.paper.width, 0});
  // One too high for the paper shrinks evenly, so that it keeps its shape: 300 mm with room for
  // 200 become two thirds in both directions.
  if (const double room = notes.paper.height - 2 * kGap; drawing.height > room && room > 0)
    stretch(drawing, room / drawing.height, room / drawing.height);
  const Vec2 at{notes.beside.width + kGap, notes.paper.height - kGap};
  const double wide = at.u + drawing.width + kGap;
  notes.beside.place(std::move(drawing), at);
  // The next one in the row begins after this legend and its gap.
  notes.beside.width = wide;
}

}  // namespace Vantrel::Engine
