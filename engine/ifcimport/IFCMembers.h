// Beams, braces, columns and trusses: files show profiles that are drawn out along lines, and here they follow these.
#pragma once
#include "engine/ifcimport/IFCImporter.h"

namespace Vantrel::Engine {

// What has been drawn, as a family of that name.
const FamilySymbol* loadAs(ADocument& document, const std::string& name, ADocument& drawing);

bool isSameLine(const geo::Curve& a, const geo::Curve& b);  // they may run in opposite directions

struct IFCMember {
  geo::Curve line{};                 // as far as the file shows it
  std::optional<geo::Curve> axis{};  // as the file names it: neighbours may have cut what stands along it
  geo::Trf axes{};                   // of its family, where the line begins
  bool isColumn = false;             // in these, it stands along z; all others lie along x
  bool isBearing = true;
  bool isSquare = true;             // at both ends
  std::vector<IFCSweep> section{};  // in these axes, and as long as types are that nobody has used
  IFCBulk shown{};                  // all of it, in these axes
  ElementId typeId{};
  bool isMirrored = false;
  const geo::Curve& whole() const { return axis ? *axis : line; }
};

class IFCMembers {
  struct Standing {
    IFCAnyHandle product;
    IFCMember member;
    ElementId id{};
    IFCAnyHandle truss{};  // of which it is a part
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

  std::optional<IFCMember> read(const IFCAnyHandle& product);
  const FamilySymbol* typeOf(const IFCAnyHandle& product, IFCMember& member);  // and notes it there
  const FamilySymbol* drawType(const IFCAnyHandle& product, const IFCMember& member);
  ElementId add(const IFCAnyHandle& product);
  bool isAsShown(const Standing& s) const;
  void stepBack(Standing& s);

  // --- trusses.cpp
  struct Chords;
  std::set<ElementId> drawnTrusses_{};  // types of them
  ElementId addTruss(const IFCAnyHandle& product);
  ElementId layTruss(const FamilySymbol& type, const IFCAnyHandle& product, const Chords& chords,
                     std::vector<Standing> parts);
  void tellTypes(const FamilySymbol& truss, const IFCAnyHandle& product, const Chords& chords,
                 const std::vector<Standing>& parts);
public:
  explicit IFCMembers(IFCImporter& importer)
      : importer_(importer),
        document_(importer.document),
        from_(importer.from) {}
  void addAll();
  // Where many meet, they end at each other as beams do. Those of which the file shows another shape stand alone.
  void settle();
};

}  // namespace Vantrel::Engine
