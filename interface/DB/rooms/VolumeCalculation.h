// How a document measures its rooms.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Property.h"
#include "runtime/Rooms.h"

namespace Vantrel::Tarsil::DB {

class VolumeCalculationOptions : public Object {  // changes nothing until it is handed to the setting
public:
  STORED(bool, VolumeComputationEnable, false);                              // rooms end at floors, ceilings and roofs
  STORED(Architecture::BoundaryLocationType, RoomAreaBoundaryLocation, {});  // to which line of walls their areas reach
};

class VolumeCalculationSetting : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  explicit VolumeCalculationSetting(Vantrel::Engine::ADocument& document);
  Ref<DB::VolumeCalculationOptions> get_VolumeCalculationOptions() const;
  void set_VolumeCalculationOptions(const Ref<DB::VolumeCalculationOptions>& options);
};

}  // namespace Vantrel::Tarsil::DB
