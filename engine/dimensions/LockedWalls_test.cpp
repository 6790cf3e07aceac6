// Locks on walls, whose ends follow from the walls beside them: each holds, or a warning names it, and nobody is kept
// from work by what stood in the model before.
#include <random>
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/dimensions/fitting.h"
#include "engine/dimensions/kinds.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/openings/openings.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/feature.h"
#include "engine/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
using geo::Role;

struct Naming final : IFailuresPreprocessor {  // the elements that failures were about
  // Both sets and the text grow over all transactions of a test, so a test empties what it wants
  // to look at afresh.
  kvx::set<ElementId> warned, refused;
  std::string text;
  Tarsil::DB::FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    for (const auto& f : failures.getFailureMessages()) {
      for (ElementId id : f->getFailingElements())
        (f->getSeverity() == Tarsil::DB::FailureSeverity::Warning ? warned : refused).insert(id);
      text += f->getDescriptionText() + "\n";
    }
    return Tarsil::DB::FailureProcessingResult::Continue;
  }
};

static geo::Origin faceOf(Role role) { return {{}, 0, 0, role, -1}; }

struct LockedWalls : Model {
  RefPtr<Naming> named{new Naming};

  TransactionStatus changed(auto f) { return changed(document, f); }
  TransactionStatus changed(ADocument& d, auto f) {
    Transaction t(d, "Change");
    t.start();
    f();
    FailureHandlingOptions options;
    options.failuresPreprocessor = named;
    return t.commit(options);
  }
  // Without a type it takes the one of the model, which all such walls share: a change of its
  // layers reaches each of them.
  ElementId build(const XYZ& from, const XYZ& to, ElementId ofType = {}) {
    return make<VWall>([&](VWall& w) {
      w.axis = line(from, to);
      w.typeId = ofType == ElementId() ? type : ofType;
      w.levelId = level;
    });
  }
  ElementId grid(double x) { return Grid::create(document, *line({x, -50, 0}, {x, 50, 0})); }
  static geo::Reference end(ElementId wall, Role role = Role::end) { return {{wall}, geo::Name{faceOf(role), {}, {}}}; }
  static geo::Reference side(ElementId wall, Role role = Role::front) {
    return {{wall}, geo::Name{faceOf(role), {}, {}}};
  }
  std::vector<geo::Reference> sidesOf(ElementId hole) {  // faces of the wall around it
    std::vector<geo::Reference> all;
    const ElementId wall = at<WallRectOpening>(hole).hostId;
    // Faces that the hole has cut bear it as their source. Without a solid the list stays empty,
    // so the wall has to be regenerated before anyone asks.
    const geo::SolidPtr solid = at<VWall>(wall).getSolid();
    for (int f = 0; solid && f < solid->faces(); ++f)
      if (const geo::Reference face{{wall}, nameOfFace(*solid, f)}; face.name && face.name->face.source == hole)
        all.push_back(face);
    return all;
  }
  // Invalid: it cannot be measured so.
  ElementId lock(const geo::Reference& a, const geo::Reference& b, const geo::Vec& along = {1, 0, 0}) {
    // Walls built just before in the same transaction are brought up to date first, so that their
    // faces can be found.
    if (document.regenerate() != Err::None) return {};
    const ElementId id = LinearDimString::create(document, {{}, along}, {a, b}, {});
    // Created free and locked afterwards, so the kept distance is the one measured at this moment.
    if (!(id == ElementId())) document.edit(at<LinearDimString>(id))->setSegLocked(0, true);
    return id;
  }
  static double missing(const Dimension& d) {
    // The kept distance has a sign and the value has none: 20 against -20 misses by 0. Without a
    // value it misses by about 1e9, so what cannot be measured does not pass as held.
    return std::abs(d.getSegValue(0).value_or(1e9) - std::abs(d.witnesses[0].distance));
  }
  bool holds(ElementId id) { return missing(at<Dimension>(id)) < 1e-6; }
  void move(ElementId id, const XYZ& by) { ElementTransformUtils::moveElements(document, std::vector{id}, by); }

