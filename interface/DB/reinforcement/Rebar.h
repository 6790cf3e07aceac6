// A set of equal reinforcing bars in a piece of concrete.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Reinforcement.h"

namespace Vantrel::Engine {
class Rebar;
}
namespace Vantrel::Tarsil::DB {
class Curve;
class Document;
class View;
class View3D;
}
namespace Vantrel::Tarsil::DB::Structure {

class RebarBarType;
class RebarBendData;
class RebarHookType;
class RebarShape;

class Rebar : public Element {
public:
  using Engine = Vantrel::Engine::Rebar;
  using Element::Element;
  // Along the middle of the bar, without its hooks, in a plane with that normal: lines, perhaps with arcs between them.
  // Takes the first shape that fits, or makes a new one. Null: there is none, and no new one is wanted.
  static Ref<Rebar> CreateFromCurves(const Ref<DB::Document>& doc, RebarStyle style, const Ref<RebarBarType>& barType,
                                     const Ref<RebarHookType>& startHook, const Ref<RebarHookType>& endHook,
                                     const Ref<Element>& host, const XYZ& norm,
                                     const std::vector<Ref<DB::Curve>>& curves, RebarHookOrientation startHookOrient,
                                     RebarHookOrientation endHookOrient, bool useExistingShapeIfPossible,
                                     bool createNewShape);
  // In a box: the vectors say how wide and how high it is.
  static Ref<Rebar> CreateFromRebarShape(const Ref<DB::Document>& doc, const Ref<DB::Structure::RebarShape>& rebarShape,
                                         const Ref<RebarBarType>& barType, const Ref<Element>& host, const XYZ& origin,
                                         const XYZ& xVec, const XYZ& yVec);

  Ref<RebarBarType> get_BarType() const;
  void set_BarType(const Ref<RebarBarType>& value);
  Ref<Element> get_Host() const;
  void set_Host(const Ref<Element>& value);
  Ref<DB::Structure::RebarShape> get_RebarShape() const;
  void set_RebarShape(const Ref<DB::Structure::RebarShape>& rebarShape);  // the bars fill the box that they had

  // How the bars follow each other: from the first position along the normal, or against it. Who sets what the layout
  // rule works out itself is refused.
  RebarLayoutRule get_LayoutRule() const;
  double get_MaxSpacing() const;
  void set_MaxSpacing(double maxSpacing);
  bool get_IncludeFirstBar() const;
  void set_IncludeFirstBar(bool includeFirstBar);
  bool get_IncludeLastBar() const;
  void set_IncludeLastBar(bool includeLastBar);
  int get_NumberOfBarPositions() const;
  void set_NumberOfBarPositions(int numberOfBarPositions);
  XYZ get_Normal() const;
  bool get_BarsOnNormalSide() const;
  void set_BarsOnNormalSide(bool barsOnNormalSide);
  double get_ArrayLength() const;  // from the first position to the last
  void set_ArrayLength(double arrayLength);
  int get_Quantity() const;                     // of bars: positions without those that are left out
  Ref<DB::Curve> get_DistributionPath() const;  // null: there is one bar
  void SetLayoutAsSingle();
  void SetLayoutAsFixedNumber(int numberOfBarPositions, double arrayLength, bool barsOnNormalSide, bool includeFirstBar,
                              bool includeLastBar);
  void SetLayoutAsMaximumSpacing(double spacing, double arrayLength, bool barsOnNormalSide, bool includeFirstBar,
                                 bool includeLastBar);
  void SetLayoutAsNumberWithSpacing(int numberOfBarPositions, double spacing, bool barsOnNormalSide,
                                    bool includeFirstBar, bool includeLastBar);
  void SetLayoutAsMinimumClearSpacing(double spacing, double arrayLength, bool barsOnNormalSide, bool includeFirstBar,
                                      bool includeLastBar);

  // Of spirals
  double get_Height() const;
  void set_Height(double height);
  int get_BaseFinishingTurns() const;
  void set_BaseFinishingTurns(int turns);
  int get_TopFinishingTurns() const;
  void set_TopFinishingTurns(int turns);
  double get_Pitch() const;
  void set_Pitch(double pitch);
  double get_MultiplanarDepth() const;  // of a shape in several planes
  void set_MultiplanarDepth(double multiplanarDepth);

  // Of the first position. Adjusted: the ends of a stirrup lie beside each other where they lap.
  std::vector<Ref<DB::Curve>> GetCenterlineCurves(bool adjustForSelfIntersection) const;
  Ref<RebarBendData> GetBendData() const;
  void ScaleToBox(const XYZ& origin, const XYZ& xVec, const XYZ& yVec);
  void ScaleToBoxFor3D(const XYZ& origin, const XYZ& xVec, const XYZ& yVec, double height);

  bool get_IsShownInFrontOfGeometryInView(const Ref<View>& dbView) const;
  void set_IsShownInFrontOfGeometryInView(const Ref<View>& dbView, bool on);
  bool IsUnobscuredInView(const Ref<View>& view) const;
  void SetUnobscuredInView(const Ref<View>& view, bool unobscured);
  bool IsSolidInView(const Ref<View3D>& view) const;
  void SetSolidInView(const Ref<View3D>& view, bool solid);
};

}  // namespace Vantrel::Tarsil::DB::Structure
