// A model of 100 MB whose points are all changed under a limit of 10 MB: the process stays below 40 MB.
#include <sys/resource.h>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include "ifc/file.h"

int main() {
  const std::string path = std::filesystem::temp_directory_path() / "points.ifc";
  {
    // The block ends the stream, so the text is complete before the file is read.
    std::ofstream text(path);
    text << "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('n','t',(''),(''),'','','');\n"
            "FILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n";
    // Some 48 bytes a record, so 2100000 of them come to about 100 MB.
    for (int n = 1; n <= 2'100'000; ++n) text << '#' << n << "=IFCCARTESIANPOINT((" << n << ".25,2.5,3.));\n";
    text << "ENDSEC;\nEND-ISO-10303-21;\n";
  }
  IfcFile file(nullptr, 5'000'000, 10'000'000);
  file.ReadFileData(path.c_str());
  std::filesystem::remove(path);
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    IfcCartesianPoint_Hnd(i).SetCoordinates({1.5, 2.5, 3.5});
  rusage used;
  ::getrusage(RUSAGE_SELF, &used);
  // The peak comes in units of 1024 bytes and is cut to whole MB; 40 itself is already too much.
  const long most = used.ru_maxrss / 1024;
  std::printf("most memory: %ld MB (at most 40)\n", most);
  return most < 40 ? 0 : 1;
}
