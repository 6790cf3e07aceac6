// What reading says about records that are not as they should be, word for word.
#include <gtest/gtest.h>
#include <random>
#include <set>
#include <sstream>
#include "ifc/step/text.h"
#include "ifc/test_model.h"

using namespace ifc;

namespace {

using Lines = std::vector<std::string>;

// Doubles the text and halves the count, so the depth grows only with the logarithm of times: five
// times "ab" is twice "abab" plus once "ab". Zero times gives an empty text.
std::string repeat(const std::string& text, std::size_t times) {
  if (times < 2) return times ? text : "";
  return repeat(text + text, times / 2) + repeat(text, times % 2);
}

struct Case {
  const char* records;
  const char* written;
  Lines messages;
};

// Reads every case twice, the second time with care, and expects the same messages and the same
// text from both. A case therefore also guards against the two ways drifting apart.
void expect(const std::vector<Case>& cases, const std::string& level = "2;1") {
  for (const Case& c : cases) {
    Model m(c.records, false, level);
    EXPECT_EQ(m.messages, c.messages) << c.records;
    EXPECT_EQ(m.text(), c.written) << c.records;
    Model careful(c.records, true, level);
    EXPECT_EQ(careful.messages, c.messages) << "with care: " << c.records;
    EXPECT_EQ(careful.text(), c.written) << "with care: " << c.records;
  }
}

}  // namespace

// A number of the other kind is converted with a message, not refused: 5 becomes 5. for a real,
// and -2.9 becomes -2 for an integer, cut towards zero. What cannot be held becomes unset.
TEST(Reading, TakesNumbersAsTheyAreMeant) {
  // Two wordings with two codes: the coordinates of a point get message 2, the count measures get
  // message 3, also inside a typed parameter.
  const std::string point = "Missing decimal point in real number without fractional part!";
  const std::string number =
      "Missing decimal point; number values shall be exchanged as real values always (even if they have no fractional "
      "part)!";
  // The limits differ by kind. 1.E400 is too large for a double and becomes unset, while 1.E-400
  // quietly becomes 0. Twenty nines are refused as an integer, but as a coordinate they round to
  // 1.E+20. The integer -9223372036854775808 is refused like those beyond the range.
  expect({
      {"#1=IFCCARTESIANPOINT((0.,1.5,-2));",
       "#1=IFCCARTESIANPOINT((0.,1.5,-2.));\n",
       {"          2: Instance #1, attribute 1: " + point}},
      {"#2=IFCQUANTITYCOUNT('n',$,$,5);",
       "#2=IFCQUANTITYCOUNT('n',$,$,5.);\n",
       {"          3: Instance #2, attribute 4: " + number}},
      {"#3=IFCDIMENSIONALEXPONENTS(1,0,0,0,0,0,-2.9);",
       "#3=IFCDIMENSIONALEXPONENTS(1,0,0,0,0,0,-2);\n",
       {"Warning   10002: Instance #3, attribute 7: Found a real value instead of an integer constant; the fractional "
        "part will be ignored!"}},
      {"#4=IFCMEASUREWITHUNIT(IFCCOUNTMEASURE(3),#5);\n#5=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);",
       "#4=IFCMEASUREWITHUNIT(IFCCOUNTMEASURE(3.),#5);\n#5=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);\n",
       {"          3: Instance #4, attribute 1: " + number}},
      {"#6=IFCSIUNIT($,.LENGTHUNIT.,$,.METRE.);",
       "#6=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n",
       {"Warning   10006: Instance #6, attribute 1: Expecting a <*> parameter for the attribute which is redeclared as "
        "DERIVEd, but found <$>!"}},
      {"#1=IFCCARTESIANPOINT((1E3,1.E400,1.E-400,+7.));",
       "#1=IFCCARTESIANPOINT((1000.,$,0.,7.));\n",
       {"Warning   10010: <t.ifc>, line 8, column 25: Missing full stop in real number!",
        "Error     20010: Instance #1, attribute 1: Expecting a real value, but found <1.e400>!"}},
      {"#1=IFCOWNERHISTORY($,$,$,$,99999999999999999999,$,$,-9223372036854775808);",
       "#1=IFCOWNERHISTORY($,$,$,$,$,$,$,$);\n",
       {"Error     20006: Instance #1, attribute 5: Expecting an integer value, but found <99999999999999999999>!",
        "Error     20006: Instance #1, attribute 8: Expecting an integer value, but found <-9223372036854775808>!"}},
      {"#1=IFCCARTESIANPOINT((99999999999999999999));",
       "#1=IFCCARTESIANPOINT((1.E+20));\n",
       {"          2: Instance #1, attribute 1: " + point}},
  });
  // With true, text puts blanks around the equal sign, before an opening bracket and behind
  // commas. The points that reading added appear here as well.
  EXPECT_EQ(Model("#1=IFCCARTESIANPOINT((0.,1.5,-2));\n#4=IFCMEASUREWITHUNIT(IFCCOUNTMEASURE(3),#5);\n"
                  "#5=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);")
                .text(true),
            "#1 = IFCCARTESIANPOINT ((0., 1.5, -2.));\n#4 = IFCMEASUREWITHUNIT (IFCCOUNTMEASURE (3.), #5);\n"
            "#5 = IFCSIUNIT (*, .LENGTHUNIT., $, .METRE.);\n");
}

