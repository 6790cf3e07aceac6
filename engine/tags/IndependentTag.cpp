/*
 * Makes tags, composes what they say and finds the way of their leaders. A tag stores a reference,
 * and follow() leads from it to the element, also within a linked model, whenever text, material
 * or leader is asked for. All text comes from composeTag(), whose callback decides what stands for
 * a missing parameter: getText() throws there, getWriting() puts a question mark. The leader
 * starts at the box of that writing, so the extent and the drawing both need the text first.
 */
#include "engine/tags/IndependentTag.h"
#include "engine/document/findFirst.h"
#include "engine/drawing/NoteStyle.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilySymbol.h"
#include "engine/links/LinkedModel.h"
#include "engine/paper/scale.h"
#include "engine/parameters/ParamElem.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/solids/extent.h"
#include "engine/solids/ray.h"
#include "engine/texts/drawn.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

static constexpr double kTagSize = 3.0 / 32 / 12;    // of its capitals, on paper
// Half an inch in feet, before the scale of the view.
static constexpr double kLeaderRise = 1.0 / 2 / 12;  // from what a new leader points at up to the head

// --- which tags elements have

static constexpr struct {
  BuiltInCategory elements, tags;
} tagCategories[] = {
#define TAG(elements, tags) {BuiltInCategory::elements, BuiltInCategory::tags},
#include "runtime/vocabulary/tagCategories.inc"
#undef TAG
};
// The first row that fits wins. findTagType() takes INVALID too and then answers null without a
// search.
BuiltInCategory tagCategoryOf(ElementId category) {
  for (const auto& row : tagCategories)
    if (category == row.elements) return row.tags;
  return BuiltInCategory::INVALID;
}

const FamilySymbol* findTagType(const ADocument& document, BuiltInCategory tags) {
  if (tags == BuiltInCategory::INVALID) return nullptr;
  return findFirst<FamilySymbol>(document, [&](const FamilySymbol& s) { return s.getCategoryId() == tags; });
}

// Many parameters are those of the element's type.
static const Element* holderOf(const Element* e, ElementId parameter) {
  // The element's own parameter goes before that of its type. Null comes back as null, so callers
  // may pass on what follow() did not find.
  if (!e || hasParameter(*e, parameter)) return e;
  const Element* type = e->document().find(e->typeId);
  return type && hasParameter(*type, parameter) ? type : nullptr;
}

// A tag cannot be tagged itself. A type without rows fits everything else, as all_of is true of an
// empty list.
bool canBeTaggedBy(const Element& e, const FamilySymbol& type) {
  return !cast<IndependentTag>(&e) && std::all_of(type.tagNotes.begin(), type.tagNotes.end(),
                                                  [&](const TagNote& row) { return holderOf(&e, row.parameterId); });
}

// --- making one

static const geo::Pick* firstOn(std::vector<geo::Pick>& picks, const Element& e, const geo::RepPtr& rep,
                                const geo::Ray& sight) {
  geo::Extract shape{rep, {e.id()}};
  shape.wanted.references = true;
  shape.document = WeakPointer(&e.document());
  if (rep) addPicks(picks, shape, sight);
  // The result points into picks, so it holds only while the caller keeps that vector unchanged.
  // When the nearest hit is no face the answer is null, even if a face lies behind it.
  const auto first = std::ranges::min_element(picks, {}, &geo::Pick::proximity);
  return first != picks.end() && first->shape && first->shape->face >= 0 ? &*first : nullptr;
}

// A normal along the sight means that the face is met from within. Looking down (0, 0, -1), a
// bottom face gives 1 and counts; a top face gives -1 and does not.
static bool leadsOut(const geo::Pick& p, const geo::Ray& sight) {
  return p.uv && dot(p.shape->solid().at(p.shape->face, *p.uv).normal, sight.way) > 0;
}

// Itself; of what has no shape but that of its parts, as a stacked wall, the part that somebody sees on that way.
static const Element& seenOn(const Element& e, const geo::Ray& sight) {
  const Element* seen = &e;
  double nearest = INFINITY;
  if (!e.getGeometry())
    e.document().elements().eachUser(e.id(), [&](const Element& part, const Field& link) {
      // Others may use the element as well, as a tag does; only its parts can stand for it.
      if (link.traits.link != Link::PartOf) return;
      std::vector<geo::Pick> picks;
      const geo::Pick* face = firstOn(picks, part, part.getGeometry(), sight);
      // A part in which the sight begins counts as 0, so no later one can replace it. Parts that
      // are missed count as farthest.
      const double far = !face ? geo::kFarthest : leadsOut(*face, sight) ? 0 : face->proximity;
      if (far < nearest) seen = &part, nearest = far;
    });
  return *seen;
}

