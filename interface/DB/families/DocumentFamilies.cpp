// Brings families into documents, and opens loaded ones for editing.
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/editedFamily.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/loadFamily.h"
#include "engine/files/library.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "runtime/files/readFile.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// True lets the load go on; the overwrite flag stays as the caller handed it in.
bool TarsilUIFamilyLoadOptions::OnFamilyFound(bool, bool&) { return true; }
bool TarsilUIFamilyLoadOptions::OnSharedFamilyFound(const Ref<Family>&, bool, FamilySource&, bool&) { return true; }
bool CancelFamilyLoadOptions::OnFamilyFound(bool, bool&) { return false; }
bool CancelFamilyLoadOptions::OnSharedFamilyFound(const Ref<Family>&, bool, FamilySource&, bool&) { return false; }

// Where nobody was asked to answer: a family that is there stays, and so do shared ones within the new one.
struct KeepLoadedFamilies : CancelFamilyLoadOptions {
  // A shared family would get false from the base class, so this override names the project as the
  // source and answers true. load() passes that on as fromProject.
  bool OnSharedFamilyFound(const Ref<Family>&, bool, FamilySource& source, bool&) override {
    source = FamilySource::Project;
    return true;
  }
};

// Where one type alone is wanted: what is there gets it, and stays as it is else.
struct AddOneType final : KeepLoadedFamilies {
  // Leaves overwrite untouched. loadFile also looks for this very class to set the last member of
  // WantedTypes, so another class with the same answers would not have the same effect.
  bool OnFamilyFound(bool, bool&) override { return true; }
};

// One load at a time: whoever answers its questions cannot begin another one.
class Loading {
  // One flag for the whole program, not one for each document: a load into one document also keeps
  // out a load into another.
  static inline bool isOpen_ = false;
public:
  static bool isOpen() { return isOpen_; }
  Loading() { isOpen_ = true; }
  Loading(const Loading&) = delete;
  // Clears the flag even when the load ends by an exception. It does not count, so a second object
  // would clear it under the first; callers ask isOpen() before they get here.
  ~Loading() { isOpen_ = false; }
};

// Turns the options object into the two callbacks that the engine asks during the load. Gives back
// the family in the target, or null, which callers take as failure.
static const eng::Family* load(eng::ADocument& target, const eng::FamilyDefinitionPtr& definition,
                               const std::string& name, const Ref<IFamilyLoadOptions>& options,
                               const eng::WantedTypes& types = {}) {
  // Lives until the return, so it spans both callbacks: an add-in that starts a load while it
  // answers finds isOpen() true.
  const Loading open;
  const auto ask = [&](const eng::Family&, bool isInUse, bool& overwrite) {
    // An exception from the options counts as a no and does not travel through the engine.
    try {
      return options->OnFamilyFound(isInUse, overwrite);
    } catch (...) { return false; }
  };
  const auto askShared = [&](const eng::Family& found, bool isInUse, bool& fromProject, bool& overwrite) {
    try {
      // Options that leave source alone choose the family being loaded, so fromProject becomes
      // false. It is written only after the answer has come back, so a throwing answer does not
      // change it.
      FamilySource source = FamilySource::Family;
      const bool goesOn = options->OnSharedFamilyFound(wrap<Family>(&found), isInUse, source, overwrite);
      fromProject = source == FamilySource::Project;
      return goesOn;
    } catch (...) { return false; }
  };
  return eng::loadFamily(target, definition, name, ask, askShared, types);
}

// --- from a document

