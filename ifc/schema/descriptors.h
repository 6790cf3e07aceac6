// The schema under its published names and numbers, for programs that ask about entities rather than instances.
#pragma once
#include <cstdint>
#include <string_view>

struct IfcEntity {
  std::uint32_t recordSize;  // the bytes of its own attributes that programs count on
  std::uint32_t index;       // 0 to 652: its place among the names
  const char* name;          // IFCWALL
  const char* compactName;   // what files have; the same for every entity of this schema

  // Lists end with null, and are null when there is nothing in them. An instance is never two of the subtypes.
  const IfcEntity* const* supertypes;
  const IfcEntity* const* subtypes;
  const IfcEntity* const* abstractSubtypes;  // of an entity that has no instances but theirs
};

struct IfcInverseRelation {  // an inverse attribute of the owner, and the attribute that it answers for
  std::uint32_t ownerEntity, referencingEntity;
  const char* inverseAttribute;
  const char* forwardAttribute;
  const char* referencingEntityName;
  const char* ownerEntityName;
  std::uint32_t lowerBound, upperBound;  // 2147483647: any number
};

extern const IfcEntity IfcEntityTable[653];
extern const IfcEntity* const SchemaEntityOrder[653];  // every one behind its supertypes
extern const IfcInverseRelation InverseRelationTable[115];

struct IfcInstanceInv {  // its rows, by number; null and 0 where there is none
  static const char* GetInverseAttrName(std::int32_t relation) { return row(relation).inverseAttribute; }
  static const char* GetForwardAttrName(std::int32_t relation) { return row(relation).forwardAttribute; }
  static const char* GetReferencingEntityName(std::int32_t relation) { return row(relation).referencingEntityName; }
  static const char* GetOwnerEntityName(std::int32_t relation) { return row(relation).ownerEntityName; }
  static std::uint32_t GetLowerBound(std::int32_t relation) { return row(relation).lowerBound; }
  static std::uint32_t GetUpperBound(std::int32_t relation) { return row(relation).upperBound; }
private:
  static const IfcInverseRelation& row(std::int32_t relation) {
    static constexpr IfcInverseRelation none{};
    return relation >= 0 && relation < 115 ? InverseRelationTable[relation] : none;
  }
};

const IfcEntity* IfcFindEntity(std::string_view name);  // "IFCWALL"; null when there is none
