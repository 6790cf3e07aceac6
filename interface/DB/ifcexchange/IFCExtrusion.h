// Bodies as extrusions: how a shape is taken apart into them, and what exporters remember of those that they write.
// What is called scaled counts in the units of the file, all else in feet.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/IFC.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
struct CanExportExtrusionInfo;
struct IFCExportBodyParams;
struct IFCExtrusionData;
struct IFCFamilyInstanceExtrusionExportResults;
}
namespace Vantrel::Tarsil::DB {
class CurveLoop;
class Face;
class GeometryObject;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;

class IFCExtrusionData : public Owning<Vantrel::Engine::IFCExtrusionData> {  // one extrusion
public:
  using Owning::Owning;
  IFCExtrusionData();  // still empty
  PROPERTY(double, ScaledExtrusionLength);
  PROPERTY(IFCExtrusionBasis, ExtrusionBasis);  // the axis along which it leads
  XYZ get_ExtrusionDirection() const;
  void set_ExtrusionDirection(const XYZ& dir);
  bool IsValid() const;                       // it has a closed loop, a direction and a length
  void AddLoop(const Ref<CurveLoop>& pLoop);  // a copy
  void ClearLoops();
  std::vector<Ref<CurveLoop>> GetLoops() const;  // copies; the outline comes first
};

class IFCExtrusionCalculatorOptions : public Owning<Vantrel::Engine::CanExportExtrusionInfo> {
public:
  using Owning::Owning;
  IFCExtrusionCalculatorOptions(const Ref<ExporterIFC>& exporterIFC, IFCExtrusionAxes extrusionAxes,
                                const XYZ& customAxis, double scale);
  PROPERTY(IFCExtrusionAxes, ExtrusionAxes);  // along which an extrusion may lead
  XYZ get_CustomAxis() const;
  void set_CustomAxis(const XYZ& customAxis);
  PROPERTY(double, Scale);  // of the lengths that are found
};

class IFCExtrusionCalculatorUtils : public Object {
  IFCExtrusionCalculatorUtils() = delete;
public:
  // Of which extrusions a body consists. None: of something else. Faces count when all of their solid are there.
  static std::vector<Ref<IFCExtrusionData>> CalculateExtrusionData(const Ref<IFCExtrusionCalculatorOptions>& extrInfo,
                                                                   const std::vector<Ref<Face>>& allInputFaces);
  static std::vector<Ref<IFCExtrusionData>> CalculateExtrusionData(
      const Ref<IFCExtrusionCalculatorOptions>& extrusionOptions, const Ref<GeometryObject>& geometryObject);
};

class IFCExtrusionCreationData : public Owning<Vantrel::Engine::IFCExportBodyParams> {  // the body of an element
public:
  using Owning::Owning;
  IFCExtrusionCreationData();
  PROPERTY(double, ScaledArea);
  PROPERTY(double, ScaledHeight);
  PROPERTY(double, ScaledLength);
  PROPERTY(double, ScaledWidth);
  PROPERTY(double, ScaledInnerPerimeter);
  PROPERTY(double, ScaledOuterPerimeter);
  PROPERTY(double, Slope);
  PROPERTY(IFCExtrusionAxes, PossibleExtrusionAxes);
  bool get_HasCustomAxis() const;
  XYZ get_CustomAxis() const;
  void set_CustomAxis(const XYZ& extrDir);
  PROPERTY(bool, AreInnerRegionsOpenings);
  void SetLocalPlacement(const Ref<IFCAnyHandle>& localPlacement);
  Ref<IFCAnyHandle> GetLocalPlacement() const;
  std::vector<Ref<IFCExtrusionData>> GetOpenings() const;  // copies
  void AddOpening(const Ref<IFCExtrusionData>& data);      // a copy
  void ClearOpenings();
};

// What ExporterIFCUtils::ExportFamilyInstanceAsExtrusion has written.
class IFCFamilyInstanceExtrusionExportResults
    : public Owning<Vantrel::Engine::IFCFamilyInstanceExtrusionExportResults> {
public:
  using Owning::Owning;
  ElementId get_MaterialId() const;
  XYZ get_ExtraOffset() const;  // by which the solid has to be moved to stand where the element does
  std::vector<Ref<IFCExtrusionData>> GetCutPairOpenings() const;
  Ref<IFCAnyHandle> GetExtrusionHandle() const;  // without a value: the element is no extrusion
};

}  // namespace Vantrel::Tarsil::DB::IFC
