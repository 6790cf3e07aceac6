/*
 * Tests how models are read from STEP files, checked and written again, mostly by comparing whole
 * file contents and whole message texts. Each test works in the folder that Files makes and
 * removes, and its messages gather in quiet.sink, which has to be cleared wherever the messages of
 * two operations are to be told apart. Small subclasses of IfcFile override its virtual functions
 * to cancel, to throw, to ask questions during reading or to replace the stream. After a write
 * that fails, the tests look for the old contents under the path and for leftovers in the folder.
 */
#include "ifc/file.h"
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>
#include "ifc/test_model.h"

using namespace ifc;

namespace {

using Lines = std::vector<std::string>;
using Steps = std::vector<std::array<std::uint32_t, 3>>;

// A file that is missing gives an empty string, just like one that is empty.
std::string contents(const std::string& path) {
  std::ostringstream all;
  all << std::ifstream(path).rdbuf();
  return all.str();
}

// Counts what lies in the folder. Tests expect 1 after a failed write: the old file, and no
// half-written replacement beside it.
std::size_t count(const std::string& folder) {
  const std::filesystem::directory_iterator all(folder);
  return std::distance(begin(all), end(all));
}

// The process number in the folder's name keeps test programs that run at the same time apart. The
// folder is made in the constructor's body, when the members are already initialised, and path is
// built from folder, so folder has to be declared first.
struct Files : testing::Test {
  Files() { std::filesystem::create_directory(folder); }
  ~Files() override { std::filesystem::remove_all(folder); }