  // Opened again, it takes a level.
  void checkFile(const std::string& when) {
    ADocument& again = application.newDocument();
    DocumentFile::openImage(again, DocumentFile::image(document));
    // A new level has nothing to do with the walls, yet it has to be committed in the opened copy
    // even if a lock does not fit there.
    EXPECT_EQ(changed(again, [&] { again.add<Level>()->name = "Next"; }), TransactionStatus::Committed) << when << "\n"
                                                                                                        << named->text;
    eachLock(again, [&](const Dimension& d) {
      EXPECT_TRUE(missing(d) < 1e-6 || d.isKnownNotToFit) << when << ": " << d.id().get_IntegerValue();
    });
    application.closeDocument(again);
  }
  static void eachLock(ADocument& d, auto f) {
    d.each<Dimension>([&](const Dimension& dimension) {
      // Equal dimensions count as well as locked ones, and so do labelled ones that do not merely
      // report.
      if (dimension.holds()) f(dimension);
    });
  }
};

// The end of a wall is locked to one far away. Whatever happens to its neighbour, the lock holds, other work goes on,
// and both walls can be moved.
TEST_F(LockedWalls, AnEndHoldsWhateverItsNeighbourDoes) {
  // Each change meets each corner below: 7 by 6 gives 42 runs, all in the same document.
  const struct {
    const char* name;
    std::function<void(LockedWalls&, ElementId wall, ElementId neighbour)> change;
  } cases[] = {
      {"nothing", [](LockedWalls&, ElementId, ElementId) {}},
      {"a thicker type",
       [](LockedWalls& m, ElementId, ElementId neighbour) {
         // Only the neighbour takes this type; the next case thickens the wall, the neighbour and
         // the far wall at once, as they share one type.
         const ElementId thick = m.make<WallType>([](WallType& w) { w.name = "Thick", w.layers = {{2, {}}}; });
         m.document.edit(m.at<VWall>(neighbour))->typeId = thick;
       }},
      {"the type gets thicker",
       [](LockedWalls& m, ElementId, ElementId) {
         m.document.edit(m.at<WallType>(m.type))->layers = {{2, {}}};
       }},
      {"it moves away",
       [](LockedWalls& m, ElementId, ElementId neighbour) {
         m.move(neighbour, {3, 0, 0});
       }},
      {"it goes", [](LockedWalls& m, ElementId, ElementId neighbour) { m.document.remove({neighbour}); }},
      {"a third one comes",
       [](LockedWalls& m, ElementId, ElementId) {
         m.build({20, 0, 0}, {20, -10, 0});
       }},
      {"a third one comes at a slant",
       [](LockedWalls& m, ElementId, ElementId) {
         m.build({20, 0, 0}, {27, -9, 0});
       }},
  };
  // The wall ends at (20, 0). The free neighbour starts 30 away from there, the next three start
  // at this point, and the passing ones have it as their middle: from (16, -8) to (24, 8) that is
  // (20, 0).
  const struct {
    const char* name;
    XYZ from, to;  // of the neighbour
  } corners[] = {
      {"free", {20, 30, 0}, {20, 40, 0}},   {"square", {20, 0, 0}, {20, 10, 0}},
      {"slanted", {20, 0, 0}, {26, 9, 0}},  {"sharp", {20, 0, 0}, {12, 9, 0}},
      {"passing", {20, -9, 0}, {20, 9, 0}}, {"passing askew", {16, -8, 0}, {24, 8, 0}},
  };
  for (const auto& corner : corners)
    for (const auto& c : cases) {
      SCOPED_TRACE(std::string(corner.name) + ", " + c.name);
      ElementId wall, neighbour, far, held;
      // The undo list is the way back: what a case commits lies above this count and is undone at
      // its end, so the next one starts without its walls.
      const std::size_t before = document.undoNames().size();
      ASSERT_EQ(changed([&] {
                  wall = build({0, 0, 0}, {20, 0, 0});
                  neighbour = build(corner.from, corner.to);
                  far = build({60, -10, 0}, {60, 10, 0});
                }),
                TransactionStatus::Committed);
      named->refused = {};
      ASSERT_EQ(changed([&] { held = lock(end(wall), side(far)); }), TransactionStatus::Committed);
      if (!(held == ElementId())) {  // what leans cannot be measured when the dimension is made
        EXPECT_EQ(changed([&] { c.change(*this, wall, neighbour); }), TransactionStatus::Committed) << named->text;
        EXPECT_TRUE(holds(held));
        checkFile("after the change");
        // The second move starts where the first ended: the far wall goes from 60 to 65 and then
        // to 58, so the lock is tried in both directions.
        for (const double by : {5.0, -7.0}) {
          EXPECT_EQ(changed([&] { move(far, {by, 0, 0}); }), TransactionStatus::Committed) << named->text;
          EXPECT_TRUE(holds(held)) << by << ": " << missing(at<Dimension>(held));
        }
        EXPECT_EQ(changed([&] { build({-40, 0, 0}, {-40, 10, 0}); }), TransactionStatus::Committed);
        checkFile("after its moves");
      }
      named->text.clear();
      while (document.undoNames().size() > before) document.undo();
    }
}

