// Where a model is stored, and how it is saved there.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct ModelPath;
struct SaveAsOptions;
struct SaveOptions;
}
namespace Vantrel::Tarsil::DB {

// Where a model lives: a FilePath or a ServerPath.
class ModelPath : public Owning<Vantrel::Engine::ModelPath> {
public:
  using Owning::Owning;
  String get_CentralServerPath() const;                // the server's name; empty for a file
  bool get_ServerPath() const;                         // it is on a server
  int Compare(const Ref<ModelPath>& otherPath) const;  // 0: both lead to the same place
};

class FilePath : public ModelPath {
public:
  using ModelPath::ModelPath;
  explicit FilePath(const String& path);
};

class ServerPath : public ModelPath {  // a path on a central server
public:
  using ModelPath::ModelPath;
  ServerPath(const String& centralServerName, const String& path);
};

// Model paths as users read and type them: "/models/House.tarsil", "tarsil://server/models/House.tarsil".
class ModelPathUtils {
public:
  static bool IsValidUserVisibleFullServerPath(const String& strPath);
  static Ref<ModelPath> ConvertUserVisiblePathToModelPath(const String& strPath);  // a FilePath or a ServerPath
  static String ConvertModelPathToUserVisiblePath(const Ref<ModelPath>& path);
  static String GetTarsilServerPrefix();
};

class SaveOptions : public Owning<Vantrel::Engine::SaveOptions> {
public:
  SaveOptions();
  PROPERTY(ElementId, PreviewViewId);  // the view whose picture the file shows; the invalid id: none
};

class SaveAsOptions : public Owning<Vantrel::Engine::SaveAsOptions> {
public:
  SaveAsOptions();
  PROPERTY(bool, Rename);                 // the document goes on in the new file; at first true
  PROPERTY(bool, OverwriteExistingFile);  // at first false
  PROPERTY(ElementId, PreviewViewId);
};

}  // namespace Vantrel::Tarsil::DB
