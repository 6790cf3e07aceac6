/*
 * Lays out texts in their view, keeps them readable when they are turned or mirrored, and draws
 * them with their leaders. Almost everything starts from getWriting, which makes a Writing from
 * the fields, the type and the scale of the view; widths, extents, leaders and drawing are then
 * read off it. The fields hold paper sizes and a Writing holds model sizes, so the scale is
 * multiplied in on the way there and divided out on the way back. TextNote adds leaders, whose
 * sides have to follow when the base class reverses a text.
 */
#include "engine/texts/TextElement.h"
#include "engine/drawing/Notes.h"
#include "engine/geometry/curve.h"
#include "engine/paper/scale.h"
#include "engine/solids/extent.h"
#include "engine/texts/drawn.h"

namespace Vantrel::Engine {

Lettering TextElementAttributes::getLettering(double scale) const {
  Script script;
  applyStyleTo(script);
  return letteringOf(script.letters, scale);
}

ElementId TextNoteAttributes::getOrCreateDefault(ADocument& document) {
  return firstOrNew<TextNoteAttributes>(document, "3/32 in DejaVu Sans");
}

// --- TextElement

Writing TextElement::getWriting(std::string_view words) const {
  const double scale = scaleOfView(document(), ownerViewId);
  const auto* type = document().find<TextElementAttributes>(typeId);
  // Without a type the letters get 3/32 inch on paper, in feet 3/32/12 = 1/128, like a new
  // TextElementAttributes.
  Lettering letters = type ? type->getLettering(scale) : Lettering{.size = scale / 128};
  // It reads letters by reference, so each call uses the size that the loop below has reached.
  const auto lay = [&](std::string_view shown) {
    return write({geo::toVec(coord), geo::toVec(baseVec), geo::toVec(upVec)}, letters, shown, givenWidth * scale,
                 horzAlign, vertAlign);
  };
  Writing made = lay(words);
  if (!(givenWidth > 0) || words == text) return made;
  const Writing sample = lay(text);
  // A sample of several lines limits the height too; one of a single line does not, so other words
  // may wrap. The floor of a quarter ends the loop after at most 28 steps, as 0.95^28 is about
  // 0.24.
  const double room = sample.lines.size() > 1 ? sample.height() + geo::kNear : HUGE_VAL, least = letters.size / 4;
  const auto fits = [&] {
    const auto [left, right] = made.getSides();
    return right - left <= made.width() + geo::kNear && made.height() <= room;
  };
  for (; !fits() && letters.size > least; made = lay(words)) letters.size *= 0.95;
  return made;
}
double TextElement::getLineWidth() const { return getWidth() / scaleOfView(document(), ownerViewId); }
double TextElement::getHeight() const { return getWriting().height() / scaleOfView(document(), ownerViewId); }

Err TextElement::setWidth(double width) {
  const Writing before = getWriting();
  // Negated, so that a width of NaN fails too.
  if (!(width >= before.letters.size)) return Err::Failed;  // no letter would have room
  const double grown = width - before.width();
  // A text with a givenWidth of 0 that is asked for the width it has keeps the 0, and its lines
  // still end where the text says.
  if (std::abs(grown) < geo::kNear) return Err::None;
  givenWidth = width / scaleOfView(document(), ownerViewId);
  // The aligned point moves by the share of the growth that lies before it. Centred and widened
  // from 2 to 3, it moves 0.5 along baseVec: the left side was at -1 and is at 0.5 - 1.5 = -1
  // again.
  coord = coord + baseVec * (grown * shareBefore(horzAlign));
  return Err::None;
}

geo::Frame TextElement::getPaper() const {
  // A view that is missing or has no plane counts as the default frame.
  const Element* view = document().find(ownerViewId);
  return (view ? view->getPlane() : std::nullopt).value_or(geo::Frame());
}
// It covers the place of what was turned or mirrored. There its lines may run the other way, or stand the other way up.
// So a group has the same texts wherever it stands. What its view was turned with, lies on the paper as before.
void TextElement::transform(const geo::Trf& by) {
  Parent::transform(by);
  // A mere move changes neither direction, so there is nothing to put right.
  if (by.isNear(geo::Trf::move(by.origin))) return;
  const geo::Frame paper = getPaper();
  const geo::Vec along = geo::toVec(baseVec);
  const bool isBackwards = dot(cross(along, geo::toVec(upVec)), paper.z()) < 0;
  const double across = dot(along, paper.x), up = dot(along, paper.y);
  const bool isReadable = across > geo::kNear || (across > -geo::kNear && up > 0);  // from left to right, or upwards
  if (!isReadable) {
    baseVec = -baseVec;
    horzAlign = mirrored(horzAlign);
  }
  // True when just one of the two was wrong, as reversing baseVec also swaps front and back. After
  // a half turn the text is unreadable but not backwards: both vectors are reversed, and Left/Top
  // becomes Right/Bottom. Mirrored left to right it is both, and reversing baseVec alone cures it.
  if (isReadable == isBackwards) {
    upVec = -upVec;
    vertAlign = mirrored(vertAlign);
  }
}

geo::Extent TextElement::getExtent() const { return {getWriting().outline()}; }

void TextElement::annotate(Notes& notes) const {
  const Writing writing = getWriting();
  const auto* type = document().find<TextElementAttributes>(typeId);
  // The ground comes first, or it would cover the letters. A text without a type gets one as well.
  if (!type || type->background == TextElementBackground::TBGR_OPAQUE) coverGround(notes, writing);
  draw(notes, getPen(notes), writing);
}
Pen TextElement::getPen(const Notes& notes) const {
  return notes.scriptOf(getCategoryId(), document().find<TextElementAttributes>(typeId)).pen;
}

// --- TextNote

Edit<TextNote> TextNote::create(ADocument& document, ElementId viewId, const geo::Frame& place, std::string_view text,
                                double lineWidth, HorizontalAlign across, TextAlignFlags up) {
  const Edit<TextNote> made = document.add<TextNote>();
  made->typeId = TextNoteAttributes::getOrCreateDefault(document);
  made->ownerViewId = viewId;
  made->coord = geo::toXYZ(place.origin);
  made->baseVec = geo::toXYZ(place.x);
  made->upVec = geo::toXYZ(place.y);
  made->text = text;
  // A width on paper, while setWidth takes one in the model.
  made->givenWidth = lineWidth;
  made->horzAlign = across;
  made->vertAlign = up;
  return made;
}

void TextNote::transform(const geo::Trf& by) {
  // Taken before Parent::transform, which may reverse baseVec. If the two then point opposite
  // ways, left and right of the text have changed places and each leader changes its side.
  const geo::Vec along = by.vector(geo::toVec(baseVec));
  Parent::transform(by);
  if (dot(geo::toVec(baseVec), along) > 0) return;
  for (Leader& leader : leaders.list) leader.onRight = !leader.onRight;  // they begin where they did
}
void TextNote::setCoord(const XYZ& to) {
  // This has to come before coord is set, or the shift would be zero.
  leaders.moveElbows(to - coord);
  coord = to;
}

int TextNote::addLeader(TextNoteLeaderTypes type) {
  if (isArc(type) != arcLeaders) return 0;
  Leader made;
  made.onRight = beginsOnRight(type);
  const Writing own = getWriting();
  // The end lies four letter heights out from the side and as far below the box: with size 1 and
  // the bottom at -3, it is at -7.
  const double reach = 4 * own.letters.size, down = own.min.v - reach;
  const auto [left, right] = own.getSides();
  made.end = geo::toXYZ(own.place.at({made.onRight ? right + reach : left - reach, down}));
  return leaders.add(made);
}

// Through its elbow; without one it is bent a little.
static geo::Curve arcOf(geo::Vec from, const Leader& leader, const geo::Frame& plane) {
  const geo::Vec end = geo::toVec(leader.end);
  // A fifth of the chord to the side, so a leader of length 5 bulges by 1. The signs differ so
  // that left and right leaders mirror each other.
  const geo::Vec aside = cross(plane.z(), end - from) * (leader.onRight ? -0.2 : 0.2);
  const geo::Vec through = leader.isStraight ? (from + end) / 2 + aside : geo::toVec(leader.elbow);
  // The cross product is the chord times the distance of the middle point from it, so this asks
  // whether that distance is below kNear. No arc passes through three points in a line.
  const bool isFlat = length(cross(through - from, end - from)) < geo::kNear * distance(from, end);
  return isFlat ? geo::Curve::line(from, end) : geo::Curve::arc(from, end, through);
}

std::vector<geo::Curve> TextNote::getLeaderCurves() const {
  std::vector<geo::Curve> all;
  if (leaders.list.empty()) return all;
  const Writing own = getWriting();
  const double gap = own.letters.size / 2;
  const auto [left, right] = own.getSides();
  const double middle = own.max.v - own.letters.font->lineHeight() * own.letters.size / 2;  // of the first line
  const auto add = [&](geo::Vec from, geo::Vec to) {
    // Parts that are too short drop out, so a leader may give two curves, one or none.
    if (distance(from, to) >= geo::kShortCurve) all.push_back(geo::Curve::line(from, to));
  };
  for (const Leader& leader : leaders.list) {
    const geo::Vec from = own.place.at({leader.onRight ? right + gap : left - gap, middle}),
                   end = geo::toVec(leader.end);
    if (arcLeaders && distance(from, end) >= geo::kShortCurve) all.push_back(arcOf(from, leader, own.place));
    else if (leader.isStraight) add(from, end);
    else {
      add(from, geo::toVec(leader.elbow));
      add(geo::toVec(leader.elbow), end);
    }
  }
  return all;
}

void TextNote::annotate(Notes& notes) const {
  Parent::annotate(notes);
  const std::vector<geo::Curve> curves = getLeaderCurves();
  std::vector<geo::Vec2> path;
  for (std::size_t i = 0; i < curves.size(); ++i) {  // those of one leader follow each other
    // The tolerance is a fiftieth of a millimetre on paper, so it grows with the scale.
    for (const geo::Vec p : curves[i].tessellate(kMillimetre / 50 * notes.look.scale)) path.push_back(notes.at(p));
    // The two parts of a bent leader stay in one path; it is handed over once the next curve
    // begins elsewhere.
    if (i + 1 < curves.size() && near(curves[i].to(), curves[i + 1].from())) continue;
    notes.leader(getPen(notes), path);
    path.clear();
  }
}

geo::Extent TextNote::getExtent() const {
  geo::Extent around = Parent::getExtent();
  for (const geo::Curve& c : getLeaderCurves()) around.add(c);
  return around;
}

}  // namespace Vantrel::Engine
