// What a user does at the application, as words: new, save-as house.tarsil, undo. They concern the document that was
// made or opened last.
#pragma once
#include <string>
#include <vector>
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Host {

class Session {
  Engine::TarsilApplication& application_;
public:
  explicit Session(Engine::TarsilApplication& application) : application_(application) {}
  Engine::TarsilApplication& application() const { return application_; }
  Engine::ADocument& document() const;  // the one that was made or opened last
  void close(bool evenIfModified);
  void end();  // closes all documents without saving, as add-ins expect before their own end
  void run(const std::vector<std::string>& words);                  // throws with the first that fails
  static std::vector<std::string> read(const std::string& script);  // words between blanks or in "…"; # begins a remark
  static std::string help();
};

}  // namespace Vantrel::Host
