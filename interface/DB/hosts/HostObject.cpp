/*
 * Answers what is inserted in a host, gives and takes the layers of its type, and turns its faces
 * into references. The search for inserts starts from the engine's own list and widens it step by
 * step, as the flags ask. Structures are copied out and checked before they are set. The face
 * queries differ only in the side they ask the engine for.
 */
#include "interface/DB/hosts/HostObject.h"
#include <set>
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/solids/graphics.h"
#include "engine/walls/WallJoints.h"
#include "interface/core/Call.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"

namespace Vantrel::Tarsil::DB {

using Side = eng::HostObj::Side;

// Doors of a stacked wall cut its members, in which they do not stand. Parts of shared families are elements, too.
std::vector<ElementId> HostObject::FindInserts(bool addRectOpenings, bool includeShadows, bool includeEmbeddedWalls,
                                               bool includeSharedEmbeddedInserts) const {
  return call([&] {
    eng::ADocument& document = documentOf(this);
    const eng::WallJoints& joints = document.overview<eng::WallJoints>();
    std::vector<ElementId> all = engine(this).findInserts(addRectOpenings);
    // Mirrors the list, so that nothing is added twice while the list keeps the order in which
    // things were found.
    std::set<ElementId> known(all.begin(), all.end());
    const auto add = [&](ElementId id) {
      if (known.insert(id).second) all.push_back(id);
    };
    // Null for hosts other than walls, which skips the two steps on shadows and embedded walls.
    const auto* wall = eng::cast<eng::VWall>(&engine(this));
    const auto shape = wall && includeShadows ? joints.getShape(*wall) : std::nullopt;
    // These holes come from the joints, not from findInserts, so openings have to be filtered once
    // more. Ids that are no inserts are passed over.
    for (const eng::HostOpening& hole : shape ? shape->openings : std::vector<eng::HostOpening>())
      if (const auto* insert = document.find<eng::Insert>(hole.id); insert && (addRectOpenings || !insert->isOpening()))
        add(hole.id);
    if (wall && includeEmbeddedWalls)
      for (const eng::VWall* part : wall->getParts())
        for (const eng::HostOpening& glass : joints.getGlass(*part)) add(glass.id);
    // Goes by index because add lengthens the list during the loop, which could invalidate
    // iterators. Parts appended here are visited in turn, and known ends the search when nothing
    // new turns up.
    for (std::size_t i = 0; includeSharedEmbeddedInserts && i < all.size(); ++i)  // parts may have parts
      if (const auto* whole = document.find<eng::FamilyInstance>(all[i]))
        for (const ElementId part : whole->getPartIds()) add(part);
    return all;
  });
}

// --- HostObjAttributes

Ref<CompoundStructure> HostObjAttributes::GetCompoundStructure() const {
  return call([&]() -> Ref<CompoundStructure> {
    if (engine(this).layers.empty()) return nullptr;
    return New<CompoundStructure>(Owner(new eng::CompoundStructure(engine(this).getCompoundStructure())));
  });
}
void HostObjAttributes::SetCompoundStructure(const Ref<CompoundStructure>& compoundStructure) {
  call(
      [&](const eng::CompoundStructure& structure) {
        const auto refuse = [](const char* why) { throw Exceptions::ArgumentException(why, "compoundStructure"); };
        // The tests run from the kind of type to the content of the structure, so the message
        // names the most basic obstacle. All of them come before the change starts.
        if (!engine(this).hasLayers()) refuse("Elements of this type have no layers.");
        if (structure.isVertical() && !engine(this).canChangeOverHeight())
          refuse("The layers of this type cannot change over the height.");
        if (!structure.check(documentOf(this)).empty())
          refuse(
              "CompoundStructure is not valid. You can get more details abou the errors by calling the method "
              "IsValid() and checking the output arguments.");
        change(this, [&] { edit(this)->setCompoundStructure(structure); });
      },
      ARG(compoundStructure));
}

// --- HostObjectUtils

static std::vector<Ref<Reference>> faces(const eng::HostObj& host, Side side) {
  std::vector<Ref<Reference>> all;
  for (const eng::geo::Reference& r : host.getFaces(side)) all.push_back(Reference::of(r, host.document()));
  return all;
}

std::vector<Ref<Reference>> HostObjectUtils::GetTopFaces(const Ref<HostObject>& hostObject) {
  return callChecked([](const eng::HostObj& host) { return faces(host, Side::Top); }, ARG(hostObject));
}
std::vector<Ref<Reference>> HostObjectUtils::GetBottomFaces(const Ref<HostObject>& hostObject) {
  return callChecked([](const eng::HostObj& host) { return faces(host, Side::Bottom); }, ARG(hostObject));
}
std::vector<Ref<Reference>> HostObjectUtils::GetSideFaces(const Ref<HostObject>& hostObject, ShellLayerType side) {
  return callChecked(
      [&](const eng::HostObj& host) {
        // Every value other than Exterior asks for the inner side.
        return faces(host, side == ShellLayerType::Exterior ? Side::Exterior : Side::Interior);
      },
      ARG(hostObject));
}

}  // namespace Vantrel::Tarsil::DB
