// What wires are made of, and which of them circuits get.
#include "interface/DB/circuits/WireType.h"
#include "engine/circuits/QynWireType.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using namespace Vantrel::Tarsil::Exceptions;

// Each test starts from a material and a rating of its own, copied from the first ones listed.
struct WireTypes : TestModel {
  Ref<ElectricalSetting> setting = document->get_Settings()->get_ElectricalSetting();
  Ref<WireMaterialType> material;
  Ref<TemperatureRatingType> rating;
  Ref<WireType> type;
  // Of 14, 12, 10 and 8 for 15, 20, 30 and 50 amperes.
  void SetUp() override {
    changed([&] {
      material = setting->AddWireMaterialType("Own", *setting->get_WireMaterialTypes()->begin());
      // Collected before the new rating is added, so that it isn't among those removed and no set
      // is walked while it shrinks.
      std::vector<Ref<TemperatureRatingType>> others;
      for (const Ref<TemperatureRatingType>& r : material->get_TemperatureRatings()) others.push_back(r);
      // Has to come before the removals, since a material refuses to give up its last rating.
      rating = material->AddTemperatureRatingType("Own", others[0]);
      for (const auto& other : others) material->RemoveTemperatureRatingType(other);
      // The copied sizes stay in the table, only out of use. A rating refuses a name or an
      // ampacity that it already has, so the four added below need ones that the base lacks.
      for (const Ref<WireSize>& size : rating->get_WireSizes()) size->set_InUse(false);
      for (const auto& [size, ampacity] : {std::pair("W14", 1015), {"W12", 1020}, {"W10", 1030}, {"W8", 1050}})
        rating->AddWireSize(size, ampacity, 0.01);
    });
  }
};

TEST_F(WireTypes, AreChosenFromTheTable) {
  using eng::WireDemand;
  eng::ADocument& model = document->native();
  const auto& table = *eng::QynWireSizesElem::find(model);
  const auto& wire = *model.only<eng::QynWireType>();
  changed([&] {
    // Temperatures are kelvins here, not the degrees Fahrenheit of the interface: 303.15 is 86
    // Fahrenheit.
    eng::WireTemperatureRatingInfo rows{
        {{"14", 15}, {"12", 20}, {"10", 30}, {"8", 50}}, {}, {{303.15, 1}, {313.15, 0.88}}};
    const auto edit = model.edit(table);
    edit->materials[wire.materialId].ratings[wire.temperatureRatingId] = rows;
    edit->materials[wire.materialId].grounds = {{20, "12"}, {60, "10"}};
    model.edit(wire)->maxConductorSize = "8";
  });
  struct Row {
    double kelvins;
    WireDemand demand;
    const char* wires;
  };
  // At 303.15 the factor is 1: 20 amperes take #12, while 60 exceed the 50 of #8, the greatest
  // size allowed, and become two sets of 30 on #10. At 310 the row for 313.15 holds: #12 keeps 20
  // x 0.88 = 17.6, too little, and #10 keeps 26.4. The ground goes by the 20 amperes uncorrected
  // and stays #12.
  for (const Row& row : {Row{303.15, {20, 1}, "1-#12, 1-#12, 1-#12"},
                         {303.15, {60, 3}, "2 x (3-#10, 1-#10, 1-#10)"},
                         {310, {20, 3}, "3-#10, 1-#10, 1-#12"},
                         {303.15, {1e200, 3}, nullptr}}) {
    changed([&] { model.edit(table)->ambientTemperature = row.kelvins; });
    const auto wires = chooseWires(wire, row.demand);
    // Null becomes an empty text on both sides, so a demand that gets no wires matches the nullptr
    // of its row.
    EXPECT_EQ(wires ? wires->getText() : "", row.wires ? row.wires : "");
  }
}

