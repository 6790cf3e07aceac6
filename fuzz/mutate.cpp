// Drives a fuzz target without a fuzzing compiler: changes known inputs at random for some seconds.
//   program [seconds] [seed] [file...]      files are used as inputs, first as they are; one that fails is kept as
//   "failed.input"
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <random>
#include <string>
#include <string_view>
#include <vector>

// The target that is linked in defines it, as fuzz/outside_files.cpp does. Clang's fuzzer calls
// the same entry point, so one target serves both drivers.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size);

namespace {

// Global, because a signal handler is given only a number and must still find the bytes that were
// being read.
std::string input;

void keep(int signal) {
  if (std::FILE* f = std::fopen("failed.input", "wb")) {
    std::fwrite(input.data(), 1, input.size(), f);
    std::fclose(f);
  }
  // With the default action back, the raised signal ends the process as the crash would have, and
  // whoever started it sees that in the status.
  std::signal(signal, SIG_DFL);
  std::raise(signal);
}

constexpr std::string_view header =
    "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION(('d'),'2;1');\nFILE_NAME('n','t',('a'),('o'),'p','s','c');\n"
    "FILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n";
// Bodies of the DATA section; main puts the header before each and the closing lines after it.
// They contain references to later records (#3 in the first), repeated ones, and some to records
// that do not exist (#9 in the fifth).
constexpr std::string_view records[] = {
    "#1=IFCCARTESIANPOINT((0.,1.5,-2.E-3));\n#2=IFCPOLYLINE((#1,#3,#1));\n#3=IFCCARTESIANPOINT((1.,2.,3.));\n",
    "#7=IFCPROPERTYSINGLEVALUE('a\\X2\\4E2D\\X0\\b''c',$,IFCLABEL('b\\S\\i'),$);\n#8=IFCPERSON($,'x',$,('a','b'),$,$,$,"
    "$);\n",
    "#1=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);\n#2=(IFCACTORROLE(.OWNER.,$,$));\n#4=!MINE(1);\n",
    "#5=&SCOPE #6=IFCVERTEX(); ENDSCOPE /#6/ IFCVERTEXPOINT(#6);\n/* a comment "
    "*/\n#9=IFCPIXELTEXTURE(.T.,.F.,$,$,1,1,1,(\"3F\"));\n",
    "#1=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',#2,'n',$,$,#3,$,$);\n#5=IFCRELASSIGNSTOGROUP('g',$,$,$,(#1,#1),.PRODUCT.,#9);"
    "\n",
    "#1=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,#2,$,$,$);\n#2=IFCGEOMETRICREPRESENTATIONCONTEXT($,$,3,$,#3,$)"
    ";"
    "\n#3=IFCAXIS2PLACEMENT3D(#4,#5,$);\n#5=IFCDIRECTION((0.,1.,0.));\n#7=IFCORIENTEDEDGE(*,*,#8,.F.);\n"
    "#8=IFCORIENTEDEDGE(*,*,#9,.T.);\n#9=IFCEDGE(#1,$);\n",
};
// Inserted whole, since single random bytes would seldom form them. Some exceed the usual number
// types: the twenty nines do not fit in 64 bits, nor 1.E999 in a double.
constexpr std::string_view words[] = {
    "'",         "''",       "\\",
    "\\X2\\",    "\\X4\\",   "\\X0\\",
    "\\S\\",     "\\X\\",    "\\N\\",
    "(",         ")",        ",",
    ";",         "=",        "#",
    "#1",        "#1=",      "$",
    "*",         "/*",       "*/",
    "!",         ".",        "\"",
    "\n",        "&SCOPE",   "ENDSCOPE",
    "ENDSEC;",   "E",        "+",
    "-",         "1.",       "99999999999999999999",
    "1.E999",    ".U.",      "IFCVERTEX()",
    "IFCLABEL(", "\xC3\xA9", "\t",
    "\x1A",
};

}  // namespace

int main(int argc, char** argv) {
  const std::chrono::duration<double> time(argc > 1 ? std::atof(argv[1]) : 3);
  // The same seed and files give the same sequence of inputs; the time only decides how far it
  // gets.
  std::mt19937_64 random(argc > 2 ? std::strtoull(argv[2], nullptr, 10) : 1);
  std::vector<std::string> seeds;
  for (int i = 3; i < argc; ++i) {
    std::ifstream file(argv[i], std::ios::binary);
    seeds.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
  }
  if (seeds.empty())
    for (const std::string_view r : records)
      seeds.push_back(std::string(header).append(r).append("ENDSEC;\nEND-ISO-10303-21;\n"));
  // Set before the first run, so that an unchanged input that fails is kept, too. An exception
  // that leaves the target ends in std::terminate, and so arrives here as SIGABRT.
  for (const int signal : {SIGABRT, SIGSEGV, SIGFPE, SIGBUS}) std::signal(signal, keep);

  const auto run = [] { LLVMFuzzerTestOneInput(reinterpret_cast<const std::uint8_t*>(input.data()), input.size()); };
  for (const std::string& seed : seeds) input = seed, run();
  const auto below = [&](std::size_t n) { return n ? std::size_t(random() % n) : 0; };
  const auto start = std::chrono::steady_clock::now();
  std::size_t runs = 0;
  for (; std::chrono::steady_clock::now() - start < time; ++runs) {
    // Each round starts from an unchanged seed, so at most six changes separate an input from a
    // known one.
    input = seeds[below(seeds.size())];
    for (std::size_t changes = 1 + below(6); changes; --changes) {
      // The position is 0 when the input is empty, which erase, insert and substr accept. The
      // length is 0 to 39 and tends to be short, as its limit is drawn first: a 9 from below(40)
      // leaves 0 to 9.
      const std::size_t at = below(input.size()), length = below(1 + below(40));
      switch (below(5)) {
        case 0:
          if (!input.empty()) input[at] = char(random());
          break;
        case 1:
          input.erase(at, length);
          break;
        case 2:
          input.insert(at, words[below(std::size(words))]);
          break;
        case 3:
          input.insert(at, input.substr(below(input.size()), length));
          break;
        case 4: {
          const std::string& other = seeds[below(seeds.size())];
          input.insert(at, other.substr(below(other.size()), length));
        }
      }
    }
    run();
  }
  std::printf("%zu inputs\n", runs);
}
