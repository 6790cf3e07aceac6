// All readers of files that come from outside, for tests that give them anything. A new one is a row of the table.
#pragma once
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/OutsideFile.h"
#include "engine/exchange/importGbxml.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/TypeCatalogue.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/images/readImage.h"
#include "engine/imports/ImportInstance.h"
#include "engine/materials/PropertySetLibrary.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

// Gives a text to the readers in the table as if it were a file from outside. Those that need a
// file find the text at path_, and those that need a model get a new document, closed again after
// the attempt. A refusal by ApplicationException counts as a normal end; other exceptions pass on
// to the caller of read.
class OutsideReaders {
  TarsilApplication application_;
  // The process id keeps apart the folders of tests that run at the same time.
  const std::filesystem::path folder_ = std::filesystem::temp_directory_path() /
                                        ("outside-" + std::to_string(::getpid()));
  // Built from folder_, so it must stay declared after it.
  const std::string path_ = folder_ / "input.txt";

  // Binary, so that the bytes arrive unchanged. The stream is a temporary and closes with the
  // statement, before a reader opens the file.
  void write(const std::string& text) const { std::ofstream(path_, std::ios::binary) << text; }
  static void attempt(FunctionRef<void()> read) {
    try {
      read();
    } catch (const ApplicationException&) {}
  }
  // Into a document of its own, which goes again.
  void intoModel(FunctionRef<void(ADocument&)> read) {
    ADocument& document = application_.newDocument();
    // The transaction lives inside the attempt, so it has ended before the document closes, also
    // when the reader throws and the commit is not reached.
    attempt([&] {
      Transaction t(document, "Read");
      t.start();
      read(document);
      t.commit();
    });
    application_.closeDocument(document);
  }

  void readBuilding(const std::string&) {
    ADocument& document = application_.newDocument();
    // Unlike the readers that go through intoModel, the import of IFC is called without a
    // transaction around it.
    attempt([&] { importIFC(document, path_); });
    application_.closeDocument(document);
  }
  void readEnergy(const std::string& text) {
    intoModel([&](ADocument& d) {
      const auto space = d.add<RoomElem>();
      space->kind = RoomKind::Space;
      // The id of the new space is not known beforehand, so the first 17 between tags is replaced
      // by it: with id 42, ">17<" becomes ">42<". Without such a place the file stays as read
      // wrote it.
      constexpr std::string_view its = ">17<";  // so the files call it
      if (const std::size_t at = text.find(its); at != std::string::npos)
        write(std::string(text).replace(at, its.size(), ">" + space->id().ToString() + "<"));
      importGbxml(d, path_);
    });
  }
  void readPropertySets(const std::string&) {
    intoModel([&](ADocument& d) { PropertySetLibrary::importXml(d, path_, false); });
  }
  void readDrawing(const std::string&) {
    intoModel([&](ADocument& d) {
      const ElementId plan = DBViewPlan::create(d, "Plan", d.add<Level>()->id(), false);
      importDrawing(d, path_, {}, d.at<DBView>(plan), false);
    });
  }
  void readPicture(const std::string& text) {
    // Takes the bytes from memory, not from the file.
    attempt([&] { readImage({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}); });
  }
  void readParameters(const std::string&) {
    attempt([&] { ExternalParamDatabase::open(path_); });
  }
  void readTypes(const std::string&) {
    intoModel([&](ADocument& d) {
      const auto family = d.add<Family>();
      family->category = BuiltInCategory::OST_Doors;  // which have a width and a height
      const auto type = d.add<FamilySymbol>();
      type->familyId = family->id();
      // The text lies in input.txt. The family file of the same name is not written; its path only
      // tells where to look.
      const TypeCatalogue catalogue = TypeCatalogue::beside(folder_ / "input.tarsilf", *family);
      // Each row has its own attempt, so a refused one does not keep the next from being read.
      for (const TypeCatalogue::Row& row : catalogue.rows) attempt([&] { apply(catalogue, row, *type); });
    });
  }
  void readReferences(const std::string& text) {
    attempt([&] { OutsideFiles::fromBytes(text); });
  }

  struct Row {
    std::string_view name, begin;  // how its files begin
    void (OutsideReaders::*read)(const std::string& text);
  };
  // An empty beginning fits any text. Without a reader's name, a text that starts with "<"
  // therefore goes to seven readers: the two for "<" and the five with an empty beginning.
  static constexpr Row rows_[]{
      {"ifc", "ISO", &OutsideReaders::readBuilding},
      {"gbxml", "<", &OutsideReaders::readEnergy},
      {"materials", "<", &OutsideReaders::readPropertySets},
      {"dxf", "", &OutsideReaders::readDrawing},
      {"pictures", "", &OutsideReaders::readPicture},
      {"parameters", "", &OutsideReaders::readParameters},
      {"types", "", &OutsideReaders::readTypes},
      {"references", "", &OutsideReaders::readReferences},
  };

public:
  OutsideReaders() { std::filesystem::create_directories(folder_); }
  ~OutsideReaders() { std::filesystem::remove_all(folder_); }
  // With the reader of that name; without a name, with each that might take it for one of its files.
  void read(const std::string& text, std::string_view reader = {}) {
    // With a name the beginning is not checked, so a reader can also be given what is not its own.
    // A name that no row has runs nothing.
    for (const Row& r : rows_)
      if (reader.empty() ? text.starts_with(r.begin) : r.name == reader) {
        // Written anew for each reader, since readEnergy may have changed the file.
        write(text);
        (this->*r.read)(text);
      }
  }
};

}  // namespace Vantrel::Engine
