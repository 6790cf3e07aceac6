/*
 * Tests annotation symbols from placing to deletion: their type, their leaders, their copies, and
 * what the makers refuse. The fixture builds one annotation type directly in the engine's model,
 * and both tests place symbols with it in the fixture's first view.
 */
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "engine/families/Family.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct Symbols : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<View> view = first<View>();
  // The symbol gets its category through familyId, so the family has to have its category before
  // the symbol is wrapped: the category decides that it becomes an AnnotationSymbolType.
  const Ref<AnnotationSymbolType> type = changed([&] {
    eng::ADocument& model = document->native();
    const auto family = model.add<eng::Family>();
    family->category = BuiltInCategory::OST_GenericAnnotation;
    const auto symbol = model.add<eng::FamilySymbol>();
    symbol->familyId = family->id();
    symbol->name = "North arrow";
    return wrap<AnnotationSymbolType>(&*symbol);
  });
};

TEST_F(Symbols, StandInOneViewAndHaveLeaders) {
  ASSERT_TRUE(type);
  EXPECT_EQ(document->get_AnnotationSymbolTypes()->get_Size(), 1);
  const Ref<AnnotationSymbol> symbol = changed([&] { return create->NewAnnotationSymbol({4, 4, 0}, type, view); });
  EXPECT_EQ(symbol->get_AnnotationSymbolType()->get_Name(), String("North arrow"));
  // Fetched by id, the element must still come back as an AnnotationSymbol, not as a plain
  // FamilyInstance.
  EXPECT_EQ(as<AnnotationSymbol>(document->get_Element(symbol->get_Id()))->get_Id(), symbol->get_Id());
  EXPECT_EQ(symbol->get_AsFamilyInstance()->get_Id(), symbol->get_Id());
  Transaction t(document, "leaders");
  t.Start();
  EXPECT_THROW(symbol->removeLeader(), InvalidOperationException);
  symbol->addLeader();
  symbol->addLeader();
  // Items count from 0, so this is the second leader, the one that removeLeader takes away below.
  const Ref<Leader> leader = symbol->get_Leaders()->get_Item(1);
  // The symbol stands at x = 4, so a new leader ends to the left of it.
  EXPECT_LT(leader->get_End().get_X(), 4);
  leader->set_End({1, 1, 0});
  // Copied after the end was moved, so the copy has to bring the moved end along.
  const Ref<AnnotationSymbol> copy = symbol->duplicate();
  EXPECT_TRUE(copy->get_Leaders()->get_Item(1)->get_End().IsAlmostEqualTo({1, 1, 0}));
  symbol->removeLeader();
  EXPECT_EQ(symbol->get_Leaders()->get_Size(), 1);
  // The wrapper outlives its leader, but using it throws. The copy has leaders of its own and
  // keeps both.
  EXPECT_THROW(leader->get_End(), InvalidObjectException);
  EXPECT_EQ(copy->get_Leaders()->get_Size(), 2);
  // Kept beforehand, because the copy goes with its view and can't be asked afterwards.
  const ElementId id = copy->get_Id();
  document->Delete(Ref<Element>(view));
  EXPECT_FALSE(document->get_Element(id));
}

TEST_F(Symbols, AreFlatAndNeedAFlatView) {
  Transaction t(document, "symbols");
  t.Start();
  // Gives the name of the parameter that the exception blames, so each case shows which argument
  // was refused.
  const auto nameOf = [](auto make) { return thrownBy<ArgumentException>(make).get_ParamName(); };
  EXPECT_EQ(nameOf([&] { create->NewAnnotationSymbol({}, type, first<View3D>()); }), "specView");
  EXPECT_EQ(nameOf([&] { create->NewFamilyInstance(XYZ(), doorType, view); }), "symbol");
  EXPECT_EQ(nameOf([&] { create->NewAnnotationSymbol({}, nullptr, view); }), "symbol");
  EXPECT_EQ(nameOf([&] { create->NewAnnotationSymbol({}, type, nullptr); }), "specView");
  // Without a view the type itself is fine but the call is not, hence a different exception.
  EXPECT_THROW(create->NewFamilyInstance(XYZ(), type, Structure::StructuralType::NonStructural),
               InvalidOperationException);
}
