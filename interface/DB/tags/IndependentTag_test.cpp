/*
 * Tests tags from their making to their end: what they say, where they stand, how their leaders
 * run and when they are refused. The tests place tags in a plan, change the tagged element and
 * read the tag again, mostly without touching it, because text and place must follow the element
 * through edits, moves, copies and undo. Changes run in changed() or in a transaction opened by
 * the test. Some tests look past the interface into the engine, for the drawn scene or for types
 * of tags that they set up there.
 */
#include "interface/DB/tags/IndependentTag.h"
#include "engine/families/Family.h"
#include "engine/tags/IndependentTag.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/StackedWallType.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;
using enum TagMode;

// The wall of 10 feet is what most tests tag. The default place of a tag, (5, 3, 0), is beside the
// middle of it.
struct Tags : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<View> view = first<View>();
  const Ref<Wall> wall = changed([&] { return newWall(10); });

  Ref<IndependentTag> newTag(const Ref<Element>& e, bool leader = false, TagMode mode = TM_ADDBY_CATEGORY,
                             const XYZ& at = {5, 3, 0}) {
    return create->NewTag(view, e, leader, mode, TagOrientation::Horizontal, at);
  }
  static void mark(const Ref<Element>& e, const std::string& text) { e->get_Parameter(ALL_MODEL_MARK)->Set(text); }
  // A type of tags for a category, as a library of families brings it.
  void addType(BuiltInCategory category, const Vantrel::Arr<eng::TagNote>& rows) {
    changed([&] {
      // Works on the engine's document, inside the transaction of changed(). An ASSERT that fails
      // in here leaves the lambda alone, not the test that called.
      eng::ADocument& model = document->native();
      const auto family = model.add<eng::Family>();
      family->category = category;
      const auto symbol = model.add<eng::FamilySymbol>();
      symbol->familyId = family->id();
      ASSERT_EQ(symbol->setTagNotes(rows), eng::Err::None);
      EXPECT_EQ(symbol->setTagNotes({{ElementId(12345)}}), eng::Err::Failed) << "there is no such parameter";
    });
  }
  // Compares with a tolerance, as moves and rotations leave rounding errors.
  static bool isAt(const XYZ& a, const XYZ& b) { return a.IsAlmostEqualTo(b); }
};

// A detail does not show the tags of what lies around it.
TEST_F(Tags, ShowWhereTheirElementDoes) {
  const auto far = changed([&] { return newWall({30, 0, 0}, {40, 0, 0}); });
  changed([&] {
    mark(wall, "near"), mark(far, "far");
    // The second tag has its head at x = 21, one foot beyond the later crop box, and its wall
    // begins at x = 30.
    newTag(wall), newTag(far, false, TM_ADDBY_CATEGORY, {21, 3, 0});
    const auto box = New<BoundingBoxXYZ>();
    box->set_Min({-5, -5, -10}), box->set_Max({20, 5, 10});
    // Sets the box without making it active, so both tags are still expected at first.
    view->set_CropBox(box);
  });
  // Takes the scene anew at each call, so it sees the crop as it is at that moment.
  const auto shows = [&](const char* text) {
    const auto texts = eng::takeScene(static_cast<const eng::DBView&>(view->native())).notes.texts;
    return std::ranges::any_of(texts, [&](const eng::Text& t) { return t.text == text; });
  };
  EXPECT_TRUE(shows("near") && shows("far"));
  changed([&] { view->set_CropBoxActive(true); });
  EXPECT_TRUE(shows("near"));
  EXPECT_FALSE(shows("far"));
}

