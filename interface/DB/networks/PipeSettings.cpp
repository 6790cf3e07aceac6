/*
 * Gives access to two elements of a document: one with the settings of its pipes, one with their
 * sizes. Settings are read and written field by field, and a value that turns out impossible is
 * taken back. The sizes lie in the engine as a flat list of kinds, each with a material, a
 * connection, a schedule and its own sizes. The levels that callers walk through do not exist
 * there: they hold only the element and the keys chosen so far, and work out their contents from
 * the list at each call.
 */
#include "interface/DB/networks/PipeSettings.h"
#include "engine/runs/pipeSettings.h"
#include "engine/runs/PipeSizes.h"
#include "interface/core/checks.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/networks/MEPSize.h"

namespace Vantrel::Tarsil::DB::Plumbing {

using namespace Exceptions;

// --- settings

static const eng::QynPipeSettingsElem& settingsOf(const PipeSettings* settings) {
  return static_cast<const eng::QynPipeSettingsElem&>(engine(settings->owner()));
}
Ref<PipeSettings> PipeSettings::GetPipeSettings(const Ref<Document>& aDoc) {
  return call(
      [&](const eng::ADocument& document) -> Ref<PipeSettings> {
        // Null is passed on as null: a document without the element has no settings object, and
        // none is made here.
        const auto* element = document.only<eng::QynPipeSettingsElem>();
        return element ? New<PipeSettings>(wrap<Element>(element)) : nullptr;
      },
      ARG(aDoc));
}

template<auto field> static auto read(const PipeSettings* self) { return published(settingsOf(self).*field); }
// A value that settings cannot have changes nothing.
template<auto field, class T> static void writeSetting(const PipeSettings* self, const T& value, const char* argName) {
  // The check looks at the element itself, so the new value has to be written before it can be
  // judged. That is why the old one is copied first, and put back before the exception leaves.
  const eng::QynPipeSettingsElem& settings = settingsOf(self);
  const auto& kind = settings.getRuntimeClass();
  const auto before = settings.*field;
  const auto own = settings.document().edit(settings);
  (*own).*field = value;
  if (!kind.findImpossible(settings, kind.bitOf(field))) return;
  (*own).*field = before;
  throw ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
}
// The name of the engine's field doubles as the name of the argument in the exception, so a
// refused ElbowAngleIncrement is reported as elbowAngleIncrement.
#define SETTING(T, Name, field)                                                         \
  T PipeSettings::get_##Name() const {                                                  \
    return call([&] { return read<&eng::QynPipeSettingsElem::field>(this); });          \
  }                                                                                     \
  void PipeSettings::set_##Name(const T& value) {                                       \
    call([&] { writeSetting<&eng::QynPipeSettingsElem::field>(this, value, #field); }); \
  }
SETTING(double, ConnectorTolerance, connectorTolerance)
SETTING(double, FittingAnnotationSize, fittingAnnotationSize)
SETTING(double, ElbowAngleIncrement, elbowAngleIncrement)
SETTING(bool, UseAnnotationScaleForSingleLineFittings, usesAnnotationScale)
#undef SETTING

String PipeSettings::get_SizeSuffix() const {
  return call([&] { return read<&eng::QynPipeSettingsElem::sizeSuffix>(this); });
}
// Not made by SETTING, because the String has to reach writeSetting as the engine's std::string
// and the argument is called str.
void PipeSettings::set_SizeSuffix(const String& str) {
  call([&](const std::string& text) { writeSetting<&eng::QynPipeSettingsElem::sizeSuffix>(this, text, "str"); },
       ARG(str));
}
String PipeSettings::get_ConnectorSeparator() const {
  return call([&] { return read<&eng::QynPipeSettingsElem::connectorSeparator>(this); });
}
void PipeSettings::set_ConnectorSeparator(const String& str) {
  call([&](const std::string& text) { writeSetting<&eng::QynPipeSettingsElem::connectorSeparator>(this, text, "str"); },
       ARG(str));
}

std::vector<double> PipeSettings::GetPipeSlopes() const {
  return call([&] { return read<&eng::QynPipeSettingsElem::slopes>(this); });
}
static void changeSlopes(const PipeSettings* self, const char* refusal,
                         FunctionRef<eng::Err(eng::QynPipeSettingsElem&)> operation) {
  const eng::QynPipeSettingsElem& settings = settingsOf(self);
  // edit is called inside the operation, so the element is opened for writing only once change
  // runs it. What operation returns is left to change, with refusal as the text for a failure.
  change(settings.document(), refusal, [&] { return operation(*settings.document().edit(settings)); });
}
void PipeSettings::SetPipeSlopes(const std::vector<double>& slopes) {
  call([&] {
    Arr<double> all;
    for (const double s : slopes) all.appendOne(s);
    changeSlopes(this, "This operation failed.", [&](auto& settings) { return settings.setSlopes(all); });
  });
}
void PipeSettings::AddPipeSlope(double slope) {
  call([&] {
    changeSlopes(this, "Can not add a pipe slope value that was already added.",
                 [&](auto& settings) { return settings.addSlope(slope); });
  });
}

// --- sizes

static const eng::QynPipeSizesElem& sizesOf(const Ref<Element>& owner) {
  return static_cast<const eng::QynPipeSizesElem&>(engine(owner));
}
// The order is that of the levels, and of the keys that the level classes hold. With n keys given,
// the first n entries are compared and entry n is the key that the next level chooses by, so two
// keys lead to scheduleId.
static constexpr ElementId eng::PipeSizes::*const kKeys[]{
    &eng::PipeSizes::materialId, &eng::PipeSizes::connectionTypeId, &eng::PipeSizes::scheduleId};
using Kinds = std::vector<const eng::PipeSizes*>;

// What lies in a level: the kinds of pipes that agree in its keys. An empty one is gone.
static Kinds kindsIn(const Ref<Element>& owner, const std::vector<ElementId>& keys) {
  Kinds all;
  for (const eng::PipeSizes& kind : sizesOf(owner).kinds) {
    bool agrees = true;
    for (std::size_t i = 0; i < keys.size(); ++i) agrees = agrees && kind.*kKeys[i] == keys[i];
    if (agrees) all.push_back(&kind);
  }
  // Without keys an empty result is fine: there are simply no kinds. With keys it means that the
  // level has gone, and the null handed over here reports it; sizesIn counts on that before it
  // takes the first entry.
  if (!keys.empty()) validateNativeInstance(all.empty() ? nullptr : all[0]);
  return all;
}
static std::vector<ElementId> idsIn(const Ref<Element>& owner, const std::vector<ElementId>& keys) {
  // Several kinds may share an id, so each is listed once, in the order of its first appearance.
  // With kinds (A, X, S), (A, Y, S) and (B, X, S), no keys give A and B, and the key A gives X and
  // Y. At most two keys may be given, as there is no fourth entry in kKeys to read.
  std::vector<ElementId> ids;
  for (const eng::PipeSizes* kind : kindsIn(owner, keys))
    if (const ElementId id = kind->*kKeys[keys.size()]; std::find(ids.begin(), ids.end(), id) == ids.end())
      ids.push_back(id);
  return ids;
}
template<class Next, class... Key>
static Ref<Next> itemOf(const Ref<Element>& owner, ElementId id, const char* argName, const Key&... keys) {
  // A null id is an error of the caller, while an unknown one gives null.
  if (id.IsNull()) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  const std::vector<ElementId> known = idsIn(owner, {keys...});
  return std::find(known.begin(), known.end(), id) == known.end() ? nullptr : New<Next>(owner, keys..., id);
}
template<class Next, class... Key> static auto itemsOf(const Ref<Element>& owner, const Key&... keys) {
  // The ids are settled here, but each level made from them looks up its contents afresh when
  // asked.
  std::vector<std::pair<ElementId, Ref<Next>>> items;
  for (const ElementId id : idsIn(owner, {keys...})) items.emplace_back(id, New<Next>(owner, keys..., id));
  return items;
}
template<class Iterator, class Level> static Ref<Iterator> iterate(const Level* level) {
  return New<Iterator>(level->all());
}

Ref<PipeSizeSettings> PipeSizeSettings::GetPipeSizeSettings(const Ref<Document>& aDoc) {
  return call(
      [&](const eng::ADocument& document) -> Ref<PipeSizeSettings> {
        const auto* element = document.only<eng::QynPipeSizesElem>();
        return element ? New<PipeSizeSettings>(wrap<Element>(element)) : nullptr;
      },
      ARG(aDoc));
}
std::vector<ElementId> PipeSizeSettings::GetPipeMaterialIds() const {
  return call([&] { return idsIn(owner(), {}); });
}
// Counts materials, not sizes; the levels below count their own keys, and PipeSizes alone counts
// sizes.
int PipeSizeSettings::get_Count() const { return int(GetPipeMaterialIds().size()); }
Ref<PipeConnections> PipeSizeSettings::get_Item(ElementId materialId) const {
  return call([&] { return itemOf<PipeConnections>(owner(), materialId, "materialId"); });
}
std::vector<PipeSizeSettings::value_type> PipeSizeSettings::all() const {
  return call([&] { return itemsOf<PipeConnections>(owner()); });
}
Ref<PipeSizeSettingIterator> PipeSizeSettings::GetPipeSizeSettingIterator() const {
  return iterate<PipeSizeSettingIterator>(this);
}

static void requireKeys(const eng::ADocument& document, ElementId materialId, ElementId connectionId,
                        ElementId scheduleId) {
  const auto require = [&](bool holds, const char* argName) {
    if (!holds) throw ArgumentException("The id names no such type.", argName, FunctionId::ofMember());
  };
  require(document.find<eng::QynPipeMaterialType>(materialId), "materialId");
  require(document.find<eng::QynPipeConnectionType>(connectionId), "pipeConnectionTypeId");
  require(document.find<eng::QynPipeScheduleType>(scheduleId), "pipeScheduleTypeId");
}
void PipeSizeSettings::AddSize(ElementId materialId, ElementId pipeConnectionTypeId, ElementId pipeScheduleTypeId,
                               const Ref<MEPSize>& size) {
  call(
      [&](ElementId, ElementId, ElementId, const eng::QynSize& added) {
        const eng::QynPipeSizesElem& sizes = sizesOf(owner());
        // Runs before change, so a wrong id is refused under its own argument name and nothing is
        // edited. With several wrong ids the first is named.
        requireKeys(sizes.document(), materialId, pipeConnectionTypeId, pipeScheduleTypeId);
        change(sizes.document(), "The size cannot be added.", [&] {
          return sizes.document().edit(sizes)->add(materialId, pipeConnectionTypeId, pipeScheduleTypeId, added);
        });
      },
      ARG(materialId), ARG(pipeConnectionTypeId), ARG(pipeScheduleTypeId), ARG(size));
}
void PipeSizeSettings::RemoveSize(ElementId materialId, ElementId pipeConnectionTypeId, ElementId pipeScheduleTypeId,
                                  double nominalDiameter) {
  call(
      [&](ElementId, ElementId, ElementId) {
        // The keys are not checked one by one as in AddSize: whether the combination has such a
        // size is left to remove.
        const eng::QynPipeSizesElem& sizes = sizesOf(owner());
        change(sizes.document(), "There is no such size.", [&] {
          return sizes.document().edit(sizes)->remove(materialId, pipeConnectionTypeId, pipeScheduleTypeId,
                                                      nominalDiameter);
        });
      },
      ARG(materialId), ARG(pipeConnectionTypeId), ARG(pipeScheduleTypeId));
}

std::vector<ElementId> PipeConnections::GetConnectionTypeIds() const {
  return call([&] { return idsIn(owner(), {key()}); });
}
int PipeConnections::get_Count() const { return int(GetConnectionTypeIds().size()); }
Ref<PipeSchedules> PipeConnections::get_Item(ElementId pipeConnectionTypeId) const {
  // The new key is passed ahead of key() but stands last in the object made: itemOf puts the keys
  // of this level before the id.
  return call([&] { return itemOf<PipeSchedules>(owner(), pipeConnectionTypeId, "pipeConnectionTypeId", key()); });
}
std::vector<PipeConnections::value_type> PipeConnections::all() const {
  return call([&] { return itemsOf<PipeSchedules>(owner(), key()); });
}
Ref<PipeConnectionIterator> PipeConnections::GetPipeConnectionIterator() const {
  return iterate<PipeConnectionIterator>(this);
}

std::vector<ElementId> PipeSchedules::GetPipeScheduleTypeIds() const {
  // Key 0 is the material and key 1 the connection, as in kKeys.
  return call([&] { return idsIn(owner(), {key<0>(), key<1>()}); });
}
int PipeSchedules::get_Count() const { return int(GetPipeScheduleTypeIds().size()); }
Ref<PipeSizes> PipeSchedules::get_Item(ElementId pipeScheduleTypeId) const {
  return call([&] { return itemOf<PipeSizes>(owner(), pipeScheduleTypeId, "pipeScheduleTypeId", key<0>(), key<1>()); });
}
std::vector<PipeSchedules::value_type> PipeSchedules::all() const {
  return call([&] { return itemsOf<PipeSizes>(owner(), key<0>(), key<1>()); });
}
Ref<PipeScheduleIterator> PipeSchedules::GetPipeScheduleIterator() const { return iterate<PipeScheduleIterator>(this); }

static const eng::PipeSizes& sizesIn(const PipeSizes* level) {
  // Three keys leave nothing to choose by, so the first kind that agrees is the one. The reference
  // points into the engine's list and should not be kept across a change of sizes.
  return *kindsIn(level->owner(), {level->key<0>(), level->key<1>(), level->key<2>()})[0];
}
int PipeSizes::get_Count() const {
  return call([&] { return sizesIn(this).sizes.size(); });
}
bool PipeSizes::Contains(double nominalDiameter) const {
  return call([&] { return sizesIn(this).find(nominalDiameter) != nullptr; });
}
std::vector<Ref<MEPSize>> PipeSizes::all() const {
  return call([&] {
    std::vector<Ref<MEPSize>> sizes;
    for (const eng::QynSize& s : sizesIn(this).sizes) sizes.push_back(copyOut<MEPSize>(s));
    return sizes;
  });
}
Ref<PipeSizeIterator> PipeSizes::GetPipeSizeIterator() const { return iterate<PipeSizeIterator>(this); }

}  // namespace Vantrel::Tarsil::DB::Plumbing
