/*
 * Lets callers hold and change the settings a display style draws with: colours, legend, and
 * surfaces, marks, fences or arrows. The objects keep their data in engine structures; getters
 * read a field, and the setters that the macros write go through setSetting, which tries the
 * change on a copy first. What does not fit that pattern is written by hand: the entries of
 * colours, the list of colours in between, and the text types checked against a document. Nothing
 * here reaches a style: a changed object has to be handed to one.
 */
#include "interface/DB/results/AnalysisDisplaySettings.h"
#include "engine/results/DisplaySettings.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB::Analysis {

using DB::Color;

// What no style could draw with changes nothing.
template<auto field, class P, class T> static void setSetting(const P* self, const Arg<T>& argument) {
  // The lambda is generic so that one body serves numbers, enumerations, ids and colours. The
  // template argument names the field, so a setter needs no code of its own.
  call(
      [&](const auto& value) {
        // The whole structure is copied, not just the field, so that the check below sees the new
        // value beside the others, and a refused value leaves the object as it was.
        typename P::Engine changed = engine(self);
        assign(changed.*field, value);
        // The check judges the structure as a whole, while the exception names the argument just
        // given. When fields depend on each other, the order in which a caller sets them can
        // therefore matter.
        if (!changed.isPossible())
          throw Exceptions::ArgumentOutOfRangeException(argument.info.argName, "", FunctionId::ofMember());
        // The one place where the object changes, reached after the check has passed. The copy is
        // not needed any more, so it is moved.
        engine(self) = std::move(changed);
      },
      argument);
}
// Null is a legitimate question here: the callers wrap it in OPTIONAL, it arrives as a null
// pointer, and the answer is false rather than an exception.
template<class P> static bool isSetLike(const P* self, const Arg<Optional<Ref<P>>>& other) {
  return call([&](const auto* o) { return o && engine(self) == *o; }, other);
}
// Shared by the legend and by marks with text. It differs from set_TextTypeId in that the id is
// judged against a document, not by isPossible.
template<class P> static void setTextType(const P* self, ElementId textTypeId, const eng::ADocument* document) {
  // Without a document there is nothing to look the id up in, so the check is left out and the id
  // is stored as given. The test for null has to come first.
  if (document && !eng::isTextTypeIdValid(textTypeId, document))
    throw Exceptions::ArgumentException("It is no type of texts.", "textTypeId", FunctionId::ofMember());
  engine(self).textTypeId = textTypeId;
}

// The last parameter is the name of the setter's own parameter, which ARG passes on. It is
// separate from the field because the two can differ: GridLineWeight is kept in gridLineWeight,
// but its setter takes lineWeight.
#define SETTING(Class, T, Name, field, argument)                           \
  T Class::get_##Name() const { return get<&Class::Engine::field>(this); } \
  void Class::set_##Name(const T& argument) { setSetting<&Class::Engine::field>(this, ARG(argument)); }
// Like SETTING, but the getter uses ref to give a Color object instead of the engine's value. The
// setter's parameter is called color throughout, so no name for it is passed in.
#define COLOR(Class, Name, field)                                                          \
  Ref<Color> Class::get_##Name() const { return ref<Color, &Class::Engine::field>(this); } \
  void Class::set_##Name(const Ref<Color>& color) { setSetting<&Class::Engine::field>(this, ARG(color)); }
// Writes what the settings classes have in common: a constructor that begins with the engine's
// defaults, one that copies another object, and a comparison by content. A class that uses it must
// declare all three in the header.
#define SETTINGS(Class)                                                       \
  Class::Class() : Owning(Owner(new Engine())) {}                             \
  Class::Class(const Ref<Class>& other) : Owning(make<Engine>(ARG(other))) {} \
  bool Class::IsEqual(const Ref<Class>& other) const { return isSetLike(this, OPTIONAL(other)); }

// --- colours

AnalysisDisplayColorEntry::AnalysisDisplayColorEntry() : Owning(Owner(new Engine())) {}
// An entry made this way is given no value, which is what a list needs whose colours share the
// range evenly.
AnalysisDisplayColorEntry::AnalysisDisplayColorEntry(const Ref<Color>& color) : Owning(make<Engine>(ARG(color))) {}
AnalysisDisplayColorEntry::AnalysisDisplayColorEntry(const Ref<Color>& color, double value)
    : Owning(make<Engine>(ARG(color), ARG(value))) {}
