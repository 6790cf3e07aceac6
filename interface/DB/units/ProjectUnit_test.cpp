/*
 * Checks the units settings through the interface: how units, rounding and symbol of one unit type
 * affect each other, what is refused and with which message, and that two FormatOptions for one
 * type show the same document. The last test turns to LabelUtils and the labels and errors it
 * gives for members of several enums. Each test gets a model from TestModel, and writes need a
 * started transaction.
 */
#include "interface/DB/units/ProjectUnit.h"
#include "engine/units/UnitsElem.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Two separate objects for the same unit type, so that a write through length can be looked for
// through other.
struct UnitsOfADocument : TestModel {
  Ref<ProjectUnit> units = first<ProjectUnit>();
  Ref<FormatOptions> length = units->get_FormatOptions(UT_Length), other = units->get_FormatOptions(UT_Length);
};

TEST_F(UnitsOfADocument, EachSettingChangesAlone) {
  Transaction t(document, "units");
  // The transaction exists but has not started. The units asked for must differ from the current
  // ones, since set_Units returns before writing when they are equal.
  EXPECT_THROW(length->set_Units(DUT_METERS), ModificationOutsideTransactionException);
  t.Start();
  EXPECT_EQ(length->get_Units(), DUT_FEET_FRACTIONAL_INCHES);
  length->set_Units(DUT_MILLIMETERS);
  EXPECT_EQ(length->get_Unitsymbol(), UST_MM) << "feet and inches had none to choose from";
  length->set_Rounding(5);
  length->set_Unitsymbol(UST_NONE);
  length->set_Units(DUT_METERS);
  // Changing units starts from fresh options, so the 5 chosen for millimetres is dropped, while
  // the chosen UST_NONE is carried along.
  EXPECT_EQ(length->get_Rounding(), 0.01) << "not 5 m";
  EXPECT_EQ(length->get_Unitsymbol(), UST_NONE);
  length->set_Units(DUT_MILLIMETERS);
  length->set_Rounding(5);
  EXPECT_EQ(length->get_Rounding(), 5);
  EXPECT_EQ(length->get_Unitsymbol(), UST_NONE);
  EXPECT_EQ(other->get_Rounding(), 5) << "both show the document";
  // Millimetres have no fixed list of roundings, so a negative step is turned into 1 instead of
  // being refused.
  length->set_Rounding(-3);
  EXPECT_EQ(length->get_Rounding(), 1);
  EXPECT_THROW(length->set_Units(DUT_SQUARE_METERS), ArgumentOutOfRangeException);
  EXPECT_THROW(length->set_Units(DisplayUnitType(999)), ArgumentOutOfRangeException);
  EXPECT_THROW(length->set_Unitsymbol(UST_M), ArgumentOutOfRangeException);
  EXPECT_EQ(length->get_Group(), UG_Common);

  const Ref<FormatOptions> angle = units->get_FormatOptions(UT_Angle), slope = units->get_FormatOptions(UT_Slope),
                           number = units->get_FormatOptions(UT_Number);
  angle->set_Units(DUT_DEGREES_AND_MINUTES);
  // The rounding that comes with the new units is not in their list, so the getter falls back to
  // the first entry.
  EXPECT_EQ(angle->get_Rounding(), 0.01) << "the first of those to choose from";
  EXPECT_THROW(angle->set_Rounding(0.5), InvalidOperationException);
  // Near enough to a listed value to be accepted, and read back as exactly that value.
  angle->set_Rounding(0.1 + 1e-12);
  EXPECT_EQ(angle->get_Rounding(), 0.1);
  EXPECT_THROW(angle->get_Unitsymbol(), InvalidOperationException);
  slope->set_Units(DUT_RATIO_12);
  // This ratio cannot do without its symbol, so none is refused here although millimetres and
  // metres accept it.
  EXPECT_THROW(slope->set_Unitsymbol(UST_NONE), ArgumentOutOfRangeException);
  EXPECT_THROW(number->get_Rounding(), InvalidOperationException);
  t.RollBack();
  // The same object shows the restored units because it asks the document each time.
  EXPECT_EQ(length->get_Units(), DUT_FEET_FRACTIONAL_INCHES);
  document->Close(false);
  // Only a weak pointer is held, so the object outlives the closed document but can no longer
  // reach it.
  EXPECT_THROW(length->get_Units(), InvalidObjectException);
}

TEST_F(UnitsOfADocument, AreRefusedWhereNothingIsMeasured) {
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { units->get_FormatOptions(UT_Custom); }).get_Message(),
            "The Application does not support this parameter!");
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { units->get_FormatOptions(UnitType(90)); }).get_Message(), "");
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { units->set_Name("x"); }).get_Message(),
            "Name could not be set because it must be unique!");
  changed([&] {
    // One character cannot serve as both decimal and grouping symbol; the refusal comes before
    // anything is edited, and the legal combination after it goes through.
    EXPECT_THROW(units->setDigitGroupingType(DST_DOT, DGST_DOT, DGA_THREE), ArgumentOutOfRangeException);
    units->setDigitGroupingType(DST_COMMA, DGST_SPACE, DGA_TWO);
  });
  EXPECT_EQ(units->get_DecimalSymbolType(), DST_COMMA);
  EXPECT_EQ(units->get_DigitGroupingAmount(), DGA_TWO);
}

using Labels = TestModel;
TEST_F(Labels, NameTheMembersOfVocabularies) {
  EXPECT_EQ(LabelUtils::GetLabelFor(BuiltInParameter::ALL_MODEL_MARK), String("Mark"));
  EXPECT_EQ(LabelUtils::GetLabelFor(BuiltInParameterGroup::PG_PHASING), String("Phasing"));
  EXPECT_EQ(LabelUtils::GetLabelFor(DUT_SQUARE_METERS), String("Square meters"));
  EXPECT_EQ(LabelUtils::GetLabelFor(UT_Length), String("Length"));
  // Generic, so that each call picks the GetLabelFor overload of its argument's type and returns
  // the text of the exception.
  const auto message = [](auto value) {
    return thrownBy<InvalidOperationException>([&] { LabelUtils::GetLabelFor(value); }).get_Message();
  };
  EXPECT_EQ(message(BuiltInParameter::INVALID), "Cannot find the BuiltInParameter INVALID.");
  // A number without a name in the enum appears in the message as the number itself.
  EXPECT_EQ(message(BuiltInParameter(-5)), "Cannot find the BuiltInParameter -5.");
  EXPECT_EQ(message(ParameterType::Invalid), "Failed to get user-visible name for the ParameterType Invalid.");
  EXPECT_EQ(message(UnitType(90)), "Cannot find the information for the UnitType 90.");
  using enum Analysis::gbXMLBuildingType;
  EXPECT_EQ(LabelUtils::GetLabelFor(TownHall, document), String("Town hall"));
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { LabelUtils::GetLabelFor(TownHall, nullptr); }).get_ParamName(),
            "doc");
  // These two members stand for no building type, so they have no label and are named in the error
  // instead.
  for (const auto& [none, name] :
       {std::pair(NoBuildingType, "NoBuildingType"), {NoOfBuildingTypes, "NoOfBuildingTypes"}})
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { LabelUtils::GetLabelFor(none, document); }).get_Message(),
              "Cannot find the gbXMLBuildingType " + std::string(name) + ".");
}
