#include <cstring>
#include <regex>
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
namespace fs = std::filesystem;

// Whoever adds a member to a factory tells a deed of it: then it is tried in many ways.
TEST(Factories, HaveADeedForEachMember) {
  std::set<std::string> members;
  for (const char* factory : {"Document.h", "ItemFactoryBase.h"}) {
    std::ifstream header(fs::path(SOURCES) / "interface/Creation" / factory);
    ASSERT_TRUE(header) << factory;
    const std::string text{std::istreambuf_iterator(header), {}};
    const std::regex member("\\b(New[A-Z]\\w*|PlaceGroup)\\(");
    for (std::sregex_iterator m(text.begin(), text.end(), member), end; m != end; ++m) members.insert((*m)[1]);
  }
  for (const Subject* subject : Subject::all())
    for (const Deed& deed : subject->deeds) members.erase(std::string(deed.name, std::strcspn(deed.name, ",")));
  for (const char* toCome :  // declared and not built yet; whoever builds one takes it out
       {"NewMechanicalSystem",
        "NewPipingSystem",
        "NewDuct",
        "NewPipe",
        "NewFlexDuct",
        "NewFlexPipe",
        "NewElbowFitting",
        "NewTeeFitting",
        "NewTransitionFitting",
        "NewCrossFitting",
        "NewUnionFitting",
        "NewTakeoffFitting",
        "NewElectricalSystem",
        "NewWire",
        "NewBeamSystem",
        "NewTruss",
        "NewPointLoad",
        "NewLineLoad",
        "NewAreaLoad",
        "NewLoadNature",
        "NewLoadUsage",
        "NewLoadCase",
        "NewLoadCombination",
        "NewPointBoundaryConditions",
        "NewLineBoundaryConditions",
        "NewAreaBoundaryConditions"})
    members.erase(toCome);
  EXPECT_EQ(members, std::set<std::string>());
}
