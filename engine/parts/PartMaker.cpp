/*
 * Keeps the parts of a division in step with what it divides and with its dividers. Regenerating a
 * division drops its caches and reports it to Divisions, which calls placeParts() in its own turn.
 * findPieces() then splits the solids and names the pieces by source, layer and the dividers they
 * lie in front of; placeParts() matches these names with the existing parts, adds new ones and
 * removes those no longer wanted. cutOut() gives the solid of a piece, from the same cache where
 * it can. PartUtils checks requests and creates divisions, whose parts thus appear later.
 */
#include "engine/parts/PartMaker.h"
#include "engine/categories/Category.h"
#include "engine/datums/DatumPlane.h"
#include "engine/document/Holder.h"
#include "engine/document/IApplication.h"
#include "engine/document/occupy.h"
#include "engine/elements/shapes.h"
#include "engine/geometry/planes.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using Ids = PartUtils::Ids;

// Divisions whose pieces may have changed. They are looked at when all else is up to date: a piece may come or go with
// a neighbour of what is divided.
class Divisions final : public Holder {
  ADocument& document_;
  Ids open_;
public:
  explicit Divisions(ADocument& document) : Holder(Turn::Divisions), document_(document) {}
  void check(ElementId division) { open_.insert(division); }
  void changed(const Element&) override {}
  void gone(const Element& e) override { open_.erase(e.id()); }
  void reshaped(ElementId id) override {  // a wall got its neighbours after its parts had been looked for
    std::vector<ElementId> all{id};       // with the parts of these
    Ids met;
    // The list grows while it is walked, hence the index. If division 8 cuts wall 5 into parts 9
    // and 10, and division 11 cuts part 9, a reshaped wall 5 opens both 8 and 11. met keeps a
    // division reached twice from adding its parts twice.
    for (std::size_t i = 0; i < all.size(); ++i)
      for (const PartMaker* division : document_.users<&PartMaker::dividedIds>(all[i])) {
        open_.insert(division->id());
        if (met.insert(division->id()).second)
          all.insert(all.end(), division->partIds.begin(), division->partIds.end());
      }
  }
  std::vector<ElementId> hold(bool) override {
    std::vector<ElementId> failed;
    // Comes before the set is taken over, so that divisions which reshaped() adds by then are
    // placed in this round.
    if (document_.elements().first(classOf<PartMaker>())) document_.tellReshaped();
    // The loop below walks a set of its own: what is opened while parts are placed lands in open_
    // and waits for the next call.
    const Ids open = std::exchange(open_, {});
    if (!document_.isModifiable()) return failed;  // after an undo, say: the parts are there already
    for (ElementId id : open) try {                // what is divided further comes after the division that made it
        if (const auto* division = document_.find<PartMaker>(id)) division->placeParts(document_);
      } catch (const InvalidOperationException& x) {
        // A division that fails this way is noted and handed back, and the others are still
        // placed.
        document_.application().writeJournal("Division " + id.ToString() + ": " + x.what());
        failed.push_back(id);
      }
    return failed;
  }
};

void PartMaker::review(ADocument& document) const { document.overview<Divisions>().check(id()); }

void PartMaker::regenerate(ADocument& document) const {
  dividers_.reset();
  cuts_.clear();
  review(document);
}

// --- what it divides, and by what

const std::vector<Divider>& PartMaker::getDividers() const {
  // Built when first asked for after a regeneration; the reference handed out holds until the next
  // one resets it.
  if (!dividers_) dividers_ = findDividers();
  return *dividers_;
}

std::vector<Divider> PartMaker::findDividers() const {
  std::vector<Divider> all;
  for (const auto& [reference, offset] : references)
    if (const auto* datum = document().find<DatumPlane>(reference))
      if (const auto divider = Divider::of(*datum, offset)) all.push_back(*divider);
  if (const auto* sketch = Sketch::findOf<Sketch>(*this, 0))
    for (Divider& row : Divider::of(*sketch)) all.push_back(std::move(row));
  return all;
}

