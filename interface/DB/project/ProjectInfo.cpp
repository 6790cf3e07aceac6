/*
 * Gives access to the texts that describe a project and to the settings that name its preview and
 * starting views. The texts are built-in parameters of a single element, which is only looked up.
 * The two settings elements are looked up as well, but are added where a document has none.
 * Getters and setters hand a parameter or an engine member to shared get and set helpers, which
 * leaves little logic here beyond null texts and the creation of settings.
 */
#include "interface/DB/project/ProjectInfo.h"
#include "engine/project/ProjectInfo.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using enum BuiltInParameter;

// Lets a caller clear a text with null: set_Number(nullptr) stores "", and the getter then gives
// an empty text. Without this step the null itself would be passed on to the parameter.
static String textOf(const String& given) { return std::string(given); }  // null is no text

// A call without template arguments takes the default 0, and that is the one specialised here.
// Since a member template cannot override a virtual function, a call through Element still gives
// the element's own name.
template<> String ProjectInfo::get_Name<0>() const { return parameter<PROJECT_NAME>(this); }
template<> void ProjectInfo::set_Name<0>(const String& name) { set<PROJECT_NAME>(this, ARG(textOf(name))); }
// Like the name, these texts have no storage of their own: what is set here is also what a reader
// of the built-in parameter finds. Getter and setter of a pair must name the same parameter.
String ProjectInfo::get_Number() const { return parameter<PROJECT_NUMBER>(this); }
void ProjectInfo::set_Number(const String& number) { set<PROJECT_NUMBER>(this, ARG(textOf(number))); }
String ProjectInfo::get_Status() const { return parameter<PROJECT_STATUS>(this); }
void ProjectInfo::set_Status(const String& status) { set<PROJECT_STATUS>(this, ARG(textOf(status))); }
String ProjectInfo::get_IssueDate() const { return parameter<PROJECT_ISSUE_DATE>(this); }
void ProjectInfo::set_IssueDate(const String& issueDate) { set<PROJECT_ISSUE_DATE>(this, ARG(textOf(issueDate))); }
String ProjectInfo::get_Author() const { return parameter<PROJECT_AUTHOR>(this); }
void ProjectInfo::set_Author(const String& author) { set<PROJECT_AUTHOR>(this, ARG(textOf(author))); }
String ProjectInfo::get_ClientName() const { return parameter<CLIENT_NAME>(this); }
void ProjectInfo::set_ClientName(const String& clientName) { set<CLIENT_NAME>(this, ARG(textOf(clientName))); }
String ProjectInfo::get_Address() const { return parameter<PROJECT_ADDRESS>(this); }
void ProjectInfo::set_Address(const String& address) { set<PROJECT_ADDRESS>(this, ARG(textOf(address))); }

// Unlike settingsOf below, this never adds the element.
Ref<ProjectInfo> Document::get_ProjectInformation() const {
  return call([&] { return wrap<ProjectInfo>(engine(this).only<eng::ProjectInfo>()); });
}

// Projects have them from the beginning; a family gets them when somebody wants to change something.
template<class P> static Ref<P> settingsOf(eng::ADocument& document) {
  // P::Engine leads from the wrapper to the engine's class, for StartingViewSettings to
  // InitialViewSettings. An element that exists is wrapped and the document stays as it is; only
  // the other branch adds one, which later calls then find. A mere getter can therefore change a
  // document that has no such element yet.
  const auto* known = document.only<typename P::Engine>();
  return known ? wrap<P>(known)
               : create<P>(document, "", [](eng::ADocument& d) { return d.add<typename P::Engine>()->id(); });
}

ElementId DocumentPreviewSettings::get_PreviewViewId() const {
  return get<&eng::DocumentPreviewSettings::previewViewId>(this);
}
void DocumentPreviewSettings::set_PreviewViewId(ElementId previewViewId) {
  // Writes through an engine method, although the getter reads the field, because ids can be
  // refused: that of a level ends in an ArgumentException.
  set<&eng::DocumentPreviewSettings::setPreviewViewId>(this, ARG(previewViewId));
}
bool DocumentPreviewSettings::get_IsViewUpdateForced() const {
  return get<&eng::DocumentPreviewSettings::forceUpdatePreview>(this);
}
void DocumentPreviewSettings::ForceViewUpdate(bool forceViewUpdate) {
  // Both values of the flag are acceptable, so the field itself is written and no engine method
  // stands between.
  set<&eng::DocumentPreviewSettings::forceUpdatePreview>(this, ARG(forceViewUpdate));
}
bool DocumentPreviewSettings::IsViewIdValidForPreview(ElementId viewId) const {
  return call([&](ElementId id) { return engine(this).isViewIdValidForPreview(documentOf(this), id); }, ARG(viewId));
}
Ref<DocumentPreviewSettings> Document::GetDocumentPreviewSettings() const {
  return call([&] { return settingsOf<DocumentPreviewSettings>(engine(this)); });
}

Ref<StartingViewSettings> StartingViewSettings::GetStartingViewSettings(const Ref<DB::Document>& doc) {
  // Being static, this has no object to take the document from, so the document is an argument and
  // goes through ARG like others.
  return call([](eng::ADocument& document) { return settingsOf<StartingViewSettings>(document); }, ARG(doc));
}
ElementId StartingViewSettings::get_ViewId() const { return get<&eng::InitialViewSettings::viewId>(this); }
void StartingViewSettings::set_ViewId(ElementId viewId) {
  // Uses the engine's method for the same reason as the preview view: an id that names no usable
  // view is refused, not stored.
  set<&eng::InitialViewSettings::setViewId>(this, ARG(viewId));
}
bool StartingViewSettings::IsAcceptableStartingView(ElementId viewId) const {
  return call([&](ElementId id) { return engine(this).isAcceptableStartingView(id); }, ARG(viewId));
}

}  // namespace Vantrel::Tarsil::DB
