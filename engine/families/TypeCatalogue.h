// A list of types beside a family's file: "Window.txt" for "Window.tarsilf". The head line begins with a tab and names
// parameters, each other line has the name of a type and its values as people type them, with tabs between. Other texts
// may lie there, too: what names no parameter of the family is no such list.
#pragma once
#include <string>
#include <vector>

namespace Vantrel::Engine {

class Family;
class FamilySymbol;

struct TypeCatalogue {
  struct Row {
    std::string name;
    std::vector<std::string> values;
  };
  std::vector<std::string> parameters;
  std::vector<Row> rows;

  static TypeCatalogue beside(const std::string& familyFile, const Family& family);  // empty: there is none
};

// Gives a type the values of a row. What the family does not know is passed over. Throws when a value cannot be read.
void apply(const TypeCatalogue& catalogue, const TypeCatalogue::Row& row, const FamilySymbol& type);

}  // namespace Vantrel::Engine
