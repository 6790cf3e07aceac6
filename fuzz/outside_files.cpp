// Whatever a file from outside holds, reading it ends, with what it says or with an exception.
//   program [seconds] [seed] [file...]
// With Clang's fuzzer, which finds its way by what it reaches, one reader at a time and for as long as you like:
//   cmake --preset sanitized -D FUZZER=ON && cmake --build build-sanitized --target fuzz_outside_files
//   mkdir found && READER=gbxml build-sanitized/fuzz_outside_files -rss_limit_mb=3000 -timeout=10 found fuzz/outside
#include <unistd.h>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/OutsideFile.h"
#include "engine/exchange/importGbxml.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/TypeCatalogue.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/images/readImage.h"
#include "engine/imports/dxf.h"
#include "engine/materials/PropertySetLibrary.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/rooms/RoomElem.h"

using namespace Vantrel::Engine;

namespace {

TarsilApplication& application() {
  static TarsilApplication own;
  return own;
}

void attempt(Vantrel::FunctionRef<void()> read) {
  try {
    read();
  } catch (const ApplicationException&) {}
}

// Into a document of its own, which goes again.
void intoModel(Vantrel::FunctionRef<void(ADocument&)> read) {
  ADocument& document = application().newDocument();
  attempt([&] {
    Transaction t(document, "Read");
    t.start();
    read(document);
    t.commit();
  });
  application().closeDocument(document);
}

struct Input {
  std::string text, folder, path;
  void write() const { std::ofstream(path, std::ios::binary) << text; }
};

void readBuilding(Input& in) {
  ADocument& document = application().newDocument();
  attempt([&] { importIFC(document, in.path); });
  application().closeDocument(document);
}
void readEnergy(Input& in) {
  intoModel([&](ADocument& d) {
    const auto space = d.add<RoomElem>();
    space->kind = RoomKind::Space;
    constexpr std::string_view its = ">17<";  // so the files call it
    if (const std::size_t at = in.text.find(its); at != std::string::npos)
      in.text.replace(at, its.size(), ">" + space->id().ToString() + "<");
    in.write();
    importGbxml(d, in.path);
  });
}
void readDrawing(Input& in) {
  attempt([&] {
    for (const auto& line : readDxf(in.path).lines)
      if (line.curve.isPossible()) line.curve.length();
  });
}
void readTypes(Input& in) {
  intoModel([&](ADocument& d) {
    const auto family = d.add<Family>();
    family->category = BuiltInCategory::OST_Doors;  // which have a width and a height
    const auto type = d.add<FamilySymbol>();
    type->familyId = family->id();
    const TypeCatalogue catalogue = TypeCatalogue::beside(in.folder + "/input.tarsilf", *family);
    for (const TypeCatalogue::Row& row : catalogue.rows) attempt([&] { apply(catalogue, row, *type); });
  });
}

constexpr struct {
  std::string_view name, begin;  // what is asked for by no name is read by all whose files begin so
  void (*read)(Input& in);
} readers[]{
    {"ifc", "ISO", readBuilding},
    {"gbxml", "<", readEnergy},
    {"materials", "<",
     [](Input& in) { intoModel([&](ADocument& d) { PropertySetLibrary::importXml(d, in.path, false); }); }},
    {"dxf", "", readDrawing},
    {"pictures", "",
     [](Input& in) {
       attempt([&] { readImage({reinterpret_cast<const std::uint8_t*>(in.text.data()), in.text.size()}); });
     }},
    {"parameters", "", [](Input& in) { attempt([&] { ExternalParamDatabase::open(in.path); }); }},
    {"types", "", readTypes},
    {"references", "", [](Input& in) { attempt([&] { OutsideFiles::fromBytes(in.text); }); }},
};

struct Folder {
  const std::filesystem::path path = std::filesystem::temp_directory_path() / ("outside-" + std::to_string(::getpid()));
  Folder() { std::filesystem::create_directory(path); }
  ~Folder() { std::filesystem::remove_all(path); }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const Folder folder;
  static const char* const only = std::getenv("READER");
  Input in{std::string(reinterpret_cast<const char*>(data), size), folder.path, folder.path / "input.txt"};
  in.write();
  for (const auto& r : readers)
    if (only ? r.name == only : in.text.starts_with(r.begin)) r.read(in);
  return 0;
}