// There are no setters beside these getters. To change a colour in between, make a new entry and
// hand the whole list to SetIntermediateColors.
Ref<Color> AnalysisDisplayColorEntry::get_Color() const { return ref<Color, &Engine::color>(this); }
// Needed to tell an entry with the value 0 from one without any, since get_Value gives 0 for both.
bool AnalysisDisplayColorEntry::HasValue() const { return get<&Engine::valued>(this); }
double AnalysisDisplayColorEntry::get_Value() const { return get<&Engine::value>(this); }
bool AnalysisDisplayColorEntry::IsEqual(const Ref<AnalysisDisplayColorEntry>& other) const {
  return isSetLike(this, OPTIONAL(other));
}

// The colours in between get no SETTING: they are valid or not as a list, and so have a check and
// a setter of their own below.
SETTINGS(AnalysisDisplayColorSettings)
COLOR(AnalysisDisplayColorSettings, MaxColor, maxColor)
COLOR(AnalysisDisplayColorSettings, MinColor, minColor)
SETTING(AnalysisDisplayColorSettings, AnalysisDisplayStyleColorSettingsType, ColorSettingsType, colorSettingsType,
        colorSettingsType)
std::vector<Ref<AnalysisDisplayColorEntry>> AnalysisDisplayColorSettings::GetIntermediateColors() const {
  return ref<AnalysisDisplayColorEntry, &Engine::between>(this);
}
bool AnalysisDisplayColorSettings::AreIntermediateColorsValid(
    const std::vector<Ref<AnalysisDisplayColorEntry>>& map) const {
  // Asks the same engine function as SetIntermediateColors, so a caller can find out beforehand
  // whether that would throw. The settings themselves are neither read nor changed.
  return call([&](auto& entries) { return Engine::areIntermediateColorsValid(stored(entries)); }, ARG(map));
}
void AnalysisDisplayColorSettings::SetIntermediateColors(const std::vector<Ref<AnalysisDisplayColorEntry>>& map) {
  call(
      [&](auto& entries) {
        // Converted once, so that the list that is checked is the very one that is stored.
        const Arr<eng::AnalysisDisplayColorEntry> colors = stored(entries);
        // Values 1, 2, 5 pass, and so do three entries without values. 1, 2, 2 fails because the
        // last is not greater, and a list where just some entries have values fails too. The old
        // list then stays.
        if (!Engine::areIntermediateColorsValid(colors))
          throw Exceptions::ArgumentException("All colours have values, which ascend, or none has.", "map");
        // Replaces the whole list; nothing is merged with the colours that were there.
        engine(this).between = colors;
      },
      ARG(map));
}
// Three colours in between make 5, as the least and the greatest count too.
int AnalysisDisplayColorSettings::Colors() const { return get<&Engine::colors>(this); }

// --- legends

SETTINGS(AnalysisDisplayLegendSettings)
SETTING(AnalysisDisplayLegendSettings, ElementId, TextTypeId, textTypeId, textTypeId)
SETTING(AnalysisDisplayLegendSettings, ElementId, HeadingTextTypeId, headingTextTypeId, headingTextTypeId)
SETTING(AnalysisDisplayLegendSettings, bool, ShowLegend, showLegend, showLegend)
SETTING(AnalysisDisplayLegendSettings, bool, ShowUnits, showUnits, showUnits)
SETTING(AnalysisDisplayLegendSettings, bool, ShowDataName, showDataName, showDataName)
SETTING(AnalysisDisplayLegendSettings, bool, ShowDataDescription, showDataDescription, showDataDescription)
SETTING(AnalysisDisplayLegendSettings, double, Rounding, rounding, rounding)
SETTING(AnalysisDisplayLegendSettings, int, NumberOfSteps, numberOfSteps, numberOfSteps)
SETTING(AnalysisDisplayLegendSettings, int, ColorRangeWidth, colorRangeWidth, colorRangeWidth)
SETTING(AnalysisDisplayLegendSettings, int, ColorRangeHeight, colorRangeHeight, colorRangeHeight)
SETTING(AnalysisDisplayLegendSettings, int, ScaleHeight, scaleHeight, scaleHeight)
SETTING(AnalysisDisplayLegendSettings, double, NumberForScale, numberForScale, numberForScale)
void AnalysisDisplayLegendSettings::SetTextTypeId(ElementId textTypeId, const Ref<Document>& doc) {
  // The document may be null here, and then setTextType stores the id unchecked.
  call([&](ElementId id, const eng::ADocument* document) { setTextType(this, id, document); }, ARG(textTypeId),
       OPTIONAL(doc));
}

