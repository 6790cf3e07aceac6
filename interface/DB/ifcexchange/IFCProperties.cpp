/*
 * Describes sets of properties and quantities, and turns their entries into instances of the file.
 * An entry holds a name and the possible sources of its value, and a description holds entries;
 * both wrap engine objects that several wrappers can share, so a change made through one shows in
 * the others. Calculators and redirects belong to the engine and are held here through weak
 * pointers. An exporter creates entries, sets their sources, and either processes them one by one
 * or adds them to a description.
 */
#include "interface/DB/ifcexchange/IFCProperties.h"
#include "engine/ifcexchange/properties.h"
#include "engine/types/ElementType.h"
#include "interface/core/Property.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/ifcexchange/IFCExtrusion.h"
#include "interface/DB/ifcexchange/IFCFile.h"
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Tarsil::DB::IFC {

// --- calculators

IFCPropertyCalculator::IFCPropertyCalculator(Engine& calculator) : m_wpRefObject(&calculator) {}
// The name serves twice: pasted into the method's name and, as text, as the key for the engine's
// lookup. CALCULATOR(BeamSpan) defines GetBeamSpanCalculator, which wraps Engine::get("BeamSpan").
// Changing a name therefore changes the key as well.
#define CALCULATOR(Name)                                                      \
  Ref<IFCPropertyCalculator> IFCPropertyCalculator::Get##Name##Calculator() { \
    return New<IFCPropertyCalculator>(Engine::get(#Name));                    \
  }
// Each name in this list needs its Get…Calculator declaration in the class, or the definition does
// not compile.
CALCULATOR(Reference)
CALCULATOR(LoadBearing)
CALCULATOR(FloorLoadBearing)
CALCULATOR(ExtendToStructure)
CALCULATOR(External)
CALCULATOR(BeamSpan)
CALCULATOR(BeamSlope)
CALCULATOR(BeamLoadBearing)
CALCULATOR(FloorCrossArea)
CALCULATOR(FloorGrossVolume)
CALCULATOR(FloorPerimeter)
CALCULATOR(FloorWidth)
CALCULATOR(SpatialElementHeight)
CALCULATOR(SpatialElementArea)
CALCULATOR(SpatialElementPerimeter)
CALCULATOR(SpatialElementVolume)
CALCULATOR(SpatialElementLevelArea)

IFCRedirectDescriptionCalculator::IFCRedirectDescriptionCalculator(Engine& calculator) : m_wpRefObject(&calculator) {}
Ref<IFCRedirectDescriptionCalculator> IFCRedirectDescriptionCalculator::GetSpatialElementLevelRedirect() {
  // The wrapper is new at each call, but it merely points at the engine's object and does not own
  // it.
  return New<IFCRedirectDescriptionCalculator>(Engine::getSpatialElementLevelRedirect());
}
Ref<IFCAnyHandle> IFCRedirectDescriptionCalculator::RedirectDescription(const Ref<ExporterIFC>& exporterIFC,
                                                                        const Ref<Element>& elem) const {
  // Both arguments are required, as the engine takes them by reference; processing an entry, in
  // contrast, accepts a null element.
  return callChecked(
      [&](eng::ExporterIFC& exporter, const eng::Element& e) { return handleOf(engine(this).redirect(exporter, e)); },
      ARG(exporterIFC), ARG(elem));
}

// --- entries

String IFCBaseEntry::get_PropertyName() const { return get<&Engine::propertyName>(this); }
// The template argument picks the engine field, so a getter and its setter must name the same one.
// The fields have shorter names than the public properties: TarsilParameterName, for instance, is
// stored in parameterName.
void IFCBaseEntry::set_PropertyName(const String& propertyName) { set<&Engine::propertyName>(this, ARG(propertyName)); }
String IFCBaseEntry::get_TarsilParameterName() const { return get<&Engine::parameterName>(this); }
void IFCBaseEntry::set_TarsilParameterName(const String& paramName) {
  set<&Engine::parameterName>(this, ARG(paramName));
}
ElementId IFCBaseEntry::get_TarsilParameterId() const { return get<&Engine::parameterId>(this); }
// The two ids and the parameter name are separate fields. Setting one does not clear the others,
// so an entry can carry several sources at once.
void IFCBaseEntry::set_TarsilParameterId(ElementId elemId) { set<&Engine::parameterId>(this, ARG(elemId)); }
ElementId IFCBaseEntry::get_TarsilBuiltInParameterId() const { return get<&Engine::builtInParameterId>(this); }
void IFCBaseEntry::set_TarsilBuiltInParameterId(ElementId elemId) {
  set<&Engine::builtInParameterId>(this, ARG(elemId));
}
// Defines the accessors that PROPERTY declares in the class; the last argument is the engine field
// behind them.
PROPERTY_OF(IFCBaseEntry, bool, IsElementTypeProperty, isTypeProperty)
Ref<IFCPropertyCalculator> IFCBaseEntry::GetPropertyCalculator() const {
  return call([&] {
    // A null field is normal here and becomes a null reference. Otherwise a new wrapper is made at
    // each call, so comparing two references does not tell whether the calculator is the same.
    eng::IFCPropertyCalculator* calculator = engine(this).calculator;
    return calculator ? New<IFCPropertyCalculator>(*calculator) : nullptr;
  });
}
void IFCBaseEntry::SetPropertyCalculator(const Ref<IFCPropertyCalculator>& propertyCalculator) {
  // OPTIONAL lets null through, and null takes the calculator away, which leaves the parameter as
  // the source of the value. What is stored is the engine's calculator, not the wrapper that was
  // passed.
  call([&](eng::IFCPropertyCalculator* calculator) { engine(this).calculator = calculator; },
       OPTIONAL(propertyCalculator));
}
std::vector<Ref<IFCAnyHandle>> IFCBaseEntry::process(const Ref<IFCFile>& file, const Ref<ExporterIFC>& exporterIFC,
                                                     const Ref<IFCExtrusionCreationData>& CalcValues,
                                                     const Ref<Element>& Elem, const Ref<ElementType>& ElemType) const {
  // The common path of both ProcessEntry methods. OPTIONAL turns the last three arguments into
  // pointers that may be null, while the file and the exporter must be given.
  return callChecked(
      [&](eng::IFCFileOwner&, eng::ExporterIFC& exporter, const eng::IFCExportBodyParams* body, const eng::Element* e,
          const eng::ElementType* type) {
        // The order changes here: the engine takes the element and its type before the extrusion
        // data, whereas the public methods take the extrusion data first.
        const eng::IFCAnyHandle made = engine(this).process(exporter, e, type, body);
        // The list has one handle or none. A missing value gives an empty list and not a handle
        // without a value, so the result can be passed on as the properties of a set without a
        // test.
        return made.hasValue() ? std::vector{handleOf(made)} : std::vector<Ref<IFCAnyHandle>>();
      },
      ARG(file), ARG(exporterIFC), OPTIONAL(CalcValues), OPTIONAL(Elem), OPTIONAL(ElemType));
}

template<class P> static Ref<P> newEntry(const Arg<String>& name) {
  // P::Engine is the engine type that the derived class names for itself, so a property entry gets
  // an IFCPSetEntry and a quantity entry an IFCQuantityEntry. With the type of the base class, the
  // fields of the derived one would be lacking. RefPtr takes over the new object at once.
  return call([](const std::string& called) { return New<P>(RefPtr(new typename P::Engine(called))); }, name);
}
Ref<IFCPropertySetEntry> IFCPropertySetEntry::Create(const String& propertyName) {
  return newEntry<IFCPropertySetEntry>(ARG(propertyName));
}
PROPERTY_OF(IFCPropertySetEntry, IFCPropertyType, PropertyType, type)
std::vector<Ref<IFCAnyHandle>> IFCPropertySetEntry::ProcessEntry(const Ref<IFCFile>& file,
                                                                 const Ref<ExporterIFC>& exporterIFC,
                                                                 const Ref<IFCExtrusionCreationData>& CalcValues,
                                                                 const Ref<Element>& Elem,
                                                                 const Ref<ElementType>& ElemType) const {
  // Nothing here is particular to properties; what differs from quantities lies in the engine
  // entry that Create made.
  return process(file, exporterIFC, CalcValues, Elem, ElemType);
}
Ref<IFCQuantityEntry> IFCQuantityEntry::Create(const String& quantityName) {
  return newEntry<IFCQuantityEntry>(ARG(quantityName));
}
PROPERTY_OF(IFCQuantityEntry, IFCQuantityType, QuantityType, type)
String IFCQuantityEntry::get_MethodOfMeasurement() const { return get<&Engine::methodName>(this); }
void IFCQuantityEntry::set_MethodOfMeasurement(const String& methodName) {
  // This belongs to the single entry. The description has a field of the same name, and neither
  // setter changes the other's.
  set<&Engine::methodName>(this, ARG(methodName));
}
std::vector<Ref<IFCAnyHandle>> IFCQuantityEntry::ProcessEntry(const Ref<IFCFile>& file,
                                                              const Ref<ExporterIFC>& exporterIFC,
                                                              const Ref<IFCExtrusionCreationData>& CalcValues,
                                                              const Ref<Element>& Elem,
                                                              const Ref<ElementType>& ElemType) const {
  return process(file, exporterIFC, CalcValues, Elem, ElemType);
}

// --- sets

String IFCBaseDescription::get_Name() const { return get<&Engine::name>(this); }
void IFCBaseDescription::set_Name(const String& name) { set<&Engine::name>(this, ARG(name)); }
PROPERTY_OF(IFCBaseDescription, IFCEntryType, EntryType, entryType)
bool IFCBaseDescription::IsAppropriateType(const Ref<IFCAnyHandle>& elemHnd) const {
  return call([&](const eng::IFCAnyHandle& instance) { return engine(this).isAppropriateType(instance); },
              ARG(elemHnd));
}
Ref<IFCRedirectDescriptionCalculator> IFCBaseDescription::GetRedirectDescriptionCalculator() const {
  return call([&] {
    eng::IFCRedirectDescCalculator* calculator = engine(this).redirect;
    // As with the calculator of an entry, null means there is none, and each call makes a new
    // wrapper.
    return calculator ? New<IFCRedirectDescriptionCalculator>(*calculator) : nullptr;
  });
}
void IFCBaseDescription::SetRedirectDescriptionCalculator(
    const Ref<IFCRedirectDescriptionCalculator>& ifcRedirectCalc) {
  // A reference is required here, so a redirect can be replaced but not taken away by passing
  // null, unlike the calculator of an entry.
  call([&](eng::IFCRedirectDescCalculator& calculator) { engine(this).redirect = &calculator; }, ARG(ifcRedirectCalc));
}

// P is the engine type of the derived description, which is where the entries are. The wrappers
// share the engine entries, so changing one changes the set, but the vector is a fresh one: adding
// to it adds nothing to the description.
template<class Entry, class P> static std::vector<Ref<Entry>> entriesOf(const P& description) {
  std::vector<Ref<Entry>> all;
  for (const auto& entry : description.entries) all.push_back(New<Entry>(entry));
  return all;
}
template<class P, class Entry> static void addTo(const P* description, const Arg<Ref<Entry>>& entry) {
  // Another RefPtr to the caller's own entry is stored, not a copy. The entry therefore lives on
  // when the caller lets go of it, and it can stand in several sets. Order is kept, and an entry
  // that is added twice is listed twice.
  call([&](auto& added) { engine(description).entries.push_back(RefPtr(&added)); }, entry);
}
Ref<IFCPropertySetDescription> IFCPropertySetDescription::Create() {
  // A set starts without entries and, unlike an entry, takes no name at creation; the name is
  // given through set_Name.
  return New<IFCPropertySetDescription>(RefPtr(new Engine));
}
std::vector<Ref<IFCPropertySetEntry>> IFCPropertySetDescription::GetEntries() const {
  return call([&] { return entriesOf<IFCPropertySetEntry>(engine(this)); });
}
void IFCPropertySetDescription::AddEntry(const Ref<IFCPropertySetEntry>& psetEntry) { addTo(this, ARG(psetEntry)); }
Ref<IFCQuantityDescription> IFCQuantityDescription::Create() { return New<IFCQuantityDescription>(RefPtr(new Engine)); }
String IFCQuantityDescription::get_MethodOfMeasurement() const { return get<&Engine::methodName>(this); }
void IFCQuantityDescription::set_MethodOfMeasurement(const String& methodName) {
  set<&Engine::methodName>(this, ARG(methodName));
}
std::vector<Ref<IFCQuantityEntry>> IFCQuantityDescription::GetEntries() const {
  // The entry type is named because it cannot be deduced from the description; it must be the
  // wrapper that fits the engine entries of this set.
  return call([&] { return entriesOf<IFCQuantityEntry>(engine(this)); });
}
void IFCQuantityDescription::AddEntry(const Ref<IFCQuantityEntry>& quantityEntry) { addTo(this, ARG(quantityEntry)); }

}  // namespace Vantrel::Tarsil::DB::IFC
