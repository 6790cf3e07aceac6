/*
 * Edits the wire tables of a project and the wire types that draw on them. One table per document
 * holds materials, under them temperature ratings, and under those insulations, sizes and
 * correction factors. Sizes, factors and ground conductors are rows without an element id, so
 * their wrappers carry an owner and a key by which the row is found. Methods check their arguments
 * against the table first and change it afterwards. A wire type keeps ids and texts that must
 * agree with the table, so material, rating, then insulation and largest size are to be set in
 * that order.
 */
#include "interface/DB/circuits/WireType.h"
#include <cmath>
#include "engine/circuits/QynWireCurve.h"
#include "engine/circuits/QynWireType.h"
#include "foundation/letters.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/named.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;
using Table = eng::QynWireSizesElem;

// Upper bound for whole numbers taken from callers, temperatures included. Positive numbers up to
// it convert to double without loss, as 2^53 is about 9.0e15, so an ampacity reads back as it was
// given.
constexpr std::int64_t kMostAmperes = 1'000'000'000'000;

// For callers that can't go on without the table: a document that has none makes them throw. The
// lists of ElectricalSetting and hasConduit call Table::find themselves, because for them a
// missing table just means nothing to list.
static const Table& tableOf(const eng::ADocument& document) {
  if (const Table* table = Table::find(document)) return *table;
  throw InvalidOperationException("", FunctionId::ofMember());
}
// Texts that differ in case alone count as the same, so "thwn" is refused where "THWN" stands.
static bool isSameText(const std::string& a, const std::string& b) { return foldCase(a) == foldCase(b); }
[[noreturn]] static void refuse(const char* why = "") { throw ArgumentException(why, "", FunctionId::ofMember()); }

// Asks the document which wire types point at the element through the given field. The field is a
// template argument, so insulation, rating and material share this one lookup; one user is enough.
template<auto field> static bool isUsedByWireType(const eng::Element& e) {
  return !e.document().users<field>(e.id()).empty();
}

// --- names, which the table gives

[[noreturn]] static void refuseName() { throw InvalidOperationException("", FunctionId::ofMember()); }
// Refused whatever the text is, as the argument is not even looked at. The throw happens inside
// call, like the refusals of the other methods.
void InsulationType::set_Name(const String&) {
  call([] { refuseName(); });
}
void TemperatureRatingType::set_Name(const String&) {
  call([] { refuseName(); });
}
void WireMaterialType::set_Name(const String&) {
  call([] { refuseName(); });
}

bool InsulationType::get_IsInUse() const {
  return call([&] { return isUsedByWireType<&eng::QynWireType::insulationId>(engine(this)); });
}
bool TemperatureRatingType::get_IsInUse() const {
  return call([&] { return isUsedByWireType<&eng::QynWireType::temperatureRatingId>(engine(this)); });
}
bool WireMaterialType::get_IsInUse() const {
  return call([&] { return isUsedByWireType<&eng::QynWireType::materialId>(engine(this)); });
}

// --- rows

String WireSize::get_Size() const { return get<&Engine::size>(this); }
std::int64_t WireSize::get_Ampacity() const {
  return call([&] { return std::int64_t(engine(this).ampacity); });
}
double WireSize::get_Diameter() const { return get<&Engine::diameter>(this); }
bool WireSize::get_InUse() const { return get<&Engine::inUse>(this); }
void WireSize::set_InUse(bool inUse) {
  call([&] {
    // The text is copied before the table is opened for editing, so that the search for the row
    // does not hang on the row being changed. Here key() is the material and owner() the rating;
    // both are needed, since one rating can stand under several materials.
    const std::string size = engine(this).size;
    const eng::Element& rating = engine(owner());
    rating.document().edit(tableOf(rating.document()))->setSizeInUse(key(), rating.id(), size, inUse);
  });
}

// The table keeps kelvins, callers see whole degrees Fahrenheit. 303.15 K gives 545.67 - 459.67 =
// 86, and toKelvins(86) gives 545.67 * 5 / 9 = 303.15 again. Rounding to the nearest number takes
// up the small error of the double arithmetic, which cutting off would turn into 85.
static std::int64_t toFahrenheit(double kelvins) { return std::llround(kelvins * 9 / 5 - 459.67); }
static double toKelvins(std::int64_t fahrenheit) { return (double(fahrenheit) + 459.67) * 5 / 9; }
std::int64_t CorrectionFactor::get_Temperature() const {
  return call([&] { return toFahrenheit(engine(this).temperature); });
}
double CorrectionFactor::get_Factor() const { return get<&Engine::factor>(this); }

