/*
 * Gets and sets the distribution system of the equipment through the engine's panel data. The
 * setter refuses null first, then a type from another document, then one that the engine does not
 * list as valid for this instance, and only after these checks does it begin a change, so a
 * refused call leaves the model as it was.
 */
#include "interface/DB/circuits/Equipment.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/Panel.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Call.h"
#include "interface/DB/circuits/ElectricalSetting.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;

Ref<DistributionSysType> ElectricalEquipment::get_DistributionSystem() const {
  return call([&] {
    const eng::FamilyInstance& own = engine(getOwner());
    return wrap<DistributionSysType>(own.document().find(eng::PanelData::of(own).distributionSysId));
  });
}
void ElectricalEquipment::set_DistributionSystem(const Ref<DistributionSysType>& distributionSystem) {
  call([&] {
    if (!distributionSystem) throw ArgumentNullException("Distribution System should not be null !");
    const eng::FamilyInstance& own = engine(getOwner());
    requireIn(own.document(), distributionSystem, "distributionSystem");
    const eng::QynDistributionSysType& type = engine(distributionSystem);
    const std::vector<ElementId> valid = eng::getValidDistributionSysIds(own);
    if (std::find(valid.begin(), valid.end(), type.id()) == valid.end())
      throw ArgumentException("Invalid DistributionSysType", "");
    // Only the id is stored, which is why the getter looks the type up in the owner's document
    // each time.
    change(own.document(), [&] { eng::PanelData::getOrAdd(own)->distributionSysId = type.id(); });
  });
}

}  // namespace Vantrel::Tarsil::DB::Electrical
