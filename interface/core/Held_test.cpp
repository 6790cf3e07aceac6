/*
 * Tests how long public references stay usable: an element, a part held by owner and index, and a
 * native object owned outright. Their end is brought about by undo, Dispose, closing the document
 * or release on another thread, and the two exception messages tell a missing object from a
 * disposed reference. Deletion is checked to wait until the engine's own thread collects what was
 * dropped.
 */
#include "interface/core/Held.h"
#include <gtest/gtest.h>
#include <thread>
#include "interface/testing/testModel.h"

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
  document->Close(false);
  EXPECT_THROW(other->get_Width(), InvalidObjectException);
}

struct NativeLayer : eng::Layer {
  static const eng::Layer* find(const eng::WallType& owner, int index) {
    // Null for an index past the end is what a part reports as not initialized yet.
    return index < owner.layers.size() ? &owner.layers[index] : nullptr;
  }
};
struct TestLayer : PartOf<TestLayer, WallType, int> {
  using Engine = NativeLayer;
  using PartOf::PartOf;
  double get_Width() const { return get<&Engine::width>(this); }
  void set_Width(double width) { set<&Engine::width>(this, ARG(width)); }
};

TEST_F(HeldObjects, APartLivesWhileItsOwnerHasIt) {
  const auto& type = static_cast<const eng::WallType&>(wallType->native());
  const auto last = New<TestLayer>(wallType, type.layers.size() - 1);
  EXPECT_THROW(last->set_Width(2), ModificationOutsideTransactionException);
  changed([&] { last->set_Width(2); });
  EXPECT_EQ(last->get_Width(), 2);
  EXPECT_TRUE(document->native().undo());
  EXPECT_DOUBLE_EQ(last->get_Width(), 0.5);

  // The part keeps its index, not an address: once the list is shorter the index finds nothing,
  // and after undo the same reference reads 0.5 again.
  changed([&] { document->native().edit(type)->layers.shrink(1); });
  const auto message = [&] { return thrownBy<InvalidObjectException>([&] { last->get_Width(); }).get_Message(); };
  EXPECT_EQ(message(), "Object has not been initialized yet.");
  EXPECT_TRUE(document->native().undo());
  EXPECT_DOUBLE_EQ(last->get_Width(), 0.5);
  last->Dispose();
  EXPECT_EQ(message(), "Object is not valid anymore (or yet).");
}

TEST_F(HeldObjects, OnlyTheEnginesThreadDeletes) {
  static int alive = 0;
  struct Native {
    Native() { ++alive; }
    ~Native() { --alive; }
  };
  const auto dropElsewhere = [] {
    auto held = New<Owning<Native>>(Vantrel::Owner(new Native));
    // The last reference goes on a thread that may not delete, so the object has to wait and alive
    // stays 1.
    std::thread([&] { held = nullptr; }).join();
  };
  dropElsewhere();
  EXPECT_EQ(alive, 1);
  std::thread([] { apiForceGarbageCollection(); }).join();
  EXPECT_EQ(alive, 1) << "this is not the engine's thread";
  application->PurgeReleasedAPIObjects();
  EXPECT_EQ(alive, 0);
  for (int i = 0; i < 1000; ++i) dropElsewhere();  // there is always room
  EXPECT_EQ(alive, 1000);
  { APIControlScope scope; }
  // A control scope on the engine's thread collects like PurgeReleasedAPIObjects: all 1000 waiting
  // objects are gone after it.
  EXPECT_EQ(alive, 0);
  auto held = New<Owning<Native>>(Vantrel::Owner(new Native));
  held->Dispose();
  EXPECT_EQ(alive, 0) << "at once on the engine's thread";
  // Disposing twice is allowed; afterwards native() throws instead of giving a dangling pointer.
  held->Dispose();
  EXPECT_THROW(held->native(), InvalidObjectException);
}

TEST_F(HeldObjects, ATransactionDroppedOnAnotherThreadWaitsForTheEngine) {
  auto t = New<Transaction>(document, "lost");
  t->Start();
  // The transaction is still started when its last reference goes, so ending it must be put off
  // until the scope below.
  std::thread([&] { t = nullptr; }).join();
  EXPECT_TRUE(document->get_IsModifiable()) << "still open: only the engine's thread may end it";
  { APIControlScope scope; }
  EXPECT_FALSE(document->get_IsModifiable());
  const Ref<Transaction> disposed = New<Transaction>(document);
  disposed->Dispose();
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { disposed->Start(); }).get_Message(),
            "Object is not valid anymore (or yet).");
}
