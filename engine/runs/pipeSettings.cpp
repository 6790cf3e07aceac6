/*
 * Holds the rules for the slopes that pipes may have, finds the settings that apply to a document,
 * and writes profile sizes as texts in its units. Slopes are changed as a whole list: addSlope
 * extends a copy and hands it to setSlopes, which alone checks and stores. sizeText picks the unit
 * by domain and takes the suffix for round sizes from the settings.
 */
#include "engine/runs/pipeSettings.h"
#include "engine/runs/sizeText.h"
#include "engine/units/UnitsElem.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

const QynPipeSettingsElem& getPipeSettings(const ADocument& document) {
  const auto* own = document.only<QynPipeSettingsElem>();
  return own ? *own : static_cast<const QynPipeSettingsElem&>(*classOf<QynPipeSettingsElem>().prototype);
}

Err QynPipeSettingsElem::setSlopes(const Arr<double>& now) {
  std::vector<double> all(now.begin(), now.end());
  std::sort(all.begin(), all.end());
  // The negation also refuses NaN, which fails both comparisons.
  const auto isWrong = [](double s) { return !(s >= 0 && s <= geo::kFarthest); };
  // Slopes within the tolerance count as the same. Comparing neighbours suffices because the list
  // is sorted by now.
  const auto same = [](double a, double b) { return std::abs(a - b) <= geo::kEqual; };
  if (std::any_of(all.begin(), all.end(), isWrong) || std::adjacent_find(all.begin(), all.end(), same) != all.end())
    return Err::Failed;
  // Nothing is touched before this point, so a refused list leaves the old slopes in place.
  slopes = {};
  for (const double s : all) slopes.appendOne(s);
  return Err::None;
}
Err QynPipeSettingsElem::addSlope(double slope) {
  Arr<double> more = slopes;
  more.appendOne(slope);
  return setSlopes(more);
}

// --- sizes as texts

static std::string written(const ADocument& document, UnitType type, double length) {
  // A local value: dropping the unit symbol below is meant for this one text, not for the
  // document.
  AUnits units = getAUnits(document);
  FormatOptions how = units.getFormatOptions(type);
  how.symbol = UnitSymbolType::UST_NONE;
  units.chosen[type] = how;
  return formatValue(type, units, length);
}
std::string sizeText(const ADocument& document, Domain domain, const Profile& profile) {
  const UnitType type = domain == Domain::DomainHvac     ? UnitType::UT_HVAC_DuctSize
                        : domain == Domain::DomainPiping ? UnitType::UT_PipeSize
                        : profile.isRound()              ? UnitType::UT_Electrical_ConduitSize
                                                         : UnitType::UT_Electrical_CableTraySize;
  const std::string width = written(document, type, profile.width);
  return profile.isRound() ? width + getPipeSettings(document).sizeSuffix
                           : width + "x" + written(document, type, profile.height);
}

}  // namespace Vantrel::Engine
