/*
 * Connects the extrusion objects that exporters handle with the engine's records, and takes solids
 * apart into extrusions. Properties and lists work on the engine's struct behind the object; lists
 * of loops, openings and results come out as copies, so a changed item counts only once it is
 * added again. The calculation runs from the options and a shape or faces to the solids in them,
 * then through the engine's calculateExtrusionData, and copiesOf wraps what was found. An empty
 * list is a normal answer there: no extrusion was recognised.
 */
#include "interface/DB/ifcexchange/IFCExtrusion.h"
#include <set>
#include "engine/ifcexchange/extrusionServices.h"
#include "interface/core/Geometry.h"
#include "interface/core/Property.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB::IFC {

// Gives each engine record a wrapper of its own, so the lists returned stay usable when the
// engine's list is cleared or grows later.
static std::vector<Ref<IFCExtrusionData>> copiesOf(const std::vector<eng::IFCExtrusionData>& all) {
  std::vector<Ref<IFCExtrusionData>> copies;
  for (const eng::IFCExtrusionData& data : all) copies.push_back(copyOut<IFCExtrusionData>(data));
  return copies;
}

// --- one extrusion

IFCExtrusionData::IFCExtrusionData() : Owning(make<Engine>()) {}
PROPERTY_OF(IFCExtrusionData, double, ScaledExtrusionLength, scaledLength)
PROPERTY_OF(IFCExtrusionData, IFCExtrusionBasis, ExtrusionBasis, basis)
XYZ IFCExtrusionData::get_ExtrusionDirection() const { return get<&Engine::direction>(this); }
void IFCExtrusionData::set_ExtrusionDirection(const XYZ& dir) { set<&Engine::direction>(this, ARG(dir)); }
bool IFCExtrusionData::IsValid() const { return get<&Engine::isValid>(this); }
// Loops keep the order of the calls, and GetLoops promises the outline first. So add the outline
// before its holes; nothing here sorts them.
void IFCExtrusionData::AddLoop(const Ref<CurveLoop>& pLoop) {
  call([&](const geo::CurveLoop& loop) { engine(this).loops.push_back(loop); }, ARG(pLoop));
}
void IFCExtrusionData::ClearLoops() {
  call([&] { engine(this).loops.clear(); });
}
std::vector<Ref<CurveLoop>> IFCExtrusionData::GetLoops() const {
  return call([&] {
    std::vector<Ref<CurveLoop>> loops;
    for (const geo::CurveLoop& loop : engine(this).loops) loops.push_back(copyOut<CurveLoop>(loop));
    return loops;
  });
}

// --- how they are looked for

IFCExtrusionCalculatorOptions::IFCExtrusionCalculatorOptions(const Ref<ExporterIFC>& exporterIFC,
                                                             IFCExtrusionAxes extrusionAxes, const XYZ& customAxis,
                                                             double scale)
    : Owning(callChecked(
          [](eng::ExporterIFC&, IFCExtrusionAxes axes, const XYZ& axis, double of) {
            // The exporter is required as an argument but leaves no trace in the options. The
            // braces fill the engine's struct by position: axes, custom axis, scale, so reordering
            // its fields would break this line.
            return Owner(new Engine{axes, geo::toVec(axis), of});
          },
          ARG(exporterIFC), ARG(extrusionAxes), ARG(customAxis), ARG(scale))) {}
PROPERTY_OF(IFCExtrusionCalculatorOptions, IFCExtrusionAxes, ExtrusionAxes, axes)
XYZ IFCExtrusionCalculatorOptions::get_CustomAxis() const { return get<&Engine::customAxis>(this); }
void IFCExtrusionCalculatorOptions::set_CustomAxis(const XYZ& customAxis) {
  set<&Engine::customAxis>(this, ARG(customAxis));
}
PROPERTY_OF(IFCExtrusionCalculatorOptions, double, Scale, scale)

