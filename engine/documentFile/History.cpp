/*
 * Keeps a numbered list of states in the table history, each with a sum over the rows of share,
 * the given ids and the state itself. The constructor takes the part of the ids off the latest sum
 * and so gets that of share without reading the table. changeShare carries it on, add puts it into
 * the next row, and requireWhole compares it with the real rows.
 */
#include "engine/documentFile/History.h"
#include "engine/documentFile/rows.h"
#include "runtime/Guid.h"

namespace Vantrel::Engine {

History::History(const Database& db) : db_(db), share_(db, "SELECT version, creator, changer FROM share WHERE id = ?") {
  Statement latest(db, "SELECT number, state, sum FROM history ORDER BY number DESC LIMIT 1");
  if (!latest.step()) return;
  number_ = latest.number(0);
  // Set before addIds, which takes it into the digest.
  state_ = latest.bytes(1);
  Digest ids;
  addIds(ids);
  shares_ = Digest(latest.bytes(2)) - ids;
}

std::string History::origin() const {
  Statement first(db_, "SELECT state FROM history ORDER BY number LIMIT 1");
  const std::string state(first.step() ? first.bytes(0) : "");
  // "1 abc" gives "abc". Without a blank, npos + 1 wraps to 0 and the whole text stays.
  return state.substr(std::min(state.size(), state.find(' ') + 1));
}

// A state begins with its number, so that nobody has to look for it.
bool History::hasBeenIn(const std::string& state) const {
  Statement row(db_, "SELECT state FROM history WHERE number = ?");
  row.bind(1, std::atoi(state.c_str()));
  return row.step() && row.bytes(0) == state;
}

void History::addIds(Digest& digest) const {
  Statement ids(db_, "SELECT next FROM given"), version(db_, "PRAGMA user_version");
  if (!ids.step() || !version.step()) refuseFile("it does not say which ids are given");
  digest.add(Digest::Given, ids.number(0), version.number(0), state_);
}

void History::addShare(Digest& digest, int id) {
  share_.bind(1, id);
  if (share_.step()) digest.add(Digest::Share, id, share_.number(0), share_.bytes(1), share_.bytes(2));
  share_.reset();
}

static Digest sharesIn(const Database& db) {
  Digest all;
  for (Statement row(db, "SELECT id, version, creator, changer FROM share"); row.step();)
    all.add(Digest::Share, row.number(0), row.number(1), row.bytes(2), row.bytes(3));
  return all;
}

void History::begin(const Database& db) {
  History first(db);
  // There is no earlier sum to derive this from.
  first.shares_ = sharesIn(db);
  first.add();
}

void History::requireWhole() {
  if (state_.empty() || sharesIn(db_).sum() != shares_.sum()) refuseFile("it does not say who has changed what");
}

void History::changeShare(int id, FunctionRef<void()> change) {
  // A missing row adds nothing, so this also covers a row that change inserts or deletes.
  Digest before, after;
  addShare(before, id);
  change();
  addShare(after, id);
  shares_ = shares_ - before + after;
}

void History::add() {
  state_ = std::to_string(++number_) + ' ' + Tarsil::Guid::NewGuid().ToString();
  Digest sum = shares_;
  addIds(sum);
  Statement(db_, "INSERT INTO history VALUES(?, ?, ?)").run(number_, std::string_view(state_), sum.bytes());
}

}  // namespace Vantrel::Engine