// Also with the wall in which the door stands, and when a dimension pushes it; not twice, when somebody moves both.
TEST_F(Tags, GoWhereTheirElementGoes) {
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {4, 0, 0}); });
  const Ref<IndependentTag> tag = changed([&] { return newTag(door, false, TM_ADDBY_CATEGORY, {4, 1, 0}); });
  // The tag is not moved itself: it follows the door from x = 4 to x = 6.
  changed([&] { document->Move(door, {2, 0, 0}); });
  EXPECT_TRUE(isAt(tag->get_TagHeadPosition(), {6, 1, 0}));
  // Moving the host moves the door, and through it the tag, to y = 6.
  changed([&] { document->Move(wall, {0, 5, 0}); });
  EXPECT_TRUE(isAt(tag->get_TagHeadPosition(), {6, 6, 0}));
  changed([&] {
    const auto both = New<ElementSet>();
    // Both are moved by the same call. The tag must go from x = 6 to 5; if it also followed the
    // door, it would end at 4.
    both->Insert(door), both->Insert(tag);
    document->Move(both, {-1, 0, 0});
  });
  EXPECT_TRUE(isAt(tag->get_TagHeadPosition(), {5, 6, 0}));
  const Ref<Grid> grid = changed([&] {
    const Ref<Grid> made = create->NewGrid(Line::get_Bound({2, 0, 0}, {2, 9, 0}));
    const auto references = New<ReferenceArray>();
    references->Append(New<Reference>(Ref<Element>(made)));
    references->Append(New<Reference>(Ref<Element>(door)));
    // The lock holds the distance between grid and door, 5 - 2 = 3 feet. When the grid goes to x =
    // 3, the door is pushed to 6 and takes its tag along.
    create->NewDimension(view, Line::get_Bound({2, 8, 0}, {5, 8, 0}), references)->set_IsLocked(true);
    return made;
  });
  changed([&] { document->Move(grid, {1, 0, 0}); });
  EXPECT_TRUE(isAt(as<LocationPoint>(door->get_Location())->get_Point(), {6, 5, 0}));
  EXPECT_TRUE(isAt(tag->get_TagHeadPosition(), {6, 6, 0}));
}

TEST_F(Tags, SayWhatTheirElementHolds) {
  changed([&] { mark(wall, "W-1"); });
  const auto tag = changed([&] { return newTag(wall); });
  EXPECT_EQ(tag->get_TagText(), String("W-1"));
  EXPECT_TRUE(isAt(tag->get_TagHeadPosition(), {5, 3, 0}));
  EXPECT_EQ(tag->get_TaggedElementId(), LinkElementId(wall->get_Id()));
  EXPECT_EQ(tag->GetTaggedLocalElement()->get_Id(), wall->get_Id());
  EXPECT_FALSE(tag->get_IsOrphaned() || tag->get_IsMaterialTag() || tag->get_IsMulticategoryTag());
  const auto width = [&] {
    const auto box = tag->get_BoundingBox(nullptr);
    return box->get_Max().get_X() - box->get_Min().get_X();
  };
  const double before = width();
  // Only the wall changes. The longer mark must also widen the tag's box, so its extent has to be
  // computed again and not just its text.
  changed([&] { mark(wall, "W-1001"); });
  EXPECT_EQ(tag->get_TagText(), String("W-1001"));
  EXPECT_GT(width(), before) << "nobody touched it";
  document->native().undo();
  EXPECT_EQ(tag->get_TagText(), String("W-1"));

  // This tag shows the name of the wall's type, not the mark.
  const auto typeTag = changed([&] { return newTag(wall, false, TM_ADDBY_MULTICATEGORY); });
  EXPECT_EQ(typeTag->get_TagText(), wallType->get_Name());
  EXPECT_TRUE(typeTag->get_IsMulticategoryTag());
}

TEST_F(Tags, OfCopiesSpeakOfThose) {
  const auto tag = changed([&] { return newTag(wall); });
  // The ids come back in the order in which they were given: the copied wall first, its tag
  // second.
  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElements(document, {wall->get_Id(), tag->get_Id()}, {0, 30, 0});
  });
  // The marks are set after copying. If the new tag still referred to the first wall, it would say
  // "first".
  changed([&] {
    mark(wall, "first");
    mark(document->get_Element(copies[0]), "second");
  });
  const auto copy = as<IndependentTag>(document->get_Element(copies[1]));
  EXPECT_EQ(copy->get_TagText(), String("second"));
  EXPECT_TRUE(isAt(copy->get_TagHeadPosition(), {5, 33, 0}));
  EXPECT_EQ(tag->get_TagText(), String("first"));
}

TEST_F(Tags, PutTheirRowsTogether) {
  eng::FormatOptions inMetres(DUT_METERS);
  // Rounds to hundredths: 10 feet are 3.048 m and are shown as 3.05 m.
  inMetres.accuracy = 0.01;
  addType(BuiltInCategory::OST_FloorTags, {});
  changed([&] {
    const auto* type = eng::findTagType(document->native(), BuiltInCategory::OST_WallTags);
    // A row holds the parameter, the text before and after it, whether a line break follows, and a
    // format. The break after the mark gives "No. 7\n"; the length comes twice, in the usual units
    // and in metres within brackets; then follow the width of the wall and its category.
    document->native().edit(*type)->setTagNotes({{ALL_MODEL_MARK, "No. ", "", true},
                                                 {CURVE_ELEM_LENGTH, "", " "},
                                                 {CURVE_ELEM_LENGTH, "(", ")", false, inMetres},
                                                 {WALL_ATTR_WIDTH_PARAM, " ", ""},
                                                 {ELEM_CATEGORY_PARAM, " ", ""}});
    mark(wall, "7");
  });
  const auto tag = changed([&] { return newTag(wall); });
  EXPECT_EQ(tag->get_TagText(), String("No. 7\n10' 0\" (3.05 m) 1' 2\" Walls"));
}

