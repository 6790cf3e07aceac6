#include "runtime/Values.h"
#include <gtest/gtest.h>
#include <algorithm>
#include <sstream>
#include <unordered_map>
#include <unordered_set>
#include "runtime/Exceptions.h"
#include "runtime/Guid.h"

using namespace Vantrel::Tarsil::DB;

TEST(ElementId, IsComparedByItsNumberAndNullOnlyWithNull) {
  const ElementId null(nullptr), three(3), seven(7);
  struct Case {
    ElementId a, b;
    const char* holds;  // which of == != < <= > >=
  };
  for (const auto& [a, b, holds] :
       {Case{three, ElementId(3), "== <= >="}, Case{three, seven, "!= < <="}, Case{seven, three, "!= > >="},
        Case{null, null, "=="}, Case{null, three, "!="}, Case{three, null, "!="}}) {
    std::string all;
    for (const auto& [sign, is] : {std::pair("==", a == b), std::pair("!=", a != b), std::pair("<", a < b),
                                   std::pair("<=", a <= b), std::pair(">", a > b), std::pair(">=", a >= b)})
      if (is) all += (all.empty() ? "" : " ") + std::string(sign);
    EXPECT_EQ(all, holds) << a.get_IntegerValue() << " and " << b.get_IntegerValue();
  }
  EXPECT_EQ(three.Compare(seven), -1);
  EXPECT_EQ(seven.Compare(three), 1);
  EXPECT_EQ(three.Compare(three), 0);
  EXPECT_THROW(three.Compare(nullptr), Vantrel::Tarsil::Exceptions::ArgumentNullException);
  EXPECT_EQ(ElementId::get_InvalidElementId().ToString(), "-1");
  EXPECT_EQ(ElementId(BuiltInCategory::OST_Walls).get_IntegerValue(), -2000011);
}

TEST(LinkElementId, NamesAnElementHereOrInALinkedDocument) {
  const ElementId none;
  const LinkElementId here(ElementId(5)), there(ElementId(8), ElementId(5));
  EXPECT_TRUE(here.get_HostElementId() == ElementId(5) && here.get_LinkInstanceId() == none &&
              here.get_LinkedElementId() == none);
  EXPECT_TRUE(there.get_HostElementId() == none && there.get_LinkInstanceId() == ElementId(8) &&
              there.get_LinkedElementId() == ElementId(5));
  EXPECT_FALSE(here == there);
}

TEST(Values, AreAtHomeInCpp) {
  using namespace Vantrel::Tarsil;
  const String name = "Wall", none;
  std::string text = name;
  text += name;
  text = name + " 1, " + name + none;
  EXPECT_EQ(text, "Wall 1, Wall");
  EXPECT_TRUE(name == "Wall" && text != name && std::string_view(name).starts_with("W"));
  EXPECT_STREQ(none.c_str(), "");
  constexpr char record[8] = "Wall\0ab";  // a field of fixed length, with what stood there before
  EXPECT_EQ(name, std::string(record, sizeof record));
  EXPECT_EQ(name + String(std::string(record, sizeof record)), "WallWall");

  std::ostringstream out;
  out << name << ' ' << ElementId(7) << ' ' << XYZ(1, 0, 0) << ' ' << StorageType::Double << ' '
      << BuiltInCategory::OST_Walls << ' ' << Guid(1, 2);
  EXPECT_EQ(out.str(),
            "Wall 7 (1.000000000, 0.000000000, 0.000000000) Double OST_Walls 00000000-0000-0001-0000-000000000002");

  std::vector<String> sorted{"Wall", "Door", none};
  std::ranges::sort(sorted);
  EXPECT_TRUE(sorted[0].IsNull() && sorted[1] == "Door" && sorted[2] > sorted[1]);

  const std::unordered_map<ElementId, String> names{{ElementId(7), name}, {ElementId(8), "Door"}};
  EXPECT_EQ(names.at(ElementId(8)), "Door");
  EXPECT_TRUE(std::unordered_set<String>({name, "Door"}).contains("Wall"));
  EXPECT_TRUE(std::unordered_set<Guid>({Guid(1, 2)}).contains(Guid(1, 2)));
}
