/*
 * Keeps a wire type in step with the table of wire sizes and picks the conductors for a circuit
 * from that table. The setters run from the top down: a new material chooses a temperature rating,
 * and a new rating chooses the insulation and the largest size. chooseWires takes the rows for the
 * type's material and rating, corrects the current for the ambient temperature, adds parallel runs
 * until a hot conductor carries its share, and then sizes neutral and ground. getText turns the
 * result into a label.
 */
#include "engine/circuits/QynWireType.h"
#include <cmath>
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

// --- what it is made of

const WireTemperatureRatingInfo* QynWireType::getRows() const {
  // Looked up afresh at each call, so the answer follows the present table and the present two
  // ids; the setters below rely on that.
  const QynWireSizesElem* table = QynWireSizesElem::find(document());
  return table ? table->findRating(materialId, temperatureRatingId) : nullptr;
}

// Among these, the one that is called like that, or the first.
template<class Ids> static ElementId findLike(const ADocument& document, const Ids& ids, ElementId like) {
  // The loop stops at the first id that is equal or has the same name, so the order of ids decides
  // between namesakes. If like leads to no element, only an equal id or the first one can win; an
  // empty list gives an empty id.
  const Element* wanted = document.find(like);
  ElementId first;
  for (const ElementId id : ids) {
    if (id == like) return id;
    const Element* e = document.find(id);
    if (e && wanted && e->getName() == wanted->getName()) return id;
    if (first == ElementId()) first = id;
  }
  return first;
}

void QynWireType::setMaterial(ElementId id) {
  const QynWireSizesElem* table = QynWireSizesElem::find(document());
  const WireMaterialInfo* rows = table ? table->findMaterial(id) : nullptr;
  if (!rows) throw ArgumentException("It is no material of wires.", "value");
  // Must be set before the rating, because setTemperatureRating looks up its rows through getRows,
  // which reads materialId.
  materialId = id;
  std::vector<ElementId> ratings;
  for (const auto& [rating, info] : rows->ratings) ratings.push_back(rating);
  setTemperatureRating(findLike(document(), ratings, temperatureRatingId));
}
void QynWireType::setTemperatureRating(ElementId id) {
  // The new id goes in first, since getRows reads the field; the old one is put back before the
  // throw.
  const ElementId before = std::exchange(temperatureRatingId, id);
  const WireTemperatureRatingInfo* rows = getRows();
  if (!rows) {
    temperatureRatingId = before;
    throw ArgumentException("The material has no such temperature rating.", "value");
  }
  insulationId = findLike(document(), rows->insulations, insulationId);
  const WireSizeItem* size = rows->findSize(maxConductorSize);
  // The chosen limit survives if the new rows still have that size in use; otherwise the first
  // size in use replaces it.
  if (!size || !size->inUse) {
    const auto usable = std::find_if(rows->sizes.begin(), rows->sizes.end(), [](auto& s) { return s.inUse; });
    maxConductorSize = usable == rows->sizes.end() ? std::string() : usable->size;
  }
}
void QynWireType::setInsulation(ElementId id) {
  const WireTemperatureRatingInfo* rows = getRows();
  if (!rows || findInArr(rows->insulations, id) < 0)
    throw ArgumentException("The temperature rating has no such insulation.", "value");
  insulationId = id;
}

static void setMultiplier(QynWireType& type, double value) {
  // Written as a negation so that NaN is refused too, which value < 0 would let through. Zero is
  // allowed.
  if (!(value >= 0)) throw ArgumentException("It cannot be below zero.", "value");
  type.neutralMultiplier = value;
}
void QynWireType::properties(Properties<QynWireType>& p) {
  using enum BuiltInParameter;
  // These four name a setter, so that a change goes through its checks; the other parameters are
  // named at their FIELD.
  p.add<&QynWireType::materialId, &QynWireType::setMaterial>(QYN_WIRE_MATERIAL_PARAM);
  p.add<&QynWireType::temperatureRatingId, &QynWireType::setTemperatureRating>(QYN_WIRE_TEMPERATURE_RATING_PARAM);
  p.add<&QynWireType::insulationId, &QynWireType::setInsulation>(QYN_WIRE_INSULATION_PARAM);
  p.add<&QynWireType::neutralMultiplier, &setMultiplier>(QYN_WIRE_NEUTRAL_MULTIPLIER_PARAM);
}