TEST_F(Tags, OfMaterialsSpeakOfWhatIsThere) {
  Transaction t(document, "materials");
  t.Start();
  const auto buildOf = [&](ElementId material) {
    // The structure is changed on its own and has to be set on the type again to take effect.
    const auto structure = wallType->GetCompoundStructure();
    for (int i = 0; i < 3; ++i) structure->SetMaterialId(i, material);
    wallType->SetCompoundStructure(structure);
  };
  // Without a material in any layer a material tag has nothing to say, so making one fails.
  buildOf({});
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { newTag(wall, true, TM_ADDBY_MATERIAL); }).get_Message(),
            "Tag creation failed.");
  const ElementId brick = Material::Create(document, "Brick");
  buildOf(brick);
  // The place given lies in the wall, and the free end of the leader is there too. A material tag
  // cannot have an attached end, because it depends on the point at which it is aimed.
  const auto tag = newTag(wall, true, TM_ADDBY_MATERIAL, {5, 0, 0});
  EXPECT_EQ(tag->get_TagText(), String("Brick"));
  EXPECT_EQ(tag->get_LeaderEndCondition(), LeaderEndCondition::Free);
  EXPECT_TRUE(isAt(tag->get_LeaderEnd(), {5, 0, 0}));
  EXPECT_FALSE(tag->CanLeaderEndConditionBeAssigned(LeaderEndCondition::Attached));
  // With the material gone, reading the text throws instead of giving an empty one.
  document->Delete(brick);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { tag->get_TagText(); }).get_Message(),
            "fail to get the tagged parameter.");
}

// Where a view cuts a wall, each layer has its name; and another type has other layers.
TEST_F(Tags, OfMaterialsNameTheLayerAtWhichTheyPoint) {
  std::vector<ElementId> materials;
  // Makes three layers of 0.3 feet, a wall 0.9 feet thick. It creates materials, and so must run
  // inside a transaction.
  const auto layersOf = [&](const std::vector<const char*>& names) {
    std::vector<Ref<CompoundStructureLayer>> layers;
    for (const char* name : names)
      layers.push_back(
          New<CompoundStructureLayer>(0.3, MaterialFunctionAssignment::Structure, Material::Create(document, name)));
    return CompoundStructure::CreateSimpleCompoundStructure(layers);
  };
  Ref<WallType> other;
  changed([&] {
    wallType->SetCompoundStructure(layersOf({"Brick", "Wool", "Blocks"}));
    other = as<WallType>(wallType->Duplicate("Other"));
    other->SetCompoundStructure(layersOf({"Boards", "Studs", "Plaster"}));
  });
  std::vector<Ref<IndependentTag>> tags;
  // The middles of the three layers: with 0.45 feet on either side of the centre line they meet at
  // y = 0.15 and -0.15.
  for (const double y : {0.3, 0., -0.3})
    tags.push_back(changed([&] { return newTag(wall, true, TM_ADDBY_MATERIAL, {5, y, 0}); }));
  const auto texts = [&] {
    // A set, so the test does not depend on which side of the wall is the outer one. The middle
    // layer is the same from both sides and is checked by itself.
    std::set<std::string> all;
    for (const auto& tag : tags) all.insert(tag->get_TagText());
    return all;
  };
  EXPECT_EQ(texts(), (std::set<std::string>{"Blocks", "Brick", "Wool"}));
  EXPECT_EQ(std::string(tags[1]->get_TagText()), "Wool");
  // The tags stay as they are; the same three points now fall into the layers of the other type.
  changed([&] { wall->set_WallType(other); });
  EXPECT_EQ(texts(), (std::set<std::string>{"Boards", "Plaster", "Studs"}));
  changed([&] {  // what the plan cuts of a stacked wall is the upper one of its walls
    const auto stacked = document->native().add<eng::StackedWallType>();
    // The lower wall is 3 feet high and has the other type; the upper one, at index 1, grows with
    // the height. The plan cuts the upper, so the names of the first type return.
    stacked->tiers = {{other->get_Id(), 3}, {wallType->get_Id()}};
    stacked->growing = 1;
    wall->ChangeTypeId(stacked->id());
  });
  EXPECT_EQ(texts(), (std::set<std::string>{"Blocks", "Brick", "Wool"}));
  const auto attached = changed([&] { return newTag(wall, true); });
  // The leader is the lowest part of the tag's box, and the face lies at half of the 0.9 feet.
  EXPECT_NEAR(attached->get_BoundingBox(nullptr)->get_Min().get_Y(), 0.45, 1e-6) << "it ends at the wall's face";
}

