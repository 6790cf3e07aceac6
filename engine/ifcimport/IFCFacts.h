// What an IFC file says of its things besides their shapes: who they are, how they are rated, and what their sets of
// properties hold.
#pragma once
#include "engine/ifcimport/IFCImporter.h"

namespace Vantrel::Engine {

class IFCServices;

class IFCFacts {
  IFCImporter& importer_;
  ADocument& document_;
  IFCSource& from_;
  int withoutProperties_ = 0;  // since there are too many
  int kindsOfProperties_ = 0;  // that are left out for the same reason

  std::map<IFCAnyHandle, IFCProperties> readProperties();  // of all that was made: properties.cpp
  void importTypeFacts(const std::map<IFCAnyHandle, IFCProperties>& properties);
  void importOthers(const std::map<IFCAnyHandle, IFCProperties>& properties);  // otherProperties.cpp
public:
  explicit IFCFacts(IFCImporter& importer) : importer_(importer), document_(importer.document), from_(importer.from) {}
  void importProperties();
  void importIds(const IFCServices& services);
  void tellOmissions(const std::string& path) const;  // in the journal
};

}  // namespace Vantrel::Engine
