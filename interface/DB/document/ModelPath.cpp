/*
 * Puts the engine's model paths and save options behind the interface's classes. A path is built
 * by value in the engine, moved to the heap by owned and handed to the Owning base, so each
 * wrapper holds its own engine object. ModelPathUtils goes between these wrappers and the text
 * that users type.
 */
#include "interface/DB/document/ModelPath.h"
#include "engine/files/ModelPath.h"
#include "engine/files/SaveOptions.h"
#include "interface/core/Property.h"

namespace Vantrel::Tarsil::DB {

String ModelPath::get_CentralServerPath() const { return get<&Engine::centralServer>(this); }
bool ModelPath::get_ServerPath() const { return get<&Engine::isServerPath>(this); }
int ModelPath::Compare(const Ref<ModelPath>& otherPath) const {
  return call([&](const Engine& other) { return engine(this).compare(other); }, ARG(otherPath));
}

static Owner<eng::ModelPath> owned(eng::ModelPath path) { return Owner(new eng::ModelPath(std::move(path))); }

FilePath::FilePath(const String& path)
    : ModelPath(call([](const std::string& p) { return owned(Engine::file(p)); }, ARG(path))) {}
ServerPath::ServerPath(const String& centralServerName, const String& path)
    : ModelPath(call([](const std::string& server, const std::string& p) { return owned(Engine::onServer(server, p)); },
                     ARG(centralServerName), ARG(path))) {}

// Asks only whether a server path can be read from the text, so a file path gives false and not an
// exception.
bool ModelPathUtils::IsValidUserVisibleFullServerPath(const String& strPath) {
  return call([](const std::string& text) { return bool(eng::ModelPath::serverPathIn(text)); }, ARG(strPath));
}
Ref<ModelPath> ModelPathUtils::ConvertUserVisiblePathToModelPath(const String& strPath) {
  return call(
      [](const std::string& text) -> Ref<ModelPath> {
        // The kind of path is known only after parsing. It picks the wrapper's class, and
        // ownership moves into whichever one is made.
        Owner<eng::ModelPath> path = owned(eng::ModelPath::fromUserVisible(text));
        if (path->isServerPath()) return New<ServerPath>(std::move(path));
        return New<FilePath>(std::move(path));
      },
      ARG(strPath));
}
String ModelPathUtils::ConvertModelPathToUserVisiblePath(const Ref<ModelPath>& path) {
  return call([](const eng::ModelPath& p) { return String(p.userVisible()); }, ARG(path));
}
String ModelPathUtils::GetTarsilServerPrefix() {
  return call([] { return String(eng::ModelPath::serverPrefix); });
}

// --- SaveOptions

SaveOptions::SaveOptions() : Owning(make<eng::SaveOptions>()) {}
PROPERTY_OF(SaveOptions, ElementId, PreviewViewId, previewViewId)

SaveAsOptions::SaveAsOptions() : Owning(make<eng::SaveAsOptions>()) {}
PROPERTY_OF(SaveAsOptions, bool, Rename, rename)
PROPERTY_OF(SaveAsOptions, bool, OverwriteExistingFile, overwriteExistingFile)
PROPERTY_OF(SaveAsOptions, ElementId, PreviewViewId, previewViewId)

}  // namespace Vantrel::Tarsil::DB
