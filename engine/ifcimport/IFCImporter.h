// One import: the document that is being filled, and what its importers share. Each kind of element has its own file.
#pragma once
#include <set>
#include "engine/document/ADocument.h"
#include "engine/document/UndoScope.h"
#include "engine/geometry/effort.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcimport/IFCPieces.h"
#include "engine/ifcplans/IFCPorts.h"
#include "engine/ifcplans/RoofPlan.h"

namespace Vantrel::Engine {

class CGDriver;
class CurtainWallType;
class FamilySymbol;
struct IFCInsert;
class HostObj;
class HostObjAttr;
class Level;
class RoofAttributesBase;
class Run;
class VWall;
struct CurtainMeasures;
struct CurtainPart;
struct Layer;

std::string usableName(std::string name);                                      // without what names cannot have here
std::string nameOfType(const IFCSource& from, const IFCAnyHandle& product);    // "Oak", where families have names, too
std::string familyNameOf(const IFCSource& from, const IFCAnyHandle& product);  // "Door"
void tellApart(const Element& e);                                              // from others of its name
void takeName(const Element& made, const std::string& name);  // from one of the template of which nothing stands here
bool opensAs(const FamilySymbol& type, bool isMirrored, std::string operation);  // as the schema calls that

void takeTold(const Element& e, const IFCProperties& told, const char* set,
              std::initializer_list<Tarsil::DB::BuiltInParameter> ids);  // systems.cpp

ElementId addCeiling(ADocument& document, const std::vector<geo::Curve>& outline, const HostObjAttr& type,
                     const Level& level, double top);

class IFCImporter {
  std::map<IFCAnyHandle, ElementId> materials_;
  std::map<IFCAnyHandle, ElementId> made_;
  std::set<ElementId> unpainted_;                // materials that are new, and have no colour yet
  std::map<IFCAnyHandle, std::string> reasons_;  // why nothing was made of it
  std::string why_;
  const std::int64_t effortBefore_ = geo::effort;
  std::map<std::string, ElementId> types_;  // by their classes, names and layers
  // The same for whoever has the same set of layers: that may be long.
  std::map<std::pair<IFCAnyHandle, std::string>, ElementId> typesBySets_;
  std::map<std::string, ElementId> curtainTypes_;  // by their names in the file
  std::set<ElementId> knownFillings_;              // families of panels and bars that have the names of the file
  std::map<std::string, ElementId> symbols_;       // new ones: by their families, names and measures
  std::map<std::string, ElementId> inserts_;  // types with which doors and windows begin, by the names of their own
  ElementId* tried_ = nullptr;                // of these, the last one that was made for that
  const FamilySymbol* likeNamed(const IFCAnyHandle& product, const FamilySymbol* like, bool fits,
                                const std::string& measures, FunctionRef<void(const FamilySymbol&)> shape);
public:
  IFCImporter(ADocument& document, IFCFileOwner& file) : document(document), from(file) {}
  ADocument& document;
  IFCSource from;
  IFCPorts ports{};
  IFCPieces pieces{*this};

