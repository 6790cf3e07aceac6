/*
 * Joins placeholder runs as plain lines, cuts runs in two, and turns placeholders into real runs
 * with fittings between them. The joins move ends and connect them in one step that is undone as a
 * whole if a part fails. Conversion first collects the pieces of each line, clears their
 * placeholder mark and cuts them where branches need a fitting, noting for each place a Corner
 * with the connectors that meet there. Then it adds the ends that were already joined, and only
 * when all runs are cut does it put in fittings and taps, corner by corner.
 */
#include "engine/networks/placeholders.h"
#include "engine/connectors/joints.h"
#include "engine/document/FailureMessage.h"
#include "engine/networks/insulation.h"
#include "engine/networks/meeting.h"
#include "engine/networks/sketchedLines.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- joined as lines

static bool isFree(const ConnectorAt& c) { return !isJoined(*c.owner, c.number); }
// A line may be a chain of pieces, and only its two outer ends can be drawn on, so the nearer of
// those is taken; the start wins a tie.
static ConnectorAt endNear(const Run& line, Vec at) {
  const std::vector<const Run*> pieces = piecesOf(line);
  const Run &first = *pieces.front(), &last = *pieces.back();
  return distance(first.getEnd(0), at) <= distance(last.getEnd(1), at) ? ConnectorAt{&first, 0} : ConnectorAt{&last, 1};
}

static bool drawTo(const Run& run, int end, Vec to) {
  if (!run.canReach(end, to)) return false;
  if (!near(run.getEnd(end), to, geo::kEqual)) run.document().edit(run)->setEnd(end, to);
  return true;
}
static bool joinToSide(const Run& main, const ConnectorAt& branch) {
  const int side = main.document().edit(main)->addTap();
  return join(main, side, *branch.owner, branch.number) == Err::None;
}

bool joinPlaceholders(const std::vector<ConnectorAt>& ends) {
  std::vector<const Run*> runs;
  for (const ConnectorAt& c : ends) {
    const Run* run = cast<Run>(c.owner);
    if (!run || !run->isPlaceholder || c.number > 1 || !isFree(c)) return false;
    runs.push_back(run);
  }
  std::optional<Vec> at;
  // Runs in line have no crossing: for west, east and north the first two give none, and west with
  // north gives the place. The second loop serves when the first run crosses no other.
  for (std::size_t i = 1; i < runs.size() && !at; ++i) at = crossingOf(*runs[0], *runs[i]);
  for (std::size_t i = 2; i < runs.size() && !at; ++i) at = crossingOf(*runs[1], *runs[i]);
  if (!at) return false;
  return asOne(runs[0]->document(), [&] {
    for (std::size_t i = 0; i < runs.size(); ++i) {
      const Vec aside = *at - runs[i]->getEnd(0), way = unit(runs[i]->getEnd(1) - runs[i]->getEnd(0));
      if (length(cross(aside, way)) > geo::kShortCurve || !drawTo(*runs[i], ends[i].number, *at)) return false;
    }
    // The first two meet end to end and the others come to the side of the first, which is why the
    // order of the ends matters.
    if (join(*runs[0], ends[0].number, *runs[1], ends[1].number) != Err::None) return false;
    for (std::size_t i = 2; i < runs.size(); ++i)
      if (!joinToSide(*runs[0], ends[i])) return false;
    return true;
  });
}

bool joinAtElbow(const Run& one, const Run& other) {
  const std::optional<Vec> at = crossingOf(one, other);
  return at && joinPlaceholders({endNear(one, *at), endNear(other, *at)});
}

