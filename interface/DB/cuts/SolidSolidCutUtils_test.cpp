#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Cuts = SolidSolidCutUtils;

namespace {

// Two cubes of 10 feet, walls that join nobody; the second covers half of the first.
struct Cubes : TestModel {
  Ref<Wall> cube(double x) {
    const auto made = document->get_Create()->NewWall(Line::get_Bound({x, 5, 0}, {x + 10, 5, 0}), wallType, level, 10,
                                                      0, false, false);
    for (const int end : {0, 1}) WallUtils::DisallowWallJoinAtEnd(made, end);
    return made;
  }
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
};

TEST_F(Cubes, OneCutsTheOther) {
  Ref<Wall> a, b;
  changed([&] {
    wallType->SetCompoundStructure(
        CompoundStructure::CreateSingleLayerCompoundStructure(MaterialFunctionAssignment::Structure, 10, ElementId()));
    a = cube(0), b = cube(5);
  });
  CutFailureReason reason;
  EXPECT_TRUE(Cuts::CanElementCutElement(b, a, reason));
  changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
  EXPECT_NEAR(volume(a), 500, 1e-6);
  EXPECT_NEAR(volume(b), 1000, 1e-6);
  EXPECT_FALSE(Cuts::CanElementCutElement(b, a, reason));
  EXPECT_EQ(reason, CutFailureReason::CutAlreadyExists);
  EXPECT_FALSE(Cuts::CanElementCutElement(a, b, reason));
  EXPECT_EQ(reason, CutFailureReason::OppositeCutExists);
  EXPECT_FALSE(Cuts::CanElementCutElement(a, a, reason));
  EXPECT_EQ(reason, CutFailureReason::CutNotAppropriateForElements);
  EXPECT_FALSE(Cuts::IsAllowedForSolidCut(level));
  bool first;
  EXPECT_TRUE(Cuts::CutExistsBetweenElements(a, b, first));
  EXPECT_FALSE(first);
  EXPECT_EQ(Cuts::GetCuttingSolids(a), std::vector{b->get_Id()});
  EXPECT_EQ(Cuts::GetSolidsBeingCut(b), std::vector{a->get_Id()});
  EXPECT_EQ(thrownBy<Exceptions::InvalidOperationException>([&] {
              changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
            }).get_Message(),
            "Failed to add solid-solid cut for the two elements");
  changed([&] { Cuts::RemoveCutBetweenSolids(document, a, b); });
  EXPECT_NEAR(volume(a), 1000, 1e-6);
  changed([&] { Cuts::AddCutBetweenSolids(document, a, b); });
  changed([&] { document->Delete(b); });
  EXPECT_NEAR(volume(a), 1000, 1e-6);
}

}  // namespace
