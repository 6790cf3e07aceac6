// Implemented by what others branch off from at its side, as takeoffs from a duct. A branch that is copied along it,
// without it, branches off there, too.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Branching {
public:
  // IsCopied: what has been copied together with the original.
  static void branchAgain(const Element& original, const Element& copy, FunctionRef<bool(ElementId)> isCopied) {
    std::vector<const Branching*> all;
    original.document().elements().eachUser(original.id(), [&](const Element& user, const Field&) {
      const auto* main = isCopied(user.id()) ? nullptr : dynamic_cast<const Branching*>(&user);
      if (main && std::ranges::find(all, main) == all.end()) all.push_back(main);
    });
    for (const Branching* main : all) main->branchAgain(original, copy);
  }
protected:
  ~Branching() = default;
  virtual void branchAgain(const Element& original, const Element& copy) const = 0;  // if that stands at its side
};

}  // namespace Vantrel::Engine
