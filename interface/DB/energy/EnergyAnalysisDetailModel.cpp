/*
 * Gives callers the energy model that the engine builds from a document. Create hands document and
 * options to the engine and owns the result; spaces, surfaces and openings are then given out as
 * light parts, which hold the living model and their numbers in its lists and look up their data
 * at each call. Parts lead to one another by such numbers, from a space to its surfaces, on to
 * their openings and back. Outlines are handed out as Polyloop objects of their own.
 */
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "engine/energy/EnergyDetailModel.h"
#include "interface/core/Geometry.h"
#include "interface/core/Property.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Analysis {

// --- options

EnergyAnalysisDetailModelOptions::EnergyAnalysisDetailModelOptions() : Owning(Owner(new Engine())) {}
EnergyAnalysisDetailModelTier EnergyAnalysisDetailModelOptions::get_Tier() const { return get<&Engine::tier>(this); }
void EnergyAnalysisDetailModelOptions::set_Tier(const EnergyAnalysisDetailModelTier& tier) {
  call([&] {
    // Checked before it is stored, so a refused value leaves the former tier in place.
    requireMember(tier, "tier");
    engine(this).tier = tier;
  });
}
PROPERTY_OF(EnergyAnalysisDetailModelOptions, bool, IncludeShadingSurfaces, includeShadingSurfaces)
PROPERTY_OF(EnergyAnalysisDetailModelOptions, bool, SimplifyCurtainSystems, simplifyCurtainSystems)
PROPERTY_OF(EnergyAnalysisDetailModelOptions, bool, ExportMullions, exportMullions)

// --- outlines

XYZ Polyloop::get_Centroid() const {
  return call([&] { return geo::toXYZ(engine(this).getCentroid()); });
}
XYZ Polyloop::get_Direction() const {
  return call([&] { return geo::toXYZ(engine(this).getDirection()); });
}
double Polyloop::ComputeArea() const { return get<&Engine::computeArea>(this); }
std::vector<XYZ> Polyloop::GetPoints() const {
  return call([&] { return pointsOf(engine(this).points); });
}
// Each call makes a new Polyloop that owns its engine object, so asking twice for the same outline
// gives two different objects.
static Ref<Polyloop> loopOf(const eng::Outline3& outline) { return New<Polyloop>(Owner(new eng::Polyloop{outline})); }
static std::vector<Ref<Polyloop>> loopsOf(const std::vector<eng::Outline3>& outlines) {
  std::vector<Ref<Polyloop>> all;
  for (const eng::Outline3& o : outlines) all.push_back(loopOf(o));
  return all;
}

// --- parts

using Living = eng::LivingEnergyModel;
// The number is a place in one of the model's lists, not an id. It means something only together
// with this model and the list that the derived class reads.
EnergyAnalysisPart::EnergyAnalysisPart(Living& model, int number) : model_(&model), number_(number) {}
const eng::EnergySpace& EnergyAnalysisSpace::native() const {
  return model_.getValidPtr().model.spaces[std::size_t(number_)];
}
const eng::EnergySurface& EnergyAnalysisSurface::native() const {
  // Shades and surfaces are numbered separately, so number 3 exists in both lists. The flag
  // decides which is meant and has to be right when the part is made.
  const eng::EnergyModel& model = model_.getValidPtr().model;
  return (isShade_ ? model.shades : model.surfaces)[std::size_t(number_)];
}
// Takes two numbers: that of the surface, and that of the opening among those of this surface. The
// list of shades is not looked at.
const eng::EnergyOpening& EnergyAnalysisOpening::native() const {
  return model_.getValidPtr().model.surfaces[std::size_t(surface_)].openings[std::size_t(number_)];
}

// Writes a getter whose value is an expression over own, the engine's data of this part. The
// lookup happens within call, as does the conversion to T. Neither T nor the expression may
// contain a comma outside of parentheses, or the preprocessor would split it.
#define READ(Class, T, member, value) \
  T Class::member() const {           \
    return call([&]() -> T {          \
      const auto& own = native();     \
      return value;                   \
    });                               \
  }

