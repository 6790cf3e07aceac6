// What measures the model. A dimension that is locked or equal holds it, too: see Constraints.
#pragma once
#include <optional>
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"
#include "engine/geometry/name.h"
#include "engine/placement/BesideNoted.h"
#include "engine/repeats/Alike.h"
#include "runtime/enumerations/Dimensions.h"

namespace Vantrel::Engine {

using Tarsil::DB::DimensionShape;

// How elements go that a dimension holds.
struct Way {
  geo::Vec axis;       // along it, or about it
  bool turns = false;  // positions are angles
};

// A segment lies between each witness and the next. What they measure is never kept.
class Dimension : public ElementClass<Dimension, Element>, public Alike {
public:
  struct Witness {
    geo::Reference reference;
    bool isLocked = false;   // the segment from here to the next one
    double distance = 0;     // which it keeps; of a labelled one only the side counts
    double place = 0;        // of the element, when all fitted last: whoever has left it since was moved by a user
    bool backwards = false;  // angles start at the far end of its line
    static constexpr auto members() {
      return std::tuple(&Witness::reference, &Witness::isLocked, &Witness::distance, &Witness::place,
                        &Witness::backwards);
    }
    ElementId elementId() const { return reference.path.empty() ? ElementId() : reference.path[0]; }
  };
  FIELD(Arr<Witness>, witnesses, {}, Link::Measures);
  FIELD(bool, equal);
  FIELD(bool, remembers);                     // the places: it has held its elements before
  FIELD(ElementId, labelId, {}, Link::Uses);  // the family parameter whose value it keeps
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Dimensions; }
  bool canBeInDesignOption() const override { return false; }

  virtual DimensionShape getShape() const { return DimensionShape::Unknown; }
  virtual std::optional<geo::Curve> getDrawnCurve() const { return {}; }  // on which it stands in its view
  virtual std::vector<geo::Reference> getReferences() const;
  std::vector<geo::Reference> getNoted() const override { return getReferences(); }
  geo::Extent getExtent() const override;  // of what is drawn

  // --- what it measures

  virtual Way getWay() const { return {}; }
  virtual std::optional<double> getPosition(int /*witness*/) const { return {}; }  // none: it stands askew, or is gone
  virtual double getScale() const { return 1; }                                    // of its values to its positions
  double getApart(double from, double to) const;                                   // the shorter way, where it turns
  int getNumSegs() const { return std::max(0, witnesses.size() - 1); }
  virtual std::optional<double> getSegValue(int segment) const;
  virtual std::optional<geo::Vec> getSegOrigin(int /*segment*/) const { return {}; }  // where its value is written
  std::string getValueText(int segment) const;  // as people read it; empty: it has no value
  std::optional<double> getLength() const;      // of what has a single value
  std::optional<double> getAngle() const;
  static void properties(Properties<Dimension>& p);

  // --- what it holds

  bool holds() const;
  bool isSegLocked(int segment) const { return segment < witnesses.size() && witnesses[segment].isLocked; }
  void setSegLocked(int segment, bool lock);
  void toggleSegmentsEqual();
  bool isLike(const Element& state) const override;  // in what is locked
  void becomeLike(const Element& state) const override;
  virtual bool canBeHeld() const { return getNumSegs() == 1; }  // it has a single value that elements can be moved for
  bool canBeLabeled() const;                                    // and stands in a family
  bool isLabeled() const { return !(labelId == ElementId()); }
  bool takesLabel(ElementId parameterId) const;  // it is of the same kind
  void setLabel(ElementId parameterId);
  std::optional<double> getLabelValue() const;  // of its parameter, in the current type
  // Its parameter only tells what it measures. A change of that is written to the family's current type.
  bool isReporting() const;
  void report() const;
  // What it holds was moved by hand, and its parameter may take the new value.
  bool isAdapting() const;
  virtual bool hasBeenMoved() const;                      // since all fitted last
  void letGo() override;                                  // and only measures from now on
  std::optional<double> getHeldApart(int segment) const;  // from its first position to its second
  virtual void turnWithMeasured() const {}                // where planes have turned, it measures square to them

  // It did not fit when nobody could change anything, as when its file was opened: that keeps nobody from work. It
  // holds nothing until it fits again.
  mutable bool isKnownNotToFit = false;

  bool hasLost() const;                                          // a reference leads nowhere any more
  bool isWaiting() const;                                        // for a shape that cannot be built just now
  void dropLost();                                               // and what it held
  virtual bool isWhole() const { return witnesses.size() > 1; }  // else it is no dimension any more
  void regenerate(ADocument& document) const override;
  void transform(const geo::Trf& by) override;
  virtual void stayBeside() const;  // when all is up to date: it goes along where all has gone that it measures
private:
  mutable std::vector<BesideNoted> beside_;  // of each reference
  void giveFirstValue() const;
protected:
  virtual const XYZ* getHead() const { return nullptr; }  // where it is drawn; null: that follows from what it measures
  BesideNoted& besideOf(std::size_t reference) const;
  geo::Feature getMeasured(const geo::Reference& reference) const;
};

}  // namespace Vantrel::Engine
