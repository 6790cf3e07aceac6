// Reinforcing bars: one disk that is swept along the middle of a bar, and repeated for all that are equal.
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/properties.h"
#include "engine/reinforcement/BarSet.h"
#include "engine/reinforcement/Region.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

// The middle of a bar as a curve in space, and the parameter at which that ends.
static std::pair<IFCAnyHandle, double> addMiddle(ExporterIFC& exporter, std::span<const BarPiece> pieces) {
  // The segments are strung end to end, and their parameter lengths are added up as they go. The
  // sum is where the sweep has to stop, so each curve must be added with the length that its own
  // parameter covers, not with its length in space.
  IFCFileOwner& file = exporter.file();
  IFCHandles segments;
  double end = 0;
  const auto add = [&](const IFCAnyHandle& curve, double length) {
    segments.appendOne(file.create("IfcCompositeCurveSegment", {std::string("CONTINUOUS"), true, curve}));
    end += length;
  };
  for (const BarPiece& p : pieces) {
    if (p.isStraight()) {
      // A polyline counts 1 from each point to the next, so a straight piece adds 1 however long
      // it is.
      add(file.create("IfcPolyline", {IFCHandles{exporter.point(p.at), exporter.point(p.pointAt(1))}}), 1);
      continue;
    }
    // Cuts an arc into parts of at most half a circle. A size of 1.5 pi gives 2 parts; exactly pi
    // gives 1, because the small term keeps a rounding error from making it 2.
    const int turns = std::max(1, int(std::ceil(p.size / geo::kPi - 1e-9)));
    if (p.rise != 0) {  // the schema knows no helix
      // At least 18 chords for each half circle, so none spans more than 10 degrees of the bend.
      constexpr int kChords = 18;
      IFCHandles points;
      for (int i = 0; i <= turns * kChords; ++i)
        points.appendOne(exporter.point(p.pointAt(double(i) / (turns * kChords))));
      // There is one point more than there are chords, and the parameter counts the chords: 2
      // parts give 37 points and add 36.
      add(file.create("IfcPolyline", {points}), turns * kChords);
      continue;
    }
    // The angles of the trims are counted from x towards y, so the normal must be x cross y for
    // the arc to run the way the bar does.
    const auto axes = exporter.axes({p.x, p.y, cross(p.x, p.y), p.at});
    const auto circle = file.create("IfcCircle", {axes, exporter.toFile(p.radius)});
    for (int i = 0; i < turns; ++i) {
      // Each angle comes from the whole size and not from the one before, so the end of a part and
      // the start of the next are the same rounded number. A size of 1.5 pi gives 0, 2.356 and
      // 4.712.
      const auto at = [&](int turn) { return Arr<double>{ExporterIFC::rounded(p.size * turn / turns)}; };
      add(file.create("IfcTrimmedCurve", {circle, at(i), at(i + 1), true, std::string("PARAMETER")}), p.size / turns);
    }
  }
  return {file.create("IfcCompositeCurve", {segments, false}), end};
}

// Makes the shape of one bar as a map, in the coordinates of its pieces, which addCopy then puts
// wherever an equal bar lies. The unset value is the inner radius: the bar is solid.
static IFCAnyHandle addTube(ExporterIFC& exporter, std::span<const BarPiece> pieces, double diameter) {
  const auto [middle, end] = addMiddle(exporter, pieces);
  const auto disk = exporter.file().create("IfcSweptDiskSolid",
                                           {middle, exporter.toFile(diameter / 2), kUnset, 0.0, end});
  const auto shape = addRepresentation(exporter, "Body", "AdvancedSweptSolid", {disk});
  return exporter.file().create("IfcRepresentationMap", {exporter.axes({}), shape});
}

static IFCAnyHandle addCopy(ExporterIFC& exporter, const IFCAnyHandle& map, const Trf& at) {
  Arr<IFCValue> values{exporter.point(at.origin)};
  std::string names = "LocalOrigin";
  // Compares the turn alone, without the shift. The three axes are written only for a copy that is
  // turned; one that is merely moved needs no more than its origin.
  if (!Trf{at.x, at.y, at.z, {}}.isNear({})) {
    values.append(Arr<IFCValue>{exporter.direction(at.x), exporter.direction(at.y), exporter.direction(at.z)});
    names += " Axis1 Axis2 Axis3";
  }
  // The names and the values must match in number and order, which is why both grow in the same
  // branch above.
  const auto target = exporter.file().create("IfcCartesianTransformationOperator3D", values, names);
  return exporter.file().create("IfcMappedItem", {map, target});
}

namespace {
// The first bar stays where it lies in the model, and a place says how to get from it to another.
// The place of the first itself therefore moves nothing.
struct EqualBars {
  BarPieces first;
  std::vector<Trf> places;  // from the first one
  double diameter = 0, length = 0;
  const char* role = "MAIN";
};
}  // namespace

