// The types and parameters of a family document. A manager keeps nothing: all of one document agree.
#pragma once
#include <optional>
#include "interface/core/Held.h"
#include "runtime/Guid.h"
#include "runtime/String.h"
#include "runtime/terms/Vocabulary.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {
class FamilySymbol;
}
namespace Vantrel::Tarsil::DB {

class Category;
class Definition;
class ExternalDefinition;
class FamilyParameter;
class FamilyParameterSet;
class FamilyTypeSet;
class Parameter;

class FamilyType : public APIObject {  // the values that the family's parameters have together
  WeakPointer<Vantrel::Engine::ADocument> document_;
  ElementId id_;
public:
  explicit FamilyType(const Vantrel::Engine::FamilySymbol& type);
  const Vantrel::Engine::FamilySymbol& getType() const;  // as it is now
  std::int64_t orderByAge() const override;

  String get_Name() const;
  // Without a value: the parameter holds something else, or the type has none.
  std::optional<double> AsDouble(const Ref<FamilyParameter>& familyParameter) const;
  std::optional<int> AsInteger(const Ref<FamilyParameter>& familyParameter) const;
  String AsString(const Ref<FamilyParameter>& familyParameter) const;
  ElementId AsElementId(const Ref<FamilyParameter>& familyParameter) const;
  String AsValueString(
      const Ref<FamilyParameter>& familyParameter) const;  // of a measured value, in the document's units
  bool HasValue(const Ref<FamilyParameter>& familyParameter) const;
};

class FamilyManager : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> document_;
public:
  explicit FamilyManager(Vantrel::Engine::ADocument& document);
  Vantrel::Engine::ADocument& native() const { return document_.getValidPtr(); }

  // Types. One is current: the family's forms are as it says.
  Ref<FamilyType> get_CurrentType() const;  // null: there is no type yet
  void set_CurrentType(const Ref<FamilyType>& familyType);
  Ref<FamilyTypeSet> get_Types() const;             // read-only
  Ref<FamilyType> NewType(const String& typeName);  // with the values of the current one, in whose place it comes
  void DeleteCurrentType();
  void RenameCurrentType(const String& typeName);

  // Parameters: those that the family adds, then those that its category brings. Null: there is none such.
  Ref<FamilyParameterSet> get_Parameters() const;  // read-only
  Ref<FamilyParameter> get_Parameter(const String& parameterName) const;
  Ref<FamilyParameter> get_Parameter(BuiltInParameter parameterId) const;
  Ref<FamilyParameter> get_Parameter(const Ref<Definition>& definition) const;
  Ref<FamilyParameter> get_Parameter(const Guid& guid) const;
  Ref<FamilyParameter> AddParameter(const String& parameterName, BuiltInParameterGroup parameterGroup,
                                    ParameterType parameterType, bool isInstance);
  // Whose values are types of a category.
  Ref<FamilyParameter> AddParameter(const String& parameterName, BuiltInParameterGroup parameterGroup,
                                    const Ref<Category>& familyCategory, bool isInstance);
  Ref<FamilyParameter> AddParameter(const Ref<ExternalDefinition>& familyDefinition,
                                    BuiltInParameterGroup parameterGroup, bool isInstance);
  void RemoveParameter(const Ref<FamilyParameter>& familyParameter);
  void RenameParameter(const Ref<FamilyParameter>& familyParameter, const String& name);
  // By one of the family's own, or by a shared one. Values, formulas and associations go over to it.
  Ref<FamilyParameter> ReplaceParameter(const Ref<FamilyParameter>& currentParameter, const String& parameterName,
                                        BuiltInParameterGroup parameterGroup, bool isInstance);
  Ref<FamilyParameter> ReplaceParameter(const Ref<FamilyParameter>& currentParameter,
                                        const Ref<ExternalDefinition>& familyDefinition,
                                        BuiltInParameterGroup parameterGroup, bool isInstance);
  void MakeInstance(const Ref<FamilyParameter>& familyParameter);
  void MakeType(const Ref<FamilyParameter>& familyParameter);
  // The value is what a labelled dimension measures, in place of what it keeps. Only of what each instance has itself.
  void MakeReporting(const Ref<FamilyParameter>& familyParameter);
  void MakeNonReporting(const Ref<FamilyParameter>& familyParameter);
  // In conceptual families, lengths and angles that are not locked follow what is moved by hand.
  bool IsParameterLockable(const Ref<FamilyParameter>& familyParameter) const;
  bool IsParameterLocked(const Ref<FamilyParameter>& familyParameter) const;
  void SetParameterLocked(const Ref<FamilyParameter>& familyParameter, bool locked);

  // Values in the current type
  void Set(const Ref<FamilyParameter>& familyParameter, double value);
  void Set(const Ref<FamilyParameter>& familyParameter, int value);
  void Set(const Ref<FamilyParameter>& familyParameter, const String& value);
  void Set(const Ref<FamilyParameter>& familyParameter, ElementId value);
  void SetValueString(const Ref<FamilyParameter>& familyParameter, const String& value);  // as people type it
  // "W * 2 + 3 in", "if(Wide, W / 2, 18 in)": the value follows from others, in all types. Null: it is given again.
  void SetFormula(const Ref<FamilyParameter>& familyParameter, const String& formula);

  // An element's parameter follows one of the family. Null: it has a value of its own again.
  void AssociateElementParameterToFamilyParameter(const Ref<Parameter>& elementParameter,
                                                  const Ref<FamilyParameter>& familyParameter);
  bool CanElementParameterBeAssociated(const Ref<Parameter>& elementParameter) const;
  Ref<FamilyParameter> GetAssociatedFamilyParameter(const Ref<Parameter>& elementParameter) const;
};

}  // namespace Vantrel::Tarsil::DB
