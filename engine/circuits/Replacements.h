// Who replaces a lamp by one of another family finds it on its circuit all the same, with its wires, and a panel goes
// on feeding its circuits. Families number their connectors each in its own way: those of the new one take over. What
// does not fit its circuit any more is off it, and a warning says so.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class FamilyInstance;

class Replacements final : public Overview {
public:
  explicit Replacements(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override { changed_.erase(e.id()); }
  std::vector<ElementId> hold(bool again) override;
private:
  void takeOver(const FamilyInstance& thing) const;
  void feedOn(const FamilyInstance& panel) const;
  ADocument& document_;
  kvx::set<ElementId> changed_;
};

}  // namespace Vantrel::Engine
