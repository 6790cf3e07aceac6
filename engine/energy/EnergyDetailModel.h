// An energy model in the hands of an add-in. Its spaces, surfaces and openings are looked up in it at each call, until
// it goes or is emptied.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/energy/EnergyModel.h"

namespace Vantrel::Engine {

struct Polyloop {  // a flat outline
  Outline3 points;
  geo::Vec getCentroid() const;
  geo::Vec getDirection() const { return unit(geo::areaVector(points)); }
  double computeArea() const { return length(geo::areaVector(points)); }
};

class LivingEnergyModel : public ReferenceableClass {
public:
  EnergyModel model{};
  std::vector<std::vector<int>> surfacesOf{};  // by space
  LivingEnergyModel() = default;
  explicit LivingEnergyModel(EnergyModel made);
};

class EnergyDetailModel {
  Owner<LivingEnergyModel> living_;
  WeakPointer<ADocument> document_;
public:
  EnergyDetailModel(ADocument& document, const EnergyModelOptions& options);
  LivingEnergyModel& get() const { return *living_.ptr(); }
  void destroy();          // it is empty then, and nobody finds a part of it
  bool transform() const;  // false: its document is closed
};

analysis::EnergyAnalysisOpeningType kindOf(analysis::gbXMLOpeningType type);

}  // namespace Vantrel::Engine
