/*
 * Joins forms into one body and takes the voids among them away. Membership is stored in the
 * forms, in their combinationId, and the combination looks its members up whenever it needs them.
 * The solid is made on the first request and kept until regenerate drops it; getGeometry then
 * gives its faces the materials of the forms they came from.
 */
#include "engine/forms/FamilyGeomCombination.h"
#include "engine/document/ADocument.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using Members = std::vector<const GenSweep*>;
static Members membersOf(const FamilyGeomCombination& c) {
  return c.document().users<&GenSweep::combinationId>(c.id());
}

ElementId FamilyGeomCombination::create(ADocument& document, const std::vector<ElementId>& forms) {
  const ElementId made = document.add<FamilyGeomCombination>()->id();
  // A form that belonged to another combination leaves it by this, since it holds one id only.
  for (const ElementId id : forms) document.edit(document.at<GenSweep>(id))->combinationId = made;
  return made;
}
void FamilyGeomCombination::separate(ADocument& document, const std::vector<ElementId>& forms) {
  kvx::set<ElementId> left;
  for (const ElementId id : forms) {
    const GenSweep& form = document.at<GenSweep>(id);
    if (document.find(form.combinationId)) left.insert(form.combinationId);
    document.edit(form)->combinationId = {};
  }
  // Looked at only after all the forms are released: of three members, releasing two leaves one,
  // which is then released as well. The set makes each combination come up once.
  for (const ElementId id : left)
    if (const Members members = membersOf(document.at<FamilyGeomCombination>(id)); members.size() == 1)
      document.edit(*members[0])->combinationId = {};  // the combination goes when it is renewed
}

std::vector<ElementId> FamilyGeomCombination::getMemberIds() const {
  std::vector<ElementId> ids;
  for (const GenSweep* form : membersOf(*this)) ids.push_back(form->id());
  return ids;
}
ElementId FamilyGeomCombination::getCategoryId() const {
  const Members members = membersOf(*this);
  return members.empty() ? ElementId() : members[0]->getCategoryId();
}

// It is nothing but its members.
void FamilyGeomCombination::regenerate(ADocument& document) const {
  solid_ = {};
  // With no members left it removes itself, but only while the document may be changed.
  if (document.isModifiable() && membersOf(*this).empty()) document.remove({id()});
}

geo::SolidPtr FamilyGeomCombination::getSolid() const {
  // An optional around a pointer tells "not made yet" from "made, and nothing is left". When
  // combining throws, nothing is kept and the next call tries again.
  if (solid_) return *solid_;
  std::vector<geo::SolidPtr> solids, voids;
  for (const GenSweep* form : membersOf(*this))
    for (const geo::SolidPtr& s : form->getSolids())
      (form->isCutting ? voids : solids).push_back(geo::toolOf(form->id(), *s, false));
  geo::SolidPtr whole = geo::unite(solids);
  // Voids are taken away after all solids are joined, so each one cuts the whole body, whatever
  // the order of the members.
  if (whole && !voids.empty()) whole = geo::combine(*whole, voids, geo::Combine::subtract);
  solid_ = whole;
  return whole;
}

// Each face keeps the material of the form that it comes from.
geo::RepPtr FamilyGeomCombination::getGeometry() const {
  const geo::SolidPtr solid = getSolid();
  if (!solid) return nullptr;
  const Members members = membersOf(*this);
  // Relies on a solid that is not null having at least one member that does not cut; otherwise the
  // search would end at end().
  const GenSweep& first = **std::find_if(members.begin(), members.end(), [](auto* form) { return !form->isCutting; });
  geo::Node node{.shape = solid,
                 .material = first.materialId,
                 .levels = first.visibility.getLevels(),
                 .sides = first.visibility.getSides()};
  // Only faces that differ from the first form's material are listed. Faces left by a void are
  // passed over and so show the material of the node.
  for (int face = 0; face < solid->faces(); ++face)
    if (const auto* form = document().find<GenSweep>(solid->origin(face).source);
        form && !form->isCutting && form->materialId != node.material)
      node.materials.emplace_back(solid->origin(face), form->materialId);
  return std::make_shared<const geo::Rep>(geo::Rep{{std::move(node)}});
}

}  // namespace Vantrel::Engine
