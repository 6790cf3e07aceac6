// How much of what is connected is needed at once.
#include "interface/DB/demand/ElectricalDemand.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB::Electrical;
using namespace Vantrel::Tarsil::Exceptions;
using DemandFactor = ElectricalDemandFactorDefinition;
using Value = ElectricalDemandFactorValue;
using enum ElectricalDemandFactorRule;

struct Demands : TestModel {
  static Ref<Value> unlimited(double from, double factor) {
    // The upper limit starts equal to the lower one, which keeps the range valid until it is made
    // unlimited.
    const auto value = New<Value>(from, from, factor);
    value->SetMaxRangeToUnlimited();
    return value;
  }
};

TEST_F(Demands, FollowTheirRule) {
  struct Row {
    ElectricalDemandFactorRule rule;
    std::vector<Ref<Value>> values;
    double numberOrLoad, factor;
  };
  // The two load ranges meet at 10000, and the first row expects the lower one to win there. Per
  // portion, 20000 gives (10000 × 1 + 10000 × 0.5) / 20000 = 0.75. For counts, 10 gives (4 × 1 + 6
  // × 0.8) / 10 = 0.88, and 20 gives (4 + 4.8 + 10) / 20 = 0.94, as what lies beyond the last
  // range counts in full.
  const std::vector<Ref<Value>> loads{New<Value>(0, 10000, 1), unlimited(10000, 0.5)},
      counts{New<Value>(1, 4, 1), New<Value>(5, 10, 0.8)};
  const auto definition = changed([&] { return DemandFactor::Create(document, "Own"); });
  for (const Row& row : {Row{LoadTable, loads, 10000, 1},
                         {LoadTable, loads, 20000, 0.5},
                         {LoadTablePerPortion, loads, 20000, 0.75},
                         {LoadTablePerPortion, loads, 0, 1},
                         {QuantityTablePerPortion, counts, 10, 0.88},
                         {QuantityTablePerPortion, counts, 20, 0.94},
                         {QuantityTable, counts, 7, 0.8},
                         {QuantityTable, counts, 11, 1},
                         {Constant, counts, 7, 1}}) {
    // One definition serves all rows, so rule and ranges are both replaced each time.
    changed([&] {
      definition->set_RuleType(row.rule);
      definition->SetValues(row.values);
    });
    // The portions are sums and quotients of doubles, hence a tolerance.
    EXPECT_NEAR(definition->GetApplicableDemandFactor(row.numberOrLoad), row.factor, 1e-12) << int(row.rule);
  }
}

TEST_F(Demands, HaveCopiesOfTheirRanges) {
  const auto definition = changed([&] { return DemandFactor::Create(document, "Own"); });
  const auto value = New<Value>(0, 10, 0.5);
  changed([&] {
    definition->AddValue(value);
    definition->AddValue(New<Value>(0, 10, 0.9));  // that range has its factor
    EXPECT_THROW(definition->AddValue(New<Value>(2, 1, 1)), ArgumentException);
    EXPECT_THROW(definition->AddValue(New<Value>(0, 1, std::nan(""))), ArgumentException);
    EXPECT_THROW(definition->AddValue(nullptr), ArgumentNullException);
    EXPECT_THROW(DemandFactor::Create(document, "Own"), ArgumentException);
  });
  // Neither the object that was added nor one that was handed out is shared with the definition,
  // so the factor stays 0.5.
  value->set_Factor(0.1);
  definition->GetValues()[0]->set_Factor(0.2);
  EXPECT_EQ(definition->GetValuesCount(), 1);
  EXPECT_EQ(definition->GetApplicableDemandFactor(5), 0.5);
  value->Dispose();
  EXPECT_THROW(value->get_Factor(), InvalidObjectException);
}

TEST_F(Demands, NeedNoDocument) {
  const auto alone = New<DemandFactor>();
  // No changed() is needed around these edits, since the private model keeps its own transaction
  // open.
  alone->AddValue(New<Value>(0, 10, 0.5));
  alone->set_RuleType(LoadTable);
  EXPECT_EQ(alone->GetApplicableDemandFactor(5), 0.5);
}

TEST_F(Demands, BelongToKindsOfLoads) {
  const auto kind = changed([&] { return ElectricalLoadClassification::Create(document, "Own"); });
  const auto factor = changed([&] { return DemandFactor::Create(document, "Own"); });
  changed([&] {
    kind->set_DemandFactorId(factor->get_Id());
    kind->set_SpaceLoadClass(ElectricalLoadClassificationSpace::Lighting);
    // The id must be that of a demand factor definition; a classification's own id is refused.
    EXPECT_THROW(kind->set_DemandFactorId(kind->get_Id()), ArgumentException);
  });
  EXPECT_EQ(kind->get_DemandFactorId(), factor->get_Id());
  EXPECT_FALSE(kind->get_Motor());
  changed([&] { document->Delete(factor); });
  // Deleting the definition resets the link to the invalid id instead of leaving it dangling.
  EXPECT_EQ(kind->get_DemandFactorId(), DB::ElementId());
}