static bool passes(const Run& main, Vec at) {  // between its ends
  return distance(main.getEnd(0), at) > geo::kShortCurve && distance(main.getEnd(1), at) > geo::kShortCurve &&
         main.line->closest(at).distance < geo::kShortCurve;
}
static const Run* findPassing(const Run& line, Vec at) {  // the piece that does
  for (const Run* piece : piecesOf(line))
    if (passes(*piece, at)) return piece;
  return nullptr;
}
static bool joinBranches(const Run& line, const std::vector<const Run*>& branches) {
  if (!line.isPlaceholder) return false;
  std::optional<Vec> at;
  for (const Run* branch : branches) {
    const std::optional<Vec> crossing = crossingOf(line, *branch);
    if (!branch->isPlaceholder || !crossing || (at && !near(*at, *crossing, geo::kShortCurve))) return false;
    at = crossing;
  }
  const Run* main = findPassing(line, *at);
  if (!main) return false;
  return asOne(main->document(), [&] {
    return std::all_of(branches.begin(), branches.end(), [&](const Run* branch) {
      const ConnectorAt end = endNear(*branch, *at);
      return isFree(end) && drawTo(*cast<Run>(end.owner), end.number, *at) && joinToSide(*main, end);
    });
  });
}
bool joinAtTee(const Run& main, const Run& branch) { return joinBranches(main, {&branch}); }
bool joinAtCross(const Run& main, const Run& branch, const Run& otherBranch) {
  return joinBranches(main, {&branch, &otherBranch});
}
bool joinAtCross(const Run& line, const Run& otherLine) {
  const std::optional<Vec> at = crossingOf(line, otherLine);
  if (!at || !line.isPlaceholder || !otherLine.isPlaceholder) return false;
  const Run *main = findPassing(line, *at), *crossing = findPassing(otherLine, *at);
  if (!main || !crossing) return false;
  ADocument& document = line.document();
  return asOne(document, [&] {
    // The other line is cut in two, and both halves end at the side of the main: end 1 of the old
    // part and end 0 of the new one.
    const Run& rest = document.at<Run>(cut(*crossing, *at));
    return joinToSide(*main, {crossing, 1}) && joinToSide(*main, {&rest, 0});
  });
}

// --- cut

ElementId cut(const Run& run, const Vec& at) {
  ADocument& document = run.document();
  // The run comes first, since the first id of the copy is taken as its own; insulation and lining
  // go along so that the rest is wrapped too.
  std::vector<ElementId> copied{run.id()};
  for (const bool isWithin : {false, true})
    for (const QynInsulationLiningBase* i : findAround(run, isWithin)) copied.push_back(i->id());
  const Run& rest = document.at<Run>(document.copy(copied)[0]);
  const Edit<Run> made = document.edit(rest);
  made->ownConnectors = {};
  made->line = geo::Curve::line(at, run.getEnd(1));
  rest.regenerate(document);
  // What is joined beyond that place goes over to the new run.
  std::vector<std::pair<int, ConnectorId>> beyond;
  // Collected before anything is loosened, because separating changes the joins that are being
  // read, and the places are measured on the full run.
  for (const ConnectorId& other : getJoined(run, 1)) beyond.emplace_back(1, other);
  for (const Connector& c : run.getConnectors())
    if (c.number > 1 && distance(run.getEnd(0), run.placeOf(c).origin) > distance(run.getEnd(0), at) + geo::kShortCurve)
      for (const ConnectorId& other : getJoined(run, c.number)) beyond.emplace_back(c.number, other);
  for (const auto& [number, other] : beyond) separate(run, number, *document.find(other.ownerId), other.number);
  document.edit(run)->setEnd(1, at);
  for (const auto& [number, other] : beyond) {
    const int there = number == 1 ? 1 : document.edit(rest)->addTap();
    join(rest, there, *document.find(other.ownerId), other.number);
  }
  return rest.id();
}

// --- made real

namespace {
// Connectors that are to meet in one fitting, kept by id because the runs are still being cut. The
// end of the main comes first, then the branches, then the connector that goes on, if there is
// one. A side connector in first place asks for a tap instead.
struct Corner {
  std::vector<ConnectorId> ends;
};
}  // namespace

