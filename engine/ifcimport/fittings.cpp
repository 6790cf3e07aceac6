// Elbows, tees and their like are those of the document, where it has them: they go on to bend, and to take the sizes
// of the runs that they join. All others are drawn as the file shows them.
#include <algorithm>
#include "engine/connectors/fittingCategories.h"
#include "engine/connectors/joints.h"
#include "engine/datums/Level.h"
#include "engine/document/findNamed.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcimport/connectors.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

static Trf trfOf(const FamilyInstance& fitting, std::size_t connector) {
  const geo::Frame at = fitting.placeOf(fitting.getConnectors()[connector]);
  return {at.x, at.y, at.z(), at.origin};
}
// Its first connector lies at its first port. Whether all others lie at theirs, too.
static bool putAt(const FamilyInstance& fitting, std::span<const IFCPort> ends) {
  const Trf by = ends[0].place * *trfOf(fitting, 0).inverse();
  fitting.document().edit(fitting)->placeAt(by * fitting.getTrf());
  if (fitting.document().regenerate() != Err::None) return false;
  for (std::size_t i = 0; i < ends.size(); ++i)
    if (const Trf own = trfOf(fitting, i);
        !near(own.origin, ends[i].place.origin, 1e-5) || !near(own.z, ends[i].place.z, 1e-5))
      return false;
  return true;
}
static bool looksLike(const FamilyInstance& fitting, const IFCBody& body) {
  geo::Outline there;
  for (const Vec p : body.points) there.add(p);
  const geo::Extent own = fitting.getExtent();
  const double volume = std::abs(bulkOf(body.faces, {}).volume);
  constexpr double kSlip = 0.05;
  return near(own.min, there.min, kSlip) && near(own.max, there.max, kSlip) &&
         std::abs(fitting.getVolume() - volume) < 0.05 * volume;
}

// Invalid: the document has none that is like it.
ElementId IFCServices::addFitting(const IFCAnyHandle& product) {
  const std::span<const IFCPort> ends = ports_.of(product);
  if (ends.empty() || std::ranges::any_of(ends, [](const IFCPort& p) { return p.told.empty(); })) return {};
  const std::string family = familyNameOf(from_, product);
  const FamilySymbol* type = nullptr;
  findNamed(document_, classOf<FamilySymbol>(), nameOfType(from_, product), [&](const Element& e) {
    const auto* symbol = cast<FamilySymbol>(&e);
    if (symbol && symbol->getFamilyName() == family && joinsRuns(symbol->getCategoryId())) type = symbol;
    return type != nullptr;
  });
  if (!type) return {};
  const auto& fitting = document_.at<FamilyInstance>(
      FamilyInstance::create(document_, geo::toXYZ(ends[0].place.origin), *type, nullptr,
                             in_.levelOf(product, ends[0].place.origin.z).id(), StructuralType::NonStructural));
  if (document_.regenerate() != Err::None || fitting.getConnectors().size() != ends.size()) return {};
  for (std::size_t i = 0; i < ends.size(); ++i) {  // files have them in the order of the family
    const Connector own = fitting.getConnectors()[i];
    if (own.domain != ends[i].domain) return {};
    const auto now = [&](BuiltInParameter id) { return getValue(fitting, own, id); };
    eachToldValue(ends[i], now,
                  [&](BuiltInParameter id, const ParameterValue& value) { setValue(fitting, own, id, value); });
    if (document_.regenerate() != Err::None) return {};
  }
  const IFCBody body = from_.getCutBody(product);
  for (const bool isMirrored : {false, true}) {
    document_.edit(fitting)->flippedY = isMirrored;
    if (document_.regenerate() == Err::None && putAt(fitting, ends) && looksLike(fitting, body)) return fitting.id();
  }
  return {};
}

}  // namespace Vantrel::Engine