// Turned with its wall, a door has its leader at the same place as before, and not beside it.
TEST_F(Tags, LeadToWhatIsTurned) {
  std::vector<XYZ> ends;
  // The same arrangement is built twice, once straight and once turned by 0.5 radians about the
  // origin, at y = 40 to stay clear of the fixture's wall.
  for (const double angle : {0., 0.5}) {
    const auto turned = Transform::Rotation({}, {0, 0, 1}, angle);
    const auto tag = changed([&] {
      const auto host = newWall(turned->OfPoint({0, 40, 0}), turned->OfPoint({20, 40, 0}));
      const auto door = create->NewFamilyInstance(turned->OfPoint({10, 40, 0}), doorType, host, first<Level>(),
                                                  Structure::StructuralType::NonStructural);
      const auto made = newTag(door, true);
      // The head is one foot to the side of the door at x = 10, so the leader runs aslant and a
      // wrong place of its end would show.
      made->set_TagHeadPosition(turned->OfPoint({11, 48, 0}));
      // Freeing the end keeps the point at which it was attached and makes it readable.
      made->set_LeaderEndCondition(LeaderEndCondition::Free);  // where it is attached
      return made;
    });
    // Turned back, both ends are in the same coordinates and must coincide.
    ends.push_back(turned->get_Inverse()->OfPoint(tag->get_LeaderEnd()));
  }
  EXPECT_TRUE(isAt(ends[0], ends[1])) << ends[0].get_X() << ", " << ends[1].get_X();
}

TEST_F(Tags, LeadToTheirElement) {
  const auto tag = changed([&] { return newTag(wall, true); });
  // The tag was asked for at y = 3; with a leader its head is put farther out.
  EXPECT_GT(tag->get_TagHeadPosition().get_Y(), 3) << "the leader needs room";
  EXPECT_EQ(tag->get_LeaderEndCondition(), LeaderEndCondition::Attached);
  // The wall is 1' 2" thick, so its face is 7 inches from the centre line.
  EXPECT_NEAR(tag->get_BoundingBox(nullptr)->get_Min().get_Y(), 7.0 / 12, 1e-6) << "it ends at the wall's face";
  Transaction t(document, "leader");
  t.Start();
  const XYZ end(4, 0, 0), up(0, 5, 0);
  const char* const noFreeEnd = "There is no leader for this tag, or the leader end is not free.";
  // There is a leader, but its end is attached: it can be neither set nor read. There is no elbow
  // either, as the leader is still straight.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { tag->set_LeaderEnd(end); }).get_Message(), noFreeEnd);
  EXPECT_THROW(tag->get_LeaderEnd(), InvalidOperationException);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { tag->get_LeaderElbow(); }).get_Message(),
            "There is no leader or the leader is straight.");
  tag->set_LeaderEndCondition(LeaderEndCondition::Free);
  EXPECT_NEAR(tag->get_LeaderEnd().get_Y(), 7.0 / 12, 1e-6) << "where it was attached";
  tag->set_LeaderEnd(end);
  // Moving the head alone leaves a free end where it was. The second move, after the elbow is set,
  // shows that the elbow stays as well.
  tag->set_TagHeadPosition(tag->get_TagHeadPosition() + up);
  EXPECT_TRUE(isAt(tag->get_LeaderEnd(), end));
  tag->set_LeaderElbow({6, 6, 0});
  tag->set_TagHeadPosition(tag->get_TagHeadPosition() + up);
  EXPECT_TRUE(isAt(tag->get_LeaderEnd(), end) && isAt(tag->get_LeaderElbow(), {6, 6, 0}));
  // Values that are no usable points are refused, and the check after them shows that the end has
  // not moved.
  EXPECT_THROW(tag->set_TagHeadPosition({std::nan(""), 0, 0}), ApplicationException);
  EXPECT_THROW(tag->set_LeaderEnd({1e200, 0, 0}), ApplicationException);
  // The setter reports a null point with an empty parameter name.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { tag->set_LeaderElbow(nullptr); }).get_ParamName(), "");
  EXPECT_TRUE(isAt(tag->get_LeaderEnd(), end));
  // Unlike set_TagHeadPosition, this moves the whole tag: the end goes from (4, 0, 0) to (4, 5,
  // 0).
  ElementTransformUtils::MoveElement(document, tag->get_Id(), up);
  EXPECT_TRUE(isAt(tag->get_LeaderEnd(), end + up)) << "who moves the whole tag takes its leader along";
  tag->set_HasLeader(false);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { tag->set_LeaderEnd(end); }).get_Message(), noFreeEnd);
  EXPECT_THROW(tag->set_LeaderElbow(end), InvalidOperationException);
}

