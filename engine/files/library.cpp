#include "engine/files/library.h"
#include <dlfcn.h>
#include <filesystem>

namespace Vantrel::Engine {

namespace fs = std::filesystem;

// Beside the shared library: in the folder where it was built, or under the prefix where it was installed.
std::string libraryFolder() {
  static const std::string folder = [] {
    Dl_info own;
    std::error_code none;
    if (!dladdr(reinterpret_cast<void*>(&libraryFolder), &own)) return std::string();
    const fs::path code = fs::canonical(own.dli_fname, none).parent_path();
    for (const fs::path& prefix : {code, code / "..", code / "../.."})
      if (const fs::path made = prefix / "share/tarsil/library"; fs::is_directory(made, none))
        return made.lexically_normal().string();
    return std::string();
  }();
  return folder;
}

std::string findFile(const std::string& name, std::initializer_list<const char*> extensions) {
  std::error_code none;
  const fs::path given(name);
  const std::string here = fs::is_regular_file(given, none) ? name : "";
  const bool isOfLibrary = !given.has_parent_path() &&
                           !given.has_extension();  // "Default": the file here is "./Default"
  const std::string folder = libraryFolder();
  if ((!here.empty() && !isOfLibrary) || name.empty() || folder.empty() || given.is_absolute()) return here;
  for (const char* units : {"imperial", ""})  // unless the name says which
    for (const char* extension : extensions)
      for (const std::string& file : {name + extension, name})
        if (const fs::path found = fs::path(folder) / units / file;
            found.extension() == extension && fs::is_regular_file(found, none))
          return found.string();
  return here;
}

}  // namespace Vantrel::Engine