Ref<WireMaterialType> GroundConductorSize::get_MaterialBelongTo() const {
  // The comma runs engine(this) first and drops its value, so that whatever it refuses is refused
  // here too. The result is the owner.
  return call([&] { return engine(this), owner(); });
}
std::int64_t GroundConductorSize::get_Ampacity() const {
  return call([&] { return std::int64_t(engine(this).ampacity); });
}
String GroundConductorSize::get_ConductorSize() const { return get<&Engine::size>(this); }

// --- temperature ratings

static ElementId materialOf(const TemperatureRatingType* rating) {
  const Table& table = tableOf(documentOf(rating));
  const ElementId id = engine(rating).id(), named = rating->getNamedMaterial();
  // The material through which the rating was reached wins as long as the table still has the
  // rating under it. Otherwise the table is asked for a material that holds the rating. Without
  // the first choice, a rating shared by two materials could show the rows of the wrong one.
  return table.findRating(named, id) ? named : table.findMaterialOf(id);
}
Ref<WireMaterialType> TemperatureRatingType::get_MaterialType() const {
  return call([&] { return wrap<WireMaterialType>(documentOf(this).find(materialOf(this))); });
}

// The rows of this rating under the material that materialOf picks. The reference points into the
// table, so take what you need from it before the table is edited.
static const eng::WireTemperatureRatingInfo& rowsOf(const TemperatureRatingType* rating) {
  const auto* rows = tableOf(documentOf(rating)).findRating(materialOf(rating), engine(rating).id());
  if (!rows) throw InvalidOperationException("", FunctionId::ofMember());
  return *rows;
}
// The one way in which the methods below remove entries, and add sizes, factors and grounds. The
// template argument names the method of the table, which runs on the editable table inside a
// change. Tarsil:: is needed because that template argument hides the function of the same name.
// Arguments go through by reference, so a value read from a row that is about to go has to be
// copied by the caller.
template<auto change, class P, class... A> static void changeTable(const P* self, const A&... args) {
  Tarsil::change(self, [&] { ((*documentOf(self).edit(tableOf(documentOf(self)))).*change)(args...); });
}

Ref<InsulationTypeSet> TemperatureRatingType::get_InsulationTypes() const {
  return call([&] {
    const Arr<ElementId>& ids = rowsOf(this).insulations;
    return list<InsulationTypeSet, InsulationType>(documentOf(this), {ids.begin(), ids.end()}, false);
  });
}
Ref<InsulationType> TemperatureRatingType::AddInsulationType(const String& name) {
  return call([&] {
    // IsNull is asked first so that a null name is not trimmed. A name of spaces alone is empty
    // after trimming and refused as well.
    if (name.IsNull() || eng::trimmed(name).empty()) refuse("name can't be null or empty.");
    // Names need to differ within this rating and material alone; the same name under another
    // rating does not matter here.
    for (const ElementId id : rowsOf(this).insulations)
      if (isSameText(documentOf(this).find(id)->getName(), name)) refuse();
    return create<InsulationType>(documentOf(this), "", [&](eng::ADocument& document) {
      return document.edit(tableOf(document))->addInsulation(materialOf(this), engine(this).id(), name);
    });
  });
}
void TemperatureRatingType::RemoveInsulationType(const Ref<InsulationType>& insulationType) {
  call(
      this,
      [&](const eng::QynWireInsulationType& insulation) {
        // Three refusals in a fixed order: an insulation that is not of this rating, the last one
        // left, and one that a wire type uses. The last one stays even when nothing uses it, so a
        // rating that has insulations is not emptied here.
        const Arr<ElementId>& all = rowsOf(this).insulations;
        if (findInArr(all, insulation.id()) < 0) refuse();
        if (all.size() == 1)
          throw InvalidOperationException("This insulation type can't be removed because it is the last one.");
        if (insulationType->get_IsInUse())
          throw InvalidOperationException("This insulation type is in used so that can't be removed.");
        changeTable<&Table::removeInsulation>(this, materialOf(this), engine(this).id(), insulation.id());
      },
      ARG(insulationType));
}