  // The stream is a temporary that is closed at the end of its statement, so the text is on disk
  // before the path is handed out.
  std::string write(const std::string& text) const {
    std::ofstream(path) << text;
    return path;
  }
  std::string folder = testing::TempDir() + "ifc_files" + std::to_string(::getpid());
  std::string path = folder + "/t.ifc";
  Quiet quiet;
};

struct Watched : IfcFile {  // counts its steps, and stops when it is told to
  void Progress(std::uint32_t done, std::uint32_t total, std::uint32_t phase) override {
    steps.push_back({done, total, phase});
  }
  // The steps add up over several operations unless a test clears them, so the limit counts from
  // the last clearing and not from the start of the current operation.
  bool QueryCancel() override { return steps.size() >= most; }
  Steps steps;
  std::size_t most = SIZE_MAX;
};

IfcList<IfcString> list(std::initializer_list<const char*> texts) {
  IfcList<IfcString> all;
  for (const char* t : texts) all.Add(t);
  return all;
}

// Nobody writes IfcFile("house.ifc") and wonders why it is empty: the path would be that of the scratch file.
static_assert(!std::is_constructible_v<IfcFile, const char*>);

// Five instances without attributes, for tests in which only the number and the order of records
// matter.
const std::string records = "#1=IFCVERTEX();\n#2=IFCVERTEX();\n#3=IFCVERTEX();\n#4=IFCVERTEX();\n#5=IFCVERTEX();";

TEST_F(Files, ComeBackAsTheyWere) {
  const std::string text = exchange(records);
  IfcReadFile file(write(text).c_str());
  EXPECT_TRUE(file.Read());
  EXPECT_TRUE(file.CheckSchemaName());
  EXPECT_EQ(file.GetConfClass(), 0u);
  EXPECT_STREQ(file.GetFileName().GetPreprocessorVersion().GetText(), "p");
  EXPECT_TRUE(file.GetFirstInstance()->GetLayout()->HasPart(IfcFindEntity("IFCVERTEX")->index));
  const std::string copy = folder + "/copy.ifc";
  // Conformance class 0 and no spacing is the form in which the text was made, so the copy has to
  // equal it character by character.
  EXPECT_TRUE(file.WriteFileData(copy.c_str(), 0, file.GetFileName(), file.GetFileDescription(), false, true));
  EXPECT_EQ(contents(copy), text);
  EXPECT_TRUE(file.WriteFileData(copy.c_str(), 2, file.GetFileName(), file.GetFileDescription(), true));
  EXPECT_NE(
      contents(copy).find("FILE_DESCRIPTION (('d'), '2;2');\nFILE_NAME ('n', '2024-01-02T03:04:05', ('a'), ('o'), "
                          "'p', 's', 'c');\nFILE_SCHEMA (('IFC2X3'));\n"),
      std::string::npos);
  // In level "2;2" an instance names its supertypes as well, each with its own attributes, in
  // alphabetical order; a vertex has none at any level, hence three empty pairs of brackets.
  EXPECT_NE(
      contents(copy).find("\n#1 = (IFCREPRESENTATIONITEM () IFCTOPOLOGICALREPRESENTATIONITEM () IFCVERTEX ());\n"),
      std::string::npos);
  // Has to come before the two failures below, which would add to the messages.
  EXPECT_EQ(quiet.sink.GetMessages(), Lines());
  EXPECT_FALSE(IfcReadFile((folder + "/none.ifc").c_str()).Read());
  // Opening a folder is refused without a message, so the list below holds only the one from
  // Read().
  EXPECT_FALSE(IfcFileIO().Open(folder.c_str(), 0));
  EXPECT_EQ(quiet.sink.GetMessages(), Lines{"Error     20029: <" + folder +
                                            "/none.ifc>, line 1, column 0: Couldn't "
                                            "open the file!"});
}

TEST_F(Files, ShowTheirProgress) {
  const std::string text = exchange(records);
  Watched file;
  EXPECT_TRUE(file.ReadFileData(write(text).c_str()));
  Steps expected;
  const auto size = std::uint32_t(text.size());
  // One step for each line end, with the bytes up to and including it. The increment yields that
  // number and also moves the search past the line end just found.
  for (std::size_t at = 0; (at = text.find('\n', at)) != text.npos;) expected.push_back({std::uint32_t(++at), size, 0});
  // The check that ends the reading follows as phase 2, with one step for each of the five
  // instances.
  for (std::uint32_t checked = 1; checked <= 5; ++checked) expected.push_back({checked, 5, 2});
  EXPECT_EQ(file.steps, expected);
  file.steps.clear();
  // Marks #3 as deleted in the store itself, so it keeps its place there. The writing below still
  // counts it: its total of 8 is the one for five instances, though only four records come out.
  storeOf(file).order()[2]->flags |= Instance::deleted;
  EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(file.steps,
            (Steps{{1, 8, 1}, {2, 8, 1}, {3, 8, 1}, {4, 8, 1}, {5, 8, 1}, {6, 8, 1}, {7, 8, 1}, {8, 8, 1}}));
  EXPECT_EQ(contents(path), exchange("#1=IFCVERTEX();\n#2=IFCVERTEX();\n#4=IFCVERTEX();\n#5=IFCVERTEX();"));
}

// Follows one faulty file through reading, saving and saving with a check. Messages about single
// records come first, then those about references without a target, then those of the check.
TEST_F(Files, AreCheckedWhenTheyWereRead) {
  const auto lost = [](int n) {
    return "Error     20013: Instance #" + std::to_string(n) +
           " is referenced but does not exist in the file or is invalid!";
  };
  const auto wrong = [](int attribute, int n) {
    return "Error     20047: Instance #1, attribute " + std::to_string(attribute) +
           ": Expecting a reference to an instance of type <IFCDIRECTION>; #" + std::to_string(n) +
           " is not of the required type!";
  };
  Watched file;
  // Only #1 and #2 become instances: #9 has an unknown entity, #3 an abstract one, and #4 is user
  // defined. #1 therefore refers to two numbers that nothing stands behind, #9, whose record was
  // refused, and #8, which has no record at all.
  EXPECT_FALSE(file.ReadFileData(write(exchange("#1=IFCAXIS2PLACEMENT3D(#2,#9,#8);\n#2=IFCCARTESIANPOINT((0.,0.,0.));\n"
                                                "#9=IFCFOO(1);\n#3=IFCROOT('x');\n#4=!MINE(1);"))
                                     .c_str()));
  EXPECT_EQ(quiet.sink.GetMessages(),
            (Lines{"Error     20016: Instance #9: There is no Express declaration for entities of type <IFCFOO>!",
                   "Error     20019: Reading instance #3: Entity <IFCROOT> is an abstract supertype that may not be "
                   "instantiated without any of its subtypes!",
                   "          4: 1 user defined instance was read successfully and ignored.", lost(9), lost(8),
                   wrong(2, 9), wrong(3, 8)}));
  EXPECT_EQ(file.GetCount(), 2u);

  quiet.sink.Clear();
  const auto save = [&](bool validate) {
    return file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription(), false, validate);
  };
  // Without validation the dangling references are no obstacle: the file is written and nothing is
  // reported.
  EXPECT_TRUE(save(false));
  EXPECT_EQ(quiet.sink.GetMessages(), Lines());
  EXPECT_FALSE(save(true));  // it is written, but not valid
  EXPECT_EQ(quiet.sink.GetMessages(), (Lines{wrong(2, 9), wrong(3, 8)}));
  // The references keep their numbers in the new file although their targets do not exist.
  EXPECT_NE(contents(path).find("#1=IFCAXIS2PLACEMENT3D(#2,#9,#8);"), std::string::npos);

  quiet.sink.Clear();
  file.steps.clear();
  // The sixth step is the first of the check, so the cancellation comes after the file was written
  // and before the check can report its two errors.
  file.most = 6;  // five for the writing
  EXPECT_FALSE(save(true));
  EXPECT_EQ(quiet.sink.GetMessages(), Lines{"Error     20045: Process was aborted!"});

