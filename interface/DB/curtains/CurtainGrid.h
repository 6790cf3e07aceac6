// The grids of curtain walls, roofs and systems: their lines, and the cells between these.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Curtains.h"

namespace Vantrel::Engine {
class CGDriver;
class CurtainGridLine;
}
namespace Vantrel::Tarsil::DB {

class CurtainCell;
class CurtainCellSet;
class CurtainGridLine;
class CurtainGridSet;
class Curve;
class CurveArrArray;
class CurveArray;
class ElementSet;
class ElementType;
class MullionType;
class Panel;

// One face of its host, divided. U lines run along the face and are spread upwards (Grid1), V lines stand (Grid2).
// Cells are named by the lines before them, or by an invalid id where that is the border.
class CurtainGrid : public APIObject {
  Ref<const HostObject> host_;
  int index_;
public:
  using Engine = Vantrel::Engine::CGDriver;
  CurtainGrid(const Ref<const HostObject>& host, int index) : host_(host), index_(index) {}
  static Ref<CurtainGridSet> of(const Ref<const HostObject>& host);  // null: it has none
  const Engine& native() const;

  double get_Grid1Angle() const;  // by which its lines are turned
  void set_Grid1Angle(double angle);
  double get_Grid2Angle() const;
  void set_Grid2Angle(double angle);
  double get_Grid1Offset() const;  // of the layout, from where it begins
  void set_Grid1Offset(double offset);
  double get_Grid2Offset() const;
  void set_Grid2Offset(double offset);
  CurtainGridAlignType get_Grid1Justification() const;  // where the layout begins
  void set_Grid1Justification(CurtainGridAlignType value);
  CurtainGridAlignType get_Grid2Justification() const;
  void set_Grid2Justification(CurtainGridAlignType value);

  int get_NumULines() const;
  int get_NumVLines() const;
  int get_NumPanels() const;
  Ref<ElementSet> get_UGridLines() const;
  Ref<ElementSet> get_VGridLines() const;
  Ref<ElementSet> get_Panels() const;
  Ref<ElementSet> get_UnlockedPanels() const;  // that need not be what the type of the host says
  Ref<ElementSet> get_Mullions() const;
  Ref<ElementSet> get_UnlockedMullions() const;
  Ref<CurtainCellSet> get_Cells() const;

  // Through the point. Panels follow with the next regeneration.
  Ref<CurtainGridLine> AddGridLine(bool isUGridLine, const XYZ& position, bool oneSegmentOnly) const;
  Ref<Panel> GetPanel(const ElementId& uGridLineId, const ElementId& vGridLineId) const;  // null: the cell has none
  Ref<CurtainCell> GetCell(const ElementId& uGridLineId, const ElementId& vGridLineId) const;
  // To another panel, a door or a window: it keeps its id. To a wall: that is a new element.
  Ref<Element> ChangePanelType(const Ref<Element>& panel, const Ref<ElementType>& newSymbol) const;
};

class CurtainCell : public APIObject {
  Ref<const CurtainGrid> grid_;
  ElementId uLine_, vLine_;
  Ref<CurveArrArray> loops(bool planar) const;
public:
  CurtainCell(const Ref<const CurtainGrid>& grid, ElementId uLine, ElementId vLine)
      : grid_(grid),
        uLine_(uLine),
        vLine_(vLine) {}
  Ref<CurveArrArray> get_CurveLoops() const;            // on the face
  Ref<CurveArrArray> get_PlanarizedCurveLoops() const;  // as its panel stands there
};

class CurtainGridLine : public HostObject {
public:
  using Engine = Vantrel::Engine::CurtainGridLine;
  using HostObject::HostObject;
  bool get_Lock() const;  // it lies where its type lays it
  void set_Lock(bool lock);
  bool get_IsUGridLine() const;
  Ref<Curve> get_FullCurve() const;
  Ref<CurveArray> get_AllSegmentCurves() const;
  Ref<CurveArray> get_SkippedSegmentCurves() const;  // that have been removed
  Ref<CurveArray> get_ExistingSegmentCurves() const;
  bool Move(const XYZ& moveVec) const;  // false: it is locked, or would pass another line
  // Segments are named by a curve that has its middle there.
  void AddSegment(const Ref<Curve>& curve) const;
  void RemoveSegment(const Ref<Curve>& curve) const;
  void AddAllSegments() const;
  Ref<ElementSet> AddMullions(const Ref<Curve>& segment, const Ref<DB::MullionType>& mullionType,
                              bool oneSegmentOnly) const;  // where there are none yet
};

}  // namespace Vantrel::Tarsil::DB
