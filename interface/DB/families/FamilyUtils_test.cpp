/*
 * Converts families hosted by walls to face hosting and checks what becomes of their instances,
 * and which families are refused. The fixture draws such a family, a box in front of a piece of
 * wall, and refusalOf returns the message of a conversion that must fail. Families are loaded into
 * the building before they are converted there.
 */
#include "interface/DB/families/FamilyUtils.h"
#include "engine/walls/VWall.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;

struct FaceHosts : FamilyModel {
  // A box before a piece of wall, as the templates of such families have it.
  Ref<Document> newInWall(const char* name, BuiltInCategory category) {
    const Ref<Document> family = newFamily(name, category);
    in(family, [&] {
      box(family, true, {-1, 1, 0}, {1, 2, 0});
      // Adds a host wall only if the new family does not have one already, so that there is
      // exactly one to replace.
      if (!family->native().only<eng::VWall>()) eng::addFamilyHost(family->native(), BuiltInCategory::OST_Walls);
    });
    return family;
  }
  std::string refusalOf(const Ref<Family>& family) {
    return thrownBy<InvalidOperationException>(
               [&] { changed([&] { FamilyUtils::ConvertFamilyToFaceHostBased(document, family->get_Id()); }); })
        .get_Message();
  }
};

TEST_F(FaceHosts, TakeThePlaceOfWalls) {
  Ref<Family> family;
  const auto placed = changed([&] {
    family = newInWall("Socket", BuiltInCategory::OST_ElectricalFixtures)->LoadFamily(document);
    return document->get_Create()->NewFamilyInstance({5, 0, 1}, type(family, "Socket"), newWall(),
                                                     StructuralType::NonStructural);
  });
  // Kept from before the conversion, which may change the family but must not move what is placed.
  const XYZ where = native(placed).getLocation();
  EXPECT_TRUE(FamilyUtils::FamilyCanConvertToFaceHostBased(document, family->get_Id()));
  changed([&] { FamilyUtils::ConvertFamilyToFaceHostBased(document, family->get_Id()); });
  EXPECT_FALSE(FamilyUtils::FamilyCanConvertToFaceHostBased(document, family->get_Id()));
  EXPECT_EQ(refusalOf(family), "The family is already unhosted.");
  // The box runs from -1 to 1 and from 1 to 2 at a height of 1, which makes 2. Anything more would
  // be a remainder of the family's wall.
  EXPECT_NEAR(volume(placed), 2, 1e-9) << "the box alone is left";
  EXPECT_TRUE(native(placed).getLocation().IsAlmostEqualTo(where));
  // One undo takes back the whole conversion, so the family counts as convertible again.
  document->native().undo();
  EXPECT_TRUE(FamilyUtils::FamilyCanConvertToFaceHostBased(document, family->get_Id()));
}

TEST_F(FaceHosts, AreNoneOfWhatCutsItsWall) {
  const Ref<Family> door = changed([&] { return newInWall("Gate", BuiltInCategory::OST_Doors)->LoadFamily(document); });
  EXPECT_FALSE(FamilyUtils::FamilyCanConvertToFaceHostBased(document, door->get_Id()));
  EXPECT_EQ(refusalOf(door), "Failed to convert the family to face host based.");
  // The id of a level finds no family, and the answer is a plain false.
  EXPECT_FALSE(FamilyUtils::FamilyCanConvertToFaceHostBased(document, level->get_Id()));
  EXPECT_EQ(refusalOf(doorType->get_Family()), "Failed to convert the family to face host based.");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              FamilyUtils::FamilyCanConvertToFaceHostBased(nullptr, ElementId());
            }).get_ParamName(),
            "aDoc");
}
