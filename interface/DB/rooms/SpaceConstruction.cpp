/*
 * Lets a caller choose what the parts of a building are made of. A set keeps one construction id
 * for each kind of part, and the rows behind those ids come from a catalogue, so a Construction
 * handed out is a new object around a row's id and name. The class for a space holds nothing but
 * that space: the current set is read and written through the space's constructionSetId, while
 * listing, making, copying and deleting work on the space's document.
 */
#include "interface/DB/rooms/SpaceConstruction.h"
#include "engine/rooms/ConstructionSet.h"
#include "engine/rooms/RoomElem.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/rooms/Construction.h"
#include "interface/DB/rooms/Space.h"

namespace Vantrel::Tarsil::DB::Mechanical {

using namespace Exceptions;
using Analysis::ConstructionType;

// A null row gives a null Ref, so the result of a lookup can be passed in untested.
static Ref<Construction> constructionOf(const eng::ConstructionRow* row) {
  return row ? New<Construction>(row->id, row->name) : nullptr;
}

// Filters the whole catalogue by kind. The choice does not depend on what this set holds now, and
// a kind without rows gives an empty vector.
std::vector<Ref<Construction>> MEPBuildingConstruction::GetConstructions(ConstructionType constructionType) const {
  return call([&] {
    requireMember(constructionType, "constructionType");
    std::vector<Ref<Construction>> all;
    for (const eng::ConstructionRow& row : eng::constructionCatalogue())
      if (row.kind == constructionType) all.push_back(constructionOf(&row));
    return all;
  });
}
Ref<Construction> MEPBuildingConstruction::GetBuildingConstruction(ConstructionType constructionType) const {
  return call([&] {
    const eng::ConstructionSetBase& set = engine(this);
    // The kind is a position in constructionIds, so its range is tested before the lookup. With 5
    // ids, 0 to 4 pass, while -1 and 5 throw.
    if (int(constructionType) < 0 || int(constructionType) >= set.constructionIds.size())
      throw InvalidOperationException("no construction type!");
    return constructionOf(set.getConstruction(constructionType));
  });
}
void MEPBuildingConstruction::SetBuildingConstruction(ConstructionType constructionType,
                                                      const Ref<Construction>& buildingConstruction) {
  call([&] {
    if (!buildingConstruction) throw ArgumentNullException("buildingConstruction");
    // The kind goes into the lookup with the id, and a construction without a row for that pair is
    // refused before anything is edited.
    const eng::ConstructionRow* row = eng::findConstruction(constructionType, buildingConstruction->get_Id());
    if (!row) throw InvalidOperationException("set construction type to an invalid value!");
    // Compares the addresses of rows, not their contents. When the set already uses this row, the
    // method returns before edit is called.
    if (row == engine(this).getConstruction(constructionType)) return;
    edit(this)->setConstruction(constructionType, row->id);
  });
}

// --- of a space

MEPSpaceConstruction::MEPSpaceConstruction(Ref<const Space> space) : space_(std::move(space)) {}

Ref<MEPBuildingConstruction> MEPSpaceConstruction::get_CurrentConstruction() const {
  return ref<MEPBuildingConstruction, &eng::RoomElem::constructionSetId>(space_.ptr());
}
void MEPSpaceConstruction::set_CurrentConstruction(const Ref<MEPBuildingConstruction>& construction) {
  call([&] {
    requireGiven(construction);
    set<&eng::RoomElem::constructionSetId>(space_.ptr(), ARG(construction));
  });
}

Ref<MEPBuildingConstructionSet> MEPSpaceConstruction::get_SpaceConstructions() const {
  return call([&] { return collect<MEPBuildingConstructionSet, MEPBuildingConstruction>(documentOf(space_.ptr())); });
}

// Only makes the set. The space goes on using its old one until set_CurrentConstruction is called
// with the result.
Ref<MEPBuildingConstruction> MEPSpaceConstruction::NewConstruction(const String& pName) {
  return call([&] {
    requireGiven(pName);
    return create<MEPBuildingConstruction>(documentOf(space_.ptr()), "", [&](eng::ADocument& document) {
      return eng::ConstructionSetBase::create(document, pName);
    });
  });
}
Ref<MEPBuildingConstruction> MEPSpaceConstruction::DuplicateConstruction(
    const Ref<MEPBuildingConstruction>& pCurrentConstruction, const String& pName) {
  return call([&] {
    requireGiven(pCurrentConstruction, pName);
    requireIn(documentOf(space_.ptr()), pCurrentConstruction, "pCurrentConstruction");
    const eng::ConstructionSetBase& source = engine(pCurrentConstruction);
    return create<MEPBuildingConstruction>(documentOf(space_.ptr()), "", [&](eng::ADocument& document) {
      const ElementId made = eng::ConstructionSetBase::create(document, pName);
      // The ids are copied as a whole, replacing those that create gave the new set. From the set
      // of the project nothing is copied, and the new set stays as create made it.
      if (!source.isOfProject)
        document.edit(document.at<eng::ConstructionSetBase>(made))->constructionIds = source.constructionIds;
      return made;
    });
  });
}
void MEPSpaceConstruction::DeleteConstruction(const Ref<MEPBuildingConstruction>& pCurrentConstruction) {
  call([&] {
    requireGiven(pCurrentConstruction);
    eng::ADocument& document = documentOf(space_.ptr());
    requireIn(document, pCurrentConstruction, "pCurrentConstruction");
    const eng::ConstructionSetBase& set = engine(pCurrentConstruction);
    // Tested before the change begins, so a refused deletion leaves the document as it was.
    if (set.getNeeded() == eng::Needed::Always)
      throw InvalidOperationException("<Building> Construction cannot be deleted!");
    change(document, [&] { document.remove({set.id()}); });
  });
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
