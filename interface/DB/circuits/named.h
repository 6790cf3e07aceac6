// Types that electrical settings list: each has a name of its own, in whichever case, and stays while it is in use. Not
// for add-ins.
#pragma once
#include "engine/document/findNamed.h"
#include "engine/document/names.h"
#include "interface/core/elements.h"

namespace Vantrel::Tarsil::DB::Electrical {

template<class P> void requireNew(const eng::ADocument& document, const std::string& name, const char* taken) {
  eng::validateNameString(name, "name");
  if (eng::findNamed(document, eng::classOf<typename P::Engine>(), name, true))
    throw Exceptions::ArgumentException(taken, "", FunctionId::ofMember());
}

template<class S, class P> void removeType(const S* settings, const Arg<Ref<P>>& type, const char* inUse) {
  call(
      settings,
      [&](const typename P::Engine& e) {
        if (type.value->get_IsInUse()) throw Exceptions::InvalidOperationException(inUse, FunctionId::ofMember());
        change(settings, [&] { e.document().remove({e.id()}); });
      },
      type);
}

}  // namespace Vantrel::Tarsil::DB::Electrical
