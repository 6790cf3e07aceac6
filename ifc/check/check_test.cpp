/*
 * Pins down, word for word, what checking a model reports and whether it succeeds. Most tests
 * build a small model from records, check it backwards from the last instance, and compare the
 * gathered messages with lines made by the helpers, which spell out each wording. Errors make a
 * model invalid, whereas warnings about inverse attributes only add a line. Some tests then delete
 * or change instances and check the same model again. One test counts the schema's tables instead,
 * and one goes through IfcFile.
 */
#include <gtest/gtest.h>
#include "ifc/file.h"
#include "ifc/test_model.h"

using namespace ifc;

namespace {

using Lines = std::vector<std::string>;

// Checks once when made; after a change to the store check() has to be called again, which
// replaces valid and found.
struct Checked : Model {  // and what was said about it, the last instance first
  explicit Checked(const std::string& records) : Model(records) { check(); }
  void check() {
    // Gathers the messages of this check alone; they are copied into found before it goes.
    const Quiet quiet;
    valid = true;
    // i-- tests the old value, so the body sees size - 1 down to 0 and an empty store is skipped.
    // &= calls Check for each instance, where && would stop at the first invalid one and lose the
    // later messages.
    for (std::size_t i = store.order().size(); i--;)
      if (!store.order()[i]->IsDeletedOrMarked()) valid &= store.order()[i]->Check();
    found = quiet.sink.GetMessages();
  }
  // n has to be in the store, for what find returns is dereferenced as it is; of two with the same
  // number the first is taken.
  template<class Handle> Handle number(std::uint32_t n) const {
    return Handle(*std::ranges::find(store.order(), n, &Instance::number));
  }
  bool valid = false;
  Lines found;
};

std::string error(int code, const std::string& where, const std::string& text) {
  return "Error     " + std::to_string(code) + ": Instance #" + where + ": " + text;
}
std::string error(int code, int instance, int attribute, const std::string& text) {
  return error(code, std::to_string(instance) + ", attribute " + std::to_string(attribute), text);
}
std::string required(int instance, int attribute) {
  return error(20046, instance, attribute, "The attribute shall have a value ($ is not allowed)!");
}
std::string typeless(int instance, int attribute) {
  return error(20048, instance, attribute, "A typed parameter inside a select type shall not have the value <$>!");
}
std::string gap(int instance, int attribute) {
  return error(20049, instance, attribute, "The aggregation shall not contain optional elements!");
}
// found is #n for an instance of the wrong type or one that is defined nowhere, and $ for a
// deleted one.
std::string type(int instance, int attribute, const std::string& wanted, const std::string& found) {
  return error(
      20047, instance, attribute,
      "Expecting a reference to an instance of type <" + wanted + ">; " + found + " is not of the required type!");
}
std::string size(int instance, int attribute, const std::string& bound, int found) {
  return error(20050, instance, attribute,
               "The aggregation shall contain " + bound + " but it contains " + std::to_string(found) + "!");
}
std::string width(int instance, int attribute, const std::string& bound, int found) {
  return error(20051, instance, attribute, bound + " but it contains " + std::to_string(found) + "!");
}
// Of an owner and its inverse attribute; of those that refer to it and their attribute.
std::string inverse(int code, const std::string& owner, const std::string& bound, const std::string& referring,
                    const std::string& attribute, const std::string& inverseAttribute, const std::string& found) {
  // Only 10032 sets the two attribute names in angle brackets; the other wordings have them bare.
  const bool marked = code == 10032;
  const auto name = [&](const std::string& n) { return marked ? "<" + n + ">" : n; };
  return "Warning   " + std::to_string(code) + ": Each instance of " + owner + " shall be referenced by " + bound +
         " of " + referring + " through the attribute " + name(attribute) + " (according to the inverse attribute " +
         name(inverseAttribute) + " in " + owner + "). " + found;
}
std::string unused(int placement) {
  return inverse(10034, "IfcObjectPlacement", "at least 1 instance", "IfcProduct", "ObjectPlacement", "PlacesObject",
                 "#" + std::to_string(placement) + " is referenced by 0 instances of IfcProduct.");
}

}  // namespace

