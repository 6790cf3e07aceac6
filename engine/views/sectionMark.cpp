// Where a section cuts, as other views show it: the ends of its line, and heads that name the sheet it stands on.
#include "engine/views/sectionMark.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/geometry/segment.h"
#include "engine/views/Sheet.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// The line along which its plane meets that of another view, in the model. None: they are parallel or oblique, or it
// ends before it reaches the other one.
static std::optional<std::array<Vec, 2>> lineIn(const Look& look, const geo::Frame& plane, const CropRegion& crop) {
  const Vec way = look.plane.z();
  const auto isSquare = [&](Vec axis) { return std::abs(dot(axis, way)) < 1e-3; };
  if (look.eye || !look.cuts || !isSquare(plane.z())) return {};
  const Vec min = geo::toVec(crop.min), max = geo::toVec(crop.max);
  const bool isAlongX = isSquare(plane.x);
  if (!isAlongX && !isSquare(plane.y)) return {};
  const Vec along = isAlongX ? plane.x : plane.y, across = isAlongX ? plane.y : plane.x;
  const auto depth = [&](double at) { return look.see(plane.origin + across * at).z; };
  const double low = depth(isAlongX ? min.y : min.x), high = depth(isAlongX ? max.y : max.x);
  if ((low < 0) == (high < 0)) return {};
  return std::array{plane.origin + along * (isAlongX ? min.x : min.y),
                    plane.origin + along * (isAlongX ? max.x : max.y)};
}

// None: it is only a template, or cuts nothing there.
static std::optional<std::array<Vec, 2>> lineOf(const DBViewSection& section, const Look& look) {
  if (!section.hasViewer() || !section.crop.isSet) return {};
  geo::Frame plane = section.getFrame();
  plane.origin += plane.z() * section.crop.max.get_Z();  // there it cuts
  return lineIn(look, plane, section.crop);
}

void addSectionMarks(const DBView& view, const Look& look, geo::Outline& shown) {
  if (!look.cuts || shown.isEmpty()) return;
  const geo::Outline model = shown;
  const Vec middle = (model.min + model.max) / 2, size = model.max - model.min;
  const double far = std::max({size.x, size.y, 30.0});  // feet: what stands further away belongs to something else
  view.document().each<DBViewSection>([&](const DBViewSection& e) {
    const auto line = &e == &view ? std::nullopt : lineOf(e, look);
    if (!line || !view.shows(e)) return;
    const Vec from = look.see((*line)[0]), to = look.see((*line)[1]);
    const Vec2 start{from.x, from.y}, end{to.x, to.y};
    const Vec2 near = start + (end - start) * geo::nearestShare({middle.x, middle.y}, start, end);
    if (std::abs(near.u - middle.x) < size.x / 2 + far && std::abs(near.v - middle.y) < size.y / 2 + far)
      shown.add({near.u, near.v, middle.z});
  });
}

static constexpr double kHead = 5 * kMillimetre;  // radius

// A circle with the view's number above that of its sheet, and a tip that points where it looks. The tip ends at the
// circle: not every file can cover it.
static void drawHead(Notes& notes, const Pen& pen, Vec2 middle, Vec2 way, const std::string& number,
                     const std::string& sheet) {
  constexpr double radius = kHead, gap = 0.9 * kMillimetre;
  const Vec2 aside{-way.v, way.u};
  const auto around = [&](int step) {  // a 64th of the circle, from the way on
    const double angle = step * geo::kPi / 32;
    return middle + (way * std::cos(angle) + aside * std::sin(angle)) * radius;
  };
  geo::Region disc, tip{{{middle + way * (std::sqrt(2) * radius)}}, {}};
  for (int i = 0; i < 64; ++i) disc.outer.push_back({around(i)});
  for (int i = 8; i >= -8; --i) tip.outer.push_back({around(i)});
  notes.paper.area({.category = pen.category}, {&disc, 1});
  notes.paper.area({.color = pen.color, .category = pen.category}, {&tip, 1});
  notes.circle(pen, middle, radius);
  notes.paper.line(pen, {middle - Vec2{radius, 0}, middle + Vec2{radius, 0}});
  Script script = notes.scriptOf(pen.category, nullptr);
  script.letters.height = 2.2 * kMillimetre;
  script.fit(sheet, 1.6 * radius);
  notes.write(script, middle + Vec2{0, gap}, number);
  notes.write(script, middle - Vec2{0, gap + script.letters.height}, sheet);
}

void DBViewSection::annotate(Notes& notes) const {
  if (notes.isHidden(BuiltInCategory::OST_Sections)) return;
  const auto line = lineOf(*this, notes.look);
  if (!line) return;
  Vec2 from = notes.at((*line)[0]), to = notes.at((*line)[1]);
  constexpr double tail = 8 * kMillimetre;
  if (Vec2 a = from, b = to; !notes.clip(a, b, notes.look.margin)) return;  // it cuts nothing of what is seen there
  if (!notes.clip(from, to, tail) || length(to - from) < 2 * tail) return;
  const std::string number = getDetailNumber().value_or(""), sheet = getSheetNumberOfView().value_or("");
  Pen pen = notes.penOf(sheet.empty() ? kMarkWithoutSheet : BuiltInCategory::OST_Sections);
  pen.dashes.clear();
  const Vec2 along = (to - from) * (1 / length(to - from));
  const Vec2 ahead = notes.at((*line)[0] - getFrame().z()) - notes.at((*line)[0]), way = ahead * (1 / length(ahead));
  Pen wide = pen;
  wide.width = 4 * pen.width;
  for (const auto& [end, inwards] : {std::pair(from, along), std::pair(to, along * -1)}) {
    notes.paper.line(wide, {end + inwards * kHead, end + inwards * tail});
    drawHead(notes, pen, end, way, number, sheet);
  }
}

}  // namespace Vantrel::Engine
