/*
 * Passes the settings for a DWG import through to an engine object that each DWGImportOptions
 * owns. Plain values and lists of numbers go through shared accessors, while layer names are
 * converted between String and std::string on their way in and out.
 */
#include "interface/DB/exchange/ImportOptions.h"
#include "engine/exchange/options.h"
#include "interface/core/Property.h"

namespace Vantrel::Tarsil::DB {

DWGImportOptions::DWGImportOptions() : Owning(make<Engine>()) {}
// Makes a second engine object from the first, so later changes to one set of options do not reach
// the other.
DWGImportOptions::DWGImportOptions(const Ref<DWGImportOptions>& option) : Owning(make<Engine>(ARG(option))) {}
PROPERTY_OF(DWGImportOptions, ImportUnit, Unit, unit)
PROPERTY_OF(DWGImportOptions, ImportColorMode, ColorMode, colorMode)
PROPERTY_OF(DWGImportOptions, ImportPlacement, Placement, placement)
PROPERTY_OF(DWGImportOptions, bool, ThisViewOnly, thisViewOnly)
PROPERTY_OF(DWGImportOptions, bool, OrientToView, orientToView)
PROPERTY_OF(DWGImportOptions, double, CustomScale, customScale)
PROPERTY_OF(DWGImportOptions, bool, VisibleLayersOnly, visibleLayersOnly)
void DWGImportOptions::SetRefPoint(const XYZ& point) { set<&Engine::refPoint>(this, ARG(point)); }
XYZ DWGImportOptions::GetRefPoint() const { return get<&Engine::refPoint>(this); }
void DWGImportOptions::SetLayerSelection(const std::vector<String>& layerSelection) {
  call(
      [&](const std::vector<String>& names) {
        // Replaces the whole selection, so names set earlier are not kept.
        engine(this).layerSelection = std::vector<std::string>(names.begin(), names.end());
      },
      ARG(layerSelection));
}
std::vector<String> DWGImportOptions::GetLayerSelection() const {
  return call([&] {
    // The reference is used only within the call. The caller gets a list of its own.
    const auto& names = engine(this).layerSelection;
    return std::vector<String>(names.begin(), names.end());
  });
}
void DWGImportOptions::SetLineWeights(const std::vector<int>& lineWeight) {
  set<&Engine::lineWeights>(this, ARG(lineWeight));
}
std::vector<int> DWGImportOptions::GetLineWeights() const { return get<&Engine::lineWeights>(this); }

}  // namespace Vantrel::Tarsil::DB
