// What is known of a project as a whole, and how people first see it.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class ProjectInfo : public ElementClass<ProjectInfo, Element> {  // its parameters: see engine/parameters/kept.inc
public:
  std::string getName() const override { return "Project information"; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ProjectInformation; }
  Needed getNeeded() const override { return Needed::Always; }
};

class DocumentPreviewSettings : public ElementClass<DocumentPreviewSettings, Element> {  // the picture of its file
public:
  FIELD(ElementId, previewViewId, {}, {Link::Remarks, Concerns::Nobody});  // invalid: there is no picture
  FIELD(bool, forceUpdatePreview, {}, Concerns::Nobody);
  Needed getNeeded() const override { return Needed::Always; }
  void setPreviewViewId(ElementId viewId);
  static bool isViewIdValidForPreview(const ADocument& document, ElementId viewId);
};

class InitialViewSettings : public ElementClass<InitialViewSettings, Element> {  // what is shown when it is opened
public:
  FIELD(ElementId, viewId, {}, {Link::Remarks, Concerns::Nobody});  // invalid: what was shown last
  Needed getNeeded() const override { return Needed::Always; }
  void setViewId(ElementId id);
  bool isAcceptableStartingView(ElementId id) const;
};

}  // namespace Vantrel::Engine
