// What can be done to the electrical settings of a project: its voltages, its wires, and what these are made of.
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;

static Ref<ElectricalSetting> settingsOf(Doer& d) { return d.document->get_Settings()->get_ElectricalSetting(); }
// One of those in a set, which knows where it was found.
template<class Set> static auto anyIn(Doer& d, const Ref<Set>& all) {
  // Steps forward from the beginning, as many times as picked: in a set of 3, a pick of 2 ends on
  // the last element. The set must not be empty, since the iterator is dereferenced in any case.
  auto chosen = all->begin();
  for (int i = d.pick(all->get_Size()); i > 0; --i) ++chosen;
  return *chosen;
}
static Ref<WireMaterialType> anyMaterial(Doer& d) { return anyIn(d, settingsOf(d)->get_WireMaterialTypes()); }
// The material is picked first and the rating within it, so the rating remembers the material
// through which it was reached. Where several materials share a rating, that decides what
// get_MaterialType returns.
static Ref<TemperatureRatingType> anyRating(Doer& d) { return anyIn(d, anyMaterial(d)->get_TemperatureRatings()); }

// Prepares something for the deeds to take away or change: five voltages that nothing here refers
// to, a material with a rating and an insulation of its own, and a distribution system with its
// voltage.
static void addWireTypes(Doer& d) {
  const auto settings = settingsOf(d);
  for (int i = 0; i < 5; ++i) settings->AddVoltageType(d.newName(), 100, 90, 110);
  const auto own = settings->AddWireMaterialType(d.newName(), anyMaterial(d));
  // The material comes with the ratings of its base, so there is one to copy from.
  const auto rating = own->AddTemperatureRatingType(d.newName(), anyIn(d, own->get_TemperatureRatings()));
  rating->AddInsulationType(d.newName());
  // Unlike the five above, this voltage is referred to, by the distribution system added next.
  // Deeds that remove voltages can therefore meet both cases.
  const auto voltage = settings->AddVoltageType(d.newName(), 100, 90, 110);
  settings->AddDistributionSysType(d.newName(), ElectricalPhase::SinglePhase, ElectricalPhaseConfiguration::Undefined,
                                   3, nullptr, voltage);
}