std::vector<Piece> PartMaker::findPieces() const {
  struct Found {
    Piece piece;
    geo::SolidPtr solid;
  };
  std::vector<Piece> pieces;
  const std::vector<Divider>& dividers = getDividers();
  for (ElementId divided : dividedIds) {
    const Element* source = document().find(divided);
    if (!source) continue;  // a damaged file
    const auto* host = cast<HostObj>(source);
    std::vector<int> layers = host ? host->getLayerIds() : std::vector<int>();
    if (layers.empty()) layers = {0};
    for (const int layer : layers) {
      // Without dividers no solid is needed: the layer gives one piece with an empty front. So
      // does a layer without a solid, as the loop below stops at null.
      const geo::SolidPtr whole = dividers.empty() ? nullptr : wholeOf(*source, layer);
      std::vector<Found> found{{{divided, layer, {}}, whole}};
      // count is fixed before a divider starts, so the pieces it adds are not split by it again.
      // With A and B crossing in one solid, A leaves {} and {A}, then B leaves {}, {A}, {B} and
      // {A, B}.
      for (const Divider& d : dividers)
        for (std::size_t i = 0, count = found.size(); i < count && found[i].solid; ++i) {
          auto [front, back] = d.halve(found[i].solid);
          if (!front) continue;
          // A piece wholly in front takes the divider into its name where it stands. One that is
          // split leaves its back in place under the old name, and the copy becomes the front.
          Found& there = back ? found.emplace_back(found[i]) : found[i];
          there.piece.front.insert(d.id());
          there.solid = std::move(front);
          if (back) found[i].solid = std::move(back);
        }
      for (Found& f : found) {
        if (whole) cuts_[f.piece] = {whole, f.solid};
        pieces.push_back(std::move(f.piece));
      }
    }
  }
  return pieces;
}

geo::SolidPtr PartMaker::cutOut(const Piece& piece, const geo::SolidPtr& whole) const {
  Cut& known = cuts_[piece];
  // Compared by pointer: another whole means cutting anew. A fresh entry holds two nulls, so a
  // null whole returns null at once.
  if (known.whole == whole) return known.piece;
  geo::SolidPtr solid = whole;
  // The front set picks the side of each divider, as findPieces() did. Once nothing is left, solid
  // stays null and the remaining dividers are passed over.
  for (const Divider& d : getDividers())
    if (solid) solid = d.cut(solid, piece.front.find(d.id()) != piece.front.end());
  known = {whole, solid};
  return solid;
}

// Parts, or a division with its own: with all that these are divided into. In another place of the same group, a level
// may still cut them.
static void removeDivided(ADocument& document, const std::vector<ElementId>& ids) {
  kvx::set<ElementId> all;
  const auto add = [&](ElementId part) {
    all.insert(part);
    for (const ElementId inner : PartUtils::getAssociatedParts(document, part, true, true)) all.insert(inner);
  };
  for (const ElementId id : ids) {
    add(id);
    for (const DPart* part : document.users<&DPart::makerId>(id)) add(part->id());
  }
  // A copy is walked because makers join the set meanwhile. A division goes when all that it
  // divides goes: one of parts 9 and 10 stays if 9 alone is removed.
  for (const ElementId part : std::vector(all.begin(), all.end()))
    if (const PartMaker* maker = PartUtils::getAssociatedPartMaker(document, part))
      if (std::ranges::all_of(maker->dividedIds, [&](ElementId id) { return all.find(id) != all.end(); }))
        all.insert(maker->id());
  removeHere(document, {all.begin(), all.end()});
}

// Parts are not told which of their dividers have gone. So one that names such is none of those that are wanted.
static bool forgetGoneDividers(ADocument& document, const DPart& part) {
  std::vector<ElementId> gone;
  // Collected first, since erasing during the walk would spoil the iteration. If divider 7 has
  // gone, a part named {7, 8} becomes {8}.
  for (const ElementId id : part.piece.front)
    if (!document.find(id)) gone.push_back(id);
  if (gone.empty()) return false;
  const Edit<DPart> self = document.edit(part);
  for (const ElementId id : gone) self->piece.front.erase(id);
  return true;
}

// Whatever piece is still wanted stays the part that it is, with all that was done to it.
void PartMaker::placeParts(ADocument& document) const {
  // A division of parts is pointless without dividers and is removed. One of whole elements stays,
  // with one part for each layer.
  const bool dividesParts = std::any_of(dividedIds.begin(), dividedIds.end(),
                                        [&](ElementId id) { return document.find<DPart>(id); });
  if (dividedIds.empty() || (dividesParts && getDividers().empty())) {
    removeDivided(document, {id()});
    return;
  }
  std::map<Piece, ElementId> there;
  Ids now;
  const std::vector<const DPart*> own = document.users<&DPart::makerId>(id());  // one that is repeated may name others
  for (const DPart* part : own) there.insert({part->piece, part->id()});
  bool areNamesRight = false;
  for (const Piece& piece : findPieces()) {
    auto part = there.find(piece);
    if (part == there.end() && !std::exchange(areNamesRight, true)) {
      // Names are mended at the first piece that finds no part, and once at most, as this edits
      // parts. insert() keeps an entry that is there: if two parts now share a name, the later one
      // is left over and removed below.
      for (const DPart* p : own)
        if (forgetGoneDividers(document, *p)) there.insert({p->piece, p->id()});
      part = there.find(piece);
    }
    if (part == there.end()) {
      const auto made = document.add<DPart>();
      made->makerId = id();
      made->piece = piece;
      now.insert(made->id());
    } else now.insert(part->second);
  }
  std::vector<ElementId> left;
  for (const DPart* part : own)
    if (now.find(part->id()) == now.end()) left.push_back(part->id());
  // With the same parts as before there is no edit, so looking again at an unchanged division
  // leaves it alone.
  if (left.empty() && now == partIds) return;
  document.edit(*this)->partIds = std::move(now);  // before they go, or it would go with them
  removeDivided(document, left);
}

