// How a document is saved.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Engine {

struct SaveOptions {
  Tarsil::DB::ElementId previewViewId;  // the view whose picture the file shows; invalid: none
};
struct SaveAsOptions : SaveOptions {
  bool rename = true;  // the document goes on in the new file
  bool overwriteExistingFile = false;
};

}  // namespace Vantrel::Engine
