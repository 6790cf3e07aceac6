#include "interface/core/Held.h"
#include <gtest/gtest.h>
#include <thread>
#include "interface/core/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using HeldObjects = TestModel;

TEST_F(HeldObjects, AWallThatDiesAndComesBack) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const auto message = [&] { return thrownBy<InvalidObjectException>([&] { wall->get_Width(); }).get_Message(); };
  EXPECT_TRUE(document->native().undo());
  EXPECT_EQ(message(), "Object has not been initialized yet.");
  EXPECT_TRUE(document->native().redo());
  EXPECT_DOUBLE_EQ(wall->get_Width(), 14.0 / 12);
  wall->Dispose();
  EXPECT_EQ(message(), "Object is not valid anymore (or yet).");
  const Ref<Wall> other = as<Wall>(document->get_Element(wall->orderInSets()));
  document->Close();
  EXPECT_THROW(other->get_Width(), InvalidObjectException);
}

TEST_F(HeldObjects, ATransactionDroppedOnAnotherThreadWaitsForTheEngine) {
  auto t = New<Transaction>(document, "lost");
  t->Start();
  std::thread([&] { t = nullptr; }).join();
  EXPECT_TRUE(document->get_IsModifiable()) << "still open: only the engine's thread may end it";
  { APIControlScope scope; }
  EXPECT_FALSE(document->get_IsModifiable());
  const Ref<Transaction> disposed = New<Transaction>(document);
  disposed->Dispose();
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { disposed->Start(); }).get_Message(),
            "Object is not valid anymore (or yet).");
}
