/*
 * Holds the shared checks to their exact texts, exception types and limits. The first test
 * provokes those that throw, with the document outside and then inside a change; the second asks
 * those that return a value, at the edges of the range of double and with a list that contains a
 * null.
 */
#include "interface/core/checks.h"
#include <gtest/gtest.h>
#include <limits>
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Checks = TestModel;

TEST_F(Checks, RefuseWithTheirTexts) {
  // Joins function and message, so that one comparison covers both. It catches the common base
  // class, which is why the exact kinds are checked with EXPECT_THROW further down.
  const auto refusal = [](auto f) {
    const auto x = thrownBy<ApplicationException>(f);
    return x.get_FunctionId().get_Function() + ": " + x.get_Message();
  };
  const eng::ADocument& idle = document->native();
  EXPECT_EQ(refusal([&] { validateCanModifyDocument(idle); }),
            "APIUtility::validateCanModifyDocument: The document is not modifiable.");
  EXPECT_EQ(refusal([&] { validateCanModifyDocument(idle, "Not now."); }),
            "APIUtility::validateCanModifyDocument: Not now.");
  // The same document that was refused above must pass once a change is under way.
  changed([&] { validateCanModifyDocument(idle); });

  const std::string empty = "APIUtility::verifyStringArgumentIsNotNullOrEmpty: ";
  EXPECT_EQ(refusal([] { verifyStringArgumentIsNotNullOrEmpty("   ", "name"); }),
            empty + "The value cannot be empty.\nParameter name: name");
  EXPECT_EQ(refusal([] { verifyStringArgumentIsNotNullOrEmpty(nullptr, "name"); }),
            empty + "Value cannot be null.\nParameter name: name");
  // No macro is needed: an exception that escapes fails the test.
  verifyStringArgumentIsNotNullOrEmpty(" x", "name");

  const std::string error = "APIUtility::errToExceptionHandler: ";
  errToExceptionHandler(eng::Err::None);
  EXPECT_EQ(refusal([] { errToExceptionHandler(eng::Err(7)); }),
            error + "The input curve loop does not lie in a  plane.");
  EXPECT_THROW(errToExceptionHandler(eng::Err(5)), ArgumentException);
  EXPECT_THROW(errToExceptionHandler(eng::Err(95)), InvalidOperationException);
  EXPECT_EQ(refusal([] { errToExceptionHandler(eng::Err(42)); }), error + "Unexpected internal error: code 42.");
}

TEST_F(Checks, KnowValuesAndNames) {
  using Limits = std::numeric_limits<double>;
  // The largest finite values count as bad here, although they are ordinary numbers to
  // IsDoubleNanOrInfinity below.
  for (const double bad : {Limits::max(), -Limits::max(), Limits::infinity(), -Limits::infinity(), Limits::quiet_NaN()})
    EXPECT_FALSE(isDoubleParameterValid(bad)) << bad;
  for (const double good : {0.0, -1e300, Limits::denorm_min()}) EXPECT_TRUE(isDoubleParameterValid(good)) << good;

  EXPECT_TRUE(APIBasicTypesHelper::IsDoubleNanOrInfinity(-Limits::infinity()));
  EXPECT_FALSE(APIBasicTypesHelper::IsDoubleNanOrInfinity(Limits::max()));

  // The null in front proves that the search skips empty entries instead of asking them for a
  // name.
  const std::vector<Ref<DB::Element>> elements = {nullptr, level, wallType};
  EXPECT_EQ(findElementByName(elements, "level 1"), Ref<DB::Element>(level));
  // Without a match the search returns a default reference, which converts to false.
  EXPECT_FALSE(findElementByName(elements, "Level 2"));
}
