// Beams, braces, columns and trusses: files show profiles that are drawn out along lines, and here they follow these.
#pragma once
#include "engine/families/MemberEnds.h"
#include "engine/ifcimport/IFCImporter.h"

namespace Vantrel::Engine {

class HeldBeam;

// What has been drawn, as a family of that name.
const FamilySymbol* loadAs(ADocument& document, const std::string& name, ADocument& drawing);

inline constexpr double kUsualLength = 10;  // feet, of types that nobody has used yet

bool isSameLine(const geo::Curve& a, const geo::Curve& b);  // they may run in opposite directions

struct IFCMember {
  geo::Curve line{};                 // as far as the file shows its body, and its axis
  std::optional<geo::Curve> axis{};  // as the file names it: neighbours may have cut what stands along it
  geo::Trf axes{};                   // of its family, where the line begins
  bool isColumn = false;             // in these, it stands along z; all others lie along x
  bool isBearing = true;
  Arr<Notch> notches{};             // at both ends of the line
  bool isNotchedTube = false;       // with these it is what the file shows, but for the chords of its bends
  std::vector<IFCSweep> section{};  // in these axes, and as long as types are that nobody has used
  IFCBulk shown{};                  // all of it, in these axes
  ElementId typeId{};
  bool isMirrored = false;
  const geo::Curve& whole() const { return axis ? *axis : line; }
  bool isBent() const { return line.kind() != geo::Curve::Kind::line; }
};

// What is missing at both ends of a member that is as long as its line and as wide as its section: slanted ends, and
// steps, as of a beam whose flanges make room for another. What cannot be told so is left out.
Arr<Notch> notchesOf(const IFCMember& member, const IFCBody& body);

class IFCMembers {
  struct Standing {
    IFCAnyHandle product;
    IFCMember member;
    ElementId id{};
    IFCAnyHandle holder{};  // the truss or the beam system of which it is a part
  };
  struct Type {
    ElementId id;
    IFCBulk bulk;  // as long as is usual
  };
  IFCImporter& importer_;
  ADocument& document_;
  IFCSource& from_;
  std::map<std::string, std::vector<Type>> types_{};  // by their categories and names
  std::vector<Standing> standing_{};

  std::set<ElementId> drawn_{};  // types that no other program has named so here
  std::optional<IFCMember> read(const IFCAnyHandle& product);
  std::optional<IFCMember> readBent(const IFCAnyHandle& product, const IFCBody& body);
  const FamilySymbol* typeOf(const IFCAnyHandle& product, IFCMember& member);  // and notes it there
  const FamilySymbol* drawType(const IFCAnyHandle& product, const IFCMember& member);
  ElementId add(const IFCAnyHandle& product);
  bool isAsShown(const Standing& s) const;
  void stepBack(Standing& s);
  void forgetUnused();

  // --- trusses.cpp
  struct Chords;
  std::set<ElementId> drawnTrusses_{};                                              // types of them
  std::optional<std::vector<Standing>> readParts(const IFCAnyHandle& whole);        // none: some are no beams
  bool takeParts(std::vector<const HeldBeam*> beams, std::vector<Standing> parts);  // false: they lie elsewhere
  ElementId addTruss(const IFCAnyHandle& product);
  ElementId layTruss(const FamilySymbol& type, const IFCAnyHandle& product, const Chords& chords,
                     std::vector<Standing> parts);
  void tellTypes(const FamilySymbol& truss, const IFCAnyHandle& product, const Chords& chords,
                 const std::vector<Standing>& parts);
  ElementId addBeamSystem(const IFCAnyHandle& product);  // beamSystems.cpp
public:
  explicit IFCMembers(IFCImporter& importer)
      : importer_(importer),
        document_(importer.document),
        from_(importer.from) {}
  void addAll();
  bool addOtherColumns();  // that bear, and are no mere profiles: with corbels, say. False: there are none
  // Where many meet, they end at each other as beams do. Those of which the file shows another shape stand alone.
  void settle();
};

}  // namespace Vantrel::Engine
