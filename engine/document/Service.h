// What a module has once in an application, such as a registry. So the application need not know the modules.
#pragma once
#include <typeindex>
#include <vector>
#include "foundation/kvx.h"
#include "foundation/Ownership.h"

namespace Vantrel::Engine {

class ADocument;
class Element;
struct AddIn;

class Service {
public:
  virtual ~Service() = default;
  virtual void dismiss(const AddIn&) {}  // it has ended: nothing of it may be called any more
  // Elements of another document have been copied with all that they link to. What else they need, the module brings.
  virtual void copied(const std::vector<const Element*>& /*originals*/, ADocument& /*to*/) {}
};

class Services {
  kvx::map<std::type_index, Owner<Service>> services_;
public:
  // The one S of this application, made when first asked for.
  template<class S> S& service() {
    Owner<Service>& slot = services_[typeid(S)];
    if (!slot) slot = Owner<Service>(new S);
    return static_cast<S&>(*slot);
  }
  template<class F> void eachService(F f) {
    for (auto& [type, service] : services_) f(*service);
  }
protected:
  void endServices() { services_.clear(); }  // while the application is still whole: they may call add-ins
};

}  // namespace Vantrel::Engine
