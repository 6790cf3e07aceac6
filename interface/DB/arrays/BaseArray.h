// Elements repeated in a row or around an axis. The row says how far they stand apart, also upwards, and no level does:
// so all of them belong to the levels of the first ones. Storeys that belong to their own are copied, or placed as
// groups.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class BaseArray;
class Pattern;
class RadialArray;
}
namespace Vantrel::Tarsil::DB {

class ElementArray;
class FamilyParameter;
class Line;

class BaseArray : public Element {
public:
  using Engine = Vantrel::Engine::BaseArray;
  using Element::Element;
  void set_Name(const String& name) override;  // refuses every name
  int get_NumMembers() const;
  void set_NumMembers(int value);  // makes and removes copies
  // In a family: the parameter that says how many members there are. Null: none does.
  Ref<FamilyParameter> get_Label() const;
  void set_Label(const Ref<FamilyParameter>& familyParameter);
  Ref<ElementArray> get_OrigMembers() const;  // what was repeated
  Ref<ElementArray> get_CopyMembers() const;  // all that was made of it
};

class LinearArray : public BaseArray {  // of 2 to 200 members
public:
  using Engine = Vantrel::Engine::Pattern;
  using BaseArray::BaseArray;
  static Ref<LinearArray> Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id, int count,
                                 const XYZ& translationToAnchorMember, ArrayAnchorMember anchorMember);
  static Ref<LinearArray> Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                 const std::vector<ElementId>& ids, int count, const XYZ& translationToAnchorMember,
                                 ArrayAnchorMember anchorMember);
  // Give the copies, and leave no array behind.
  static std::vector<ElementId> ArrayElementsWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                                                const std::vector<ElementId>& ids, int count,
                                                                const XYZ& translationToAnchorMember,
                                                                ArrayAnchorMember anchorMember);
  static std::vector<ElementId> ArrayElementWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                                               ElementId id, int count,
                                                               const XYZ& translationToAnchorMember,
                                                               ArrayAnchorMember anchorMember);
  static bool IsValidArraySize(int count);
  static bool IsElementArrayable(const Ref<DB::Document>& aDoc, ElementId id);
};

class RadialArray : public BaseArray {  // of 3 to 200 members
public:
  using Engine = Vantrel::Engine::RadialArray;
  using BaseArray::BaseArray;
  static Ref<RadialArray> Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id, int count,
                                 const Ref<Line>& axis, double angle, ArrayAnchorMember anchorMember);
  static Ref<RadialArray> Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                 const std::vector<ElementId>& ids, int count, const Ref<Line>& axis, double angle,
                                 ArrayAnchorMember anchorMember);
  static std::vector<ElementId> ArrayElementsWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                                                const std::vector<ElementId>& ids, int count,
                                                                const Ref<Line>& axis, double angle,
                                                                ArrayAnchorMember anchorMember);
  static std::vector<ElementId> ArrayElementWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView,
                                                               ElementId id, int count, const Ref<Line>& axis,
                                                               double angle, ArrayAnchorMember anchorMember);
  static bool IsValidArraySize(int count);
};

}  // namespace Vantrel::Tarsil::DB
