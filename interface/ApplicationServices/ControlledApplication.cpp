/*
 * Passes calls on to the Application that the object was made with, and keeps no options, paths or
 * handlers of its own. What is set here is therefore set for the whole application, and what is
 * changed there shows here at once. Failure definitions and the failures processor go to static
 * methods of Application, which need no object. Checks of arguments are left to Application, so
 * its exceptions reach the caller as they are.
 */
#include "interface/ApplicationServices/ControlledApplication.h"
#include "interface/Creation/Application.h"

namespace Vantrel::Tarsil::ApplicationServices {

using Paths = Collections::StringStringMap;

Ref<Creation::Application> ControlledApplication::get_Create() const { return m_application->get_Create(); }
Ref<DB::FailureDefinitionRegistry> ControlledApplication::GetFailureDefinitionRegistry() {
  return Application::GetFailureDefinitionRegistry();
}
// The processor takes the only slot there is, so it replaces one that was registered through
// Application, and the other way round.
void ControlledApplication::RegisterFailuresProcessor(const Ref<DB::IFailuresProcessor>& processor) {
  Application::RegisterFailuresProcessor(processor);
}
String ControlledApplication::get_VersionName() const { return m_application->get_VersionName(); }
String ControlledApplication::get_VersionNumber() const { return m_application->get_VersionNumber(); }
String ControlledApplication::get_VersionBuild() const { return m_application->get_VersionBuild(); }
LanguageType ControlledApplication::get_Language() const { return m_application->get_Language(); }
Ref<DB::CitySet> ControlledApplication::get_Cities() const { return m_application->get_Cities(); }
bool ControlledApplication::get_IsQuiescent() const { return m_application->get_IsQuiescent(); }
Ref<DB::AddInId> ControlledApplication::get_ActiveAddInId() const { return m_application->get_ActiveAddInId(); }

String ControlledApplication::get_SharedParametersFilename() const {
  return m_application->get_SharedParametersFilename();
}
void ControlledApplication::set_SharedParametersFilename(const String& sharedParametersFilename) {
  m_application->set_SharedParametersFilename(sharedParametersFilename);
}
// Opens the file whose name was set last. The result is null if no name has been set or the file
// does not exist.
Ref<DB::DefinitionFile> ControlledApplication::OpenSharedParameterFile() {
  return m_application->OpenSharedParameterFile();
}
Ref<Paths> ControlledApplication::get_LibraryPaths() const { return m_application->get_LibraryPaths(); }
// Replaces all paths rather than adding to them. A null map is an ArgumentNullException, and
// entries without a path are dropped.
void ControlledApplication::set_LibraryPaths(const Ref<Paths>& libraryPaths) {
  m_application->set_LibraryPaths(libraryPaths);
}
// The map is returned by value, so changing it has no effect until it is given to SetLibraryPaths.
std::map<std::string, std::string> ControlledApplication::GetLibraryPaths() const {
  return m_application->GetLibraryPaths();
}
void ControlledApplication::SetLibraryPaths(const std::map<std::string, std::string>& paths) {
  m_application->SetLibraryPaths(paths);
}

String ControlledApplication::get_RecordingJournalFilename() const {
  return m_application->get_RecordingJournalFilename();
}
// Line breaks in the comment become spaces, so each comment is one line of the journal. Null is
// refused.
void ControlledApplication::WriteJournalComment(const String& comment, bool timeStamp) {
  m_application->WriteJournalComment(comment, timeStamp);
}

// The handler goes on as it is, not inside another one: a new handler around it could not be found
// again when the caller removes the original.
#define EVENT(Name, ...)                                                                                \
  void ControlledApplication::add_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler) {    \
    m_application->add_##Name(handler);                                                                 \
  }                                                                                                     \
  void ControlledApplication::remove_##Name(const EventHandler<DB::Events::Name##EventArgs>& handler) { \
    m_application->remove_##Name(handler);                                                              \
  }
#include "runtime/vocabulary/events.inc"

}  // namespace Vantrel::Tarsil::ApplicationServices