// Of what somebody sees on that way. It may begin within the element, where a view cuts it: there the layer counts in
// which it begins. Else the face does that it meets, or what most of the element consists of.
static ElementId materialOn(const Element& whole, const geo::Ray& sight) {
  const Element& e = seenOn(whole, sight);
  // Both must live to the end of the function, since face may point into either.
  std::vector<geo::Pick> picks, inLayers;
  const geo::Pick* face = firstOn(picks, e, e.getGeometry(), sight);
  // From within, the outer face that is met says nothing of the layer at the cut, so the shape of
  // the layers is asked. If that gives no face, the outer one stays.
  if (face && leadsOut(*face, sight))
    if (const geo::Pick* layer = firstOn(inLayers, e, e.getLayers(), sight)) face = layer;
  if (face) {
    const ElementId seen = face->shape->node->materialOf(face->shape->solid().origin(face->shape->face));
    // An id that leads to no element falls through to the quantities.
    if (e.document().find(seen)) return seen;
  }
  MaterialQuantity most;
  // Only a greater volume replaces the one kept: of 2, 5 and 5 the second is taken.
  for (const MaterialQuantity& part : e.getMaterialQuantities())
    if (e.document().find(part.materialId) && part.volume > most.volume) most = part;
  return most.materialId;
}

// The order matters: getPaper() reads ownerViewId and isMaterialTag() reads typeId, so both are
// set before the head is placed. getMaterial() at the end also needs tagged and leader.end.
ElementId IndependentTag::create(ADocument& document, ElementId viewId, const geo::Reference& tagged,
                                 const FamilySymbol& type, const XYZ& point, bool hasLeader,
                                 TagOrientation orientation) {
  const Edit<IndependentTag> made = document.add<IndependentTag>();
  made->typeId = type.id();
  made->ownerViewId = viewId;
  made->tagged = tagged;
  made->orientation = orientation;
  made->hasLeader = hasLeader;
  made->leader.end = point;
  // From paper to model: half an inch at a scale of 48 is two feet.
  const double rise = hasLeader ? kLeaderRise * scaleOfView(document, viewId) : 0;
  made->headPos = point + geo::toXYZ(made->getPaper().y * rise);
  if (!made->isMaterialTag()) return made->id();
  made->endCondition = LeaderEndCondition::Free;
  return made->getMaterial() ? made->id() : ElementId();
}

// It looks whenever somebody asks: the element may be of another type by now.
const Element* IndependentTag::getMaterial() const {
  const Target there = follow(document(), tagged);
  if (!there.element) return nullptr;
  const auto* view = document().find<DBView>(ownerViewId);
  // Without a view that has a plane, the sight goes straight onto the tag's own paper.
  const Look look = view && view->getPlane() ? view->getAim() : Look{.plane = getPaper()};
  const geo::Extent own = there.element->getExtent();
  const geo::Vec out = look.plane.z(), at = geo::toVec(leader.end);
  // Far enough to start outside the element on any side. With a diagonal of 10 and its middle 5
  // away from the point, the start is 15 from the point, so at least 10 from the middle, where the
  // box reaches only 5.
  const double far = distance(own.min, own.max) + distance(there.trf.point(own.middle()), at);
  // In a view that cuts, the sight starts on the cutting plane and so perhaps within the element,
  // which materialOn() handles by layers.
  const geo::Vec from = look.cuts ? at - out * look.plane.height(at) : at + out * far;
  const geo::Trf back = *there.trf.inverse();
  // The ray is turned into the element's own coordinates, and the id is looked up in the element's
  // own document: in this one it could mean something else.
  return there.element->document().find(materialOn(*there.element, {back.point(from), -unit(back.vector(out))}));
}

// When the type is gone the category is OST_Tags, and the tag counts as neither material,
// multicategory nor keynote tag.
ElementId IndependentTag::getCategoryId() const {
  const auto* type = document().find<FamilySymbol>(typeId);
  return type ? type->getCategoryId() : BuiltInCategory::OST_Tags;
}