Ref<Family> Document::LoadFamily(const Ref<Document>& targetDocument) {
  // With these options a family that the target already has is not replaced. The overloads that
  // take a file name use KeepLoadedFamilies instead, which differs for shared families.
  return LoadFamily(targetDocument, New<CancelFamilyLoadOptions>());
}
Ref<Family> Document::LoadFamily(const Ref<Document>& targetDocument,
                                 const Ref<IFamilyLoadOptions>& familyLoadOptions) {
  return call([&] {
    eng::ADocument& own = engine(this);
    // A load already under way, an ApplicationException from the engine and a null result all end
    // in this one message.
    const auto refuse = [] { throw InvalidOperationException("Family loading failed.", FunctionId::ofMember()); };
    if (!eng::getOwnerFamily(own))
      throw InvalidOperationException("This method can only be used with family documents.");
    // Comes before the argument checks, so a nested call gets this refusal even if its arguments
    // are null.
    if (Loading::isOpen()) refuse();
    if (!targetDocument) throw ArgumentNullException("targetDocument");
    if (!familyLoadOptions) throw ArgumentNullException("familyLoadOptions");
    eng::ADocument& target = engine(targetDocument);
    // Compares engine documents by address, so two different Refs to one document are still
    // recognised.
    if (&target == &own) throw InvalidOperationException("Cannot load family into itself.");
    validateNotInDynamicUpdate(target, "LoadFamily");
    validateCanModifyDocument(target);
    // Matters only where the target is a family document itself; for others whole is null and the
    // check is skipped.
    if (const eng::Family* whole = eng::getOwnerFamily(target); whole && !canHold(*whole, *eng::getOwnerFamily(own)))
      throw InvalidOperationException("A family that is drawn in one plane cannot hold one that stands in space.");
    const eng::Family* loaded = nullptr;
    try {
      // The family travels as an image of its document, packed into a definition, so the target
      // works from a copy and not from the open document.
      std::string image;
      own.interrupted([&] { image = eng::DocumentFile::image(own); });
      const eng::FamilyDefinitionPtr definition(new eng::FamilyDefinition(eng::FamilyDefinition::pack(image)));
      loaded = load(target, definition, eng::findNameIn(target, own), familyLoadOptions);
    } catch (const ApplicationException&) { refuse(); }
    if (!loaded) refuse();
    return wrap<Family>(loaded);
  });
}

// --- from a file

static std::string imageOf(const std::string& path) {
  // The shift is done in int, giving 1073741824, and widened afterwards. A larger limit needs a
  // 64-bit left operand.
  constexpr std::uintmax_t kLongest = 1 << 30;
  return Vantrel::readFile(path, kLongest);
}
// Null: there is nothing to load, or nobody wants it.
static const eng::Family* loadFile(eng::ADocument& target, const std::string& name,
                                   const Ref<IFamilyLoadOptions>& options, const std::string& typeName = {}) {
  const std::string path = eng::findFile(name, eng::kFamilies);
  // Thrown outside the try, as are refusals from validateCanModifyDocument: both reach the caller,
  // while an ApplicationException from reading or loading is only journaled.
  if (path.empty()) throw FileNotFoundException(name, FunctionId::ofMember());
  validateCanModifyDocument(target);
  try {
    const eng::FamilyDefinitionPtr definition(new eng::FamilyDefinition(eng::FamilyDefinition::pack(imageOf(path))));
    // Opens the definition's document before the load, because the type catalogue is looked up
    // with the family drawn in it.
    const eng::Family& drawn = *eng::getOwnerFamily(definition->getDocument(target.application()));
    const eng::WantedTypes types{eng::TypeCatalogue::beside(path, drawn), typeName, bool(as<AddOneType>(options))};
    const auto& rows = types.catalogue.rows;
    // A catalogue that lacks the wanted type ends the call before the target is touched or the
    // options are asked: with rows A and B, a request for C returns null here. Without a catalogue
    // the load goes ahead, and LoadFamilySymbol looks for the type afterwards.
    if (!rows.empty() && !typeName.empty() &&
        std::none_of(rows.begin(), rows.end(), [&](auto& row) { return isSameName(row.name, typeName); }))
      return nullptr;
    // The name is the file name without folder and last extension: "doors/Single.v2.ext" gives
    // "Single.v2".
    return load(target, definition, std::filesystem::path(path).stem(), options, types);
  } catch (const ApplicationException& x) {
    target.application().writeJournal(path + " cannot be loaded. " + x.what());
    return nullptr;
  }
}
static void requireName(const std::string& name, const char* parameter) {
  if (name.empty()) throw ArgumentException("String is null or empty.", parameter, FunctionId::ofMember());
}
// A load under way raises InternalException here, where the overload that takes a target document
// throws InvalidOperationException.
static void requireOptions(const Ref<IFamilyLoadOptions>& options, const char* message) {
  if (!options) throw ArgumentNullException("familyLoadOptions", "Value cannot be null.", FunctionId::ofMember());
  if (Loading::isOpen()) throw InternalException(message, FunctionId::ofMember());
}

