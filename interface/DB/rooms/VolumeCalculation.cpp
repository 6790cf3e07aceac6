/*
 * Passes room settings between a document and the engine by way of a detached options object. The
 * getter fills a new one on each call; the setter checks what it is given and writes it inside a
 * change.
 */
#include "interface/DB/rooms/VolumeCalculation.h"
#include "engine/rooms/RoomSettings.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"

namespace Vantrel::Tarsil::DB {

VolumeCalculationSetting::VolumeCalculationSetting(eng::ADocument& document) : m_wpDocument(&document) {}

Ref<DB::VolumeCalculationOptions> VolumeCalculationSetting::get_VolumeCalculationOptions() const {
  return call([&] {
    const eng::ADocument& document = m_wpDocument.getValidPtr();
    const auto options = New<DB::VolumeCalculationOptions>();
    options->set_VolumeComputationEnable(eng::RoomSettings::doesComputeVolumes(document));
    options->set_RoomAreaBoundaryLocation(eng::RoomSettings::getBoundaryLocation(document));
    return options;
  });
}
void VolumeCalculationSetting::set_VolumeCalculationOptions(const Ref<DB::VolumeCalculationOptions>& options) {
  call([&] {
    // Both checks stand before the change, so refused options do not open one.
    requireGiven(options);
    requireMember(options->get_RoomAreaBoundaryLocation());
    change(m_wpDocument.getValidPtr(), "", [&] {
      // Both values are written together: options made anew with one value set also write the
      // other's default.
      eng::RoomSettings::set(m_wpDocument.getValidPtr(), options->get_RoomAreaBoundaryLocation(),
                             options->get_VolumeComputationEnable());
    });
  });
}

Ref<DB::VolumeCalculationSetting> Settings::get_VolumeCalculationSetting() const {
  return call([&] { return New<DB::VolumeCalculationSetting>(m_wpDocument.getValidPtr()); });
}

}  // namespace Vantrel::Tarsil::DB
