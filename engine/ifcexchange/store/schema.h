// What IFC2X3 knows: its entities with their attributes, and what each of these can hold.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Vantrel::Engine {

struct IFCEntity;
struct IFCSelect;

struct IFCType {
  enum Kind : std::uint8_t { Boolean, Logical, Integer, Real, Text, Enumeration, Select, Reference };
  Kind kind = Text;
  std::string_view name{};                                  // as the schema has it: "IfcLabel"
  const IFCEntity* entity = nullptr;                        // to which a reference leads
  const IFCSelect* select = nullptr;                        // between which there is a choice
  const std::vector<std::string_view>* literals = nullptr;  // of an enumeration
  bool isList = false;
  bool isSet = false;  // a list that names each instance once, in any order
  int least = 0;       // values in the list
};
struct IFCSelect {  // a choice
  std::vector<const IFCEntity*> entities{};
  std::vector<IFCType> types{};
};
inline bool holdsInstances(const IFCType& type) { return type.entity || (type.select && type.select->types.empty()); }

struct IFCAttribute {
  std::string_view name;
  IFCType type;
  bool isOptional = false;
  bool isDerived = false;  // it follows from others: files have none
};
struct IFCEntity {
  std::string_view name;  // "IfcWall"
  std::string keyword{};  // "IFCWALL"
  const IFCEntity* super = nullptr;
  bool isAbstract = false;                 // only those below it can have instances
  std::vector<IFCAttribute> attributes{};  // in the order of files: inherited ones first
  int first = 0, last = 0;                 // its own number, and the greatest of those below it, which follow
  bool isKindOf(const IFCEntity& other) const { return first >= other.first && first <= other.last; }
  const IFCAttribute& at(std::string_view attribute) const;
};

const IFCEntity& ifcEntity(std::string_view name);          // "IfcWall"
const IFCEntity* findIfcEntity(std::string_view name);      // null: there is none
const IFCEntity* findIfcKeyword(std::string_view keyword);  // as files have it: "IFCWALL"
// Whether a reference or a choice of that type may lead to an instance of the entity.
bool admits(const IFCType& type, const IFCEntity& entity);

}  // namespace Vantrel::Engine
