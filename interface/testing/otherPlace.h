// Another place of a group or an array, which follows the first one: who stands there for whom, and whether he is like
// him after something was done to that.
#pragma once
#include <gtest/gtest.h>
#include <set>
#include "engine/connectors/Connector.h"
#include "engine/dimensions/Dimension.h"
#include "engine/elements/fieldTypes.h"
#include "engine/groups/ElementGroup.h"
#include "engine/repeats/placing.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/groups/Group.h"

namespace Vantrel::Tarsil {

using DB::ElementId, DB::StorageType;

struct OtherPlace {
  const eng::ADocument& model;
  eng::Slots first, here;
  eng::geo::Trf way;  // from the first one

  static OtherPlace of(eng::ADocument& model, const DB::Group& one, const DB::Group& other) {
    const auto &a = model.at<eng::ElementGroup>(one.get_Id()), &b = model.at<eng::ElementGroup>(other.get_Id());
    return {model, a.slots, b.slots, b.getTrf() * *a.getTrf().inverse()};
  }
  const eng::Element* find(ElementId id) const {  // who stands here for one of the first place; null: nobody
    const int slot = first.numberOf(id);
    return slot < 0 || slot >= here.size() ? nullptr : model.find(here[slot].id);
  }
  ElementId seenFromFirst(ElementId id) const {
    const int slot = here.numberOf(id);
    return slot < 0 ? id : first[slot].id;
  }

  // What tells an element from all others, what add-ins have noted of it, and what it remembers.
  static bool isOwn(const eng::Element& e, const eng::Field& f) {
    static const std::set<std::string_view> all{"name", "mark", "entities"};
    return all.count(f.name) || f.bit & e.getRuntimeClass().own;
  }
  // Without what differs by less than anybody could see.
  static std::string tell(const eng::Element& e, const eng::Field& f) {
    Vantrel::Writer w;
    const auto round = [&](double x) { w.put(std::llround(x * 1e4)); };
    const auto roundPoint = [&](const eng::geo::Vec& v) { round(v.x), round(v.y), round(v.z); };
    const auto* dimension = eng::cast<eng::Dimension>(&e);
    if (const auto* curve = f.type->isCurve ? static_cast<const eng::CurvePtr*>(f.of(e)) : nullptr; curve && *curve) {
      if ((*curve)->isBound()) roundPoint((*curve)->from()), roundPoint((*curve)->to());
    } else if (f.storage == StorageType::Double) round(*static_cast<const double*>(f.of(e)));
    else if (f.type == &eng::fieldType<DB::XYZ>()) roundPoint(eng::geo::toVec(*static_cast<const DB::XYZ*>(f.of(e))));
    else if (dimension && f.of(e) == &dimension->witnesses)
      for (const auto& witness : dimension->witnesses) w.put(witness.elementId()), w.put(witness.isLocked);
    else {
      const Vantrel::Owner<eng::Element> inOnePoint = eng::ARuntimeClass::copyOf(e);
      if (eng::ConnectorOwner::find(e)) {
        auto& all = dynamic_cast<eng::ConnectorOwner&>(*inOnePoint).ownConnectors;
        for (eng::OwnConnector& own : all)
          own.joined.removeIf([](const auto& to) { return to.ownerId == ElementId(); });
        all.removeIf([](const auto& own) {  // it says nothing
          return own.joined.empty() && own.values->empty() && own.systemId == ElementId();
        });
      }
      if (!f.type->holdsCurve && f.storage == StorageType::None)
        f.type->carry(f.of(*inOnePoint), {{}, {}, {0, 0, 1}, {}}, eng::Placed::Point);
      f.type->write(f.of(*inOnePoint), w);
    }
    return std::move(w.bytes());
  }
  // Each that has come to one of them, or has left it.
  static void expectTheSameThere(const eng::ElementGroup& one, const eng::ElementGroup& other, const char* after) {
    const auto nameAt = [](const eng::ElementGroup& group, int slot) -> std::string {
      const eng::Element* e = slot < group.slots.size() ? group.document().find(group.slots[slot].id) : nullptr;
      return e ? e->getRuntimeClass().name : "nothing";
    };
    for (int i = 0; i < std::max(one.slots.size(), other.slots.size()); ++i)
      EXPECT_EQ(nameAt(one, i), nameAt(other, i)) << after << " in slot " << i;
  }
  void expectLike(const eng::Element& before, const eng::Element& now, const char* after) const {
    const eng::Element* twin = find(now.id());
    if (!twin || eng::cast<eng::DBView>(twin)) return;
    const Vantrel::Owner<eng::Element> there = eng::standIn(const_cast<eng::ADocument&>(model), *twin);
    const eng::geo::Trf back = *way.inverse();
    const bool went = eng::carry(*there, back, eng::howStands(*twin, [&](ElementId id) { return here.names(id); }));
    for (const eng::Field& f : now.getRuntimeClass().fields) {
      if (f.equal(before, now) || isOwn(now, f)) continue;
      if (!went) f.type->carry(f.of(*there), back, f.traits.placed);
      const Vantrel::Owner<eng::Element> one = eng::ARuntimeClass::copyOf(now);
      const auto isLost = [&](ElementId id, const eng::Slots& place) {
        return f.role().lostInCopies && !place.names(id);
      };
      if (f.type->holdsIds) {  // what leads out of a place is its own affair
        f.type->mapIds(f.of(*there), [&](ElementId id) { return isLost(id, here) ? ElementId() : seenFromFirst(id); });
        f.type->mapIds(f.of(*one), [&](ElementId id) { return isLost(id, first) ? ElementId() : id; });
      }
      EXPECT_EQ(tell(*one, f), tell(*there, f)) << after << ": " << now.getRuntimeClass().name << "::" << f.name;
    }
  }
};

}  // namespace Vantrel::Tarsil
