// Drawings of other programs in the model: the type holds what is drawn, the instances where it stands.
#pragma once
#include "engine/documentFile/OutsideFile.h"
#include "engine/exchange/options.h"
#include "engine/geometry/curve.h"
#include "engine/solids/graphics.h"
#include "engine/styles/FamElemVisibility.h"
#include "engine/types/ElementType.h"
#include "engine/types/Instance.h"

namespace Vantrel::Engine {

class DBView;

struct DrawnLine {
  geo::Curve curve;
  int layer = 0;
  static constexpr auto members() { return std::tuple(&DrawnLine::curve, &DrawnLine::layer); }
};
struct DrawnText {  // one line; right and up are as long as a capital is high
  std::string text;
  XYZ at, right, up;
  double align = 0;  // 0: it begins there; 0.5: that is its middle; 1: it ends there
  int layer = 0;
  static constexpr auto members() {
    using D = DrawnText;
    return std::tuple(&D::text, &D::at, &D::right, &D::up, &D::align, &D::layer);
  }
};
struct DrawnArea {  // filled
  Arr<geo::Curve> border;
  int layer = 0;
  static constexpr auto members() { return std::tuple(&DrawnArea::border, &DrawnArea::layer); }
};
struct DrawnLayer {
  std::string name;
  ElementId styleId;  // how its lines are drawn: that of its category
  static constexpr auto members() { return std::tuple(&DrawnLayer::name, &DrawnLayer::styleId); }
};

class ImportSymbol : public ElementClass<ImportSymbol, ElementType>, public ShowsFile {
public:
  FIELD(OutsideFile, file);                          // of a linked drawing; an imported one needs its file no more
  FIELD(std::string, state);                         // of that file when it was read
  FIELD(ElementId, categoryId, {}, Link::DiesWith);  // its own; each layer is a subcategory
  FIELD(Arr<DrawnLayer>, layers, {}, Link::Needs);
  FIELD(Shared<Arr<DrawnLine>>, lines, {}, Placed::Within);
  FIELD(Shared<Arr<DrawnText>>, texts, {}, Placed::Within);
  FIELD(Shared<Arr<DrawnArea>>, areas, {}, Placed::Within);
  // How its file is read again
  FIELD(double, unit, 1);                  // in feet
  FIELD(bool, hasUnitOfFile);              // the file says it, and may say another one next time
  FIELD(XYZ, origin, {}, Placed::Within);  // the point of the drawing that is the origin here
  FIELD(bool, visibleLayersOnly);
  FIELD(kvx::set<std::string>, chosenLayers);  // none: all
  FIELD(ImportColorMode, colorMode);
  FIELD(Arr<int>, pens);  // of the colours 1, 2, 3 …; of others that of every new category

  ElementId getCategoryId() const override { return categoryId; }
  bool isNamedAmong(const Element& other) const override { return cast<ImportSymbol>(&other); }
  bool isLinked() const { return file.type == ExternalFileReferenceType::CADLink; }
  FieldSet getShown() const override;
  void regenerate(ADocument&) const override { rep_ = nullptr; }
  geo::RepPtr getSample() const override { return getRep(); }
  geo::RepPtr getRep() const;
  ElementId getStyleId(int layer) const;  // none: the drawing has no such layer
private:
  mutable geo::RepPtr rep_;  // made when somebody looks
};

class ImportInstance : public ElementClass<ImportInstance, Instance> {
public:
  FIELD(geo::Trf, trf);                  // with heights that count from its level, where it has one
  FIELD(FamElemVisibility, visibility);  // in families

  const ImportSymbol* getSymbol() const { return document().find<ImportSymbol>(typeId); }
  ElementId getCategoryId() const override;
  bool isLinked() const;
  geo::Trf getTrf() const override;
  bool canBeMoved() const override { return true; }
  void setTrf(const geo::Trf& place);
  void transform(const geo::Trf& by) override { setTrf(by * getTrf()); }
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override { f(levelId, trf.origin.z); }
  static void properties(Properties<ImportInstance>& p);
  geo::RepPtr getGeometry() const override;    // one instance node, numbered 0
  void annotate(Notes& notes) const override;  // its texts, where the view looks straight at them
private:
  geo::Trf getLift() const;  // from its level to the model
};

// Brings a drawing into the model, for all views or for this one. Linked: it is shown as its file is. Gives the
// instance. Throws when the file holds no drawing that can be read.
ElementId importDrawing(ADocument& document, const std::string& path, const DWGImportOptions& options,
                        const DBView& view, bool linked);

// Reads linked drawings again whose files have changed, in the open transaction. What cannot be read stays as it was.
void reloadDrawings(ADocument& document);
void bringDrawingsUpToDate(ADocument& document);  // the same for one that was just opened

}  // namespace Vantrel::Engine