static void addExtrusionsIn(std::vector<eng::IFCExtrusionData>& all, const eng::CanExportExtrusionInfo& options,
                            const geo::Extract& shape) {
  // Collects into one list from three kinds of shape: an instance, whose pieces are placed by its
  // transform; a single node, taken where it is; and a shape without a node, whose pieces are
  // visited one by one.
  const auto add = [&](const geo::Extract& piece, const geo::Trf& placed) {
    // Pieces that are no solids are passed over. The solid is transformed before it is examined,
    // so directions and loops come out in the coordinates of the placed shape.
    if (const auto* solid = std::get_if<geo::SolidPtr>(&piece.node->shape))
      for (const eng::IFCExtrusionData& data : calculateExtrusionData(options, *(*solid)->transformed(placed)))
        all.push_back(data);
  };
  const auto* instance = shape.node ? std::get_if<geo::Instance>(&shape.node->shape) : nullptr;
  if (instance) eachPiece(shape.into(*instance), add, instance->trf);
  else if (shape.node) add(shape, {});
  else eachPiece(shape, add);
}
std::vector<Ref<IFCExtrusionData>> IFCExtrusionCalculatorUtils::CalculateExtrusionData(
    const Ref<IFCExtrusionCalculatorOptions>& extrInfo, const std::vector<Ref<Face>>& allInputFaces) {
  return call(
      [&](const eng::CanExportExtrusionInfo& options, const std::vector<Ref<Face>>& faces) {
        // Groups the faces by the solid they belong to. The set counts a face given twice once. As
        // the map is ordered by address, results of several solids need not follow the order of
        // the input.
        std::map<const geo::Solid*, std::set<int>> given;
        for (const Ref<Face>& face : faces) given[&engine(face).solid()].insert(engine(face).face);
        std::vector<eng::IFCExtrusionData> all;
        // A solid is examined when its faces are complete: of a box with six faces, five given
        // yield nothing, while seven entries with one repeated still make six and count.
        for (const auto& [solid, numbers] : given)
          if (int(numbers.size()) == solid->faces())
            for (const eng::IFCExtrusionData& data : calculateExtrusionData(options, *solid)) all.push_back(data);
        return copiesOf(all);
      },
      ARG(extrInfo), ARG(allInputFaces));
}
std::vector<Ref<IFCExtrusionData>> IFCExtrusionCalculatorUtils::CalculateExtrusionData(
    const Ref<IFCExtrusionCalculatorOptions>& extrusionOptions, const Ref<GeometryObject>& geometryObject) {
  return call(
      [&](const eng::CanExportExtrusionInfo& options, const geo::Extract& shape) {
        std::vector<eng::IFCExtrusionData> all;
        addExtrusionsIn(all, options, shape);
        return copiesOf(all);
      },
      ARG(extrusionOptions), ARG(geometryObject));
}

// --- the body of an element

IFCExtrusionCreationData::IFCExtrusionCreationData() : Owning(make<Engine>()) {}
// Each property stands for a field of its own. Setting the height or the width does not bring the
// area or the perimeters up to date, so set together what belongs together.
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledArea, scaledArea)
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledHeight, scaledHeight)
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledLength, scaledLength)
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledWidth, scaledWidth)
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledInnerPerimeter, scaledInnerPerimeter)
PROPERTY_OF(IFCExtrusionCreationData, double, ScaledOuterPerimeter, scaledOuterPerimeter)
PROPERTY_OF(IFCExtrusionCreationData, double, Slope, slope)
PROPERTY_OF(IFCExtrusionCreationData, IFCExtrusionAxes, PossibleExtrusionAxes, axes)
PROPERTY_OF(IFCExtrusionCreationData, bool, AreInnerRegionsOpenings, innersAreOpenings)
bool IFCExtrusionCreationData::get_HasCustomAxis() const {
  return call([&] { return engine(this).customAxis.has_value(); });
}
// Without a custom axis this hands out a default vector instead of failing. Ask get_HasCustomAxis
// first, as the vector alone does not tell the two cases apart.
XYZ IFCExtrusionCreationData::get_CustomAxis() const {
  return call([&] { return geo::toXYZ(engine(this).customAxis.value_or(geo::Vec())); });
}
// From here on get_HasCustomAxis is true, whatever vector was given; this class offers no way to
// take the axis back.
void IFCExtrusionCreationData::set_CustomAxis(const XYZ& extrDir) {
  call([&](const XYZ& axis) { engine(this).customAxis = geo::toVec(axis); }, ARG(extrDir));
}
void IFCExtrusionCreationData::SetLocalPlacement(const Ref<IFCAnyHandle>& localPlacement) {
  call([&](const eng::IFCAnyHandle& placement) { engine(this).placement = placement; }, ARG(localPlacement));
}
Ref<IFCAnyHandle> IFCExtrusionCreationData::GetLocalPlacement() const {
  return call([&] { return handleOf(engine(this).placement); });
}
std::vector<Ref<IFCExtrusionData>> IFCExtrusionCreationData::GetOpenings() const {
  return call([&] { return copiesOf(engine(this).openings); });
}
void IFCExtrusionCreationData::AddOpening(const Ref<IFCExtrusionData>& data) {
  call([&](const eng::IFCExtrusionData& opening) { engine(this).openings.push_back(opening); }, ARG(data));
}
void IFCExtrusionCreationData::ClearOpenings() {
  call([&] { engine(this).openings.clear(); });
}

// --- what was written of a family instance

ElementId IFCFamilyInstanceExtrusionExportResults::get_MaterialId() const { return get<&Engine::materialId>(this); }
XYZ IFCFamilyInstanceExtrusionExportResults::get_ExtraOffset() const { return get<&Engine::extraOffset>(this); }
std::vector<Ref<IFCExtrusionData>> IFCFamilyInstanceExtrusionExportResults::GetCutPairOpenings() const {
  return call([&] { return copiesOf(engine(this).cutPairOpenings); });
}
Ref<IFCAnyHandle> IFCFamilyInstanceExtrusionExportResults::GetExtrusionHandle() const {
  return call([&] { return handleOf(engine(this).extrusion); });
}

}  // namespace Vantrel::Tarsil::DB::IFC
