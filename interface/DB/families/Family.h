// Families of components, their types, and the instances that stand in the model.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Families.h"
#include "runtime/enumerations/StructuralType.h"

namespace Vantrel::Engine {
class ControlIconElem;
class Family;
class FamilyBase;
class FamilyInstance;
class FamilySymbol;
}
namespace Vantrel::Tarsil::DB::Architecture {
class Room;
}
namespace Vantrel::Tarsil::DB::Mechanical {
class Space;
}
namespace Vantrel::Tarsil::DB {

enum class TilePatternsBuiltIn : int;
class Category;
class ElementSet;
class FamilyPointLocation;
class FamilyPointPlacementReference;
class FamilySymbolSet;
class GeometryElement;
class IExtension;
class MEPModel;
class Options;
class Reference;

class FamilyBase : public Element {
public:
  using Engine = Vantrel::Engine::FamilyBase;
  using Element::Element;
  Ref<DB::Category> get_FamilyCategory() const;  // of its instances; null: it has none
  Structure::StructuralMaterialType get_StructuralMaterialType() const;
};

class Family : public FamilyBase {
public:
  using Engine = Vantrel::Engine::Family;
  using FamilyBase::FamilyBase;
  Ref<FamilySymbolSet> get_Symbols() const;
  bool get_IsEditable() const;              // it was loaded: see Document::EditFamily
  bool get_IsInPlace() const;               // it is drawn where it stands
  bool get_IsConceptualMassFamily() const;  // forms of conceptual design can be drawn in it
  bool get_IsCurtainPanelFamily() const;    // of panels that fit themselves to points
  // Of the grid on which such a family draws its panel; see dividedSurfaces/DividedSurface.h. All others refuse.
  TilePatternsBuiltIn get_CurtainPanelTilePattern() const;
  double get_CurtainPanelHorizontalSpacing() const;
  void set_CurtainPanelHorizontalSpacing(double value);
  double get_CurtainPanelVerticalSpacing() const;
  void set_CurtainPanelVerticalSpacing(double value);
  void ExtractPartAtom(const String& xmlFilePath) const;  // writes what a catalogue says of it
};

class FamilySymbol : public InsertableObject {
public:
  using Engine = Vantrel::Engine::FamilySymbol;
  using InsertableObject::InsertableObject;
  Ref<DB::Family> get_Family() const;
  Structure::StructuralMaterialType get_StructuralMaterialType() const;
  // By which its instances are placed, in their order. None: these have a place as a whole. See adaptive/FamilyPoints.h
  std::vector<Ref<FamilyPointLocation>> GetFamilyPointLocations() const;
};

class FamilyInstance : public Instance {
public:
  using Engine = Vantrel::Engine::FamilyInstance;
  using Instance::Instance;
  Ref<FamilySymbol> get_Symbol() const;
  void set_Symbol(const Ref<FamilySymbol>& value);
  Ref<DB::Location> get_Location() const override;
  // What it stands in or on; null: on its own. The face is null, too, where that is no plane face.
  Ref<Element> get_Host() const;
  Ref<Reference> get_HostFace() const;
  std::vector<Ref<FamilyPointPlacementReference>> GetFamilyPointPlacementReferences() const;  // of adaptive components

  // Which way it looks. What of it users can turn, the controls of its family say; false: it stays as it is.
  XYZ get_HandOrientation() const;
  XYZ get_FacingOrientation() const;
  bool get_Mirrored() const;
  bool get_HandFlipped() const;
  bool get_FacingFlipped() const;
  bool get_CanFlipHand() const;
  bool get_CanFlipFacing() const;
  bool get_CanRotate() const;
  bool flipHand();
  bool flipFacing();
  // In which room or space it stands, and between which rooms it leads: to the one that it faces. In a phase, or in the
  // last one. Null: there is none. See Architecture/Room.h
  Ref<Architecture::Room> get_Room() const;
  Ref<Architecture::Room> get_Room(const Ref<Phase>& phase) const;
  Ref<Mechanical::Space> get_Space() const;
  Ref<Mechanical::Space> get_Space(const Ref<Phase>& phase) const;
  Ref<Architecture::Room> get_FromRoom() const;
  Ref<Architecture::Room> get_FromRoom(const Ref<Phase>& phase) const;
  Ref<Architecture::Room> get_ToRoom() const;
  Ref<Architecture::Room> get_ToRoom(const Ref<Phase>& phase) const;
  void FlipFromToRoom();
  bool rotate();                      // by half a turn
  bool get_CanFlipWorkPlane() const;  // it stands on a face or a plane
  bool get_IsWorkPlaneFlipped() const;
  void set_IsWorkPlaneFlipped(bool value);

  // Instances of shared families within its own. None are null, and so is what contains one that stands for itself.
  Ref<ElementSet> get_SubComponents() const;
  Ref<Element> get_SuperComponent() const;
  bool get_Invisible() const;                                                   // as part of another family
  Ref<GeometryElement> GetOriginalGeometry(const Ref<Options>& options) const;  // of its type: nothing has cut it yet

  Ref<MEPModel> get_MEPModel() const;  // its connectors, and more by its category; a new object each time

  // What it bears
  Structure::StructuralType get_StructuralType() const;
  Structure::StructuralMaterialType get_StructuralMaterialType() const;
  Structure::StructuralInstanceUsage get_StructuralUsage() const;
  void set_StructuralUsage(Structure::StructuralInstanceUsage instUsage);
  bool get_IsSlantedColumn() const;
  Ref<IExtension> get_ExtensionUtility() const;  // how it ends where it meets other beams; null: it is no beam
  // Other members that cut this one where they meet it. None are null. False: it cannot be, and nothing has changed.
  Ref<ElementSet> GetCopings() const;
  bool SetCopings(const Ref<ElementSet>& cutters);  // null: none
  bool AddCoping(const Ref<FamilyInstance>& cutter);
  bool RemoveCoping(const Ref<FamilyInstance>& cutter);
};

class Control : public Element {  // what users click to flip an instance of the family that it is drawn in
public:
  using Engine = Vantrel::Engine::ControlIconElem;
  using Element::Element;
  ControlShape get_Shape() const;
  XYZ get_Origin() const;
  Ref<DB::View> get_View() const;
};

}  // namespace Vantrel::Tarsil::DB
