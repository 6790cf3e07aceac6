// The vocabularies of geometry: what an add-in asks for, and what it is told.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(DetailLevels, Undefined, Coarse, Medium, Fine, MAX)
ENUM(Visibility, Visible, Highlight, Contextual, Invisible)
// LINEAR: an edge or a curve. SURFACE: a face. INSTANCE: an element within another. NONE: an element as a whole.
ENUM(ElementReferenceType, REFERENCE_TYPE_NONE, REFERENCE_TYPE_LINEAR, REFERENCE_TYPE_SURFACE, REFERENCE_TYPE_FOREIGN,
     REFERENCE_TYPE_INSTANCE, REFERENCE_TYPE_CUT_EDGE, REFERENCE_TYPE_MESH)
// Subset: the curve that is asked, or that a face is asked about, lies there as a whole. Overlap: in a part, or points.
ENUM(SetComparisonResult, LeftEmpty = 1, RightEmpty = 2, BothEmpty = 3, Disjoint = 4, Overlap = 8, Subset = 16,
     Superset = 32, Equal = 64)
ENUM(BooleanOperationsType, Union, Difference, Intersect)
// How much of a face lies on the extrusion.
ENUM(ExtrusionAnalyzerFaceAlignment, FullyAligned, PartiallyAligned, Unaligned)

}  // namespace Vantrel::Tarsil::DB
