/*
 * Exposes what an engine dimension measures and what it holds fixed. Reads go straight to the
 * engine element, while locking, equalising and labelling first test whether the dimension allows
 * it and then edit inside change. A dimension with fewer than two segments is presented as having
 * a single value and no segments. DimensionSegment objects store only a document, an id and an
 * index, and find their dimension again at each call.
 */
#include "interface/DB/dimensions/Dimension.h"
#include "engine/dimensions/Dimension.h"
#include "engine/dimensions/DimensionStyle.h"
#include "engine/solids/feature.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

DimensionStyleType DimensionType::get_StyleType() const { return get<&eng::DimensionStyle::styleType>(this); }
Ref<DB::DimensionTypeSet> Document::get_DimensionTypes() const {
  return call([&] { return collect<DB::DimensionTypeSet, DB::DimensionType>(engine(this)); });
}

void Dimension::set_Name(const String&) {
  // Throwing inside call sends this refusal the same way as the errors of the other methods.
  call([]() -> void { throw InvalidOperationException(""); });
}
DB::DimensionShape Dimension::get_DimensionShape() const { return get<&eng::Dimension::getShape>(this); }
Ref<DB::DimensionType> Dimension::get_DimensionType() const {
  return ref<DB::DimensionType, &eng::Dimension::typeId>(this);
}
void Dimension::set_DimensionType(const Ref<DB::DimensionType>& value) {
  setType(this, ARG(value), "Dimension type is not valid for this dimension.");
}
Ref<DB::View> Dimension::get_View() const { return ref<DB::View, &eng::Dimension::ownerViewId>(this); }
Ref<DB::Curve> Dimension::get_Curve() const {
  return call([&]() -> Ref<DB::Curve> {
    const auto drawn = engine(this).getDrawnCurve();
    if (!drawn) return nullptr;
    const Ref<DB::Curve> curve = DB::Curve::of(*drawn);
    // The curve is derived from the dimension, so changing it would not move what is drawn.
    curve->set_IsReadOnlyInternal(true);
    return curve;
  });
}
Ref<ReferenceArray> Dimension::get_References() const {
  return call([&] {
    const auto all = New<ReferenceArray>();
    // A reference is left out if its path is empty, its element is no longer in the document, or
    // that element no longer has the feature referred to.
    for (const geo::Reference& r : engine(this).getReferences())
      if (const eng::Element* e = r.path.empty() ? nullptr : documentOf(this).find(r.path[0]); e && e->getFeature(r))
        all->Append(Reference::of(r, documentOf(this)));
    return all;
  });
}

// --- what it measures

static int segmentsOf(const eng::Dimension& d) { return d.getNumSegs() < 2 ? 0 : d.getNumSegs(); }

static String textOf(const eng::Dimension& d, int segment) {
  const std::string text = d.getValueText(segment);
  // An empty engine text becomes a null string, which callers can tell from a written value.
  return text.empty() ? String() : String(text);
}
static std::optional<double> valueOf(const eng::Dimension& d) {
  // With several segments there is no overall value; otherwise segment 0 carries it.
  return segmentsOf(d) ? std::nullopt : d.getSegValue(0);
}

std::optional<double> Dimension::get_Value() const {
  return call([&] { return valueOf(engine(this)); });
}
String Dimension::get_ValueString() const {
  return call([&] { return segmentsOf(engine(this)) ? String() : textOf(engine(this), 0); });
}
int Dimension::get_NumberOfSegments() const {
  return call([&] { return segmentsOf(engine(this)); });
}
Ref<DimensionSegmentArray> Dimension::get_Segments() const {
  return call([&] {
    std::vector<Ref<DimensionSegment>> all;
    // For a single value the loop does not run and the array is empty.
    for (int i = 0; i < segmentsOf(engine(this)); ++i)
      all.push_back(New<DimensionSegment>(Document::of(documentOf(this)), engine(this).id(), i));
    return arrayOf<DimensionSegmentArray>(all);
  });
}

// --- what it holds

static void lock(const eng::Dimension& d, int segment, bool isLocked) {
  // Used for whole dimensions and for single segments. The label and shape tests apply to
  // unlocking as well.
  if (d.isLabeled()) throw InvalidOperationException("Cannot make segment locked if it has been labeled.");
  if (d.getShape() == DimensionShape::Radial || d.getShape() == DimensionShape::Spot)
    throw InvalidOperationException("The radial and spot dimension cannot be locked.");
  // Locking keeps the present value, so there must be one; unlocking needs none.
  if (isLocked && !d.getSegValue(segment))
    throw InvalidOperationException("The dimension has no value now that could be kept.");
  change(d.document(), "Document regeneration failed.", [&] { d.document().edit(d)->setSegLocked(segment, isLocked); });
}

