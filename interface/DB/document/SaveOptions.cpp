/*
 * Gives the engine's two sets of save options their get and set methods. Each wrapper makes and
 * owns an engine struct, and each accessor reads or writes the one member named in its template
 * argument, so the values live in that struct alone.
 */
#include "interface/DB/document/SaveOptions.h"
#include "engine/files/SaveOptions.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

SaveOptions::SaveOptions() : Owning(make<eng::SaveOptions>()) {}
ElementId SaveOptions::get_PreviewViewId() const { return get<&eng::SaveOptions::previewViewId>(this); }
void SaveOptions::set_PreviewViewId(ElementId previewViewId) {
  set<&eng::SaveOptions::previewViewId>(this, ARG(previewViewId));
}

// Sets nothing itself: Rename and OverwriteExistingFile begin with the values that the engine's
// struct starts with.
SaveAsOptions::SaveAsOptions() : Owning(make<eng::SaveAsOptions>()) {}
bool SaveAsOptions::get_Rename() const { return get<&eng::SaveAsOptions::rename>(this); }
void SaveAsOptions::set_Rename(bool rename) { set<&eng::SaveAsOptions::rename>(this, ARG(rename)); }
bool SaveAsOptions::get_OverwriteExistingFile() const { return get<&eng::SaveAsOptions::overwriteExistingFile>(this); }
void SaveAsOptions::set_OverwriteExistingFile(bool overwriteExistingFile) {
  set<&eng::SaveAsOptions::overwriteExistingFile>(this, ARG(overwriteExistingFile));
}
ElementId SaveAsOptions::get_PreviewViewId() const { return get<&eng::SaveAsOptions::previewViewId>(this); }
void SaveAsOptions::set_PreviewViewId(ElementId previewViewId) {
  set<&eng::SaveAsOptions::previewViewId>(this, ARG(previewViewId));
}

}  // namespace Vantrel::Tarsil::DB