// Wraps one row. The owner is a fresh rating that remembers its material, the material is the
// first key and the size or temperature the second. Later calls on the wrapper thus reach the same
// material. Whether the row exists is not checked here, so callers pass a key they have just read,
// checked or added.
template<class Part, class Key> static Ref<Part> rowOf(const TemperatureRatingType* rating, Key key) {
  const ElementId material = materialOf(rating);
  return New<Part>(New<TemperatureRatingType>(engine(rating), material), material, std::move(key));
}
Ref<WireSizeSet> TemperatureRatingType::get_WireSizes() const {
  return call([&] {
    const auto all = New<WireSizeSet>();
    for (const eng::WireSizeItem& item : rowsOf(this).sizes) all->Insert(rowOf<WireSize>(this, item.size));
    return all;
  });
}
Ref<WireSize> TemperatureRatingType::AddWireSize(const String& size, std::int64_t ampacity, double diameter) {
  return call([&] {
    if (!std::isfinite(diameter)) throw ArgumentOutOfRangeException("", "");
    if (size.IsNull() || eng::trimmed(size).empty() || ampacity > kMostAmperes) refuse();
    // Both the text and the ampacity must be new. With size 12 at 20 A in the rows, size 12 at 25
    // A is refused, and so is size 10 at 20 A.
    for (const eng::WireSizeItem& item : rowsOf(this).sizes)
      if (isSameText(item.size, size) || item.ampacity == double(ampacity)) refuse();
    changeTable<&Table::addSize>(this, materialOf(this), engine(this).id(),
                                 eng::WireSizeItem{size, double(ampacity), diameter, true});
    return rowOf<WireSize>(this, std::string(size));
  });
}
void TemperatureRatingType::RemoveWireSize(const Ref<WireSize>& wireSize) {
  call(
      this,
      [&](const eng::WireSizeItem& item) {
        // A copy, because changeTable hands its arguments on by reference and item may be the very
        // row that goes.
        const std::string size = item.size;
        // The size must come from this rating and from the same material, as the same text can
        // stand under both of two materials.
        if (!(wireSize->owner()->get_Id() == engine(this).id()) || !(wireSize->key() == materialOf(this)))
          throw InvalidOperationException("The wire size to be removed doesn't belong to this temperature rating type");
        // Wire types keep their largest size as text, not as an id, so users can't be looked up
        // and all wire types are gone through. The text alone decides: a type of another material
        // with the same largest size also blocks the removal. The throw leaves the loop at the
        // first match.
        documentOf(this).elements().each(eng::classOf<eng::QynWireType>(), [&](const eng::Element& e) {
          if (isSameText(static_cast<const eng::QynWireType&>(e).maxConductorSize, size))
            throw InvalidOperationException("Only wire size which is not in use can be removed.",
                                            FunctionId::ofMember());
        });
        changeTable<&Table::removeSize>(this, materialOf(this), engine(this).id(), size);
      },
      ARG(wireSize));
}

Ref<CorrectionFactorSet> TemperatureRatingType::get_CorrectionFactors() const {
  return call([&] {
    const auto all = New<CorrectionFactorSet>();
    for (const eng::CorrectionFactorInfo& info : rowsOf(this).corrections)
      all->Insert(rowOf<CorrectionFactor>(this, info.temperature));
    return all;
  });
}
Ref<CorrectionFactor> TemperatureRatingType::AddCorrectionFactor(std::int64_t temperature, double factor) {
  return call([&] {
    if (!std::isfinite(factor) || temperature > kMostAmperes) throw ArgumentOutOfRangeException("", "");
    // Compared in whole degrees Fahrenheit, the unit of the caller. A stored 303.15 K reads as 86,
    // so adding 86 again is refused, while comparing kelvins could miss it by a rounding error.
    for (const eng::CorrectionFactorInfo& info : rowsOf(this).corrections)
      if (toFahrenheit(info.temperature) == temperature) refuse();
    const eng::CorrectionFactorInfo info{toKelvins(temperature), factor};
    changeTable<&Table::addCorrection>(this, materialOf(this), engine(this).id(), info);
    // The key is the very number that went into the table, in kelvins and not in Fahrenheit.
    return rowOf<CorrectionFactor>(this, info.temperature);
  });
}
void TemperatureRatingType::RemoveCorrectionFactor(const Ref<CorrectionFactor>& correctionFactor) {
  call(
      this,
      [&](const eng::CorrectionFactorInfo& info) {
        if (!(correctionFactor->owner()->get_Id() == engine(this).id()) ||
            !(correctionFactor->key() == materialOf(this)))
          refuse();
        // double(...) makes a copy, so that the table does not search by a reference into the row
        // it removes.
        changeTable<&Table::removeCorrection>(this, materialOf(this), engine(this).id(), double(info.temperature));
      },
      ARG(correctionFactor));
}

