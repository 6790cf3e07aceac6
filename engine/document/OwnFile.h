// The file in which a document lies, and what is known of it. DocumentFile reads and writes it.
#pragma once
#include <string>
#include "runtime/Values.h"

namespace Vantrel::Engine {

struct OwnFile {
  std::string path{};                        // absolute; empty: the document was never saved
  std::string place{};                       // where the file lies, if the path is a link
  std::string state{};                       // what it said when it was last read or written here
  bool wasReadOnly = false;                  // when it was opened
  std::string preview{};                     // the picture that it shows, as a PNG; empty: none
  Tarsil::DB::ElementId previewViewId = {};  // of which that is drawn for one save. Invalid: as the settings say
};

}  // namespace Vantrel::Engine