// Until placeParts() has filled partIds, the originals are not replaced.
bool PartMaker::replaces(ElementId id) const { return !partIds.empty() && dividedIds.find(id) != dividedIds.end(); }

bool PartMaker::outlives(FunctionRef<bool(ElementId)> goes) const {
  if (std::all_of(dividedIds.begin(), dividedIds.end(), goes)) return false;
  // A part may go along with its source, but one that goes while its source stays takes the
  // division with it. With part 9 of wall 5 and part 10 of wall 6, losing 5 and 9 is survived,
  // losing 10 alone is not.
  return std::none_of(partIds.begin(), partIds.end(), [&](ElementId id) {
    const auto* part = document().find<DPart>(id);
    return goes(id) && part && !goes(part->piece.source);
  });
}

void PartMaker::setDividedElementIds(const Ids& ids) {
  Ids added;
  for (ElementId id : ids)
    if (dividedIds.find(id) == dividedIds.end()) added.insert(id);
  // Those already divided have this division as their maker and would fail the check, so it sees
  // the added ones alone. It also refuses an empty set, hence the test for one when elements are
  // merely taken away.
  if (ids.empty() || (!added.empty() && !PartUtils::areElementsValidForDivide(document(), added)))
    throw ArgumentException("Some of these elements cannot be divided.", "dividedElementIds");
  for (ElementId id : added)
    if (partIds.find(id) != partIds.end())
      throw ArgumentException("It cannot divide its own parts.", "dividedElementIds");
  // Assigned last, so that a refused call leaves the division as it was.
  dividedIds = ids;
}

double PartMaker::getOffset(ElementId reference) const {
  const auto found = references.find(reference);
  if (found == references.end()) throw ArgumentException("The division does not use it.", "intersectingReference");
  return found->second;
}
void PartMaker::setOffset(ElementId reference, double offset) {
  // Called for its exception: the assignment below would otherwise add a reference that is not in
  // use.
  getOffset(reference);
  // Negated because comparisons with NaN are false: this way NaN is refused too.
  if (!(std::abs(offset) <= geo::kLongest)) throw ArgumentException("The offset must be a number.", "offset");
  references[reference] = offset;
}

// --- before there is a division

template<class F> static bool eachIs(const Ids& ids, F f) {
  // all_of() alone would accept an empty set.
  return !ids.empty() && std::all_of(ids.begin(), ids.end(), f);
}

static int depthOf(const ADocument& document, ElementId id) {
  const auto* part = document.find<DPart>(id);
  return part ? int(part->getDividedParents().size()) : 0;
}
bool PartUtils::isMaxDivisionDepthReached(const ADocument& document, ElementId id) {
  return depthOf(document, id) >= PartMaker::kMaxDepth;
}

// A part is of one material: a window would lose its glass.
static bool mixesMaterials(const Element& e) {
  const auto* type = e.document().find<HostObjAttr>(e.typeId);
  // Layers become pieces of their own, so a type with layers may hold several materials.
  return (!type || type->layers.empty()) && e.getMaterialQuantities().size() > 1;
}
static bool isWhole(const ADocument& document, ElementId id) {
  const Element* e = document.find(id);
  return e && e->canBeCut() && !PartUtils::getAssociatedPartMaker(document, id) && !solidsOf(*e).empty() &&
         !mixesMaterials(*e);
}
bool PartUtils::areElementsValidForCreateParts(const ADocument& document, const Ids& ids) {
  return eachIs(ids, [&](ElementId id) { return isWhole(document, id); });
}
bool PartUtils::areElementsValidForDivide(const ADocument& document, const Ids& ids) {
  return eachIs(ids, [&](ElementId id) {
    if (!document.find<DPart>(id)) return isWhole(document, id);
    // A part need not pass isWhole(), but it must be undivided and lie less than kMaxDepth deep.
    return !getAssociatedPartMaker(document, id) && !isMaxDivisionDepthReached(document, id);
  });
}
bool PartUtils::areElementsValidIntersectingReferences(const ADocument& document, const Ids& ids) {
  // Unlike the checks above, this accepts an empty set, as curves alone may divide.
  return std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return document.find<DatumPlane>(id); });
}
bool PartUtils::isValidSketchPlane(const ADocument& document, ElementId id) { return document.find<SketchPlane>(id); }

