#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/PointClouds.h"

namespace Vantrel::Engine {
class PointCloudType;
}
namespace Vantrel::Tarsil::DB {

class PointCloudType : public ElementType {  // a cloud that instances place in the model
public:
  using Engine = Vantrel::Engine::PointCloudType;
  using ElementType::ElementType;
  // The engine must be registered, and must find the cloud.
  static Ref<PointCloudType> Create(const Ref<DB::Document>& document, const String& engineIdentifier,
                                    const String& typeIdentifier);
  String get_EngineIdentifier() const;
  double get_Scale() const;  // at first 1: the cloud in its true size
  void set_Scale(double scale);
  PointClouds::PointCloudColorEncoding get_ColorEncoding() const;
  PointCloudFoundStatus get_FoundStatus() const;  // Unknown: its engine is not registered now
};

}  // namespace Vantrel::Tarsil::DB
