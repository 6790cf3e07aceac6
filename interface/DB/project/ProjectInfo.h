// What is known of a project as a whole, and how people first see it.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class DocumentPreviewSettings;
class InitialViewSettings;
class ProjectInfo;
}
namespace Vantrel::Tarsil::DB {

class ProjectInfo : public Element {
public:
  using Engine = Vantrel::Engine::ProjectInfo;
  using Element::Element;
  // The project's name. As an Element it has a name of its own: as templates, these never take its place.
  template<int = 0> String get_Name() const;
  template<int = 0> void set_Name(const String& name);
  String get_Number() const;
  void set_Number(const String& number);
  String get_Status() const;
  void set_Status(const String& status);
  String get_IssueDate() const;  // of the project: sheets show their own, SHEET_ISSUE_DATE
  void set_IssueDate(const String& issueDate);
  String get_Author() const;
  void set_Author(const String& author);
  String get_ClientName() const;
  void set_ClientName(const String& clientName);
  String get_Address() const;
  void set_Address(const String& address);
};

class DocumentPreviewSettings : public Element {  // the picture that a file shows of its document
public:
  using Engine = Vantrel::Engine::DocumentPreviewSettings;
  using Element::Element;
  ElementId get_PreviewViewId() const;  // invalid: it shows none
  void set_PreviewViewId(ElementId previewViewId);
  bool get_IsViewUpdateForced() const;
  void ForceViewUpdate(bool forceViewUpdate);
  bool IsViewIdValidForPreview(ElementId viewId) const;
};

class StartingViewSettings : public Element {  // the view that is shown when a document is opened
public:
  using Engine = Vantrel::Engine::InitialViewSettings;
  using Element::Element;
  static Ref<StartingViewSettings> GetStartingViewSettings(const Ref<DB::Document>& doc);
  ElementId get_ViewId() const;  // invalid: the one that was shown last
  void set_ViewId(ElementId viewId);
  bool IsAcceptableStartingView(ElementId viewId) const;
};

}  // namespace Vantrel::Tarsil::DB
