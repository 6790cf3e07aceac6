// Random frames: what is kept is what would be worked out anew, and whoever is said to meet in a node does.
#include "engine/analytical/Framework.h"
#include <random>
#include "engine/analytical/Hub.h"
#include "engine/testModel.h"

using namespace Vantrel::Engine;
using geo::Vec;

struct Frames : Model {
  std::mt19937 random{7};
  std::vector<ElementId> members;

  double between(double low, double high) { return std::uniform_real_distribution(low, high)(random); }
  bool chance(double share) { return between(0, 1) < share; }
  XYZ about(double x, double y, double z, double miss) {
    return {x + between(-miss, miss), y + between(-miss, miss), z + between(-miss, miss)};
  }
  ElementId member(StructuralType type, const XYZ& from, const XYZ& to) {
    const ElementId made = make<FamilyInstance>([&](FamilyInstance& m) {
      m.driver = line(from, to);
      m.structuralType = type;
    });
    members.push_back(made);
    return made;
  }
  template<class F> void change(F f) {
    Transaction t(document, "change");
    t.start();
    f();
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  // Columns on a grid of 20 feet, beams between them that miss them by up to half a foot, and joists on these.
  void build(int bays) {
    for (int i = 0; i <= bays; ++i)
      for (int j = 0; j <= 1; ++j) {
        if (chance(0.9)) member(StructuralType::Column, XYZ(20 * i, 20 * j, 0), XYZ(20 * i, 20 * j, 12));
        if (i < bays && chance(0.9))
          member(StructuralType::Beam, about(20 * i, 20 * j, 12, 0.4), about(20 * (i + 1), 20 * j, 12, 0.4));
        if (i < bays && chance(0.3))
          member(StructuralType::Brace, about(20 * i, 20 * j, 0.5, 0.4), about(20 * (i + 1), 20 * j, 12, 0.4));
      }
    for (int i = 0; i < bays; ++i) {
      const double x = 20 * i + between(3, 17);
      member(StructuralType::Beam, about(x, 0, 12, 0.4), about(x, 20, 12, 0.4));
    }
  }

  static std::string textOf(const Stance* s) {
    if (!s) return "none";
    std::string text = s->isInRing ? "ring" : "";
    const auto add = [&](Vec p) {
      for (const double x : {p.x, p.y, p.z}) text += " " + std::to_string(std::lround(x * 1000));
    };
    add(s->line.from()), add(s->line.to());
    for (const Stance::End& e : s->ends) text += " " + std::to_string(e.bearerId.get_IntegerValue());
    return text;
  }
  void compare(const char* when) {
    Framework &kept = document.overview<Framework>(), anew(document);
    for (const ElementId id : members) ASSERT_EQ(textOf(kept.find(id)), textOf(anew.find(id))) << when;
  }
};

TEST_F(Frames, KeepWhatTheyWouldWorkOutAnew) {
  document.overview<Framework>();
  for (int round = 0; round < 300; ++round) {
    members.clear();
    change([&] { build(1 + round % 4); });
    compare("built");
    for (int step = 0; step < 5; ++step) {
      change([&] {
        const ElementId id = members[std::size_t(between(0, double(members.size()) - 0.01))];
        const auto* m = document.find<FamilyInstance>(id);
        if (!m) return;
        if (chance(0.2)) document.remove({id});
        else if (chance(0.2)) {
          const auto model = document.edit(*AnalyticalModel::of(*m));
          model->isOff = !model->isOff;
        } else document.edit(*m)->driver = m->driver->transformed(geo::Trf::move({between(-1, 1), between(-1, 1), 0}));
      });
      compare("changed");
      if (chance(0.3)) {
        document.undo();
        compare("undone");
      }
    }
    change([&] {
      std::vector<ElementId> left;
      for (const ElementId id : members)
        if (document.find(id)) left.push_back(id);
      document.remove(left);
    });
  }
}

TEST_F(Frames, MeetInHubs) {
  document.overview<Framework>();
  for (int round = 0; round < 100; ++round) {
    members.clear();
    change([&] { build(3); });
    change([&] { Hub::renewAll(document); });
    Framework& framework = document.overview<Framework>();
    int hubs = 0, ends = 0;
    document.elements().each(classOf<Hub>(), [&](const Element& e) {  // everybody who passes there, and nobody else
      const auto& hub = static_cast<const Hub&>(e);
      std::vector<ElementId> there;
      for (const ElementId id : members)
        if (framework.find(id)->line.closest(geo::toVec(hub.origin)).distance < 1e-4) there.push_back(id);
      EXPECT_EQ(std::vector(hub.memberIds.begin(), hub.memberIds.end()), there);
      ++hubs;
    });
    for (const ElementId id : members)  // who is borne lies on what bears it
      for (const int end : {0, 1})
        if (const Stance s = *framework.find(id); !(s.ends[std::size_t(end)].bearerId == ElementId())) {
          const Vec at = end ? s.line.to() : s.line.from();
          EXPECT_LT(framework.find(s.ends[std::size_t(end)].bearerId)->line.closest(at).distance, 1e-4);
          ++ends;
        }
    EXPECT_GT(hubs, 3);
    EXPECT_GT(ends, 6);
    change([&] { document.remove(members); });
  }
}

// Each ends on the next one, and the last on the first: there, the lines count that the others have by themselves.
TEST_F(Frames, StandInRings) {
  document.overview<Framework>();
  change([&] {
    member(StructuralType::Beam, XYZ(0, 0, 9), XYZ(9.7, 0, 9));
    member(StructuralType::Beam, XYZ(10, -4, 9), XYZ(10, 7.7, 9));
    member(StructuralType::Beam, XYZ(14, 8, 9), XYZ(4.3, 8, 9));
    member(StructuralType::Beam, XYZ(4, 12, 9), XYZ(4, 0.3, 9));
    member(StructuralType::Beam, XYZ(7, 0.3, 9), XYZ(7, 7.7, 9));  // which bears nobody
  });
  Framework& framework = document.overview<Framework>();
  for (int i = 0; i < 5; ++i) {
    const Stance& s = *framework.find(members[std::size_t(i)]);
    EXPECT_EQ(s.isInRing, i < 4);
    EXPECT_EQ(s.ends[1].bearerId, members[std::size_t(i < 4 ? (i + 1) % 4 : 2)]);
  }
  compare("in a ring");
}
