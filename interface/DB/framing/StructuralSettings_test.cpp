/*
 * Checks that settings wrappers of one document share their values, that they end with Dispose or
 * with the document, and that values which cannot be are refused. Writes run inside changed, since
 * a setter outside a transaction throws.
 */
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Structure::StructuralSettings;

namespace {

TEST_F(TestModel, StructuralSettingsAreOneObjectOfTheDocument) {
  const auto one = StructuralSettings::GetStructuralSettings(document),
             other = StructuralSettings::GetStructuralSettings(document);
  EXPECT_NE(one.ptr(), other.ptr());
  // In feet: 1/96 is an eighth of an inch, and 1/24 below is half an inch.
  EXPECT_DOUBLE_EQ(one->get_SymbolicCutbackForBrace(), 1.0 / 96);
  EXPECT_DOUBLE_EQ(one->get_BoundaryConditionAreaAndLineSymbolSpacing(), 1.0 / 24);
  EXPECT_DOUBLE_EQ(one->get_AnalyticalModelHorizontalAutofixTolerance(), 1);
  EXPECT_TRUE(one->get_ShowBraceAbove() && one->get_AnalyticalModelCheckInstability());
  EXPECT_FALSE(one->get_AnalyticalModelAutoCheckConsistency());
  changed([&] {
    one->set_ShowBraceBelow(false);
    one->set_AnalyticalModelAdjustmentTolerance(0);
  });
  // Written through one wrapper and read through the other.
  EXPECT_FALSE(other->get_ShowBraceBelow());
  EXPECT_EQ(other->get_AnalyticalModelAdjustmentTolerance(), 0);

  // Dispose ends this wrapper alone. The other one lasts until the document closes, and then fails
  // with a different message.
  one->Dispose();
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { one->get_ShowBraceAbove(); }).get_Message(),
            "Object is not valid anymore (or yet).");
  const auto before = document->native().undoNames().size();
  document->Close(false);
  EXPECT_GT(before, 0U);
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { other->get_ShowBraceAbove(); }).get_Message(),
            "Object has not been initialized yet.");
}

TEST_F(TestModel, StructuralSettingsRefuseWhatCannotBe) {
  const auto settings = StructuralSettings::GetStructuralSettings(document);
  EXPECT_THROW(settings->set_ShowBraceAbove(false), ModificationOutsideTransactionException);
  changed([&] {
    for (const double length : {-1.0, -1e200, 1e200, std::nan("")})
      EXPECT_THROW(settings->set_AnalyticalModelDiscrepancyTolerance(length), ArgumentException) << length;
    EXPECT_THROW(settings->set_BraceAboveSymbol(doorType->get_Id()), ArgumentException);
    // An id made from nullptr counts as a missing argument and throws, whereas the default id on
    // the next line clears the symbol.
    EXPECT_THROW(settings->set_BraceAboveSymbol(ElementId(nullptr)), ArgumentNullException);
    settings->set_BraceAboveSymbol(ElementId());
  });
  // Still 1 after four refused lengths.
  EXPECT_EQ(settings->get_AnalyticalModelDiscrepancyTolerance(), 1);
  EXPECT_THROW(StructuralSettings::GetStructuralSettings(nullptr), ArgumentNullException);
  // A family has no such settings, so the result is null and nothing is thrown.
  EXPECT_FALSE(StructuralSettings::GetStructuralSettings(newFamilyOf(BuiltInCategory::OST_Furniture)));
}

}  // namespace
