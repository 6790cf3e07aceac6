// Of what things consist: as a file says it, and as types here do.
#pragma once
#include <set>
#include <span>
#include "engine/ifcfile/IFCSource.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class GenSweep;

using Substances = std::set<std::string>;  // names of materials

// A file says of a thing what it consists of, and of its pieces how they look. Where they show several looks, as the
// treads and rails of a stair, these say more than its material.
class IFCSubstances {
  IFCSource& from_;
  std::string whole_;
  std::optional<IFCLook> look_;  // of all pieces that have none of their own
  bool showsSeveral_ = false;
  Substances all_{};
  std::optional<IFCLook> lookOf(const IFCAnyHandle& item) const;
  std::string nameOf(const std::optional<IFCLook>& look) const;
public:
  IFCSubstances(IFCSource& from, const IFCAnyHandle& product, std::span<const IFCAnyHandle> items);
  IFCSubstances(IFCSource& from, const IFCAnyHandle& product, const IFCBody& body);
  const Substances& all() const { return all_; }                                  // none: the file does not say
  std::string told() const { return whole_ + ":" + (look_ ? look_->name : ""); }  // of the thing, not of its shape
  void paint(const GenSweep& form, const IFCAnyHandle& item) const;               // in a family
};

Substances substancesOf(const ADocument& document, const geo::Rep& rep);

}  // namespace Vantrel::Engine