TEST(Check, SaysWhatIsWrong) {
  // Put before each case so that #90 can be referred to. It draws no message itself, so a case
  // lists only its own lines.
  const std::string history =
      "#90=IFCOWNERHISTORY(#91,#92,$,.ADDED.,$,$,$,0);\n#91=IFCPERSONANDORGANIZATION(#93,#94,$);"
      "\n#92=IFCAPPLICATION(#94,'1','a','b');\n#93=IFCPERSON('a',$,$,$,$,$,$,$);\n"
      "#94=IFCORGANIZATION($,'o',$,$,$);\n";
  // The lines are in the order of reporting: the later instance first. The first digit of a binary
  // says how many bits are unused, so ten digits carry 9 * 4 = 36 bits, above the 32 allowed, and
  // nine carry 32.
  const struct {
    std::string records;
    Lines found;
  } cases[] = {
      {"#1=IFCACTORROLE($,$,$);", {required(1, 1)}},
      {"#1=IFCACTIONREQUEST('2O2Fr$t4X7Zf8NOew3FNr2',#90,$,$,$,$);", {required(1, 6)}},
      {"#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#2=IFCCONVERSIONBASEDUNIT($,.LENGTHUNIT.,'foot',$);",
       {required(2, 1), required(2, 4)}},
      {"#1=IFCORIENTEDEDGE(*,*,#2,.T.);\n#2=IFCEDGE($,$);", {required(2, 1), required(2, 2)}},
      {"#1=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,$,$,.PLAN_VIEW.,$);", {required(1, 7)}},
      {"#1=IFCBSPLINECURVE(1,(#2,#2),.UNSPECIFIED.,.U.,.F.);\n#2=IFCCARTESIANPOINT((1.,2.,3.,4.));",
       {size(2, 1, "at most 3 elements", 4)}},
      {"#1=IFCPOLYLINE((#2));\n#2=IFCDIRECTION((1.,$));",
       {gap(2, 1), size(1, 1, "at least 2 elements", 1), type(1, 1, "IFCCARTESIANPOINT", "#2")}},
      {"#1=IFCCURVESTYLE($,$,IFCPOSITIVELENGTHMEASURE($),$);", {typeless(1, 3)}},
      {"#1=IFCMEASUREWITHUNIT(IFCCOMPLEXNUMBER((1.,2.,$)),#2);\n#2=IFCMONETARYUNIT(.EUR.);",
       {size(1, 1, "exactly 2 elements", 3), gap(1, 1)}},
      {"#1=IFCPIXELTEXTURE(.T.,.T.,.TEXTURE.,$,1,1,1,(\"000000000\",\"0\"));", {}},
      {"#1=IFCPIXELTEXTURE(.T.,.T.,.TEXTURE.,$,1,1,1,(\"0000000000\",\"0\"));",
       {width(1, 8, "The binary shall contain at most 32 characters", 36)}},
      {"#1=IFCSITE('2O2Fr$t4X7Zf8NOew3FNr',#90,$,$,$,$,$,$,.ELEMENT.,(1,2),(1,2,3,4,5),$,$,$);",
       {width(1, 1, "The string shall contain exactly 22 characters", 21), size(1, 10, "at least 3 elements", 2),
        size(1, 11, "at most 4 elements", 5)}},
      {"#1=IFCBOUNDARYEDGECONDITION($,$,$,$,$,$,$);", {}},
      {"#1=IFCLOCALPLACEMENT($,#2);\n#2=IFCLOCALPLACEMENT($,$);",
       {unused(2), required(2, 2), unused(1), type(1, 2, "not valid leaf type", "#2")}},
      {"#1=IFCTEXTUREVERTEX((0.,0.,0.));", {size(1, 1, "at most 2 elements", 3)}},
      {"#1=IFCRELCONNECTSPATHELEMENTS('2O2Fr$t4X7Zf8NOew3FNr2',#90,$,$,$,#2,#2,(),(1,$),.ATEND.,$);\n"
       "#2=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',#90,$,$,$,$,$,$);",
       {gap(1, 9), required(1, 11)}},
      {"#1=IFCTABLE('t',(#2));\n#2=IFCTABLEROW((IFCCOMPLEXNUMBER((1.)),IFCLABEL('a')),.F.);",
       {size(2, 1, "exactly 2 elements", 1)}},
      // Every entity from the root on: first its attributes, then its inverse ones.
      {"#1=IFCACTUATORTYPE($,#90,$,$,$,$,$,$,$,$);\n"
       "#2=IFCRELAGGREGATES('2O2Fr$t4X7Zf8NOew3FNr2',#90,$,$,#1,(#1));\n"
       "#3=IFCRELAGGREGATES('2O2Fr$t4X7Zf8NOew3FNr2',#90,$,$,#1,(#1));",
       {required(1, 1),
        inverse(10035, "IfcObjectDefinition", "at most 1 instance", "IfcRelDecomposes", "RelatedObjects", "Decomposes",
                "#1 is referenced by 2 instances of IfcRelDecomposes."),
        required(1, 10)}},
      {"#1=IFCDIMENSIONCURVE($,(#2),$);\n#2=IFCPRESENTATIONSTYLEASSIGNMENT((IFCNULLSTYLE(.NULL.)));\n"
       "#3=IFCTERMINATORSYMBOL($,(#2),$,#1);\n#4=IFCTERMINATORSYMBOL($,(#2),$,#1);\n"
       "#5=IFCTERMINATORSYMBOL($,(#2),$,#1);",
       {inverse(10035, "IfcDimensionCurve", "at most 2 instances", "IfcTerminatorSymbol", "AnnotatedCurve",
                "AnnotatedBySymbols", "#1 is referenced by 3 instances of IfcTerminatorSymbol.")}},
      {"#5=(IFCFOO());",
       {error(20055, "5", "The instance is empty (it shall contain at least one partial entity instance)!")}},
  };
  for (const auto& c : cases) {
    const Checked m(history + c.records);
    EXPECT_EQ(m.found, c.found) << c.records;
    // A model with warnings alone is still valid, so only lines that start with Error count here.
    EXPECT_EQ(m.valid, std::ranges::none_of(c.found, [](const auto& l) { return l.starts_with("Error"); }))
        << c.records;
  }
}