  quiet.sink.Clear();  // slips that cost nothing, and those who are told of them
  file.most = SIZE_MAX;
  EXPECT_TRUE(file.ReadFileData(
      write(exchange("#1=IFCCARTESIANPOINT((0.,1.5,-2));\n#2=IFCQUANTITYCOUNT('n',$,$,5);\n"
                     "#3=IFCDIMENSIONALEXPONENTS(1,0,0,0,0,0,2.9);\n#4=IFCMEASUREWITHUNIT(IFCCOUNTMEASURE(3),#5);\n"
                     "#5=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);\n#6=IFCSIUNIT($,.LENGTHUNIT.,$,.METRE.);\n"
                     "#7=IFCCOSTVALUE($,$,$,$,$,$,'Estimate',$);"))
          .c_str()));
  EXPECT_EQ(quiet.sink.GetInfoCount(), 3u);
  // Slips of this kind are reported below the rank of an error, and so the reading above answers
  // true.
  EXPECT_EQ(quiet.sink.GetWarningCount(), 2u);
  EXPECT_EQ(quiet.sink.GetErrorCount(), 0u);
  EXPECT_TRUE(file.ReadFileData(write(exchange("#1=IFCCOSTVALUE($,$,IFCLABEL('x'),$,$,$,'Estimate',$);")).c_str()));
  // The sink was not cleared after the reading before, which had no errors, so this one belongs to
  // the last file alone.
  EXPECT_EQ(quiet.sink.GetErrorCount(), 1u);  // the value is refused; without it, the instance is valid
}

TEST_F(Files, SurviveWhoeverGivesUp) {
  const std::string text = exchange(records);
  Watched file;
  file.most = 10;
  EXPECT_FALSE(file.ReadFileData(write(text).c_str()));
  EXPECT_EQ(storeOf(file).order().size(), 4u);
  EXPECT_EQ(quiet.sink.GetMessages(), Lines{"Error     20045: Process was aborted!"});
  // The steps of the reading were not cleared, so 15 is reached while the file is being written
  // and not after it.
  file.most = 15;
  EXPECT_FALSE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(contents(path), text);  // what was there is there
  EXPECT_EQ(count(folder), 1u);
  file.most = SIZE_MAX;
  EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(contents(path), exchange("#1=IFCVERTEX();\n#2=IFCVERTEX();\n#3=IFCVERTEX();\n#4=IFCVERTEX();"));

  // Two values that a program can put into a model but no file can express. Each is reported for
  // its instance, #5 and #6, and then the file as a whole is given up.
  const auto far = file.CreateIfcCartesianPoint({1.0, std::numeric_limits<double>::infinity()});  // no file can hold it
  const auto odd = file.CreateIfcSIUnit(IfcUnitEnumVal(99), {}, IfcSIUnitName::METRE);
  quiet.sink.Clear();
  EXPECT_FALSE(file.WriteFileData((folder + "/far.ifc").c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(quiet.sink.GetMessages(),
            (Lines{"Error     20060: Instance #5 holds a number that is infinite or undefined, "
                   "and files have no text for it!",
                   "Error     20065: Instance #6 holds a value that its enumeration does not have!",
                   "Error     20062: The file <" + folder + "/far.ifc> could not be written!"}));
  EXPECT_FALSE(std::filesystem::exists(folder + "/far.ifc"));
  // Both have to go, or the write through the link below would fail for the same reasons.
  far.Delete();
  odd.Delete();

  // Writing to a link has to replace the file that it points to and leave the link as it is. The
  // new file also takes over the permissions of the old one, here reading and writing for the
  // owner alone.
  std::filesystem::create_symlink(path, folder + "/link.ifc");
  std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  EXPECT_TRUE(file.WriteFileData((folder + "/link.ifc").c_str(), 0, {}, {}));
  EXPECT_TRUE(std::filesystem::is_symlink(folder + "/link.ifc"));
  EXPECT_NE(contents(path).find("FILE_NAME($,$,$,$,$,$,$);\n"), std::string::npos);
  EXPECT_EQ(int(std::filesystem::status(path).permissions()), 0600);
}

// Exceptions from a program's own functions have to reach the caller and leave the model and the
// old file in a defined state: an ordinary one keeps what was read so far, while std::bad_alloc
// leaves the model empty.
TEST_F(Files, SurviveWhatProgramsThrow) {
  struct Throwing : IfcFile {
    using IfcFile::IfcFile;
    void Progress(std::uint32_t, std::uint32_t, std::uint32_t) override {
      // At this moment the point #3, to which the first record refers, has not been read. The
      // getter has to answer with a handle that is no point.
      if (GetCount() == 1) {
        const IfcVertexPoint_Hnd first(GetFirstInstance());
        EXPECT_FALSE(first.GetVertexGeometry().IsKindOf(IfcPoint_Hnd::entity));
      }
      // One counter serves both exceptions: set to 8, it reaches 0 at the eighth step and throws
      // the first; set to -92, it reaches -100 at the eighth step and throws the second. Below
      // that it only runs on, and later operations pass.
      if (!--steps) throw std::runtime_error("mine");
      if (steps == -100) throw std::bad_alloc();
    }
    bool WriteSpecialChar(char32_t) override { throw std::runtime_error("mine"); }
    int steps = 0;
  };
  const std::string text = exchange(
      "#1=IFCVERTEXPOINT(#3);\n#2=IFCPERSON('\\X\\E9',$,$,$,$,$,$,$);\n"
      "#3=IFCCARTESIANPOINT((1.,2.));");
  // With 0 there are no limits; 1 is raised to the smallest limits allowed, which brings the
  // scratch file into play. The outcome has to be the same.
  for (const std::uint64_t limit : {0, 1}) {
    Throwing file(nullptr, limit, limit);
    file.steps = 8;  // at the end of the first record
    EXPECT_THROW(file.ReadFileData(write(text).c_str()), std::runtime_error);
    // Only #1 was read, without the person whose name would make WriteSpecialChar throw, so this
    // write succeeds and keeps the reference to #3.
    EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, {}, {}));  // what it refers to was still to come
    EXPECT_NE(contents(path).find("#1=IFCVERTEXPOINT(#3);\nENDSEC;"), std::string::npos);
    file.steps = -92;
    EXPECT_THROW(file.ReadFileData(write(text).c_str()), std::bad_alloc);
    EXPECT_EQ(file.GetCount(), 0u);
    EXPECT_TRUE(file.ReadFileData(write(text).c_str()));
    // The é in the person's name calls WriteSpecialChar, which throws in the middle of the
    // writing; the file from write() has to survive that.
    EXPECT_THROW(file.WriteFileData(path.c_str(), 0, {}, {}), std::runtime_error);
    EXPECT_EQ(contents(path), text);
    EXPECT_EQ(count(folder), 1u);
  }
}