// Writes equal bars as one product with a mapped item for each place, so a row of 50 bars has its
// disk only once.
static IFCAnyHandle addBars(ExporterIFC& exporter, const Element& e, const IFCKind& kind, const EqualBars& bars,
                            bool isFirst, int number) {
  const ElementId levelId = exporter.getLevelOf(e);
  const IFCLevelInfo* level = exporter.findLevel(levelId);
  const auto map = addTube(exporter, bars.first, bars.diameter);
  BodyItems body;
  for (const Trf& at : bars.places) body.items.appendOne(addCopy(exporter, map, at));
  body.anyMapped = true;
  body.shape = addRepresentation(exporter, "Body", body.type(), body.items);
  // The pieces are in heights of the model, while a storey's placement is at its elevation, so
  // that is taken off again.
  const auto placement = exporter.place(exporter.getPlacementOf(levelId), Trf::move({0, 0, -elevationOf(level)}));
  const auto product = addProduct(exporter, e, kind, placement, addProductShape(exporter, {body.shape}));
  IFCFileOwner& file = exporter.file();
  // The id that addProduct gives depends on the element alone, and all rows of a region share that
  // element. Each row after the first needs an id of its own.
  if (!isFirst) file.set(product, "GlobalId", exporter.newGuid(e.id(), "row " + std::to_string(number)));
  // Scaled before it is squared, as an area grows with the square of the scale. With a scale of
  // 1000, a diameter of 0.012 gives a radius of 6 and an area of about 113.1.
  const double radius = bars.diameter / 2 * exporter.getLinearScale();
  file.set(product, "NominalDiameter", exporter.toFile(bars.diameter));
  file.set(product, "CrossSectionArea", geo::kPi * radius * radius);
  file.set(product, "BarLength", exporter.toFile(bars.length));
  file.set(product, "BarRole", std::string(bars.role));
  describeProduct(exporter, e, kind, product, body, levelId);
  // Here the length is that of all bars together, unlike BarLength: 5 bars of 2 give 10.
  if (const auto count = double(bars.places.size()); exporter.options().exportBaseQuantities)
    addQuantities(exporter, product, "BaseQuantities",
                  {{"Count", IFCQuantityType::Real, count},
                   {"Length", IFCQuantityType::PositiveLength, exporter.toFile(count * bars.length)}});
  return product;
}

// A ring is told by its definition first, so its style no longer matters.
static const char* roleOf(const RebarShape& shape) {
  if (shape.definition->isArc) return "RING";
  return shape.style == RebarStyle::StirrupTie ? "LIGATURE" : "MAIN";
}

IFCHandles exportBars(ExporterIFC& exporter, const Rebar& rebar, const IFCKind& kind) {
  const BarSet set(rebar);
  if (!set.bar || rebar.getQuantity() == 0) return {};
  EqualBars bars{set.getPieces(), {}, set.size.diameter, lengthOf(set.bar->pieces), roleOf(*set.shape)};
  // The layout gives distances along the axis of the set, so these bars are only moved and never
  // turned.
  set.layout.eachBar(bars.diameter, [&](double at) { bars.places.push_back(Trf::move(set.getAxis() * at)); });
  return {addBars(exporter, rebar, kind, bars, true, 0)};
}

// Where a straight bar with hooks in one plane lies.
static Trf placeOf(const LaidBar& bar) {
  const BarPiece& first = bar.pieces.front();
  // An arc starts on its x, seen from its centre, so the bar sets out along y there.
  const Vec x = first.isStraight() ? first.x : first.y;
  Vec aside;
  for (const BarPiece& p : bar.pieces)
    if (!p.isStraight()) aside = p.x - x * dot(p.x, x);
  // Without a bend there is no plane to turn into, and a shift will do.
  if (length(aside) < 1e-6) return Trf::move(first.pointAt(0));
  return {x, unit(aside), cross(x, unit(aside)), first.pointAt(0)};
}

IFCHandles exportBars(ExporterIFC& exporter, const ReinforcementRegion& region, const IFCKind& kind) {
  const LaidBars& laid = region.getBars();
  std::vector<EqualBars> rows(laid.rows.size());
  std::vector<Trf> back(laid.rows.size());
  // Sorts the bars into their rows. The first bar met in a row becomes its shape, and each bar,
  // the first included, adds a place relative to that.
  for (const LaidBar& bar : laid.bars) {
    EqualBars& row = rows[std::size_t(bar.row)];
    // Those of a path that turns run in several directions.
    const bool isParallel = row.first.empty() || geo::near(row.first.front().x, bar.pieces.front().x);
    const Trf place = isParallel ? Trf::move(bar.pieces.front().pointAt(0)) : placeOf(bar);
    if (row.first.empty()) {
      row.first = bar.pieces;
      row.diameter = bar.diameter;
      row.length = laid.rows[std::size_t(bar.row)].length;
      // Undoes the place of the first bar: what is multiplied by this goes from the first bar to
      // the common axes, and from there to where the other lies.
      back[std::size_t(bar.row)] = *placeOf(bar).inverse();
    }
    row.places.push_back(isParallel ? Trf::move(place.origin - row.first.front().pointAt(0))
                                    : place * back[std::size_t(bar.row)]);
  }
  IFCHandles products;
  for (std::size_t i = 0; i < rows.size(); ++i)
    products.appendOne(addBars(exporter, region, kind, rows[i], i == 0, int(i)));
  return products;
}

}  // namespace Vantrel::Engine