// How strict the schema is, counted from its tables: a "?" or a bound that is missing there shows here.
TEST(Check, KnowsAllThatIsAsked) {
  std::vector<const Relation*> bounded;
  for (const Relation& r : relations)
    if (r.size.least || r.size.most) bounded.push_back(&r);
  std::size_t levels = 0, lists = 0, withoutEnd = 0;
  for (EntityId e = 0; e < entityCount; ++e) {
    bool asks = std::ranges::any_of(bounded, [&](const Relation* r) { return r->owner.first == e; });
    // Inherited attributes stand in front, so last(own) leaves just those that the entity adds,
    // and none is counted again for its subtypes.
    for (const Attribute& a : entities[e].attributes.last(entities[e].own)) {
      const bool isList = a.kind == Kind::Aggregate;
      asks |= !a.optional || isList || a.kind == Kind::Reference || a.kind == Kind::Select || a.size.exact;
      lists += isList;
      // Lists with at least one element and no upper end, for which most is 0.
      withoutEnd += isList && a.size.least == 1 && !a.size.most;
    }
    levels += asks;
  }
  EXPECT_EQ(levels, 459u);
  EXPECT_EQ(bounded.size(), 48u);
  EXPECT_EQ(lists, 134u);
  EXPECT_EQ(withoutEnd, 108u);
  EXPECT_STREQ(IfcInstanceInv::GetForwardAttrName(44), "RelatedOpeningElement");
  EXPECT_EQ(IfcInstanceInv::GetUpperBound(23), 2u);
  EXPECT_EQ(IfcInstanceInv::GetUpperBound(51), 2147483647u);  // as published, though a group has exactly one
  // Numbers on both sides of the valid range give null and 0 rather than a row.
  for (const int none : {-1, 115}) {
    EXPECT_EQ(IfcInstanceInv::GetOwnerEntityName(none), nullptr);
    EXPECT_EQ(IfcInstanceInv::GetLowerBound(none), 0u);
  }
}

TEST(Check, BeginsWithTheLastInstance) {
  const Checked m(
      "#1=IFCPOLYLINE((#2));\n#2=IFCCARTESIANPOINT(());\n#3=IFCLOCALPLACEMENT($,#2);\n"
      "#4=IFCTRIMMEDCURVE(#1,(IFCPARAMETERVALUE($)),(#3),.U.,.BOTH.);\n#5=IFCPERSON('a',3,$,$,$,$,(#2),$);");
  // Said while reading. The values refused here stay unset, so the check below reports attributes
  // 4 and 5 of #4 as missing; attribute 2 of #5 is optional, and its loss draws no second message.
  EXPECT_EQ(
      m.messages,
      (Lines{error(20024, 4, 4, "Expecting a boolean value (.T. or .F.), but found <.U.>!"),
             error(20023, 4, 5, "Expecting one of the values <CARTESIAN, PARAMETER, UNSPECIFIED>, but found <.BOTH.>!"),
             error(20011, 5, 2, "Expecting a string value, but found <3>!")}));
  // #2 is a point, so it fails as a role of #5 and as the placement in #3, and its own empty list
  // is reported in its turn.
  EXPECT_EQ(m.found, (Lines{type(5, 7, "IFCACTORROLE", "#2"), typeless(4, 2), type(4, 3, "not valid leaf type", "#3"),
                            required(4, 4), required(4, 5), unused(3), type(3, 2, "not valid leaf type", "#2"),
                            size(2, 1, "at least 1 element", 0), size(1, 1, "at least 2 elements", 1)}));
  EXPECT_FALSE(m.valid);
}

