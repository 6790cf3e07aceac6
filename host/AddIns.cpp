#include "host/AddIns.h"
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cstring>
#include <filesystem>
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

static const std::string otherVersion = " was built for another version of the library, and has to be built again";

const DB::AddInEntry* AddIns::load(const std::string& path) {
  const std::string file = std::filesystem::absolute(path);  // a bare name would be looked for elsewhere
  if (const int why = tryToLoad(file)) {
    report_(path + " crashed while it was loaded" + (why > 0 ? std::string(": ") + ::strsignal(why) : ""));
    return nullptr;
  }
  void* const object = ::dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);  // for good: who knows what still leads there
  if (!object) {
    const std::string why = ::dlerror();
    report_(path + (why.starts_with("libtarsil.so") ? otherVersion : " cannot be loaded: " + why));
    return nullptr;
  }
  const auto* entry = static_cast<const DB::AddInEntry*>(::dlsym(object, "tarsilAddIn"));
  if (!entry) report_(path + " is no add-in: it has no TARSIL_ADD_IN");
  else if (std::strcmp(entry->version, TARSIL_VERSION) != 0) {
    report_(path + otherVersion);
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

// Runs code of the add-in as the add-in itself. What it throws stays here.
bool AddIns::attempt(const Engine::AddIn& addIn, const char* otherwise, FunctionRef<bool()> step) {
  std::string why;
  try {
    const Engine::AddInScope as(application_, &addIn);
    const APIControlScope control;
    if (step()) return true;
  } catch (...) { why = ": " + Exceptions::describeException(); }
  report_(addIn.name + otherwise + why);
  return false;
}

bool AddIns::start(const std::string& path) {
  const DB::AddInEntry* entry = load(path);
  if (!entry) return false;
  Running addIn{identify(*entry), nullptr};
  const bool good = attempt(addIn.identity, " could not start", [&] {
    addIn.application = entry->make();
    return addIn.application->OnStartup(controlled_) == DB::ExternalDBApplicationResult::Succeeded;
  });
  if (good) running_.push_back(std::move(addIn));
  else application_.dismiss(addIn.identity);
  return good;
}

void AddIns::stop() {
  while (!running_.empty()) {
    const Running addIn = std::move(running_.back());
    running_.pop_back();
    attempt(addIn.identity, " could not end",
            [&] { return addIn.application->OnShutdown(controlled_) == DB::ExternalDBApplicationResult::Succeeded; });
    application_.dismiss(addIn.identity);
  }
}

}  // namespace Vantrel::Host
