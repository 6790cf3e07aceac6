#include "engine/tags/IndependentTag.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/solids/extent.h"
#include "engine/solids/ray.h"
#include "engine/views/scale.h"

namespace Vantrel::Engine {

static constexpr double kTagSize = 3.0 / 32 / 12;    // of its capitals, on paper
static constexpr double kLeaderRise = 1.0 / 2 / 12;  // from what a new leader points at up to the head

// --- which tags elements have

static constexpr struct {
  BuiltInCategory elements, tags;
} tagCategories[] = {
#define TAG(elements, tags) {BuiltInCategory::elements, BuiltInCategory::tags},
#include "engine/tags/tagCategories.inc"
#undef TAG
};
BuiltInCategory tagCategoryOf(ElementId category) {
  for (const auto& row : tagCategories)
    if (category == row.elements) return row.tags;
  return BuiltInCategory::INVALID;
}

const FamilySymbol* findTagType(const ADocument& document, BuiltInCategory tags) {
  if (tags == BuiltInCategory::INVALID) return nullptr;
  for (ElementId id : ElementTable::merge(document.elements().listsOf(tags)))
    if (const auto* symbol = document.find<FamilySymbol>(id); symbol && symbol->getCategoryId() == tags) return symbol;
  return nullptr;
}

// Many parameters are those of the element's type.
static const Element* holderOf(const Element* e, ElementId parameter) {
  if (!e || hasParameter(*e, parameter)) return e;
  const Element* type = e->document().find(e->typeId);
  return type && hasParameter(*type, parameter) ? type : nullptr;
}

bool canBeTaggedBy(const Element& e, const FamilySymbol& type) {
  return !cast<IndependentTag>(&e) && std::all_of(type.tagNotes.begin(), type.tagNotes.end(),
                                                  [&](const TagNote& row) { return holderOf(&e, row.parameterId); });
}

// --- making one

// Of the face that is seen at the point from above; else what most of the element consists of.
static ElementId materialAt(const Element& e, const geo::Vec& point) {
  std::vector<geo::Pick> picks;
  const geo::Extent around = e.getExtent();
  geo::Extract shape{e.getGeometry(), {e.id()}};
  shape.wanted.references = true;
  shape.document = WeakPointer(&e.document());
  if (shape.rep && !around.isEmpty()) addPicks(picks, shape, {{point.x, point.y, around.max.z + 1}, {0, 0, -1}});
  const auto first = std::min_element(picks.begin(), picks.end(),
                                      [](const auto& a, const auto& b) { return a.proximity < b.proximity; });
  if (first != picks.end() && first->shape && first->shape->face >= 0) {
    const geo::Extract& face = *first->shape;
    const ElementId seen = face.node->materialOf(face.solid().origin(face.face));
    if (e.document().find(seen)) return seen;
  }
  MaterialQuantity most;
  for (const MaterialQuantity& part : e.getMaterialQuantities())
    if (e.document().find(part.materialId) && part.volume > most.volume) most = part;
  return most.materialId;
}

ElementId IndependentTag::create(ADocument& document, ElementId viewId, const Element& tagged, const FamilySymbol& type,
                                 const XYZ& point, bool hasLeader, TagOrientation orientation) {
  const Edit<IndependentTag> made = document.add<IndependentTag>();
  made->typeId = type.id();
  made->ownerViewId = viewId;
  made->taggedId = tagged.id();
  made->orientation = orientation;
  made->hasLeader = hasLeader;
  made->leader.end = point;
  made->headPos = hasLeader ? point + XYZ(0, kLeaderRise * scaleOfView(document, viewId), 0) : point;
  if (!made->isMaterialTag()) return made->id();
  made->endCondition = LeaderEndCondition::Free;
  made->materialId = materialAt(tagged, geo::toVec(point));
  return document.find(made->materialId) ? made->id() : ElementId();
}

ElementId IndependentTag::getCategoryId() const {
  const auto* type = document().find<FamilySymbol>(typeId);
  return type ? type->getCategoryId() : BuiltInCategory::OST_Tags;
}

// --- what it says

std::string IndependentTag::compose(FunctionRef<std::string(const char* why)> missing) const {
  const Element* source = isMaterialTag() ? document().find(materialId) : getTagged();
  std::string text;
  for (const TagNote& row : document().at<FamilySymbol>(typeId).tagNotes) {
    const Element* holder = holderOf(source, row.parameterId);
    const bool isKnown = getParamDef(document(), row.parameterId).has_value();
    text += row.prefix;
    text += !isKnown  ? missing("")
            : !holder ? missing("fail to get the tagged parameter.")
                      : getValueText(*holder, row.parameterId, &row.format);
    text += row.suffix;
    if (row.endsLine) text += '\n';
  }
  return text;
}
std::string IndependentTag::getText() const {
  return compose([](const char* why) -> std::string { throw InvalidOperationException(why); });
}

Writing IndependentTag::getWriting() const {
  geo::Frame place{geo::toVec(headPos)};
  if (orientation == TagOrientation::Vertical) place = {place.origin, place.y, -place.x};
  const Lettering letters{.size = kTagSize * scaleOfView(document(), ownerViewId)};
  return write(place, letters, compose([](const char*) { return std::string("?"); }), 0, HorizontalAlign::Center,
               TextAlignFlags::TEF_ALIGN_MIDDLE);
}

geo::Extent IndependentTag::getExtent() const {
  geo::Extent around{getWriting().outline()};
  for (const geo::Vec p : getLeaderPath()) around.add(p);
  return around;
}

// --- its leader

// Where a leader that comes from there meets the element; within, it leads to its middle.
geo::Vec IndependentTag::nearestOfTagged(geo::Vec from) const {
  const Element* e = getTagged();
  const geo::Extent around = e ? e->getExtent() : geo::Extent();
  if (around.isEmpty()) return geo::toVec(leader.end);
  const geo::Vec near{std::clamp(from.x, around.min.x, around.max.x), std::clamp(from.y, around.min.y, around.max.y),
                      from.z};
  return near == from ? geo::Vec{around.middle().x, around.middle().y, from.z} : near;
}

std::vector<geo::Vec> IndependentTag::getLeaderPath() const {
  if (!hasLeader) return {};
  std::vector<geo::Vec> path;
  if (!leader.isStraight) path.push_back(geo::toVec(leader.elbow));
  const geo::Vec last = path.empty() ? geo::toVec(headPos) : path[0];
  path.push_back(hasFreeEnd() ? geo::toVec(leader.end) : nearestOfTagged(last));
  const Writing text = getWriting();
  const geo::Vec2 middle = (text.min + text.max) * 0.5;
  const geo::Vec2 sides[]{
      {text.min.u, middle.v}, {text.max.u, middle.v}, {middle.u, text.min.v}, {middle.u, text.max.v}};
  const auto away = [&](geo::Vec2 side) { return distance(text.place.at(side), path[0]); };
  const auto nearest = std::min_element(std::begin(sides), std::end(sides),
                                        [&](geo::Vec2 a, geo::Vec2 b) { return away(a) < away(b); });
  path.insert(path.begin(), text.place.at(*nearest));
  return path;
}

bool IndependentTag::canLeaderEndConditionBeAssigned(LeaderEndCondition condition) const {
  return hasLeader && isMember(condition) && (condition == LeaderEndCondition::Free || !isMaterialTag());
}
Err IndependentTag::setLeaderEndCondition(LeaderEndCondition condition) {
  if (!canLeaderEndConditionBeAssigned(condition)) return Err::Failed;
  if (!hasFreeEnd() && condition == LeaderEndCondition::Free) leader.end = geo::toXYZ(getLeaderPath().back());
  endCondition = condition;
  return Err::None;
}
void IndependentTag::setHeadPos(const XYZ& to) {
  if (!hasFreeEnd()) leader.elbow = leader.elbow + (to - headPos);
  headPos = to;
}
Err IndependentTag::setLeaderElbow(const XYZ& to) {
  if (!hasLeader) return Err::Failed;
  leader.setElbow(to);
  return Err::None;
}

}  // namespace Vantrel::Engine