static FittingKind kindOf(const std::vector<ConnectorAt>& ends) {
  if (ends.size() == 3) return FittingKind::Tee;
  if (ends.size() == 4) return FittingKind::Cross;
  // The ways out of two ends in line are opposite, which gives -1; the tolerance of 1e-4 allows
  // about 0.8 degrees.
  const bool isStraight = dot(ends[0].place().z(), ends[1].place().z()) < 1e-4 - 1;
  const Profile a = ends[0].profile(), b = ends[1].profile();
  if (!isStraight) return FittingKind::Elbow;
  if (a.shape != b.shape) return FittingKind::MultiShapeTransition;
  return a == b ? FittingKind::Union : FittingKind::Transition;
}

static Vec footOf(const Run& run, const Connector& c) { return run.line->closest(run.placeOf(c).origin).point; }

static FittingKind kindAt(const Run& run, Vec at) {  // where others branch off
  const auto branches = std::ranges::count_if(run.getConnectors(), [&](const Connector& c) {
    return c.number > 1 && near(footOf(run, c), at, geo::kShortCurve);
  });
  return branches > 1 ? FittingKind::Cross : FittingKind::Tee;
}
// Between its ends, a branch gets a tap where the run's type prefers that or names no other fitting, and where it
// leans: tees are square.
static bool getsTap(const Run& run, const Connector& c) {
  const Vec at = footOf(run, c);
  if (near(at, run.getEnd(0), geo::kShortCurve) || near(at, run.getEnd(1), geo::kShortCurve)) return false;
  if (const AbsCurveType* type = run.getType())
    if (type->preferredJunction == JunctionType::Tap || type->getFitting(kindAt(run, at)) == ElementId()) return true;
  const ConnectorId branch = getJoined(run, c.number)[0];
  const Vec out = ConnectorAt{run.document().find(branch.ownerId), branch.number}.place().z();
  // A square branch gives 0; 1e-3 lets it lean by about 0.06 degrees.
  return std::abs(dot(out, unit(run.getEnd(1) - run.getEnd(0)))) > 1e-3;
}

// Where others branch off, it is cut, from the far end on; or it goes on, and they get taps.
static void cutAtBranches(const Run& run, std::vector<ElementId>& made, std::vector<Corner>& corners) {
  ADocument& document = run.document();
  const std::size_t first = made.size();
  const auto findTee = [&] {
    std::optional<Vec> farthest;
    for (const Connector& c : run.getConnectors())
      if (c.number > 1 && !getsTap(run, c))
        if (const Vec at = footOf(run, c);
            !farthest || distance(run.getEnd(0), at) >= distance(run.getEnd(0), *farthest))
          farthest = at;
    return farthest;
  };
  // With branches at 3 and 7 of a run from 0 to 10, it is cut at 7 and then at 3, so the run
  // itself stays the part still to be looked through.
  while (const std::optional<Vec> at = findTee()) {
    Corner corner{{{run.id(), 1}}};
    std::vector<std::pair<int, ConnectorId>> branches;
    for (const Connector& c : run.getConnectors())
      if (c.number > 1 && near(footOf(run, c), *at, geo::kShortCurve))
        for (const ConnectorId& branch : getJoined(run, c.number)) branches.emplace_back(c.number, branch);
    for (const auto& [number, branch] : branches) {
      separate(run, number, *document.find(branch.ownerId), branch.number);
      corner.ends.push_back(branch);
    }
    // The loop counts on the loosened side connectors being gone from the run once it is
    // regenerated; findTee would give the same place again otherwise.
    run.regenerate(document);
    if (near(*at, run.getEnd(1), geo::kShortCurve)) {  // joined at its end
      for (const ConnectorId& next : getJoined(run, 1)) corner.ends.push_back(next);
    } else {
      made.push_back(cut(run, *at));
      run.regenerate(document);
      // After the cut at 3, the end that meets the corner at 7 is that of the piece from 3 to 7,
      // so corners noted before must name it.
      for (Corner& known : corners)  // its end belongs to the new one
        std::replace(known.ends.begin(), known.ends.end(), ConnectorId{run.id(), 1}, ConnectorId{made.back(), 1});
      corner.ends.push_back({made.back(), 0});
    }
    corners.push_back(std::move(corner));
  }
  const auto addTaps = [&](const Run& piece) {
    // What is left gets a tap: its corner starts with a side connector, by which insertAt tells it
    // from the others.
    for (const Connector& c : piece.getConnectors())
      if (c.number > 1) corners.push_back({{{piece.id(), c.number}, getJoined(piece, c.number)[0]}});
  };
  addTaps(run);
  for (std::size_t i = first; i < made.size(); ++i) addTaps(document.at<Run>(made[i]));
}