// --- materials

static const eng::WireMaterialInfo& rowsOf(const WireMaterialType* material) {
  const auto* rows = tableOf(documentOf(material)).findMaterial(engine(material).id());
  if (!rows) throw InvalidOperationException("", FunctionId::ofMember());
  return *rows;
}
// Wraps a rating together with the material it was reached through, which materialOf later
// prefers. Gives null when the document has no such element.
static Ref<TemperatureRatingType> ratingOf(const eng::ADocument& document, ElementId material, ElementId rating) {
  const eng::Element* e = document.find(rating);
  return e ? New<TemperatureRatingType>(*e, material) : nullptr;
}

Ref<TemperatureRatingTypeSet> WireMaterialType::get_TemperatureRatings() const {
  return call([&] {
    const auto all = New<TemperatureRatingTypeSet>();
    for (const auto& [id, info] : rowsOf(this).ratings) all->Insert(ratingOf(documentOf(this), engine(this).id(), id));
    return all;
  });
}
Ref<TemperatureRatingType> WireMaterialType::AddTemperatureRatingType(const String& name,
                                                                      const Ref<TemperatureRatingType>& baseOn) {
  return call([&] {
    // The name is judged before the inner call unpacks baseOn, so a bad name is reported first
    // when both arguments are wrong.
    if (name.IsNull() || eng::trimmed(name).empty())
      throw ArgumentException("Name can't be null or empty string.", "name");
    return call(
        this,
        [&](const eng::QynWireTemperatureRatingType& base) {
          eng::ADocument& document = documentOf(this);
          for (const auto& [id, info] : rowsOf(this).ratings)
            if (isSameText(document.find(id)->getName(), name)) refuse();
          // A copy on purpose: the rows are read from the table that addRating then changes. They
          // come from the material of baseOn itself, which may be another than this one.
          const eng::WireTemperatureRatingInfo rows = rowsOf(baseOn.ptr());
          const ElementId made = change(
              document, [&] { return document.edit(tableOf(document))->addRating(engine(this).id(), name, rows); });
          // The rows were read through baseOn, so base is named here just to count as used. The
          // new rating is wrapped under this material.
          return static_cast<void>(base), ratingOf(document, engine(this).id(), made);
        },
        ARG(baseOn));
  });
}
void WireMaterialType::RemoveTemperatureRatingType(const Ref<TemperatureRatingType>& temperatureRating) {
  call(
      this,
      [&](const eng::QynWireTemperatureRatingType& rating) {
        const auto& all = rowsOf(this).ratings;
        if (all.find(rating.id()) == all.end())
          refuse("The temperature rating type is not belong to the material type.");
        if (all.size() == 1)
          throw InvalidOperationException(
              "This temperature rating type can't be removed because this is the last one.");
        // A rating can stand under several materials, so a wire type blocks the removal only if
        // its material is this one too. TemperatureRatingType::get_IsInUse does not look at the
        // material and can say yes where this loop finds no user.
        for (const eng::QynWireType* type :
             rating.document().users<&eng::QynWireType::temperatureRatingId>(rating.id()))
          if (type->materialId == engine(this).id())
            throw InvalidOperationException("This temperature rating type is in use so that can't be removed.");
        changeTable<&Table::removeRating>(this, engine(this).id(), rating.id());
      },
      ARG(temperatureRating));
}

