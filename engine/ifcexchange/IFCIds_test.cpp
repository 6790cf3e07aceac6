/*
 * Checks that ids and family names which earlier projects stored as two parallel lists, numbers
 * and texts, still arrive in the maps of IFCIds.
 */
#include "engine/ifcexchange/IFCIds.h"
#include <gtest/gtest.h>
#include "engine/application/TarsilApplication.h"
#include "engine/elements/addClasses.h"

using namespace Vantrel::Engine;

TEST(IFCIds, OfEarlierProjectsAreKept) {
  const TarsilApplication host;  // knows all classes
  const Vantrel::Owner<Element> ids = classOf<IFCIds>().create();
  // Writes a list as its field type does and has it read back under the old field name, as if from
  // a stored project.
  const auto give = [&](const char* field, const auto& list) {
    Vantrel::Writer w;
    fieldType<std::remove_cvref_t<decltype(list)>>().write(&list, w);
    Vantrel::Reader r(w.bytes());
    classOf<IFCIds>().readEarlier(*ids, field, r);
  };
  // Numbers come before their texts and are paired by position: -8 gets "mirrored", 7 gets "wall",
  // and 9 is left without one.
  give("numbers", Vantrel::Arr<int>{-8, 7, 9});
  give("ids", Vantrel::Arr<std::string>{"mirrored", "wall"});  // a damaged file has lost the last one
  give("families", Vantrel::Arr<int>{5});
  give("familyNames", Vantrel::Arr<std::string>{"Desk"});
  const auto& read = static_cast<const IFCIds&>(*ids);
  ASSERT_TRUE(read.find(-8) && read.find(7) && read.findFamilyName(ElementId(5)));
  EXPECT_EQ(*read.find(-8) + " " + *read.find(7) + " " + *read.findFamilyName(ElementId(5)), "mirrored wall Desk");
  // The 5 was given as a family only, so it must not turn up among the entities.
  EXPECT_FALSE(read.find(9) || read.findEntity(ElementId(5)));
}