LinkElementId IndependentTag::getTaggedElementId() const {
  // One id is an element of this model; {7, 42} is element 42 behind link 7. Of a longer path only
  // the first and the last remain.
  const std::vector<ElementId>& way = tagged.path;
  return way.size() < 2 ? LinkElementId(way.empty() ? ElementId() : way[0]) : LinkElementId(way[0], way.back());
}
const Element* IndependentTag::getTagged() const { return follow(document(), tagged).element; }

geo::Frame IndependentTag::getPaper() const {
  const Element* view = document().find(ownerViewId);
  return (view ? view->getPlane() : std::nullopt).value_or(geo::Frame());
}

void IndependentTag::transform(const geo::Trf& by) {
  Parent::transform(by);
  // It hears of every move that comes through here, also of those that regenerate() makes.
  beside_.goWith(by);
}
void IndependentTag::regenerate(ADocument& document) const {
  // Of something in a linked model, the link: nobody has to read that model for it.
  const Element* noted = tagged.path.empty() ? nullptr : document.find(tagged.path[0]);
  const geo::Vec way = noted ? beside_.wayOf(*this, headPos, BesideNoted::placeOf(*noted)) : geo::Vec();
  // A way of zero opens no edit, so a tag that already stands right stays untouched.
  if (!(way == geo::Vec())) document.edit(*this)->transform(geo::Trf::move(way));
}

// --- what it says

// A shared parameter is another element in each model, and the same to everybody. A model's own one is only there.
static ElementId parameterIn(const ADocument& other, const ADocument& own, ElementId parameter) {
  // Built-in parameters have ids below zero, the same in every model.
  if (&other == &own || parameter.get_IntegerValue() < 0) return parameter;
  const auto* shared = own.find<ParamElemExternal>(parameter);
  // The guid is what both models share: 120 here may be 345 there.
  const auto* there = shared ? ParamElemExternal::find(other, shared->guid) : nullptr;
  return there ? there->id() : ElementId();
}

// Each row adds prefix, value and suffix in turn, so "No. " and 7 give "No. 7". Whether a
// parameter is known is asked of the type's own model by the row's id, but its value is read by
// the id that it has in the element's model. Without an element every known row is missing.
std::string composeTag(const FamilySymbol& type, const Element* tagged,
                       FunctionRef<std::string(const char* why)> missing) {
  const ADocument& own = type.document();
  std::string text;
  for (const TagNote& row : type.tagNotes) {
    const ElementId parameter = tagged ? parameterIn(tagged->document(), own, row.parameterId) : row.parameterId;
    const Element* holder = holderOf(tagged, parameter);
    const bool isKnown = getParamDef(own, row.parameterId).has_value();
    text += row.prefix;
    text += !isKnown  ? missing("")
            : !holder ? missing("fail to get the tagged parameter.")
                      : getValueText(*holder, parameter, &row.format);
    text += row.suffix;
    if (row.endsLine) text += '\n';
  }
  return text;
}
// A keynote tag passes itself as the element: KEYNOTE_NUMBER is a parameter of the tag, which
// properties() ties to getKeynote(), and that asks the tagged element or its type.
std::string IndependentTag::compose(FunctionRef<std::string(const char* why)> missing) const {
  return composeTag(document().at<FamilySymbol>(typeId),
                    isMaterialTag()  ? getMaterial()
                    : isKeynoteTag() ? this
                                     : getTagged(),
                    missing);
}
std::optional<std::string> IndependentTag::getKeynote() const {
  const ElementId keynote = BuiltInParameter::KEYNOTE_PARAM;
  const Element* holder = isKeynoteTag() ? holderOf(getTagged(), keynote) : nullptr;
  return holder ? std::optional(getValueText(*holder, keynote)) : std::nullopt;
}
void IndependentTag::properties(Properties<IndependentTag>& p) {
  p.add<&IndependentTag::getKeynote>(BuiltInParameter::KEYNOTE_NUMBER);
}

// The throw leaves composeTag() at the first missing row, so no half text comes back.
std::string IndependentTag::getText() const {
  return compose([](const char* why) -> std::string { throw InvalidOperationException(why); });
}

static Script scriptOf(const Element& tag, const Pen& usual) {
  Script script{usual};
  // Applied after the usual pen, so what the type keeps wins.
  NoteStyle::keptBy(tag.document().find(tag.typeId), kTagSize).applyStyleTo(script);
  return script;
}
Pen penOfTag(const Notes& notes, const Element& tag) { return scriptOf(tag, notes.penOf(tag.getCategoryId())).pen; }

