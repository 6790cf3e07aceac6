// Large files are read in pieces, and what most programs write goes by a short way. The same comes in as from files
// that make use of neither.
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include "engine/ifcexchange/store/stepText.h"

using namespace Vantrel::Engine;

namespace {

// Writes records into a file, loads it and lists what has come in, so that two ways of writing the
// same can be compared. The process number in the path keeps test runs side by side apart.
struct IFCFilesFromAnybody : testing::Test {
  const std::string path = testing::TempDir() + "load" + std::to_string(getpid()) + ".ifc";
  ~IFCFilesFromAnybody() override { std::filesystem::remove(path); }

  // Each instance in its order: what it is, and to which others it leads.
  std::vector<std::string> read(const std::string& records) {
    std::ofstream(path) << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
                        << records << "ENDSEC;\nEND-ISO-10303-21;\n";
    IFCFileOwner file;
    EXPECT_TRUE(file.load(path));
    losses = file.losses();
    std::vector<std::string> all;
    // Numbers are those that load has given, not those of the text: #10 comes first and is 1. One
    // that was only mentioned has a number too, but does not exist and is passed over.
    for (int number = 1; number <= file.count(); ++number) {
      if (!file.exists(number)) continue;
      const IFCAnyHandle one(file, number);
      std::string& told = all.emplace_back(file.entityOf(one).name);
      for (const IFCAttribute& a : file.entityOf(one).attributes) {
        if (!holdsInstances(a.type)) (told += ' ') += file.read(one, a.name);
        for (const IFCAnyHandle& to : file.getHandles(one, a.name))
          told += " #" + std::to_string(to.getHandleAsInteger());
        if (const IFCAnyHandle to = file.getHandle(one, a.name); to.hasValue())
          told += " #" + std::to_string(to.getHandleAsInteger());
      }
    }
    return all;
  }
  std::vector<std::string> losses;
};

// What is put in is not searched again. The text to be replaced must not be empty, for it would be
// found at 0 again and again without end.
std::string replaced(std::string_view text, std::string_view what, std::string_view by) {
  std::string all;
  for (std::size_t at; (at = text.find(what)) != std::string::npos; text.remove_prefix(at + what.size()))
    (all += text.substr(0, at)) += by;
  all += text;
  return all;
}

// Some lines lead to points that come later, some numbers are missing, and some are greater than any count.
TEST_F(IFCFilesFromAnybody, DoNotDependOnTheirSizeAndStyle) {
  // About 7 MB of text, which load reads in three pieces.
  constexpr int kLines = 40'000;
  std::string plain;
  // #410 becomes #9000000410, which does not fit into 32 bits. References go through the same
  // function and so still meet their points.
  const auto number = [](int i) { return "#" + std::to_string(i % 1000 == 410 ? 9'000'000'000 + i : i); };
  // The line at 18 leads on to #22, which comes later; that at 14 leads back to #10. The first one
  // leads back to #6, which is not there: the one loss expected.
  for (int i = 10; i < 10 + 4 * kLines; i += 4) {
    const std::string x = std::to_string(i) + ".5,-1.E-05";
    plain += number(i) + "=IFCCARTESIANPOINT((" + x + "));\n" + number(i + 1) + "=IFCPOLYLINE((" + number(i) + "," +
             number(i + (i % 3 ? -4 : 4)) + "));\n" + number(i + 2) + "=IFCPROPERTYSINGLEVALUE('It''s " + x +
             "; \\X2\\03A9\\X0\\',$,IFCLABEL('a,(b'),$);\n";
  }
  const std::vector<std::string> expected = read(plain);
  const std::vector<std::string> first = losses;
  EXPECT_EQ(expected.size(), 3u * kLines);
  EXPECT_EQ(expected[1], "IfcPolyline #1") << "nothing is before the first point";
  EXPECT_EQ(expected[3], "IfcCartesianPoint (14.5,-1.E-05)");
  ASSERT_EQ(first.size(), 1u);
  EXPECT_EQ(first[0], "#11 IfcPolyline.Points leads to #6, which cannot stand there.");

  // Blanks and line breaks between the signs change how the records are written, not what they
  // say.
  EXPECT_TRUE(expected == read(replaced(replaced(plain, "=", " =\t"), "));", ") )\n;")));
  EXPECT_EQ(losses, first);
  const std::size_t middle = plain.find('\n', plain.size() / 2) + 1;
  // The comment is full of lines that look like records, and a cut falls into it. So the pieces do
  // not fit together, and load has to read the text again as one.
  const std::string aside = "/* not any more:\n" + plain.substr(0, plain.size() / 4) + "*/\n";
  EXPECT_TRUE(expected == read(plain.substr(0, middle) + aside + plain.substr(middle)));
  EXPECT_EQ(losses, first);

  const std::string again = plain.substr(middle, plain.find('\n', middle) - middle);
  // The first added line breaks off within its values; the second repeats a record from the
  // middle, number and all. Both are told before the stray reference, which is looked for last.
  read(plain + "#7=IFCWALL(;\n" + again + "\n");
  ASSERT_EQ(losses.size(), 3u);
  EXPECT_EQ(losses[0], "Line " + std::to_string(6 + 3 * kLines) + " cannot be read: #7=IFCWALL(;");
  EXPECT_EQ(losses[1], "Line " + std::to_string(7 + 3 * kLines) + " has the number of another: " + again.substr(0, 60));
}

TEST(IFCTexts, AreReadAsTheyAreMeant) {
  const struct {
    const char *told, *meant;
  } texts[] = {{"'It''s'", "It's"},
               {"'\\X2\\03A9\\X0\\ 1'", "Ω 1"},
               {"'T\\S\\|r'", "Tür"},
               {"'Entry\\X2\\00000061\\X0\\'", "Entry"},  // from a field of fixed length
               {"$", ""}};
  for (const auto& t : texts) EXPECT_EQ(fromStepText(t.told), t.meant) << t.told;
}

}  // namespace