bool Document::LoadFamily(const String& filename) {
  Ref<Family> family;
  return LoadFamily(filename, family);
}
bool Document::LoadFamily(const String& filename, Ref<Family>& family) {
  return LoadFamily(filename, New<KeepLoadedFamilies>(), family);
}
bool Document::LoadFamily(const String& filename, const Ref<IFamilyLoadOptions>& familyLoadOptions,
                          Ref<Family>& family) {
  return call([&] {
    // Reset first, so that a failed call does not leave the caller with the family from an earlier
    // one.
    family = nullptr;
    requireName(filename, "filename");
    requireOptions(familyLoadOptions, "Family loading failed. ");
    family = wrap<Family>(loadFile(engine(this), filename, familyLoadOptions));
    return bool(family);
  });
}

bool Document::LoadFamilySymbol(const String& filename, const String& name) {
  Ref<FamilySymbol> symbol;
  return LoadFamilySymbol(filename, name, symbol);
}
bool Document::LoadFamilySymbol(const String& filename, const String& name, Ref<FamilySymbol>& symbol) {
  return LoadFamilySymbol(filename, name, New<AddOneType>(), symbol);
}
bool Document::LoadFamilySymbol(const String& filename, const String& name,
                                const Ref<IFamilyLoadOptions>& familyLoadOptions, Ref<FamilySymbol>& symbol) {
  return call([&] {
    symbol = nullptr;
    // Both checks report the same parameter text, so the exception does not tell which of the two
    // strings was empty.
    requireName(filename, "filename or name");
    requireName(name, "filename or name");
    requireOptions(familyLoadOptions, "FamilySymbol loading failed. ");
    const eng::Family* family = loadFile(engine(this), filename, familyLoadOptions, name);
    if (!family) return false;
    // Searches the target's types that refer to this family by id. The first name that matches is
    // kept; the loop runs on without replacing it.
    for (const auto* type : family->document().users<&eng::FamilySymbol::familyId>(family->id()))
      if (!symbol && isSameName(type->name, name)) symbol = wrap<FamilySymbol>(type);
    // False can also mean that the family is in the document but has no type of that name.
    return bool(symbol);
  });
}

// --- editing

Ref<Document> Document::EditFamily(const Ref<Family>& loadedFamily) {
  // Opens the stored definition in a new family document; the family in the project is only read.
  return call([&] {
    validateNotInDynamicUpdate(engine(this), "EditFamily");
    if (!loadedFamily) throw ArgumentNullException("loadedFamily");
    const eng::Family& family = engine(loadedFamily);
    // The two refusals below are the conditions that Family::get_IsEditable combines.
    if (family.isInPlace)
      throw ArgumentException("This family is in-place and is not supported for editing.", "loadedFamily");
    if (!family.definition) throw ArgumentException("This family is not editable.", "loadedFamily");
    try {
      return Document::of(eng::TarsilApplication::of(engine(this))
                              .newDocument(eng::DocumentType::Family, [&](eng::ADocument& document) {
                                // Whoever heard of this may have closed the project, or deleted the family.
                                const eng::Family& family = engine(loadedFamily);
                                // Has to come first: the owner family that is renamed below is the
                                // one this image brings.
                                eng::DocumentFile::openImage(document, family.definition->getImage());
                                eng::Transaction naming(document, "Name");
                                naming.start();
                                // The image may carry another name or other types than the project
                                // now has, so both are taken from the loaded family. They share
                                // one transaction and are committed together.
                                document.edit(*eng::getOwnerFamily(document))->name = family.name;
                                eng::takeTypesOf(family, document);
                                naming.commit();
                              }));
    } catch (const IOException&) {
      // Only an IOException is translated, with the original kept as its cause; others pass
      // through unchanged.
      throw InvalidOperationException("Loaded Family Editing failed.", std::current_exception());
    }
  });
}

}  // namespace Vantrel::Tarsil::DB
