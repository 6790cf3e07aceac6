// The building as programs that calculate its energy want it: closed spaces, the surfaces between them, and what is
// open in these. A snapshot: it stays as it is when the building changes. Lengths are in feet, angles in degrees.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Energy.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class EnergyDetailModel;
struct EnergyModelOptions;
struct EnergyOpening;
struct EnergySpace;
struct EnergySurface;
class LivingEnergyModel;
struct Polyloop;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Analysis {

class EnergyAnalysisOpening;
class EnergyAnalysisSurface;

class EnergyAnalysisDetailModelOptions : public Owning<Vantrel::Engine::EnergyModelOptions> {
public:
  using Owning::Owning;
  EnergyAnalysisDetailModelOptions();  // the final model, with shades; a curtain wall is one window
  PROPERTY(EnergyAnalysisDetailModelTier, Tier);
  PROPERTY(bool, IncludeShadingSurfaces);
  PROPERTY(bool, SimplifyCurtainSystems);
  PROPERTY(bool, ExportMullions);  // panels are as large as what their mullions leave free
};

class Polyloop : public Owning<Vantrel::Engine::Polyloop> {  // a flat outline, the caller's own
public:
  using Owning::Owning;
  XYZ get_Centroid() const;
  XYZ get_Direction() const;  // from where it runs counterclockwise
  double ComputeArea() const;
  std::vector<XYZ> GetPoints() const;
};

// Whoever holds a part of a model finds it there as long as the model lives.
class EnergyAnalysisPart : public Object {
protected:
  TarsilAPIManagedWeakPointer<Vantrel::Engine::LivingEnergyModel> model_;
  int number_;
  explicit EnergyAnalysisPart(Vantrel::Engine::LivingEnergyModel& model, int number);
public:
  void Dispose() { model_.Dispose(); }
};

class EnergyAnalysisSpace : public EnergyAnalysisPart {
public:
  EnergyAnalysisSpace(Vantrel::Engine::LivingEnergyModel& model, int number) : EnergyAnalysisPart(model, number) {}
  const Vantrel::Engine::EnergySpace& native() const;
  ElementId get_SpatialElementId() const;
  double get_Area() const;              // as the document measures it
  double get_AnalyticalVolume() const;  // up to the middle of its walls
  double get_InnerVolume() const;       // between their faces
  String get_Name() const;
  String get_Description() const;
  String get_ComposedName() const;  // with its number
  std::vector<Ref<EnergyAnalysisSurface>> GetAnalyticalSurfaces() const;
  std::vector<Ref<Polyloop>> GetClosedShell() const;
  std::vector<Ref<Polyloop>> GetBoundary() const;  // at its foot
};

class EnergyAnalysisSurface : public EnergyAnalysisPart {
  bool isShade_;
public:
  EnergyAnalysisSurface(Vantrel::Engine::LivingEnergyModel& model, int number, bool isShade)
      : EnergyAnalysisPart(model, number),
        isShade_(isShade) {}
  const Vantrel::Engine::EnergySurface& native() const;
  double get_Width() const;  // of a rectangle as large as it is
  double get_Height() const;
  double get_Azimuth() const;  // of where it looks, clockwise from north
  double get_Tilt() const;     // 0: it looks up
  XYZ get_Corner() const;      // the lower left one of that rectangle
  XYZ get_Normal() const;      // out of the first space
  gbXMLSurfaceType get_Type() const;
  EnergyAnalysisSurfaceType get_SurfaceType() const;
  LinkElementId get_OriginatingElementId() const;  // what is built there
  String get_OriginatingElementDescription() const;
  String get_Id() const;  // the same as long as its spaces and its element are
  String get_Name() const;
  Ref<EnergyAnalysisSpace> GetAnalyticalSpace() const;          // null: it only gives shade
  Ref<EnergyAnalysisSpace> GetAdjacentAnalyticalSpace() const;  // null: it is an outer one
  std::vector<Ref<EnergyAnalysisOpening>> GetAnalyticalOpenings() const;
  Ref<Polyloop> GetPolyloop() const;
};

class EnergyAnalysisOpening : public EnergyAnalysisPart {
  int surface_;
public:
  EnergyAnalysisOpening(Vantrel::Engine::LivingEnergyModel& model, int surface, int number)
      : EnergyAnalysisPart(model, number),
        surface_(surface) {}
  const Vantrel::Engine::EnergyOpening& native() const;
  double get_Width() const;
  double get_Height() const;
  XYZ get_Corner() const;
  gbXMLOpeningType get_Type() const;
  EnergyAnalysisOpeningType get_OpeningType() const;
  LinkElementId get_OriginatingElementId() const;
  String get_OriginatingElementDescription() const;
  String get_Id() const;
  String get_Name() const;
  Ref<EnergyAnalysisSurface> GetAnalyticalSurface() const;
  Ref<Polyloop> GetPolyloop() const;
};

class EnergyAnalysisDetailModel : public Owning<Vantrel::Engine::EnergyDetailModel> {
public:
  using Owning::Owning;
  static Ref<EnergyAnalysisDetailModel> Create(const Ref<DB::Document>& document,
                                               const Ref<EnergyAnalysisDetailModelOptions>& options);
  static void Destroy(const Ref<EnergyAnalysisDetailModel>& model);  // it is empty then
  EnergyAnalysisDetailModelTier get_Tier() const;
  bool get_IncludeShadingSurfaces() const;
  bool get_SimplifyCurtainSystems() const;
  bool get_ExportMullions() const;
  std::vector<Ref<EnergyAnalysisSpace>> GetAnalyticalSpaces() const;
  std::vector<Ref<EnergyAnalysisSurface>> GetAnalyticalSurfaces() const;
  std::vector<Ref<EnergyAnalysisOpening>> GetAnalyticalOpenings() const;
  std::vector<Ref<EnergyAnalysisSurface>> GetAnalyticalShadingSurfaces() const;
  // From the axes of the project to those of its active location: shared position and true north.
  void TransformModel();
};

}  // namespace Vantrel::Tarsil::DB::Analysis
