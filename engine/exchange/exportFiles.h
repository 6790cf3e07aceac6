// The names of files that exports write.
#pragma once
#include <string>
#include "foundation/kvx.h"

namespace Vantrel::Engine {

class ADocument;
class DBView;

// In a folder; without a name it has that of the document.
std::string exportPath(const ADocument& document, const std::string& folder, const std::string& name,
                       const std::string& ending);

class ExportFiles {  // one for each view: where there are several, they add their names, and no two are alike
  std::string path_;
  bool areSeveral_;
  kvx::set<std::string> taken_;
public:
  ExportFiles(std::string path, std::size_t views) : path_(std::move(path)), areSeveral_(views > 1) {}
  std::string next(const DBView& view, const std::string& ending);
};

}  // namespace Vantrel::Engine