// A value of the wrong kind costs only itself. It becomes unset at its place, in a list as well,
// so (#1,IFCREAL(1.)) turns into ($,IFCREAL(1.)) and what follows keeps its position. An abstract
// entity gives no instance, and then nothing is said about its values.
TEST(Reading, RefusesValuesOfAnotherKind) {
  // Names instance #1 in every message, which is why the one about instance #2 below is written
  // out.
  const auto says = [](int code, int attribute, const std::string& expected, const std::string& found) {
    return "Error     " + std::to_string(code) + ": Instance #1, attribute " + std::to_string(attribute) +
           ": Expecting " + expected + ", but found <" + found + ">!";
  };
  // In the last case "3F" comes back as "31". The leading 3 says that three bits of the first
  // digit are unused, so of F, which is 1111, only the last bit counts.
  expect({
      {"#1=IFCPERSON('a',3,(1),'x',*,#7,$,$);\n",
       "#1=IFCPERSON('a',$,$,$,$,$,$,$);\n",
       {says(20011, 2, "a string value", "3"), says(20011, 3, "a string value", "(1)"), says(20007, 4, "a list", "'x'"),
        says(20007, 5, "a list", "*"), says(20007, 6, "a list", "#7")}},
      {"#1=IFCTEXTSTYLETEXTMODEL(5,$,$,$,$,$,$);",
       "#1=IFCTEXTSTYLETEXTMODEL($,$,$,$,$,$,$);\n",
       {says(20012, 1, "a typed parameter", "5")}},
      {"#1=IFCMEASUREWITHUNIT(#1,$);\n#2=IFCPROPERTYLISTVALUE('a',$,(#1,IFCREAL(1.)),$);",  // never an instance
       "#1=IFCMEASUREWITHUNIT($,$);\n#2=IFCPROPERTYLISTVALUE('a',$,($,IFCREAL(1.)),$);\n",
       {says(20012, 1, "a typed parameter", "#1"),
        "Error     20012: Instance #2, attribute 3: Expecting a typed parameter, but found <#1>!"}},
      {"#1=IFCTRIMMEDCURVE(#1,(IFCPARAMETERVALUE($),! IFCX(1),IFCLABEL('x'),3.),$,'T',.BOTH.);",
       "#1=IFCTRIMMEDCURVE(#1,(IFCPARAMETERVALUE($),$,$,$),$,$,$);\n",
       {says(20026, 2, "an instance reference or one of the following typed parameters: <IfcParameterValue>",
             "! IFCX (1)"),
        says(20027, 2, "an instance reference or one of the following typed parameters: <IfcParameterValue>",
             "IFCLABEL ('x')"),
        says(20005, 2, "an instance reference or a typed parameter", "3"),
        says(20002, 4, "a boolean value (.T. or .F.)", "'T'"),
        says(20023, 5, "one of the values <CARTESIAN, PARAMETER, UNSPECIFIED>", ".BOTH.")}},
      {"#1=IFCCOSTVALUE($,$,IFCLABEL('x'),IFCLABEL('y'),5,$,'Estimate',$);",
       "#1=IFCCOSTVALUE($,$,$,$,$,$,'Estimate',$);\n",
       {says(20027, 3,
             "an instance reference or one of the following typed parameters: <IfcRatioMeasure, "
             "IfcMonetaryMeasure>",
             "IFCLABEL ('x')"),
        says(20004, 4, "an instance reference", "IFCLABEL ('y')"), says(20004, 5, "an instance reference", "5")}},
      {"#1=IFCBSPLINECURVE(3,(),.X.,5,.U.);",
       "",
       {"Error     20019: Reading instance #1: Entity <IFCBSPLINECURVE> is an abstract supertype that may not be "
        "instantiated without any of its subtypes!"}},
      {"#1=IFCBEZIERCURVE('3',((1.)),7,5,.X.);",
       "#1=IFCBEZIERCURVE($,($),$,$,$);\n",
       {says(20006, 1, "an integer value", "'3'"), says(20004, 2, "an instance reference", "(1)"),
        says(20003, 3, "an enumeration value", "7"), says(20008, 4, "a logical value (.T., .F. or .U.)", "5"),
        says(20025, 5, "a logical value (.T., .F. or .U.)", ".X.")}},
      {"#1=IFCPIXELTEXTURE(.T.,.U.,$,$,1,1,1,(\"3F\",'x'));",
       "#1=IFCPIXELTEXTURE(.T.,$,$,$,1,1,1,(\"31\",$));\n",
       {says(20024, 2, "a boolean value (.T. or .F.)", ".U."), says(20001, 8, "a binary value", "'x'")}},
  });
}

// Ordinary records are read by a faster way than all others. Which one it was must not show, whatever stands where.
TEST(Reading, HasTwoWaysWithOneResult) {
  // The stream below splits these at blanks, so no value may contain one. The 33 values become
  // records #2 to #34; #1 therefore exists as a target and #99 does not.
  const std::string values =
      "$ * #1 #99 -2.5 7 99999999999 'x' .T. .U. .X. \"0F\" () ($) (*) (1,2.) (#1,#99) ((1.)) ('a',$) (\"0F\") !X(1) "
      "IFCLABEL('x') IFCLABEL($) IFCREAL(#1) IFCREAL(*) IFCREAL() IFCINTEGER(2.5) IFCBOOLEAN(.U.) IFCCOUNTMEASURE(3) "
      "IFCNULLSTYLE(.NULL.) IFCNULLSTYLE(.X.) IFCCOMPLEXNUMBER((1.,2)) (IFCPARAMETERVALUE(1.),#1)";
  // One attribute stands for all that share kind, element kind, type and derived mark. Without
  // this the test would repeat the same 33 records for each attribute of the schema.
  std::set<std::tuple<Kind, Kind, std::uint16_t, bool>> seen;
  // An entity's own attributes stand behind the inherited ones, so place starts at the total less
  // its own: with eight attributes, three of them its own, at 5. Abstract entities are passed over
  // because no instance of them would be read.
  for (const Entity& e : entities)
    for (std::size_t place = e.attributes.size() - e.own; place < e.attributes.size() && !e.abstract; ++place) {
      const Attribute& a = e.attributes[place];
      if (!seen.emplace(a.kind, a.element, a.type, a.derived).second) continue;
      std::istringstream each(values);
      std::string records = "#1=IFCVERTEX();";
      int number = 1;
      // The loop's last step closes the record that its body left open, so records ends with a
      // complete one.
      for (std::string value; each >> value; records += ");") {
        records.append("\n#").append(std::to_string(++number)).append("=").append(e.keyword) += "(";
        // Only the tested place gets the value. The others are unset, or an asterisk where
        // derived, so they add no messages of their own: with three attributes and place 1 the
        // value 7 gives $,7,$.
        for (std::size_t i = 0; i < e.attributes.size(); ++i)
          records.append(i ? "," : "").append(i == place ? value : e.attributes[i].derived ? "*" : "$");
      }
      Model ordinary(records), careful(records, true);
      EXPECT_EQ(ordinary.messages, careful.messages) << records;
      EXPECT_EQ(ordinary.text(), careful.text()) << records;
    }
}

