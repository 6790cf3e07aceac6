// What an IFC file says of its things besides their shapes: who they are, how they are rated, and what their sets of
// properties hold.
#pragma once
#include "engine/ifcimport/IFCImport.h"

namespace Vantrel::Engine {

class IFCServices;

// Under the name that users read. Null: the set has none.
const ParameterValue* findTold(const IFCProperties& all, const char* set, BuiltInParameter id);
// Those that somebody has set, in this order: how many slots there are says where circuits can stand.
void takeTold(const Element& e, const IFCProperties& told, const char* set,
              std::initializer_list<BuiltInParameter> ids);

class IFCFacts {
  IFCImport& in_;
  ADocument& document_;
  IFCSource& from_;
  int withoutProperties_ = 0;  // since there are too many
  int kindsOfProperties_ = 0;  // that are left out for the same reason
  int otherPlaces_ = 0;        // sites and buildings of which something is said, and a project has one of each
  std::map<ElementId, std::string> measures_{};  // of parameters: see IFCIds

  std::map<IFCAnyHandle, IFCProperties> readProperties();  // of all that was made
  void importTypeFacts(const std::map<IFCAnyHandle, IFCProperties>& properties);
  void importOthers(const std::map<IFCAnyHandle, IFCProperties>& properties);  // otherProperties.cpp
public:
  explicit IFCFacts(IFCImport& in) : in_(in), document_(in.document), from_(in.from) {}
  void importProperties();
  void importIds(const IFCServices& services);
  void tellOmissions(const std::string& path) const;  // in the journal
};

}  // namespace Vantrel::Engine