TEST(Check, GoesBackwardsThroughTheFileAsItIsWritten) {
  const Quiet quiet;
  IfcFile file;
  const IfcActorRole_Hnd used = file.CreateIfcActorRole({}, {}, {});
  file.CreateIfcActorRole({}, {}, {});
  used.GetRole();  // so it is written last
  EXPECT_FALSE(file.CheckAllInstances());
  const Lines& found = quiet.sink.GetMessages();
  // Moved to the end of the file, #1 is checked before #2. Only the first two lines are compared,
  // so more may follow.
  EXPECT_EQ(Lines(found.begin(), found.begin() + 2), (Lines{required(1, 1), required(2, 1)}));
}

TEST(Check, FollowsReferencesToNothing) {
  // #9 is of an unknown entity and #8 is defined nowhere; both are reported by the number in the
  // reference, and the other odd records add no line.
  const Checked missing(
      "#1=IFCAXIS2PLACEMENT3D(#2,#9,#8);\n#2=IFCCARTESIANPOINT((0.,0.,0.));\n#9=IFCFOO(1);\n#3=IFCROOT('x');\n"
      "#4=!MINE(1);");
  EXPECT_EQ(missing.found, (Lines{type(1, 2, "IFCDIRECTION", "#9"), type(1, 3, "IFCDIRECTION", "#8")}));
  EXPECT_FALSE(missing.valid);
  EXPECT_EQ(Checked("#7=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',#1,$,$,$);").found,
            Lines{type(7, 2, "IFCOWNERHISTORY", "#1")});
  EXPECT_EQ(Checked("#7=IFCCARTESIANPOINT((1.,1.));\n#1=IFCVERTEXPOINT(#7);\n#7=IFCCARTESIANPOINT((2.,2.));\n"
                    "#2=IFCVERTEXPOINT(#7);")
                .found,
            Lines());

  Checked deleted(
      "#1=IFCPERSONANDORGANIZATION(#2,#3,(#4));\n#2=IFCPERSON('a',$,$,$,$,$,$,$);\n"
      "#3=IFCORGANIZATION($,'o',$,$,$);\n#4=IFCACTORROLE(.OWNER.,$,$);\n#5=IFCMETRIC('m',$,.HARD.,$,$,$,$,.EQUALTO.,$,#"
      "6);"
      "\n#6=IFCCALENDARDATE(1,1,2024);");
  EXPECT_EQ(deleted.found, Lines());
  for (const std::uint32_t n : {2, 4, 6}) deleted.number<IfcAnyHandle>(n).Delete();
  deleted.check();
  // A deleted target counts as unset in the required attribute and as a gap in the list, but the
  // select still holds it and so has the wrong type. The deleted instances themselves are skipped
  // by check().
  EXPECT_EQ(deleted.found, (Lines{type(5, 10, "not valid leaf type", "$"), required(1, 1), gap(1, 3)}));
}

