// Whatever a file from outside holds, reading it ends, with what it says or with an exception: pictures, materials,
// results of energy programs, shared parameters, lists of types, and buildings of other programs.
//   program [seconds] [seed] [file...]
#include <unistd.h>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/exchange/importGbxml.h"
#include "engine/families/Family.h"
#include "engine/families/TypeCatalogue.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/images/readImage.h"
#include "engine/materials/PropertySetLibrary.h"
#include "engine/parameters/ExternalParamDatabase.h"

using namespace Vantrel::Engine;

namespace {

struct Folder {
  const std::filesystem::path path = std::filesystem::temp_directory_path() / ("outside-" + std::to_string(::getpid()));
  Folder() { std::filesystem::create_directory(path); }
  ~Folder() { std::filesystem::remove_all(path); }
};

void attempt(Vantrel::FunctionRef<void()> read) {
  try {
    read();
  } catch (const ApplicationException&) {}
}

// Into a document of its own, which goes again.
void intoModel(TarsilApplication& application, Vantrel::FunctionRef<void(ADocument&)> read) {
  ADocument& document = application.newDocument();
  attempt([&] {
    Transaction t(document, "Read");
    t.start();
    read(document);
    t.commit();
  });
  application.closeDocument(document);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const Folder folder;
  static TarsilApplication application;
  const std::string path = folder.path / "input.txt";
  std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
  const std::string_view text(reinterpret_cast<const char*>(data), size);
  if (text.starts_with("ISO")) {
    ADocument& document = application.newDocument();
    attempt([&] { importIFC(document, path); });
    application.closeDocument(document);
  } else if (text.starts_with("<")) {
    intoModel(application, [&](ADocument& d) { PropertySetLibrary::importXml(d, path, false); });
    intoModel(application, [&](ADocument& d) { importGbxml(d, path); });
  } else {
    attempt([&] { readImage({data, size}); });
    attempt([&] { ExternalParamDatabase::open(path); });
    intoModel(application,
              [&](ADocument& d) { TypeCatalogue::beside(folder.path / "input.tarsilf", *d.add<Family>()); });
  }
  return 0;
}
