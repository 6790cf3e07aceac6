// How files of other programs are brought into a model.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Exchange.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct DWGImportOptions;
}
namespace Vantrel::Tarsil::DB {

class DWGImportOptions : public Owning<Vantrel::Engine::DWGImportOptions> {
public:
  using Owning::Owning;
  DWGImportOptions();
  explicit DWGImportOptions(const Ref<DWGImportOptions>& option);  // a copy
  PROPERTY(ImportUnit, Unit);
  PROPERTY(ImportColorMode, ColorMode);
  PROPERTY(ImportPlacement, Placement);
  PROPERTY(bool, ThisViewOnly);
  PROPERTY(bool, OrientToView);
  PROPERTY(double, CustomScale);  // where the unit does not say it
  PROPERTY(bool, VisibleLayersOnly);
  void SetRefPoint(const XYZ& point);
  XYZ GetRefPoint() const;
  void SetLayerSelection(const std::vector<String>& layerSelection);  // none: all
  std::vector<String> GetLayerSelection() const;                      // each once, in the order of the alphabet
  void SetLineWeights(const std::vector<int>& lineWeight);
  std::vector<int> GetLineWeights() const;
};

class GenericImportOptions : public Object {
public:
  STORED(XYZ, RefPoint, nullptr);
};
class ImageImportOptions : public GenericImportOptions {
public:
  STORED(std::uint16_t, Resolution, 72);  // dots per inch
  STORED(BoxPlacement, Placement, BoxPlacement::Center);
};

class GBXMLImportOptions : public Object {};

}  // namespace Vantrel::Tarsil::DB
