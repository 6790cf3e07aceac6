/*
 * Follows links to list each model that a document shows, with the transform and the path of links
 * that lead to it. LinkWalk goes depth first from one link, and behind and in start it.
 * Bounding::find goes the other way: from the origin stored with a room's side, it walks the link
 * again to find the model and the element.
 */
#include "engine/rooms/ModelPlace.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/options/DesignOption.h"
#include "engine/rooms/circuits.h"

namespace Vantrel::Engine {

namespace {
struct LinkWalk {
  Links& links;
  const TxlLinkInstance& root;
  std::vector<ModelPlace> all{};
  std::vector<const ADocument*> open{};

  void add(const TxlLinkInstance& link, const ModelPlace& from) {
    constexpr std::size_t kMost = 1000;  // links that show others several times each multiply
    const TxlLinkSymbol* symbol = link.getSymbol();
    ADocument* model = symbol ? links.modelOf(*symbol) : nullptr;
    // Only models on the way to this one are open, so a ring of links ends while a model linked
    // from two branches is listed twice.
    if (!model || all.size() >= kMost || std::ranges::find(open, model) != open.end()) return;
    // The link's own model gets -1, and those behind it 0, 1 and so on in the order of the walk.
    // The link of the document stays the same for all, however deep they are.
    ModelPlace place{model, &root, int(all.size()) - 1, from.trf * link.getTrf(), from.path};
    place.path.push_back(link.id());
    all.push_back(place);
    open.push_back(model);
    model->elements().each(classOf<TxlLinkInstance>(), [&](const Element& e) {
      const auto& inner = static_cast<const TxlLinkInstance&>(e);
      // Overlays are left out here, but not for the first link, which add takes whatever its type.
      const TxlLinkSymbol* type = inner.getSymbol();
      if (type && type->attachmentType != AttachmentType::Overlay && ModelPlace::stands(inner)) add(inner, place);
    });
    open.pop_back();
  }
};
}  // namespace

std::vector<ModelPlace> ModelPlace::behind(const TxlLinkInstance& link) {
  LinkWalk walk{link.document().overview<Links>(), link};
  // Opened first, so that a link back to the document itself ends there.
  walk.open.push_back(&link.document());
  walk.add(link, {&link.document()});
  return std::move(walk.all);
}

std::vector<ModelPlace> ModelPlace::in(ADocument& document, bool onlyBounding) {
  std::vector<ModelPlace> all{{&document}};
  document.elements().each(classOf<TxlLinkInstance>(), [&](const Element& e) {
    const auto& link = static_cast<const TxlLinkInstance&>(e);
    const TxlLinkSymbol* symbol = link.getSymbol();
    // Asks only the document's own link; the models behind it come along whatever their links say.
    if (!symbol || (onlyBounding && !symbol->boundsRooms)) return;
    for (ModelPlace& place : behind(link)) all.push_back(std::move(place));
  });
  return all;
}

geo::Outline ModelPlace::into(const geo::Outline& box) const {
  // The result is the box around a box that may be turned, so it can be larger than the one given.
  return link && !box.isEmpty() ? geo::BoundedSpace{*trf.inverse(), box.min, box.max}.outline() : box;
}

bool ModelPlace::stands(const Element& linked) {
  const ADocument& model = linked.document();
  const auto* option = model.find<DesignOption>(linked.designOptionId);
  return !model.find(linked.phaseDemolished) && (!option || option->getIsPrimary());
}

ElementId ModelPlace::idOf(const Element& e) const { return link ? link->id() : e.id(); }

Bounding Bounding::find(const ADocument& document, const geo::Origin& side) {
  const Element* e = document.find(side.source);
  const auto* link = cast<TxlLinkInstance>(e);
  if (!link) return {e, {const_cast<ADocument*>(&document)}};
  // The stored number must match the walk's, so it holds only while the walk meets the same links
  // in the same order.
  for (ModelPlace& place : ModelPlace::behind(*link))
    if (place.number == side.form) {
      // The quotient is the element's id in the linked model. It may find nothing, while the place
      // is still known.
      e = place.model->find(ElementId(side.curve / kLinkedFaces));
      return {e, std::move(place)};
    }
  return {};
}

}  // namespace Vantrel::Engine
