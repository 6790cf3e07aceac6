// The members of CompoundStructure that are about regions, and about profiles along walls.
#include "engine/hosts/CompoundStructure.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"

namespace Vantrel::Tarsil::DB {

using eng::LayerRegions;
using Segment = LayerRegions::Segment;
using Exceptions::ArgumentOutOfRangeException;

// The cross-section of a layered structure is read and changed here as regions that belong to
// layers, with segments between them, and as a list of profiles that run along walls. Queries ask
// the engine's structure for its regions and work on what they get; changes to regions go through
// changeRegions, whose callback does the work and gives the result. Arguments are checked before
// anything is changed. A region number of 0 means that there is none. A segment's number is its
// position in getSegments, so numbers must be asked for again after regions have changed.
static geo::Vec2 planePoint(const UV& p) { return {p.get_U(), p.get_V()}; }
// A value outside the enumeration is refused first, since the comparison alone would take it for
// horizontal.
static bool isUpright(RectangularGridSegmentOrientation direction) {
  requireMember(direction, "splitDirection");
  return direction == RectangularGridSegmentOrientation::Vertical;
}

// Refuses a region that there is not.
static LayerRegions regionsWith(const CompoundStructure* structure, int regionId) {
  // The regions that were checked are also those returned, so a caller reads from the same state.
  // Callers that go on to change something use this for the exception alone.
  LayerRegions all = engine(structure).getRegions();
  if (!all.has(regionId)) throw ArgumentOutOfRangeException("regionId", "There is no such region.");
  return all;
}
// Turns a number into the segment at that position. The negative case must be ruled out before the
// cast to an unsigned index.
static Segment segmentOf(const LayerRegions& regions, int segmentId) {
  const std::vector<Segment> all = regions.getSegments();
  if (segmentId < 0 || segmentId >= int(all.size()))
    throw ArgumentOutOfRangeException("segmentId", "There is no such segment.");
  return all[std::size_t(segmentId)];
}
static void requireLayer(const CompoundStructure* structure, int layerIdx, const char* name) {
  if (layerIdx < 0 || layerIdx >= structure->get_LayerCount())
    throw ArgumentOutOfRangeException(name, "There is no such layer.");
}
// The condition is written as a negation so that NaN, for which both comparisons are false, is
// refused too. The least height itself is not enough: with a least of 5, a height of 5 is refused
// and 5.1 is taken.
static void requireHeight(double height, double least, const char* name) {
  if (!(height > least && height <= geo::kFarthest))
    throw ArgumentOutOfRangeException(name, "The regions have no room in this height.");
}

// --- as a whole

bool CompoundStructure::get_IsVerticallyCompound() const { return get<&eng::CompoundStructure::isVertical>(this); }
bool CompoundStructure::IsVerticallyHomogeneous() const { return get<&eng::CompoundStructure::isHomogeneous>(this); }
double CompoundStructure::get_SampleHeight() const {
  return call([&] { return engine(this).section.sampleHeight; });
}
void CompoundStructure::set_SampleHeight(double newSampleHeight) {
  call([&] {
    requireHeight(newSampleHeight, get_MinimumSampleHeight(), "newSampleHeight");
    engine(this).setSampleHeight(newSampleHeight);
  });
}
double CompoundStructure::get_MinimumSampleHeight() const {
  // Worked out from the regions and the present cutoff at each call, so an earlier answer may no
  // longer hold once either has changed.
  return call([&] { return engine(this).getRegions().leastHeight(engine(this).section.cutoff); });
}
double CompoundStructure::get_CutoffHeight() const {
  return call([&] { return engine(this).section.cutoff; });
}
void CompoundStructure::set_CutoffHeight(double cutOffHeight) {
  call([&] {
    // Both ends are allowed, 0 and the sample height itself; NaN fails the test and is refused.
    if (!(cutOffHeight >= 0 && cutOffHeight <= get_SampleHeight()))
      throw ArgumentOutOfRangeException("cutOffHeight", "It must lie within the sample height.");
    engine(this).section.cutoff = cutOffHeight;
  });
}
// Gives the layers of a wall of this height as they are met at one distance above its base. The
// distance need only be finite, so it may be negative or lie above the wall, while the height must
// be more than 0. The result is a copy, and changing it leaves this structure as it is.
Ref<CompoundStructure> CompoundStructure::GetSimpleCompoundStructure(double wallHeight, double distAboveBase) const {
  return call([&] {
    requireHeight(wallHeight, 0, "wallHeight");
    requireFinite(distAboveBase, "Value is not a finite number.", "distAboveBase");
    return copyOut<CompoundStructure>(engine(this).at(distAboveBase, wallHeight));
  });
}

// --- regions

CompoundStructure::Numbers CompoundStructure::GetRegionIds() const {
  return call([&] {
    Numbers ids;
    for (const LayerRegions::Region& r : engine(this).getRegions().regions) ids.push_back(r.id);
    return ids;
  });
}
bool CompoundStructure::IsValidRegionId(int regionId) const {
  return call([&] { return engine(this).getRegions().has(regionId); });
}
bool CompoundStructure::IsSimpleRegion(int regionId) const {
  return call([&] {
    // Simple means one piece without holes. An L-shaped region passes; one that surrounds another,
    // or has two separate pieces, does not.
    const std::vector<geo::Region> outline = regionsWith(this, regionId).getOutline(regionId);
    return outline.size() == 1 && outline[0].holes.empty();
  });
}
bool CompoundStructure::IsRectangularRegion(int regionId) const {
  return call([&] { return regionsWith(this, regionId).isRectangular(regionId); });
}
Ref<BoundingBoxUV> CompoundStructure::GetRegionEnvelope(int regionId) const {
  return call([&] {
    const auto [min, max] = regionsWith(this, regionId).getEnvelope(regionId);
    return New<BoundingBoxUV>(min.u, min.v, max.u, max.v);
  });
}
double CompoundStructure::GetWidth(int regionId) const {
  return call([&] {
    // The width is that of the envelope. A region that is 0.5 wide at its foot and 0.2 above, both
    // from the same side, has a width of 0.5.
    const auto [min, max] = regionsWith(this, regionId).getEnvelope(regionId);
    return max.u - min.u;
  });
}
bool CompoundStructure::ChangeRegionWidth(int regionId, double newWidth) {
  return call([&] {
    // Called for its exception only. Whether the width could be changed is told by the result of
    // setWidth, so a width that does not fit gives false and an unknown region throws.
    regionsWith(this, regionId);
    return engine(this).changeRegions([&](LayerRegions& all) { return all.setWidth(regionId, newWidth); });
  });
}
CompoundStructure::Numbers CompoundStructure::GetRegionsAlongLevel(double height) const {
  return call([&] {
    const LayerRegions all = engine(this).getRegions();
    // A height outside the regions, or NaN, gives an empty list and no exception. Both the foot
    // and the very top count as inside.
    return height >= 0 && height <= all.height() ? all.getRow(all.rowAt(height)) : Numbers();
  });
}

// A layer that exists but has no region gives an empty list; a layer that does not exist is
// refused.
CompoundStructure::Numbers CompoundStructure::GetRegionsAssociatedToLayer(int layerIdx) const {
  return call([&] {
    requireLayer(this, layerIdx, "layerIdx");
    Numbers ids;
    for (const LayerRegions::Region& r : engine(this).getRegions().regions)
      if (r.layer == layerIdx) ids.push_back(r.id);
    return ids;
  });
}
int CompoundStructure::GetLayerAssociatedToRegion(int regionId) const {
  return call([&] { return regionsWith(this, regionId).layerOf(regionId); });
}
// Both numbers are checked before the regions are touched, so a wrong layer index changes nothing.
void CompoundStructure::AssociateRegionWithLayer(int regionId, int layerIdx) {
  call([&] {
    regionsWith(this, regionId);
    requireLayer(this, layerIdx, "layerIdx");
    engine(this).changeRegions([&](LayerRegions& all) {
      for (LayerRegions::Region& r : all.regions)
        if (r.id == regionId) r.layer = layerIdx;
      return true;
    });
  });
}

int CompoundStructure::SplitRegion(const UV& gridUV, RectangularGridSegmentOrientation splitDirection) {
  // Takes the number of the new segment, which this shorter form does not hand on.
  int segment;
  return call([&](const UV& at) { return SplitRegion(at, splitDirection, segment); }, ARG(gridUV));
}
int CompoundStructure::SplitRegion(const UV& gridUV, RectangularGridSegmentOrientation splitDirection,
                                   int& newSegmentId) {
  return call(
      [&](const UV& at) {
        // The direction is looked at before the structure is changed, so an invalid one leaves the
        // regions whole.
        const bool upright = isUpright(splitDirection);
        // The result is the number of the region that the cut has made, or 0 if no region lies at
        // the point.
        const int made = engine(this).changeRegions(
            [&](LayerRegions& all) { return all.split(planePoint(at), upright); });
        if (!made) throw Exceptions::ArgumentException("There is no region to be split there.", "gridUV");
        // Asked for after the split, because the cut has shifted positions in the list.
        const std::vector<Segment> all = engine(this).getRegions().getSegments();
        // The new region lies after the cut, so the cut is a segment of the chosen direction with
        // that region behind it. For an upright cut through (0.3, 2) the stretch from s.from to
        // s.to must also hold v = 2, as several segments can border on the same region.
        const auto cut = std::find_if(all.begin(), all.end(), [&](const Segment& s) {
          const double along = upright ? at.get_V() : at.get_U();
          return s.after == made && s.upright == upright && s.from <= along && along <= s.to;
        });
        newSegmentId = int(cut - all.begin());
        return made;
      },
      ARG(gridUV));
}
// Finds the region at a point and the two segments between which a cut in the given direction
// would run there, without making the cut. A side on which no segment is found gives -1.
int CompoundStructure::FindEnclosingRegionAndSegments(const UV& gridUV,
                                                      RectangularGridSegmentOrientation splitDirection, int& segmentId1,
                                                      int& segmentId2) const {
  return call(
      [&](const UV& at) {
        const bool upright = isUpright(splitDirection);
        const LayerRegions regions = engine(this).getRegions();
        const int region = regions.find(planePoint(at));
        if (!region) throw Exceptions::ArgumentException("There is no region.", "gridUV");
        // A cut meets segments of the other direction. For an upright one at (0.3, 1.5) in a
        // region from v = 0 to v = 4, the level segments that span u = 0.3 count: the one at 0
        // becomes the first and the one at 4 the second.
        const double across = upright ? at.get_U() : at.get_V(), along = upright ? at.get_V() : at.get_U();
        int first = -1, second = -1;  // the nearest on both sides; they come in the order in which they lie
        const std::vector<Segment> all = regions.getSegments();
        for (int i = 0; i < int(all.size()); ++i) {
          const Segment& s = all[std::size_t(i)];
          // The stretch includes its start but not its end. With segments from 0 to 0.3 and from
          // 0.3 to 0.6, a point at 0.3 belongs to the second alone.
          if (s.upright == upright || across < s.from || across >= s.to) continue;
          // Later hits overwrite the first segment while the second keeps its earliest hit, which
          // makes both the nearest ones.
          if (s.after == region && s.at <= along) first = i;
          if (s.before == region && s.at > along && second < 0) second = i;
        }
        segmentId1 = first, segmentId2 = second;
        return region;
      },
      ARG(gridUV));
}

CompoundStructure::Numbers CompoundStructure::GetExtendableRegionIds(bool top) const {
  return call([&] { return published(top ? engine(this).section.atTop : engine(this).section.atFoot); });
}
void CompoundStructure::SetExtendableRegionIds(bool top, const Numbers& regionIds) {
  call([&] {
    const LayerRegions all = engine(this).getRegions();
    // Rows count from the foot, so the last is the top one. Without regions there is no row to ask
    // for, and any id is then refused. An empty list of ids passes and clears what was set.
    const Numbers there = all.isEmpty() ? Numbers() : all.getRow(top ? all.rows() - 1 : 0);
    for (const int id : regionIds)
      if (std::find(there.begin(), there.end(), id) == there.end())
        throw Exceptions::ArgumentException("A region does not reach that far.", "regionIds");
    (top ? engine(this).section.atTop : engine(this).section.atFoot) = regionIds;
    engine(this).changeRegions([](LayerRegions&) { return true; });  // from now on they have lasting numbers
  });
}

// --- segments

CompoundStructure::Numbers CompoundStructure::GetSegmentIds() const {
  return call([&] {
    // The numbers are the positions 0 to n - 1, the same range that IsValidSegmentId accepts and
    // segmentOf looks up.
    Numbers ids(engine(this).getRegions().getSegments().size());
    for (std::size_t i = 0; i < ids.size(); ++i) ids[i] = int(i);
    return ids;
  });
}
bool CompoundStructure::IsValidSegmentId(int segmentId) const {
  return call([&] { return segmentId >= 0 && segmentId < int(engine(this).getRegions().getSegments().size()); });
}
CompoundStructure::Numbers CompoundStructure::GetAdjacentRegions(int segmentId) const {
  return call([&] {
    const Segment s = segmentOf(engine(this).getRegions(), segmentId);
    Numbers ids;
    // The side towards smaller coordinates comes first. At the outer border one side is 0 and is
    // left out, so the list has one entry there.
    for (const int id : {s.before, s.after})
      if (id) ids.push_back(id);
    return ids;
  });
}
RectangularGridSegmentOrientation CompoundStructure::GetSegmentOrientation(int segmentId) const {
  return call([&] {
    return segmentOf(engine(this).getRegions(), segmentId).upright ? RectangularGridSegmentOrientation::Vertical
                                                                   : RectangularGridSegmentOrientation::Horizontal;
  });
}
double CompoundStructure::GetSegmentCoordinate(int segmentId) const {
  // This is u for an upright segment and v for a level one, the coordinate that stays the same
  // along it.
  return call([&] { return segmentOf(engine(this).getRegions(), segmentId).at; });
}
void CompoundStructure::GetSegmentEndPoints(int segmentId, int regionId, UV& end1, UV& end2) const {
  call([&] {
    const Segment s = segmentOf(engine(this).getRegions(), segmentId);
    // Zero needs its own test: at the outer border one of the sides is 0, and it would otherwise
    // pass as a neighbour.
    if (regionId == 0 || (regionId != s.before && regionId != s.after))
      throw Exceptions::ArgumentException("The region does not lie at the segment.", "regionId");
    UV from = s.upright ? UV(s.at, s.from) : UV(s.from, s.at), to = s.upright ? UV(s.at, s.to) : UV(s.to, s.at);
    // Orders the ends so that the region lies to the left on the way from end1 to end2, with u to
    // the right and v up. For a level segment from u = 0 to 0.5 at v = 3, the region below gets
    // (0.5, 3) and then (0, 3), and the region above gets them the other way round.
    if ((regionId == s.before) != s.upright) std::swap(from, to);
    end1 = from, end2 = to;
  });
}
int CompoundStructure::MergeRegionsAdjacentToSegment(int segmentId, int layerIdxForMergedRegion) {
  return call([&] {
    requireLayer(this, layerIdxForMergedRegion, "layerIdxForMergedRegion");
    // The segment itself is taken before the change and given to merge, because its number has a
    // meaning only in the list as it is now.
    const Segment s = segmentOf(engine(this).getRegions(), segmentId);
    const int merged = engine(this).changeRegions(
        [&](LayerRegions& all) { return all.merge(s, layerIdxForMergedRegion); });
    if (!merged) throw Exceptions::ArgumentException("Only one region lies at the segment.", "segmentId");
    return merged;
  });
}

// --- profiles along walls

std::vector<Ref<WallSweepInfo>> CompoundStructure::GetWallSweepsInfo(WallSweepType wallSweepType) const {
  return call([&] {
    std::vector<Ref<WallSweepInfo>> all;
    // Copies are handed out. To change a profile, a caller edits the copy and gives it to
    // AddWallSweep, where the same type and number replace the old one.
    for (const eng::WallSweepInfo& s : engine(this).section.sweeps)
      if (s.type == wallSweepType) all.push_back(copyOut<WallSweepInfo>(s));
    return all;
  });
}
void CompoundStructure::AddWallSweep(const Ref<WallSweepInfo>& wallSweepInfo) {
  call(
      [&](const eng::WallSweepInfo& info) {
        if (info.isVertical)
          throw Exceptions::ArgumentException("Walls of a type have level profiles only.", "wallSweepInfo");
        if (!info.isPossible()) throw Exceptions::ArgumentException("The profile has no place.", "wallSweepInfo");
        eng::Section& section = engine(this).section;
        // Reached only after the checks, so a refused profile does not cost the one it was to
        // replace. A replaced profile moves to the end of the list.
        section.sweeps.removeIf([&](const auto& s) { return s.type == info.type && s.id == info.id; });
        eng::WallSweepInfo& added = section.sweeps.appendOne(info);
        // A number of 0 or less asks for a new one: with lastSweep at 4 it becomes 5. A profile
        // that brings 9 keeps it, and the next new one gets 10. The caller's own info is not told
        // the number.
        if (added.id <= 0) added.id = section.lastSweep + 1;
        added.isFixed = true;
        section.lastSweep = std::max(section.lastSweep, added.id);
      },
      ARG(wallSweepInfo));
}
// Type and number must both match, as they do when one is replaced. If there is no such profile,
// nothing happens.
void CompoundStructure::RemoveWallSweep(WallSweepType wallSweepType, int id) {
  call([&] {
    engine(this).section.sweeps.removeIf([&](const auto& s) { return s.type == wallSweepType && s.id == id; });
  });
}
void CompoundStructure::ClearWallSweeps(WallSweepType wallSweepType) {
  // The highest number given so far stays, so profiles added later do not take up the numbers of
  // those removed.
  call([&] { engine(this).section.sweeps.removeIf([&](const auto& s) { return s.type == wallSweepType; }); });
}

}  // namespace Vantrel::Tarsil::DB