READ(EnergyAnalysisSpace, ElementId, get_SpatialElementId, own.elementId)
READ(EnergyAnalysisSpace, double, get_Area, own.area)
READ(EnergyAnalysisSpace, double, get_AnalyticalVolume, own.volume)
READ(EnergyAnalysisSpace, double, get_InnerVolume, own.innerVolume)
READ(EnergyAnalysisSpace, String, get_Name, own.name)
READ(EnergyAnalysisSpace, String, get_Description, own.description)
READ(EnergyAnalysisSpace, String, get_ComposedName, own.fullName())
READ(EnergyAnalysisSpace, std::vector<Ref<Polyloop>>, GetClosedShell, loopsOf(own.shell))
READ(EnergyAnalysisSpace, std::vector<Ref<Polyloop>>, GetBoundary, loopsOf(own.boundary))
std::vector<Ref<EnergyAnalysisSurface>> EnergyAnalysisSpace::GetAnalyticalSurfaces() const {
  return call([&] {
    Living& living = model_.getValidPtr();
    std::vector<Ref<EnergyAnalysisSurface>> all;
    // The model keeps the numbers of the surfaces for each space, so the list of all surfaces need
    // not be searched. They count in the list of surfaces, hence false for the shade flag. A
    // surface between two spaces refers back to both.
    for (const int surface : living.surfacesOf[std::size_t(number_)])
      all.push_back(New<EnergyAnalysisSurface>(living, surface, false));
    return all;
  });
}

// An element of the document itself has no linked id, and its own id is enough. Otherwise both are
// given. Being a template, it serves surfaces and openings, which have the same two members.
template<class Shape> static LinkElementId originOf(const Shape& own) {
  return own.linkedId == ElementId() ? LinkElementId(own.elementId) : LinkElementId(own.elementId, own.linkedId);
}

// The getters that surfaces and openings share. Width, height and corner are those of a rectangle
// laid around the outline and are computed anew at each call; for an outline that is not a
// rectangle, width times height is not its area. ComputeArea of the Polyloop gives that.
#define SHAPE(Class)                                                                         \
  READ(Class, double, get_Width, eng::EnergyRectangle::around(own.outline).width)            \
  READ(Class, double, get_Height, eng::EnergyRectangle::around(own.outline).height)          \
  READ(Class, XYZ, get_Corner, geo::toXYZ(eng::EnergyRectangle::around(own.outline).corner)) \
  READ(Class, LinkElementId, get_OriginatingElementId, originOf(own))                        \
  READ(Class, String, get_OriginatingElementDescription, own.elementName)                    \
  READ(Class, String, get_Id, own.id)                                                        \
  READ(Class, String, get_Name, own.name)                                                    \
  READ(Class, Ref<Polyloop>, GetPolyloop, loopOf(own.outline))

// The order of own.spaces matters: the first is the space of the surface, the second the adjacent
// one. Null is given where there is none, so a surface with one space has no adjacent one.
SHAPE(EnergyAnalysisSurface)
READ(EnergyAnalysisSurface, double, get_Azimuth, eng::EnergyRectangle::around(own.outline).azimuth)
READ(EnergyAnalysisSurface, double, get_Tilt, eng::EnergyRectangle::around(own.outline).tilt)
READ(EnergyAnalysisSurface, XYZ, get_Normal, geo::toXYZ(unit(geo::areaVector(own.outline))))
READ(EnergyAnalysisSurface, gbXMLSurfaceType, get_Type, own.type)
READ(EnergyAnalysisSurface, EnergyAnalysisSurfaceType, get_SurfaceType, own.kind())
READ(EnergyAnalysisSurface, Ref<EnergyAnalysisSpace>, GetAnalyticalSpace,
     own.spaces.empty() ? nullptr : New<EnergyAnalysisSpace>(model_.getValidPtr(), own.spaces[0]))
READ(EnergyAnalysisSurface, Ref<EnergyAnalysisSpace>, GetAdjacentAnalyticalSpace,
     own.spaces.size() < 2 ? nullptr : New<EnergyAnalysisSpace>(model_.getValidPtr(), own.spaces[1]))
std::vector<Ref<EnergyAnalysisOpening>> EnergyAnalysisSurface::GetAnalyticalOpenings() const {
  return call([&] {
    std::vector<Ref<EnergyAnalysisOpening>> all;
    // An opening gets the number of this surface along with its own, since it is counted within
    // the surface.
    for (std::size_t i = 0; i < native().openings.size(); ++i)
      all.push_back(New<EnergyAnalysisOpening>(model_.getValidPtr(), number_, int(i)));
    return all;
  });
}