// A corner is closed at a locked end that leans afterwards.
TEST_F(LockedWalls, ACornerCanBeClosedAtALockedEnd) {
  // One corner is square, one leans away from the wall, and one leans back along it on its other
  // side.
  for (const XYZ& to : {XYZ(20, 10, 0), XYZ(27, 10, 0), XYZ(13, -10, 0)}) {
    ElementId wall, far, held;
    ASSERT_EQ(changed([&] {
                wall = build({0, 0, 0}, {20, 0, 0}), far = build({60, -10, 0}, {60, 10, 0});
                held = lock(end(wall), side(far));
              }),
              TransactionStatus::Committed);
    ASSERT_EQ(changed([&] { build({20, 0, 0}, to); }), TransactionStatus::Committed) << named->text;
    EXPECT_TRUE(holds(held));
    checkFile("closed");
    ASSERT_EQ(changed([&] { move(far, {4, 0, 0}); }), TransactionStatus::Committed) << named->text;
    EXPECT_TRUE(holds(held));
    // Three transactions were committed here: the walls with the lock, the corner, the move.
    // checkFile changes a document of its own and adds none to this list.
    for (int i = 0; i < 3; ++i) document.undo();
    EXPECT_EQ(document.find(held), nullptr);
  }
}

// Nothing would be left of the second wall: that is refused, and said.
TEST_F(LockedWalls, AnEndNeverGivesWayByItsWholeWall) {
  ElementId first, second, held;
  ASSERT_EQ(changed([&] {
              first = build({0, 0, 0}, {20, 0, 0}), second = build({40, 5, 0}, {80, 5, 0});
              held = lock(end(first), end(second, Role::start));
            }),
            TransactionStatus::Committed);
  EXPECT_EQ(*at<Dimension>(held).getSegValue(0), 20);
  // The first end would come to 60 or 70 and push the second start to 80 or 90, while that wall
  // ends at 80: no length is left, or less than none. The rollback puts the first wall back, so
  // both moves start from 20.
  for (const double by : {40.0, 50.0}) {
    named->refused = {};
    EXPECT_EQ(changed([&] { move(first, {by, 0, 0}); }), TransactionStatus::RolledBack);
    EXPECT_TRUE(named->refused.find(held) != named->refused.end()) << named->text;
    EXPECT_TRUE(holds(held));
  }
  // The end comes to 50 and the start to 70. Only the start gives way: the other end stays at 80,
  // and 10 remain.
  EXPECT_EQ(changed([&] { move(first, {30, 0, 0}); }), TransactionStatus::Committed);
  EXPECT_NEAR(at<VWall>(second).axis->from().x, 70, 1e-9);
  EXPECT_NEAR(at<VWall>(second).axis->to().x, 80, 1e-9);
}