// Texts are decoded on reading and encoded anew on writing, so what comes out is one spelling for
// many: two hex digits for characters below 256, four for others up to FFFF, eight for the rest.
// Malformed sequences get a message and cost no more than themselves.
TEST(Reading, DecodesTexts) {
  // The text starts at column 23, behind the 22 characters of before. A reported column is the one
  // behind what was read: the tab in "a\tb" stands at 24 and is reported at 25.
  const auto at = [](int code, int column, const std::string& text) {
    return "Warning   " + std::to_string(code) + ": <t.ifc>, line 8, column " + std::to_string(column) + ": " + text;
  };
  const auto text = [](const std::string& given, const std::string& written, const Lines& messages = {}) {
    const std::string before = "#1=IFCORGANIZATION($,'", behind = "',$,$,$);";
    for (const bool careful : {false, true}) {
      Model m(before + given + behind, careful);
      EXPECT_EQ(m.text(), before + written + behind + "\n") << given;
      EXPECT_EQ(m.messages, messages) << given;
    }
  };
  // Apostrophes and backslashes are doubled in the file and single in memory, so they must be
  // doubled again on writing.
  text("It''s a\\\\b", "It''s a\\\\b");
  // Line ends vanish, whether one character or two, and leave no blank in their place.
  text("one\ntwo\r\n", "onetwo");
  text("\\X\\E9\\x\\e9\\S\\i\\X2\\00E90041\\X0\\", "\\X\\E9\\X\\E9\\X\\E9\\X\\E9A");
  text("\\PB\\\\S\\a\\N\\\\F\\", "\\X\\E1");
  text("\\X2\\4E2D6587\\X0\\ \\X4\\0001F600\\X0\\", "\\X2\\4E2D6587\\X0\\ \\X4\\0001F600\\X0\\");
  // D83D is 3D above D800 and DE00 is 200 above DC00, so together they give 10000 + 3D * 400 + 200
  // = 1F600, all in hex. The single half behind it has no partner and is kept as a code.
  text("\\X2\\D83DDE00\\X0\\\\X2\\D83D\\X0\\", "\\X4\\0001F600\\X0\\\\X2\\D83D\\X0\\");  // a pair is one character
  text("\\X2\\D83D\\X0\\\\X2\\DE00\\X0\\\\X2\\DE00\\X0\\",
       "\\X4\\0001F600\\X0\\\\X2\\DE00\\X0\\");  // also in two pieces
  // A zero character is part of the text and must not end it, neither in the store nor on writing.
  text("a\\X\\00b", "a\\X\\00b");
  // The first two bytes are UTF-8 and the third is none, so it is taken as Latin. Both give the
  // same character, and only the first of them is reported.
  text("\xC3\xA9\xE9", "\\X\\E9\\X\\E9",
       {at(10021, 24, "The character <\xC3\xA9> shall be exchanged by its code; it is kept as it is!")});
  text("a\tb\v", "a\\X\\09b\\X\\0B",
       {at(10021, 25, "The character <\t> shall be exchanged by its code; it is kept as it is!")});
  text("\xE6\x96\x87\xF0\x9F\x98\x80", "\\X2\\6587\\X0\\\\X4\\0001F600\\X0\\",
       {at(10021, 24, "The character <\xE6\x96\x87> shall be exchanged by its code; it is kept as it is!")});
  text("\\S\\\xE9", "", {at(10012, 27, "Invalid character <é> - \\S\\ sequence is ignored!")});
  text("\\X\\G1", "G1", {at(10013, 28, "Invalid hexadecimal number <G1> - binary character is ignored!")});
  text("\\PJ\\", "", {at(10014, 27, "Invalid alphabet reference <\\PJ\\> - only values from <A> to <I> are valid!")});
  text("\\X2\\00E9", "\\X\\E9",
       {at(10015, 35, "Invalid two-octet hexadecimal number <',$,> - ISO 10646 character is ignored!")});
  text("\\X2\\\\X0\\", "", {at(10016, 31, "Missing hexadecimal numbers after \\X2\\!")});
  // Here no number came before the bad one, so a second message follows, and the eight characters
  // remain as plain text.
  text("\\X4\\0000004G", "0000004G",
       {at(10017, 35, "Invalid four-octet hexadecimal number <0000004G> - ISO 10646 character is ignored!"),
        at(10018, 35, "Missing hexadecimal numbers after \\X4\\!")});
  text("\\Qab", "\\\\Qab",
       {at(10019, 27, "Invalid control sequence <\\Qab> - single backslash <\\> is inserted into the string!")});
  // The last character there is has the code 10FFFF; 110000 is the first beyond it.
  text("\\X4\\00110000\\X0\\", " ", {at(10024, 35, "ISO 10646 coded character <00110000> is replaced with a blank!")});

  Model m("#1=IFCORGANIZATION($,'\\X\\E9\\S\\i\\X2\\00E90041\\X0\\',$,$,$);");
  // Writing has to happen first, since its messages are gathered only then, apart from those of
  // reading.
  m.text();
  EXPECT_EQ(m.writing, Lines{"Warning   10031: The string <éééA> contains 3 special characters which are exchanged as "
                             "hexcodes - this may lead to problems on systems with a different character set."});
}

