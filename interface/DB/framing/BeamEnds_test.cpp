/*
 * Tests where beams end when they meet other beams, columns and girders, and that these ends
 * survive copying, moving, turning, mirroring and saving. The members are made through the
 * fixture, and the ends are mostly judged by volume: the sections used here have an area of 1, so
 * a volume reads as a length. Later checks in a test build on the state that earlier changes left
 * behind.
 */
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using enum Vantrel::Tarsil::DB::BuiltInParameter;

namespace {

TEST_F(FramingModel, OfTwoBeamsInACornerTheElderGoesOn) {
  const auto corner = [&](const Ref<FamilySymbol>& type, double z) {
    return changed([&] {
      const auto elder = newBeam({0, 0, z}, {10, 0, z}, type);
      return std::pair(elder, newBeam({10, 0, z}, {10, 10, z}, type));
    });
  };
  const auto [a, b] = corner(leftBeam, 5);
  // The body of leftBeam lies on one side of its line. The elder fills x from 0 to 10 with y from
  // 0 to 1, which includes the corner square; the younger starts above that square, at y = 1, and
  // keeps 9 of its 10.
  EXPECT_NEAR(volume(a), 10, 1e-6);
  EXPECT_NEAR(volume(b), 9, 1e-6);
  EXPECT_TRUE(a->get_ExtensionUtility()->get_Extended(1));
  EXPECT_FALSE(b->get_ExtensionUtility()->get_Extended(0));
  EXPECT_FALSE(b->get_ExtensionUtility()->get_SymbolicExtended(0));
  EXPECT_FALSE(b->get_ExtensionUtility()->get_HasMiter(0));
  const auto at = [](const Ref<FamilyInstance>& e) { return as<LocationCurve>(e->get_Location()); };
  EXPECT_EQ(at(a)->get_JoinType(1), JoinType::SquareOff);
  EXPECT_EQ(at(b)->get_JoinType(0), JoinType::Abut);
  EXPECT_THROW(at(b)->get_JoinType(1), InvalidOperationException) << "nobody is there";
  EXPECT_EQ(thrownBy<InvalidOperationException>([&, b = b] { at(b)->set_JoinType(0, JoinType::Miter); }).get_Message(),
            "Unable to set join type on the current element.");

  // Now both ends claim the corner square. It is cut along its diagonal and each beam gets half:
  // 10 and 9 become 9.5 and 9.5.
  changed([&, b = b] { b->get_ExtensionUtility()->set_Extended(0, true); });
  EXPECT_NEAR(volume(a), 9.5, 1e-6);
  EXPECT_NEAR(volume(b), 9.5, 1e-6);
  EXPECT_TRUE(a->get_ExtensionUtility()->get_HasMiter(1) && b->get_ExtensionUtility()->get_HasMiter(0));
  EXPECT_TRUE(b->get_ExtensionUtility()->get_SymbolicExtended(0)) << "the mitre is not locked";
  EXPECT_EQ(as<LocationCurve>(b->get_Location())->get_JoinType(0), JoinType::Miter);
  changed([&, a = a, b = b] {
    b->get_ExtensionUtility()->set_SymbolicExtended(0, false);
    b->get_ExtensionUtility()->set_IsMiterLocked(0, true);
    EXPECT_FALSE(b->get_ExtensionUtility()->get_IsMiterLocked(0)) << "both must say so";
    a->get_ExtensionUtility()->set_IsMiterLocked(1, true);
  });
  EXPECT_TRUE(b->get_ExtensionUtility()->get_IsMiterLocked(0));
  EXPECT_FALSE(b->get_ExtensionUtility()->get_SymbolicExtended(0));

  // This type is centred on its line. The elder runs on by half a width to 10.5 and the younger
  // starts half a width late, at 9.5. The cut length follows, while the plain length stays that of
  // the line.
  const auto [c, d] = corner(beam, 20);
  EXPECT_NEAR(volume(c), 10.5, 1e-6);
  EXPECT_NEAR(volume(d), 9.5, 1e-6);
  EXPECT_NEAR(lengthOf(c, STRUCTURAL_FRAME_CUT_LENGTH), 10.5, 1e-6);
  EXPECT_NEAR(lengthOf(c), 10, 1e-6);

  // Kept beyond the deletion of its beam below, to see what it answers then.
  const auto ends = a->get_ExtensionUtility();
  for (const int wrong : {2, -1})
    EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { ends->get_Extended(wrong); }).get_Message(), "bad argument");
  changed([&, a = a] { document->Delete(a); });
  // An index of 7 is wrong as well, but the missing beam is reported first, and with another
  // exception than above.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { ends->get_Extended(7); }).get_Message(), "");
  EXPECT_NEAR(volume(b), 10, 1e-6) << "nobody meets it now";
}