// Wraps a ground conductor row, which is found by its material and its ampacity. The ampacity is
// the key, hence the check for duplicates when one is added.
static Ref<GroundConductorSize> groundOf(const WireMaterialType* material, double ampacity) {
  return New<GroundConductorSize>(wrap<WireMaterialType>(&engine(material)), ampacity);
}
Ref<GroundConductorSizeSet> WireMaterialType::get_GroundConductorSizes() const {
  return call([&] {
    const auto all = New<GroundConductorSizeSet>();
    for (const eng::GroundConductorSizeInfo& info : rowsOf(this).grounds) all->Insert(groundOf(this, info.ampacity));
    return all;
  });
}
Ref<GroundConductorSize> WireMaterialType::AddGroundConductorSize(std::int64_t ampacity, const String& size) {
  return call([&] {
    if (size.IsNull() || eng::trimmed(size).empty() || ampacity > kMostAmperes) refuse();
    // As with wire sizes, either an equal ampacity or an equal text is enough to refuse. The
    // ampacities can be compared exactly because they came from whole numbers.
    for (const eng::GroundConductorSizeInfo& info : rowsOf(this).grounds)
      if (info.ampacity == double(ampacity) || isSameText(info.size, size)) refuse();
    changeTable<&Table::addGround>(this, engine(this).id(), eng::GroundConductorSizeInfo{double(ampacity), size});
    return groundOf(this, double(ampacity));
  });
}
void WireMaterialType::RemoveGroundConductorSize(const Ref<GroundConductorSize>& grdConductorSize) {
  call(
      this,
      [&](const eng::GroundConductorSizeInfo& info) {
        if (!(grdConductorSize->owner()->get_Id() == engine(this).id())) refuse();
        changeTable<&Table::removeGround>(this, engine(this).id(), double(info.ampacity));
      },
      ARG(grdConductorSize));
}

// --- types of wires

bool WireType::get_IsInUse() const {
  return call([&] {
    // The lookup gives elements of whatever kind that have this type, and the cast then counts
    // wires alone. An unused type has no users, for which any_of is false.
    const auto wires = documentOf(this).users<&eng::Element::typeId>(engine(this).id());
    return std::any_of(wires.begin(), wires.end(),
                       [](const eng::Element* e) { return eng::cast<eng::QynWireCurve>(e); });
  });
}

Ref<WireMaterialType> WireType::get_WireMaterial() const {
  return call([&] {
    const ElementId id = engine(this).materialId;
    // The element alone is not enough: the table must still hold the material, or its ratings
    // could not be read.
    if (!tableOf(documentOf(this)).findMaterial(id)) throw InvalidOperationException("Material type can't be found!");
    return wrap<WireMaterialType>(documentOf(this).find(id));
  });
}
void WireType::set_WireMaterial(const Ref<WireMaterialType>& material) {
  call([&] {
    requireGiven(material);
    // Ids mean something within one document only, so this has to come before the comparison of
    // ids below.
    requireIn(documentOf(this), material, "material");
    // Setting the same material again opens no edit and does not run setMaterial.
    if (!(engine(material).id() == engine(this).materialId)) edit(this)->setMaterial(engine(material).id());
  });
}

Ref<TemperatureRatingType> WireType::get_TemperatureRating() const {
  return call([&] {
    if (!engine(this).getRows()) throw InvalidOperationException("Temperature rating type load failed.");
    // The material of the wire type goes along, so that the rating answers with the rows under
    // that material and not under another that shares it.
    return ratingOf(documentOf(this), engine(this).materialId, engine(this).temperatureRatingId);
  });
}
void WireType::set_TemperatureRating(const Ref<TemperatureRatingType>& temperatureRating) {
  call(
      this,
      [&](const eng::QynWireTemperatureRatingType& rating) {
        // The pair of material and rating must be in the table. To move to a rating of another
        // material, set the material first.
        if (!tableOf(rating.document()).findRating(engine(this).materialId, rating.id()))
          refuse("Only temperature rating type retrieved from material type of this wire type can be accepted.");
        if (!(rating.id() == engine(this).temperatureRatingId)) edit(this)->setTemperatureRating(rating.id());
      },
      ARG(temperatureRating));
}