// An unreadable token in a parameter list leaves an unset value and the record survives. One in
// the instance number or at the start of the record leaves nothing to attach values to, and the
// record is lost.
TEST(Reading, ComplainsAboutTokens) {
  const auto at = [](int code, int column, const std::string& text) {
    return (code < 20000 ? "Warning   " : "Error     ") + std::to_string(code) + ": <t.ifc>, line 8, column " +
           std::to_string(column) + ": " + text;
  };
  // Places must not shift. In (1.5.3,,2.) the parser takes 1.5, meets the unreadable rest and
  // turns the value just added into an unset one; the empty place between the commas adds another,
  // so 2. is still the third.
  expect({
      {"#1=IFCPIXELTEXTURE(.T.,.T.,$,$,1,1,1,(\"0\\N\\F\",\"0\\AB\",\"0\",\"235\"));",
       "#1=IFCPIXELTEXTURE(.T.,.T.,$,$,1,1,1,(\"0F\",\"0AB\",\"0\",\"235\"));\n",
       {at(10020, 52, "Invalid control sequence <\\AB> - backslash <\\> is ignored!")}},
      {"# 5=IFCVERTEX();",
       "",
       {at(20039, 2, "The instance number shall be a positive value!"),
        at(20038, 4, "Expecting an instance number; found the token <integer value 5>!")}},
      {"#4294967297=IFCVERTEX();",
       "",
       {at(20039, 2, "The instance number shall be a positive value!"),
        at(20038, 14, "Expecting an instance number; found the token <keyword <IFCVERTEX>>!")}},
      {"#1=IFCACTORROLE(..,$,'c');",  // whatever cannot be read is unset, and the others stay where they are
       "#1=IFCACTORROLE($,$,'c');\n",
       {at(20040, 18, "An enumeration value shall not be empty!")}},
      {"#1=IFCACTORROLE(.A,'b',$);",
       "#1=IFCACTORROLE($,'b',$);\n",
       {at(20031, 20, "Expecting '.' at the end of the enumeration; found <,>!")}},
      {"#1=IFCACTORROLE(.OWNER.,,'c');", "#1=IFCACTORROLE(.OWNER.,$,'c');\n", {}},
      {"#1=IFCVERTEXPOINT(#0);\n#2=IFCPOLYLINE((#4294967297,#1));",
       "#1=IFCVERTEXPOINT($);\n#2=IFCPOLYLINE(($,#1));\n",
       {at(20039, 20, "The instance number shall be a positive value!"),
        "Error     20039: <t.ifc>, line 9, column 18: The instance number shall be a positive value!"}},
      {"#1=IFCPIXELTEXTURE(\"4A\",\"\",\"1\",\"0Z,1,2,3,(\"0\"));",
       "#1=IFCPIXELTEXTURE($,$,$,$,1,2,3,(\"0\"));\n",
       {at(20041, 21, "Expecting '0', '1', '2' or '3' at the start of the binary value; found <4>!"),
        at(20041, 26, "Expecting '0', '1', '2' or '3' at the start of the binary value; found <>!"),
        at(20042, 29, "Missing binary value after the start value <1>!"),
        at(20032, 35, "Expecting '\"' at the end of the binary value; found <Z>!")}},
      {"#1=IFCCARTESIANPOINT((-,1.E,25.));",
       "#1=IFCCARTESIANPOINT(($,$,25.));\n",
       {at(20033, 25, "Missing or invalid integer or real value!"),
        at(10011, 29, "Missing or invalid exponent in real value!")}},
      {"#1=IFCCARTESIANPOINT((1.5.3,,2.));",
       "#1=IFCCARTESIANPOINT(($,$,2.));\n",
       {at(20031, 29, "Expecting '.' at the end of the enumeration; found <,>!")}},
      {"#1=!(1);",
       "",
       {at(20043, 5, "Unknown or invalid token <!>!"),
        at(20037, 8,
           "Expecting a single simple record or a list of Simple Records; found the token <integer value 1>!")}},
      {"#1=! MINE (1);\\N\\/**//***/#2=IFCVERTEX();/****/ /* ' #3=",
       "#2=IFCVERTEX();\n",
       {at(20034, 51, "Comment is not closed until the end of the file!"),
        "          4: 1 user defined instance was read successfully and ignored."}},
  });
  // One lost value is enough: the parser marks it as dropped, and the file no longer counts as
  // whole although the record is there.
  EXPECT_FALSE(Model("#1=IFCACTORROLE(.OWNER.,.A,$);").whole);
}

// A reference is kept by number even when nothing bears that number, so it is written as it was
// read. Missing targets can be told only at the end, since any later record might still supply
// them.
TEST(Reading, KeepsReferences) {  // also those to records that come later, or never
  Model m(
      "#1=IFCAXIS2PLACEMENT3D(#2,#9,#8);\n#2=IFCCARTESIANPOINT((0.,0.,0.));\n#9=IFCFOO(1);\n#3=IFCROOT('x');\n"
      "#4=!MINE(1);");
  // Messages about single records come first, then the count of user defined ones, then the
  // missing targets. Here #9 has a record, but of an unknown entity, so it is missing just like
  // #8.
  EXPECT_EQ(m.messages,
            (Lines{"Error     20016: Instance #9: There is no Express declaration for entities of type <IFCFOO>!",
                   "Error     20019: Reading instance #3: Entity <IFCROOT> is an abstract supertype that may not be "
                   "instantiated without any of its subtypes!",
                   "          4: 1 user defined instance was read successfully and ignored.",
                   "Error     20013: Instance #9 is referenced but does not exist in the file or is invalid!",
                   "Error     20013: Instance #8 is referenced but does not exist in the file or is invalid!"}));
  EXPECT_EQ(m.text(), "#1=IFCAXIS2PLACEMENT3D(#2,#9,#8);\n#2=IFCCARTESIANPOINT((0.,0.,0.));\n");
  // No instance bears the number 9, yet 10 is the next free one; a new #9 would silently become
  // the target of the old reference.
  EXPECT_EQ(m.store.freeNumber(), 10u);  // what is referred to is taken
  EXPECT_EQ(Model("#1=!A();#2=!B();").messages,
            Lines{"          4: 2 user defined instances were read successfully and ignored."});
}

// The earlier #7 gets the free number 8 on writing, and #1, which was read while it was the only
// #7, moves along with it. #2 comes after the second #7 and points to that.
TEST(Reading, KeepsBothInstancesOfANumber) {
  Model m(
      "#7=IFCCARTESIANPOINT((1.,1.));\n#1=IFCVERTEXPOINT(#7);\n#7=IFCCARTESIANPOINT((2.,2.));\n"
      "#2=IFCVERTEXPOINT(#7);");
  EXPECT_EQ(m.messages,
            Lines{"Error     20014: Instance #7 exists more than once - all following references will point "
                  "to the last instance found!"});
  const std::string text =
      "#8=IFCCARTESIANPOINT((1.,1.));\n#1=IFCVERTEXPOINT(#8);\n#7=IFCCARTESIANPOINT((2.,2.));\n"
      "#2=IFCVERTEXPOINT(#7);\n";
  EXPECT_EQ(m.text(), text);
  // The renumbered text reads back to itself, so no conflict is left in it.
  EXPECT_EQ(Model(text).text(), text);
}

