// What can be done to tags.
#include "interface/DB/tags/IndependentTag.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// These tags are made with a leader, so the deeds on its elbow and end have something to work on
// from the start.
static Ref<IndependentTag> newTag(Doer& d, const Ref<Element>& of, const XYZ& at) {
  const auto view = d.one<ViewPlan>();
  const auto tag = d.create()->NewTag(view, of, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, at);
  return tag;
}

// It leaves both a tagged wall, which the NewTag deed can pick, and a tag whose leader end is
// free.
static void addTags(Doer& d) {
  const XYZ at = d.plot();
  const auto wall = d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
  newTag(d, wall, at)->set_LeaderEndCondition(LeaderEndCondition::Free);
}

// Numbers picked for the orientation and the end condition are cast straight to their
// enumerations, so the count passed to pick has to match the values there are.
static const Deed toTags[] = {
    {"NewTag",
     [](Doer& d) {
       const auto wall = d.one<Wall>();
       newTag(d, wall, d.point());
     }},
    SETS(IndependentTag, TagOrientation, TagOrientation(d.pick(2))),
    SETS(IndependentTag, TagHeadPosition, d.point()),
    SETS(IndependentTag, HasLeader, d.perhaps()),
    SETS(IndependentTag, LeaderElbow, d.point()),
    SETS(IndependentTag, LeaderEnd, d.point()),
    SETS(IndependentTag, LeaderEndCondition, LeaderEndCondition(d.pick(2))),
};
static const Subject tags("Tags", addTags, toTags);