static const eng::Dimension& single(const eng::Dimension& d) {
  // Several linear segments each have their own lock, so the caller must go through the segments.
  // Other shapes pass and are handled through segment 0.
  if (segmentsOf(d) && d.getShape() == DimensionShape::Linear)
    throw InvalidOperationException(
        "Cannot access this property if this dimension is linear shape with more than one segments.");
  return d;
}
bool Dimension::get_IsLocked() const {
  return call([&] { return single(engine(this)).isSegLocked(0); });
}
void Dimension::set_IsLocked(bool isLocked) {
  call([&] { lock(single(engine(this)), 0, isLocked); });
}

bool Dimension::get_AreSegmentsEqual() const { return get<&eng::Dimension::equal>(this); }
void Dimension::set_AreSegmentsEqual(bool areSegmentsEqual) {
  call([&] {
    const eng::Dimension& d = engine(this);
    if (d.getShape() != DimensionShape::Linear)
      throw InvalidOperationException("Cannot make segments equal for non linear dimension.");
    if (!segmentsOf(d)) throw InvalidOperationException("Cannot make segments equal if there is only one segment.");
    // The engine offers a toggle, not a setter: without this comparison, setting true on segments
    // that are already equal would make them unequal.
    if (d.equal != areSegmentsEqual)
      change(this, "AreSegmentsEqual setting failed.", [&] { edit(this)->toggleSegmentsEqual(); });
  });
}

static const eng::Dimension& labelled(const eng::Dimension& d) {
  // Reading the label is refused too, so a null label means that one could be set.
  if (!d.canBeLabeled()) throw InvalidOperationException("This dimension can not be labeled.");
  return d;
}
Ref<FamilyParameter> Dimension::get_Label() const {
  return call([&]() -> Ref<FamilyParameter> {
    const ElementId id = labelled(engine(this)).labelId;
    return id == ElementId() ? nullptr : New<FamilyParameter>(documentOf(this), id);
  });
}
void Dimension::set_Label(const Ref<FamilyParameter>& label) {
  call([&] {
    const eng::Dimension& d = labelled(engine(this));
    // A null label becomes the invalid id, which removes the present label.
    const ElementId id = label ? label->paramId() : ElementId();
    // Comes before takesLabel, because an id from another document could match an unrelated
    // parameter in this one.
    if (label && !label->isOf(documentOf(this)))
      throw Exceptions::ArgumentException("The parameter belongs to another document.", "label");
    if (label && !d.takesLabel(id))
      throw Exceptions::ArgumentException(
          "The family parameter's ParameterType is not the correct type for this dimension.", "");
    change(this, "Parameter setting failed", [&] { edit(this)->setLabel(id); });
  });
}

// --- segments

const eng::Dimension& DimensionSegment::dimension() const {
  // The id is looked up afresh, so no pointer outlives a deletion, and a segment works again once
  // its dimension is back.
  const auto* d = engine(document_).find<eng::Dimension>(dimension_);
  if (!d) throw InvalidOperationException("This dimension is already deleted.");
  // Compares with the engine's own count, not segmentsOf: if three segments shrink to one, index 0
  // still works and index 1 is refused.
  if (index_ >= d->getNumSegs()) throw InvalidOperationException("The dimension has fewer segments now.");
  return *d;
}
XYZ DimensionSegment::get_Origin() const {
  return call([&] {
    const auto at = dimension().getSegOrigin(index_);
    // Without an origin the result is a null XYZ, not the point at zero.
    return at ? geo::toXYZ(*at) : XYZ(nullptr);
  });
}
std::optional<double> DimensionSegment::get_Value() const {
  return call([&] { return dimension().getSegValue(index_); });
}
String DimensionSegment::get_ValueString() const {
  return call([&] { return textOf(dimension(), index_); });
}
bool DimensionSegment::get_IsLocked() const {
  return call([&] { return dimension().isSegLocked(index_); });
}
void DimensionSegment::set_IsLocked(bool isLocked) {
  // Skips the single() test, since the index already says which segment is meant.
  call([&] { lock(dimension(), index_, isLocked); });
}

}  // namespace Vantrel::Tarsil::DB
