#include "engine/document/Overviews.h"
#include <algorithm>
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

std::size_t Overviews::newKind() {
  static std::size_t count = 0;
  return count++;
}

// A program and the library that it uses may have numbers of their own for the same kind.
Overview& Overviews::enlist(std::size_t kind, Owner<Overview> made) {
  const Overview& fresh = *made;
  const auto same = [&](const Owner<Overview>& owner) {
    const Overview& known = *owner;
    return typeid(known) == typeid(fresh);
  };
  auto place = std::find_if(all_.begin(), all_.end(), same);
  if (place == all_.end()) {
    place = all_.insert(place, std::move(made));
    if (auto* holder = dynamic_cast<Holder*>(place->ptr()))
      holders_.insert(std::ranges::upper_bound(holders_, holder->turn, {}, &Holder::turn), holder);
    for (std::size_t i = 0; i < hearers_.size(); ++i)  // the others are not known yet
      if (!hearers_[i].empty() && fresh.hears(*ARuntimeClass::all()[i])) hearers_[i].push_back(place->ptr());
  }
  if (kind >= byKind_.size()) byKind_.resize(kind + 1);
  return *(byKind_[kind] = place->ptr());
}

const Overviews::Hearers& Overviews::hearersOf(const ARuntimeClass& c) {
  const auto number = std::size_t(c.number);
  if (number >= hearers_.size()) hearers_.resize(number + 1);
  Hearers& hearers = hearers_[number];
  if (hearers.empty())
    for (const Owner<Overview>& o : all_)
      if (o->hears(c)) hearers.push_back(o.ptr());
  return hearers;
}

void Overviews::eachHolder(FunctionRef<void(Holder&)> f) const {
  std::size_t known = all_.size();
  for (Holder* holder : std::vector(holders_)) f(*holder);
  for (; known < all_.size(); ++known)
    if (auto* late = dynamic_cast<Holder*>(all_[known].ptr())) f(*late);
}

// Whoever hears of it may make the first use of another, which comes behind him.
void Overviews::tellOfChange(const Element& e) {
  const Hearers& hearers = hearersOf(e.getRuntimeClass());
  for (std::size_t i = 0; i < hearers.size(); ++i) hearers[i]->changed(e);
}
void Overviews::tellOfEnd(const Element& e) {
  const Hearers& hearers = hearersOf(e.getRuntimeClass());
  for (std::size_t i = 0; i < hearers.size(); ++i) hearers[i]->gone(e);
}

}  // namespace Vantrel::Engine
