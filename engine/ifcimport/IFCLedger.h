// What was made of what in a file, and why nothing was made of the rest.
#pragma once
#include <map>
#include "engine/document/ADocument.h"
#include "engine/geometry/effort.h"
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

class IFCLedger {
  ADocument& document_;
  const IFCSource& from_;
  std::map<IFCAnyHandle, ElementId> made_{};
  std::map<IFCAnyHandle, std::string> reasons_{};
  std::string why_{};  // the last attempt failed
  const std::int64_t effortBefore_ = geo::effort;
  void tellPieces(const std::string& path) const;  // walls and floors that are none here
public:
  IFCLedger(ADocument& document, const IFCSource& from) : document_(document), from_(from) {}

  ElementId attempt(FunctionRef<ElementId()> make);                       // as a whole, or nothing: invalid
  void take(const IFCAnyHandle& product, FunctionRef<ElementId()> make);  // notes what it became, or why not
  // Makes an element of each product, where that can be.
  void each(std::string_view entity, FunctionRef<ElementId(const IFCAnyHandle& product)> make);
  void note(const IFCAnyHandle& product, ElementId made) { made_[product] = made; }
  void forget(const IFCAnyHandle& product) { made_.erase(product); }  // others may make something of it
  void refuse(const IFCAnyHandle& product, const std::string& why) { reasons_.try_emplace(product, why); }
  const std::string& why() const { return why_; }

  const std::map<IFCAnyHandle, ElementId>& made() const { return made_; }  // by what they were in the file
  bool isMade(const IFCAnyHandle& product) const { return made_.contains(product); }
  bool isTried(const IFCAnyHandle& product) const { return isMade(product) || reasons_.contains(product); }
  template<class E> const E* findMade(const IFCAnyHandle& product) const {  // null: it was left out
    const auto made = made_.find(product);
    return made == made_.end() ? nullptr : document_.find<E>(made->second);
  }

  // --- in the journal
  void tell(const std::string& path, const std::string& what) const;
  void tellLosses(const std::string& path) const;     // what of the file cannot be read
  void tellOmissions(const std::string& path) const;  // how much of each kind, and why
};

}  // namespace Vantrel::Engine
