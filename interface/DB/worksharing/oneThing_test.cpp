// Two people add the same to one model, each in his copy, as add-ins and habits make them do.
#include "engine/application/ApplicationOptions.h"
#include "engine/parameters/ParamElem.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/familyModel.h"

namespace {

using namespace Vantrel::Tarsil;

struct TwoColleagues : FamilyModel {
  static constexpr const char* kNames[]{"anna", "ben"};
  Ref<Document> copies[2];

  void SetUp() override {
    const std::string central = folder + "central.tarsil";
    ASSERT_EQ(eng::share(document->native(), central), eng::Err::None);
    copies[0] = document;
    copies[1] = application->OpenDocumentFile(String(central));
  }
  void let(int who) {
    host.service<eng::ApplicationOptions>().userName = kNames[who];
    document = copies[who];
    level = as<Level>(document->get_Element(level->get_Id()));
  }
  template<class F> void eachChanges(F f) {
    for (const int who : {0, 1}) {
      let(who);
      changed([&] { f(who); });
    }
  }
  void synchronise() {
    for (const int who : {0, 1, 0}) {
      let(who);
      EXPECT_EQ(eng::synchronize(document->native(), {}).err, eng::Err::None);
    }
  }
  int count(const eng::ARuntimeClass& c) const {
    int n = 0;
    document->native().elements().each(c, [&](const eng::Element&) { ++n; });
    return n;
  }
  bool wasTold(const char* what) const {
    return std::ranges::any_of(host.journal,
                               [&](const auto& line) { return std::string(line).find(what) != std::string::npos; });
  }
};

TEST_F(TwoColleagues, HaveOneParameterOfTheOffice) {
  const Ref<Definition> maker = newSharedParameter("Maker");
  const Guid guid = as<ExternalDefinition>(maker)->get_GUID();
  ElementId walls[2];
  const int before = count(eng::classOf<eng::ParamElemExternal>());
  eachChanges([&](int who) {
    const auto categories = New<CategorySet>();
    categories->Insert(document->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Walls));
    EXPECT_TRUE(document->get_ParameterBindings()->Insert(maker, New<InstanceBinding>(categories)));
    const auto wall = newWall({0, 10.0 * who, 0}, {8, 10.0 * who, 0});
    EXPECT_TRUE(wall->get_Parameter(guid)->Set(kNames[who]));
    walls[who] = wall->get_Id();
  });
  synchronise();
  for (const int reader : {0, 1}) {
    let(reader);
    EXPECT_EQ(count(eng::classOf<eng::ParamElemExternal>()), before + 1);
    EXPECT_EQ(count(eng::classOf<eng::ParamBinding>()), 1);
    for (const int who : {0, 1})
      EXPECT_EQ(document->get_Element(walls[who])->get_Parameter(guid)->AsString(), String(kNames[who]));
  }
  EXPECT_FALSE(wasTold("Others have changed"));
}

TEST_F(TwoColleagues, LoadFamiliesWhoseParametersKeepTheirNames) {
  eachChanges([&](int who) { newTable(who ? "Table" : "Desk")->LoadFamily(document); });
  synchronise();
  int found = 0;
  for (const int reader : {0, 1}) {
    let(reader);
    document->native().elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& e) {
      if (e.getName() != "A") return;
      ++found;
      const Ref<Parameter> width = document->get_Element(e.id())->get_Parameter("W");
      ASSERT_TRUE(width);
      EXPECT_EQ(width->AsDouble(), 3);
    });
  }
  EXPECT_EQ(found, 4);
}

TEST_F(TwoColleagues, HearOfSheetsThatHaveOneNumber) {
  String numbers[2];
  eachChanges([&](int who) { numbers[who] = document->get_Create()->NewViewSheet(nullptr)->get_SheetNumber(); });
  EXPECT_EQ(numbers[0], numbers[1]) << "neither knows of the other";
  EXPECT_FALSE(wasTold("Another sheet has this number."));
  synchronise();
  EXPECT_TRUE(wasTold("Another sheet has this number."));
}

}  // namespace
