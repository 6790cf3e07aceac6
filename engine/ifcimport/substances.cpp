/*
 * Works out which materials the pieces of an IFC product consist of, from its material and from
 * the looks of its pieces, and gives the forms of a family materials of those names. The
 * constructor settles the look of the whole and whether several looks show before it first calls
 * nameOf, which reads both. Later paint goes through the same lookOf and nameOf, so a piece that
 * the constructor was given gets a name that all() lists. substancesOf gathers the like set from
 * geometry, so that the two can be compared.
 */
#include "engine/ifcimport/substances.h"
#include <algorithm>
#include "engine/forms/GenSweep.h"
#include "engine/ifcexchange/shapes.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/materials/MaterialElem.h"

namespace Vantrel::Engine {

static std::vector<IFCAnyHandle> itemsOf(const IFCBody& body) {
  std::vector<IFCAnyHandle> items;
  for (const IFCSweep& sweep : body.sweeps) items.push_back(sweep.item);
  for (const IFCBody::Shell& shell : body.shells) items.push_back(shell.item);
  return items;
}

IFCSubstances::IFCSubstances(IFCSource& from, const IFCAnyHandle& product, const IFCBody& body)
    : IFCSubstances(from, product, itemsOf(body)) {}
IFCSubstances::IFCSubstances(IFCSource& from, const IFCAnyHandle& product, std::span<const IFCAnyHandle> items)
    : from_(from),
      whole_(usableName(from.getSubstance(product))),
      look_(from.getOwnLook(product)) {
  const auto isUnknown = [](const IFCAnyHandle& item) { return !item.hasValue(); };
  // No item has a handle to ask for a look, so that of the product stands for all of them.
  if (!items.empty() && std::ranges::all_of(items, isUnknown)) look_ = from.getLookOf(product);
  Substances looks;
  // A piece without a look counts as one more look: one "Oak" piece and one without any make two.
  for (const IFCAnyHandle& item : items)
    if (const auto look = lookOf(item)) looks.insert(usableName(look->name));
    else looks.insert("");
  showsSeveral_ = looks.size() > 1;
  for (const IFCAnyHandle& item : items)
    if (const std::string name = nameOf(lookOf(item)); !name.empty()) all_.insert(name);
  if (!showsSeveral_ && !items.empty())  // nobody knows which piece consists of what
    for (const std::string& name : from.substancesIn(from.getMaterial(product))) all_.insert(usableName(name));
}

std::optional<IFCLook> IFCSubstances::lookOf(const IFCAnyHandle& item) const {
  const auto own = item.hasValue() ? from_.getLook(item) : std::nullopt;
  return own ? own : look_;
}
std::string IFCSubstances::nameOf(const std::optional<IFCLook>& look) const {
  const std::string shown = look ? usableName(look->name) : "";
  // With the material "Wood" and pieces that look "Oak" and "Steel", each piece is named by its
  // look. If all look "Oak", the name is "Wood", or "Oak" where the product has no material.
  return shown.empty() || (!showsSeveral_ && !whole_.empty()) ? whole_ : shown;
}

void IFCSubstances::paint(const GenSweep& form, const IFCAnyHandle& item) const {
  ADocument& drawing = form.document();
  const auto look = lookOf(item);
  const std::string name = nameOf(look);
  if (name.empty()) return;
  const MaterialElem* known = MaterialElem::find(drawing, name);
  const ElementId id = known ? known->id() : MaterialElem::create(drawing, name);
  drawing.edit(form)->materialId = id;
  // Pieces of one name share one material, so the look painted last gives its color.
  if (look) drawing.edit(drawing.at<MaterialElem>(id))->color = look->color;
}

Substances substancesOf(const ADocument& document, const geo::Rep& rep) {
  Substances all;
  eachPiece(rep, kWritten, [&](const geo::Node& piece, const geo::Trf&) {
    const auto* material = document.find<MaterialElem>(piece.material);
    if (material && piece.sides & geo::kInSpace && std::get_if<geo::SolidPtr>(&piece.shape)) all.insert(material->name);
  });
  return all;
}

}  // namespace Vantrel::Engine
