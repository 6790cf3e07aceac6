#include "engine/document/ADocument.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

ADocument::ADocument(IApplication& application) : application_(application), failures_(new Failures) {}

ADocument::~ADocument() = default;

ElementBasis ADocument::getTimeInvariantId(ElementId id) const {
  const auto later = std::upper_bound(episodes_.begin(), episodes_.end(), id.get_IntegerValue(),
                                      [](int id, const Episode& e) { return id < e.firstId; });
  return {later == episodes_.begin() ? Tarsil::Guid() : later[-1].guid, id};
}

ElementId ADocument::currentId(const ElementBasis& name) const {
  return find(name.id()) && getTimeInvariantId(name.id()) == name ? name.id() : ElementId();
}

std::size_t ADocument::newKindOfOverview() {
  static std::size_t count = 0;
  return count++;
}
// A program and the library that it uses may have numbers of their own for the same kind.
Overview& ADocument::enlist(std::size_t kind, Owner<Overview> made) {
  const Overview& fresh = *made;
  const auto same = [&](const Owner<Overview>& owner) {
    const Overview& known = *owner;
    return typeid(known) == typeid(fresh);
  };
  auto place = std::find_if(overviews_.begin(), overviews_.end(), same);
  if (place == overviews_.end()) {
    place = overviews_.insert(place, std::move(made));
    for (std::size_t i = 0; i < hearers_.size(); ++i)  // the others are not known yet
      if (!hearers_[i].empty() && fresh.hears(*ARuntimeClass::all()[i])) hearers_[i].push_back(place->ptr());
  }
  if (kind >= overviewsByKind_.size()) overviewsByKind_.resize(kind + 1);
  return *(overviewsByKind_[kind] = place->ptr());
}

const std::vector<Overview*>& ADocument::findHearers(const ARuntimeClass& c) {
  const auto number = std::size_t(c.number);
  if (number >= hearers_.size()) hearers_.resize(number + 1);
  for (const Owner<Overview>& o : overviews_)
    if (o->hears(c)) hearers_[number].push_back(o.ptr());
  return hearers_[number];
}
// Whoever hears of it may make the first use of another, which comes behind him.
void ADocument::tellOfChange(const Element& e) {
  const std::vector<Overview*>& hearers = hearersOf(e.getRuntimeClass());
  for (std::size_t i = 0; i < hearers.size(); ++i) hearers[i]->changed(e);
}
void ADocument::tellOfEnd(const Element& e) {
  const std::vector<Overview*>& hearers = hearersOf(e.getRuntimeClass());
  for (std::size_t i = 0; i < hearers.size(); ++i) hearers[i]->gone(e);
}

std::string ADocument::getFileName() const {
  return path_.empty() ? "Untitled " + std::to_string(number_) : path_.substr(path_.rfind('/') + 1);
}

bool ADocument::isModified() const { return !log_.empty() || committedState() != savedState_; }

}  // namespace Vantrel::Engine
