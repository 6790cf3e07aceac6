// The vocabularies of geometry: what an add-in asks for, and what it is told.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(DetailLevels, Undefined, Coarse, Medium, Fine, MAX)
ENUM(Visibility, Visible, Highlight, Contextual, Invisible)
ENUM(ElementReferenceType, REFERENCE_TYPE_NONE, REFERENCE_TYPE_LINEAR, REFERENCE_TYPE_SURFACE, REFERENCE_TYPE_FOREIGN,
     REFERENCE_TYPE_INSTANCE, REFERENCE_TYPE_CUT_EDGE, REFERENCE_TYPE_MESH)
ENUM(SetComparisonResult, LeftEmpty = 1, RightEmpty = 2, BothEmpty = 3, Disjoint = 4, Overlap = 8, Subset = 16,
     Superset = 32, Equal = 64)
ENUM(BooleanOperationsType, Union, Difference, Intersect)
ENUM(ExtrusionAnalyzerFaceAlignment, FullyAligned, PartiallyAligned, Unaligned)

}  // namespace Vantrel::Tarsil::DB
