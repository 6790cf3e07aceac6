// Who replaces a fan, a lamp or a tee by one of another family finds it joined all the same, and in its systems; a
// panel goes on feeding its circuits. Families number their connectors each in its own way: of the new one, that takes
// over which carries the same and stands there.
#pragma once
#include <memory>
#include <unordered_map>
#include "engine/connectors/joints.h"
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

class FamilyInstance;

class Replacements final : public Holder {
public:
  explicit Replacements(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  std::vector<ElementId> hold(bool again) override;
private:
  struct Place {  // of a connector, in the axes of its thing's shape
    int number = 0;
    Domain domain{};
    int carries = 0, poles = 0;
    geo::Vec at{};
    bool operator==(const Place&) const = default;
  };
  using Places = std::vector<Place>;
  struct Known {
    ElementId familyId{};
    std::shared_ptr<const Places> places{};  // those of one type share them
    std::uint64_t joints = 0;                // tells whether it is joined as before
  };
  Known read(const FamilyInstance& thing);
  static bool isOther(const Known& before, const Known& now);
  static bool isMet(const FamilyInstance& thing);
  std::vector<Heir> findHeirs(const FamilyInstance& thing, const Places& before) const;
  void takeOver(const FamilyInstance& thing, const Places& before);
  void keepSystems(const FamilyInstance& thing) const;
  void feedOn(const FamilyInstance& thing) const;

  ADocument& document_;
  std::unordered_map<int, Known> known_;  // of all that is joined or in a system, as it rested last
  std::unordered_map<int, std::shared_ptr<const Places>> ofTypes_;
  kvx::set<ElementId> changed_;
  std::unordered_map<int, Known> replaced_;  // what was there before
};

}  // namespace Vantrel::Engine
