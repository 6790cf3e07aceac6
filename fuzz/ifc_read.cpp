// Reads whatever it is given as an IFC file. Both ways of reading, and a paged model, must see the same in it and say
// the same about it, and what is written afterwards must read as it stands. Every instance can be checked, and asked
// what it derives. ifc/CMakeLists.txt tells how to run it.
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include "ifc/test_model.h"
#include "ifc/values/packing.h"

namespace {

void same(const char* what, const auto& one, const auto& other) {
  if (one == other) return;
  std::fprintf(stderr, "%s\n", what);
  std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string text(reinterpret_cast<const char*>(data), size);
  ifc::Model fast(ifc::Model::Text{text}, false), careful(ifc::Model::Text{text}, true);
  ifc::Model paged(ifc::Model::Text{text}, false, true);
  const std::string written = fast.text();
  same("the two lanes read different values", written, careful.text());
  same("the two lanes say different things", fast.messages, careful.messages);
  same("a paged model holds something else", written, paged.text());
  same("a paged model is told something else", fast.messages, paged.messages);
  same("what was written reads differently", ifc::Model(written).text(), written);

  const ifc::Quiet quiet;
  for (ifc::Instance* i : careful.store.order()) {
    i->Check();
    if (i->entity == ifc::noEntity) continue;
    for (std::size_t a = 0; a < i->schema().attributes.size(); ++a)
      if (i->schema().attributes[a].derived) ifc::derive(*i, a);
  }
  return 0;
}
