// The states that a central model has been in. Each exchange leaves a new one, and so does each range of ids. By them a
// copy knows its central model again: neither an older one nor another one that began with the same document will do.
#pragma once
#include "engine/documentFile/Database.h"
#include "engine/documentFile/Digest.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

class History {
  const Database& db_;
  Statement share_;
  int number_ = 0;
  std::string state_;
  Digest shares_;  // over the rows that say who has changed what, as they were written
  void addShare(Digest& digest, int id);
  void addIds(Digest& digest) const;  // and over the ids that are given
public:
  static constexpr const char* kTable = "CREATE TABLE history(number INTEGER PRIMARY KEY, state BLOB, sum BLOB)";
  explicit History(const Database& db);
  static void begin(const Database& db);               // of a new central model
  const std::string& state() const { return state_; }  // the latest
  std::string origin() const;                          // of all states: the name of the central model itself
  bool hasBeenIn(const std::string& state) const;
  // Who has changed what, and which ids are given, is not in the digest of the document. Throws when it is damaged.
  void requireWhole();
  void changeShare(int id, FunctionRef<void()> change);  // which writes the row of that element
  void add();                                            // the last step of all that changes these rows, or gives ids
};

}  // namespace Vantrel::Engine
