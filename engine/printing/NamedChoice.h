// What users choose for their prints, and may keep under a name: NamedChoice<&PrintSettings::parameters>. One choice is
// current: a named one, or that of the session, which has no name. What is changed in it counts for the next print; the
// document has it when it is saved.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

template<auto kept> class NamedChoice;
template<class E, class Value, Value E::*kept> class NamedChoice<kept> {
  ElementId namedId_;
  Value inSession_{}, named_{};
public:
  explicit NamedChoice(Value first = {}) : inSession_(std::move(first)) {}
  const E* getNamed(const ADocument& document) const { return document.find<E>(namedId_); }  // null: none is current
  const Value& inSession() const { return inSession_; }
  void setInSession(Value value) { inSession_ = std::move(value); }
  const Value& get(const ADocument& document) const { return getNamed(document) ? named_ : inSession_; }
  void set(const ADocument& document, Value value) { (getNamed(document) ? named_ : inSession_) = std::move(value); }
  void select(const E* named) {  // as the document has it; null: that of the session
    namedId_ = named ? named->id() : ElementId();
    if (named) named_ = named->*kept;
  }

  // These need a named one to be current, but for the second.
  Err save(ADocument& document) {  // Failed: it has not changed
    const E& named = document.at<E>(namedId_);
    if (named.*kept == named_) return Err::Failed;
    (*document.edit(named)).*kept = named_;
    return Err::None;
  }
  Err saveAs(ADocument& document, const std::string& name) {  // Failed: another has this name
    const auto made = document.add<E>();
    if (!isNameFree(*made, name)) return Err::Failed;
    made->name = name;
    (*made).*kept = get(document);
    select(&*made);
    return Err::None;
  }
  Err rename(ADocument& document, const std::string& name) {
    const E& named = document.at<E>(namedId_);
    if (!isNameFree(named, name)) return Err::Failed;
    document.edit(named)->name = name;
    return Err::None;
  }
  Err remove(ADocument& document) {
    if (!document.canDelete({namedId_})) return Err::Failed;
    document.remove({namedId_});
    return Err::None;
  }
  void revert(const ADocument& document) { select(getNamed(document)); }
};

}  // namespace Vantrel::Engine