// External mapping lists a record's entities side by side in one bracket. Which form is expected
// depends on the level that the header names; the wrong one costs a warning, while a set of
// entities that the schema forbids costs the instance.
TEST(Reading, TakesInstancesWithAllTheirEntities) {
  const std::string point =
      "#1=(IFCCARTESIANPOINT((1.,2.)) IFCGEOMETRICREPRESENTATIONITEM() IFCPOINT() "
      "IFCREPRESENTATIONITEM());";
  const std::string just =
      "Warning   10004: Instance #1: An instance with just one leaf has to be exchanged using "
      "internal mapping in a file of conformance class 1!";
  Model simple(point);
  EXPECT_EQ(simple.messages, Lines{just});
  EXPECT_EQ(simple.text(), "#1=IFCCARTESIANPOINT((1.,2.));\n");
  Model external(point, false, "2;2");
  EXPECT_EQ(external.messages, Lines{});
  // The second argument asks for a list for each entity, which gives back the record as it was.
  EXPECT_EQ(external.text(false, true), point + "\n");
  // Only #1 is reported: it consists of an entity and its supertype, while IFCCALENDARDATE is a
  // single entity and has nothing to split.
  expect({{"#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#2=IFCCALENDARDATE(1,2,2024);",
           "#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#2=IFCCALENDARDATE(1,2,2024);\n",
           {"Warning   10003: Instance #1: An instance consisting of more than one entity has to be exchanged using "
            "external mapping in a file of conformance class 2!"}}},
         "2;2");

  const std::string role =
      "Warning   10005: Instance #2: An instance with just a single entity has to be exchanged "
      "using internal mapping independent of the conformance class!";
  const auto layout = [](int code, int instance, const std::string& text) {
    return "Error     " + std::to_string(code) + ": Reading instance #" + std::to_string(instance) + ": " + text;
  };
  // One missing supertype can give two messages. Without IFCPOINT the walk first finds
  // IFCGEOMETRICREPRESENTATIONITEM without a subtype, then IFCCARTESIANPOINT without its
  // supertype. IFCACTORROLE and IFCADDRESS are each in order, so only their different roots are
  // left to report. In the last case the bracketed #5 exists without any entity, so the reference
  // to it is not reported as missing.
  expect({
      {"#2=(IFCACTORROLE(.ARCHITECT.,$,$));", "#2=IFCACTORROLE(.ARCHITECT.,$,$);\n", {role}},
      {"#2=(IFCACTORROLE(.ARCHITECT.,$,$) IFCADDRESS($,$,$) IFCPOSTALADDRESS($,$,$,$,$,$,$));",
       "",
       {layout(20020, 2,
               "Entity <IFCACTORROLE> and <IFCADDRESS> may not be part of the same instance since they're not "
               "related with each other!")}},
      {"#1=(IFCCARTESIANPOINT((1.,2.)) IFCGEOMETRICREPRESENTATIONITEM() IFCREPRESENTATIONITEM());",
       "",
       {layout(20019, 1,
               "Entity <IFCGEOMETRICREPRESENTATIONITEM> is an abstract supertype that may not be instantiated "
               "without any of its subtypes!"),
        layout(20017, 1,
               "Entity <IFCCARTESIANPOINT> is part of the instance, but it's supertype <IFCPOINT> is "
               "missing!")}},
      {"#1=(IFCCARTESIANPOINT((1.,2.)) IFCDIRECTION((1.,0.)) IFCGEOMETRICREPRESENTATIONITEM() IFCPOINT() "
       "IFCREPRESENTATIONITEM());",
       "",
       {layout(20018, 1,
               "The entities <IFCDIRECTION> and <IFCPOINT> may not be part of the same instance according to "
               "the ONEOF clause in entity <IFCGEOMETRICREPRESENTATIONITEM>!")}},
      {"#2=(IFCACTORROLE(.ARCHITECT.,$,$,5) !MINE(1) IFCFOO(2) IFCACTORROLE(.OWNER.,$,$));",
       "#2=IFCACTORROLE(.ARCHITECT.,$,$);\n",
       {"Warning   10028: Instance #2: Mixing schema defined and user defined entities in one instance is not allowed; "
        "user defined partial entities are ignored!",
        "Error     20016: Instance #2: There is no Express declaration for entities of type <IFCFOO>!",
        "Error     20015: Instance #2: Entity <IFCACTORROLE> is part of the instance more than once; all but the first "
        "occurrence will be ignored!",
        role,
        "Warning   10007: Instance #2, partial entity IFCACTORROLE, attribute 4: Expecting the end of the partial "
        "instance, but found <5>!"}},
      {"#5=(IFCFOO());\n#1=IFCVERTEXPOINT(#5);",  // an instance of nothing, which is not written
       "#1=IFCVERTEXPOINT(#5);\n",
       {"Error     20016: Instance #5: There is no Express declaration for entities of type <IFCFOO>!"}},
  });
}

// A record that is too short is filled up with unset values, and one that is too long is cut.
// Either way the instance is kept.
TEST(Reading, TakesRecordsOfAnyLength) {
  // The attribute is the first one missing: five values were given, so each message names 6.
  const auto missing = [](int instance, int attribute) {
    return "Error     20028: Instance #" + std::to_string(instance) + ", attribute " + std::to_string(attribute) +
           ": Missing attribute!";
  };
  Model wall("#7=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',#1,$,$,$);");
  EXPECT_EQ(wall.messages, (Lines{missing(7, 6), missing(7, 6),
                                  "Error     20013: Instance #1 is referenced but does not exist in the file or is "
                                  "invalid!"}));
  // Exact sizes fail here as soon as the store lays out instances differently, so a deliberate
  // change of that layout has to change these numbers too.
  EXPECT_EQ(wall.store.memorySize(*wall.store.order()[0]), 113u);

  Model group(
      "#1=IFCOWNERHISTORY($,$,$,$,$,$,$,$);\n#2=IFCWALL($,$,$,$,$,$,$,$);\n#3=IFCWALL($,$,$,$,$,$,$,$);\n"
      "#5=IFCRELASSIGNSTOGROUP('1234567890123456789012',#1,$,$,(#2,#3));");
  EXPECT_EQ(group.messages, (Lines{missing(5, 6), missing(5, 6)}));
  EXPECT_EQ(group.store.referrerCount(), 0u);  // the elements are held, but do not know it
  // The order is that of reading, not of numbers, so #5 stands at index 3.
  EXPECT_EQ(group.store.memorySize(*group.store.order()[3]), 104u);
  EXPECT_TRUE(group.text().ends_with("#5=IFCRELASSIGNSTOGROUP('1234567890123456789012',#1,$,$,(#2,#3),$,$);\n"));

  // Only the first surplus value is named; the 2 behind the list is dropped without a word. An
  // entity without attributes has its surplus from the first value on.
  expect({{"#1=IFCACTORROLE(.OWNER.,$,$,(1,'a'),2);",
           "#1=IFCACTORROLE(.OWNER.,$,$);\n",
           {"Warning   10008: Instance #1, attribute 4: Expecting the end of the instance, but found <(1, 'a')>!"}},
          {"#1=IFCBOUNDEDSURFACE(1);",
           "#1=IFCBOUNDEDSURFACE();\n",
           {"Warning   10008: Instance #1, attribute 1: Expecting the end of the instance, but found <1>!"}}});
}

