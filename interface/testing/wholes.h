// A building as a whole: what it consists of, and what can be done to all of it at once. Whatever that is, so many of
// each kind are there afterwards, as large as before, and where they belong.
#pragma once
#include <numbers>
#include <sstream>
#include "engine/analytical/AnalyticalModel.h"
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/datums/DatumPlane.h"
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/elements/shapes.h"
#include "engine/masses/MassEnergyModel.h"
#include "engine/masses/MassLevelData.h"
#include "engine/openings/openings.h"
#include "engine/parts/PartMaker.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/repeats/Repeating.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/BasePoint.h"
#include "engine/sketches/CurveElem.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/texts/Text3dElem.h"
#include "engine/walls/VWall.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using Ids = std::vector<DB::ElementId>;
using eng::geo::Trf;

// All that has a place in the model, but for what stands in no other place: datums and views. What others consist of
// is counted there.
template<class F> void eachSeen(const eng::ADocument& model, F f) {
  model.elements().each([&](const eng::Element& e) {
    if (e.getRuntimeClass().internal || eng::cast<eng::DatumPlane>(&e) || eng::cast<eng::Repeating>(&e) ||
        eng::cast<eng::AssemblyInstance>(&e) || eng::cast<eng::BasePoint>(&e) || !(e.ownerViewId == DB::ElementId()))
      return;
    // Others may fill all of a wall, a shaft may take all of a floor, and a curtain system consists of its panels.
    const auto* system = eng::cast<eng::CurtaSystem>(&e);
    const bool stands = eng::cast<eng::ShaftOpening>(&e) || eng::cast<eng::VWall>(&e) || eng::cast<eng::Slab>(&e) ||
                        (system && system->getArea() > 0);
    if (stands || !e.getExtent().isEmpty()) f(e);
  });
}
inline Ids seenIn(const eng::ADocument& model) {
  Ids all;
  eachSeen(model, [&](const eng::Element& e) { all.push_back(e.id()); });
  return all;
}

// Rooms, the floors of masses, parts and surfaces that levels have divided, and what is projected onto a level for an
// analysis: where the levels stay, they cut something else.
inline bool staysOnLevel(const eng::Element& e) {
  if (const auto* model = eng::cast<eng::AnalyticalModel>(&e); model && model->rules)
    for (const int end : {0, 1})
      for (const int axis : {0, 1, 2})
        if (e.document().find<eng::Level>(model->ruleAt(end).axis(axis).datumId)) return true;
  if (const auto* part = eng::cast<eng::DPart>(&e))
    for (const auto& [id, offset] : part->getPartMaker().references)
      if (e.document().find<eng::Level>(id)) return true;
  if (const auto* surface = eng::cast<eng::DividedSurface>(&e))
    for (const DB::ElementId id : surface->intersectionIds)
      if (e.document().find<eng::Level>(id)) return true;
  return eng::cast<eng::RoomElem>(&e) || eng::cast<eng::MassLevelData>(&e) || eng::cast<eng::MassZone>(&e) ||
         eng::cast<eng::MassSurfaceData>(&e);
}

struct Measure {
  int count = 0;
  double volume = 0;
  eng::geo::Outline box;
  bool staysOnLevel = false;
  bool isUnderGround = false;  // or above: the ground lies on a level that has no copy
  bool readsOneWay = false;    // in a mirror, too
};
using Measures = std::map<std::string, Measure>;  // by class and category
inline Measures measure(const eng::ADocument& model, const Ids& without = {}) {
  Measures all;
  eachSeen(model, [&](const eng::Element& e) {
    if (std::binary_search(without.begin(), without.end(), e.id())) return;
    Measure& m = all[e.getRuntimeClass().name + ' ' + std::to_string(e.getCategoryId().get_IntegerValue())];
    ++m.count;
    m.staysOnLevel |= staysOnLevel(e);
    m.readsOneWay = eng::cast<eng::Text3dElem>(&e);
    m.isUnderGround |= bool(eng::cast<eng::MassSurfaceData>(&e));
    for (const eng::geo::SolidPtr& solid : eng::solidsOf(e)) m.volume += solid->mass().volume;
    const eng::geo::Extent around = e.getExtent();
    if (!around.isEmpty()) m.box.add(around.min), m.box.add(around.max);
  });
  return all;
}

inline std::ostream& operator<<(std::ostream& out, const eng::geo::Outline& box) {
  const auto put = [&](const eng::geo::Vec& p) -> std::ostream& { return out << p.x << ' ' << p.y << ' ' << p.z; };
  put(box.min) << " to ";
  return put(box.max);
}
// Empty: they are the same, there.
inline std::string difference(const Measures& before, const Measures& after, const Trf& way, bool withLevels = true,
                              bool isCopy = false) {
  std::ostringstream text;
  const auto isElsewhere = [&](const Measure& m) {
    return way.origin.z != 0 && ((m.staysOnLevel && !withLevels) || (m.isUnderGround && isCopy));
  };
  for (const auto& [name, was] : before) {
    if (isElsewhere(was)) continue;
    const auto there = after.find(name);
    const Measure is = there == after.end() ? Measure() : there->second;
    if (is.count != was.count) text << name << ": " << is.count << " in place of " << was.count << '\n';
    if (std::abs(is.volume - was.volume) > 1e-6 * (1 + was.volume))
      text << name << ": volume " << is.volume << " in place of " << was.volume << '\n';
    if (was.box.isEmpty() || is.count == 0 || (was.readsOneWay && way.mirrors())) continue;
    eng::geo::Outline box;
    for (int corner = 0; corner < 8; ++corner)
      box.add(way.point({corner & 1 ? was.box.min.x : was.box.max.x, corner & 2 ? was.box.min.y : was.box.max.y,
                         corner & 4 ? was.box.min.z : was.box.max.z}));
    if (!near(box.min, is.box.min, 1e-5) || !near(box.max, is.box.max, 1e-5))
      text << name << ": lies at " << is.box << " in place of " << box << '\n';
  }
  for (const auto& [name, is] : after)
    if (!before.contains(name) && !isElsewhere(is)) text << name << ": " << is.count << " are new\n";
  return text.str();
}

