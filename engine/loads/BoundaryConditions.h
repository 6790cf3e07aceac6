// Holds an analytical model at a point, along a line or all over its surface: in six directions, each of them fixed,
// released, or on a spring.
#pragma once
#include "engine/loads/LoadBase.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::BoundaryConditionsType, Tarsil::DB::Structure::TranslationRotationValue;

ENUM(SupportState, Fixed, Pinned, Roller, User)

struct Freedom {
  TranslationRotationValue value = TranslationRotationValue::Fixed;
  double modulus = 0;  // of its spring
  static constexpr auto members() { return std::tuple(&Freedom::value, &Freedom::modulus); }
  bool isPossible() const { return isMember(value) && modulus >= 0 && modulus - modulus == 0; }
};
struct Freedoms {  // translations along x, y and z, then rotations about these
  Freedom x{}, y{}, z{}, rx{}, ry{}, rz{};
  static constexpr auto members() {
    return std::tuple(&Freedoms::x, &Freedoms::y, &Freedoms::z, &Freedoms::rx, &Freedoms::ry, &Freedoms::rz);
  }
  Freedom& at(int number) { return *std::array{&x, &y, &z, &rx, &ry, &rz}[std::size_t(number)]; }
  const Freedom& at(int number) const { return const_cast<Freedoms*>(this)->at(number); }
};

class BoundaryConditions : public ElementClass<BoundaryConditions, Element> {
public:
  FIELD(ElementId, hostId, {}, Link::LiesIn);  // an analytical model
  FIELD(int, hostCurve);
  FIELD(int, hostEnd, -1);
  FIELD(BoundaryConditionsType, kind, BoundaryConditionsType::Point);
  FIELD(Freedoms, freedoms);
  FIELD(ElementId, loadId, {}, Link::Uses);  // the load that stands for its reaction; invalid: none does

  // None: loads or supports of this kind cannot stand there. Also for a load, which is as particular.
  static std::optional<LoadHost> findHost(const ADocument& document, const geo::Reference& reference,
                                          BoundaryConditionsType kind);
  static std::optional<LoadHost> findHost(const Element& host, BoundaryConditionsType kind);
  static ElementId create(ADocument& document, const LoadHost& host, BoundaryConditionsType kind,
                          const Freedoms& freedoms);

  const AnalyticalModel* getHost() const { return document().find<AnalyticalModel>(hostId); }
  bool isEnabled() const;  // its host is
  int getFreedomCount() const {
    return kind == BoundaryConditionsType::Point ? 6 : kind == BoundaryConditionsType::Line ? 4 : 3;
  }
  SupportState getState() const;
  void setState(SupportState state);
  Err associate(ElementId load);  // refuses what is none
  ElementId getCategoryId() const override { return BuiltInCategory::OST_BoundaryConditions; }
  bool canBeMoved() const override { return false; }
  geo::RepPtr getGeometry() const override;
  void annotate(Notes& notes) const override;
  static void properties(Properties<BoundaryConditions>& p);
};

}  // namespace Vantrel::Engine
