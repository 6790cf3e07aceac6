// Labels: texts of a title block that tell what is known of its sheet. They have no public member: here they are made.
#pragma once
#include "library/Draft.h"

namespace library {

void makeLabel(const Ref<TextNote>& sample, BuiltInParameter says);

}  // namespace library
