/*
 * Runs column attachments against a model with one floor above one column, and reads the outcome
 * mostly from volumes. The column is 10 long and has a volume of 10, so its section has an area of
 * 1 and a volume can be read as a length. The tests move, tilt or delete the target and expect the
 * column to follow, then check which arguments are refused. Edits to the model go through
 * changed().
 */
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using enum Vantrel::Tarsil::DB::BuiltInParameter;
using Cut = ColumnAttachmentCutStyle;
using Justification = ColumnAttachmentJustification;

namespace {

// Members are initialised in the order they are declared: thickness reads a parameter of floor, so
// floor has to stay above it.
struct Attached : FramingModel {
  Ref<Floor> floor = changed([&] {
    return create->NewFloor(rectangle(-5, -5, 15, 15), nullptr, upper, true, {0, 0, 1});
  });
  const double thickness = floor->get_Parameter(FLOOR_ATTR_THICKNESS_PARAM)->AsDouble();
  Ref<FamilyInstance> column = changed([&] { return newColumn({0, 0, 0}); });

  // Puts the floor's lower face at the given height. The parameter places the upper face relative
  // to a level at 10: for an underside of 8 and a thickness t it becomes t - 2, which puts the top
  // at 8 + t.
  void raise(double underside) {
    changed([&] { floor->get_Parameter(FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(underside + thickness - 10); });
  }
  void attach(double offset, int end = 1, Cut cut = Cut::CutColumn,
              Justification justification = Justification::Minimum) {
    changed([&] { ColumnAttachment::AddColumnAttachment(document, column, floor, end, cut, justification, offset); });
  }
};

TEST_F(Attached, ColumnsFollowWhatTheyEndAt) {
  EXPECT_NEAR(lengthOf(column), 10, 1e-9);
  raise(8);
  attach(0);
  EXPECT_NEAR(volume(column), 8, 1e-6);
  EXPECT_EQ(column->get_Parameter(COLUMN_TOP_ATTACHED_PARAM)->AsInteger(), 1);
  // A second attachment at the same end replaces the first: 8 - 0.5 = 7.5.
  attach(-0.5);
  EXPECT_NEAR(volume(column), 7.5, 1e-6);
  EXPECT_NEAR(lengthOf(column, COLUMN_TOP_ATTACHMENT_OFFSET_PARAM), -0.5, 1e-9);
  // Only the floor moves here; the column keeps its offset and comes to 9 - 0.5 = 8.5.
  raise(9);
  EXPECT_NEAR(volume(column), 8.5, 1e-6);

  // Kept until after the removal below, to show what a stale object does.
  const auto own = ColumnAttachment::GetColumnAttachment(column, 1);
  EXPECT_EQ(own->get_TargetId(), floor->get_Id());
  EXPECT_EQ(own->get_BaseOrTop(), 1);
  EXPECT_FALSE(ColumnAttachment::GetColumnAttachment(column, 0));
  changed([&] { own->set_AttachOffset(0.25); });
  EXPECT_NEAR(ColumnAttachment::GetColumnAttachment(column, floor->get_Id())->get_AttachOffset(), 0.25, 1e-9);
  changed([&] { ColumnAttachment::RemoveColumnAttachment(column, floor->get_Id()); });
  EXPECT_NEAR(volume(column), 10, 1e-6);
  EXPECT_FALSE(ColumnAttachment::GetColumnAttachment(column, 1));
  // The object still knows its column, end and target, but the engine has no record for them any
  // more, so native() throws.
  EXPECT_EQ(thrownBy<InvalidObjectException>([&] { own->get_AttachOffset(); }).get_Message(),
            "Object has not been initialized yet.");
}

TEST_F(Attached, ColumnsStandOnWhatLiesBelowThem) {
  raise(1);
  attach(0, 0);
  // The base rests on the upper face, at 1 + thickness, and the top stays at 10, which leaves 9 -
  // thickness.
  EXPECT_NEAR(volume(column), 9 - thickness, 1e-6);
  EXPECT_NEAR(column->get_BoundingBox(nullptr)->get_Min().get_Z(), 1 + thickness, 1e-6);
  changed([&] { document->Delete(floor); });
  EXPECT_NEAR(volume(column), 10, 1e-6) << "the attachment ends with its target";
  EXPECT_FALSE(ColumnAttachment::GetColumnAttachment(column, 0));
}

TEST_F(Attached, ColumnsEndBelowBeamsAndPlanes) {
  const auto girder = changed([&] { return newBeam({-6, 0, 9}, {6, 0, 9}); });
  EXPECT_TRUE(ColumnAttachment::IsValidTarget(column, girder));
  EXPECT_FALSE(ColumnAttachment::IsValidTarget(false, column));
  EXPECT_TRUE(ColumnAttachment::IsValidColumn(column) && !ColumnAttachment::IsValidColumn(girder));
  changed([&] {
    ColumnAttachment::AddColumnAttachment(document, column, girder, 1, Cut::CutColumn, Justification::Minimum, 0);
  });
  EXPECT_NEAR(volume(column), 8, 1e-6) << "the girder is 1 high";
  // The girder's underside goes from 8 to 11, so the column grows past its own height of 10.
  changed([&] { document->Move(girder, {0, 0, 3}); });
  EXPECT_NEAR(volume(column), 11, 1e-6);
}

TEST_F(Attached, SlopingTargetsCutThem) {
  const auto slab = changed([&] {  // rises by 1 in 2 along x
    return create->NewSlab(rectangle(-5, -5, 15, 15, 10), upper, Line::get_Bound({-5, 0, 10}, {15, 0, 10}),
                           std::atan(0.5), true);
  });
  changed([&] { document->Delete(floor); });
  // Every call attaches to the same end and so replaces the attachment before it; the results can
  // be compared directly.
  const auto lengthWith = [&](Justification how, Cut cut) {
    changed([&] { ColumnAttachment::AddColumnAttachment(document, column, slab, 1, cut, how, 0); });
    return volume(column);
  };
  const double low = lengthWith(Justification::Minimum, Cut::CutColumn);
  // The slab rises by 0.5 across a column 1 wide. Minimum stops at the lowest point of contact,
  // Maximum 0.5 higher and Midpoint halfway, at 0.25.
  EXPECT_NEAR(lengthWith(Justification::Maximum, Cut::None), low + 0.5, 1e-6);
  EXPECT_NEAR(lengthWith(Justification::Midpoint, Cut::None), low + 0.25, 1e-6);
  // The column fills the space up to the sloping face: a wedge 1 wide, 1 deep and 0.5 high, so
  // 0.25 more than low.
  EXPECT_NEAR(lengthWith(Justification::Tangent, Cut::CutColumn), low + 0.25, 1e-6) << "half of a wedge";
  // Read before the next attachment, which takes the same wedge of 0.25 out of the slab.
  const double whole = slab->get_Parameter(HOST_VOLUME_COMPUTED)->AsDouble();
  lengthWith(Justification::Maximum, Cut::CutTarget);
  const auto shapes = as<Solid>(slab->get_Geometry(New<Options>())->get_Objects()->get_Item(0));
  EXPECT_NEAR(whole - shapes->get_Volume(), 0.25, 1e-6);
}

TEST_F(Attached, RefuseWhatCannotBe) {
  changed([&] {
    // Taken inside the change, so that the comparison at the end covers just the refused calls.
    const std::string before = pictureOf(document->native());
    const auto add = [&](const Ref<FamilyInstance>& e, const Ref<Element>& target, int end, double offset) {
      ColumnAttachment::AddColumnAttachment(document, e, target, end, Cut::CutColumn, Justification::Minimum, offset);
    };
    EXPECT_THROW(add(column, floor, 2, 0), ArgumentOutOfRangeException);
    EXPECT_THROW(add(column, level, 1, 0), ArgumentException);
    // End, column and target are all valid here; it is put() that refuses the offset.
    EXPECT_THROW(add(column, floor, 1, 1e200), ArgumentException);
    EXPECT_THROW(add(column, nullptr, 1, 0), ArgumentNullException);
    EXPECT_TRUE(pictureOf(document->native()) == before);
  });
}

}  // namespace
