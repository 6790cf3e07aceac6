/*
 * Implements the value objects for the cells of a table: a style, a merged range, a part of a
 * combined parameter and a calculated value. Each object owns an engine struct, and its properties
 * read and write the fields of that struct, so a change made here stays in the object.
 * TableSectionData hands such objects out and takes them back through its setters.
 */
#include "interface/DB/tables/TableCells.h"
#include "engine/tables/TableData.h"
#include "interface/core/Property.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

TableCellStyle::TableCellStyle() : Owning(make<Engine>()) {}
// The new engine struct is built from the one in the other style, so each wrapper owns its own.
TableCellStyle::TableCellStyle(const Ref<TableCellStyle>& other) : Owning(make<Engine>(ARG(other))) {}
// The last two arguments pair the public name with the engine's field, as IsEnabled with enabled
// further down. Class, type and public name have to agree with a PROPERTY in the header.
PROPERTY_OF(TableCellStyle, String, FontName, fontName)
PROPERTY_OF(TableCellStyle, double, TextSize, textSize)
Ref<Color> TableCellStyle::get_TextColor() const { return ref<Color, &Engine::textColor>(this); }
// Colours need their own getter and setter: outside they are Color objects, while a Color's engine
// form is a bare 32-bit word.
void TableCellStyle::set_TextColor(const Ref<Color>& textColor) { set<&Engine::textColor>(this, ARG(textColor)); }
Ref<Color> TableCellStyle::get_BackgroundColor() const { return ref<Color, &Engine::backgroundColor>(this); }
void TableCellStyle::set_BackgroundColor(const Ref<Color>& backgroundColor) {
  set<&Engine::backgroundColor>(this, ARG(backgroundColor));
}
PROPERTY_OF(TableCellStyle, int, TextOrientation, textOrientation)
PROPERTY_OF(TableCellStyle, ElementId, BorderTopLineStyle, borderTopLineStyle)
PROPERTY_OF(TableCellStyle, ElementId, BorderBottomLineStyle, borderBottomLineStyle)
PROPERTY_OF(TableCellStyle, ElementId, BorderLeftLineStyle, borderLeftLineStyle)
PROPERTY_OF(TableCellStyle, ElementId, BorderRightLineStyle, borderRightLineStyle)
PROPERTY_OF(TableCellStyle, bool, IsEnabled, enabled)
PROPERTY_OF(TableCellStyle, bool, IsReadOnly, readOnly)
PROPERTY_OF(TableCellStyle, bool, IsFontBold, fontBold)
PROPERTY_OF(TableCellStyle, bool, IsFontItalic, fontItalic)
PROPERTY_OF(TableCellStyle, bool, IsFontUnderline, fontUnderline)
PROPERTY_OF(TableCellStyle, bool, IsInactivePhaseload, inactivePhaseload)
PROPERTY_OF(TableCellStyle, HorizontalAlignmentStyle, FontHorizontalAlignment, fontHorizontalAlignment)
PROPERTY_OF(TableCellStyle, VerticalAlignmentStyle, FontVerticalAlignment, fontVerticalAlignment)

TableMergedCell::TableMergedCell() : Owning(make<Engine>()) {}
// The four numbers go into the engine struct by position, so swapping two would still compile and
// name another range. The order differs from Rectangle, which takes left before top. Since both
// corners are included, (2, 1, 4, 3) covers rows 2 to 4 and columns 1 to 3, nine cells.
TableMergedCell::TableMergedCell(int top, int left, int bottom, int right)
    : Owning(Owner(new Engine{top, left, bottom, right})) {}
PROPERTY_OF(TableMergedCell, int, Top, top)
PROPERTY_OF(TableMergedCell, int, Left, left)
PROPERTY_OF(TableMergedCell, int, Bottom, bottom)
PROPERTY_OF(TableMergedCell, int, Right, right)

PROPERTY_OF(TableCellCombinedParameterData, String, SampleValue, sampleValue)
PROPERTY_OF(TableCellCombinedParameterData, String, Prefix, prefix)
PROPERTY_OF(TableCellCombinedParameterData, String, Suffix, suffix)
PROPERTY_OF(TableCellCombinedParameterData, String, Separator, separator)
PROPERTY_OF(TableCellCombinedParameterData, ElementId, CategoryId, categoryId)
PROPERTY_OF(TableCellCombinedParameterData, ElementId, ParamId, paramId)

String TableCellCalculatedValueData::GetName() const { return get<&Engine::name>(this); }

}  // namespace Vantrel::Tarsil::DB