void PartUtils::createParts(ADocument& document, const Ids& ids) {
  if (!areElementsValidForCreateParts(document, ids))
    throw ArgumentException("Some of these elements cannot be divided into parts.", "elementIds");
  for (ElementId id : ids) document.add<PartMaker>()->dividedIds.insert(id);
}

// Who draws a line twice, or another one on it, divides once.
static std::vector<geo::Curve> withoutRepeats(const std::vector<geo::Curve>& curves) {
  const auto liesOn = [](const geo::Curve& c, const geo::Curve& other) {
    // The point at 0.3 is off the centre, so that a curve which merely meets the other at its ends
    // and middle does not pass as lying on it.
    for (const double share : {0.0, 0.3, 0.5, 1.0})
      if (other.closest(c.at(c.start() + (c.end() - c.start()) * share).point).distance > geo::kNear) return false;
    return true;
  };
  std::vector<geo::Curve> rest;
  for (std::size_t i = 0; i < curves.size(); ++i) {
    bool isNew = true;
    for (std::size_t j = 0; j < curves.size() && isNew; ++j)
      isNew = i == j || !liesOn(curves[i], curves[j]) || (i < j && liesOn(curves[j], curves[i]));
    if (isNew) rest.push_back(curves[i]);
  }
  return rest;
}

ElementId PartUtils::divideParts(ADocument& document, const Ids& ids, const Ids& references,
                                 const std::vector<geo::Curve>& curves, ElementId sketchPlaneId) {
  if (!areElementsValidForDivide(document, ids))
    throw ArgumentException("Some of these elements cannot be divided.", "elementIdsToDivide");
  if (!areElementsValidIntersectingReferences(document, references))
    throw ArgumentException("Only levels, grids and reference planes divide others.", "intersectingReferenceIds");
  if (references.empty() && curves.empty())
    throw ArgumentException("There is nothing to divide them by.", "intersectingReferenceIds");
  const auto* plane = document.find<SketchPlane>(sketchPlaneId);
  if (!curves.empty() && !plane) throw ArgumentException("It is no sketch plane.", "sketchPlaneId");
  // plane is not null inside this loop: with curves, the check above would have thrown.
  for (const geo::Curve& c : curves)
    if (!liesIn(c, *plane->getPlane()))
      throw ArgumentException("The curves do not lie in the sketch plane.", "curveArray");
  const auto maker = document.add<PartMaker>();
  maker->dividedIds = ids;
  for (ElementId id : references) maker->references[id] = 0;
  if (!curves.empty()) {
    const Sketch& sketch = document.at<Sketch>(Sketch::create(*maker, *plane));
    for (const geo::Curve& c : withoutRepeats(curves)) sketch.draw(c);
  }
  return maker->id();
}

const PartMaker* PartUtils::getAssociatedPartMaker(const ADocument& document, ElementId id) {
  const std::vector<const PartMaker*> makers = document.users<&PartMaker::dividedIds>(id);
  // The checks for new divisions refuse an element that is divided already, so the first maker is
  // taken as the one.
  return makers.empty() ? nullptr : makers[0];
}

std::vector<ElementId> PartUtils::getAssociatedParts(const ADocument& document, ElementId id, bool withDivided,
                                                     bool withParts) {
  // For wall 5 with parts 9 and 10, where 9 is divided into 12 and 13, withParts alone gives 10,
  // 12 and 13, and withDivided alone gives 9 and 10.
  std::vector<ElementId> all, open{id};
  while (!open.empty()) {
    const ElementId source = open.back();
    open.pop_back();
    for (const DPart* part : document.users<&DPart::piece>(source)) {
      if (part->piece.source != source) continue;  // it only divides
      const bool isDivided = getAssociatedPartMaker(document, part->id());
      if (withDivided || !isDivided) all.push_back(part->id());
      if (withParts && isDivided) open.push_back(part->id());
    }
  }
  std::sort(all.begin(), all.end());
  return all;
}

}  // namespace Vantrel::Engine