Ref<InsulationType> WireType::get_Insulation() const {
  return call([&] {
    const auto insulation = wrap<InsulationType>(documentOf(this).find(engine(this).insulationId));
    if (!insulation) throw InvalidOperationException("Insulation type load failed.");
    return insulation;
  });
}
void WireType::set_Insulation(const Ref<InsulationType>& insulation) {
  call(
      this,
      [&](const eng::QynWireInsulationType& e) {
        // The insulation must be listed under the present rating. If material and rating of the
        // type have no rows at all, the refusal is the same.
        const auto* rows = engine(this).getRows();
        if (!rows || findInArr(rows->insulations, e.id()) < 0)
          refuse("Only insulation type retrieved from temperature rating type of this wire type can be accepted.");
        edit(this)->setInsulation(e.id());
      },
      ARG(insulation));
}

Ref<WireSize> WireType::get_MaxSize() const {
  return call([&] {
    const eng::QynWireType& type = engine(this);
    const auto* rows = type.getRows();
    // rowOf does not check its key, so this is where a text without a row is caught, as well as a
    // rating without rows.
    if (!rows || !rows->findSize(type.maxConductorSize))
      throw InvalidOperationException("Max size of wire type doesn't belongs to its temperature rating type.");
    return rowOf<WireSize>(get_TemperatureRating().ptr(), type.maxConductorSize);
  });
}
void WireType::set_MaxSize(const Ref<WireSize>& maxSize) {
  call(
      this,
      [&](const eng::WireSizeItem& item) {
        const eng::QynWireType& type = engine(this);
        // Both the rating and the material of the size must be those of the wire type; one alone
        // would let in the same rating under another material.
        if (!(maxSize->owner()->get_Id() == type.temperatureRatingId) || !(maxSize->key() == type.materialId))
          refuse("Only wire size retrieved from temperature rating type of this wire type can be accepted.");
        if (!item.inUse) refuse("The wire size can't be used in sizing. Please modify its property before use it.");
        // The text is all that is kept, which is why RemoveWireSize compares texts.
        edit(this)->maxConductorSize = item.size;
      },
      ARG(maxSize));
}

static void requireNeutral(double multiplier, NeutralMode mode) {
  // Written as a negated condition so that NaN fails too, since a comparison with it is false.
  // Zero passes; -0.5 and infinity do not.
  if (!(multiplier >= 0 && std::isfinite(multiplier))) refuse();
  requireMember(mode);
}
double WireType::get_NeutralMultiplier() const { return get<&Engine::neutralMultiplier>(this); }
void WireType::set_NeutralMultiplier(double multiplier) {
  call([&] {
    // Only the multiplier matters here. {} is the mode of value zero and must be a member of
    // NeutralMode, or this setter would refuse all numbers.
    requireNeutral(multiplier, {});
    edit(this)->neutralMultiplier = multiplier;
  });
}
bool WireType::get_NeutralRequired() const { return get<&Engine::neutralRequired>(this); }
void WireType::set_NeutralRequired(bool required) { set<&Engine::neutralRequired>(this, ARG(required)); }
NeutralMode WireType::get_NeutralSize() const { return get<&Engine::neutralMode>(this); }
void WireType::set_NeutralSize(NeutralMode mode) {
  call([&] {
    requireMember(mode);
    edit(this)->neutralMode = mode;
  });
}

static bool hasConduit(const eng::ADocument& document, const std::string& name) {
  const Table* table = Table::find(document);
  return table && findInArr(table->conduits, name) >= 0;
}
Ref<WireConduitType> WireType::get_Conduit() const {
  return call([&] {
    const std::string& name = engine(this).conduitType;
    // The type keeps a name, not an id, so the list of the table is asked at each reading whether
    // it still has that name.
    if (!hasConduit(documentOf(this), name)) throw InvalidOperationException("");
    return New<WireConduitType>(name);
  });
}
void WireType::set_Conduit(const Ref<WireConduitType>& conduit) {
  call([&] {
    requireGiven(conduit);
    edit(this)->conduitType = conduit->get_Name();
  });
}

// --- as the settings of a project list them

