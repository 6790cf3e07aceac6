// Links to other models: the type says which file, the instances where it stands.
#pragma once
#include "engine/documentFile/OutsideFile.h"
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"
#include "engine/types/Instance.h"

namespace Vantrel::Engine {

using Tarsil::DB::AttachmentType;

class TxlLinkSymbol : public ElementClass<TxlLinkSymbol, ElementType>, public ShowsFile {
public:
  FIELD(OutsideFile, file);                            // its type is None where the reference belongs to a linked model
  FIELD(AttachmentType, attachmentType);               // Overlay: it does not come along where this model is linked
  FIELD(ElementId, parentId, {}, Link::DiesWith);      // a link of a linked model: the link through which it came here
  FIELD(Tarsil::Guid, modelId, {}, Concerns::Nobody);  // which model was in the file then
  FIELD(std::string, state);                           // of the file when it was last looked at; renews all that use it

  FIELD(bool, boundsRooms, {}, BuiltInParameter::WALL_ATTR_ROOM_BOUNDING);  // its walls bound those of this model

  // A relative path leads on from the folder of this model. The file must hold a model.
  static ElementId create(ADocument& document, const std::string& path, AttachmentType type = {});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_TxlLinks; }
  FieldSet getShown() const override;
  bool isSameThingAs(
      const Element& other) const override {  // of a linked model. Users link a file as often as they like
    const auto& o = static_cast<const TxlLinkSymbol&>(other);
    return isNestedLink() && parentId == o.parentId && file.path == o.file.path;
  }
  bool isNestedLink() const { return !(parentId == ElementId()); }
  ElementId getRootId() const;  // the link of this model through which it came; its own where it is one
  kvx::set<ElementId> getChildIds() const;
  std::string getAbsolutePath() const;
  ADocument* getModel() const;  // null: there is none, or nobody wants it
};

class TxlLinkInstance : public ElementClass<TxlLinkInstance, Instance> {
public:
  FIELD(geo::Trf, trf);

  static ElementId create(ADocument& document, ElementId typeId, const geo::Trf& trf = {});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_TxlLinks; }
  const TxlLinkSymbol* getSymbol() const { return document().find<TxlLinkSymbol>(typeId); }
  geo::Trf getTrf() const override { return trf; }
  bool canBeMoved() const override { return true; }
  void transform(const geo::Trf& by) override { trf = by * trf; }
  geo::RepPtr getGeometry() const override;  // one instance node that adds no step to references
  geo::Extent getExtent() const override;
  std::vector<MaterialQuantity> getMaterialQuantities() const override { return {}; }  // those are the other model's
};

// Brings all links in line with their files, in the open transaction. True: something has changed.
bool reloadLinks(ADocument& document);
// The same for one that was just opened: no linked model is read unless a file has changed since.
void bringLinksUpToDate(ADocument& document);

}  // namespace Vantrel::Engine
