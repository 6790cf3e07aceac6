// Random frames: what is kept is what would be worked out anew, and whoever is said to meet in a node does.
#include "engine/analytical/Framework.h"
#include <filesystem>
#include <random>
#include "engine/analytical/Hub.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine;
using geo::Vec;
using Vantrel::rounds;

// The seed is fixed and all draws share one generator, so a run repeats the frames of the last
// one. An added call of between or chance shifts whatever is drawn after it.
struct Frames : Model {
  std::mt19937 random{7};
  std::vector<ElementId> members;

  double between(double low, double high) { return std::uniform_real_distribution(low, high)(random); }
  bool chance(double share) { return between(0, 1) < share; }
  // Each coordinate misses on its own: with 0.4, an end may be off by 0.4 in x, y and z at once,
  // about 0.69 in all.
  XYZ about(double x, double y, double z, double miss) {
    return {x + between(-miss, miss), y + between(-miss, miss), z + between(-miss, miss)};
  }
  ElementId member(StructuralType type, const XYZ& from, const XYZ& to) {
    const ElementId made = make<FamilyInstance>([&](FamilyInstance& m) {
      m.driver = line(from, to);
      m.structuralType = type;
    });
    // Ids stay in the list when their element is removed, so that an undo can bring it back under
    // the same id. They stand in the order of making.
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
    // There is one more row of columns than bays: three bays give up to 8 columns, 6 beams, 6
    // braces and 3 joists.
    for (int i = 0; i <= bays; ++i)
      for (int j = 0; j <= 1; ++j) {
        if (chance(0.9)) member(StructuralType::Column, XYZ(20 * i, 20 * j, 0), XYZ(20 * i, 20 * j, 12));
        if (i < bays && chance(0.9))
          member(StructuralType::Beam, about(20 * i, 20 * j, 12, 0.4), about(20 * (i + 1), 20 * j, 12, 0.4));
        if (i < bays && chance(0.3))
          member(StructuralType::Brace, about(20 * i, 20 * j, 0.5, 0.4), about(20 * (i + 1), 20 * j, 12, 0.4));
      }
    for (int i = 0; i < bays; ++i) {
      // At least 3 feet from the columns, far more than the 0.4 an end may miss by, so a joist
      // ends along a beam and not beside a column.
      const double x = 20 * i + between(3, 17);
      member(StructuralType::Beam, about(x, 0, 12, 0.4), about(x, 20, 12, 0.4));
    }
  }

  // Coordinates are rounded to thousandths, so 9.7 becomes 9700 and tiny differences of reckoning
  // seldom show. What is compared is the ring, the line and who bears each end.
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
    // One framework has lived through the changes, the other starts from the document as it
    // stands. For a removed member both have to say "none".
    Framework &kept = document.overview<Framework>(), anew(document);
    for (const ElementId id : members) ASSERT_EQ(textOf(kept.find(id)), textOf(anew.find(id))) << when;
  }
};

TEST_F(Frames, KeepWhatTheyWouldWorkOutAnew) {
  // Asked for before anything is built, so the kept framework has to follow the changes instead of
  // reading a finished model.
  document.overview<Framework>();
  for (int round = 0, all = rounds(300); round < all; ++round) {
    members.clear();
    change([&] { build(1 + round % 4); });
    compare("built");
    for (int step = 0; step < 5; ++step) {
      change([&] {
        // The upper bound stays below the size, so cutting off the fraction gives a valid index: 8
        // members draw at most 7.99, which is 7.
        const ElementId id = members[std::size_t(between(0, double(members.size()) - 0.01))];
        const auto* m = document.find<FamilyInstance>(id);
        if (!m) return;
        // One in five is removed. Of the other four fifths, one in five is switched on or off,
        // which makes 16 in 100, and the remaining 64 are moved sideways.
        if (chance(0.2)) document.remove({id});
        else if (chance(0.2)) {
          const auto model = document.edit(*AnalyticalModel::of(*m));
          model->isOff = !model->isOff;
        } else document.edit(*m)->driver = m->driver->transformed(geo::Trf::move({between(-1, 1), between(-1, 1), 0}));
      });
      compare("changed");
      // Undo changes elements without a new edit, and the kept framework has to notice that as
      // well.
      if (chance(0.3)) {
        document.undo();
        compare("undone");
      }
    }
    change([&] {
      // Earlier steps may have removed some, so the list is sifted before the rest is removed for
      // the next round.
      std::vector<ElementId> left;
      for (const ElementId id : members)
        if (document.find(id)) left.push_back(id);
      document.remove(left);
    });
  }
}

