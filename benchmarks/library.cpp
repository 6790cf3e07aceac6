// The templates and families that come with the system, as times and sizes. Read the times as proportions.
#include "engine/files/library.h"
#include <chrono>
#include <cstdio>
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/solids/graphics.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

// The middle of n times in milliseconds, which a few disturbed runs hardly change: of 21 it is the
// eleventh, of an even number the upper of the two in the middle. n must be at least 1. Whatever f
// does is timed, cleaning up included.
static double median(int n, auto f) {
  std::vector<double> all;
  for (int i = 0; i < n; ++i) {
    const auto start = std::chrono::steady_clock::now();
    f();
    all.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  }
  std::sort(all.begin(), all.end());
  return all[std::size_t(n / 2)];
}

int main() {
  TarsilApplication application;
  int families = 0;
  std::uintmax_t bytes = 0;
  for (const auto& file : fs::directory_iterator(libraryFolder() + "/imperial"))
    if (file.path().extension() == ".tarsilf") ++families, bytes += file.file_size();
  std::printf("%d families, each                %8.1f kB\n", families, double(bytes) / families / 1000);

  const std::string project = findFile("Default", kProjectTemplates), window = findFile("Window", kFamilyTemplates);
  // Closes what it opens, so that 21 rounds don't pile up documents; the times printed below
  // therefore hold the closing too.
  const auto begin = [&](DocumentType type, const std::string& from) {
    application.closeDocument(application.newDocument(type, from));
  };
  std::printf("a project that holds them       %8.1f kB\n", double(fs::file_size(project)) / 1000);
  std::printf("  begin a new one               %8.2f ms\n", median(21, [&] { begin(DocumentType::Project, project); }));
  std::printf("begin a new family              %8.2f ms\n", median(21, [&] { begin(DocumentType::Family, window); }));

  ADocument& document = application.newDocument(DocumentType::Project, project);
  int types = 0;
  // One run only: it is the first request for the shapes that is wanted here, and a second pass
  // would add the same types to the count again. Types without a shape are visited, and so timed,
  // but not counted.
  const double shapes = median(
      1, [&] { document.each<FamilySymbol>([&](const FamilySymbol& e) { types += e.getRep() != nullptr; }); });
  std::printf("first shapes of %4d types       %8.1f ms\n", types, shapes);
  application.closeDocument(document);
}
