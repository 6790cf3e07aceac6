// Random changes in random networks: every joint is closed, or a warning has named it.
#include <random>
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/testing/networkModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Gathers, while a transaction commits, the pairs of elements that one failure message mentions
// together. Each pair is stored in both orders, and each id also with itself, so a lookup need not
// care which side of a joint comes first. A message about 5 and 8 yields (5,5), (5,8), (8,5) and
// (8,8).
struct NamedJoints : IFailuresPreprocessor {
  std::set<std::pair<ElementId, ElementId>> named;
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages()) {
      const std::vector<ElementId> ids = f->GetFailingElementIds();
      for (const ElementId a : ids)
        for (const ElementId b : ids) named.insert({a, b});
    }
    return FailureProcessingResult::Continue;
  }
};

// Grows a random network of one kind of run and then changes it at random. All choices come from
// the one generator, so an extra call of below() anywhere shifts every later choice under the same
// seed.
struct AnyNetwork : NetworkModel {
  std::mt19937 random{7};
  // Yields 0 to n - 1; n must be positive, since the remainder by zero is undefined.
  int below(int n) { return int(random() % unsigned(n)); }

  int kind = 0;  // of all runs of a network
  Ref<MEPCurve> run(const XYZ& from, const XYZ& to) const {
    using namespace Electrical;
    switch (kind) {
      case 0:
        return pipe(from, to);
      case 1:
        return duct(from, to);
      case 2:
        return duct(from, to, "Oval duct");
      case 3:
        return CableTray::Create(document, named<CableTrayType>("Ladder tray")->get_Id(), from, to, level->get_Id());
      default:
        return Conduit::Create(document, named<ConduitType>("Conduit")->get_Id(), from, to, level->get_Id());
    }
  }
  void resize(const Ref<Connector>& end) {
    // A quarter of a foot up to one foot. Round ends take half of it as radius; others change
    // either their width or their height, so their proportions vary too.
    const double size = 0.25 * (1 + below(4));
    if (end->get_Shape() == ConnectorProfileType::RoundProfile) end->set_Radius(size / 2);
    else if (below(2)) end->set_Width(size);
    else end->set_Height(size);
  }

  std::vector<Ref<Element>> pieces() const {
    std::vector<Ref<Element>> all;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<MEPCurve>()) all.push_back(e);
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()) all.push_back(e);
    return all;
  }
  // A tree in a lattice: from each free end some go on, with an elbow, a tee or a union.
  void grow(int runs) {
    const XYZ ways[]{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    std::vector<Ref<Connector>> ends;
    // Lattice points that a run already reaches. Growth avoids them, so the network stays a tree
    // and no two runs end at the same point by chance.
    std::set<std::tuple<int, int, int>> taken;
    // Rounding to whole steps of 20 feet absorbs small errors in the origins: 39.9999 / 20 still
    // gives 2.
    const auto place = [](const XYZ& p) {
      return std::tuple(int(std::lround(p.get_X() / 20)), int(std::lround(p.get_Y() / 20)),
                        int(std::lround(p.get_Z() / 20)));
    };
    // Draws one run of 20 feet, offers its far end for further growth and returns its near end,
    // which the caller must join with a fitting.
    const auto add = [&](const XYZ& from, const XYZ& way) {
      taken.insert(place(from + way * 20));
      const auto made = run(from, from + way * 20);
      ends.push_back(end(made, 1));
      return end(made, 0);
    };
    taken.insert({0, 0, 0});
    add({0, 0, 0}, ways[0]);
    for (int i = 0; i < runs; ++i) {
      if (ends.empty()) return;
      const std::size_t at = std::size_t(below(int(ends.size())));
      const Ref<Connector> from = ends[at];
      // An end is used once. If no neighbouring point is free, it is dropped here and simply
      // remains a free end of the tree.
      ends.erase(ends.begin() + std::ptrdiff_t(at));
      const XYZ corner = from->get_Origin(), along = from->get_CoordinateSystem()->get_BasisZ();
      std::vector<XYZ> free;
      for (const XYZ& way : ways)
        if (!taken.count(place(corner + way * 20))) free.push_back(way);
      if (free.empty()) continue;
      std::shuffle(free.begin(), free.end(), random);
      const auto next = add(corner, free[0]);
      // The connector's Z axis points out of the run, so the product is 1 if the next run goes
      // straight on and 0 if it turns.
      const bool isStraight = along.DotProduct(free[0]) > 0.9;
      if (free.size() > 1 && below(3) == 0 && free[0].DotProduct(free[1]) < 0.1) {
        // A tee needs two of its three ways in one line: the old run with either new one, or the
        // new ones with each other. Three ways at right angles to one another fail this and get an
        // elbow instead. The second run is drawn only once a tee is certain, or it would be left
        // unjoined.
        const bool isTee = isStraight || along.DotProduct(free[1]) > 0.9 || free[0].DotProduct(free[1]) < -0.9;
        if (isTee) {
          create->NewTeeFitting(from, next, add(corner, free[1]));
          continue;
        }
      }
      if (isStraight) create->NewUnionFitting(from, next);
      else create->NewElbowFitting(from, next);
    }
  }
  XYZ step() {
    const double far = 0.5 * (1 + below(8)) * (below(2) ? 1 : -1);
    const int axis = below(3);
    return {axis == 0 ? far : 0, axis == 1 ? far : 0, axis == 2 ? far : 0};
  }
  const char* change(const std::vector<Ref<Element>>& all) {
    const Ref<Element>& e = all[std::size_t(below(int(all.size())))];
    // Six of the ten cases go straight to a plain move, and some others fall through to it. The
    // returned word appears in the message of a failed check.
    switch (below(10)) {
      case 0:
        if (const auto run = as<MEPCurve>(e)) {
          resize(end(run, below(2)));
          return "resized";
        }
        // A fitting has no size of its own to set here, so it takes part in moving several
        // instead.
        [[fallthrough]];
      case 1: {
        std::vector<ElementId> some;
        for (const auto& other : all)
          if (below(3) == 0) some.push_back(other->get_Id());
        if (!some.empty()) ElementTransformUtils::MoveElements(document, some, step());
        return "moved several";
      }
      case 2: {
        const auto box = e->get_BoundingBox(nullptr);
        EXPECT_TRUE(box) << std::string(e->get_Name()) << " has no shape. " << host.journal.back();
        if (!box) return "lost";
        // The axis is vertical through a corner of the box, not its middle, so the piece shifts as
        // well as turns. The angle runs from 0 to 0.5 radians.
        ElementTransformUtils::RotateElement(document, e->get_Id(), Line::get_Unbound(box->get_Min(), {0, 0, 1}),
                                             0.1 * below(6));
        return "turned";
      }
      case 3:
        // One in four of these deletes, thus one change in forty; the others become moves.
        if (below(4) == 0) {
          document->Delete(e);
          return "deleted";
        }
        [[fallthrough]];
      default:
        document->Move(e, step());
        return "moved";
    }
  }
};

