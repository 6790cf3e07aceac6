// The add-ins of a session: shared objects that are loaded, started and stopped. One that cannot, or throws, is
// reported by its name, and the others go on.
#pragma once
#include <functional>
#include <vector>
#include "engine/application/TarsilApplication.h"
#include "interface/DB/addins/IExternalDBApplication.h"

namespace Vantrel::Host {

class AddIns {
public:
  using Report = std::function<void(const std::string& problem)>;
  AddIns(Engine::TarsilApplication& application, Report report);
  AddIns(const AddIns&) = delete;
  ~AddIns() { stop(); }
  bool start(const std::string& path);  // false: it was reported, and does not run
  void stop();                          // the last first

private:
  struct Running {
    const Engine::AddIn& identity;
    Tarsil::Ref<Tarsil::DB::IExternalDBApplication> application;
  };
  const Tarsil::DB::AddInEntry* load(const std::string& path);
  const Engine::AddIn& identify(const Tarsil::DB::AddInEntry& entry);
  bool attempt(const Engine::AddIn& addIn, const char* otherwise, FunctionRef<bool()> step);
  Engine::TarsilApplication& application_;
  const Report report_;
  const Tarsil::Ref<Tarsil::ApplicationServices::ControlledApplication> controlled_;
  std::vector<Running> running_;
};

}  // namespace Vantrel::Host