// The frame is a copy, so its origin can be moved to the place of the text. Only the letters of
// the script matter here, hence the empty pen. Sizes grow with the scale: 3/32 inch on paper is
// 4.5 inches in the model at 48.
Writing writeTag(const Element& tag, geo::Frame paper, const XYZ& at, const std::string& text) {
  paper.origin = geo::toVec(at);
  const Lettering letters = letteringOf(scriptOf(tag, {}).letters, scaleOfView(tag.document(), tag.ownerViewId));
  return write(paper, letters, text, 0, HorizontalAlign::Center, TextAlignFlags::TEF_ALIGN_MIDDLE);
}
Writing IndependentTag::getWriting() const {
  geo::Frame paper = getPaper();
  // A quarter turn: text along (1, 0, 0) now runs along (0, 1, 0), and its upper side faces (-1,
  // 0, 0).
  if (orientation == TagOrientation::Vertical) paper = {paper.origin, paper.y, -paper.x};
  const std::string text = compose([](const char*) { return std::string("?"); });
  const bool isEmpty = text.find_first_not_of(" \n") == std::string::npos;  // nobody would find it
  return writeTag(*this, paper, headPos, isEmpty ? "?" : text);
}

// The inexact path spares the shape of the element, so the end of the leader may differ a little
// from the one drawn.
geo::Extent IndependentTag::getExtent() const {
  geo::Extent around{getWriting().outline(), false};
  for (const geo::Vec p : findLeaderPath(false)) around.add(p);
  return around;
}

void IndependentTag::annotate(Notes& notes) const {
  const Pen pen = penOfTag(notes, *this);
  draw(notes, pen, getWriting());
  std::vector<geo::Vec2> path;
  for (const geo::Vec p : getLeaderPath()) path.push_back(notes.at(p));
  notes.leader(pen, path);
}

// --- its leader

static geo::Trf axesOf(const geo::Frame& paper) { return {paper.x, paper.y, paper.z(), {}}; }

// Where a leader that comes from there meets a box that lies along these axes; within, it leads to its middle.
static geo::Vec nearestOf(const geo::Extent& box, const geo::Trf& axes, geo::Vec from) {
  // In the axes of the box, x and y are clamped and the depth stays. For a box of 4 by 2 from the
  // origin, (6, 1) leads to (4, 1); (3, 1) lies within, is its own nearest point, and so leads to
  // the middle (2, 1).
  const geo::Vec begin = axes.inverse()->point(from), middle = box.middle();
  const geo::Vec nearest{std::clamp(begin.x, box.min.x, box.max.x), std::clamp(begin.y, box.min.y, box.max.y), begin.z};
  return axes.point(near(nearest, begin) ? geo::Vec{middle.x, middle.y, begin.z} : nearest);
}
geo::Vec IndependentTag::nearestOfTagged(geo::Vec from) const {
  const Target at = follow(document(), tagged);
  const geo::Extent own = at.element ? at.element->getExtent() : geo::Extent();
  // With no element or no extent, the stored end has to serve.
  if (own.isEmpty()) return geo::toVec(leader.end);
  const geo::Trf axes = axesOf(getPaper());
  return nearestOf({geo::BoundedSpace{*axes.inverse() * at.trf, own.min, own.max}.outline()}, axes, from);
}

// Along the paper, as that which is placed there is turned on it.
static geo::Trf axesOf(const geo::Frame& paper, const geo::Rep& shape, const geo::Trf& at) {
  const auto* placed = shape.nodes.empty() ? nullptr : std::get_if<geo::Instance>(&shape.nodes[0].shape);
  // Takes off what points out of the paper: with out (0, 0, 1), an own axis of (0.6, 0, 0.8)
  // becomes (0.6, 0, 0).
  const geo::Vec out = paper.z(), own = placed ? at.vector(placed->trf.x) : paper.x, flat = own - out * dot(own, out);
  // An axis straight out of the paper leaves no direction to turn to, and unit() would have
  // nothing to work with.
  if (length(flat) < geo::kNear) return axesOf(paper);
  return {unit(flat), cross(out, unit(flat)), out, {}};
}