struct Way {
  const char* name;
  Trf trf;
  bool withLevels = false;
  bool isStraight() const { return trf.isNear(Trf::move(trf.origin)); }
};
constexpr double kAbove = 400;  // higher than all that is there, or copies would meet it
inline const Way ways[]{
    {"aside", Trf::move({5000, 30, 0})},
    {"up", Trf::move({0, 0, kAbove})},
    {"up with the levels", Trf::move({0, 0, kAbove}), true},
    {"turned", Trf::turn({1000, 0, 0}, {0, 0, 1}, std::numbers::pi / 2)},
    {"mirrored", Trf::mirror({{2000, 0, 0}, {0, 1, 0}, {0, 0, 1}})},
};

// What is done to all of it.
struct WholeDeed {
  const char* name;
  bool isCopy;
  bool (*goes)(const Way& way);
  void (*run)(const Ref<DB::Document>& document, const Ids& ids, const Way& way);
};
// Who picks a member of a group gets the group.
inline Ref<DB::Group> groupOf(const Ref<DB::Document>& document, const Ids& ids) {
  const auto all = New<DB::ElementSet>();
  for (const DB::ElementId id : ids) {
    Ref<DB::Element> picked = document->get_Element(id);
    while (const Ref<DB::Group> around = picked->get_Group()) picked = around;
    all->Insert(picked);
  }
  return document->get_Create()->NewGroup(all);
}
inline Ref<DB::AssemblyInstance> assemblyOf(const Ref<DB::Document>& document, const Ids& ids) {
  Ids members;
  for (const DB::ElementId id : ids)
    if (DB::AssemblyInstance::AreElementsValidForAssembly(document, {id}, DB::ElementId())) members.push_back(id);
  const auto made = DB::AssemblyInstance::Create(document, members, DB::BuiltInCategory::OST_Walls);
  document->Regenerate();
  return made;
}
inline const WholeDeed wholeDeeds[]{
    {"moved", false, [](const Way&) { return true; },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       eng::ElementTransformUtils::transformElements(document->native(), ids, way.trf);
     }},
    {"copied", true, [](const Way&) { return true; },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       eng::ElementTransformUtils::copyElements(document->native(), ids, way.trf);
     }},
    {"grouped and moved", false, [](const Way& way) { return !way.withLevels; },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       eng::ElementTransformUtils::transformElements(document->native(), {groupOf(document, ids)->get_Id()}, way.trf);
     }},
    {"grouped and copied", true, [](const Way& way) { return !way.withLevels; },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       eng::ElementTransformUtils::copyElements(document->native(), {groupOf(document, ids)->get_Id()}, way.trf);
     }},
    {"grouped, and all members moved", false, [](const Way& way) { return !way.withLevels; },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       groupOf(document, ids);
       eng::ElementTransformUtils::transformElements(document->native(), ids, way.trf);
     }},
    {"in a row of two", true, [](const Way& way) { return !way.withLevels && way.isStraight(); },
     [](const Ref<DB::Document>& document, const Ids& ids, const Way& way) {
       DB::LinearArray::Create(document, wrap<DB::View>(document->native().only<eng::DBView>()), ids, 2,
                               eng::geo::toXYZ(way.trf.origin), DB::ArrayAnchorMember::Second);
     }},
};

inline std::string lastWords(const eng::TarsilApplication& host) {
  return host.journal.size() > 0 ? host.journal.back() : "";
}

// Does it to these, looks at the outcome, and takes it back. What is wrong with it; empty: nothing. What stays behind
// is left out.
inline std::string tryOut(const Ref<DB::Document>& document, Ids ids, const WholeDeed& deed, const Way& way,
                          const Ids& left = {}) {
  eng::ADocument& model = document->native();
  const Measures before = measure(model, left);
  const Ids known = seenIn(model);
  if (way.withLevels)
    model.elements().each(eng::classOf<eng::Level>(), [&](const eng::Element& e) { ids.push_back(e.id()); });
  DB::Transaction t(document, deed.name);
  t.Start();
  try {
    deed.run(document, ids, way);
  } catch (const std::exception& x) {
    t.RollBack();
    return std::string("refused: ") + x.what() + '\n';
  }
  if (t.Commit() != DB::TransactionStatus::Committed) return "not committed\n";
  std::string wrong = difference(before, measure(model, deed.isCopy ? known : left), way.trf, way.withLevels,
                                 deed.isCopy);
  if (deed.isCopy) {
    Ids others = left;
    std::ranges::set_difference(seenIn(model), known, std::back_inserter(others));
    std::ranges::sort(others);
    if (const std::string text = difference(before, measure(model, others), {}); !text.empty())
      wrong += "of the original: " + text;
  }
  model.undo();
  if (const std::string text = difference(before, measure(model, left), {}); !text.empty()) wrong += "undone: " + text;
  return wrong;
}

}  // namespace Vantrel::Tarsil