TEST_F(FramingModel, BeamsStopAtColumnsAndGirders) {
  const auto [left, right, girder, joist, upon] = changed([&] {
    return std::tuple{newColumn({0, 0, 0}), newColumn({20, 0, 0}), newBeam({0, 0, 10}, {20, 0, 10}),
                      newBeam({10, 0, 10}, {10, 8, 10}), newBeam({5, 0, 11}, {5, 8, 11})};
  });
  EXPECT_FALSE(left->get_ExtensionUtility());
  // The girder loses half a column at both ends, 20 - 0.5 - 0.5. The joist starts on the girder's
  // axis and loses half its width, 8 - 0.5.
  EXPECT_NEAR(volume(girder), 19, 1e-6);
  EXPECT_NEAR(volume(joist), 7.5, 1e-6);
  EXPECT_NEAR(volume(upon), 8, 1e-6) << "it lies upon the girder";
  EXPECT_NEAR(lengthOf(joist, STRUCTURAL_FRAME_CUT_LENGTH), 7.5, 1e-6);

  // It takes the joist along, which grows.
  changed([&, girder = girder] { document->Move(girder, {0, -2, 0}); });
  // The joist's near end follows the girder to y = -2 and its far end stays at 8, so it is 10
  // long. The girder has left both columns and gets its full 20.
  EXPECT_NEAR(lengthOf(joist), 10, 1e-6);
  EXPECT_NEAR(volume(girder), 20, 1e-6) << "the columns stay";
  changed([&, right = right] { document->Move(right, {0, -2, 0}); });
  // The right column stands below the girder's end again and takes 0.5 off; undoing that one move
  // gives it back.
  EXPECT_NEAR(volume(girder), 19.5, 1e-6);
  document->native().undo();
  EXPECT_NEAR(volume(girder), 20, 1e-6);
}

TEST_F(FramingModel, EndsStayWhereverTheyAreTaken) {
  std::vector<Ref<FamilyInstance>> all;
  changed([&] {
    all = {newColumn({0, 0, 0}), newBeam({0, 0, 10}, {12, 0, 10}), newBeam({12, 0, 10}, {20, 9, 10}),
           newBeam({20, 9, 10}, {20, 20, 10}), newBeam({6, 0, 10}, {6, 8, 10})};
    // The younger beam of this corner is extended too, like the mitre above, so that a chosen end
    // has to survive and not just the ends that follow from the order of creation.
    all[3]->get_ExtensionUtility()->set_Extended(0, true);
  });
  std::vector<double> volumes;
  std::vector<ElementId> ids;
  for (const auto& e : all) volumes.push_back(volume(e)), ids.push_back(e->get_Id());
  const auto same = [&](const std::vector<ElementId>& those, const char* what) {
    for (std::size_t i = 0; i < volumes.size(); ++i)  // copies of what comes along follow
      EXPECT_NEAR(volume(as<FamilyInstance>(document->get_Element(those[i]))), volumes[i], 1e-6) << what << ' ' << i;
  };
  // These checks run inside the change, so the ends must already be right after each call and not
  // only once the change is finished.
  changed([&] {
    same(ElementTransformUtils::CopyElements(document, ids, {500, 300, 0}), "copied");
    ElementTransformUtils::MoveElements(document, ids, {-100, 50, 0});
    same(ids, "moved");
    ElementTransformUtils::RotateElements(document, ids, Line::get_Unbound({}, {0, 0, 1}), 0.7);
    same(ids, "turned");
  });
  changed([&] { ElementTransformUtils::MirrorElements(document, ids, New<Plane>(XYZ(0.6, 0.8, 0), XYZ(40, 0, 0))); });
  same(ids, "mirrored");
  const std::string path = folder + "ends.tarsil";
  document->SaveAs(path);
  const auto opened = application->OpenDocumentFile(path);
  // The ids still find the same members in the opened document.
  for (std::size_t i = 0; i < ids.size(); ++i)
    EXPECT_NEAR(volume(as<FamilyInstance>(opened->get_Element(ids[i]))), volumes[i], 1e-6) << "opened " << i;
}

TEST_F(FramingModel, BeamsSayHowHighTheirEndsLie) {
  const auto one = changed([&] { return newBeam({0, 0, 9}, {4, 0, 12}); });
  EXPECT_NEAR(lengthOf(one, STRUCTURAL_BEAM_END0_ELEVATION), 9, 1e-9);
  // A rise of 3 over a run of 4 gives 5. Once the second end is brought down to 9, only the run of
  // 4 is left.
  EXPECT_NEAR(lengthOf(one), 5, 1e-9);
  changed([&] { one->get_Parameter(STRUCTURAL_BEAM_END1_ELEVATION)->Set(9.0); });
  EXPECT_NEAR(lengthOf(one), 4, 1e-9);
  changed([&] { one->get_Parameter(INSTANCE_REFERENCE_LEVEL_PARAM)->Set(upper->get_Id()); });
  // The beam stays at 9 and is now measured from the upper level at 10, which gives -1.
  EXPECT_NEAR(lengthOf(one, STRUCTURAL_BEAM_END0_ELEVATION), -1, 1e-9);
}

}  // namespace
