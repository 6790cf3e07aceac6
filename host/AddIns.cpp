#include "host/AddIns.h"
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cstring>
#include <filesystem>
#include "engine/adviser/PerformanceAdviser.h"
#include "engine/updaters/UpdaterRegistry.h"
#include "interface/core/exports.h"

namespace Vantrel::Host {

using namespace Tarsil;

AddIns::AddIns(Engine::TarsilApplication& application, Report report)
    : application_(application),
      report_(std::move(report)),
      controlled_(New<ApplicationServices::ControlledApplication>(ApplicationServices::Application::of(application))) {}

// The code that a shared object runs while it is loaded may crash, and would take the host with it. So another process
// tries first. 0: it can be loaded; else a signal, or the negative exit code.
static int tryToLoad(const std::string& path) {
  const pid_t child = ::fork();
  if (child == 0) {
    const int nowhere = ::open("/dev/null", O_WRONLY);
    ::dup2(nowhere, STDOUT_FILENO);
    ::dup2(nowhere, STDERR_FILENO);
    ::dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);  // one that cannot be found does not crash
    ::_exit(0);
  }
  int status = 0;
  while (child > 0 && ::waitpid(child, &status, 0) < 0 && errno == EINTR) {}
  return WIFSIGNALED(status) ? WTERMSIG(status) : -WEXITSTATUS(status);
}

const DB::AddInEntry* AddIns::load(const std::string& path) {
  const std::string file = std::filesystem::absolute(path);  // a bare name would be looked for elsewhere
  if (const int why = tryToLoad(file)) {
    report_(path + " crashed while it was loaded" + (why > 0 ? std::string(": ") + ::strsignal(why) : ""));
    return nullptr;
  }
  void* const object = ::dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);  // for good: who knows what still leads there
  if (!object) {
    report_(path + " cannot be loaded: " + ::dlerror());
    return nullptr;
  }
  const auto* entry = static_cast<const DB::AddInEntry*>(::dlsym(object, "tarsilAddIn"));
  if (!entry) report_(path + " is no add-in: it has no TARSIL_ADD_IN");
  else if (entry->version != DB::AddInEntry::current) {
    report_(path + " was built for another version of the library");
    return nullptr;
  }
  return entry;
}

struct Identities : Engine::Service {  // the engine names add-ins as long as it lives
  std::vector<Owner<Engine::AddIn>> all;
};
const Engine::AddIn& AddIns::identify(const DB::AddInEntry& entry) {
  auto& all = application_.service<Identities>().all;
  all.emplace_back(new Engine::AddIn{.name = entry.name,
                                     .id = entry.id,
                                     .vendorId = entry.vendorId,
                                     .regeneratesManually = entry.regeneration != nullptr});
  return *all.back();
}

// Calls the add-in as itself. What it throws stays here.
bool AddIns::call(const Running& addIn, bool starting) {
  const char* const what = starting ? " could not start" : " could not end";
  std::string why;
  try {
    const Engine::AddInScope as(application_, &addIn.identity);
    const APIControlScope control;
    const auto result = starting ? addIn.application->OnStartup(controlled_)
                                 : addIn.application->OnShutdown(controlled_);
    if (result == DB::ExternalDBApplicationResult::Succeeded) return true;
  } catch (const std::exception& e) { why = std::string(": ") + e.what(); } catch (...) {
    why = ": an exception was thrown";
  }
  report_(addIn.identity.name + what + why);
  return false;
}

void AddIns::dismiss(const Engine::AddIn& addIn) {
  application_.dismiss(addIn);
  if (const Engine::AddInId id(&addIn); id.isValid()) Engine::UpdaterRegistry::get().unregisterUpdatersOf(id);
  Engine::PerformanceAdviser::getPerformanceAdviser().deleteRulesOf(addIn);
}

bool AddIns::start(const std::string& path) {
  const DB::AddInEntry* entry = load(path);
  if (!entry) return false;
  Running addIn{identify(*entry), nullptr};
  bool good = false;
  try {
    const Engine::AddInScope as(application_, &addIn.identity);
    addIn.application = entry->make();
    good = true;
  } catch (const std::exception& e) { report_(addIn.identity.name + " could not start: " + e.what()); } catch (...) {
    report_(addIn.identity.name + " could not start: an exception was thrown");
  }
  good = good && call(addIn, true);
  if (good) running_.push_back(std::move(addIn));
  else dismiss(addIn.identity);
  return good;
}

void AddIns::stop() {
  while (!running_.empty()) {
    Running addIn = std::move(running_.back());
    running_.pop_back();
    call(addIn, false);
    dismiss(addIn.identity);
  }
}

}  // namespace Vantrel::Host
