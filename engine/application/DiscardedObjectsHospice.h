// Engine objects that nobody refers to any more. The last reference may go on any thread; only the engine's deletes.
#pragma once
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

namespace Vantrel::Engine {

class DiscardedObjectsHospice {
  struct MostlyDeadObject {
    void* object;
    void (*destroy)(void*);
  };
  std::mutex lock_;
  std::vector<MostlyDeadObject> waiting_;
  std::atomic<std::thread::id> engineThread_;  // none while no application runs: then any thread may delete
  bool mayDelete() const {
    const std::thread::id engine = engineThread_;
    return engine == std::thread::id() || engine == std::this_thread::get_id();
  }
public:
  void addOne(void* object, void (*destroy)(void*)) {  // deletes it at once where that is allowed
    if (!object) return;
    if (mayDelete()) return destroy(object);
    const std::lock_guard guard(lock_);
    waiting_.push_back({object, destroy});
  }
  void purge() {  // does nothing on another thread
    if (!mayDelete()) return;
    std::vector<MostlyDeadObject> dead;
    {
      const std::lock_guard guard(lock_);
      dead.swap(waiting_);
    }
    for (const MostlyDeadObject& o : dead) o.destroy(o.object);
  }
  void open() { engineThread_ = std::this_thread::get_id(); }  // by the application, when it starts
  void close() {                                               // and when it ends
    purge();
    engineThread_ = std::thread::id();
  }
};

}  // namespace Vantrel::Engine
