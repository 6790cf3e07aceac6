#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct SaveAsOptions;
struct SaveOptions;
}
namespace Vantrel::Tarsil::DB {

class SaveOptions : public Owning<Vantrel::Engine::SaveOptions> {
public:
  SaveOptions();
  ElementId get_PreviewViewId() const;  // the view whose picture the file shows; the invalid id: none
  void set_PreviewViewId(ElementId previewViewId);
};

class SaveAsOptions : public Owning<Vantrel::Engine::SaveAsOptions> {
public:
  SaveAsOptions();
  bool get_Rename() const;  // the document goes on in the new file; at first true
  void set_Rename(bool rename);
  bool get_OverwriteExistingFile() const;  // at first false
  void set_OverwriteExistingFile(bool overwriteExistingFile);
  ElementId get_PreviewViewId() const;
  void set_PreviewViewId(ElementId previewViewId);
};

}  // namespace Vantrel::Tarsil::DB
