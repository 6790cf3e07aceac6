// Grids. In a file one has many axes, and many programs write the same ones again for each storey: here each line
// stands once, by itself, and crosses all storeys.
#include <algorithm>
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcexchange/IFCGrid.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcimport/typeNames.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

using LinesByTags = std::map<std::string, ElementId>;  // by their tags and places
static ElementId addGrid(IFCImport& in, const IFCAnyHandle& product, LinesByTags& gridLines) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  const std::vector<IFCSource::Axis> axes = from.getAxes(product);
  const double height = from.getPlace(product).origin.z;
  const auto grid = document.add<IFCGrid>();
  grid->title = from.textOf(product, "Name");
  grid->levelId = in.levelOf(product, height).id();
  Arr<IFCGrid::Axis> lines;
  for (const IFCSource::Axis& axis : axes)
    for (const Curve& piece : axis.pieces) {
      std::string key = axis.tag;
      for (const Vec p : {piece.from(), piece.at((piece.start() + piece.end()) / 2).point, piece.to()})
        key += "\n" + std::to_string(std::llround(p.x / geo::kSag)) + " " +
               std::to_string(std::llround(p.y / geo::kSag));
      ElementId& known = gridLines[key];
      const Grid* same = document.find<Grid>(known);  // of one that was left out, another one may have the number now
      if (!same || !near(same->line->from(), piece.from(), geo::kSag)) {
        known = Grid::create(document, piece);
        const Grid& line = document.at<Grid>(known);
        if (const std::string name = usableName(axis.tag); !name.empty()) {
          assignName(line, isNameFree(line, name) ? name : name + " 2");
          makeNameUnique(line);
        }
      }
      lines.appendOne({known.get_IntegerValue(), axis.direction, axis.tag, document.at<Grid>(known).name});
    }
  if (lines.empty()) throw InvalidOperationException("It has no lines.");
  grid->axes = lines;
  return grid->id();
}

void importGrids(IFCImport& in) {
  LinesByTags known;
  in.ledger.each("IfcGrid", [&](const IFCAnyHandle& product) { return addGrid(in, product, known); });
}

}  // namespace Vantrel::Engine
