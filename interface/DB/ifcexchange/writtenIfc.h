// What tests ask of an IFC file that was written. The IFC toolkit reads it: nobody judges his own writing. Not for
// add-ins.
#pragma once
#include <map>
#include <string>
#include <vector>

namespace Vantrel::Tarsil {

struct WrittenIfc {
  bool isValid = false;                // the schema allows all that is there, and each global id is there once
  std::map<std::string, int> count{};  // of instances, by their entities: "IFCWALL"
  struct Product {
    std::string entity, name, storey;
    double volume = 0;                                        // less its openings
    double low[3]{1e9, 1e9, 1e9}, high[3]{-1e9, -1e9, -1e9};  // the box around its body, in the model
    int openings = 0, fills = 0;
    std::string type, material;
    std::string kind;                                 // what its program calls that: "Roofs:Sloped glazing"
    std::string group;                                // to which it is assigned
    std::map<std::string, std::string> properties{};  // "Pset_WallCommon.IsExternal": "yes"
  };
  std::map<std::string, Product> products{};  // by their global ids
  std::vector<Product> all(const std::string& entity) const;
  static WrittenIfc read(const std::string& path);
  // In which products another file differs from this one, a line for each kind of difference. None: in nothing.
  std::vector<std::string> compare(const WrittenIfc& other) const;
};

}  // namespace Vantrel::Tarsil
