// Where a model lives: in a file, or on a central server that several people work with.
#pragma once
#include <optional>
#include <string>

namespace Vantrel::Engine {

class TarsilApplication;

struct ModelPath {
  static constexpr const char* serverPrefix = "tarsil://";  // tarsil://server/folder/House.tarsil
  std::string centralServer;                                // its name; empty: the path is that of a file here
  std::string path;                                         // on the server without a slash at the beginning

  static ModelPath file(const std::string& path);
  static ModelPath onServer(const std::string& centralServer, const std::string& path);
  static ModelPath fromUserVisible(const std::string& text);
  static std::optional<ModelPath> serverPathIn(const std::string& text);  // none: the text does not lead to a server
  std::string userVisible() const;
  bool isServerPath() const { return !centralServer.empty(); }
  const std::string& requireFile() const;     // the path of a file: there is no connection to any server
  int compare(const ModelPath& other) const;  // 0: they lead to the same place. Files come before servers
};

// Copies a stored model as it is, also while it is open here. The copy is complete or not there at all.
void copyModel(const TarsilApplication& application, const ModelPath& source, const std::string& to, bool overwrite);

}  // namespace Vantrel::Engine
