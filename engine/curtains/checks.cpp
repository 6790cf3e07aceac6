#include "engine/checks/warnings.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"

namespace Vantrel::Engine {

// Warns of mullions that have no room between the others at their ends.
static void checkMullions(ADocument& document) {
  double widest = 0;
  document.elements().each(classOf<SysMullionFamSym>(), [&](const Element& e) {
    const auto& type = static_cast<const SysMullionFamSym&>(e);
    widest = std::max({widest, type.getHalfWidth(0), type.getHalfWidth(1)});
  });
  kvx::set<ElementId> seen;
  kvx::map<ElementId, Ids> tight;  // by their grids
  const auto check = [&](const Mullion& m) {
    if (seen.insert(m.id()).second && m.isShorterThan(8 * widest) && !m.getLocationCurve())
      tight[m.gridId].push_back(m.id());
  };
  const auto isSought = [](const ARuntimeClass& c) {
    return fieldsIn<Mullion, &Mullion::edge, &Mullion::joined, &Mullion::broken, &Element::typeId>(c) |
           fieldsIn<CurtainGridLine, &CurtainGridLine::position>(c);
  };
  document.eachChanged(isSought, [&](const Element& e, const Element*) {
    if (const auto* mullion = cast<Mullion>(&e)) return check(*mullion);
    document.elements().eachUser(e.id(), [&](const Element& user, const Field&) {
      if (const auto* mullion = cast<Mullion>(&user)) check(*mullion);
    });
  });
  for (const auto& [grid, ids] : tight) {
    using Mullions = BuiltInFailures::CurtainGridFamilyFailures;
    const bool isAll = ids.size() == document.at<CGDriver>(grid).getMullions().size();
    document.postFailure(
        FailureMessage(isAll ? Mullions::AllMullionsAreTooShort : Mullions::SomeMullionsAreTooShort)
            .setFailingElements(ids)
            .addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, ids)));
  }
}

static constexpr Check kChecksOfMullions[]{checkMullions};
std::span<const Check> Mullion::getChecks() const { return kChecksOfMullions; }
std::span<const Check> CurtainGridLine::getChecks() const { return kChecksOfMullions; }

}  // namespace Vantrel::Engine