// Ends that miss what bears them lie in one node with it. A walk over all lines finds the same ones.
struct Nodes : Frames {
  struct Node {
    Vec at;
    std::vector<ElementId> members;
  };
  // Tests the ends of the lines against every line, without the grid or the boxes that the
  // framework uses. Members are listed in the order of making, which has to be ascending by id,
  // since expectHubs compares the lists in order.
  std::vector<Node> walk(ADocument& d) const {
    std::vector<std::pair<ElementId, geo::Curve>> lines;
    for (const ElementId id : members)
      if (const Stance* stance = d.overview<Framework>().find(id)) lines.emplace_back(id, stance->line);
    std::vector<Node> nodes;
    const auto add = [&](Vec at) {
      // An end near a node already found belongs to it. Without this, two beams that end in one
      // point would give two nodes.
      if (std::any_of(nodes.begin(), nodes.end(), [&](const Node& n) { return geo::near(n.at, at, 1e-4); })) return;
      Node node{at, {}};
      for (const auto& [id, line] : lines)
        if (line.closest(at).distance < 1e-4) node.members.push_back(id);
      if (node.members.size() > 1) nodes.push_back(std::move(node));
    };
    for (const auto& [id, line] : lines) add(line.from()), add(line.to());
    return nodes;
  }
  void expectHubs(ADocument& d, const char* when) const {
    const std::vector<Node> nodes = walk(d);
    std::size_t hubs = 0;
    d.each<Hub>([&](const Hub& hub) {
      const Vec origin = geo::toVec(hub.origin);
      const auto node = std::min_element(nodes.begin(), nodes.end(), [&](const Node& a, const Node& b) {
        return distance(a.at, origin) < distance(b.at, origin);
      });
      // With no nodes at all, min_element gives the end, and the first half of the condition keeps
      // it from being followed.
      ASSERT_TRUE(node != nodes.end() && geo::near(node->at, origin, 1e-4)) << when;
      EXPECT_EQ(std::vector(hub.memberIds.begin(), hub.memberIds.end()), node->members) << when;
      ++hubs;
    });
    // The loop goes from hubs to nodes, so a node without a hub shows up only in the count. The
    // next line keeps an empty frame from passing by comparing nothing with nothing.
    EXPECT_EQ(hubs, nodes.size()) << when;
    EXPECT_GT(hubs, 3U) << when;
  }
  void expectBorne() const {  // who is borne lies on what bears it, unless they bear each other
    Framework& framework = document.overview<Framework>();
    for (const ElementId id : members)
      for (const int end : {0, 1})
        if (const Stance s = *framework.find(id); !s.isInRing && !(s.ends[std::size_t(end)].bearerId == ElementId())) {
          const Vec at = end ? s.line.to() : s.line.from();
          EXPECT_LT(framework.find(s.ends[std::size_t(end)].bearerId)->line.closest(at).distance, 1e-4);
        }
  }
};

TEST_F(Nodes, AreThoseThatAWalkOverAllLinesFinds) {
  document.overview<Framework>();
  // The process number keeps test runs side by side from writing to the same file.
  const std::string path = testing::TempDir() + "nodes" + std::to_string(getpid()) + ".tarsil";
  for (int round = 0, all = rounds(100); round < all && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    members.clear();
    change([&] { build(3); });
    change([&] { Hub::renewAll(document); });
    expectHubs(document, "built");
    expectBorne();
    change([&] {
      const auto& moved = at<FamilyInstance>(members[std::size_t(between(0, double(members.size()) - 0.01))]);
      const Vec by{between(-1, 1), between(-1, 1), between(-0.5, 0.5)};
      document.edit(moved)->driver = moved.driver->transformed(geo::Trf::move(by));
      // Move and hubs share one transaction here, so the document is regenerated in between for
      // the hubs to see the moved member. One undo then takes back both.
      document.regenerate();
      Hub::renewAll(document);
    });
    expectHubs(document, "changed");
    ASSERT_TRUE(document.undo());
    expectHubs(document, "undone");
    if (round % 10 == 0) {  // which takes longest
      DocumentFile::save(document, path);
      ADocument opened(application);
      DocumentFile::open(opened, path);
      expectHubs(opened, "opened");
    }
    change([&] { document.remove(members); });
  }
  std::filesystem::remove(path);
}

// Each ends on the next one, and the last on the first: there, the lines count that the others have by themselves.
TEST_F(Frames, StandInRings) {
  document.overview<Framework>();
  change([&] {
    // Each of the first four stops 0.3 short of the next: this one ends at x = 9.7, and the next
    // runs along x = 10. The fourth ends at y = 0.3, above the first.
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
    // The first four give 1, 2, 3 and 0. The fifth ends at y = 7.7, below the third beam at y = 8,
    // hence index 2.
    EXPECT_EQ(s.ends[1].bearerId, members[std::size_t(i < 4 ? (i + 1) % 4 : 2)]);
  }
  compare("in a ring");
}
