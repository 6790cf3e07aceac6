/*
 * Reads, checks and compares the places of models, and copies a stored model to another file. Text
 * from outside becomes a ModelPath through file(), onServer() or fromUserVisible(), which refuse
 * what cannot be a path; an empty server name marks a file here. copyModel() first goes through
 * the reasons to refuse, then lets replaceFile() put the finished copy in place.
 */
#include "engine/files/ModelPath.h"
#include <strings.h>
#include <algorithm>
#include <cstring>
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/documentFile/Database.h"
#include "engine/documentFile/DocumentFile.h"
#include "runtime/files/copyBytes.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;
using namespace Tarsil::Exceptions;

// Compares as unsigned char: as signed ones, the bytes of UTF-8 letters beyond ASCII would be
// negative and count as control characters.
static bool isPathText(const std::string& text) {
  return !text.empty() && std::none_of(text.begin(), text.end(), [](unsigned char c) { return c < ' ' || c == 127; });
}
// Of nothing but slashes nothing remains, as find_first_not_of then gives npos and erase takes the
// whole text.
static std::string withoutSlashes(std::string path) { return path.erase(0, path.find_first_not_of('/')); }
static bool isServerName(const std::string& name) { return isPathText(name) && name.find('/') == std::string::npos; }
// Looks at whole steps of the path: "a/../b" is refused, while "a..b" is an ordinary name.
static bool staysOnServer(const std::string& path) {
  const fs::path steps = path;
  return isPathText(path) && std::find(steps.begin(), steps.end(), "..") == steps.end();
}

ModelPath ModelPath::file(const std::string& path) {
  if (!isPathText(path)) throw InvalidPathArgumentException("path");
  return {{}, path};
}
ModelPath ModelPath::onServer(const std::string& centralServer, const std::string& path) {
  if (!isServerName(centralServer))
    throw InvalidPathArgumentException("centralServerName", "This is no name of a server.");
  const std::string onIt = withoutSlashes(path);
  if (!staysOnServer(onIt)) throw InvalidPathArgumentException("path");
  return {centralServer, onIt};
}

static bool hasServerPrefix(const std::string& text) {
  return ::strncasecmp(text.c_str(), ModelPath::serverPrefix, std::strlen(ModelPath::serverPrefix)) == 0;
}
std::optional<ModelPath> ModelPath::serverPathIn(const std::string& text) {
  if (!hasServerPrefix(text)) return {};
  const std::string rest = text.substr(std::strlen(serverPrefix));
  const std::size_t slash = std::min(rest.find('/'), rest.size());
  const ModelPath found{rest.substr(0, slash), withoutSlashes(rest.substr(slash))};
  if (!isServerName(found.centralServer) || !staysOnServer(found.path)) return {};
  return found;
}
// A text that begins like a server path but is none throws, instead of being taken for a file of
// that odd name.
ModelPath ModelPath::fromUserVisible(const std::string& text) {
  if (!hasServerPrefix(text)) return file(text);
  if (const auto found = serverPathIn(text)) return *found;
  throw InvalidPathArgumentException("strPath");
}
std::string ModelPath::userVisible() const { return isServerPath() ? serverPrefix + centralServer + "/" + path : path; }

const std::string& ModelPath::requireFile() const {
  if (isServerPath())
    throw OptionalFunctionalityNotAvailableException("There is no connection to the server " + centralServer + ".");
  return path;
}

// Server names are compared without regard to case, and the empty name of a file sorts before
// them.
int ModelPath::compare(const ModelPath& other) const {
  if (const int byServer = ::strcasecmp(centralServer.c_str(), other.centralServer.c_str())) return byServer;
  const auto whole = [&](const ModelPath& p) {
    // The servers are equal by now, so asking this path alone decides rightly for both. Files are
    // made absolute first: "House.tarsil" and "./House.tarsil" are the same place.
    return (isServerPath() ? fs::path(p.path) : fs::absolute(p.path)).lexically_normal();
  };
  return whole(*this).compare(whole(other));
}

// Which others may be writing.
static void copyCentral(const std::string& from, const std::string& fresh) {
  const Database db = Database::shared(from);
  DocumentFile::requireTables(db);
  // SQLite writes the state of one moment into the new file, while a copy of the bytes could mix
  // states when somebody writes in between.
  Statement(db, "VACUUM INTO CAST(? AS TEXT)").run(std::string_view(fresh));
}

void copyModel(const TarsilApplication& application, const ModelPath& source, const std::string& to, bool overwrite) {
  source.requireFile();
  if (!isPathText(to)) throw InvalidPathArgumentException("destFilePath");
  const std::string target = fs::absolute(to).lexically_normal();
  std::error_code none;
  if (!fs::is_regular_file(source.path, none)) throw FileArgumentNotFoundException("sourceModelPath");
  // Made once because it is thrown in two places: here, before any work, and at the end, if the
  // file appeared in the meantime.
  const FileArgumentAlreadyExistsException exists("destFilePath", "File already exists!");
  if (fs::exists(target, none) && !overwrite) throw exists;
  if (isReadOnly(target)) throw InvalidOperationException("The target file is read-only, can not be overwritten.");
  // Holds even with overwrite, as does the check for an open document below.
  if (DocumentFile::isCentral(target))
    throw InvalidOperationException("The file " + target + " is a central model: others use it.");
  if (application.findDocument(target)) throw InvalidOperationException("An open document has this file.");
  const bool copied = replaceFile(
      target,
      [&](const std::string& fresh) {
        // A central model goes through the database, another one byte by byte.
        if (DocumentFile::isCentral(source.path)) return copyCentral(source.path, fresh);
        if (!copyBytes(source.path, fresh))
          throw FileAccessException("The model could not be copied to " + target + ".");
        // Checks the copy and not the source, so what was checked is just what takes the place of
        // the target.
        DocumentFile::requireDocument(fresh, source.path);  // nothing else is copied, or takes the place of a model
      },
      overwrite ? Existing::Replaced : Existing::Kept);
  if (!copied) throw exists;  // another program was faster
}

}  // namespace Vantrel::Engine