// What follows a line does not fill its box: walls may be round or slanted. There it leads to the nearest face. The box
// of all else is turned with it.
geo::Vec IndependentTag::meetTagged(geo::Vec from) const {
  const Target at = follow(document(), tagged);
  if (!at.element || !at.element->getCurve()) {
    const geo::RepPtr shape = at.element ? at.element->getGeometry() : nullptr;
    const geo::Trf axes = shape ? axesOf(getPaper(), *shape, at.trf) : geo::Trf();
    geo::Extent seen;
    if (shape) seen.add(*shape, *axes.inverse() * at.trf);
    return seen.isEmpty() ? nearestOfTagged(from) : nearestOf(seen, axes, from);
  }
  // The head may lie far above or below the element. So the search runs at the depth of its
  // middle, and the result goes back to the depth of from.
  const geo::Vec out = getPaper().z(), middle = at.trf.point(at.element->getExtent().middle());
  const auto atDepthOf = [&](geo::Vec p, geo::Vec other) { return p + out * dot(other - p, out); };
  const geo::Vec begin = atDepthOf(from, middle);
  const geo::Vec aim = atDepthOf(at.element->getCurve()->transformed(at.trf).closest(begin).point, middle);
  const double far = distance(begin, aim);
  // A start on the curve gives no direction, and the next line divides by far.
  if (far < geo::kNear) return nearestOfTagged(from);
  const geo::Ray way{begin, (aim - begin) / far};
  const geo::Trf back = *at.trf.inverse();
  std::vector<geo::Pick> faces;
  if (const geo::RepPtr shape = seenOn(*at.element, {back.point(begin), unit(back.vector(way.way))}).getGeometry())
    addPicks(faces, {shape, {}}, way, at.trf);
  // The curve is the limit: with no face before it the leader ends there. With far 3 and a face at
  // 2.625 it stops 0.375 short of the curve.
  double first = far;
  for (const geo::Pick& face : faces) first = std::min(first, face.proximity);
  return atDepthOf(begin + (aim - begin) * (first / far), from);
}

// Exact: else to the box around the element, which takes no shape to know.
std::vector<geo::Vec> IndependentTag::findLeaderPath(bool exact) const {
  if (!hasLeader) return {};
  std::vector<geo::Vec> path;
  if (!leader.isStraight) path.push_back(geo::toVec(leader.elbow));
  // The last bend before the element: the elbow, or the head of a straight leader.
  const geo::Vec last = path.empty() ? geo::toVec(headPos) : path[0];
  path.push_back(hasFreeEnd() ? geo::toVec(leader.end) : exact ? meetTagged(last) : nearestOfTagged(last));
  const Writing text = getWriting();
  const geo::Vec2 middle = (text.min + text.max) * 0.5;
  const double gap = text.letters.size / 2;
  // The middles of the four sides, half a letter outside the text. For a text of 4 by 1 with
  // letters of 1, an elbow at (2, -6) picks the lower one at (2, -0.5).
  const geo::Vec2 sides[]{{text.min.u - gap, middle.v},
                          {text.max.u + gap, middle.v},
                          {middle.u, text.min.v - gap},
                          {middle.u, text.max.v + gap}};
  const auto away = [&](geo::Vec2 side) { return distance(text.place.at(side), path[0]); };
  const auto nearest = std::min_element(std::begin(sides), std::end(sides),
                                        [&](geo::Vec2 a, geo::Vec2 b) { return away(a) < away(b); });
  // Inserted only now, because away() measures to path[0], which until here is the elbow or the
  // end.
  path.insert(path.begin(), text.place.at(*nearest));
  return path;
}

// isMember() turns down numbers outside the enumeration. A material tag stays free, since
// getMaterial() looks at leader.end.
bool IndependentTag::canLeaderEndConditionBeAssigned(LeaderEndCondition condition) const {
  return hasLeader && isMember(condition) && (condition == LeaderEndCondition::Free || !isMaterialTag());
}
Err IndependentTag::setLeaderEndCondition(LeaderEndCondition condition) {
  if (!canLeaderEndConditionBeAssigned(condition)) return Err::Failed;
  // Keeps the end where it was drawn. This must come before the condition changes: after that the
  // path would give the old leader.end.
  if (!hasFreeEnd() && condition == LeaderEndCondition::Free) leader.end = geo::toXYZ(getLeaderPath().back());
  endCondition = condition;
  return Err::None;
}
void IndependentTag::setHeadPos(const XYZ& to) {
  // The step needs the old headPos, so the elbow goes first. A head moved from (0, 0, 0) to (2, 0,
  // 0) takes an elbow at (1, -1, 0) to (3, -1, 0).
  if (!hasFreeEnd()) leader.elbow = leader.elbow + (to - headPos);
  headPos = to;
}
Err IndependentTag::setLeaderElbow(const XYZ& to) {
  if (!hasLeader) return Err::Failed;
  leader.setElbow(to);
  return Err::None;
}

}  // namespace Vantrel::Engine
