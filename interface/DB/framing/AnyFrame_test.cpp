// Frames of any shape: mirrored, turned and in groups, they are the images of what they were.
#include <random>
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/framingModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;

// Beams and rafters that end at a post, at a ridge, or at each other.
TEST_F(FramingModel, FramesAreTheirImagesInAMirror) {
  // The seed is 9 unless SEED is set in the environment, so a failing round can be run again.
  std::mt19937 random(unsigned(std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 9));
  const auto from = [&](double least, double most) {
    return std::uniform_real_distribution<double>(least, most)(random);
  };
  const auto volumeOf = [&](const Ref<Element>& e) { return volume(as<FamilyInstance>(e)); };
  for (int round = 0, last = Vantrel::rounds(15); round < last; ++round) {
    SCOPED_TRACE(round);
    // Rounds lie 200 apart in y, far more than the reach of a frame, so that members of different
    // rounds do not meet.
    const XYZ top(0, 200.0 * round, 20);
    const std::vector<Ref<Element>> all = changed([&] {
      std::vector<Ref<Element>> made;
      const double first = from(0, 6.28);
      // Host 0 is a post below the joint and 1 a horizontal ridge through it; with 2 the members
      // have only each other to end at.
      const int host = int(random() % 3), count = 2 + int(random() % 3);
      if (host == 0) made.push_back(newBeam(top - XYZ(0, 0, 20), top + XYZ(0, 0, 1), post, StructuralType::Column));
      const XYZ along(-std::sin(first), std::cos(first), 0);
      if (host == 1) made.push_back(newBeam(top - along * 15, top + along * 15));
      for (int i = 0; i < count; ++i) {
        // With three members the step is about 2.09 radians. Each strays by at most 0.2 of a step,
        // so neighbours keep at least 0.6 of a step between them.
        const double angle = first + (i + from(-0.2, 0.2)) * 6.283 / count;
        const XYZ far = top + XYZ(std::cos(angle), std::sin(angle), std::tan(from(-0.6, 0.6))) * 12;
        // Drawn in either direction, so that sometimes end 0 and sometimes end 1 lies at the
        // joint.
        made.push_back(random() % 2 ? newBeam(top, far) : newBeam(far, top));
      }
      return made;
    });
    std::vector<ElementId> ids;
    std::vector<double> volumes;
    const auto members = New<ElementSet>();
    for (const auto& e : all) {
      ids.push_back(e->get_Id());
      volumes.push_back(volumeOf(e));
      members->Insert(e);
    }
    const auto same = [&](const char* when) {
      for (std::size_t i = 0; i < all.size(); ++i) EXPECT_NEAR(volumeOf(all[i]), volumes[i], 1e-5) << when << ' ' << i;
    };
    // The normal has length 1 (0.36 + 0.64), and the plane passes through the joint, so the frame
    // stays within its round.
    changed([&] { ElementTransformUtils::MirrorElements(document, ids, New<Plane>(XYZ(0.6, 0.8, 0), top)); });
    same("mirrored");
    changed([&] { ElementTransformUtils::RotateElements(document, ids, Line::get_Unbound(top, {0, 0, 1}), 0.7); });
    same("turned");
    const auto second = changed([&] {
      const auto group = create->NewGroup(members);
      const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
      const auto placed = create->PlaceGroup(at + XYZ(300, 0, 0), group->get_GroupType());
      // The group placed 300 further along x is mirrored at x = 350, which takes what was at 300
      // to 400.
      ElementTransformUtils::MirrorElement(document, placed->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(350, 0, 0)));
      return placed;
    });
    same("grouped");
    std::vector<double> there;
    for (const Ref<Element>& e : second->get_Members())
      if (as<FamilyInstance>(e)) there.push_back(volumeOf(e));
    // The members of the second group come in no known relation to the order of all, so both lists
    // are sorted and compared by rank.
    std::sort(there.begin(), there.end());
    std::vector<double> here = volumes;
    std::sort(here.begin(), here.end());
    ASSERT_EQ(there.size(), here.size());
    for (std::size_t i = 0; i < here.size(); ++i) EXPECT_NEAR(there[i], here[i], 1e-5) << "in the other place";
  }
}
