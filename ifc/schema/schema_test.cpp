/*
 * Holds the generated tables to known totals, sizes and single rows. The first two tests use the
 * tables under the depth-first ids, the others those under the numbers of the text, and the layout
 * test compares the two, since block sizes are computed on both sides. Totals that agree do not
 * show that rows stand in the right order, so single places are checked as well.
 */
#include "ifc/schema/schema.h"
#include <gtest/gtest.h>
#include <map>
#include <set>
#include "ifc/schema/descriptors.h"
#include "ifc/schema/partlayout.h"

namespace ifc {
namespace {

// Place is number: a line too many or too few in the schema text moves everything behind it.
TEST(Schema, HasThePublishedNumbers) {
  std::map<Kind, int> kinds;
  std::map<int, int> recordSizes;
  int abstract = 0, roots = 0, adding = 0, attributes = 0, inAllRecords = 0, derived = 0;
  for (EntityId e = 0; e < entityCount; ++e) {
    const Entity& entity = entities[e];
    abstract += entity.abstract;
    // A root stands as its own supertype.
    roots += entity.super == e;
    adding += entity.own > 0;
    attributes += entity.own;
    inAllRecords += int(entity.attributes.size());
    ++recordSizes[entity.recordSize];
    for (const Attribute& a : entity.attributes) derived += a.derived;
    // Own attributes come last in a record; taking just these counts each once, where it is
    // declared.
    for (const Attribute& a : entity.attributes.last(entity.own)) ++kinds[a.kind];
    EXPECT_EQ(findEntity(entity.keyword), e);
    EXPECT_LE(entity.attributes.size(), mostAttributes);
    // The ids below an entity lie within the range of its supertype; a root is compared with
    // itself.
    EXPECT_TRUE((Entities{entity.super, entities[entity.super].last}.contain(entity.last)));
  }
  EXPECT_EQ(findEntity("IFCWALLX"), noEntity);
  EXPECT_EQ(findEntity(""), noEntity);
  EXPECT_EQ(abstract, 97);
  EXPECT_EQ(roots, 101);
  EXPECT_EQ(adding, 498);
  EXPECT_EQ(attributes, 1320);
  EXPECT_EQ(inAllRecords, 4014);
  EXPECT_EQ(derived, 7);
  // These add up to the 1320 attributes above.
  const std::map<Kind, int> expected{{Kind::Real, 399},     {Kind::Integer, 27},    {Kind::Number, 4},
                                     {Kind::Boolean, 24},   {Kind::Logical, 10},    {Kind::Enumeration, 178},
                                     {Kind::String, 191},   {Kind::Reference, 251}, {Kind::Select, 102},
                                     {Kind::Aggregate, 134}};
  EXPECT_EQ(kinds, expected);
  // A record of 1 byte belongs to an entity that adds no attribute: 155 of them and the 498 that
  // add some make 653. Of the sizes not listed only the greatest is checked.
  for (const auto& [size, count] : std::map<int, int>{{1, 155}, {4, 88}, {8, 86}, {16, 110}, {24, 81}, {32, 47}})
    EXPECT_EQ(recordSizes[size], count) << size;
  EXPECT_EQ(recordSizes.rbegin()->first, 144);

  std::size_t literals = 0, onlyEntities = 0, onlyTypes = 0;
  for (const EnumerationType& e : enumerations) literals += e.literals.size();
  for (const SelectType& s : selects) {
    // A select that has both types and entities counts in neither.
    onlyEntities += s.types.empty();
    onlyTypes += s.entities.empty();
  }
  EXPECT_EQ(literals, 1310u);
  EXPECT_EQ(onlyEntities, 32u);
  EXPECT_EQ(onlyTypes, 6u);

  // Sets, as several relations may answer for one attribute and one owner may have several
  // inverses.
  std::set<std::pair<EntityId, int>> answered;
  std::set<EntityId> owners, referring;
  int single = 0;
  for (const Relation& r : relations) {
    answered.insert({r.referring, r.attribute});
    owners.insert(r.owner.first);
    referring.insert(r.referring);
    // tables() marks an inverse without a set as exact.
    single += r.size.exact;
  }
  EXPECT_EQ(answered.size(), 111u);
  EXPECT_EQ(owners.size(), 63u);
  EXPECT_EQ(referring.size(), 77u);
  EXPECT_EQ(single, 8);
}

TEST(Schema, KnowsSizes) {
  // The attribute is counted from 0 over the whole record, inherited ones first.
  const auto size = [](const char* keyword, std::size_t attribute) {
    const Size s = entities[findEntity(keyword)].attributes[attribute].size;
    return std::tuple(s.least, s.most, s.exact);
  };
  EXPECT_EQ(size("IFCWALL", 0), std::tuple(22, 22, true));  // by its type
  EXPECT_EQ(size("IFCSITE", 9), std::tuple(3, 4, false));   // likewise
  EXPECT_EQ(size("IFCPOLYLINE", 0), std::tuple(2, 0, false));
  EXPECT_EQ(size("IFCTEXTUREVERTEX", 0), std::tuple(2, 2, false));  // a range that allows but one

  struct {
    const char* keyword;
    int bytes;  // of an instance without texts and lists
  } blocks[] = {{"IFCMONETARYUNIT", 12}, {"IFCVERTEX", 25},
                {"IFCPLANAREXTENT", 40}, {"IFCDIMENSIONPAIR", 41},
                {"IFCWALL", 89},         {"IFCWALLSTANDARDCASE", 97},
                {"IFCBUILDING", 112},    {"IFCSTRUCTURALSTEELPROFILEPROPERTIES", 224}};
  // The standard wall follows from the wall: 89 is rounded up to 96, and 1 byte for a part without
  // attributes gives 97.
  for (const auto& b : blocks) EXPECT_EQ(entities[findEntity(b.keyword)].blockSize, b.bytes) << b.keyword;
}

TEST(Schema, DescribesEntitiesByTheirPublishedNumbers) {
  EXPECT_STREQ(IfcEntityTable[0].name, "IFC2DCOMPOSITECURVE");
  EXPECT_STREQ(IfcEntityTable[0].supertypes[0]->name, "IFCCOMPOSITECURVE");
  // The lookup wants the upper-case keyword; the mixed-case name further down finds nothing.
  const IfcEntity* wall = IfcFindEntity("IFCWALL");
  ASSERT_EQ(wall, &IfcEntityTable[639]);
  EXPECT_STREQ(wall->subtypes[0]->name, "IFCWALLSTANDARDCASE");
  EXPECT_EQ(wall->subtypes[1], nullptr);
  // The wall is not abstract, so descriptors() writes nullptr here although it has a subtype.
  EXPECT_EQ(wall->abstractSubtypes, nullptr);
  EXPECT_EQ(IfcFindEntity("IfcWall"), nullptr);
  EXPECT_EQ(IfcFindEntity("IFCROOT")->supertypes, nullptr);
  const IfcEntity* const* profiles =
      IfcFindEntity("IFCPARAMETERIZEDPROFILEDEF")->subtypes;  // by their mixed-case names
  // Capitals sort before small letters, so 130 comes first although 76 is earlier in the text.
  EXPECT_EQ(profiles[0]->index, 130u);
  EXPECT_EQ(profiles[1]->index, 76u);

  std::set<const IfcEntity*> seen;
  for (const IfcEntity* e : SchemaEntityOrder) {
    // An entity has to come after its supertype, and just once.
    EXPECT_TRUE(!e->supertypes || seen.contains(e->supertypes[0])) << e->name;
    EXPECT_TRUE(seen.insert(e).second) << e->name;
  }
  // The 101 roots fill places 0 to 100 in the order of the text, so place 101 is the first entity
  // of the second level.
  EXPECT_EQ(SchemaEntityOrder[0]->index, 3u);
  EXPECT_STREQ(SchemaEntityOrder[77]->name, "IFCROOT");
  EXPECT_STREQ(SchemaEntityOrder[101]->name, "IFCPOSTALADDRESS");
}

TEST(Schema, LaysOutInstancesAsProgramsCountOn) {
  // AddPart() and measure() apply the same rounding in separate code; a change to one has to be
  // made in the other.
  for (const Entity& e : entities) EXPECT_EQ(IfcPartLayout::Of(e.index).GetDataSize(), e.blockSize) << e.name;
  const IfcPartLayout& extent = IfcPartLayout::Of(int(IfcFindEntity("IFCPLANAREXTENT")->index));
  // Two parts lie at 8 and 16; the leaf begins at 24 and its 16 bytes end at 40, the block size
  // expected for this entity above.
  EXPECT_EQ(extent.GetOffset(extent.GetLeaf()), 24u);
  EXPECT_EQ(extent.GetPartCount(), 3u);
  // 653 is the slot behind the last entity, which has no parts and leaf -2.
  EXPECT_FALSE(extent.HasPart(639) || IfcPartLayout::Of(653).HasPart(0) || IfcPartLayout::Of(653).HasLeaf());

  IfcPartLayout layout;
  layout.AddPart(147, 28);
  layout.AddPart(147, 99);  // is there already
  layout.AddPart(3, 24);
  // Part 147 takes bytes 8 to 36; the next one starts at 40 and ends at 64.
  EXPECT_EQ(layout.GetOffset(3), 40u);
  EXPECT_EQ(layout.GetDataSize(), 64u);
}

TEST(Schema, NumbersInverseAttributes) {
  // The number of a relation is its place among all inverses in the text, so one added or lost
  // moves those behind it.
  struct {
    int relation;
    const char *owner, *inverse, *referring, *forward;
    std::uint32_t least, most;
  } cases[] = {
      {0, "IfcActor", "IsActingUpon", "IfcRelAssignsToActor", "RelatingActor", 0, 2147483647},
      {23, "IfcDimensionCurve", "AnnotatedBySymbols", "IfcTerminatorSymbol", "AnnotatedCurve", 0, 2},
      {42, "IfcElement", "ContainedInStructure", "IfcRelContainedInSpatialStructure", "RelatedElements", 0, 1},
      {51, "IfcGroup", "IsGroupedBy", "IfcRelAssignsToGroup", "RelatingGroup", 0, 2147483647},  // a single one
      {112, "IfcTextureCoordinate", "AnnotatedSurface", "IfcAnnotationSurface", "TextureCoordinates", 1, 1},
      {114, "IfcTypeObject", "ObjectTypeOf", "IfcRelDefinesByType", "RelatingType", 0, 1},
  };
  for (const auto& c : cases) {
    const IfcInverseRelation& r = InverseRelationTable[c.relation];
    EXPECT_STREQ(r.ownerEntityName, c.owner);
    EXPECT_STREQ(r.inverseAttribute, c.inverse);
    EXPECT_STREQ(r.referencingEntityName, c.referring);
    EXPECT_STREQ(r.forwardAttribute, c.forward);
    EXPECT_EQ(std::pair(r.lowerBound, r.upperBound), std::pair(c.least, c.most)) << c.inverse;
  }
  EXPECT_STREQ(IfcInstanceInv::GetOwnerEntityName(114), "IfcTypeObject");
  // The numbers just outside either end of the 115 relations; they are answered with null and 0.
  for (const int none : {-1, 115}) {
    EXPECT_EQ(IfcInstanceInv::GetInverseAttrName(none), nullptr);
    EXPECT_EQ(IfcInstanceInv::GetUpperBound(none), 0u);
  }
}

}  // namespace
}  // namespace ifc