// --- damage

namespace {

// The end of warning 10009, which recovery gives when it finds an instance to go on with.
const std::string skipping =
    "Skipping all characters until this position due to previous errors - trying to continue parsing the file with the "
    "instance found here!";
// The token that was found instead has to be appended.
const std::string endOfList =
    "Expecting <)> at the end of the list, the typed parameter or the simple record; found the token ";

std::string points(int first, int last) {
  std::string all;
  for (; first <= last; ++first) all += "#" + std::to_string(first) + "=IFCCARTESIANPOINT((1.,1.));\n";
  return all;
}

}  // namespace

// After damage the parser goes back to just behind the equal sign of the record and searches from
// there for the next "#n=". The damaged record cannot be found again, and the one behind it is not
// swallowed.
TEST(Damage, CostsOneRecordAndNoMore) {
  std::string bad;
  Lines expected;
  for (int n = 1; n <= 4; ++n) {
    // The missing bracket is noticed at the semicolon in column 29, reported behind it at 30.
    // Recovery then names the next line, at column 4, behind the three characters of its "#n=".
    const std::string line = std::to_string(7 + n);
    bad += "#" + std::to_string(n) + "=IFCCARTESIANPOINT((1.,1.);\n";
    expected.push_back("Error     20038: <t.ifc>, line " + line + ", column 30: " + endOfList + "<semicolon>!");
    expected.push_back("Warning   10009: <t.ifc>, line " + std::to_string(8 + n) + ", column 4: " + skipping);
  }
  Model m(bad + points(5, 6));
  EXPECT_EQ(m.messages, expected);
  EXPECT_EQ(m.text(), points(5, 6));
  EXPECT_FALSE(m.whole);

  // Only the number of messages is compared here, since their wording is checked above, and the
  // file must not count as whole.
  const auto keeps = [](const std::string& records, const std::string& kept, std::size_t messages) {
    for (const bool careful : {false, true}) {
      Model damaged(records, careful);
      EXPECT_EQ(damaged.text(), kept) << records;
      EXPECT_EQ(damaged.messages.size(), messages) << records << testing::PrintToString(damaged.messages);
      EXPECT_FALSE(damaged.whole);
    }
  };
  keeps(points(1, 2) + "@@@@\n" + points(3, 4), points(1, 4), 6);
  // The #7 inside the text must not become an instance: the search counts apostrophes and takes a
  // "#n=" within a text only at the beginning of a line.
  keeps(points(1, 1) + "#2=IFCORGANIZATION($,'a\1#7=IFCVERTEX();b',$,$,$);\n" + points(3, 3),
        points(1, 1) + points(3, 3), 3);
  // Three apostrophes leave the search inside a text when it reaches #3. It is found nevertheless,
  // because it begins a line.
  keeps(points(1, 1) + "#2=IFCORGANIZATION($,'it's',$,$,$);\n" + points(3, 3), points(1, 1) + points(3, 3), 2);
  keeps(points(1, 1) + "#2=IFCORGANIZATION($,'open,$,$,$);\n#3=IFCORGANIZATION($,'a',$,$,$);\n" + points(4, 4),
        points(1, 1) + "#3=IFCORGANIZATION($,'a',$,$,$);\n" + points(4, 4), 2);
  // Outside a text "#n=" is accepted in the middle of a line, so the unfinished #2 costs only
  // itself.
  keeps(points(1, 1) + "#2=IFCVERTEXPOINT(#3=IFCVERTEX();\n" + points(4, 4),
        points(1, 1) + "#3=IFCVERTEX();\n" + points(4, 4), 2);
  const auto nested = [](std::size_t lists) {
    return "#2=IFCCARTESIANPOINT(" + repeat("(", lists) + "1." + repeat(")", lists) + ");\n";
  };
  // The record's own list has depth 1, so the 256th bracket within it meets the limit. The 255
  // lists around it and the record itself each miss their closing bracket, and the skipping adds
  // one: 257.
  keeps(points(1, 1) + nested(256) + points(3, 3), points(1, 1) + points(3, 3), 257);  // each level complains
  // With 255 lists the number stands at depth 256, which is still allowed.
  EXPECT_TRUE(Model(nested(255)).whole);
  // The search meets ENDSEC; before any instance. That is no skipping to another record, so the
  // missing semicolon remains the only message.
  keeps(points(1, 3) + "#4=IFCVERTEX()\n", points(1, 3), 1);  // the section ends as it should
  std::string some, kept;
  for (int n = 1; n <= 1000; ++n) {
    const std::string one = points(n, n);
    // Takes away the semicolon and restores the line end. This happens six times in 1000 records,
    // at 160 to 960, and each costs two messages, hence 12.
    if (n % 160 == 0) some += one.substr(0, one.size() - 2) + "\n";
    else kept += one;
    if (n % 160) some += one;
  }
  keeps(some, kept, 12);
}

