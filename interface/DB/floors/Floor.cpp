/*
 * Carries the public calls on floors and their types over to the engine. Plain values go through
 * the field helpers, while calls that need more than one step run inside call. Both projections
 * onto a face share spotOn, so they agree on where the floor ends and fail alike. A new structural
 * usage is checked here against the kind of floor before the engine gets it.
 */
#include "interface/DB/floors/Floor.h"
#include "engine/slabs/Floor.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/SlabShapeEditor.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentOutOfRangeException;
using Exceptions::InvalidOperationException;
using Usage = Structure::SlabFoundationType;

bool FloorType::get_IsFoundationSlab() const { return get<&eng::FloorAttributes::isFooting>(this); }

Ref<DB::FloorTypeSet> Document::get_FloorTypes() const {
  return call([&] { return collect<DB::FloorTypeSet, FloorType>(engine(this)); });
}

// --- Floor

Ref<DB::FloorType> Floor::get_FloorType() const { return ref<DB::FloorType, &eng::Floor::typeId>(this); }
void Floor::set_FloorType(const Ref<DB::FloorType>& value) {
  setType(this, ARG(value), "Floor type is not valid for this floor.");
}

Usage Floor::get_StructuralUsage() const {
  // A floor without a usage reads as 0 here, while the setter refuses to give it one.
  return call([&] { return Usage(engine(this).getUsage().value_or(0)); });
}
void Floor::set_StructuralUsage(Usage usage) {
  call([&] {
    // This comes first, so a number outside the enumeration is refused as such even where the
    // usage is read-only.
    requireMember(usage);
    if (!engine(this).getUsage())
      throw InvalidOperationException("The Structural Usage of the current Element is Read-Only!");
    // The usage cannot turn a floor into a footing or back: SlabOnGrade on an ordinary floor gives
    // true against false and throws.
    const bool forFooting = usage == Usage::SlabFoundation || usage == Usage::SlabOnGrade;
    if (forFooting != engine(this).getIsFooting()) throw ArgumentOutOfRangeException("", "");
    edit(this)->setUsage(int(usage));
  });
}

double Floor::get_SpanDirectionAngle() const { return get<&eng::Floor::spanDirection>(this); }
void Floor::set_SpanDirectionAngle(double angle) { set<&eng::Floor::spanDirection>(this, ARG(angle)); }
Ref<ElementArray> Floor::get_SpanDirectionSymbols() const {
  return call([&] {
    std::vector<ElementId> ids;
    // The floor keeps no list of its symbols; they are found by their floorId, which points back
    // to it.
    for (const auto* symbol : documentOf(this).users<&eng::SpanDirectionSymbol::floorId>(get_Id()))
      ids.push_back(symbol->id());
    return list<ElementArray, Element>(documentOf(this), ids);
  });
}
Ref<DB::SlabShapeEditor> Floor::get_SlabShapeEditor() const {
  return call([&] { return SlabShapeEditor::of(wrap<Element>(&engine(this))); });
}

// Only failing geometry becomes an exception. An empty result passes through, and both callers
// turn it into a null XYZ.
static std::optional<eng::Floor::Spot> spotOn(const Floor* floor, const XYZ& location, FloorFace face) {
  try {
    return engine(floor).getSpot(geo::toVec(location), face);
  } catch (const geo::GeometryError&) { throw InvalidOperationException("Error obtaining floor geometry"); }
}
XYZ Floor::GetVerticalProjectionPoint(const XYZ& modelLocation, FloorFace floorFace) const {
  return call(
      [&](const XYZ& at) {
        const auto spot = spotOn(this, at, floorFace);
        return spot ? geo::toXYZ(spot->point) : XYZ(nullptr);
      },
      ARG(modelLocation));
}
XYZ Floor::GetNormalAtVerticalProjectionPoint(const XYZ& modelLocation, FloorFace floorFace) const {
  return call(
      [&](const XYZ& at) {
        const auto spot = spotOn(this, at, floorFace);
        return spot ? geo::toXYZ(spot->normal) : XYZ(nullptr);
      },
      ARG(modelLocation));
}

}  // namespace Vantrel::Tarsil::DB
