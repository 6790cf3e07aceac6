/*
 * Adds floors to a mass, removes them, and reports its floors, levels, gross quantities and joined
 * elements. Each public function hands its work to ofMass, which turns the id into a mass through
 * requireMass and passes that to a small function. An id that is no mass therefore throws before
 * any of the work starts.
 */
#include "interface/DB/masses/MassInstanceUtils.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/masses/MassLevelData.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentException;
using Utils = MassInstanceUtils;

// An id that leads to nothing, to another kind of element or to a family instance that is no mass
// ends in the same exception, so callers can use the result without a test.
static const eng::FamilyInstance& requireMass(const eng::ADocument& document, ElementId id) {
  const auto* mass = document.find<eng::FamilyInstance>(id);
  if (!mass || !isMass(*mass))
    throw ArgumentException("The element is no mass.", "massInstanceId", Exceptions::FunctionId::ofMember());
  return *mass;
}
// What f makes of the mass, and of the level if there is one.
template<class F, class... Level> static auto ofMass(const Arg<Ref<Document>>& document,
                                                     const Arg<ElementId>& massInstanceId, F f,
                                                     const Arg<Level>&... levelId) {
  // The level's argument is handed on to callChecked, but the lambda ignores it. A function that
  // needs the level has to capture the id itself as well.
  return callChecked([&](eng::ADocument& d, ElementId id, const auto&...) { return f(requireMass(d, id)); }, document,
                     massInstanceId, levelId...);
}

ElementId Utils::AddMassLevelDataToMassInstance(const Ref<Document>& document, ElementId massInstanceId,
                                                ElementId levelId) {
  return ofMass(
      ARG(document), ARG(massInstanceId),
      [&](const eng::FamilyInstance& mass) {
        const auto* level = mass.document().find<eng::Level>(levelId);
        // Tested before the transaction is required, so a wrong level is reported even when none
        // is open.
        if (!level) throw ArgumentException("The element is no level.", "levelId");
        mass.document().requireTransaction();
        return eng::MassLevelData::create(mass, *level);
      },
      ARG(levelId));
}
void Utils::RemoveMassLevelDataFromMassInstance(const Ref<Document>& document, ElementId massInstanceId,
                                                ElementId levelId) {
  ofMass(
      ARG(document), ARG(massInstanceId),
      [&](const eng::FamilyInstance& mass) {
        // The floor is looked up by its level, so the id expected here is that of the level, not
        // the one that adding the floor returned.
        const auto* floor = eng::MassLevelData::find(mass, levelId);
        if (!floor) throw ArgumentException("The mass has no floor on this level.", "levelId");
        mass.document().requireTransaction();
        // Only the floor's element is removed; the level stays in the document.
        mass.document().remove({floor->id()});
      },
      ARG(levelId));
}

// Collects one id from each floor of the mass. Since std::invoke calls a member function and reads
// a data member alike, either kind can be given. Both lists below walk the same floors, so their
// entries correspond.
template<auto member> static std::vector<ElementId> eachFloor(const eng::FamilyInstance& mass) {
  std::vector<ElementId> ids;
  for (const eng::MassLevelData* floor : eng::MassLevelData::of(mass)) ids.push_back(std::invoke(member, floor));
  return ids;
}
std::vector<ElementId> Utils::GetMassLevelDataIds(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), eachFloor<&eng::Element::id>);
}
std::vector<ElementId> Utils::GetMassLevelIds(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), eachFloor<&eng::Element::levelId>);
}

// The engine works out the quantities together and one is picked at compile time, so asking for
// all three goes through quantitiesOf three times.
template<double eng::MassQuantities::*quantity> static double total(const eng::FamilyInstance& mass) {
  return eng::quantitiesOf(mass).*quantity;
}
double Utils::GetGrossFloorArea(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), total<&eng::MassQuantities::floorArea>);
}
double Utils::GetGrossSurfaceArea(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), total<&eng::MassQuantities::surfaceArea>);
}
double Utils::GetGrossVolume(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), total<&eng::MassQuantities::volume>);
}
std::vector<ElementId> Utils::GetJoinedElementIds(const Ref<Document>& document, ElementId massInstanceId) {
  return ofMass(ARG(document), ARG(massInstanceId), eng::getJoinedElementIds);
}

}  // namespace Vantrel::Tarsil::DB