TEST(Damage, EndsWhereTheFileEnds) {
  const std::string text = exchange(points(1, 3));
  // Cuts behind "#3=IFCCARTES", so the keyword looks complete and only the bracket behind it is
  // missed.
  const std::string cut = text.substr(0, text.find("#3=") + 12);
  Model m(Model::Text{cut}, false);
  EXPECT_EQ(m.text(), points(1, 2));
  EXPECT_FALSE(m.whole);
  EXPECT_EQ(m.messages,
            (Lines{"Error     20038: <t.ifc>, line 10, column 13: Expecting <(> at the beginning of the list, "
                   "the typed parameter or the simple record; found the token <EOF>!",
                   "Error     20036: <t.ifc>, line 10, column 13: Unexpected end of file!"}));
  const std::string more = text + "x";
  EXPECT_EQ(
      Model(Model::Text{more}, false).messages,
      Lines{"Error     20035: <t.ifc>, line 14, column 2: <END-ISO-10303-21;> shall not be followed by any data!"});
  EXPECT_TRUE(Model(points(1, 1)).whole);
  // The first section ends properly, but the DATA behind it is noticed and marks the file as
  // incomplete.
  EXPECT_FALSE(Model(points(1, 1) + "ENDSEC;\nDATA;\n" + points(2, 2)).whole);  // nobody reads a second section
}

// An owner is queued only after its scope has been read, so inner instances come out first: #2,
// then #4 out of the scope of #3, then #3 and #1. The export list between the slashes is read and
// has no effect.
TEST(Damage, ScopesGiveTheirInstancesFirst) {
  Model m("#1=&SCOPE #2=IFCVERTEX(); #3=&SCOPE #4=IFCVERTEX(); ENDSCOPE IFCVERTEX(); ENDSCOPE /#2,#3/ IFCVERTEX();");
  EXPECT_EQ(m.text(), "#2=IFCVERTEX();\n#4=IFCVERTEX();\n#3=IFCVERTEX();\n#1=IFCVERTEX();\n");
  EXPECT_EQ(m.messages, Lines{});
}

// A file of every length and with every byte replaced: whatever is not touched is there, and nothing breaks.
TEST(Damage, HasNoWorseForm) {
  const std::string good =
      "#1=IFCCARTESIANPOINT((1.,2.));\n#2=IFCPROPERTYSINGLEVALUE('a\\X2\\4E2D\\X0\\b',$,IFCLABEL('b'),"
      "$);\n#3=(IFCACTORROLE(.OWNER.,$,$));\n#8=IFCPIXELTEXTURE(.T.,.T.,$,$,1,1,1,(\"3F\"));\n";
  const std::string all = exchange(good);
  for (std::size_t cut = 0; cut < all.size(); ++cut) {
    const std::string text = all.substr(0, cut);
    Model m(Model::Text{text}, false);
    // The comparison holds in both directions. The line end before #2 may be cut off too, so #1
    // must exist from the moment its semicolon is there, and not earlier.
    EXPECT_EQ(m.store.order().size() >= 1, cut >= all.find("#2=") - 1) << cut;
  }
  // The final line end is left alone, so that #4 begins a line even when the damage opens a text
  // that never closes.
  for (std::size_t at = 0; at + 1 < good.size(); ++at)
    for (const char c : {'\0', '\'', '\\', '\xFF', '(', '/', '#'}) {
      std::string bad = good;
      bad[at] = c;
      const std::string text = Model(bad + "#4=IFCVERTEX();\n").text();
      EXPECT_NE(text.find("#4=IFCVERTEX();"), std::string::npos) << bad;
      // Damage behind the start of #2 must leave #1 intact, and damage up to there must leave #3.
      EXPECT_NE(text.find(at > good.find("#2=") ? "#1=IFC" : "#3=IFC"), std::string::npos) << bad;
    }
}

// One sign lost, doubled or another one, in files with lines of either kind and in one without any.
TEST(Damage, OfOneSignCostsTwoRecordsAtMost) {
  std::string records;
  constexpr std::size_t count = 8;
  // Two rounds of four records, starting at 1 and 5. The texts hold a doubled apostrophe and one
  // behind \S\, which a search that merely counts apostrophes would get wrong.
  for (std::size_t n = 1; n <= count; n += 4)
    records.append("#")
        .append(show(n))
        .append("=IFCCARTESIANPOINT((1.,-2.5E-3));\n#")
        .append(show(n + 1))
        .append("=IFCPROPERTYSINGLEVALUE('it''s \\X2\\4E2D\\X0\\','\\S\\'',IFCLABEL('b'),$);\n#")
        .append(show(n + 2))
        .append("=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#")
        .append(show(n + 3))
        .append("=IFCPOLYLINE((#1,#")
        .append(show(n))
        .append("));\n");
  // The comment stands between two records, so damage to its signs may hide what follows.
  records.insert(records.find("#3="), "/* a note */");
  const std::string lines = exchange(records);
  for (const std::string end : {"\n", "\r", "\r\n", ""}) {
    std::string all;
    // Each line end is replaced, in the header as well; the empty one puts the whole file on a
    // single line, where no record can be recognised by beginning one.
    for (const char c : lines) (c == '\n' ? all += end : all += c);
    const std::size_t first = all.find("FILE_DESCRIPTION"), data = all.find("DATA;");
    for (std::size_t at = first; at < all.size(); ++at) {
      // Skips the eight signs and the line end before DATA; and its own five.
      if (at >= data - 8 - end.size() && at < data + 5) continue;  // a word that opens a section
      // A zero removes the sign, the sign itself is doubled, and any other replaces it. At a
      // semicolon this gives a missing one, two of them, an apostrophe instead, and so on.
      for (const char sign : {'\0', all[at], '\'', '#', '/', '*', ')', ';', '\\', 'E'}) {
        std::string damaged = all;
        if (sign == all[at]) damaged.insert(at, 1, sign);
        else if (sign) damaged[at] = sign;
        else damaged.erase(at, 1);
        ASSERT_GE(Model(Model::Text{damaged}, false).store.order().size(), count - 2) << damaged;
      }
    }
  }
}

// Recovery puts the parser into the data section whatever stood at its start, so the first
// instance is found even without a proper opening word.
TEST(Damage, AroundTheWordThatOpensTheDataCostsNothing) {
  const std::string all = exchange(points(1, 3));
  for (const char* word : {"DATA ;", "DATA('a',('IFC2X3'));", "?DATA;", ",\nDATA;", "DATA"}) {
    std::string other = all;
    other.replace(other.find("DATA;"), 5, word);
    Model m(Model::Text{other}, false);
    EXPECT_EQ(m.text(), points(1, 3)) << word;
    // With at, a file that gives no message at all fails too, since it throws.
    const bool isExpected = m.messages.at(0).find("Expecting the keyword <DATA;>") != std::string::npos;
    EXPECT_EQ(isExpected, word[0] != '?') << word;  // a sign that nobody knows is told as such
  }
}