TEST_F(Files, AnswerWhileTheyAreRead) {  // although much of what they refer to is still to come
  struct Curious : IfcFile {
    using IfcFile::IfcFile;
    // Asks each instance as if it were an edge and then a context, whatever it is, at each step of
    // the reading. Later phases are left alone.
    void Progress(std::uint32_t, std::uint32_t, std::uint32_t phase) override {
      if (phase) return;
      for (IfcInstance* i = GetFirstInstance(); i; i = i->GetNext()) {
        IfcEdge_Hnd(i).GetEdgeStart();
        IfcGeometricRepresentationContext_Hnd(i).GetTrueNorth();
      }
      // True only while the first record stands alone: the vertex point made below raises the
      // count to 2, so check and creation happen once.
      if (GetCount() != 1) return;
      GetFirstInstance()->Check();
      CreateIfcVertexPoint({});  // its number is that of a record to come
    }
  };
  // Apart from the others because the instance made during the reading comes to lie right behind
  // this record.
  const std::string first = "#1=IFCORIENTEDEDGE(*,*,#4,.T.);\n";
  const std::string others =
      "#2=IFCGEOMETRICREPRESENTATIONCONTEXT($,'b',3,$,#6,#7);\n"
      "#3=IFCGEOMETRICREPRESENTATIONSUBCONTEXT('a','b',*,*,*,*,#2,$,.MODEL_VIEW.,$);\n#4=IFCEDGE(#5,#5);\n"
      "#5=IFCVERTEX();\n#6=IFCAXIS2PLACEMENT2D(#8,$);\n#7=IFCDIRECTION((0.,1.));\n#8=IFCCARTESIANPOINT((0.,0.));";
  for (const std::uint64_t limit : {0, 1}) {
    Curious file(nullptr, limit, limit);
    quiet.sink.Clear();
    EXPECT_FALSE(file.ReadFileData(write(exchange(first + others)).c_str()));
    // The first error comes from the early check of #1, made before #4 was read, and is not
    // repeated at the end. The second is the created vertex point, which has no geometry; it gave
    // up its number to the record #2 and became #9.
    EXPECT_EQ(
        quiet.sink.GetMessages(),
        (Lines{"Error     20047: Instance #1, attribute 3: Expecting a reference to an instance of type <IFCEDGE>; "
               "#4 is not of the required type!",
               "Error     20046: Instance #9, attribute 1: The attribute shall have a value ($ is not allowed)!"}));
    EXPECT_TRUE(file.WriteFileData(path.c_str(), IfcLevel21, file.GetFileName(), file.GetFileDescription()));
    // Apart from #9 the records come back unchanged, so the edge ends and norths that were asked
    // for in between left nothing in the model.
    EXPECT_EQ(contents(path), exchange(first + "#9=IFCVERTEXPOINT($);\n" + others));
  }
}