TEST_F(WireTypes, BeginWithWhatTheirBaseHas) {
  EXPECT_EQ(material->get_TemperatureRatings()->get_Size(), 1);
  EXPECT_EQ(rating->get_MaterialType()->get_Id(), material->get_Id());
  // SetUp adds no factors, so these come from the base.
  EXPECT_FALSE(rating->get_CorrectionFactors()->get_IsEmpty());
  changed([&] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { material->RemoveTemperatureRatingType(rating); }).get_Message(),
              "This temperature rating type can't be removed because this is the last one.");
    EXPECT_THROW(material->set_Name("Other"), InvalidOperationException);
    // Clashes with W12 by name; the next line has a new name but the 1020 amperes of W12.
    EXPECT_THROW(rating->AddWireSize("w12", 7, 0.01), ArgumentException) << "in whichever case";
    EXPECT_THROW(rating->AddWireSize("W1", 1020, 0.01), ArgumentException);
    EXPECT_THROW(rating->AddWireSize("W1", 7, HUGE_VAL), ArgumentOutOfRangeException);
    EXPECT_THROW(material->AddGroundConductorSize(1'000'000'000'001, "X"), ArgumentException);
    // The limit itself is accepted, one ampere more is not.
    EXPECT_EQ(material->AddGroundConductorSize(1'000'000'000'000, "X")->get_Ampacity(), 1'000'000'000'000);
    EXPECT_THROW(rating->AddCorrectionFactor(86, 0.5), ArgumentException);
    EXPECT_EQ(rating->AddCorrectionFactor(500, 0.5)->get_Temperature(), 500);
  });
}

TEST_F(WireTypes, ForgetTheRowsOfWhatIsRemoved) {
  const auto second = changed([&] { return material->AddTemperatureRatingType("Second", rating); });
  Ref<WireSize> size;
  for (const Ref<WireSize>& s : second->get_WireSizes())
    if (s->get_Size() == String("W12")) size = s;
  EXPECT_EQ(size->get_Ampacity(), 1020);
  changed([&] { material->RemoveTemperatureRatingType(second); });
  EXPECT_THROW(size->get_Ampacity(), InvalidObjectException);
  // The handle taken before the removal reads its row again after the undo, so it can't depend on
  // the row object that was destroyed.
  document->native().undo();
  EXPECT_EQ(size->get_Ampacity(), 1020);
}

TEST_F(WireTypes, FollowTheirMaterial) {
  const auto insulation = changed([&] { return rating->AddInsulationType("Own coat"); });
  // Searches the rating afresh at each call and gives a null reference where no size has that
  // name.
  const auto sizeOf = [&](const char* name) {
    for (const Ref<WireSize>& s : rating->get_WireSizes())
      if (s->get_Size() == String(name)) return s;
    return Ref<WireSize>();
  };
  const Ref<WireType> wire = changed([&] {
    return setting->AddWireType("Own", material, rating, insulation, sizeOf("W10"), 1, false,
                                NeutralMode::UnbalancedCurrent, *setting->get_WireConduitTypes()->begin());
  });
  EXPECT_EQ(wire->get_MaxSize()->get_Size(), String("W10"));
  EXPECT_FALSE(wire->get_NeutralRequired());
  EXPECT_EQ(wire->get_Insulation()->get_Name(), String("Own coat"));
  changed([&] {
    EXPECT_THROW(setting->RemoveWireMaterialType(material), InvalidOperationException);
    sizeOf("W8")->set_InUse(false);
    EXPECT_EQ(thrownBy<ArgumentException>([&] { wire->set_MaxSize(sizeOf("W8")); }).get_Message(),
              "The wire size can't be used in sizing. Please modify its property before use it.");
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { rating->RemoveWireSize(sizeOf("W10")); }).get_Message(),
              "Only wire size which is not in use can be removed.");
    for (const double wrong : {-0.5, HUGE_VAL, std::nan("")})
      EXPECT_THROW(wire->set_NeutralMultiplier(wrong), ArgumentException);
    // The wire's rating isn't found under this material, so rating, insulation and greatest size
    // all have to be replaced.
    wire->set_WireMaterial(*setting->get_WireMaterialTypes()->begin());
  });
  EXPECT_NE(wire->get_TemperatureRating()->get_Id(), rating->get_Id()) << "the first one there";
  // No value is expected of these two calls: they only have to succeed, since an exception would
  // fail the test.
  wire->get_MaxSize();
  wire->get_Insulation();
}
