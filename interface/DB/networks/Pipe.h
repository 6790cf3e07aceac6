// Pipes, stiff and flexible, and their types.
#pragma once
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Engine {
// Naming these classes is enough here, since the aliases below need no definition; code that reads
// their fields has to include the engine headers.
class QynFlexPipeCurve;
class QynFlexPipeType;
class QynPipeConnectionType;
class QynPipeCurve;
class QynPipeMaterialType;
class QynPipeScheduleType;
class QynPipeType;
}
namespace Vantrel::Tarsil::DB::Plumbing {

// Adds nothing to ElementType but the engine class it stands for. The alias Engine is what keeps
// this wrapper apart from the two below, which have the same body.
class PipeMaterialType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynPipeMaterialType;
  using ElementType::ElementType;
};
class PipeConnectionType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynPipeConnectionType;
  using ElementType::ElementType;
};
class PipeScheduleType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynPipeScheduleType;
  using ElementType::ElementType;
};

// Its material, connection and schedule name the sizes that there are: see PipeSizeSettings.
class PipeType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::QynPipeType;
  using MEPCurveType::MEPCurveType;
  // The three getters follow ids stored in the engine's type, so each call sees the present
  // choice.
  Ref<PipeMaterialType> get_Material() const;
  Ref<PipeConnectionType> get_ConnectionType() const;
  Ref<PipeScheduleType> get_Class() const;
  // An override, so that a call through MEPCurveType ends in the same exception.
  void set_Roughness(double roughness) override;  // refuses: the material has it
};
class FlexPipeType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::QynFlexPipeType;
  using MEPCurveType::MEPCurveType;
};

class Pipe : public MEPCurve {
public:
  using Engine = Vantrel::Engine::QynPipeCurve;
  using MEPCurve::MEPCurve;
  Ref<Plumbing::PipeType> get_PipeType() const;
  void set_PipeType(const Ref<Plumbing::PipeType>& value);
  PipeFlowState get_FlowState() const;
  // A placeholder is a sketch of a pipe: see PlumbingUtils
  bool get_IsPlaceholder() const;
  static Ref<Pipe> CreatePlaceholder(const Ref<Document>& document, ElementId pipeTypeId, ElementId levelId,
                                     const XYZ& firstPoint, const XYZ& secondPoint);
  // Lets a caller test an id before handing it to CreatePlaceholder, as IsLevelId does for the
  // level.
  static bool IsPipeTypeId(const Ref<Document>& document, ElementId pipeTypeId);
  static bool IsLevelId(const Ref<Document>& document, ElementId levelId);
};

// Unlike Pipe it has a list of points for its course, and no placeholders.
class FlexPipe : public MEPCurve {
public:
  using Engine = Vantrel::Engine::QynFlexPipeCurve;
  using MEPCurve::MEPCurve;
  Ref<Plumbing::FlexPipeType> get_FlexPipeType() const;
  void set_FlexPipeType(const Ref<Plumbing::FlexPipeType>& value);
  PipeFlowState get_FlowState() const;
  std::vector<XYZ> get_Points() const;  // through which it runs smoothly
  void set_Points(const std::vector<XYZ>& points);
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