// --- the four kinds

SETTINGS(AnalysisDisplayColoredSurfaceSettings)
SETTING(AnalysisDisplayColoredSurfaceSettings, bool, ShowGridLines, showGridLines, showGridLines)
COLOR(AnalysisDisplayColoredSurfaceSettings, GridColor, gridColor)
SETTING(AnalysisDisplayColoredSurfaceSettings, int, GridLineWeight, gridLineWeight, lineWeight)

SETTINGS(AnalysisDisplayMarkersAndTextSettings)
SETTING(AnalysisDisplayMarkersAndTextSettings, ElementId, TextTypeId, textTypeId, textTypeId)
SETTING(AnalysisDisplayMarkersAndTextSettings, AnalysisDisplayStyleMarkerType, MarkerType, markerType, markerType)
SETTING(AnalysisDisplayMarkersAndTextSettings, bool, ShowText, showText, showText)
SETTING(AnalysisDisplayMarkersAndTextSettings, AnalysisDisplayStyleMarkerTextLabelType, TextLabelType, textLabelType,
        textLabelType)
SETTING(AnalysisDisplayMarkersAndTextSettings, double, MarkerSize, markerSize, markerSize)
SETTING(AnalysisDisplayMarkersAndTextSettings, double, Rounding, rounding, rounding)
void AnalysisDisplayMarkersAndTextSettings::SetTextTypeId(ElementId textTypeId, const Ref<Document>& doc) {
  // Unlike the legend's method, this one takes the document by reference and passes on its
  // address, so the check in setTextType is not skipped.
  call([&](ElementId id, const eng::ADocument& document) { setTextType(this, id, &document); }, ARG(textTypeId),
       ARG(doc));
}

// Fences, and arrows below, have no SetTextTypeId that takes a document. Their text type comes in
// through the property alone, where isPossible judges it without one.
SETTINGS(AnalysisDisplayDiagramSettings)
SETTING(AnalysisDisplayDiagramSettings, ElementId, TextTypeId, textTypeId, textTypeId)
SETTING(AnalysisDisplayDiagramSettings, AnalysisDisplayStyleDiagramFenceType, FenceType, fenceType, fenceType)
SETTING(AnalysisDisplayDiagramSettings, AnalysisDisplayStyleDiagramTextLabelType, TextLabelType, textLabelType,
        textLabelType)
SETTING(AnalysisDisplayDiagramSettings, double, Rounding, rounding, rounding)
SETTING(AnalysisDisplayDiagramSettings, int, Transparency, transparency, transparency)
COLOR(AnalysisDisplayDiagramSettings, OutlineColor, outlineColor)
SETTING(AnalysisDisplayDiagramSettings, int, OutlineLineWeight, outlineLineWeight, lineWeight)

SETTINGS(AnalysisDisplayVectorSettings)
SETTING(AnalysisDisplayVectorSettings, ElementId, TextTypeId, textTypeId, textTypeId)
SETTING(AnalysisDisplayVectorSettings, AnalysisDisplayStyleVectorTextType, VectorTextType, vectorTextType,
        vectorTextType)
SETTING(AnalysisDisplayVectorSettings, AnalysisDisplayStyleVectorArrowheadScale, ArrowheadScale, arrowheadScale,
        arrowheadScale)
SETTING(AnalysisDisplayVectorSettings, AnalysisDisplayStyleVectorPosition, VectorPosition, vectorPosition,
        vectorPosition)
SETTING(AnalysisDisplayVectorSettings, AnalysisDisplayStyleVectorOrientation, VectorOrientation, vectorOrientation,
        vectorOrientation)
SETTING(AnalysisDisplayVectorSettings, double, Rounding, rounding, rounding)
SETTING(AnalysisDisplayVectorSettings, int, ArrowLineWeight, arrowLineWeight, lineWeight)

#undef SETTING
#undef COLOR
#undef SETTINGS

}  // namespace Vantrel::Tarsil::DB::Analysis
