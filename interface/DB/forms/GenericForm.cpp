/*
 * Reads and changes the solid and void forms of a family, and combines and separates them, by
 * passing each request to the engine element behind the wrapper. Getters run inside call or get,
 * while setters check the arguments and the state of the form first and then edit within change,
 * which is given the texts for a failure. Sketches, symbol profiles and loops are found by a
 * number that stands for their role in the form. Measures share one path, setMeasure, which
 * refuses a value that a family parameter drives. Blends and swept blends share the conversion of
 * their profiles and vertex connections.
 */
#include "interface/DB/forms/GenericForm.h"
#include "engine/categories/Category.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/subcategories.h"
#include "engine/forms/FamilyGeomCombination.h"
#include "engine/forms/RevolutionElem.h"
#include "engine/forms/SweepElem.h"
#include "engine/sketches/Sketch.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Used for changes whose values are acceptable but whose result cannot be built; kRefused joins it
// with the text for a value that is not accepted.
static const char* const kNotRenewed = "Document regeneration failed.";
static const FailureTexts kRefused("Parameter setting failed.", kNotRenewed);  // also measures that make no solid

// --- all of them

bool GenericForm::get_Visible() const { return get<&eng::GenSweep::isVisible>(this); }
// The engine stores the opposite: a form that cuts is a void, and any other is solid.
bool GenericForm::get_IsSolid() const {
  return call([&] { return !engine(this).isCutting; });
}
// These forms have no name to set, so any value is refused, whether or not it is in use.
void GenericForm::set_Name(const String&) {
  call([&] { throw InvalidOperationException("Name could not be set because it must be unique!"); });
}

Ref<FamilyElementVisibility> GenericForm::GetVisibility() const {
  return call([&] { return copyOut<FamilyElementVisibility>(engine(this).visibility); });
}
void GenericForm::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call(
      [&](const auto&) {
        // Read before the change begins, so if the record cannot be had, the form has not been
        // touched.
        const auto record = visibility->getFamElemVisibility(FamilyElementVisibilityType::Model);
        change(this, kNotRenewed, [&] { edit(this)->visibility = record; });
      },
      ARG(visibility));
}

Ref<DB::Category> GenericForm::get_Subcategory() const {
  return call([&] {
    if (!eng::getOwnerFamily(documentOf(this)))
      throw InvalidOperationException("This property can only be accessed in a family document.");
    return DB::Category::of(documentOf(this), engine(this).subcategoryId);
  });
}
// Three conditions are checked before the edit: the document belongs to a family, the category
// comes from the same document, and forms may be drawn in it. The second matters because just the
// id is stored, and an id from another document could name something unrelated here.
void GenericForm::set_Subcategory(const Ref<DB::Category>& subcategory) {
  call(
      [&](const auto&) {
        if (!eng::getOwnerFamily(documentOf(this)))
          throw InvalidOperationException("This property can only access in family document.");
        const ElementId wanted = subcategory->get_Id();
        if (&subcategory->document() != &documentOf(this) || !eng::canDrawIn(documentOf(this), wanted))
          throw InvalidOperationException("The input subcategory is illegal.");
        change(this, "SubCategory setting failed.", [&] { edit(this)->subcategoryId = wanted; });
      },
      ARG(subcategory));
}

// The number is the role of the sketch within its form: 0 where there is a single profile, or a
// constant such as Bottom, Top or kPath. Callers must use the numbering of their own kind of form.
static Ref<DB::Sketch> sketchOf(const GenericForm* form, int number) {
  return wrap<DB::Sketch>(eng::SketchBase::findOf<eng::Sketch>(engine(form), number));
}

// --- combinations

Ref<GeomCombinationSet> CombinableElement::get_Combinations() const {
  return call([&] {
    const eng::Element& own = engine(this);
    const auto* form = eng::cast<eng::GenSweep>(&own);
    // A form knows the combination it belongs to, while an element that is not such a form, as a
    // combination itself, answers with its own id. Either way the list is built from one id.
    return list<GeomCombinationSet, GeomCombination>(documentOf(this), {form ? form->combinationId : own.id()});
  });
}
Ref<CombinableElementArray> GeomCombination::get_AllMembers() const {
  return call(
      [&] { return list<CombinableElementArray, CombinableElement>(documentOf(this), engine(this).getMemberIds()); });
}

