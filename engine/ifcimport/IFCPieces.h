// Furniture, railings, machines: whatever has no class of its own here becomes a family that is drawn as the file shows
// it. Doors and windows get their own shapes from here, too.
#pragma once
#include <exception>
#include <map>
#include <set>
#include "engine/document/ADocument.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyDefinition.h"
#include "engine/ifcimport/substances.h"
#include "engine/ifcplans/bulk.h"

namespace Vantrel::Engine {

class FamilyInstance;
class FamilySymbol;
class IFCIds;
struct IFCEnds;
struct IFCImport;
struct IFCInsert;
struct IFCKind;

IFCKind kindOfPiece(const IFCSource& from, const IFCAnyHandle& product);

// --- drawnPieces.cpp
// A family that is being drawn, with its only type. It has the units of the document into which it comes.
class FamilyDrawing {
  ADocument drawing_;
  Transaction whole_;
  const FamilySymbol* type_ = nullptr;
public:
  FamilyDrawing(const ADocument& into, Tarsil::DB::BuiltInCategory category, const std::string& typeName);
  ADocument& document() { return drawing_; }
  const FamilySymbol& type() const { return *type_; }
  FamilyDefinitionPtr finish();  // null: it cannot be kept
};
// A family with that one type. Null: it cannot be kept.
FamilyDefinitionPtr drawPiece(IFCImport& in, Tarsil::DB::BuiltInCategory category, const std::string& typeName,
                              const IFCBody& body, const IFCSubstances& of, const IFCEnds& ends,
                              const geo::Trf& toFamily, const IFCInsert* inWall, std::size_t mostFaces);
// Its only type, under that name or one like it, where the document has it for another family. Null: nothing is drawn.
const FamilySymbol* loadDrawn(ADocument& document, const std::string& name, const FamilyDefinitionPtr& drawn);

class IFCPieces {
  IFCImport& in_;
  ADocument& document_;
  IFCSource& from_;
  // Faces that pieces may have together, beyond what is usual, and as often as they are repeated.
  std::size_t forLargePieces_ = 100'000;
  std::set<IFCAnyHandle> largeShapes_{};  // of those that many share: they have their part of it
  struct Piece {
    ElementId typeId;
    IFCBulk bulk;
    std::optional<geo::Outline> hole{};  // that it cuts, where the file shows one; else any will do
    Substances of{};
    bool isOurs = false;  // the document had it
  };
  std::map<std::string, std::vector<Piece>> pieces_{};    // by what they are, and the names of their families and types
  std::map<std::string, std::vector<Piece>> families_{};  // that were drawn: by what they are, and their names
  std::map<ElementId, std::string> entities_{};  // of families and elements: what they were, where that does not show
  std::map<ElementId, std::string> familyNames_{};  // in the file, where others had them here
  std::set<ElementId> alone_{};                     // families that are called like the only thing that is one of them

  // --- sharedPieces.cpp
  // A mirrored one looks to its other side; in a wall it has its ends changed. Null: it stands in none.
  const FamilySymbol* pieceOf(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product, const IFCBody& body,
                              const geo::Trf& toFamily, bool& isMirrored, const IFCInsert* inWall = nullptr);
  // What became of shapes that many share: each is read once. The place is in the axes of the shape.
  struct SharedPiece {
    ElementId typeId;  // invalid: it can be none
    std::exception_ptr why;
    geo::Trf place;
    bool mirrors = false, isMirrored = false;
    double scale = 1;
  };
  std::map<std::pair<IFCAnyHandle, std::string>, SharedPiece> shared_{};  // by these, and the names of their types
  struct DrawnShape {
    FamilyDefinitionPtr family;
    geo::Trf inFamily;
  };
  // By their connectors and what they consist of, too.
  std::map<std::tuple<IFCAnyHandle, Tarsil::DB::BuiltInCategory, std::string>, DrawnShape> drawn_{};
  FamilyDefinitionPtr drawShared(const IFCSource::Shared& shape, Tarsil::DB::BuiltInCategory category,
                                 const std::string& variant, const geo::Trf& toFamily,
                                 FunctionRef<FamilyDefinitionPtr()> draw);
  void callInCommon(const FamilySymbol& type, const std::string& name);
  struct PlacedPiece {
    const FamilySymbol* type;
    geo::Trf place;
    bool isMirrored;
  };
  PlacedPiece findPiece(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product);
  PlacedPiece readPiece(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product);
public:
  explicit IFCPieces(IFCImport& in);
  void keepFamilyName(const FamilySymbol& type, const std::string& name);  // where others had it here

  // --- pieces.cpp
  ElementId addPiece(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product);
  // Gives a door or a window that stands in its wall the shape that the file shows. False: that cannot be read.
  bool shapeInsert(const FamilyInstance& insert, const IFCAnyHandle& product, const IFCBody& body, const IFCInsert& as);
  void importRest();
  void importWholes();            // of which the file has nothing but their parts
  void importKinds(IFCIds& ids);  // of all that is there: what it was in the file, where that does not show
};

}  // namespace Vantrel::Engine
