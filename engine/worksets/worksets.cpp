/*
 * Keeps a document's worksets and says in which one an element is. OfKinds remembers the first
 * workset of each kind, and both addWorksets and getWorksetId ask it through firstOf. An element's
 * own number counts only if users can sort the element and somebody has; otherwise the first
 * workset of its kind holds it. Without any worksets, the answer is kOnlyWorkset.
 */
#include "engine/worksets/worksets.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

// The position is the kind's number: addWorksets casts one to the other, and OfKinds takes its
// size from here.
static constexpr const char* kNames[] = {"Others", "Families", "Views", "Project Standards", "Workset1"};  // by kinds

namespace {
class OfKinds : public Overview {  // the first of each kind
  const ADocument& document_;
  std::array<ElementId, std::size(kNames)> first_;
  bool isKnown_ = false;
public:
  explicit OfKinds(const ADocument& document) : Overview(classOf<PartitionInterface>()), document_(document) {}
  void changed(const Element& e) override {
    const auto& w = static_cast<const PartitionInterface&>(e);
    if (!isKnown_) return;
    const bool isFirst = std::find(first_.begin(), first_.end(), w.id()) != first_.end();
    // The table stays valid only if the changed workset is not a first one, which may have got
    // another kind, and comes after the first of its kind. With 9 as the first user workset, a new
    // one with id 40 changes nothing.
    isKnown_ = !isFirst && first_[std::size_t(w.kind)] < w.id();  // then nothing changes here
  }
  void gone(const Element&) override { isKnown_ = false; }
  ElementId operator[](WorksetKind kind) {
    if (!isKnown_) {
      first_ = {};
      for (const PartitionInterface* w : getWorksets(document_))
        if (ElementId& first = first_[std::size_t(w->kind)]; first == ElementId()) first = w->id();
      // A table with gaps is not kept, so addWorksets sees what it has just added when it asks for
      // the next kind.
      isKnown_ = std::find(first_.begin(), first_.end(), ElementId()) == first_.end();  // else they are being made
    }
    return first_[std::size_t(kind)];
  }
};
}  // namespace

static ElementId firstOf(ADocument& document, WorksetKind kind) { return document.overview<OfKinds>()[kind]; }

// If the first user workset is removed, gone drops the table and the next one becomes the default.
bool PartitionInterface::isDefault() const { return firstOf(document(), WorksetKind::UserWorkset) == id(); }

const PartitionInterface* PartitionInterface::find(const ADocument& document, WorksetId id) {
  return document.find<PartitionInterface>(ElementId(id.get_IntegerValue()));
}

static ElementId add(ADocument& document, const std::string& name, WorksetKind kind) {
  const auto made = document.add<PartitionInterface>();
  made->name = name;
  made->guid = Tarsil::Guid::NewGuid();
  made->kind = kind;
  return made->id();
}
void addWorksets(ADocument& document) {
  for (int kind = 0; kind < int(std::size(kNames)); ++kind)
    if (firstOf(document, WorksetKind(kind)) == ElementId()) add(document, kNames[kind], WorksetKind(kind));
}
ElementId addWorkset(ADocument& document, const std::string& name) {
  validateNameString(name, "name");
  if (findNamed(document, classOf<PartitionInterface>(), name))
    throw ArgumentException("There is a workset of this name already.", "name");
  return add(document, name, WorksetKind::UserWorkset);
}

std::vector<const PartitionInterface*> getWorksets(const ADocument& document) {
  std::vector<const PartitionInterface*> all;
  document.elements().each(classOf<PartitionInterface>(),
                           [&](const Element& e) { all.push_back(static_cast<const PartitionInterface*>(&e)); });
  return all;
}

WorksetId getWorksetId(const Element& e) {
  if (!e.document().only<PartitionInterface>()) return kOnlyWorkset;
  const WorksetKind kind = e.getWorksetKind();
  // Nobody sorts the insulation of a duct: it is where that is.
  if (const Element& whole = e.getWhole(); kind == WorksetKind::StandardWorkset && &whole != &e)
    return getWorksetId(whole);
  // A negative number means that nobody has sorted the element, so it falls to the default
  // workset. For other kinds the number is ignored.
  const bool isSorted = kind == WorksetKind::UserWorkset && e.workset >= 0;
  return WorksetId(isSorted ? e.workset : firstOf(e.document(), kind).get_IntegerValue());
}

void setWorksetId(Element& e, WorksetId id) {
  const PartitionInterface* workset = PartitionInterface::find(e.document(), id);
  // All is checked before the element is touched, so a refusal leaves it where it was.
  if (!workset || workset->kind != WorksetKind::UserWorkset || e.getWorksetKind() != WorksetKind::UserWorkset)
    throw ArgumentException("The element cannot be in this workset.", "value");
  e.workset = id.get_IntegerValue();
}

}  // namespace Vantrel::Engine