// Turns the members into the ids of single forms, with a combination replaced by its own members.
// The least number is compared with the members as given, before that step: one combination of
// three forms counts as one and is too few for CombineElements. Nothing is changed here, so a null
// member is refused before any form is touched.
static std::vector<ElementId> formsIn(const Ref<CombinableElementArray>& members, int least, const char* tooFew) {
  if (members->get_Size() < least) throw ArgumentOutOfRangeException("members", tooFew);
  std::vector<ElementId> ids;
  for (const Ref<CombinableElement>& member : members) {
    if (!member) throw ArgumentException("The element list contains null elements.", "members");
    const auto* whole = eng::cast<eng::FamilyGeomCombination>(&engine(member));
    if (!whole) ids.push_back(engine(member).id());
    else
      for (const ElementId id : whole->getMemberIds()) ids.push_back(id);  // it becomes part of the new one
  }
  return ids;
}
Ref<GeomCombination> Document::CombineElements(const Ref<CombinableElementArray>& members) {
  return call(
      this,
      [&](const auto&) {
        const std::vector<ElementId> forms = formsIn(members, 2, "members must contain at least two elements.");
        return create<GeomCombination>(engine(this), {"Combination failed.", kNotRenewed},
                                       [&](eng::ADocument& document) {
                                         // The order matters: the combination is created, the
                                         // document is regenerated so that its members have
                                         // current geometry, and then the solid is computed.
                                         // Asking for the solid at once brings out forms that
                                         // cannot be joined while the creation can still be
                                         // refused; otherwise the error would appear at some later
                                         // use.
                                         const ElementId made = eng::FamilyGeomCombination::create(document, forms);
                                         if (document.regenerate() != eng::Err::None)
                                           throw InvalidOperationException(kNotRenewed);
                                         try {
                                           document.at<eng::FamilyGeomCombination>(made).getSolid();
                                         } catch (const geo::GeometryError&) {
                                           throw InvalidOperationException("Combination failed.");
                                         }
                                         return made;
                                       });
      },
      ARG(members));
}
void Document::SeparateElements(const Ref<CombinableElementArray>& members) {
  call(
      this,
      [&](const auto&) {
        // One member is enough here, since a single combination already stands for all the forms
        // in it.
        const std::vector<ElementId> forms = formsIn(members, 1, "members must contain at least one element.");
        change(engine(this), {"Failed to combine elements.", kNotRenewed},
               [&] { eng::FamilyGeomCombination::separate(engine(this), forms); });
      },
      ARG(members));
}

// --- extrusions and revolutions

// What follows a parameter of the family has no value of its own.
static void requireOwnValue(const GenericForm* form, BuiltInParameter id) {
  if (eng::Association::find(engine(form), id))
    throw InvalidOperationException("Parameter setting failed.", FunctionId::ofMember());
}
// The common path of the measures. The engine member and the parameter id must describe the same
// quantity, as startOffset and EXTRUSION_START_PARAM do: the id decides whether the value may be
// set, and the member is what gets written. The check comes first, so a driven value is refused
// before the form is edited.
template<auto member, BuiltInParameter id, class P, class T>
static void setMeasure(const P* form, const Arg<T>& value) {
  call(
      [&] {
        requireOwnValue(form, id);
        change<member>(form, kRefused, value);
      },
      value.info.at);
}

Ref<DB::Sketch> Extrusion::get_Sketch() const {
  return call([&] { return sketchOf(this, 0); });
}
double Extrusion::get_StartOffset() const { return get<&eng::ExtrusionElem::startOffset>(this); }
void Extrusion::set_StartOffset(double startOffset) {
  setMeasure<&eng::ExtrusionElem::startOffset, BuiltInParameter::EXTRUSION_START_PARAM>(this, ARG(startOffset));
}
double Extrusion::get_EndOffset() const { return get<&eng::ExtrusionElem::endOffset>(this); }
void Extrusion::set_EndOffset(double endOffset) {
  setMeasure<&eng::ExtrusionElem::endOffset, BuiltInParameter::EXTRUSION_END_PARAM>(this, ARG(endOffset));
}

Ref<DB::Sketch> Revolution::get_Sketch() const {
  return call([&] { return sketchOf(this, eng::RevolutionElem::Profile); });
}
Ref<ModelLine> Revolution::get_Axis() const {
  return call([&] { return wrap<ModelLine>(engine(this).findAxis()); });
}
double Revolution::get_StartAngle() const { return get<&eng::RevolutionElem::startAngle>(this); }
void Revolution::set_StartAngle(double startAngle) {
  setMeasure<&eng::RevolutionElem::startAngle, BuiltInParameter::REVOLUTION_START_ANGLE>(this, ARG(startAngle));
}
double Revolution::get_EndAngle() const { return get<&eng::RevolutionElem::endAngle>(this); }
void Revolution::set_EndAngle(double endAngle) {
  setMeasure<&eng::RevolutionElem::endAngle, BuiltInParameter::REVOLUTION_END_ANGLE>(this, ARG(endAngle));
}