  void importRooms();
  void importWalls();      // walls.cpp: with all that stands in them, and glazed ones
  void importWallsLeft();  // of those in curtain walls: they have found no cell there
  void importWallsAmong(const IFCHandles& products, bool withGlass);
  ElementId addCurtainWall(const IFCAnyHandle& product);  // curtains.cpp
  void importCurtainWalls();
  const CurtainWallType* curtainTypeOf(const IFCAnyHandle& product, bool hasBars);  // null: there is none like it
  struct Filling {                                                                  // of a curtain grid
    const CurtainPart* part;
    ElementId id;
  };
  void layGrids(const Element& host, const std::vector<CurtainPart>& parts);
  void noteFillings(const IFCAnyHandle& product, const Element& host);  // which of its parts became what in its grids
  void fillGrid(const CGDriver& grid, const std::vector<const CurtainPart*>& parts, bool isAllKnown);
  void addWallPanel(const CGDriver& grid, ElementId panelId, const CurtainPart& part);
  void shapeFillings(std::span<const Filling> fillings);
  bool isInGrid(const IFCAnyHandle& part) const;  // curtainFaces.cpp: of a curtain wall or a glazed roof
  bool isCurtainSystem(const IFCAnyHandle& product) const;
  ElementId addCurtainSystem(const IFCAnyHandle& product);  // invalid: there is no face on which it could lie
  ElementId addGlazedRoof(const IFCAnyHandle& product);     // invalid: it is none
  void importCurtainSystems();                              // and such roofs
  void importSlabs();                                       // slabs.cpp
  ElementId addSlopedRoof(const IFCAnyHandle& product, IFCBody body);  // roofs.cpp; invalid: it is of another shape
  ElementId drawGlazedRoof(const IFCAnyHandle& product, std::vector<RoofLoop> loops, const RoofAttributesBase& type);
  ElementId addSlopedSlab(const IFCAnyHandle& product, const IFCBody& body);  // slopes.cpp; the same
  ElementId addFoldedSlab(const IFCAnyHandle& product, const IFCBody& body);  // folds.cpp; the same
  void cutWallsByRoofs();                                                     // underRoofs.cpp
  // A floor, a ceiling or a roof, as the file has it; each loop is an outline, or a hole in one.
  ElementId addLevelSlab(const IFCAnyHandle& product, std::span<const std::vector<geo::Curve>> loops, double low,
                         double high);
  void importColumns();
  void importMembers();  // members.cpp
  void pierceMembers();  // what leads through them, as ducts do
  void importGround();   // ground.cpp
  void importColors();   // types.cpp
  void importMarks();

  ElementId attempt(FunctionRef<ElementId()> make);                       // as a whole, or nothing: invalid
  void take(const IFCAnyHandle& product, FunctionRef<ElementId()> make);  // notes what it became, or why not
  // Makes an element of each product, where that can be.
  void each(std::string_view entity, FunctionRef<ElementId(const IFCAnyHandle& product)> make);
  const Level& levelOf(const IFCAnyHandle& product, double foot) const;  // its storey, or the one below
  void note(const IFCAnyHandle& product, ElementId made) { made_[product] = made; }
  void forget(const IFCAnyHandle& product) { made_.erase(product); }  // others may make something of it
  void refuse(const IFCAnyHandle& product, const std::string& why) { reasons_.try_emplace(product, why); }
  const std::map<IFCAnyHandle, ElementId>& made() const { return made_; }  // by what they were in the file
  bool isMade(const IFCAnyHandle& product) const { return made_.contains(product); }
  bool isTried(const IFCAnyHandle& product) const { return isMade(product) || reasons_.contains(product); }
  template<class E> const E* findMade(const IFCAnyHandle& product) const {  // null: it was left out
    const auto made = made_.find(product);
    return made == made_.end() ? nullptr : document.find<E>(made->second);
  }
  void tell(const std::string& path, const std::string& what) const;  // in the journal
  void tellLosses(const std::string& path) const;                     // what of the file cannot be read
  void tellOmissions(const std::string& path) const;                  // in the journal: how much of each kind, and why

  // --- types.cpp
  ElementId materialOf(const IFCAnyHandle& material);
  // As thick as it is there, with the layers of the product where they are.
  const HostObjAttr& typeOf(const ARuntimeClass& kind, const IFCAnyHandle& product, double thickness,
                            const char* otherwise, bool isFooting = false);
  // Like one that the document has, in these measures. Null: it has none of that kind.
  const FamilySymbol* symbolOf(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product,
                               const std::string& operation, double width, double height);
  std::string operationOf(const IFCAnyHandle& door) const;  // "SINGLE_SWING_LEFT"; empty: the file does not say
  // A door or a window called like its type, one more of the same family, or any. Null: there is none.
  const FamilySymbol* findInsert(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product,
                                 const IFCInsert& like);
  // The one that it had is gone, where it was only made to be tried: the next insert of that name begins with the
  // other.
  void replaceInsert(ElementId tried, ElementId by);
  const FamilySymbol* fillingOf(const IFCAnyHandle& part, bool isBar,
                                const CurtainMeasures& size);  // of a curtain wall
  const FamilySymbol* columnOf(const IFCAnyHandle& product, bool isBearing, bool isRound, double width, double depth);
};

}  // namespace Vantrel::Engine
