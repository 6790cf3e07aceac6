// The vocabularies of geometry: what an add-in asks for, and what it is told.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(DetailLevels, Undefined, Coarse, Medium, Fine, MAX)
ENUM(Visibility, Visible, Highlight, Contextual, Invisible)
ENUM(ElementReferenceType, REFERENCE_TYPE_NONE, REFERENCE_TYPE_LINEAR, REFERENCE_TYPE_SURFACE, REFERENCE_TYPE_FOREIGN,
     REFERENCE_TYPE_INSTANCE, REFERENCE_TYPE_CUT_EDGE, REFERENCE_TYPE_MESH)
ENUM(BooleanOperationsType, Union, Difference, Intersect)
ENUM(ExtrusionAnalyzerFaceAlignment, FullyAligned, PartiallyAligned, Unaligned)

}  // namespace Vantrel::Tarsil::DB