// --- what two profiles have in common, wherever they stand

template<class F> static Ref<CurveArrArray> profileFrom(F loop, const char* missing) {
  try {
    return getCurveArrArrayByCurveLoops({loop()});
  } catch (const InvalidOperationException&) { throw InvalidOperationException(missing); }
}
// Mind the order: a VertexIndexPair is made with the top first, while the engine's connection is
// filled with the bottom first, as in setMap. Both are plain indices, so an exchange would compile
// and connect the wrong corners.
static Ref<VertexIndexPairArray> mapOf(const std::vector<eng::VertexConnection>& connections) {
  std::vector<Ref<VertexIndexPair>> pairs;
  for (const eng::VertexConnection& c : connections) pairs.push_back(New<VertexIndexPair>(c.top, c.bottom));
  return arrayOf<VertexIndexPairArray>(pairs);
}
// Replaces all connections of the form with those given. An empty map is refused, as it would
// leave the two profiles unconnected. Pairs of bottom and top given as (1, 0), (0, 0), (1, 0) are
// stored as (0, 0), (1, 0), so neither the order nor a repetition in the input matters.
template<class P> static void setMap(const P* form, const Arg<Ref<VertexIndexPairArray>>& vertexMap) {
  call(
      [&](const Ref<VertexIndexPairArray>& map) {
        if (map->get_IsEmpty()) throw ArgumentException("The input map is empty.", "vertexMap");
        kvx::set<std::pair<int, int>> pairs;  // each once, in their order
        for (const Ref<VertexIndexPair>& pair : map) pairs.insert({pair->get_Bottom(), pair->get_Top()});
        Vantrel::Arr<eng::VertexConnection> connections;
        for (const auto& [bottom, top] : pairs) connections.appendOne({bottom, top});
        change(form, kNotRenewed, [&] { edit(form)->connections = connections; });
      },
      vertexMap);
}

// --- blends

Ref<DB::Sketch> Blend::get_BottomSketch() const {
  return call([&] { return sketchOf(this, eng::BlendElem::Bottom); });
}
Ref<DB::Sketch> Blend::get_TopSketch() const {
  return call([&] { return sketchOf(this, eng::BlendElem::Top); });
}
double Blend::get_BottomOffset() const { return get<&eng::BlendElem::bottomOffset>(this); }
void Blend::set_BottomOffset(double bottomOffset) {
  setMeasure<&eng::BlendElem::bottomOffset, BuiltInParameter::BLEND_START_PARAM>(this, ARG(bottomOffset));
}
double Blend::get_TopOffset() const { return get<&eng::BlendElem::topOffset>(this); }
void Blend::set_TopOffset(double topOffset) {
  setMeasure<&eng::BlendElem::topOffset, BuiltInParameter::BLEND_END_PARAM>(this, ARG(topOffset));
}
Ref<CurveArrArray> Blend::get_BottomProfile() const {
  return call([&] {
    return profileFrom([&] { return engine(this).getProfile(eng::BlendElem::Bottom); },
                       "Cannot get the bottom profile from this blend.");
  });
}
Ref<CurveArrArray> Blend::get_TopProfile() const {
  return call([&] {
    return profileFrom([&] { return engine(this).getProfile(eng::BlendElem::Top); },
                       "Cannot get the top profile from this blend.");
  });
}
Ref<VertexIndexPairArray> Blend::GetVertexConnectionMap() const {
  return call([&] { return mapOf(engine(this).getConnections()); });
}
void Blend::SetVertexConnectionMap(const Ref<VertexIndexPairArray>& vertexMap) { setMap(this, ARG(vertexMap)); }

// --- sweeps

