/*
 * Pins the ids of built-in failures to fixed texts and checks how ids and message keys compare.
 * The first test compares a table of known ids, then counts the rows of the failure vocabulary by
 * id, so that two rows which come to share one by mistake are noticed. The other tests cover
 * equality and the empty values made from nullptr.
 */
#include <gtest/gtest.h>
#include <map>
#include "runtime/Exceptions.h"
#include "runtime/failures/BuiltInFailures.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Add-ins and stored settings know these ids.
TEST(BuiltInFailures, KeepTheirIds) {
  using Built = BuiltInFailures;
  const struct {
    const FailureDefinitionId& id;
    const char* guid;
  } given[] = {
      {Built::AnalyticalModelFailures::AnalyticalBeamSlabWarning, "2a7a74a0-f0b0-44dc-a5df-7de0663bf340"},
      {Built::ArrayFailures::IdenticalGeometryCopiesInArray, "b11aa9ab-aad2-4dcc-b7d4-f00249154052"},
      {Built::ConversionFailures::UndefinedFluidUnit, "25ca7704-ed39-4679-8394-f194df81dbf3"},
      {Built::FluidFailures::UndefinedFluidUnit, "25ca7704-ed39-4679-8394-f194df81dbf3"},
      {Built::EditingFailures::WorksetHasChangedInCentralFile, "ba89db97-4493-4912-b42e-93b17ae5b769"},
      {Built::EditingFailures::WorksetNoneditableCozAdvanced, "ba89db97-4493-4912-b42e-93b17ae5b769"},
      {Built::ArrayFailures::RadiusTooSmall, "3192c0ba-67a5-578c-87be-c0dad80692e9"},  // follows from its name
  };
  for (const auto& [id, guid] : given) EXPECT_EQ(id.get_Guid().ToString(), guid);
  EXPECT_TRUE(Built::ConversionFailures::UndefinedFluidUnit == Built::FluidFailures::UndefinedFluidUnit);

  // The vocabulary is read as a list: ROW counts each row under its id, and the two other macros
  // expand to nothing. ROW names a member of BuiltInFailures, so a row without one does not
  // compile.
  std::map<Guid, int> rows;
#define FAILURES(group)
#define END
#define ROW(severity, group, name, ...) ++rows[Built::group::name.get_Guid()];
#include "runtime/vocabulary/failures.inc"
  for (const auto& [id, count] : rows) {
    // Positions in given count here: entries 2 and 4 hold the ids that two names share, so new
    // entries go behind them.
    const bool isShared = id.ToString() == given[2].guid || id.ToString() == given[4].guid;
    EXPECT_EQ(count, isShared ? 2 : 1) << id.ToString();
  }
}

TEST(FailureDefinitionId, ComparesByItsGuid) {
  const Guid guid = Guid::NewGuid();
  const FailureDefinitionId none = nullptr;
  EXPECT_TRUE(FailureDefinitionId(guid) == FailureDefinitionId(guid));
  EXPECT_TRUE(FailureDefinitionId(guid) != FailureDefinitionId(Guid::NewGuid()));
  EXPECT_TRUE(none == nullptr);
  EXPECT_TRUE(none != FailureDefinitionId(guid));
}

TEST(FailureMessageKey, NamesOneFailureOrNone) {
  const FailureMessageKey a(1), b(2), none = nullptr;
  EXPECT_TRUE(a.IsValid() && !FailureMessageKey().IsValid() && !none.IsValid());
  EXPECT_TRUE(a == FailureMessageKey(1) && a.IsEqual(FailureMessageKey(1)) && a != b && a != none && none == nullptr);
  // Equals answers false for an empty key, while IsEqual throws for it.
  EXPECT_FALSE(a.Equals(none));
  EXPECT_EQ(none.GetHashCode(), -1);
  EXPECT_THROW(a.IsEqual(none), Exceptions::ArgumentNullException);
}
