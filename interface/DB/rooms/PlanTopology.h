// The circuits of a level: the areas between its walls, in each of which a room can be.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
struct Circuit;
class PlanTopology;
}
namespace Vantrel::Tarsil::DB {

class Document;
class ElementSet;
class Level;
class Phase;
class PlanCircuitSet;

// Both ask the model at each call. A circuit is there as long as the same walls and lines bound it.
class PlanTopology : public APIObject {
  Ref<Document> document_;
  ElementId levelId_, phaseId_;
  const Vantrel::Engine::PlanTopology& native() const;
public:
  PlanTopology(Ref<Document> document, ElementId levelId, ElementId phaseId);
  Ref<DB::Level> get_Level() const;
  Ref<DB::Phase> get_Phase() const;
  Ref<ElementSet> get_Rooms() const;         // on this level, and those of the phase that are not placed
  Ref<PlanCircuitSet> get_Circuits() const;  // read-only
};

class PlanCircuit : public APIObject {
  Ref<Document> document_;
  ElementId levelId_, phaseId_, optionId_;
  int id_;
  const Vantrel::Engine::PlanTopology& topology() const;
public:
  PlanCircuit(Ref<Document> document, ElementId levelId, ElementId phaseId, ElementId optionId, int id);
  const Vantrel::Engine::Circuit& native() const;
  const Ref<Document>& document() const { return document_; }
  ElementId getLevelId() const { return levelId_; }
  ElementId getPhaseId() const { return phaseId_; }
  int get_SideNum() const;  // of its outer loop
  double get_Area() const;
  bool get_IsRoomLocated() const;
  int CompareTo(const Ref<PlanCircuit>& other) const;  // by phase, then by age
};

}  // namespace Vantrel::Tarsil::DB
