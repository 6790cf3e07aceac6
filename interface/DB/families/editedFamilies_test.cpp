// Families are edited and loaded back again and again, while their types are at work in the building.
#include <random>
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Plays random edits on families and keeps a plain model of the outcome beside them. The model is
// two maps: values holds what each type should say under each parameter number, and names gives
// the present name of each number, so a rename leaves values alone. A round works on the types in
// the building, then at times edits the family and loads it back, and both steps change the maps
// along with the document. After either one the document is read afresh and compared with the
// model. SEED chooses the run, and without it the seed is 1.
struct EditedFamilies : FamilyModel {
  std::mt19937 random{std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 1};
  int pick(int n) { return int(random() % unsigned(n)); }
  int made = 0;
  std::string newName(const char* what) { return what + std::to_string(++made); }
  // Steps of 1/64 are exact in a double, so the maps can be compared with ==. With made at 31 the
  // next value is 1 + 32/64 = 1.5. No value is 1 or less, so none is mistaken for the 0.0 of a new
  // parameter or the -1 of a missing one.
  double newValue() { return 1 + ++made / 64.0; }

  // What each type says of each parameter, whatever that is called just now.
  using Values = std::map<std::string, std::map<int, double>>;
  Values values;
  std::map<int, std::string> names;
  Ref<Family> family;

  template<class Types, class Read> Values read(const Types& types, Read valueOf) {
    Values found;
    for (const auto& type : types)
      for (const auto& [number, name] : names) found[type->get_Name()][number] = valueOf(type, name);
    return found;
  }
  void expectAsBefore(const char* when) {
    const Values now = read(family->get_Symbols(), [](const Ref<FamilySymbol>& type, const std::string& name) {
      const auto parameter = type->get_Parameter(name.c_str());
      return parameter ? parameter->AsDouble() : -1;
    });
    EXPECT_EQ(now, values) << when;
  }
  std::string anyType() { return std::next(values.begin(), pick(int(values.size())))->first; }
  int anyParameter() { return std::next(names.begin(), pick(int(names.size())))->first; }

  void workInTheBuilding() {
    const std::string name = anyType();
    const Ref<FamilySymbol> used = type(family, name.c_str());
    const std::string other = newName("Type ");
    switch (pick(4)) {
      case 0:
        used->Duplicate(other);
        values[other] = values[name];
        break;
      case 1:
        used->set_Name(other);
        // The right side runs first: extract takes the entry out under the old name, and its
        // values are then stored under the new one.
        values[other] = values.extract(name).mapped();
        break;
      case 2:
        // At least two types stay, so anyType never has to pick from an empty map.
        if (values.size() < 3) break;
        document->Delete(used);
        values.erase(name);
        break;
      default:
        const int number = anyParameter();
        EXPECT_TRUE(used->get_Parameter(names[number].c_str())->Set(values[name][number] = newValue()));
    }
  }

  // What the editor shows, and what comes of it.
  void editAndLoadBack() {
    const Ref<Document> editor = document->EditFamily(family);
    const Ref<FamilyManager> manager = editor->get_FamilyManager();
    const auto valuesThere = [&] {
      return read(manager->get_Types(), [&](const Ref<FamilyType>& type, const std::string& name) {
        return type->AsDouble(manager->get_Parameter(name.c_str())).value_or(-1);
      });
    };
    EXPECT_EQ(valuesThere(), values) << "the editor shows the types of the building";
    const std::set<int> before = [&] {
      std::set<int> all;
      for (const auto& [number, name] : names) all.insert(number);
      return all;
    }();
    // Numbers whose old name went to a new parameter in this session.
    std::set<int> replaced;
    in(editor, [&] {
      for (int edits = pick(5); edits >= 0; --edits) {
        const auto types = manager->get_Types();
        auto current = types->begin();
        for (int skipped = pick(types->get_Size()); skipped > 0; --skipped) ++current;
        manager->set_CurrentType(*current);
        const int number = anyParameter();
        // A copy, because the rename below overwrites names[number] while the parameter is still
        // looked up by its old name.
        const std::string name = names[number];
        switch (pick(5)) {
          case 0:
            manager->RenameParameter(manager->get_Parameter(name.c_str()), names[number] = newName("Measure "));
            if (pick(2)) {  // another one takes its old name
              manager->Set(manager->AddParameter(name, PG_GEOMETRY, ParameterType::Length, false), newValue());
              names[++made] = name;
              replaced.insert(number);
            }
            break;
          case 1:
            manager->NewType(newName("Type "));
            break;
          case 2:
            if (names.size() < 3 || replaced.contains(number)) break;  // else the other one would stand for it
            manager->RemoveParameter(manager->get_Parameter(name.c_str()));
            names.erase(number);
            break;
          default:
            manager->Set(manager->get_Parameter(name.c_str()), newValue());
        }
      }
    });
    const auto answers = New<Answers>();
    answers->overwrites = pick(2);
    changed([&] { editor->LoadFamily(document, answers); });
    for (const auto& [type, edited] : valuesThere()) {
      // Asked before the inner loop, since values[type] creates the entry and the type would then
      // no longer count as new.
      const bool isNewType = !values.contains(type);
      // A type that the building already has keeps its values unless answers->overwrites is set,
      // but it takes those of parameters added in this session. A new type takes everything from
      // the editor.
      for (const auto& [number, value] : edited)
        if (isNewType || !before.contains(number) || answers->overwrites) values[type][number] = value;
    }
    for (auto& [type, own] : values) std::erase_if(own, [&](const auto& v) { return !names.contains(v.first); });
    editor->Close(false);
  }
};

TEST_F(EditedFamilies, LoseNoValueThatNobodyChanged) {
  const Ref<Document> drawn = newFamily("Cupboard");
  in(drawn, [&] {
    const Ref<FamilyManager> manager = drawn->get_FamilyManager();
    manager->NewType("Usual");
    for (int i = 0; i < 3; ++i) {
      // The right side counts first, so the first round makes "Measure 1" and files it under 2;
      // the next ones are "Measure 4" under 5 and "Measure 7" under 8. Numbers only grow, so
      // names.rbegin() is the newest.
      names[++made] = newName("Measure ");
      const auto parameter = manager->AddParameter(names.rbegin()->second, PG_GEOMETRY, ParameterType::Length, false);
      manager->Set(parameter, values["Usual"][names.rbegin()->first] = newValue());
    }
  });
  changed([&] { family = drawn->LoadFamily(document); });
  for (int round = 0; round < 100 && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    changed([&] { workInTheBuilding(); });
    expectAsBefore("after work in the building");
    if (pick(2)) editAndLoadBack();
    expectAsBefore("after the family was loaded back");
  }
}