Ref<WireTypeSet> ElectricalSetting::get_WireTypes() const {
  return call([&] { return collect<WireTypeSet, WireType>(engine(this)); });
}
Ref<WireMaterialTypeSet> ElectricalSetting::get_WireMaterialTypes() const {
  return call([&] {
    const auto all = New<WireMaterialTypeSet>();
    // A document without a table gives an empty set instead of an exception. Materials in the
    // table whose element can't be wrapped are left out.
    if (const Table* table = Table::find(engine(this)))
      for (const auto& [id, info] : table->materials)
        if (const auto material = wrap<WireMaterialType>(engine(this).find(id))) all->Insert(material);
    return all;
  });
}
Ref<WireConduitTypeSet> ElectricalSetting::get_WireConduitTypes() const {
  return call([&] {
    const auto all = New<WireConduitTypeSet>();
    if (const Table* table = Table::find(engine(this)))
      for (const std::string& name : table->conduits) all->Insert(New<WireConduitType>(name));
    return all;
  });
}

Ref<WireMaterialType> ElectricalSetting::AddWireMaterialType(const String& name,
                                                             const Ref<WireMaterialType>& baseMaterial) {
  return call(
      this,
      [&](const std::string& text, const eng::QynWireMaterialType& base) {
        // The name must be new among the material types, and the base must be in the table, since
        // addMaterial builds the new material from it. Both are settled before create starts.
        requireNew<WireMaterialType>(engine(this), text, "There has existed a material type with the same name.");
        if (!tableOf(engine(this)).findMaterial(base.id())) throw InvalidOperationException("");
        return create<WireMaterialType>(engine(this), "", [&](eng::ADocument& document) {
          return document.edit(tableOf(document))->addMaterial(text, base.id());
        });
      },
      ARG(name), ARG(baseMaterial));
}
void ElectricalSetting::RemoveWireMaterialType(const Ref<WireMaterialType>& materialType) {
  call(
      this,
      [&](const eng::QynWireMaterialType& material) {
        // The last material stays, whether used or not. This comes before the question of use, so
        // its message wins when both hold.
        if (tableOf(engine(this)).materials.size() == 1)
          throw InvalidOperationException("This wire material type can't be removed because it is the last one.");
        if (materialType->get_IsInUse())
          throw InvalidOperationException("This material type is in use so that can't be removed.");
        changeTable<&Table::removeMaterial>(this, material.id());
      },
      ARG(materialType));
}

Ref<WireType> ElectricalSetting::AddWireType(const String& name, const Ref<WireMaterialType>& materialType,
                                             const Ref<TemperatureRatingType>& temperatureRating,
                                             const Ref<InsulationType>& insulation, const Ref<WireSize>& maxSize,
                                             double neutralMultiplier, bool neutralRequired, NeutralMode neutralMode,
                                             const Ref<WireConduitType>& conduit) {
  return call(
      this,
      [&](const std::string& text, const auto& material, const auto& rating, const auto& coat,
          const eng::WireSizeItem& size, const auto&) {
        // The parts must hang together: the rating under the material, the insulation among the
        // rows of that pair, and the size read from the same rating and material. The size is
        // judged by its wrapper, since the row itself does not tell where it belongs.
        const auto* rows = tableOf(engine(this)).findRating(material.id(), rating.id());
        if (!rows || findInArr(rows->insulations, coat.id()) < 0 || !(maxSize->owner()->get_Id() == rating.id()) ||
            !(maxSize->key() == material.id()))
          refuse();
        requireNeutral(neutralMultiplier, neutralMode);
        requireNew<WireType>(engine(this), text, "A wire type with the same name has existed in project.");
        return create<WireType>(engine(this), "", [&](eng::ADocument& document) {
          // The fields are written directly, one after the other, because the checks above have
          // already judged the parts together. A refused call ends before this point and adds no
          // type.
          const auto made = document.add<eng::QynWireType>();
          made->name = text;
          made->materialId = material.id();
          made->temperatureRatingId = rating.id();
          made->insulationId = coat.id();
          made->maxConductorSize = size.size;
          made->neutralMultiplier = neutralMultiplier;
          made->neutralRequired = neutralRequired;
          made->neutralMode = neutralMode;
          made->conduitType = conduit->get_Name();
          return made->id();
        });
      },
      ARG(name), ARG(materialType), ARG(temperatureRating), ARG(insulation), ARG(maxSize), ARG(conduit));
}
void ElectricalSetting::RemoveWireType(const Ref<WireType>& wireType) {
  removeType(this, ARG(wireType), "This wireType is in use so that can't be removed.");
}

}  // namespace Vantrel::Tarsil::DB::Electrical
