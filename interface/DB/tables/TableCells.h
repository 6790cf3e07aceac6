// What stands in the cells of a table. Each object is a copy: a table changes when it is handed back to its section.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Tables.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct TableCellCalculatedValueData;
struct TableCellCombinedParameterData;
struct TableCellStyle;
struct TableMergedCell;
}
namespace Vantrel::Tarsil::DB {

class Color;

class TableCellStyle : public Owning<Vantrel::Engine::TableCellStyle> {
public:
  using Owning::Owning;
  TableCellStyle();
  explicit TableCellStyle(const Ref<TableCellStyle>& other);
  PROPERTY(String, FontName);
  PROPERTY(double, TextSize);  // the height of capitals in feet
  Ref<Color> get_TextColor() const;
  void set_TextColor(const Ref<Color>& textColor);
  Ref<Color> get_BackgroundColor() const;
  void set_BackgroundColor(const Ref<Color>& backgroundColor);
  PROPERTY(int, TextOrientation);  // degrees, counterclockwise
  // Graphics styles. The invalid id: a thin line
  PROPERTY(ElementId, BorderTopLineStyle);
  PROPERTY(ElementId, BorderBottomLineStyle);
  PROPERTY(ElementId, BorderLeftLineStyle);
  PROPERTY(ElementId, BorderRightLineStyle);
  PROPERTY(bool, IsEnabled);
  PROPERTY(bool, IsReadOnly);
  PROPERTY(bool, IsFontBold);
  PROPERTY(bool, IsFontItalic);
  PROPERTY(bool, IsFontUnderline);
  PROPERTY(bool, IsInactivePhaseload);
  PROPERTY(HorizontalAlignmentStyle, FontHorizontalAlignment);
  PROPERTY(VerticalAlignmentStyle, FontVerticalAlignment);
};

class TableMergedCell
    : public Owning<Vantrel::Engine::TableMergedCell> {  // from one corner to the other, both included
public:
  using Owning::Owning;
  TableMergedCell();
  TableMergedCell(int top, int left, int bottom, int right);
  PROPERTY(int, Top);
  PROPERTY(int, Left);
  PROPERTY(int, Bottom);
  PROPERTY(int, Right);
};

class TableCellCombinedParameterData : public Owning<Vantrel::Engine::TableCellCombinedParameterData> {
public:
  using Owning::Owning;
  PROPERTY(String, SampleValue);  // where there is no element to ask
  PROPERTY(String, Prefix);
  PROPERTY(String, Suffix);
  PROPERTY(String, Separator);  // before the next parameter
  PROPERTY(ElementId, CategoryId);
  PROPERTY(ElementId, ParamId);
};

class TableCellCalculatedValueData : public Owning<Vantrel::Engine::TableCellCalculatedValueData> {
public:
  using Owning::Owning;
  String GetName() const;
};

class Rectangle : public Object {
  const int m_left, m_top, m_right, m_bottom;
public:
  Rectangle(int left, int top, int right, int bottom) : m_left(left), m_top(top), m_right(right), m_bottom(bottom) {}
  int get_Left() const { return m_left; }
  int get_Top() const { return m_top; }
  int get_Right() const { return m_right; }
  int get_Bottom() const { return m_bottom; }
};

}  // namespace Vantrel::Tarsil::DB
