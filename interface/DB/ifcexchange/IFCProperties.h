// Sets of properties and quantities as data: what stands in a set, and where each value comes from.
//
//   const auto entry = IFCPropertySetEntry::Create("FireRating");
//   entry->set_TarsilParameterName("Fire rating");
//   file->CreatePropertySet(…, entry->ProcessEntry(file, exporter, nullptr, wall, nullptr));
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/IFC.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
struct IFCBaseDescription;
struct IFCBaseEntry;
struct IFCPropertyCalculator;
struct IFCPSetDescription;
struct IFCPSetEntry;
struct IFCQuantityDescription;
struct IFCQuantityEntry;
struct IFCRedirectDescCalculator;
}
namespace Vantrel::Tarsil::DB {
class Element;
class ElementType;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;
class IFCExtrusionCreationData;
class IFCFile;

class IFCPropertyCalculator : public Object {  // works a value out from the element
  TarsilAPIManagedWeakPointer<Vantrel::Engine::IFCPropertyCalculator> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::IFCPropertyCalculator;
  explicit IFCPropertyCalculator(Engine& calculator);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }

  static Ref<IFCPropertyCalculator> GetReferenceCalculator();  // the name of its type
  static Ref<IFCPropertyCalculator> GetLoadBearingCalculator();
  static Ref<IFCPropertyCalculator> GetFloorLoadBearingCalculator();
  static Ref<IFCPropertyCalculator> GetExtendToStructureCalculator();  // a wall reaches up to a level
  static Ref<IFCPropertyCalculator> GetExternalCalculator();
  static Ref<IFCPropertyCalculator> GetBeamSpanCalculator();
  static Ref<IFCPropertyCalculator> GetBeamSlopeCalculator();  // radians
  static Ref<IFCPropertyCalculator> GetBeamLoadBearingCalculator();
  static Ref<IFCPropertyCalculator> GetFloorCrossAreaCalculator();
  static Ref<IFCPropertyCalculator> GetFloorGrossVolumeCalculator();
  static Ref<IFCPropertyCalculator> GetFloorPerimeterCalculator();
  static Ref<IFCPropertyCalculator> GetFloorWidthCalculator();
  static Ref<IFCPropertyCalculator> GetSpatialElementHeightCalculator();
  static Ref<IFCPropertyCalculator> GetSpatialElementAreaCalculator();
  static Ref<IFCPropertyCalculator> GetSpatialElementPerimeterCalculator();
  static Ref<IFCPropertyCalculator> GetSpatialElementVolumeCalculator();
  static Ref<IFCPropertyCalculator> GetSpatialElementLevelAreaCalculator();  // of all rooms on its level
};

class IFCRedirectDescriptionCalculator : public Object {  // says to which other instance a set belongs
  TarsilAPIManagedWeakPointer<Vantrel::Engine::IFCRedirectDescCalculator> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::IFCRedirectDescCalculator;
  explicit IFCRedirectDescriptionCalculator(Engine& calculator);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }
  static Ref<IFCRedirectDescriptionCalculator> GetSpatialElementLevelRedirect();  // to the storey of a room
  Ref<IFCAnyHandle> RedirectDescription(const Ref<ExporterIFC>& exporterIFC, const Ref<Element>& elem) const;
};

// --- entries. The calculator gives the value; without one, the parameter with that id, or else that name

class IFCBaseEntry : public Owning<Vantrel::Engine::IFCBaseEntry> {
public:
  using Owning::Owning;
  String get_PropertyName() const;
  void set_PropertyName(const String& propertyName);
  String get_TarsilParameterName() const;
  void set_TarsilParameterName(const String& paramName);
  ElementId get_TarsilParameterId() const;
  void set_TarsilParameterId(ElementId elemId);
  ElementId get_TarsilBuiltInParameterId() const;
  void set_TarsilBuiltInParameterId(ElementId elemId);
  PROPERTY(bool, IsElementTypeProperty);                     // the parameter is one of the element's type
  Ref<IFCPropertyCalculator> GetPropertyCalculator() const;  // null: it has none
  void SetPropertyCalculator(const Ref<IFCPropertyCalculator>& propertyCalculator);
protected:
  // The last three may be null. Empty: there is no value, or one of another kind.
  std::vector<Ref<IFCAnyHandle>> process(const Ref<IFCFile>& file, const Ref<ExporterIFC>& exporterIFC,
                                         const Ref<IFCExtrusionCreationData>& CalcValues, const Ref<Element>& Elem,
                                         const Ref<ElementType>& ElemType) const;
};

class IFCPropertySetEntry : public IFCBaseEntry {
public:
  using Engine = Vantrel::Engine::IFCPSetEntry;
  using IFCBaseEntry::IFCBaseEntry;
  static Ref<IFCPropertySetEntry> Create(const String& propertyName);
  PROPERTY(IFCPropertyType, PropertyType);
  std::vector<Ref<IFCAnyHandle>> ProcessEntry(const Ref<IFCFile>& file, const Ref<ExporterIFC>& exporterIFC,
                                              const Ref<IFCExtrusionCreationData>& CalcValues, const Ref<Element>& Elem,
                                              const Ref<ElementType>& ElemType) const;
};

class IFCQuantityEntry : public IFCBaseEntry {
public:
  using Engine = Vantrel::Engine::IFCQuantityEntry;
  using IFCBaseEntry::IFCBaseEntry;
  static Ref<IFCQuantityEntry> Create(const String& quantityName);
  PROPERTY(IFCQuantityType, QuantityType);
  String get_MethodOfMeasurement() const;
  void set_MethodOfMeasurement(const String& methodName);
  std::vector<Ref<IFCAnyHandle>> ProcessEntry(const Ref<IFCFile>& file, const Ref<ExporterIFC>& exporterIFC,
                                              const Ref<IFCExtrusionCreationData>& CalcValues, const Ref<Element>& Elem,
                                              const Ref<ElementType>& ElemType) const;
};

// --- sets. An entry that was added can still be changed

class IFCBaseDescription : public Owning<Vantrel::Engine::IFCBaseDescription> {
public:
  using Owning::Owning;
  String get_Name() const;
  void set_Name(const String& name);
  PROPERTY(IFCEntryType, EntryType);
  bool IsAppropriateType(const Ref<IFCAnyHandle>& elemHnd) const;  // the set is for instances of that kind
  Ref<IFCRedirectDescriptionCalculator> GetRedirectDescriptionCalculator() const;  // null: it has none
  void SetRedirectDescriptionCalculator(const Ref<IFCRedirectDescriptionCalculator>& ifcRedirectCalc);
};

class IFCPropertySetDescription : public IFCBaseDescription {
public:
  using Engine = Vantrel::Engine::IFCPSetDescription;
  using IFCBaseDescription::IFCBaseDescription;
  static Ref<IFCPropertySetDescription> Create();
  std::vector<Ref<IFCPropertySetEntry>> GetEntries() const;
  void AddEntry(const Ref<IFCPropertySetEntry>& psetEntry);
};

class IFCQuantityDescription : public IFCBaseDescription {
public:
  using Engine = Vantrel::Engine::IFCQuantityDescription;
  using IFCBaseDescription::IFCBaseDescription;
  static Ref<IFCQuantityDescription> Create();
  String get_MethodOfMeasurement() const;
  void set_MethodOfMeasurement(const String& methodName);
  std::vector<Ref<IFCQuantityEntry>> GetEntries() const;
  void AddEntry(const Ref<IFCQuantityEntry>& quantityEntry);
};

}  // namespace Vantrel::Tarsil::DB::IFC