// --- how thick they are

constexpr int kMostRuns = 100;

// The thinnest that carries the current, up to the largest that the type allows.
static const WireSizeItem* thinnest(const WireTemperatureRatingInfo& rows, const std::string& largest, double current) {
  // Needs the sizes in order from thin to thick. The limit is tested before the break, so the
  // largest size itself may still be chosen, and the search ends there even if that size is not in
  // use.
  for (const WireSizeItem& item : rows.sizes) {
    if (item.inUse && item.ampacity >= current) return &item;
    if (item.size == largest) break;
  }
  return nullptr;
}

std::optional<WireChoice> chooseWires(const QynWireType& type, const WireDemand& demand) {
  const QynWireSizesElem* table = QynWireSizesElem::find(type.document());
  const WireTemperatureRatingInfo* rows = type.getRows();
  if (!rows) return {};
  // The table cannot be null here, because getRows finds rows only through it.
  const double factor = rows->getCorrection(table->ambientTemperature);
  if (!(factor > 0)) return {};
  WireChoice choice;
  const WireSizeItem* hot = nullptr;
  while (!hot) {
    // Each turn spreads the current over one more run. With a rating of 400 and a factor of 0.8
    // one run must carry 500; if the largest size bears 380, the second turn asks for 250 per run
    // and finds a wire.
    if (++choice.runs > kMostRuns) return {};
    hot = thinnest(*rows, type.maxConductorSize, demand.rating / factor / choice.runs);
  }
  choice.hots = demand.poles;
  choice.hotSize = hot->size;
  choice.diameter = hot->diameter;
  if (demand.poles == 1 || !demand.isBalanced || type.neutralRequired) {
    // On a single pole the neutral brings back the whole current of the hot conductor, so it is
    // sized by the rating whatever the mode says.
    const bool asHot = type.neutralMode == NeutralMode::HotConductorSize || demand.poles == 1;
    const double current = (asHot ? demand.rating : demand.unbalanced) * type.neutralMultiplier / factor / choice.runs;
    // With a multiplier of 1 the current equals that of the hot conductor, so its size is reused.
    // Otherwise the search is not held to maxConductorSize. An unbalanced current of 40, a
    // multiplier of 1.5, a factor of 0.8 and 2 runs ask for 40 * 1.5 / 0.8 / 2 = 37.5.
    const WireSizeItem* neutral = asHot && type.neutralMultiplier == 1 ? hot : thinnest(*rows, {}, current);
    choice.neutrals = 1;
    choice.neutralSize = (neutral ? neutral : hot)->size;
  }
  const Arr<GroundConductorSizeInfo>& grounds = table->findMaterial(type.materialId)->grounds;
  // Goes by the full rating, neither corrected for heat nor divided by the runs. The list must
  // ascend: with entries for 60 and 100, a rating of 70 takes the one for 100. Above the last
  // entry, the last one serves.
  const auto ground = std::find_if(grounds.begin(), grounds.end(),
                                   [&](const auto& g) { return g.ampacity >= demand.rating; });
  if (!grounds.empty()) {
    choice.grounds = 1;
    choice.groundSize = (ground == grounds.end() ? grounds.last() : *ground).size;
  }
  return choice;
}

std::string WireChoice::getText() const {
  std::string text;
  // A count of zero leaves no trace, so a circuit without neutral reads "3-#10, 1-#10".
  const auto add = [&](int count, const std::string& size) {
    if (count > 0) text += (text.empty() ? "" : ", ") + std::to_string(count) + "-#" + size;
  };
  add(hots, hotSize);
  add(neutrals, neutralSize);
  add(grounds, groundSize);
  return runs > 1 ? std::to_string(runs) + " x (" + text + ")" : text;
}

}  // namespace Vantrel::Engine