TEST_F(Tags, AreRefusedWhereTheyMakeNoSense) {
  Transaction t(document, "tags");
  t.Start();
  // Taken before any attempt and compared at the end, to show that refused tags leave nothing in
  // the model.
  const std::string before = pictureOf(document->native());
  const auto horizontal = TagOrientation::Horizontal;
  const struct {
    std::function<void()> make;
    const char* message;
  } cases[] = {
      {[&] { create->NewTag(first<View3D>(), wall, true, TM_ADDBY_CATEGORY, horizontal, {}); },
       "Tag cannot be added in 3D View."},
      {[&] { create->NewTag(view, wall, true, TagMode(7), horizontal, {}); }, "Argument tagMode out of range."},
      {[&] { create->NewTag(view, wall, true, TM_ADDBY_CATEGORY, TagOrientation(7), {}); },
       "Argument tagOrientation out of range."},
      {[&] { newTag(level); }, "There is no tag available."},
      {[&] { newTag(newTag(wall), false, TM_ADDBY_MULTICATEGORY); },
       "You can not create a Multi-Category Tag to a component without the same filter parameter."},
  };
  for (const auto& c : cases) {
    // Each case is tried in a subtransaction that is not committed. The last one needs this: its
    // inner newTag succeeds, and that tag has to vanish again.
    SubTransaction trial(document);
    trial.Start();
    const std::string message = thrownBy<ApplicationException>(c.make).get_Message();
    // Only the first line is compared, as a message may go on after a line break.
    EXPECT_EQ(message.substr(0, message.find('\n')), c.message);
  }
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { newTag(nullptr); }).get_ParamName(), "elemToTag");
  EXPECT_EQ(pictureOf(document->native()), before);
}

// 500 doors with a tag each. A new mark costs its own transaction alone, and nobody else's tag changes.
TEST_F(Tags, OfManyDoors) {
  std::vector<Ref<FamilyInstance>> doors;
  std::vector<Ref<IndependentTag>> tags;
  changed([&] {
    Ref<Wall> host;
    for (int i = 0; i < 500; ++i) {
      // Ten walls with 50 doors each, from y = 20 to y = 200. Door 499 is in row 9, at x = 5 + 490
      // = 495.
      const double row = 20.0 * (i / 50) + 20;
      if (i % 50 == 0) host = newWall({0, row, 0}, {500, row, 0});
      const XYZ at(5 + 10.0 * (i % 50), row, 0);
      doors.push_back(newDoor(host, at));
      mark(doors.back(), "D" + std::to_string(i));
      // Every second tag has a leader, beginning with door 1.
      tags.push_back(newTag(doors.back(), i % 2, TM_ADDBY_CATEGORY, at + XYZ(0, 3, 0)));
    }
  });
  const auto texts = [&] {
    std::vector<std::string> all;
    for (const auto& tag : tags) all.push_back(tag->get_TagText());
    return all;
  };
  const std::vector<std::string> before = texts();
  EXPECT_EQ(before[499], "D499");
  const std::string picture = pictureOf(document->native());
  changed([&] { mark(doors[77], "new"); });
  std::vector<std::string> expected = before;
  // Everything but entry 77 must equal the texts from before.
  expected[77] = "new";
  EXPECT_EQ(texts(), expected);
  document->native().undo();
  EXPECT_EQ(texts(), before);
  // The picture covers more than the texts: after undo nothing else in the model may differ
  // either.
  EXPECT_EQ(pictureOf(document->native()), picture);

  // The ids are kept because the handles belong to a document that is closed further down; ids can
  // be looked up in the opened one.
  const ElementId dead = tags[3]->get_Id(), alive = tags[4]->get_Id();
  // Deleting a door deletes its tag as well, and the saved file must not bring it back.
  changed([&] { document->Delete(Ref<Element>(doors[3])); });
  EXPECT_FALSE(document->get_Element(dead));
  const std::string path = testing::TempDir() + "tags" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  const Ref<Document> opened = application->OpenDocumentFile(path);
  // Removed before the tags are read, so the opened document has to do without its file.
  std::filesystem::remove(path);
  EXPECT_EQ(as<IndependentTag>(opened->get_Element(alive))->get_TagText(), String("D4"));
  EXPECT_FALSE(opened->get_Element(dead));
}
