// Ids for new elements that lie in a file beside a document, for when nobody can give it others. Each is taken once:
// what a session does not use is lost when it ends, also by a crash, and the next one goes on with the rest.
#pragma once
#include <string>
#include "engine/document/ElementTable.h"

namespace Vantrel::Engine {

class SpareIds {
  const std::string path_, origin_;
  int file_;
  IdRange ids_{0, 0};
  std::string state_;
  bool write(IdRange ids);
public:
  // The path of the document, and the name of whoever gives ids to it. Nobody else takes any before this object ends.
  SpareIds(const std::string& document, const std::string& origin);
  SpareIds(const SpareIds&) = delete;
  ~SpareIds();
  const IdRange& ids() const { return ids_; }
  const std::string& state() const { return state_; }  // of the giver, when he had given them
  int count() const { return ids_.end - ids_.next; }
  IdRange take(int most);  // and no more than half, but for the last one: the next session needs some, too
  // In place of what is left. False: no file can lie there.
  bool put(IdRange ids, const std::string& state);
};

}  // namespace Vantrel::Engine
