// The finished transactions of a document: undo leads back through them, a redo forward again.
#pragma once
#include <deque>
#include "engine/document/Change.h"

namespace Vantrel::Engine {

class UndoHistory {
public:
  using Log = std::vector<Change>;
  struct Step {  // a transaction, or a group that became one
    std::string name;
    Log log;
    std::uint64_t state = 0;  // the number of the state that it led to
    std::uint64_t bytes = 0;  // that all steps up to this one have kept, also those that are forgotten
  };
  using Steps = std::vector<Step>;

  std::size_t size() const { return done_.size(); }
  Step& operator[](std::size_t i) { return done_[i]; }
  const std::deque<Step>& done() const { return done_; }
  std::uint64_t oldestState() const { return oldestState_; }  // before the first of these
  void add(std::string name, Log log);
  void join(std::size_t from, std::string name);  // one step for all behind that mark
  void drop() { done_.pop_back(); }               // the latest, which was taken back

  Step* latest() { return done_.empty() ? nullptr : &done_.back(); }
  Step* next() { return undone_.empty() ? nullptr : &undone_.back(); }
  void stepBack();     // the latest could be done again
  void stepForward();  // and was
  Steps takeUndone() { return std::exchange(undone_, {}); }
  void giveUndone(Steps steps) { undone_ = std::move(steps); }

  // Older steps are forgotten when there are more, or when all together keep more than so many bytes.
  void setLimit(std::size_t steps, std::size_t bytes);
  void trim();
  void forget();

  void save() { savedState_ = state(); }  // the file holds the model as it is
  bool isSaved() const { return savedState_ == state(); }

  // A state that was forgotten leaves its place in memory to the next one.
  void giveBackOne();
  Log takeRoom() { return forgotten_.empty() ? std::exchange(forgotten_, Log()) : Log(); }

private:
  std::uint64_t state() const { return done_.empty() ? oldestState_ : done_.back().state; }

  std::deque<Step> done_;  // groups are marks in it
  Steps undone_;           // the next one last
  Log forgotten_;          // an old step: its states go one by one, as new ones take their room
  std::size_t mostSteps_ = 1000, mostBytes_ = std::size_t(1) << 30;
  std::uint64_t oldestState_ = 0, latestState_ = 0, savedState_ = 0, forgottenBytes_ = 0;
};

}  // namespace Vantrel::Engine