// Who holds the side of a hole holds what made it.
TEST_F(LockedWalls, HolesGoByThemselves) {
  ElementId wall, first, second, line, one, two;
  ASSERT_EQ(changed([&] {
              wall = build({0, 0, 0}, {60, 0, 0});
              const auto& host = at<VWall>(wall);
              document.regenerate();
              first = WallRectOpening::create(document, host, {10, 0, 1}, {13, 0, 7});
              second = WallRectOpening::create(document, host, {20, 0, 1}, {23, 0, 7});
              line = grid(5);
            }),
            TransactionStatus::Committed);
  // Finds a side by where it stands along x; faces without such a position are passed over. If
  // none fits, the reference is empty.
  const auto sideOf = [&](ElementId hole, double x) {
    // The fixture's at needs this-> here, as the position found takes the same name.
    for (const geo::Reference& side : sidesOf(hole))
      if (const auto at = this->at<VWall>(wall).getFeature(side).position({1, 0, 0}); at && std::abs(*at - x) < 1e-6)
        return side;
    return geo::Reference();
  };
  ASSERT_EQ(changed([&] {
              // The line stands at 5, the first hole reaches from 10 to 13 and the second starts
              // at 20: the locks keep 5 and 7.
              one = lock({{line}, {}}, sideOf(first, 10));
              two = lock(sideOf(first, 13), sideOf(second, 20));
            }),
            TransactionStatus::Committed);
  // Expects the first hole at x, the second at y and the start of the wall at z, all of them
  // places along the x axis.
  const auto stands = [&](double x, double y, double z) {
    EXPECT_NEAR(at<WallRectOpening>(first).getCorners()[0].x, x, 1e-6);
    EXPECT_NEAR(at<WallRectOpening>(second).getCorners()[0].x, y, 1e-6);
    EXPECT_NEAR(at<VWall>(wall).axis->from().x, z, 1e-6);
    EXPECT_TRUE(holds(one) && holds(two));
  };
  stands(10, 20, 0);
  ASSERT_EQ(changed([&] { move(line, {2, 0, 0}); }), TransactionStatus::Committed) << named->text;
  // The line is at 7 now: 7 + 5 gives 12, and 12 + 3 + 7 gives 22, with 3 for the width of the
  // first hole.
  stands(12, 22, 0);
  ASSERT_EQ(changed([&] { move(second, {3, 0, 0}); }), TransactionStatus::Committed) << named->text;
  // It works backwards, too: the second hole at 25 puts the first at 25 - 7 - 3, and the line has
  // to come to 10. The wall stays.
  stands(15, 25, 0);
  ASSERT_EQ(changed([&] { move(wall, {1, 0, 0}); }), TransactionStatus::Committed) << named->text;
  EXPECT_TRUE(holds(one) && holds(two));
}

// As a file may bring it that others have written.
TEST_F(LockedWalls, WhatDoesNotFitAfterOpeningKeepsNobodyFromWork) {
  ElementId first, second, held;
  ASSERT_EQ(changed([&] {
              first = grid(0), second = grid(10);
              held = lock({{first}, {}}, {{second}, {}});
            }),
            TransactionStatus::Committed);
  ADocument& again = application.newDocument();
  {
    Transaction t(document, "t");
    t.start();
    // Changed only for the image and rolled back: the copy gets grids 10 apart with a lock that
    // wants 7, while the document stays as it was.
    document.edit(at<Dimension>(held))->witnesses[0].distance = 7;
    const std::string image = DocumentFile::image(document);
    t.rollBack();
    DocumentFile::openImage(again, image);
  }
  const auto& d = again.at<Dimension>(held);
  EXPECT_TRUE(d.isKnownNotToFit);
  EXPECT_EQ(changed(again, [&] { again.add<Level>()->name = "Next"; }), TransactionStatus::Committed);
  // The level goes through, and the lock is named in a warning though the change did not touch it.
  EXPECT_TRUE(named->warned.find(held) != named->warned.end());
  named->warned = {};
  const auto shift = [&](double by) {
    return changed(again, [&] { ElementTransformUtils::moveElements(again, std::vector{second}, XYZ(by, 0, 0)); });
  };
  // Now they are 9 apart, which still does not fit 7.
  EXPECT_EQ(shift(-1), TransactionStatus::Committed);
  EXPECT_EQ(again.at<Grid>(first).line->from().x, 0) << "nothing is moved for it";
  EXPECT_TRUE(named->warned.empty()) << "once is enough";
  // Now they are 7 apart, and the lock holds from here on. The last move takes the second grid to
  // 12, so the first has to follow to 12 - 7.
  EXPECT_EQ(shift(-2), TransactionStatus::Committed);
  EXPECT_EQ(shift(5), TransactionStatus::Committed);
  EXPECT_NEAR(again.at<Grid>(first).line->from().x, 5, 1e-9) << "it fits again, and holds";
}

