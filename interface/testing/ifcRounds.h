// A building goes out as an IFC file, comes in again and goes out once more. Not for add-ins.
#pragma once
#include <string>
#include <vector>
#include "interface/DB/document/Document.h"
#include "interface/DB/exchange/ExportOptions.h"

namespace Vantrel::Tarsil {

// In what the files differ, a line for each kind of difference: after the first round, but for what the library draws
// in another way or no model holds, and after the second one, without exception.
std::vector<std::string> changedInRounds(const Ref<ApplicationServices::Application>& application,
                                         Ref<DB::Document> document,
                                         const Ref<DB::IFCExportOptions>& options = New<DB::IFCExportOptions>());

}  // namespace Vantrel::Tarsil
