// Beams, braces, columns and trusses, which follow lines here.
#pragma once
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcplans/IFCMember.h"

namespace Vantrel::Engine {

class HeldBeam;
class TrussElement;

bool isSameLine(const geo::Curve& a, const geo::Curve& b);  // they may run in opposite directions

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
    Substances of;
    bool isOurs = false;  // the document had it
  };
  IFCImport& in_;
  ADocument& document_;
  IFCSource& from_;
  std::map<std::string, std::vector<Type>> types_{};  // by their categories and names
  std::vector<Standing> standing_{};

  std::set<ElementId> drawn_{};  // types that no other program has named so here
  const FamilySymbol* typeOf(const IFCAnyHandle& product, IFCMember& member);  // and notes it there
  const FamilySymbol* drawType(const IFCAnyHandle& product, const IFCMember& member, const IFCSubstances& of);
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
  const FamilySymbol* drawnTrussOf(const std::string& family) const;  // null: there is none yet
  static bool follow(TrussElement& truss, const Chords& chords);
  ElementId layTruss(const FamilySymbol& type, const IFCAnyHandle& product, const Chords& chords,
                     std::vector<Standing> parts);
  void tellTypes(const FamilySymbol& truss, const IFCAnyHandle& product, const Chords& chords,
                 const std::vector<Standing>& parts);
  ElementId addBeamSystem(const IFCAnyHandle& product);  // beamSystems.cpp
public:
  explicit IFCMembers(IFCImport& in) : in_(in), document_(in.document), from_(in.from) {}
  void addAll();
  bool addOtherColumns();  // that bear, and are no mere profiles: with corbels, say. False: there are none
  // Where many meet, they end at each other as beams do. Those of which the file shows another shape stand alone.
  void settle();
};

}  // namespace Vantrel::Engine
