// Who replaces a fan or a lamp by one of another family finds it joined all the same, and in its systems; a panel goes
// on feeding its circuits. Families number their connectors each in its own way: those of the new one take over.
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
  void feedOn(const FamilyInstance& thing) const;
  ADocument& document_;
  kvx::set<ElementId> changed_;
};

}  // namespace Vantrel::Engine
