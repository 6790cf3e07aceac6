// The systems of air and of water, and their types.
#pragma once
#include "engine/networks/QynSystem.h"
#include "engine/runs/fluids.h"
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Networks.h"

namespace Vantrel::Engine {

using Tarsil::DB::Mechanical::RiseDropSymbol;
using Tarsil::DB::Plumbing::FlowConversionMode;

// What systems of one kind have in common: what they carry, and how they are drawn.
class QynSystemType : public ElementClass<QynSystemType, ElementType> {
public:
  FIELD(MEPSystemClassification, classification);
  FIELD(std::string, abbreviation, {}, BuiltInParameter::QYN_SYSTEM_ABBREVIATION_PARAM);
  FIELD(int, lineWeight, -1);                       // 1 to 16; -1: that of the category
  FIELD(std::uint32_t, lineColor);                  // red in the lowest byte
  FIELD(ElementId, linePatternId, {}, Link::Uses);  // invalid: solid lines
  FIELD(ElementId, materialId, {}, Link::Uses);

  virtual Domain getDomain() const { return Domain::DomainUndefined; }
  virtual bool allows(RiseDropSymbol symbol) const;
  bool isSimilarTo(const ElementType& other) const override;  // what a system carries was said when it was made
  Needed getNeeded() const override;                          // while a system has it
  // Refuses what such systems do not carry, and names that are taken.
  static ElementId create(ADocument& document, const ARuntimeClass& kind, MEPSystemClassification carries,
                          const std::string& name);
  static void properties(Properties<QynSystemType>& p);
};

class QynHvacSystemType : public ElementClass<QynHvacSystemType, QynSystemType> {
public:
  FIELD(RiseDropSymbol, riseDrop, RiseDropSymbol::Cross, BuiltInParameter::QYN_SYSTEM_RISEDROP_PARAM);
  Domain getDomain() const override { return Domain::DomainHvac; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctSystem; }
};

class QynPipingSystemType : public ElementClass<QynPipingSystemType, QynSystemType> {
  using enum RiseDropSymbol;
public:
  FIELD(FlowConversionMode, flowConversion, FlowConversionMode::Tanks,
        BuiltInParameter::QYN_SYSTEM_FLOW_CONVERSION_METHOD_PARAM);
  FIELD(RiseDropSymbol, twoLineRise, YinYangFilled, BuiltInParameter::QYN_SYSTEM_RISEDROP_2LINERISESYMBOL_PARAM);
  FIELD(RiseDropSymbol, twoLineDrop, YinYang, BuiltInParameter::QYN_SYSTEM_RISEDROP_2LINEDROPSYMBOL_PARAM);
  FIELD(RiseDropSymbol, bendRise, BendFullCircle, BuiltInParameter::QYN_SYSTEM_RISEDROP_1LINERISESYMBOL_PARAM);
  FIELD(RiseDropSymbol, bendDrop, BendThreeQuarterCircle, BuiltInParameter::QYN_SYSTEM_RISEDROP_1LINEDROPSYMBOL_PARAM);
  FIELD(RiseDropSymbol, junctionRise, TeeFullCircle, BuiltInParameter::QYN_SYSTEM_RISEDROP_1LINETEEUPSYMBOL_PARAM);
  FIELD(RiseDropSymbol, junctionDrop, TeeHalfCircle, BuiltInParameter::QYN_SYSTEM_RISEDROP_1LINETEEDOWNSYMBOL_PARAM);
  FIELD(ElementId, fluidTypeId, {}, {Link::Holds, BuiltInParameter::QYN_PIPE_FLUID_TYPE_PARAM});
  FIELD(double, fluidTemperature, 293.15,
        {BuiltInParameter::QYN_PIPE_FLUID_TEMPERATURE_PARAM, Limit::Factor});  // kelvins
  Domain getDomain() const override { return Domain::DomainPiping; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipingSystem; }
  bool allows(RiseDropSymbol symbol) const override;
  Fluid getFluid() const;  // as it is at that temperature; none was chosen: the first one that there is
};

class QynHvacSystem : public ElementClass<QynHvacSystem, QynSystem> {
public:
  Domain getDomain() const override { return Domain::DomainHvac; }
  MEPSystemClassification getClassification() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctSystem; }
  static void properties(Properties<QynHvacSystem>& p);  // systemProperties.cpp
};
class QynPipingSystem : public ElementClass<QynPipingSystem, QynSystem> {
public:
  Domain getDomain() const override { return Domain::DomainPiping; }
  MEPSystemClassification getClassification() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipingSystem; }
  static void properties(Properties<QynPipingSystem>& p);
};

// Without a name it gets the next one of its type.
ElementId createSystem(ADocument& document, const QynSystemType& type, const std::string& name = {});
// The first type of that classification; invalid: the document has none.
ElementId findSystemType(const ADocument& document, MEPSystemClassification carries);
// Of the system in which a run, a fitting or what lies around them is, and by whose lines it is drawn. Null: of none.
const QynSystemType* findSystemTypeOf(const Element& e);

}  // namespace Vantrel::Engine