// Corners, crossings and walls on each other come by themselves on a grid of 10 feet.
TEST_F(LockedWalls, AnyHistoryHoldsOrSaysSo) {
  ElementId thick;
  // Made before the undo list is counted, so no seed undoes it.
  changed([&] { thick = make<WallType>([](WallType& w) { w.name = "Thick", w.layers = {{2, {}}}; }); });
  int refused = 0, locks = 0;
  // With SEED set, one round is run alone to look into its story; a number that is not below last
  // runs none.
  const char* const only = std::getenv("SEED");
  const unsigned last = unsigned(rounds(40));
  for (unsigned seed = only ? unsigned(std::atoi(only)) : 0; seed < last; ++seed) {
    std::mt19937 random(seed);
    // A plain remainder instead of a distribution, whose results may differ from one standard
    // library to another. The count must not be 0.
    const auto any = [&](int count) { return int(random() % unsigned(count)); };
    const std::size_t before = document.undoNames().size();
    std::string story;
    for (int step = 0; step < 14; ++step) {
      // Gathered anew at each step, since the step before may have deleted some or been rolled
      // back.
      std::vector<ElementId> walls, grids, holes;  // planes are among the grids
      document.each<VWall>([&](const VWall& e) { walls.push_back(e.id()); });
      document.each<Grid>([&](const Grid& e) { grids.push_back(e.id()); });
      document.each<RefPlane>([&](const RefPlane& e) { grids.push_back(e.id()); });
      document.each<WallRectOpening>([&](const WallRectOpening& e) { holes.push_back(e.id()); });
      const auto one = [&](const std::vector<ElementId>& of) { return of[std::size_t(any(int(of.size())))]; };
      // With fewer than three walls it only builds. After that, of 12 numbers 3 build, 1 adds a
      // grid, plane or hole, 1 changes a type or deletes, 2 move and 5 lock.
      const int deed = walls.size() < 3 ? 0 : any(12);
      const std::size_t known = document.undoNames().size();
      named->refused = {};
      const TransactionStatus status = changed([&] {
        try {
          if (deed < 3) {
            const XYZ from(10 * any(4), 10 * any(4), 0), slanted(10 * (any(5) - 2), 10 * (any(5) - 2), 0);
            // One in four ways is taken from both random parts and may slant; the others go along
            // x or y. Each of them may come out as zero, and then nothing is built.
            const XYZ way = any(4) == 0 ? slanted : any(2) ? XYZ(slanted.get_X(), 0, 0) : XYZ(0, slanted.get_Y(), 0);
            story += " build" + from.ToString() + way.ToString();
            if (way.GetLength() > 0) build(from, from + way);
          } else if (deed == 3) {
            // From 3 to 43 in steps of 10, so it starts 3 off the places where walls are built.
            const double x = 10 * any(5) + 3;
            const int what = any(3);
            story += what == 0 ? " grid" : what == 1 ? " plane" : " hole";
            if (what == 0) grid(x);
            else if (what == 1) RefPlane::create(document, {x, -50, 0}, {x, 50, 0}, {0, 0, 1});
            else {
              const auto& host = at<VWall>(one(walls));
              document.regenerate();
              const geo::Vec from = host.axis->from(), way = host.axis->to() - from;
              // In a wall from 0 to 20 the hole reaches from 6 to 12, and it is 5 high.
              WallRectOpening::create(document, host, from + way * 0.3, from + way * 0.6 + geo::Vec{0, 0, 5});
            }
          } else if (deed == 4 && any(2)) {
            const ElementId other = one(walls);
            story += " another type of " + std::to_string(other.get_IntegerValue());
            document.edit(at<VWall>(other))->typeId = at<VWall>(other).typeId == type ? thick : type;
          } else if (deed == 4) {
            const ElementId gone = one(walls);
            story += " delete " + std::to_string(gone.get_IntegerValue());
            document.remove({gone});
          } else if (deed < 7) {
            const ElementId id = grids.empty() || any(4) ? one(walls) : one(grids);
            const XYZ by(10 * (any(3) - 1), 10 * (any(3) - 1), 0);
            story += " move " + std::to_string(id.get_IntegerValue()) + by.ToString();
            move(id, by);
          } else {
            // sidesOf reads the solid of a wall, which has to be up to date before parts are
            // picked.
            document.regenerate();
            const auto part = [&](ElementId id) {
              const auto named = [&](const geo::Origin& a, const geo::Origin& b = {}) {
                // An edge is named by its two faces in sorted order, so it has one name whichever
                // of them is given first.
                const bool isEdge = b.role != Role::none;
                return geo::Reference{{id},
                                      isEdge ? geo::Name{std::min(a, b), std::max(a, b), {}} : geo::Name{a, {}, {}}};
              };
              const Role tip = any(2) ? Role::start : Role::end, face = any(2) ? Role::front : Role::back;
              if (!holes.empty() && any(4) == 0) {
                const auto sides = sidesOf(one(holes));
                // Without any side left, a part of the wall is taken instead.
                if (!sides.empty()) return sides[std::size_t(any(int(sides.size())))];
              }
              // The fifth choice needs a grid, so it is drawn only when there is one. Like the
              // side of a hole, it need not belong to the wall asked for.
              switch (any(grids.empty() ? 4 : 5)) {
                case 0:
                  return named(faceOf(face));
                case 1:
                  return named(faceOf(tip), faceOf(face));
                case 2:
                  return geo::Reference{{id}, {}};
                case 3:
                  return named(faceOf(tip));
                default:
                  return geo::Reference{{one(grids)}, {}};
              }
            };
            ElementId a, b, made;
            // The same wall drawn twice uses up a try as well. After 30 the step may end without a
            // lock, and then made is still invalid.
            for (int tries = 0; tries < 30 && made == ElementId(); ++tries) {  // most are not parallel
              a = one(walls), b = one(walls);
              if (a == b) continue;
              made = lock(part(a), part(b), any(2) ? geo::Vec{1, 0, 0} : geo::Vec{0, 1, 0});
            }
            story += " lock " + std::to_string(made.get_IntegerValue()) + " of " +
                     std::to_string(a.get_IntegerValue()) + " and " + std::to_string(b.get_IntegerValue());
            locks += !(made == ElementId());
          }
        } catch (const ApplicationException&) { story += " (refused)"; }
      });
      if (status != TransactionStatus::Committed) ++refused, story += " (rolled back)";
      // A rollback has to say whom it is about: at least one element must be named.
      if (status != TransactionStatus::Committed) { EXPECT_FALSE(named->refused.empty()) << seed << ":" << story; }
      // A step may leave one entry in the undo list at most, whatever else was moved to keep the
      // locks.
      if (status == TransactionStatus::Committed && document.undoNames().size() > known + 1) ADD_FAILURE();
      eachLock(document, [&](const Dimension& d) {
        EXPECT_TRUE(missing(d) < 1e-6 || d.isKnownNotToFit)
            << seed << ":" << story << ": " << d.id().get_IntegerValue() << " misses " << missing(d);
      });
      checkFile(std::to_string(seed) + ":" + story);
      if (HasFailure()) break;
    }
    while (document.undoNames().size() > before) ASSERT_TRUE(document.undo());
    if (HasFailure() || only) break;
  }
  if (only) return;
  // Guards against a test that tries nothing: 40 seeds need more than 40 locks, and with 48 locks
  // fewer than 12 steps may be rolled back.
  EXPECT_GT(locks, int(last));
  EXPECT_LT(refused, locks / 4);
}