// Each in time and memory that grow with its size.
TEST(Damage, ComesInAnySize) {
  // Most of these calls expect nothing but to return. Nesting is limited to 256, or a bracket per
  // call would exhaust the stack, and recovery limits how many characters it reads again, or each
  // of 50000 records could search the whole rest of the file.
  constexpr std::size_t million = 1'000'000, many = million / 20;
  Model(repeat("(", many));
  Model("#1=IFCPOLYLINE(" + repeat("(", many) + ");");
  Model(repeat("@", many));
  Model(repeat("/*", many));
  Model(repeat("#1/*", many) + "*/");
  Model(repeat("'", many));
  Model(repeat("#", many));
  Model(repeat("#1=", many));
  Model("#1=IFCX(" + repeat("#1,", many));
  Model(repeat("#1=IFCX(/*\n", many));
  Model(repeat("#1=IFCX(/*\n", many) + "*/");
  Model(repeat("#1=IFCX/*\n", many) + "*/");
  Model(repeat("#1=IFCX('\n", many));
  Model(repeat("#1=IFCX('\\S\\'/*'*/\n", many));
  std::string scopes;
  // Far more open scopes than the parser accepts, with none of them ever closed.
  for (int i = 1; i <= 10000; ++i) scopes += "#" + std::to_string(i) + "=&SCOPE ";
  Model(scopes + points(20000, 20000));
  EXPECT_EQ(Model("#1=IFCORGANIZATION($,'" + repeat("x", 50 * million) + "',$,$,$);").store.order().size(), 1u);
  // The ten million and one references must not push the record onto the careful way.
  EXPECT_EQ(Model("#1=IFCPOLYLINE((#2" + repeat(",#2", 10 * million) + "));").careful, 0u);

  std::string far, doubled;
  // The highest number is 200000 * 16384 = 3276800000, which still fits 32 bits without a sign.
  // With such gaps, memory must grow with the records and not with the largest number.
  for (std::uint32_t i = 1; i <= 200000; ++i) far += "#" + std::to_string(i * 16384) + "=IFCVERTEX();\n";
  Model m(far);
  EXPECT_EQ(m.messages, Lines{});
  EXPECT_EQ(m.text(), far);
  for (int i = 1; i <= 10000; ++i)
    doubled += "#1=IFCVERTEXPOINT(#7);#7=IFCVERTEX();#" + std::to_string(i + 10) + "=IFCVERTEXPOINT(#9);";
  // Each round repeats #1 and #7 and adds a new number from 11 on. All three stay, so 10000 rounds
  // give 30000 instances.
  EXPECT_EQ(Model(doubled).store.order().size(), 30000u);
}

TEST(Reading, RoundsEveryRealAsTheLibraryDoes) {
  // The fixed seed gives the same numbers on every run, so a failure can be repeated.
  std::mt19937_64 random(1);
  const auto digits = [&](std::size_t most) {
    std::string all;
    for (std::size_t n = random() % (most + 1); n; --n) all += char('0' + random() % 10);
    return all;
  };
  for (int i = 0; i < 100'000; ++i) {
    // Every other number may have up to 26 digits behind the point instead of 9, more than a
    // double can hold exactly, which makes correct rounding matter.
    std::string text = (random() % 2 ? "-" : "") + digits(9) + '.' + digits(17 * (i % 2) + 9);
    if (random() % 8 == 0) text += "E-" + digits(2);
    // More signs follow the number, so the scan has to find its end by itself, and p is checked to
    // stand there afterwards.
    const std::string padded = text + ",1.5" + std::string(20, '\0');
    const char* p = padded.data();
    double read = 0;
    // A number needs a digit right behind its sign, and a digit or the point at its end: "5." is
    // one, while ".5" and "5.E-" are not.
    const bool whole = std::isdigit(text[text[0] == '-']) && std::isdigit(text.back() == '.' ? '0' : text.back());
    ASSERT_EQ(ifc::scanReal(p, read), whole) << text;
    if (!whole) continue;
    ASSERT_EQ(p, padded.data() + text.size()) << text;
    // Comparing bits tells -0 from 0 and notices an error in the last place.
    ASSERT_EQ(std::bit_cast<std::uint64_t>(read), std::bit_cast<std::uint64_t>(std::strtod(text.c_str(), nullptr)))
        << text;
  }
}

// Only the line ends go; the blanks around them belong to the text. One before the break and two
// behind it make the three between "one" and "two".
TEST(Reading, JoinsTextsThatRunOverLines) {
  Model m("#1=IFCORGANIZATION($,'one \r\n  two\nthree','four',$,$);");
  EXPECT_EQ(m.text(), "#1=IFCORGANIZATION($,'one   twothree','four',$,$);\n");
  EXPECT_EQ(m.careful, 0u);
}

// Long forms that are well formed stay on the quick way. The sign | is 7C, and with 80 added it
// gives FC, the ü.
TEST(Reading, NeedsNoCareForCharactersInLongForms) {
  const std::string texts = "#1=IFCORGANIZATION($,'D\\S\\|r \\X\\E9 C:\\\\x it''s','\\X2\\65E5672C\\X0\\\r\n!',$,$);";
  Model m(texts);
  EXPECT_EQ(m.careful, 0u);
  EXPECT_EQ(m.at<IfcOrganization_Hnd>(0).GetName().view(), "Dür é C:\\x it's");
  EXPECT_EQ(m.text(), Model(texts, true).text());
  // Reader::longCharacter stops at each of these: some are malformed, others valid but left to the
  // careful way, such as halves of a pair and \X4\. The handover must not change what is said.
  for (const char* rare : {"\\S", "\\X\\G0", "\\X2\\D83DDE00\\X0\\", "\\X2\\00", "\\X2\\X0\\", "\\P", "\\PB\\\\S\\a",
                           "\\q", "\\X4\\0001F600\\X0\\"}) {
    // The second record shows whether reading goes on at the right place, as a wrong one would add
    // messages.
    const std::string record = "#1=IFCORGANIZATION($,'" + std::string(rare) + "',$,$,$);#2=IFCPERSON($,$,$,$,$,$,$,$);";
    const Model quick(record), slow(record, true);
    EXPECT_EQ(quick.messages, slow.messages) << rare;
  }
}
