// A type of a family. All its instances share a shape: what the family's definition draws with the values of the type,
// or a panel of its measures.
#pragma once
#include <map>
#include "engine/families/shape.h"
#include "engine/geometry/loop.h"
#include "engine/types/ElementType.h"
#include "engine/units/UnitsElem.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

struct TagNote {  // a row of a tag's label
  ElementId parameterId;
  std::string prefix{}, suffix{};
  bool endsLine = false;
  FormatOptions format{};  // of a measured value; undefined: as the document shows such values
  static constexpr auto members() {
    return std::tuple(&TagNote::parameterId, &TagNote::prefix, &TagNote::suffix, &TagNote::endsLine, &TagNote::format);
  }
};

class FamilySymbol : public ElementClass<FamilySymbol, InsertableObj> {
public:
  FIELD(ElementId, familyId, {}, Link::DiesWith);
  // Parameters of those families alone that have such measures: all others may call parameters of their own so.
  FIELD(double, width, 3, Limit::Size);
  FIELD(double, height, 7, Limit::Size);
  FIELD(double, thickness, 1.0 / 6, Limit::Size);
  FIELD(double, length, 10, Limit::Size);  // that its instances have where nothing gives them another: see hasLength()
  // Its values of those parameters of which each instance has its own: new ones begin with them.
  FIELD(ParameterValues, instanceValues, {}, Link::Needs);
  FIELD(Arr<TagNote>, tagNotes, {}, Link::Needs);  // of a tag: what it says of its element

  // The one way to make a family's symbol a tag. Refuses parameters that the document does not know.
  Err setTagNotes(const Arr<TagNote>& rows);
  ElementId getCategoryId() const override;
  bool isNamedAmong(const Element& other) const override;  // each family has names of its own
  void regenerate(ADocument& document) const override;
  // Of a parameter that its family defines, or that its category brings. Empty: it has none.
  ParameterValue getValue(ElementId parameterId) const;
  void setValue(ElementId parameterId, const ParameterValue& value) const;  // throws when it cannot be
  void takeValues(const FamilySymbol& like) const;                          // of the same family
  void dropValue(ElementId parameterId) const;
  void sortValues() const;  // when its family says anew which of them each instance has for itself
  virtual bool isFitted() const { return false; }  // its elements are as wide and high as the place where they stand
  bool isParameterModifiable(ElementId id) const override;
  bool hasOwnParameter(ElementId id) const override;
  geo::RepPtr getSample() const override { return getRep(); }
  ElementId getFamilyId() const override { return familyId; }
  const ARuntimeClass& getKindred() const override { return classOf<FamilySymbol>(); }
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::FamilyWorkset; }
  std::string getFamilyName() const override;
  static void properties(Properties<FamilySymbol>& p);
  // Its middle stands at the origin, its width along x. Symbols begin at the face of the wall in which it stands. An
  // instance with values of its own has another shape; all with the same values share one.
  const SymbolShapePtr& getShape(double hostWidth, const ParameterValues& own) const;
  geo::RepPtr getRep() const { return getShape(0, instanceValues)->rep; }
  // Of an instance whose place gives more than values, as points or a cell: what is equal there is equal in these
  // numbers. They share one shape for as long as somebody has it. Null: nothing can be made there.
  SymbolShapePtr getShapeAt(std::vector<std::int64_t> place, const ParameterValues& own,
                            FunctionRef<SymbolShape()> make) const;
  // Of a family of profiles: what runs along edges, walls and paths, out of them (x) and up (y). The outline runs
  // counterclockwise, then come its holes. None: it encloses nothing.
  const std::vector<geo::CurveLoop>& getProfileLoops() const;
  std::vector<geo::Vec2> getProfile() const;  // the corners of the outline; bends are chords
private:
  struct Look {
    double hostWidth;
    std::vector<std::pair<ElementId, ParameterValue>> own{};  // values that differ from those of the type
    std::vector<std::int64_t> place{};
    auto operator<=>(const Look&) const = default;
  };
  Look getLook(double hostWidth, const ParameterValues& own) const;
  mutable std::map<Look, SymbolShapePtr> shapes_;  // made when somebody looks
  mutable std::map<Look, std::weak_ptr<const SymbolShape>> placed_;
  mutable std::size_t mostPlaced_ = 1000;  // with more of them, those that nobody shows are forgotten
  mutable std::optional<std::vector<geo::CurveLoop>> profile_;
};

}  // namespace Vantrel::Engine