// Picks are made without asking whether the call will accept them. A name may be taken, a type may
// be in use, or a rating may be the last of its material.
static const Deed toWireTypes[] = {
    {"ElectricalSetting.AddVoltageType", [](Doer& d) { settingsOf(d)->AddVoltageType(d.name(), 100, 90, 110); }},
    {"ElectricalSetting.RemoveVoltageType", [](Doer& d) { settingsOf(d)->RemoveVoltageType(d.one<VoltageType>()); }},
    {"ElectricalSetting.AddDistributionSysType",
     [](Doer& d) {
       // Name and voltages are picked one after the other, before the call, so their order doesn't
       // hang on how the compiler evaluates arguments. Both voltages may turn out to be the same
       // one.
       const auto name = d.name();
       const auto toLine = d.one<VoltageType>(), toGround = d.one<VoltageType>();
       settingsOf(d)->AddDistributionSysType(name, ElectricalPhase::ThreePhase, ElectricalPhaseConfiguration::Delta, 3,
                                             toLine, toGround);
     }},
    {"ElectricalSetting.RemoveDistributionSysType",
     [](Doer& d) { settingsOf(d)->RemoveDistributionSysType(d.one<DistributionSysType>()); }},
    SETS(DistributionSysType, ElectricalPhase,
         d.perhaps() ? ElectricalPhase::ThreePhase : ElectricalPhase::SinglePhase),
    SETS(DistributionSysType, ElectricalPhaseConfiguration, ElectricalPhaseConfiguration::Delta),
    SETS(DistributionSysType, VoltageLineToLine, d.one<VoltageType>()),
    SETS(DistributionSysType, VoltageLineToGround, d.one<VoltageType>()),

    {"ElectricalSetting.AddWireMaterialType",
     [](Doer& d) {
       const auto base = anyMaterial(d);
       settingsOf(d)->AddWireMaterialType(d.name(), base);
     }},
    {"ElectricalSetting.RemoveWireMaterialType",
     [](Doer& d) { settingsOf(d)->RemoveWireMaterialType(anyMaterial(d)); }},
    {"WireMaterialType.AddTemperatureRatingType",
     [](Doer& d) {
       const auto material = anyMaterial(d);
       // The base is picked through a material of its own, so it may belong to another one than
       // that which gets the copy.
       const auto base = anyRating(d);
       material->AddTemperatureRatingType(d.name(), base);
     }},
    {"WireMaterialType.RemoveTemperatureRatingType",
     [](Doer& d) {
       const auto material = anyMaterial(d);
       // Taken from the same material that is to remove it, unlike the base of the deed above.
       material->RemoveTemperatureRatingType(anyIn(d, material->get_TemperatureRatings()));
     }},
    {"WireMaterialType.AddGroundConductorSize",
     [](Doer& d) {
       const auto material = anyMaterial(d);
       // Only 7, 8 and 9 can come up, so repeated runs soon ask for an ampacity that is there
       // already.
       material->AddGroundConductorSize(7 + d.pick(3), d.name());
     }},
    {"WireMaterialType.RemoveGroundConductorSize",
     [](Doer& d) {
       const auto material = anyMaterial(d);
       material->RemoveGroundConductorSize(anyIn(d, material->get_GroundConductorSizes()));
     }},
    {"TemperatureRatingType.AddInsulationType",
     [](Doer& d) {
       const auto rating = anyRating(d);
       rating->AddInsulationType(d.name());
     }},
    {"TemperatureRatingType.RemoveInsulationType",
     [](Doer& d) {
       const auto rating = anyRating(d);
       // Insulations, sizes and factors are parts of one rating, so what is removed is picked from
       // the very rating that is asked to remove it.
       rating->RemoveInsulationType(anyIn(d, rating->get_InsulationTypes()));
     }},
    {"TemperatureRatingType.AddWireSize",
     [](Doer& d) {
       const auto rating = anyRating(d);
       // Gives 21, 22 or 23 amperes. A rating refuses a second size of the same ampacity, so after
       // a few runs this deed meets that refusal too.
       rating->AddWireSize(d.name(), 21 + d.pick(3), 0.01);
     }},
    {"TemperatureRatingType.RemoveWireSize",
     [](Doer& d) {
       const auto rating = anyRating(d);
       rating->RemoveWireSize(anyIn(d, rating->get_WireSizes()));
     }},
    {"TemperatureRatingType.AddCorrectionFactor",
     [](Doer& d) { anyRating(d)->AddCorrectionFactor(200 + d.pick(3), 0.5); }},
    {"TemperatureRatingType.RemoveCorrectionFactor",
     [](Doer& d) {
       const auto rating = anyRating(d);
       rating->RemoveCorrectionFactor(anyIn(d, rating->get_CorrectionFactors()));
     }},
    {"WireSize.InUse",
     [](Doer& d) {
       // A size switched off here stays in the table, and the deeds that pick a greatest size may
       // come upon it and be refused.
       const auto size = anyIn(d, anyRating(d)->get_WireSizes());
       size->set_InUse(d.perhaps());
     }},

    {"ElectricalSetting.AddWireType",
     [](Doer& d) {
       // Everything hangs on the rating: insulation and size are picked from it, and the material
       // is the one through which it was reached. Picked independently, the four would seldom fit
       // together.
       const auto rating = anyRating(d);
       const auto insulation = anyIn(d, rating->get_InsulationTypes());
       const auto size = anyIn(d, rating->get_WireSizes());
       const auto settings = settingsOf(d);
       settings->AddWireType(d.name(), rating->get_MaterialType(), rating, insulation, size, 1, true,
                             NeutralMode::HotConductorSize, *settings->get_WireConduitTypes()->begin());
     }},
    {"ElectricalSetting.RemoveWireType", [](Doer& d) { settingsOf(d)->RemoveWireType(d.one<WireType>()); }},
    {"WireType.WireMaterial",
     [](Doer& d) {
       const auto type = d.one<WireType>();
       // Any material will do, since rating, insulation and greatest size follow it.
       type->set_WireMaterial(anyMaterial(d));
     }},
    {"WireType.TemperatureRating",
     [](Doer& d) {
       const auto type = d.one<WireType>();
       // Only ratings of the material that the wire type has at this moment are offered;
       // insulation and greatest size below are likewise picked under its present rating.
       type->set_TemperatureRating(anyIn(d, type->get_WireMaterial()->get_TemperatureRatings()));
     }},
    {"WireType.Insulation",
     [](Doer& d) {
       const auto type = d.one<WireType>();
       type->set_Insulation(anyIn(d, type->get_TemperatureRating()->get_InsulationTypes()));
     }},
    {"WireType.MaxSize",
     [](Doer& d) {
       const auto type = d.one<WireType>();
       type->set_MaxSize(anyIn(d, type->get_TemperatureRating()->get_WireSizes()));
     }},
    SETS(WireType, NeutralSize, d.perhaps() ? NeutralMode::UnbalancedCurrent : NeutralMode::HotConductorSize),
    {"WireType.Conduit",
     [](Doer& d) {
       const auto type = d.one<WireType>();
       // Conduits come from the settings and not from the rating, so a change of material has no
       // bearing on the choice.
       type->set_Conduit(anyIn(d, settingsOf(d)->get_WireConduitTypes()));
     }},
};
// The deeds rely on what addWireTypes has put into the model, so the two are handed over together.
static const Subject wireTypes("WireTypes", addWireTypes, toWireTypes);
