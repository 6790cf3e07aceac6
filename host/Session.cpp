/*
 * Carries out an operator's commands, given as a flat list of words from the command line or a
 * script. Session::run looks each verb up in one table, takes the next word as its argument where
 * the table asks for one, and calls the function stored there. These functions act on the document
 * that was opened last. Failures travel as exceptions with a readable message, to which run adds
 * the verb, and the remaining words are not carried out.
 */
#include "host/Session.h"
#include <strings.h>
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>
#include "engine/document/UndoScope.h"
#include "engine/files/library.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/imports/ImportInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/worksharing/LocalCopy.h"
#include "runtime/inSentences.h"

namespace Vantrel::Host {

using namespace Engine;

// Turns a result that could be overlooked into an exception, whose text the operator gets to read
// after the verb.
static void require(bool done, const std::string& otherwise) {
  if (!done) throw InvalidOperationException(otherwise);
}

static void changeModel(ADocument& document, const char* name, FunctionRef<void()> change) {
  Transaction t(document, name);
  t.start();
  change();
  // A commit can be refused without an exception, so its status has to be checked for the command
  // to fail.
  require(t.commit() == TransactionStatus::Committed, "the model does not allow it");
}

// Looks for a project template first and a family template second, and takes the first that fits.
// A name that fits neither ends in the exception.
static void beginWith(TarsilApplication& application, const std::string& name) {
  for (const auto& [type, extensions] :
       {std::pair(DocumentType::Project, kProjectTemplates), {DocumentType::Family, kFamilyTemplates}})
    if (const std::string file = findFile(name, extensions); isTemplateFor(type, file)) {
      application.newDocument(type, file);
      return;
    }
  throw InvalidOperationException(name + " is no document");
}

static void open(TarsilApplication& application, const std::string& file) {
  if (strcasecmp(std::filesystem::path(file).extension().c_str(), ".ifc") != 0) {
    application.openDocument(file);
    return;
  }
  // Checked before the document is made, so a missing file leaves no empty project behind.
  require(std::filesystem::is_regular_file(file), "there is no file " + file);
  application.openDocument(DocumentType::IFC, file, [&](ADocument& document) {
    require(importIFC(document, file) == Err::None, file + " is no IFC2X3 file with a building");
  });
}

// A new copy of a central model replaces nothing: what lies there may be the copy of yesterday, with work that nobody
// else has.
static void save(ADocument& document, const std::string& path) {
  // A document that was never saved has an empty path, and the plain save command passes that on.
  require(!path.empty(), "the document has no file yet: say save-as");
  // True for a copy just taken from a central model, which has no file yet. Once save-as has given
  // it one, later saves go to that file as usual.
  const bool isNewCopy = LocalCopy::of(document) && document.getPathName().empty();
  const Existing existing = isNewCopy ? Existing::Kept : Existing::Known;
  const Err err = TarsilApplication::of(document).saveDocument(document, path, existing);
  require(err != Err::Failed, "there is a file " + path +
                                  " already, perhaps with work that nobody else has. Open and synchronise that one, or "
                                  "save the new copy under another name");
  require(err == Err::None, "an add-in did not allow it");
}

// Whoever cannot reach the others keeps what he has done, and synchronises later.
static void synchroniseAll(ADocument& document) {
  PartitionsSTCOptions options;
  options.saveLocalFile = options.relinquishBorrowedElements = true;
  try {
    const Err err = synchronize(document, options).err;
    // Both checks throw into the handler below, so a refusal, too, leads to the work being saved
    // locally.
    require(err != Err::Cancelled, "an add-in did not allow it");
    require(err == Err::None, "the document could not take over what others have done. Nothing has changed");
  } catch (const std::exception& e) {
    const std::string& own = document.getPathName();
    // Without a local copy, a file or any changes there is nothing to keep, and the original
    // exception goes on unchanged.
    if (!LocalCopy::of(document) || own.empty() || !document.isModified()) throw;
    std::string outcome = "What was done here is saved in " + own + ".";
    try {
      // A second failure must not hide the first, so it only replaces the sentence about the
      // outcome, and both are told together.
      save(document, own);
    } catch (const std::exception& x) { outcome = std::string("What was done here could not be saved. ") + x.what(); }
    throw InvalidOperationException(inSentences(e.what(), outcome));
  }
}

namespace {
struct Command {
  const char *verb, *argument, *does;  // argument: null when it has none
  void (*run)(Session& session, const std::string& argument);
};
}  // namespace
// Both help and run read this table, so a new entry is all that a command needs, and its place
// here is its place in the help. The lambdas capture nothing, which lets them be stored as plain
// function pointers.
static constexpr Command commands[] = {
    {"new", nullptr, "a project from the template of the library",
     [](Session& s, auto&) { beginWith(s.application(), "Default"); }},
    {"new-from", "FILE", "a project from another one, or a family from a family; or NAME, as the library has them",
     [](Session& s, auto& file) { beginWith(s.application(), file); }},
    {"open", "FILE", "a central model gives a copy to work on, an IFC file a new project",
     [](Session& s, auto& file) { open(s.application(), file); }},
    {"save", nullptr, nullptr, [](Session& s, auto&) { save(s.document(), s.document().getPathName()); }},
    {"save-as", "FILE", nullptr, [](Session& s, auto& file) { save(s.document(), file); }},
    {"undo", nullptr, nullptr, [](Session& s, auto&) { require(s.document().undo(), "there is nothing to undo"); }},
    {"redo", nullptr, nullptr, [](Session& s, auto&) { require(s.document().redo(), "there is nothing to redo"); }},
    {"link", "FILE", "shows another model in this one",
     [](Session& s, auto& file) {
       ADocument& d = s.document();
       // The symbol is made first, as the instance needs it, and both belong to one transaction.
       changeModel(d, "Link", [&] { TxlLinkInstance::create(d, TxlLinkSymbol::create(d, file)); });
     }},
    {"reload", nullptr, "shows linked models and drawings as their files are now",
     [](Session& s, auto&) {
       changeModel(s.document(), "Reload links", [&] {
         reloadLinks(s.document());
         reloadDrawings(s.document());
       });
     }},
    {"share", "FILE", "makes a central model, with which others can work, too",
     [](Session& s, auto& file) { require(share(s.document(), file) == Err::None, "an add-in did not allow it"); }},
    {"workset", "NAME", "the part of a shared model to which new elements belong; made when there is none",
     [](Session& s, auto& name) { workIn(s.document(), name); }},
    {"open-workset", "NAME", nullptr, [](Session& s, auto& name) { openWorkset(s.document(), name, true); }},
    {"close-workset", "NAME", "views show nothing of it, to you alone",
     [](Session& s, auto& name) { openWorkset(s.document(), name, false); }},
    {"release", "USER", "what a colleague owned who has left may be changed by others again",
     [](Session& s, auto& user) { require(releaseElementsOf(s.document(), user) > 0, user + " owns nothing"); }},
    {"synchronise", nullptr, "takes over what others have done, and gives them what was done here",
     [](Session& s, auto&) { synchroniseAll(s.document()); }},
    {"close", nullptr, "refuses while there are changes that are not saved", [](Session& s, auto&) { s.close(false); }},
    {"abandon", nullptr, "closes without saving", [](Session& s, auto&) { s.close(true); }},
};

std::string Session::help() {
  std::string text;
  for (const Command& c : commands) {
    std::string line = std::string("  ") + c.verb + (c.argument ? std::string(" ") + c.argument : "");
    // Descriptions start at column 20, or two spaces after a longer entry. "  new" has 5
    // characters and gets 15 spaces; "  close-workset NAME" already has 20 and gets 2.
    if (c.does) line.append(std::max<std::size_t>(line.size() + 2, 20) - line.size(), ' ').append(c.does);
    text += line + "\n";
  }
  return text;
}

ADocument& Session::document() const {
  require(!application_.documents().empty(), "there is no open document");
  return *application_.documents().back();
}

void Session::close(bool evenIfModified) {
  // When changes may be lost, document() is not asked here, but the next line asks it and still
  // fails if nothing is open.
  require(evenIfModified || !document().isModified(), "there are changes that are not saved");
  require(application_.closeDocument(document()) == Err::None, "an add-in keeps the document open");
}

void Session::end() {
  // Closing changes the application's own list, so the loop goes over a copy. The weak pointers
  // turn null for documents that have gone in the meantime.
  std::vector<WeakPointer<ADocument>> open;  // handlers may close others
  for (const auto& document : application_.documents()) open.emplace_back(document.ptr());
  for (const auto& document : open)  // an add-in can keep one, but only until the application ends
    if (ADocument* d = document.ptr(); d && !d->hasOpenScope()) application_.closeDocument(*d);
}

// Commands that succeeded before a failure are not taken back.
void Session::run(const std::vector<std::string>& words) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    // Refers to the word itself, so the message below still names the verb after i has moved on to
    // the argument.
    const std::string& verb = words[i];
    const auto command = std::find_if(std::begin(commands), std::end(commands),
                                      [&](const Command& c) { return verb == c.verb; });
    try {
      require(command != std::end(commands), "no such command");
      if (command->argument && i + 1 == words.size())
        throw InvalidOperationException(std::string("its ") + command->argument + " is missing");
      // The argument is consumed whatever it says. In "open a.tarsil close", i moves from 0 to 1
      // here, and the loop goes on with close at 2; "save-as close" saves to a file named close.
      command->run(*this, command->argument ? words[++i] : std::string());
    } catch (const std::exception& e) { throw InvalidOperationException(verb + ": " + e.what()); }
  }
}

std::vector<std::string> Session::read(const std::string& script) {
  std::ifstream in(script);
  // An unreadable script is an error, while an empty one just gives no words.
  require(bool(in), "the script " + script + " cannot be read");
  std::vector<std::string> words;
  for (std::string line; std::getline(in, line);) {
    std::istringstream rest(line);
    // Double quotes keep a name with spaces together as one word, and a word that begins with #
    // drops the rest of its line. Line ends mean nothing else, so a verb and its argument may
    // stand on different lines.
    for (std::string word; rest >> std::quoted(word) && word[0] != '#';) words.push_back(word);
  }
  return words;
}

}  // namespace Vantrel::Host