TEST_F(AnyNetwork, StaysJoined) {
  const char* const steps = std::getenv("STEPS");
  // The steps are counted over all networks together. At 20 per network, 400 steps need at least
  // 20 networks.
  int left = steps ? std::atoi(steps) : Vantrel::rounds(400), opened = 0, done = 0;
  while (left > 0) {
    document = application->NewProjectDocument("Default");
    level = first<Level>();
    create = document->get_Create();
    const unsigned seed = random();
    // Reseeding with the number that the trace shows lets a single failing network be grown again
    // without those before it.
    random.seed(seed);
    kind = below(5);
    SCOPED_TRACE("seed " + std::to_string(seed) + ", kind " + std::to_string(kind));
    changed([&] { grow(12); });
    // Joints that were open before a step. Only those that are new after it must have been named
    // by a warning.
    Joints known = findOpenJoints();
    ASSERT_TRUE(known.empty());
    for (int i = 0; i < 20 && left > 0; ++i, --left) {
      const auto all = pieces();
      if (all.empty()) break;
      // Taken before the transaction starts, so that an undo can be compared with it.
      const std::string before = pictureOf(document->native());
      const auto warnings = New<NamedJoints>();
      Transaction t(document, "Change");
      t.Start();
      const char* what = "";
      try {
        what = change(all);
      } catch (const ApplicationException&) {
        // A refused change is a valid outcome. It uses up a step but does not count as done, and
        // the joints in known still hold because nothing was kept.
        t.RollBack();
        continue;
      }
      // The preprocessor fills the named pairs during the commit, so they can be read only after
      // it.
      t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(warnings));
      ++done;
      const Joints now = findOpenJoints();
      for (const auto& joint : now)
        if (!known.count(joint)) {
          ++opened;
          EXPECT_TRUE(warnings->named.count(joint)) << what << ", step " << i;
        }
      known = now;
      // On every fifth step, if it altered the picture, undo must restore the old one and redo the
      // new one. The redo also matters for the next step, which goes on from this state and from
      // known.
      if (const std::string after = pictureOf(document->native()); i % 5 == 4 && after != before) {
        document->native().undo();
        EXPECT_TRUE(pictureOf(document->native()) == before) << what << ", step " << i;
        document->native().redo();
        EXPECT_TRUE(pictureOf(document->native()) == after) << what << ", step " << i;
      }
    }
    document->Close(false);
  }
  document = newProject();
  // Counts joints, not steps, so one change may add several. After 400 changes that went through,
  // at most 79 may have opened.
  EXPECT_LT(opened, done / 5) << "runs that are turned at a tee, say, cannot stay joined; nearly all others do";
}