TEST_F(Files, SayWhyTheyAreNotWrittenOrRead) {
  IfcFile file;
  // Enough to pass the size limit set further down: a record takes 16 to 20 bytes with its line
  // end, which makes nearly 190000 in all.
  for (int i = 0; i < 10000; ++i) file.CreateIfcVertex();
  write("old");
  // Gives the reason that follows the fixed beginning of the message, or "?" when there is not
  // exactly one message or it begins in another way. Its parameter hides the path of the fixture.
  const auto complaint = [&](const std::string& path) {
    quiet.sink.Clear();
    EXPECT_FALSE(file.WriteFileData(path.c_str(), 0, {}, {}));
    const Lines said = quiet.sink.GetMessages();
    const std::string begin = "Error     20062: The file <" + path + "> could not be written";
    return said.size() == 1 && said[0].starts_with(begin) ? said[0].substr(begin.size()) : "?";
  };
  // Linux opens this device for writing but fails every write to it with the error of a full disk.
  EXPECT_EQ(complaint("/dev/full"), ": No space left on device!");
  EXPECT_EQ(complaint(folder), ": Is a directory!");
  for (const std::string& nowhere : {std::string(), folder + "/no/t.ifc", folder + "/no/"})
    EXPECT_EQ(complaint(nowhere), ": No such file or directory!") << nowhere;
  // The path names a plain file, and the slash behind it asks for a folder.
  EXPECT_EQ(complaint(path + "/"), ": Not a directory!");
  EXPECT_EQ(complaint(folder + "/" + std::string(300, 'x')), ": File name too long!");
  rlimit before;
  ::getrlimit(RLIMIT_FSIZE, &before);
  // Lowers only the soft limit. The hard one stays, so that the old value can be restored
  // afterwards without privileges.
  const rlimit full{100'000, before.rlim_max};
  // By default this signal ends the process when a write passes the limit; ignored, it lets the
  // write fail with an error that can be reported.
  const auto handler = ::signal(SIGXFSZ, SIG_IGN);
  ::setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_EQ(complaint(path), ": File too large!");
  ::setrlimit(RLIMIT_FSIZE, &before);
  ::signal(SIGXFSZ, handler);
  // None of the failures above, the one in the middle of the writing included, may have touched
  // the old file or left another one.
  EXPECT_EQ(contents(path), "old");
  EXPECT_EQ(count(folder), 1u);
  // 255 bytes is the usual limit for one name, so the temporary file must not get its name by
  // adding to this one.
  EXPECT_TRUE(file.WriteFileData((folder + "/" + std::string(255, 'x')).c_str(), 0, {}, {}));
  EXPECT_FALSE(file.WriteFileData(nullptr, 0, {}, {}));

  quiet.sink.Clear();
  // This file can be opened, but nothing is mapped at its beginning, so the first read fails. That
  // has to be told apart from an empty file.
  EXPECT_FALSE(file.ReadFileData("/proc/self/mem"));
  EXPECT_EQ(quiet.sink.GetMessages()[0],
            "Error     20063: The file </proc/self/mem> could not be read to its end: Input/output error!");
}

// A wish to cancel that comes after the new file took its place cannot undo it. Without validation
// the write then counts as done; with it the check is cut short, the answer is false and the file
// stays all the same.
TEST_F(Files, AreWholeOnceTheyAreClosed) {
  struct Late : IfcFile {  // somebody gives up when the new file is in its place
    bool QueryCancel() override { return contents(GetPath()) != "old"; }
  };
  // The round without validation has to come first, as the sink is not cleared and that round
  // expects no errors.
  for (const bool validate : {false, true}) {
    Late file;
    file.CreateIfcVertex();
    write("old");
    EXPECT_EQ(file.WriteFileData(path.c_str(), 0, {}, {}, false, validate), !validate);
    EXPECT_TRUE(contents(path).ends_with("#1=IFCVERTEX();\nENDSEC;\nEND-ISO-10303-21;\n"));
    EXPECT_EQ(quiet.sink.GetErrorCount() > 0, validate);
  }
}

TEST_F(Files, AreAStreamOfTheProgramsOwn) {
  // Replaces each function that touches the disk. HasStreamError() has to be among them, because
  // the inherited one answers true when no file is open.
  struct InMemory : IfcFile {
    bool Open(const char*, std::uint32_t write) override {
      if (write) text.clear();
      at = 0;
      return true;
    }
    bool Close() override { return true; }
    std::uint64_t Read(void* to, std::int32_t n) override {
      EXPECT_LE(n, 32767);
      // Hands out at most seven bytes at a time, so names and numbers are split between reads. At
      // the end of the text copy() takes nothing, and the 0 ends the reading.
      const std::size_t taken = text.copy(static_cast<char*>(to), std::min(n, 7), at);
      at += taken;
      return taken;
    }
    void PutString(const char* s) override { text += s; }
    void PutChar(char c) override { text += c; }
    bool HasStreamError() override { return false; }
    std::uint64_t GetSize() override { return text.size(); }
    std::string text;
    std::size_t at = 0;
  } file;
  file.text = exchange(records);
  // Opening for writing clears the text, so the comparison needs a copy from before.
  const std::string before = file.text;
  EXPECT_TRUE(file.ReadFileData("anything"));
  EXPECT_TRUE(file.WriteFileData("anything", 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(file.text, before);
}

TEST_F(Files, LetAProgramDecideHowCharactersAreKept) {
  struct Cyrillic : IfcFile {  // alphabet 5, which is what \\PE\\ stands for
    bool PutIso8859Char(std::string& text, char c, int alphabet) override {
      if (alphabet == 5) appendUtf8(text, static_cast<unsigned char>(c) + 0x3E0u);
      return alphabet == 5;
    }
    bool PutIso10646Char2(std::string&, char32_t) override { return false; }
    bool WriteSpecialChar(char32_t c) override {
      // Only these letters map to 0x40 to 0x6F, characters that can stand behind \S\. For others
      // the answer false leaves the writing to the caller.
      if (c < 0x420 || c > 0x44F) return false;
      WriteIso8859Char(char(c - 0x3E0), 5);
      return true;
    }
  } file;
  // The alphabet is chosen again before the second letter, because WriteIso8859Char puts it before
  // each one; otherwise the text could not come back unchanged.
  const std::string text = exchange("#1=IFCORGANIZATION($,'\\PE\\\\S\\T\\PE\\\\S\\P',$,$,$);");
  EXPECT_TRUE(file.ReadFileData(write(text).c_str()));
  EXPECT_STREQ(IfcOrganization_Hnd(storeOf(file).order()[0]).GetName().GetText(), "да");
  EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(contents(path), text);
  EXPECT_EQ(quiet.sink.GetMessages(), Lines());
  // No alphabet is chosen here, so the first character does not come with alphabet 5, and the
  // second is refused in any case. Each becomes a blank with a warning, and the reading still
  // succeeds.
  EXPECT_TRUE(file.ReadFileData(write(exchange("#1=IFCORGANIZATION($,'\\S\\a\\X2\\4E2D\\X0\\',$,$,$);")).c_str()));
  EXPECT_EQ(quiet.sink.GetMessages(),
            (Lines{"Warning   10022: <" + path +
                       ">, line 8, column 27: ISO 8859 coded character <a> is replaced with a "
                       "blank!",
                   "Warning   10023: <" + path +
                       ">, line 8, column 35: ISO 10646 coded character <4E2D> is replaced with "
                       "a blank!"}));

  struct EachAlone : IfcFile {
    bool WriteSpecialChar(char32_t c) override {
      if (c > 0xFFFF) WriteX4Char(c);
      else if (c > 0xFF) WriteX2Char(c);
      // True exactly when one of the two functions has written the character. The é, 0xE9, is left
      // to the standard form \X\E9.
      return c > 0xFF;
    }
  } other;
  other.CreateIfcOrganization({}, "a中b😀é", {}, {}, {});
  EXPECT_TRUE(other.WriteFileData(path.c_str(), 0, {}, {}));
  EXPECT_NE(contents(path).find("'a\\X2\\4E2D\\X0\\b\\X4\\0001F600\\X0\\\\X\\E9'"), std::string::npos);
}

TEST_F(Files, OfAnotherSchemaAreReadButNotWritten) {
  // The wall has nine attributes, one more than IFC2X3 gives it. Its name has to be readable all
  // the same.
  std::string text = exchange("#1=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',$,'South',$,$,$,$,$,.SOLIDWALL.);");
  text.replace(text.find("IFC2X3"), 6, "IFC4");
  IfcFile file;
  file.ReadFileData(write(text).c_str());
  EXPECT_STREQ(IfcWall_Hnd(file.GetFirstInstance()).GetName().GetText(), "South");
  EXPECT_NE(quiet.sink.GetMessages()[0].find("20061: The file follows the schema <IFC4>"), std::string::npos);
  EXPECT_FALSE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_NE(quiet.sink.GetMessages().back().find("20058: The model comes from a file of the schema <IFC4>"),
            std::string::npos);
  EXPECT_EQ(contents(path), text);
  // Emptying the model also forgets the foreign schema, so what is created afterwards can be
  // written.
  file.DeleteAllInstances();
  file.CreateIfcVertex();
  EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, {}, {}));
}

TEST_F(Files, KeepTheirUtf8) {
  IfcFile file;
  // The byte order mark in front is passed over without a message; only the bare ü is warned
  // about.
  EXPECT_TRUE(file.ReadFileData(write("\xEF\xBB\xBF" + exchange("#1=IFCORGANIZATION($,'Küche',$,$,$);")).c_str()));
  EXPECT_EQ(quiet.sink.GetMessages(), Lines{"Warning   10021: <" + path +
                                            ">, line 8, column 25: The character <ü> shall be exchanged by its code; "
                                            "it is kept as it is!"});
  const IfcOrganization_Hnd firm(file.GetFirstInstance());
  EXPECT_STREQ(firm.GetName().GetText(), "Küche");
  // The same name as plain and as char8_t text: both have to be taken as UTF-8 and written with
  // the same escape.
  file.CreateIfcOrganization({}, firm.GetName().GetText(), u8"Küche", {}, {});
  EXPECT_TRUE(file.WriteFileData(path.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_NE(contents(path).find("($,'K\\X\\FCche','K\\X\\FCche',$,$)"), std::string::npos);
}

// True when a program could reach the store through a file. Inside a template an inaccessible
// member makes the expression false, where elsewhere it would stop the compilation.
template<class File> concept ShowsItsStore = requires(File& file) { file.add(1, 9999, {}); }
|| requires(File& file) { file.order(); }
|| requires(File& file) { file.GetFirstInstance()->entity = 5; };
static_assert(!ShowsItsStore<IfcFile>);

TEST_F(Files, AreSafeWithoutAStream) {
  IfcFileIO io;
  char c;
  EXPECT_TRUE(io.HasStreamError());
  EXPECT_EQ(io.GetSize(), 0u);
  EXPECT_EQ(io.Read(&c, 1), 0u);
  EXPECT_TRUE(io.Close());
  io.PutString("x");
  EXPECT_TRUE(io.Open(path.c_str(), 1));
  io.PutString("abc");
  EXPECT_TRUE(io.Open(path.c_str(), 0));  // closes the one before
  // The three bytes are there because opening again closed the written file first, and closing is
  // what puts it under its name.
  EXPECT_EQ(io.GetSize(), 3u);
  EXPECT_STREQ(io.GetPath(), path.c_str());
}

TEST_F(Files, SayWhatTheirHeadersLack) {
  // Clears the sink, so each call is judged by its own messages. The file comes back by pointer,
  // because it cannot be copied.
  const auto read = [&](const std::string& header) {
    quiet.sink.Clear();
    auto file = std::make_unique<IfcFile>();
    file->ReadFileData(write("ISO-10303-21;HEADER;" + header + "ENDSEC;DATA;ENDSEC;END-ISO-10303-21;").c_str());
    return file;
  };
  const std::string name = "FILE_NAME('n','t',('a'),('o'),'p','s','c');", schema = "FILE_SCHEMA(('IFC2X3'));",
                    description = "FILE_DESCRIPTION(('d'),'2;1');";
  // The records of the header may come in another order than usual without a message.
  read(schema + name + description);
  EXPECT_EQ(quiet.sink.GetMessages(), Lines());

  read("FILE_DESCRIPTION(3,'2;3');FILE_NAME('n','t',('a'),('o'),'p','s');" + schema);
  // The attribute number runs on through the header: FILE_DESCRIPTION has 0 and 1, so the seventh
  // of FILE_NAME, the missing authorisation, is 8.
  EXPECT_EQ(quiet.sink.GetMessages(),
            (Lines{"Error     20007: Instance #0, attribute 0: Expecting a list, but found <3>!",
                   "Error     20028: Instance #0, attribute 8: Missing attribute!",
                   "Warning   10030: Unknown implementation level <2;3>!",
                   "Error     20052: Header entity <FILE_NAME>, attribute <authorisation>: Optional values ($) are not "
                   "allowed in the header section!"}));

  const auto file = read("FILE_DESCRIPTION((),'2;2');" + name + schema +
                         "!MINE(1);FILE_POPULATION(1);FILE_SCHEMA(('x'));");
  EXPECT_EQ(file->GetConfClass(), 1u);
  // The second FILE_SCHEMA was ignored, so the first still names the schema.
  EXPECT_TRUE(file->CheckSchemaName());
  EXPECT_EQ(
      quiet.sink.GetMessages(),
      (Lines{"Warning   10027: User defined Entity <MINE> in the header section is ignored!",
             "Warning   10026: Header instance of unknown type <FILE_POPULATION> is ignored!",
             "Warning   10029: A header instance of type <FILE_SCHEMA> has already been defined; the new instance is "
             "ignored!",
             "Error     20054: Header entity <FILE_DESCRIPTION>, attribute <description>: The list shall contain at "
             "least one element!"}));

  // The 3 among the authors is refused and leaves an unset entry like the $ beside it, hence two
  // equal complaints about that list.
  read("FILE_NAME('" + std::string(257, 'x') + "','t',('a',$,3),('o'),'p','s','c');");
  EXPECT_EQ(
      quiet.sink.GetMessages(),
      (Lines{"Error     20011: Instance #0, attribute 2: Expecting a string value, but found <3>!",
             "Error     20044: Missing FILE_DESCRIPTION instance in the header section!",
             "Error     20044: Missing FILE_SCHEMA instance in the header section!",
             "Warning   10030: Unknown implementation level <>!",
             "Error     20053: Header entity <FILE_NAME>, attribute <name>: The string shall contain at most 256 "
             "characters but it contains 257!",
             "Error     20052: Header entity <FILE_NAME>, attribute <author>: Optional values ($) are not allowed in "
             "the header section!",
             "Error     20052: Header entity <FILE_NAME>, attribute <author>: Optional values ($) are not allowed in "
             "the header section!"}));

  quiet.sink.Clear();
  IfcFile other;
  EXPECT_FALSE(other.ReadFileData(write("ISO-10303-21;\nDATA;").c_str()));
  EXPECT_EQ(quiet.sink.GetMessages(),
            Lines{"Error     20038: <" + path +
                  ">, line 2, column 2: Expecting the keyword <HEADER;>; found the token <DATA;>!"});

  const IfcHeaderFileName made("n", list({"a"}), list({"o"}), "mine", "s", "c");
  // The constructor adds " - 1.0" to the preprocessor version and fills in the time by itself, so
  // only the length of the time stamp can be compared.
  EXPECT_STREQ(made.GetPreprocessorVersion().GetText(), "mine - 1.0");
  EXPECT_EQ(made.GetTimeStamp().view().size(), std::string_view("2024-01-02T03:04:05").size());
}

TEST_F(Files, OfADamagedHeaderGiveTheirInstances) {
  const std::string text = exchange(records);
  std::string bad = text;
  // Takes the closing bracket from the list of authors, so the damage lies in FILE_NAME, while the
  // data section is sound.
  bad.replace(bad.find("('a')"), 5, "('a'");
  IfcFile file;
  EXPECT_FALSE(file.ReadFileData(write(bad).c_str()));
  EXPECT_EQ(storeOf(file).order().size(), 5u);
  EXPECT_TRUE(file.ReadFileData(write(text).c_str(), true));
  // Reading the header alone still replaces the model: the five instances from before are gone.
  EXPECT_TRUE(storeOf(file).order().empty());
}

// Real files of several programs, where there are some. None of them is part of this repository.
TEST_F(Files, OfOtherProgramsComeBackRecordByRecord) {
  const char* given = std::getenv("IFC_SAMPLES");
  // The environment variable goes before the folder that was set when the test was built.
  const std::filesystem::path samples = given ? given : IFC_SAMPLES;
  if (!std::filesystem::is_directory(samples)) GTEST_SKIP() << samples << " is not there";
  // Parses a text in memory. The text is held by reference and has to outlive the parser.
  struct Records : Parser {
    explicit Records(const std::string& text)
        : Parser({.path = "", .read = [&text, at = std::size_t(0)](char* to, std::size_t n) mutable {
                    const std::size_t taken = text.copy(to, n, at);
                    at += taken;
                    return taken;
                  }}) {
      begin();
      // Runs through the records of the header, up to the null that ends them, so that next()
      // starts with the data.
      while (record()) {}
    }
    // Puts number, keyword and parameters into one string, so that records compare by content and
    // not by spacing. Parameters are linked by index, with 0 as the end; an empty string means
    // that no record is left.
    std::string next() {
      const Record* r = record();
      if (!r) return "";
      std::string all = show(r->number).append(r->parts[0].keyword);
      for (std::uint32_t p = r->parts[0].parameters; p; p = (*r)[p].next) all.append(",").append(r->show(p));
      return all;
    }
  };
  for (const auto& entry : std::filesystem::directory_iterator(samples)) {
    if (entry.path().extension() != ".ifc") continue;
    const std::string original = contents(entry.path());
    std::string written[2];
    for (const bool careful : {false, true}) {
      const Model m(Model::Text{original}, careful);
      EXPECT_TRUE(m.whole) << entry;
      written[careful] = exchange(const_cast<Model&>(m).text());
    }
    // Both ways of building the model have to give the same text, and below, reading that text and
    // writing it again must not change it.
    EXPECT_EQ(written[0], written[1]) << entry;
    EXPECT_EQ(exchange(Model(Model::Text{written[0]}, false).text()), written[0]) << entry;
    Records before(original), after(written[0]);
    std::size_t n = 0;
    // Stops the test at the first record that differs, as a lost one would make those behind it
    // differ too.
    for (std::string record; !(record = before.next()).empty(); ++n) ASSERT_EQ(after.next(), record) << entry;
    EXPECT_EQ(after.next(), "");
    // Keeps a sample from passing because hardly any of its records were parsed.
    EXPECT_GT(n, 100u);
  }
}

}  // namespace
