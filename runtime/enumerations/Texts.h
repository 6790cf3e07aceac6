// The vocabularies of texts, leaders and tags.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// To which point of its box a text is placed: one of the first three and one of the others, TEF_ALIGN_LEFT |
// TEF_ALIGN_TOP.
ENUM(TextAlignFlags, TEF_ALIGN_LEFT = 64, TEF_ALIGN_CENTER = 128, TEF_ALIGN_RIGHT = 256, TEF_ALIGN_TOP = 512,
     TEF_ALIGN_MIDDLE = 1024, TEF_ALIGN_BOTTOM = 2048)
constexpr TextAlignFlags operator|(TextAlignFlags a, TextAlignFlags b) { return TextAlignFlags(int(a) | int(b)); }
ENUM(TextAlignMask, horzAlignMask = 448, vertAlignMask = 3584)
constexpr TextAlignFlags operator&(TextAlignFlags a, TextAlignMask b) { return TextAlignFlags(int(a) & int(b)); }
ENUM(HorizontalAlign, Left = 64, Center = 128, Right = 256)
ENUM(TextElementBackground, TBGR_OPAQUE, TBGR_TRANSPARENT)

// On which side of a text a leader begins, and its shape
ENUM(TextNoteLeaderTypes, TNLT_STRAIGHT_L, TNLT_STRAIGHT_R, TNLT_ARC_L, TNLT_ARC_R)
ENUM(TextNoteLeaderStyles, LCS_NONE, LCS_ONE_SEG_LINE, LCS_ONE_SEG_ARC, LCS_TWO_SEG_LINE)

// Of tags
ENUM(TagMode, TM_ADDBY_CATEGORY, TM_ADDBY_MULTICATEGORY, TM_ADDBY_MATERIAL)
ENUM(TagOrientation, Horizontal, Vertical)
ENUM(LeaderEndCondition, Attached, Free)

}  // namespace Vantrel::Tarsil::DB
