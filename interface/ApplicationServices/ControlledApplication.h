// The application as an add-in gets it when it starts: events, options and the journal, but no documents.
#pragma once
#include "interface/ApplicationServices/Application.h"

namespace Vantrel::Tarsil::ApplicationServices {

class ControlledApplication : public Object {
  const Ref<Application> m_application;
public:
  explicit ControlledApplication(Ref<Application> app) : m_application(std::move(app)) {}

  Ref<Creation::Application> get_Create() const;
  static Ref<DB::FailureDefinitionRegistry> GetFailureDefinitionRegistry();
  static void RegisterFailuresProcessor(const Ref<DB::IFailuresProcessor>& processor);

  String get_VersionName() const;
  String get_VersionNumber() const;
  String get_VersionBuild() const;
  LanguageType get_Language() const;
  Ref<DB::CitySet> get_Cities() const;
  bool get_IsQuiescent() const;
  Ref<DB::AddInId> get_ActiveAddInId() const;

  String get_SharedParametersFilename() const;
  void set_SharedParametersFilename(const String& sharedParametersFilename);
  Ref<DB::DefinitionFile> OpenSharedParameterFile();
  Ref<Collections::StringStringMap> get_LibraryPaths() const;
  void set_LibraryPaths(const Ref<Collections::StringStringMap>& libraryPaths);
  std::map<std::string, std::string> GetLibraryPaths() const;
  void SetLibraryPaths(const std::map<std::string, std::string>& paths);

  String get_RecordingJournalFilename() const;
  void WriteJournalComment(const String& comment, bool timeStamp);

  // The sender is an Application, and opens documents: as<ApplicationServices::Application>(sender).
  // Handlers hear from the Application; what was added here can be removed there.
#define EVENT(Name, ...)                                                     \
  void add_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler); \
  void remove_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler);
#include "runtime/vocabulary/events.inc"
};

}  // namespace Vantrel::Tarsil::ApplicationServices
