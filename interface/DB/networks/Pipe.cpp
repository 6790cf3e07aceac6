/*
 * Forwards what pipes, flexible pipes and pipe types are asked to the engine elements behind them.
 * Types, materials, connections and schedules are kept there as ids, and the getters go from the
 * id to the object it names. Both kinds of pipe go through the same helpers for type and flow
 * state, and differ in the texts of refusal and in the members they offer.
 */
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/networks/runs.h"

namespace Vantrel::Tarsil::DB::Plumbing {

using EnginePipeType = eng::QynPipeType;

// --- types

Ref<PipeMaterialType> PipeType::get_Material() const {
  return ref<PipeMaterialType, &EnginePipeType::materialId>(this);
}
Ref<PipeConnectionType> PipeType::get_ConnectionType() const {
  return ref<PipeConnectionType, &EnginePipeType::connectionTypeId>(this);
}
// The class of a pipe type is its schedule, so this getter follows scheduleId like any reader of
// the schedule.
Ref<PipeScheduleType> PipeType::get_Class() const { return ref<PipeScheduleType, &EnginePipeType::scheduleId>(this); }
void PipeType::set_Roughness(double) {
  call([&] {
    // The result is not used. The lookup comes first, so that a failure in it is raised ahead of
    // the refusal below, which comes whatever the value.
    engine(this);
    throw Exceptions::InvalidOperationException("Can not set the Roughness to a Pipe Type.", FunctionId::ofMember());
  });
}

// --- stiff ones

Ref<Plumbing::PipeType> Pipe::get_PipeType() const { return ref<Plumbing::PipeType, &eng::Element::typeId>(this); }
void Pipe::set_PipeType(const Ref<Plumbing::PipeType>& value) {
  setType(this, ARG(value), "Pipe type is not valid for this pipe.");
}
PipeFlowState Pipe::get_FlowState() const { return flowStateOf(this); }
bool Pipe::get_IsPlaceholder() const { return get<&eng::QynPipeCurve::isPlaceholder>(this); }
Ref<Pipe> Pipe::CreatePlaceholder(const Ref<Document>& document, ElementId pipeTypeId, ElementId levelId,
                                  const XYZ& firstPoint, const XYZ& secondPoint) {
  return call(
      [&](const auto&...) {
        // The lambda ignores the arguments that call hands it and takes the captured ids and
        // points, in their interface form.
        return newPlaceholder<Pipe, Plumbing::PipeType>(document, "pipeTypeId", pipeTypeId, levelId, firstPoint,
                                                        secondPoint);
      },
      ARG(document), ARG(pipeTypeId), ARG(levelId), ARG(firstPoint), ARG(secondPoint));
}
bool Pipe::IsPipeTypeId(const Ref<Document>& document, ElementId pipeTypeId) {
  return call([&](const auto&...) { return isOf<EnginePipeType>(document, pipeTypeId); }, ARG(document),
              ARG(pipeTypeId));
}
bool Pipe::IsLevelId(const Ref<Document>& document, ElementId levelId) {
  return call([&](const auto&...) { return isOf<eng::Level>(document, levelId); }, ARG(document), ARG(levelId));
}

// --- flexible ones

Ref<Plumbing::FlexPipeType> FlexPipe::get_FlexPipeType() const {
  return ref<Plumbing::FlexPipeType, &eng::Element::typeId>(this);
}
void FlexPipe::set_FlexPipeType(const Ref<Plumbing::FlexPipeType>& value) {
  setType(this, ARG(value), "Flex pipe type is not valid for this flex pipe.");
}
PipeFlowState FlexPipe::get_FlowState() const { return flowStateOf(this); }
std::vector<XYZ> FlexPipe::get_Points() const { return pointsOf(this); }
void FlexPipe::set_Points(const std::vector<XYZ>& points) { setPoints(this, points); }

}  // namespace Vantrel::Tarsil::DB::Plumbing
