// Voltages, and the systems that bring them.
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/categories/Category.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using namespace Vantrel::Tarsil::Exceptions;

struct ElectricalSettings : TestModel {
  Ref<ElectricalSetting> setting = document->get_Settings()->get_ElectricalSetting();
};

TEST_F(ElectricalSettings, HaveVoltages) {
  // The count is taken before and after the edits. What the test adds it also removes, so the five
  // types that the model starts with must be five again at the end.
  EXPECT_EQ(setting->get_VoltageTypes()->get_Size(), 5);
  changed([&] {
    const Ref<VoltageType> own = setting->AddVoltageType("V120", 120, 110, 130);
    // The numbers are valid here, so the name alone can cause the refusal: "v120" meets "V120",
    // which shows that names are compared without regard to case.
    EXPECT_EQ(thrownBy<ArgumentException>([&] { setting->AddVoltageType("v120", 120, 110, 130); }).get_Message(),
              "A voltage type with the name has already existed in the project.");
    static constexpr const char* outside = "actualValue should be less than maxValue and more than minValue.";
    // With bounds of 110 and 130, 140 is too high and 100 too low. NaN compares false with any
    // bound, so it has to be refused expressly, and with the same message.
    for (const double wrong : {140.0, 100.0, std::nan("")})
      EXPECT_EQ(thrownBy<ArgumentException>([&] { setting->AddVoltageType("X", wrong, 110, 130); }).get_Message(),
                outside);
    // The order is actual, minimum, maximum. The actual value may equal the minimum, as 13800 does
    // here.
    own->SetVoltageValue(13800, 13800, 14000);
    EXPECT_NEAR(own->get_ActualValue(), 13800, 1e-9);
    EXPECT_NEAR(own->get_MaxValue(), 14000, 1e-9);
    EXPECT_THROW(setting->get_VoltageTypes()->Insert(own), InvalidOperationException);

    const auto system = setting->AddDistributionSysType("Own", ElectricalPhase::SinglePhase,
                                                        ElectricalPhaseConfiguration::Wye, 3, own, nullptr);
    // Wye was asked for, but a single phase system does not keep a configuration.
    EXPECT_EQ(system->get_ElectricalPhaseConfiguration(), ElectricalPhaseConfiguration::Undefined);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { setting->RemoveVoltageType(own); }).get_Message(),
              "Only voltage type which is not in use can be removed.");
    EXPECT_THROW(system->set_NumWires(4), ArgumentOutOfRangeException);
    // The system goes first, since it holds the voltage type, which cannot be removed while in
    // use.
    setting->RemoveDistributionSysType(system);
    setting->RemoveVoltageType(own);
  });
  EXPECT_EQ(setting->get_VoltageTypes()->get_Size(), 5);
}

TEST_F(ElectricalSettings, RefuseSystemsThatCannotBe) {
  using enum ElectricalPhase;
  using Configuration = ElectricalPhaseConfiguration;
  struct Row {
    ElectricalPhase phase;
    Configuration configuration;
    int wires;
    const char* message;
  };
  changed([&] {
    // The first row is wrong twice, in its wires and in its missing configuration, and the message
    // names the wires: these are checked first. The last phase is none of the enumeration, and its
    // message is empty.
    for (const Row& row :
         {Row{ThreePhase, Configuration::Undefined, 2, "Wire number can only be set to 3 or 4 when three phase."},
          {SinglePhase, Configuration::Wye, 4, "Wire number can only be set to 2 or 3 when single phase."},
          {ThreePhase, Configuration::Undefined, 4,
           "Electrical phase configuration must be defined in case of three phase.\nParameter name: phaseConfig"},
          {ElectricalPhase(2), Configuration::Wye, 4, ""}})
      EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] {
                  setting->AddDistributionSysType("X", row.phase, row.configuration, row.wires, nullptr, nullptr);
                }).get_Message(),
                row.message);
    // Of two wires one is live, so there is no second to measure against, and the voltage given is
    // not kept as line to line.
    const auto system = setting->AddDistributionSysType("X", SinglePhase, Configuration::Wye, 2,
                                                        *setting->get_VoltageTypes()->begin(), nullptr);
    EXPECT_FALSE(system->get_VoltageLineToLine()) << "there is one live wire";
  });
}
