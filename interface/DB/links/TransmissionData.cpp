/*
 * Reads, edits and writes the list of outside files that is kept in a model's file.
 * ReadTransmissionData gives an object of its own, the setters change only that object, and
 * WriteTransmissionData puts it into a file; without that last step the edits are lost. For each
 * element there is a reference as last saved and one as desired, and only the desired one can be
 * set.
 */
#include "interface/DB/links/TransmissionData.h"
#include "engine/files/ModelPath.h"
#include "engine/files/TransmissionData.h"
#include "interface/core/Call.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/links/ExternalFileReference.h"

namespace Vantrel::Tarsil::DB {

// The new object owns a separate engine copy, so it stays usable after the other one is disposed.
TransmissionData::TransmissionData(const Ref<TransmissionData>& other)
    : Owning(call([](const Engine& from) { return Owner(new Engine(from)); }, ARG(other))) {}
Ref<TransmissionData> TransmissionData::ReadTransmissionData(const Ref<ModelPath>& path) {
  // requireFile refuses a path that leads to a server, since the data is read straight from a
  // file.
  return call([](const eng::ModelPath& p) { return copyOut<TransmissionData>(Engine::read(p.requireFile())); },
              ARG(path));
}
void TransmissionData::WriteTransmissionData(const Ref<ModelPath>& path, const Ref<TransmissionData>& data) {
  call([](const eng::ModelPath& p, const Engine& d) { d.write(p.requireFile()); }, ARG(path), ARG(data));
}
// Reads the file anew at each call, so it tells what was last written, not what an object in
// memory has been set to.
bool TransmissionData::IsDocumentTransmitted(const Ref<ModelPath>& filePath) {
  return call([](const eng::ModelPath& p) { return Engine::read(p.requireFile()).isTransmitted; }, ARG(filePath));
}

bool TransmissionData::get_IsTransmitted() const { return get<&Engine::isTransmitted>(this); }
void TransmissionData::set_IsTransmitted(bool isTransmitted) { set<&Engine::isTransmitted>(this, ARG(isTransmitted)); }
String TransmissionData::get_UserData() const { return get<&Engine::userData>(this); }
void TransmissionData::set_UserData(const String& userData) { set<&Engine::userData>(this, ARG(userData)); }
int TransmissionData::get_Version() const {
  return call([&] { return engine(this).version; });
}
std::vector<ElementId> TransmissionData::GetAllExternalFileReferenceIds() const { return get<&Engine::getIds>(this); }

// An element without a reference gives null, not an exception; what is found is handed out as a
// copy, so changing it does not change this list.
static Ref<ExternalFileReference> handOut(const std::optional<eng::ImportFileData>& found) {
  return found ? copyOut<ExternalFileReference>(*found) : nullptr;
}
Ref<ExternalFileReference> TransmissionData::GetLastSavedReferenceData(ElementId elemId) const {
  return call([&](ElementId id) { return handOut(engine(this).getLastSaved(id)); }, ARG(elemId));
}
Ref<ExternalFileReference> TransmissionData::GetDesiredReferenceData(ElementId elemId) const {
  return call([&](ElementId id) { return handOut(engine(this).getDesired(id)); }, ARG(elemId));
}
void TransmissionData::SetDesiredReferenceData(ElementId elemId, const Ref<ModelPath>& path, PathType pathType,
                                               bool shouldLoad) {
  // The engine gets the path as text and decides whether id, path and type go together.
  call([&](ElementId id,
           const eng::ModelPath& p) { engine(this).setDesired(id, p.userVisible(), pathType, shouldLoad); },
       ARG(elemId), ARG(path));
}
// As above, but for one image of a material, which the element id alone would not single out.
void TransmissionData::SetDesiredReferenceData(ElementId elemId, MaterialPropertyPathType materialPathType,
                                               const Ref<ModelPath>& path, PathType pathType, bool shouldLoad) {
  call(
      [&](ElementId id, const eng::ModelPath& p) {
        engine(this).setDesiredImage(id, materialPathType, p.userVisible(), pathType, shouldLoad);
      },
      ARG(elemId), ARG(path));
}

}  // namespace Vantrel::Tarsil::DB
