// Copies within a document, and from another one.
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

// A dimension that is copied alone. With some of what it measures, only that counts.
static bool measuresOthers(const Element& e, FunctionRef<bool(ElementId)> isCopied) {
  bool any = false, none = true;
  for (const Field& f : e.getRuntimeClass().links)
    if (f.traits.link == Link::Measures) f.eachId(e, [&](ElementId id) { any = true, none = none && !isCopied(id); });
  return any && none;
}

// All clones are inserted before a link is touched, so copies can name each other whatever the
// order of the ids. An id without an element is skipped, and the result is then shorter than the
// list.
std::vector<ElementId> ADocument::copy(const std::vector<ElementId>& ids) {
  kvx::map<ElementId, ElementId> copies;
  std::vector<ElementId> result;
  for (ElementId id : ids)
    if (const Element* e = table_.find(id)) result.push_back(copies[id] = insert(e->clone()).id());
  const auto isCopied = [&](ElementId id) { return copies.find(id) != copies.end(); };
  for (ElementId id : result) {
    Element& e = *table_.find(id);
    // Asked before mapIds rewrites the links below: it looks for the ids of the originals, which
    // are the keys of copies.
    const bool measuresTheSame = measuresOthers(e, isCopied);
    if (measuresTheSame) e.letGo();
    for (const Field& f : e.getRuntimeClass().links) {
      const bool stays = !f.role().lostInCopies || (measuresTheSame && f.traits.link == Link::Measures);
      // With 5 copied as 12, a link to 5 becomes 12. A link to 7, which was not copied, keeps 7 if
      // it stays and is emptied otherwise.
      f.type->mapIds(f.of(e), [&](ElementId id) { return isCopied(id) ? copies[id] : stays ? id : ElementId(); });
    }
  }
  return result;
}

// What counterparts holds already is not copied again; what is copied here is added to it.
void ADocument::copyFrom(const ADocument& source, const std::vector<ElementId>& ids, IdMap& counterparts) {
  std::vector<const Element*> originals;
  const auto take = [&](ElementId id) {
    if (const Element* e = source.find(id); e && counterparts.find(id) == counterparts.end()) {
      counterparts[id] = insert(e->clone()).id();
      originals.push_back(e);
    }
  };
  for (ElementId id : ids) take(id);
  // The list grows while this runs, hence the index: what a copied element uses comes along, and
  // what that uses in turn. Cycles end because take passes over ids that have a counterpart.
  for (std::size_t i = 0; i < originals.size(); ++i)
    for (const Field& f : originals[i]->getRuntimeClass().uses)
      if (!f.role().lostInCopies) f.eachId(*originals[i], take);
  const auto follow = [&](ElementId id) {  // an id that is merely named and did not come along means nothing here
    const auto here = counterparts.find(id);
    return here == counterparts.end() ? ElementId() : here->second;
  };
  for (const Element* original : originals) {
    Element& e = *table_.find(counterparts[original->id()]);
    for (const Field& f : e.getRuntimeClass().links) f.type->mapIds(f.of(e), follow);
    application_.welcome(*this, e);
  }
  application_.eachService([&](Service& s) { s.copied(originals, *this); });
}

}  // namespace Vantrel::Engine
