#include "interface/DB/document/SaveOptions.h"
#include "engine/files/SaveOptions.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

// Writes a member of options, which belong to no document.
template<auto member, class P, class T> static void put(P* self, const Arg<T>& arg) {
  call([&](const T& value) { engine(self).*member = value; }, arg);
}

SaveOptions::SaveOptions() : Owning(make<eng::SaveOptions>()) {}
ElementId SaveOptions::get_PreviewViewId() const { return get<&eng::SaveOptions::previewViewId>(this); }
void SaveOptions::set_PreviewViewId(ElementId previewViewId) {
  put<&eng::SaveOptions::previewViewId>(this, ARG(previewViewId));
}

SaveAsOptions::SaveAsOptions() : Owning(make<eng::SaveAsOptions>()) {}
bool SaveAsOptions::get_Rename() const { return get<&eng::SaveAsOptions::rename>(this); }
void SaveAsOptions::set_Rename(bool rename) { put<&eng::SaveAsOptions::rename>(this, ARG(rename)); }
bool SaveAsOptions::get_OverwriteExistingFile() const { return get<&eng::SaveAsOptions::overwriteExistingFile>(this); }
void SaveAsOptions::set_OverwriteExistingFile(bool overwriteExistingFile) {
  put<&eng::SaveAsOptions::overwriteExistingFile>(this, ARG(overwriteExistingFile));
}
ElementId SaveAsOptions::get_PreviewViewId() const { return get<&eng::SaveAsOptions::previewViewId>(this); }
void SaveAsOptions::set_PreviewViewId(ElementId previewViewId) {
  put<&eng::SaveAsOptions::previewViewId>(this, ARG(previewViewId));
}

}  // namespace Vantrel::Tarsil::DB