TEST(Check, WarnsOfInverseAttributes) {
  // Lacks its two required attributes. Appended behind the other records, it is checked first, so
  // its errors head the list, and without relies on that.
  const std::string history = "#1=IFCOWNERHISTORY($,$,$,.ADDED.,$,$,$,0);\n";
  Checked m(
      "#10=IFCRELCONTAINEDINSPATIALSTRUCTURE('1111111111111111111111',#1,$,$,(#20,#21,#22),#30);\n"
      "#11=IFCRELCONTAINEDINSPATIALSTRUCTURE('1111111111111111111112',#1,$,$,(#20),#30);\n"
      "#20=IFCWALL('1111111111111111111113',#1,$,$,$,$,$,$);\n"
      "#21=IFCANNOTATION('1111111111111111111114',#1,$,$,$,$,$);\n"
      "#22=IFCSPACE('1111111111111111111115',#1,$,$,$,$,$,$,.ELEMENT.,.INTERNAL.,$);\n"
      "#30=IFCBUILDINGSTOREY('1111111111111111111116',#1,$,$,$,$,$,$,.ELEMENT.,$);\n"
      "#40=IFCZONE('1111111111111111111117',#1,$,$,$);\n" +
      history);
  // The zone inherits this bound from IfcGroup, so the warning names that entity and not IfcZone.
  const std::string group = inverse(10033, "IfcGroup", "exactly one instance", "IfcRelAssignsToGroup", "RelatingGroup",
                                    "IsGroupedBy",
                                    "#40 is not referenced by any IfcRelAssignsToGroup instance at all.");
  const Lines historyErrors{required(1, 1), required(1, 2)};
  const auto without = [&](Lines lines) {  // the errors of a history that nobody needs here
    EXPECT_EQ(Lines(lines.begin(), lines.begin() + 2), historyErrors);
    return Lines(lines.begin() + 2, lines.end());
  };
  // #20 is contained through both #10 and #11 where only one is allowed; #21 and #22 are named
  // once and draw nothing.
  EXPECT_EQ(without(m.found),
            (Lines{group, inverse(10035, "IfcElement", "at most 1 instance", "IfcRelContainedInSpatialStructure",
                                  "RelatedElements", "ContainedInStructure",
                                  "#20 is referenced by 2 instances of IfcRelContainedInSpatialStructure.")}));
  {
    const Quiet quiet;
    EXPECT_TRUE(m.number<IfcAnyHandle>(20).GetInstance()->Check());
  }
  EXPECT_EQ(m.number<IfcWall_Hnd>(20).GetContainedInStructure().GetCount(), 2u);
  EXPECT_EQ(m.number<IfcAnnotation_Hnd>(21).GetContainedInStructure().GetCount(), 1u);
  // Two for the wall #20, one for the annotation #21 and two for #30 make 5.
  EXPECT_EQ(m.store.referrerCount(), 5u);  // two for the storey, and none for the space
  // With #11 gone, the wall drops from 2 containers to 1 and loses its warning, while that of the
  // zone stays.
  m.number<IfcAnyHandle>(11).Delete();
  m.check();
  EXPECT_EQ(without(m.found), Lines{group});
  EXPECT_EQ(m.number<IfcWall_Hnd>(20).GetContainedInStructure().GetCount(), 1u);
}

TEST(Check, KnowsTheTableOfARow) {
  Checked m(
      "#1=IFCTABLE('T1',(#2,#3));\n#2=IFCTABLEROW((IFCLABEL('a'),IFCREAL(1.)),.T.);\n"
      "#3=IFCTABLEROW((IFCLABEL('b'),IFCCOUNTMEASURE(3)),.F.);");
  EXPECT_EQ(m.found, Lines());
  Lines sizes;
  for (Instance* i : m.store.order()) sizes.push_back(std::to_string(i->GetMemSize()));
  EXPECT_EQ(sizes, (Lines{"108", "143", "143"}));

  const auto table = m.number<IfcTable_Hnd>(1);
  const auto row2 = m.number<IfcTableRow_Hnd>(2), row3 = m.number<IfcTableRow_Hnd>(3);
  // Replaces the whole list of rows and checks again, so m.found belongs to the new list.
  const auto setRows = [&](std::initializer_list<IfcTableRow_Hnd> all) {
    IfcList<IfcTableRow_Hnd> rows;
    for (const IfcTableRow_Hnd& row : all) rows.Add(row);
    table.SetRows(rows);
    m.check();
  };
  const std::string none = inverse(10033, "IfcTableRow", "exactly one instance", "IfcTable", "Rows", "OfTable",
                                   "#2 is not referenced by any IfcTable instance at all.");
  setRows({row3});
  EXPECT_EQ(m.found, Lines{none});
  EXPECT_EQ(row2.GetOfTable().GetInstance(), nullptr);
  // The same row twice in one table counts as 2 references, against a bound of exactly one. #3
  // comes before #2, since the check goes backwards.
  setRows({row3, row3});
  EXPECT_EQ(m.found, (Lines{inverse(10032, "IfcTableRow", "exactly one instance", "IfcTable", "Rows", "OfTable",
                                    "#3 is referenced by 2 other instances."),
                            none}));
  EXPECT_TRUE(m.valid);
  // Both rows are back, so the only complaint afterwards comes from the deletion. The list keeps
  // the place of #2, which is a gap to the check and $ in the text.
  setRows({row2, row3});
  row2.Delete();
  m.check();
  EXPECT_EQ(m.found, Lines{gap(1, 2)});
  EXPECT_TRUE(m.text().starts_with("#1=IFCTABLE('T1',($,#3));\n"));
}
