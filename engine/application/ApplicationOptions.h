// What the user has set for the whole application. The host fills it in.
#pragma once
#include <map>
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Engine {

struct ApplicationOptions : Service {
  std::string userName, centralServer, localServer;
  std::string language = "ENU";                     // three letters
  std::string familyTemplates;                      // a folder
  std::map<std::string, std::string> libraryPaths;  // by name
  bool showDuctDisconnects = true, showPipeDisconnects = true, showCableTrayConduitDisconnects = true,
       showElectricalDisconnects = true;
};

}  // namespace Vantrel::Engine
