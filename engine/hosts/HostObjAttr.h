// The types of walls, floors and roofs, whose elements are made of layers.
#pragma once
#include "engine/hosts/CompoundStructure.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class HostObj;

class HostObjAttr : public ElementClass<HostObjAttr, ElementType> {
public:
  FIELD(Arr<Layer>, layers, {}, Link::Uses);
  FIELD(int, lastLayer, {}, Concerns::Nobody);  // numbers are not used again
  FIELD(Core, core);
  FIELD(Section, section, {}, Link::Uses);

  double getWidth() const { return width_; }
  virtual bool hasLayers() const { return true; }            // false: such elements consist of others
  virtual double areaOf(const HostObj&) const { return 0; }  // which then cover so much
  CompoundStructure getCompoundStructure() const { return {layers, core, section}; }
  virtual bool canChangeOverHeight() const { return false; }  // its layers, as those of walls
  void setCompoundStructure(const CompoundStructure& structure);
  void regenerate(ADocument& document) const override;
protected:
  virtual double measureWidth() const { return getCompoundStructure().width(); }
private:
  mutable double width_ = 0;
};

}  // namespace Vantrel::Engine
