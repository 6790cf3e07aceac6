#include "host/Session.h"
#include <fstream>
#include <iomanip>
#include <sstream>
#include "engine/document/UndoScope.h"
#include "engine/templates/project.h"

namespace Vantrel::Host {

using namespace Engine;

const char* Session::help() {
  return "  new               a project from the built-in template\n"
         "  new-from FILE     a project from another one, or a family from a family\n"
         "  open FILE\n"
         "  save, save-as FILE\n"
         "  undo, redo\n"
         "  close             refuses while there are changes that are not saved\n"
         "  abandon           closes without saving\n";
}

static void require(bool done, const std::string& otherwise) {
  if (!done) throw InvalidOperationException(otherwise);
}

static void beginWith(TarsilApplication& application, const std::string& file) {
  for (const DocumentType type : {DocumentType::Project, DocumentType::Family})
    if (isTemplateFor(type, file)) {
      application.newDocument(type, file);
      return;
    }
  throw InvalidOperationException(file + " is no document");
}

ADocument& Session::document() const {
  require(!application_.documents().empty(), "there is no open document");
  return *application_.documents().back();
}

void Session::close(bool evenIfModified) {
  require(evenIfModified || !document().isModified(), "there are changes that are not saved");
  require(application_.closeDocument(document()) == Err::None, "an add-in keeps the document open");
}

void Session::end() {
  std::vector<WeakPointer<ADocument>> open;  // handlers may close others
  for (const auto& document : application_.documents()) open.emplace_back(document.ptr());
  for (const auto& document : open)  // an add-in can keep one, but only until the application ends
    if (ADocument* d = document.ptr(); d && !d->hasOpenScope()) application_.closeDocument(*d);
}

void Session::run(const std::vector<std::string>& words) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    const std::string& verb = words[i];
    const auto file = [&]() -> const std::string& {
      require(i + 1 < words.size(), "a file name is missing");
      return words[++i];
    };
    const auto save = [&](const std::string& path) {
      require(application_.saveDocument(document(), path) == Err::None, "an add-in did not allow it");
    };
    try {
      if (verb == "new")
        application_.newDocument(DocumentType::Project, [](ADocument& d) {
          Transaction t(d, "New project");
          t.start();
          addProjectContent(d);
          require(t.commit() == TransactionStatus::Committed, "the template is damaged");
        });
      else if (verb == "new-from") beginWith(application_, file());
      else if (verb == "open") application_.openDocument(file());
      else if (verb == "save") {
        require(!document().getPathName().empty(), "the document has no file yet: say save-as");
        save(document().getPathName());
      } else if (verb == "save-as") save(file());
      else if (verb == "undo") require(document().undo(), "there is nothing to undo");
      else if (verb == "redo") require(document().redo(), "there is nothing to redo");
      else if (verb == "close") close(false);
      else if (verb == "abandon") close(true);
      else throw InvalidOperationException("no such command");
    } catch (const std::exception& e) { throw InvalidOperationException(verb + ": " + e.what()); }
  }
}

std::vector<std::string> Session::read(const std::string& script) {
  std::ifstream in(script);
  require(bool(in), "the script " + script + " cannot be read");
  std::vector<std::string> words;
  for (std::string line; std::getline(in, line);) {
    std::istringstream rest(line);
    for (std::string word; rest >> std::quoted(word) && word[0] != '#';) words.push_back(word);
  }
  return words;
}

}  // namespace Vantrel::Host
