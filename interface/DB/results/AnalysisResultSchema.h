// What a result is called, what it is counted in, and how it looks. A manager takes copies, and gives them.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct AnalysisResultSchema;
}
namespace Vantrel::Tarsil::DB::Analysis {

class AnalysisResultSchema : public Owning<Vantrel::Engine::AnalysisResultSchema> {
public:
  using Owning::Owning;
  AnalysisResultSchema(const String& name, const String& description);
  explicit AnalysisResultSchema(const Ref<AnalysisResultSchema>& otherObject);
  PROPERTY(String, Name);
  PROPERTY(String, Description);
  PROPERTY(ElementId, AnalysisDisplayStyleId);  // invalid: that of the view
  PROPERTY(bool, IsVisible);
  PROPERTY(int, CurrentUnits);
  PROPERTY(double, Scale);  // of the height of fences and the length of arrows
  bool IsEqual(const Ref<AnalysisResultSchema>& other) const;
  void SetUnits(const std::vector<String>& names, const std::vector<double>& multipliers);
  int GetNumberOfUnits() const;  // 0: it is counted in those of the manager
  String GetUnitsName(int index) const;
  double GetUnitsMultiplier(int index) const;
};

}  // namespace Vantrel::Tarsil::DB::Analysis
