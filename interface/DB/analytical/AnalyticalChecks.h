// Checks of all analytical models of a document. True: nothing is wrong. In a transaction each finding becomes a
// warning.
#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Structure {

class AnalyticalSupportChecking : public Object {  // whether something bears each element
  AnalyticalSupportChecking() = delete;
public:
  static bool CheckMemberSupports(const Ref<DB::Document>& document, const String& progressIndicatorText);
};

class AnalyticalConsistencyChecking : public Object {  // whether their lines fit each other, and the elements
  AnalyticalConsistencyChecking() = delete;
public:
  static bool CheckAnalyticalConsistency(const Ref<DB::Document>& document);
};

}  // namespace Vantrel::Tarsil::DB::Structure