// A main that was cut in vain: its pieces lead on into each other, and the branches end at them.
static void joinAgain(ADocument& document, const Corner& corner) {
  const auto find = [&](const ConnectorId& c) { return ConnectorAt{document.find(c.ownerId), c.number}; };
  const ConnectorAt main = find(corner.ends.front()), rest = find(corner.ends.back());
  join(*main.owner, main.number, *rest.owner, rest.number);
  for (std::size_t i = 1; i + 1 < corner.ends.size(); ++i) joinToSide(*cast<Run>(main.owner), find(corner.ends[i]));
}

static void insertAt(ADocument& document, const Corner& corner) {
  const bool isDone = asOne(document, [&] {
    std::vector<ConnectorAt> ends;
    for (const ConnectorId& c : corner.ends) ends.push_back({document.find(c.ownerId), c.number});
    if (ends[0].number > 1) {
      const Run& main = *cast<Run>(ends[0].owner);
      // The branch is loosened within the step, so that a tap that fails brings the old join back.
      separate(main, ends[0].number, *ends[1].owner, ends[1].number);
      return !(insertTap(document, ends[1], main) == ElementId());
    }
    return !(insertFitting(document, kindOf(ends), ends) == ElementId());
  });
  if (isDone) return;
  // The joins of a larger corner were loosened during the cutting, before this step, so undoing
  // the step does not restore them.
  if (corner.ends.size() > 2) joinAgain(document, corner);
  std::vector<ElementId> runs;
  for (const ConnectorId& c : corner.ends) runs.push_back(c.ownerId);
  document.postFailure(FailureMessage(BuiltInFailures::ConnectorFailures::NotWellConnected).setFailingElements(runs));
}

std::vector<ElementId> convertPlaceholders(ADocument& document, const kvx::set<ElementId>& ids) {
  std::set<ElementId> lines;
  for (const ElementId id : ids)
    if (const Run* run = lines.contains(id) ? nullptr : document.find<Run>(id); run && run->isPlaceholder)
      for (const Run* piece : piecesOf(*run)) lines.insert(piece->id());
  std::vector<ElementId> runs(lines.begin(), lines.end());
  std::vector<Corner> corners;
  // The count is taken beforehand: pieces made by cutting are added to the same list, but they are
  // copies of a run already real and looked through.
  for (std::size_t i = 0, count = runs.size(); i < count; ++i) {
    const Run& run = document.at<Run>(runs[i]);
    document.edit(run)->isPlaceholder = false;
    cutAtBranches(run, runs, corners);
  }
  std::sort(runs.begin(), runs.end());
  const auto isCorner = [&](const ConnectorId& end) {
    return std::any_of(corners.begin(), corners.end(),
                       [&](const Corner& c) { return std::find(c.ends.begin(), c.ends.end(), end) != c.ends.end(); });
  };
  // Ends joined one to the other, as at a bend, come up from both sides; isCorner lets only the
  // first through.
  for (const ElementId id : runs)
    for (const int end : {0, 1})
      for (const ConnectorId& next : getJoined(document.at<Run>(id), end))
        if (const Run* other = document.find<Run>(next.ownerId);
            other && next.number < 2 && !other->isPlaceholder && !isCorner({id, end}))
          corners.push_back({{{id, end}, next}});
  for (const Corner& corner : corners) insertAt(document, corner);
  return runs;
}

}  // namespace Vantrel::Engine
