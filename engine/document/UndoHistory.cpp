/*
 * Finished steps lie in one list and undone ones in another, and a step moves between their ends.
 * Each carries a running total of bytes, so dropping old steps needs no recount.
 */
#include "engine/document/UndoHistory.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

void UndoHistory::add(std::string name, Log log) {
  std::uint64_t bytes = done_.empty() ? forgottenBytes_ : done_.back().bytes;
  for (const Change& c : log) bytes += sizeof c + c.bytes;
  done_.push_back({std::move(name), std::move(log), ++latestState_, bytes});
}

void UndoHistory::join(std::size_t from, std::string name) {
  if (done_.size() <= from) return;
  // State and total come from the last joined step, so they must be read before the resize.
  Step all{std::move(name), {}, state(), done_.back().bytes};
  for (std::size_t i = from; i < done_.size(); ++i)
    std::move(done_[i].log.begin(), done_[i].log.end(), std::back_inserter(all.log));
  done_.resize(from);
  done_.push_back(std::move(all));
}

void UndoHistory::stepBack() {
  undone_.push_back(std::move(done_.back()));
  done_.pop_back();
}
void UndoHistory::stepForward() {
  done_.push_back(std::move(undone_.back()));
  undone_.pop_back();
}

// The latest stays, whatever it keeps.
void UndoHistory::trim() {
  const auto tooMany = [&] {
    // Steps of 100, 50 and 30 bytes carry 100, 150 and 180: without the first, 180 - 100 = 80 are
    // kept.
    return done_.size() > mostSteps_ || (done_.size() > 1 && done_.back().bytes - forgottenBytes_ > mostBytes_);
  };
  for (; tooMany(); done_.pop_front()) {
    oldestState_ = done_.front().state;
    forgottenBytes_ = done_.front().bytes;
    forgotten_ = std::move(done_.front().log);
  }
}

void UndoHistory::setLimit(std::size_t steps, std::size_t bytes) {
  mostSteps_ = steps;
  mostBytes_ = bytes;
  trim();
  forgotten_ = Log();
}

void UndoHistory::forget() {
  const std::size_t steps = mostSteps_;
  // Zero steps drops even the latest, which the byte limit would spare.
  setLimit(0, mostBytes_);
  mostSteps_ = steps;
  undone_.clear();
}

void UndoHistory::giveBackOne() {
  constexpr std::size_t kAhead = 8;
  if (forgotten_.empty()) return;
  // With 20 left, entry 12 is fetched, seven calls before its turn.
  if (forgotten_.size() > kAhead) fetch(forgotten_[forgotten_.size() - kAhead].other.ptr());
  forgotten_.pop_back();
}

}  // namespace Vantrel::Engine
