/*
 * Wraps the engine's cloud type, an element that keeps the identifiers of an engine and a cloud,
 * and reads or changes its single values.
 */
#include "interface/DB/pointclouds/PointCloudType.h"
#include "engine/pointclouds/PointCloudType.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

Ref<PointCloudType> PointCloudType::Create(const Ref<DB::Document>& document, const String& engineIdentifier,
                                           const String& typeIdentifier) {
  // The engine is asked for the cloud at once: an unknown engine fails as engineIdentifier, an
  // unknown cloud as typeIdentifier.
  return call(
      [](eng::ADocument& in, const std::string& engineId, const std::string& cloudId) {
        return create<PointCloudType>(in, "Regeneration failed.", [&](eng::ADocument& d) {
          return eng::PointCloudType::create(d, engineId, cloudId);
        });
      },
      ARG(document), ARG(engineIdentifier), ARG(typeIdentifier));
}
String PointCloudType::get_EngineIdentifier() const { return get<&eng::PointCloudType::engineIdentifier>(this); }
double PointCloudType::get_Scale() const { return get<&eng::PointCloudType::scale>(this); }
void PointCloudType::set_Scale(double scale) { set<&eng::PointCloudType::setScale>(this, ARG(scale)); }
PointClouds::PointCloudColorEncoding PointCloudType::get_ColorEncoding() const {
  return get<&eng::PointCloudType::colorEncoding>(this);
}
// Can change without an edit of the type, as engines come and go: Unknown, NotFound or FoundOK.
PointCloudFoundStatus PointCloudType::get_FoundStatus() const {
  return get<&eng::PointCloudType::getFoundStatus>(this);
}

}  // namespace Vantrel::Tarsil::DB