Ref<DB::Sketch> Sweep::get_ProfileSketch() const {
  return call([&] { return sketchOf(this, 0); });
}
// Returns null if the profile with this number is not taken from a loaded symbol. Otherwise the
// placement of the symbol, its offsets, angle and flip, is copied into a new object, so changing
// that object does not move the profile.
static Ref<FamilySymbolProfile> symbolOf(const eng::PathForm& form, int number) {
  const eng::SymbolProfile* own = form.findSymbolProfile(number);
  return own ? New<FamilySymbolProfile>(wrap<FamilySymbol>(form.document().find(own->symbolId)), own->xOffset,
                                        own->yOffset, own->angle, own->isFlipped)
             : nullptr;
}
Ref<FamilySymbolProfile> Sweep::get_ProfileSymbol() const {
  return call([&] { return symbolOf(engine(this), 0); });
}
Ref<DB::Sketch> Sweep::get_PathSketch() const {
  return call([&] { return sketchOf(this, eng::PathForm::kPath); });
}
Ref<DB::Path3d> Sweep::get_Path3d() const {
  return call([&] { return wrap<DB::Path3d>(&engine(this).getPath()); });
}
bool Sweep::get_IsTrajectorySegmentationEnabled() const { return get<&eng::SweepElem::isTrajSegmented>(this); }
void Sweep::set_IsTrajectorySegmentationEnabled(bool value) {
  setMeasure<&eng::SweepElem::isTrajSegmented, BuiltInParameter::SWEEP_TRAJ_SEGMENTED>(this, ARG(value));
}
double Sweep::get_MaxSegmentAngle() const { return get<&eng::SweepElem::maxSegmentAngle>(this); }
// Written out instead of using setMeasure, because the angle is adjusted and depends on another
// setting. The checks run from the argument to the state of the sweep to the family parameter, and
// that order decides which refusal a caller sees if several apply.
void Sweep::set_MaxSegmentAngle(double maxSegAngle) {
  call([&] {
    constexpr double turn = 6.28318530717958;
    // A full turn computed as a double is 6.283185307179586, a little above this constant, and
    // would fail the range check. Values within the tolerance are therefore set to the constant
    // itself.
    const double angle = std::abs(maxSegAngle - turn) <= geo::kEqual ? turn : maxSegAngle;
    // Put as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(angle >= 0 && angle <= turn))
      throw ArgumentOutOfRangeException("maxSegAngle", "The angle value must between 0.00 and 360.00 degrees.");
    if (!engine(this).isTrajSegmented)
      throw InvalidOperationException("This property cannot be set when trajectory segmentation is disabled.");
    requireOwnValue(this, BuiltInParameter::SWEEP_MAX_SEG_ANGLE);
    change(this, kRefused, [&] { edit(this)->maxSegmentAngle = angle; });
  });
}

Ref<DB::Sketch> SweptBlend::get_BottomSketch() const {
  return call([&] { return sketchOf(this, 0); });
}
Ref<DB::Sketch> SweptBlend::get_TopSketch() const {
  return call([&] { return sketchOf(this, 1); });
}
Ref<FamilySymbolProfile> SweptBlend::get_BottomProfileSymbol() const {
  return call([&] { return symbolOf(engine(this), 0); });
}
Ref<FamilySymbolProfile> SweptBlend::get_TopProfileSymbol() const {
  return call([&] { return symbolOf(engine(this), 1); });
}
Ref<DB::Sketch> SweptBlend::get_PathSketch() const {
  return call([&] { return sketchOf(this, eng::PathForm::kPath); });
}
// Gives a curve just for a path that was picked; for a path of another kind, such as a sketched
// one, the cast yields null and so does the method. If several curves were picked, the first one
// is returned.
Ref<DB::Curve> SweptBlend::get_SelectedPath() const {
  return call([&]() -> Ref<DB::Curve> {
    const auto* path = eng::cast<eng::Path3d>(&engine(this).getPath());
    const std::vector<const eng::CurveElem*> curves = path ? path->getCurves() : std::vector<const eng::CurveElem*>();
    if (curves.empty()) return nullptr;
    const geo::Extract whole = extractOf(*curves[0]);
    return as<DB::Curve>(GeometryObject::of(whole.at(whole.rep->nodes[0])));
  });
}
Ref<CurveArrArray> SweptBlend::get_BottomProfile() const {
  return call([&] {
    return profileFrom([&] { return engine(this).getLoop(0); }, "Cannot get the bottom profile from this swept blend.");
  });
}
Ref<CurveArrArray> SweptBlend::get_TopProfile() const {
  return call([&] {
    return profileFrom([&] { return engine(this).getLoop(1); }, "Cannot get the top profile from this swept blend.");
  });
}
Ref<VertexIndexPairArray> SweptBlend::GetVertexConnectionMap() const {
  return call([&] {
    // The connections of a swept blend may have to be worked out from its geometry, and that can
    // fail, so the geometry error is turned into one that callers of this interface expect.
    try {
      return mapOf(engine(this).getConnections());
    } catch (const geo::GeometryError&) {
      throw InvalidOperationException("Cannot get the vertex connection map from this swept blend.");
    }
  });
}
void SweptBlend::SetVertexConnectionMap(const Ref<VertexIndexPairArray>& vertexMap) { setMap(this, ARG(vertexMap)); }

}  // namespace Vantrel::Tarsil::DB