SHAPE(EnergyAnalysisOpening)
READ(EnergyAnalysisOpening, gbXMLOpeningType, get_Type, own.type)
READ(EnergyAnalysisOpening, EnergyAnalysisOpeningType, get_OpeningType, eng::kindOf(own.type))
Ref<EnergyAnalysisSurface> EnergyAnalysisOpening::GetAnalyticalSurface() const {
  return call([&] {
    // Looks the opening up before its surface is given out; the result itself is not needed.
    native();
    return New<EnergyAnalysisSurface>(model_.getValidPtr(), surface_, false);
  });
}
#undef SHAPE
#undef READ

// --- the model

Ref<EnergyAnalysisDetailModel> EnergyAnalysisDetailModel::Create(const Ref<Document>& document,
                                                                 const Ref<EnergyAnalysisDetailModelOptions>& options) {
  // The arguments reach the lambda as the engine's own types, and the new engine model belongs to
  // the object that is returned.
  return call([](eng::ADocument& d,
                 const eng::EnergyModelOptions& o) { return New<EnergyAnalysisDetailModel>(Owner(new Engine(d, o))); },
              ARG(document), ARG(options));
}
void EnergyAnalysisDetailModel::Destroy(const Ref<EnergyAnalysisDetailModel>& model) {
  call([](Engine& own) { own.destroy(); }, ARG(model));
}
// Read from the model itself, not from the options object that was handed to Create.
static const eng::EnergyModelOptions& optionsOf(const EnergyAnalysisDetailModel* self) {
  return engine(self).get().model.options;
}
EnergyAnalysisDetailModelTier EnergyAnalysisDetailModel::get_Tier() const {
  return call([&] { return optionsOf(this).tier; });
}
bool EnergyAnalysisDetailModel::get_IncludeShadingSurfaces() const {
  return call([&] { return optionsOf(this).includeShadingSurfaces; });
}
bool EnergyAnalysisDetailModel::get_SimplifyCurtainSystems() const {
  return call([&] { return optionsOf(this).simplifyCurtainSystems; });
}
bool EnergyAnalysisDetailModel::get_ExportMullions() const {
  return call([&] { return optionsOf(this).exportMullions; });
}

template<class Part, class... More>
static std::vector<Ref<Part>> partsOf(const EnergyAnalysisDetailModel* self, std::size_t count, More... more) {
  std::vector<Ref<Part>> all;
  for (std::size_t i = 0; i < count; ++i) all.push_back(New<Part>(engine(self).get(), int(i), more...));
  return all;
}
std::vector<Ref<EnergyAnalysisSpace>> EnergyAnalysisDetailModel::GetAnalyticalSpaces() const {
  return call([&] { return partsOf<EnergyAnalysisSpace>(this, engine(this).get().model.spaces.size()); });
}
std::vector<Ref<EnergyAnalysisSurface>> EnergyAnalysisDetailModel::GetAnalyticalSurfaces() const {
  return call([&] { return partsOf<EnergyAnalysisSurface>(this, engine(this).get().model.surfaces.size(), false); });
}
// The same kind of part as a surface, but counted in the list of shades, which the true stands
// for.
std::vector<Ref<EnergyAnalysisSurface>> EnergyAnalysisDetailModel::GetAnalyticalShadingSurfaces() const {
  return call([&] { return partsOf<EnergyAnalysisSurface>(this, engine(this).get().model.shades.size(), true); });
}
std::vector<Ref<EnergyAnalysisOpening>> EnergyAnalysisDetailModel::GetAnalyticalOpenings() const {
  return call([&] {
    Living& living = engine(this).get();
    std::vector<Ref<EnergyAnalysisOpening>> all;
    // Goes through the surfaces in order and through the openings of each. With two on surface 0
    // and one on surface 2, the pairs are (0, 0), (0, 1) and (2, 0).
    for (std::size_t s = 0; s < living.model.surfaces.size(); ++s)
      for (std::size_t i = 0; i < living.model.surfaces[s].openings.size(); ++i)
        all.push_back(New<EnergyAnalysisOpening>(living, int(s), int(i)));
    return all;
  });
}
void EnergyAnalysisDetailModel::TransformModel() {
  call([&] {
    // The engine reports failure by returning false, which callers get as an exception.
    if (!engine(this).transform()) throw Exceptions::InvalidOperationException("This operation failed.");
  });
}

}  // namespace Vantrel::Tarsil::DB::Analysis
