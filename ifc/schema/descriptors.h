// The schema under its published names and numbers, for programs that ask about entities rather than instances.
#pragma once

#include <cstdint>
#include <string_view>

struct IfcEntity {
  std::uint32_t recordSize;  // specified bytes of its own attributes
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

const IfcEntity* IfcFindEntity(std::string_view name);  // "IFCWALL"; null when there is none

// For tables of names. A mask is one less than a power of two, and fits the smaller of the two sizes.
std::uint32_t IfcStringHash(const char* text);
std::uint32_t IfcHashTableMask(std::int32_t a, std::int32_t b);
