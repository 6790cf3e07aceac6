/*
 * Lets family instances tell of their networks: names, classes and abbreviations of the systems,
 * sizes of the connectors, the flow of a terminal, and the insulation and lining of a fitting. A
 * getter answers with none where the property does not belong to the element. An empty text, or a
 * thickness of 0, means that it does belong but there is nothing to tell.
 */
#include "engine/connectors/fittingCategories.h"
#include "engine/connectors/joints.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/properties.h"
#include "engine/networks/Flows.h"
#include "engine/networks/insulation.h"
#include "engine/networks/joining.h"
#include "engine/networks/systems.h"
#include "engine/runs/classifications.h"
#include "engine/runs/pipeSettings.h"
#include "engine/runs/sizeText.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using Said = std::optional<std::string>;  // none: the element has nothing to do with it

// Of all its connectors, each answer once.
static Said ofSystems(const FamilyInstance& e, FunctionRef<std::string(const QynSystem&)> say) {
  Said all;
  std::vector<std::string> known;
  for (const Connector& c : e.getConnectors()) {
    if (c.domain != Domain::DomainHvac && c.domain != Domain::DomainPiping) continue;
    // The first duct or pipe connector turns none into an empty text, so equipment that is in no
    // system yet still has the property.
    if (!all) all.emplace();
    const QynSystem* system = findSystem(e, c.number);
    std::string said = system ? say(*system) : "";
    // A connector without a system says nothing, and a repeated answer is passed over: A, B and A
    // again give A, B.
    if (said.empty() || std::find(known.begin(), known.end(), said) != known.end()) continue;
    *all += (all->empty() ? "" : ", ") + said;
    known.push_back(std::move(said));
  }
  return all;
}
static const QynSystemType* typeOf(const QynSystem& system) {
  return system.document().find<QynSystemType>(system.typeId);
}

static Said systemNamesOf(const FamilyInstance& e) {
  return ofSystems(e, [](const QynSystem& s) { return std::string(s.name); });
}
static Said systemClassesOf(const FamilyInstance& e) {
  return ofSystems(e, [](const QynSystem& s) {
    const ClassificationInfo* info = find(s.getClassification());
    return info ? std::string(info->name) : std::string();
  });
}
static Said abbreviationsOf(const FamilyInstance& e) {
  return ofSystems(e, [](const QynSystem& s) {
    const QynSystemType* type = typeOf(s);
    return type ? std::string(type->abbreviation) : std::string();
  });
}

static Said sizesOf(const FamilyInstance& e) {
  if (!isFittingCategory(e.getCategoryId())) return {};
  std::string all;
  for (const Connector& c : e.getConnectors()) {
    if (c.domain == Domain::DomainElectrical) continue;
    // Equal sizes are not merged, and the separator stands only between them: three connectors
    // give three sizes and two separators.
    if (!all.empty()) all += getPipeSettings(e.document()).connectorSeparator;
    all += sizeText(e.document(), c.domain, ConnectorAt{&e, c.number}.profile());
  }
  return all;
}

template<bool within> static std::optional<double> wrapThicknessOf(const FamilyInstance& e) {
  // A fitting without a wrap answers 0, any other instance none.
  return isFittingCategory(e.getCategoryId()) ? std::optional(thicknessAround(e, within)) : std::nullopt;
}
template<bool within> static Said typeNameOf(const FamilyInstance& e) {
  return isFittingCategory(e.getCategoryId()) ? Said(typeAround(e, within)) : std::nullopt;
}

// What a terminal lets in or out.
static const Connector* neckOf(const FamilyInstance& e) {
  const std::span<const Connector> all = e.getConnectors();
  const bool isTerminal = e.getCategoryId() == BuiltInCategory::OST_DuctTerminal;
  // With two connectors it would be open which one the flow belongs to, so only a single one
  // counts.
  return isTerminal && all.size() == 1 && all[0].domain == Domain::DomainHvac ? &all[0] : nullptr;
}
static std::optional<double> airflowOf(const FamilyInstance& e) {
  const Connector* neck = neckOf(e);
  return neck ? std::optional(needOf(e, *neck).flow) : std::nullopt;
}
static void setAirflow(FamilyInstance& e, double flow) {
  // An instance without such a neck is left as it is.
  if (const Connector* neck = neckOf(e)) setValue(e, *neck, QYN_DUCT_FLOW_PARAM, flow);
}

void addNetworkProperties(Properties<FamilyInstance>& p) {
  p.add<&systemNamesOf>(QYN_SYSTEM_NAME_PARAM);
  p.add<&systemClassesOf>(QYN_SYSTEM_CLASSIFICATION_PARAM);
  p.add<&abbreviationsOf>(QYN_DUCT_PIPE_SYSTEM_ABBREVIATION_PARAM);
  p.add<&sizesOf>(QYN_CALCULATED_SIZE);
  // Only the flow can be written here; a thickness is set on the insulation or lining itself.
  p.add<&airflowOf, &setAirflow>(QYN_DUCT_FLOW_PARAM);
  p.add<&wrapThicknessOf<false>>(QYN_REFERENCE_INSULATION_THICKNESS);
  p.add<&wrapThicknessOf<true>>(QYN_REFERENCE_LINING_THICKNESS);
  p.add<&typeNameOf<false>>(QYN_REFERENCE_INSULATION_TYPE);
  p.add<&typeNameOf<true>>(QYN_REFERENCE_LINING_TYPE);
}

}  // namespace Vantrel::Engine
