// Concrete that holds bars: which faces it has, and how much concrete covers the bars there.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/reinforcement/RebarTypes.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct FaceCover {
  geo::Reference face;  // as HostFace::name
  ElementId coverId;
  static constexpr auto members() { return std::tuple(&FaceCover::face, &FaceCover::coverId); }
};

// Made when somebody first says something of a host's covers, or lays bars in it.
class RebarHostData : public ElementClass<RebarHostData, InternalElement> {
public:
  FIELD(ElementId, hostId, {}, Link::LiesIn);
  bool isSameThingAs(const Element& other) const override {
    return hostId == static_cast<const RebarHostData&>(other).hostId;
  }
  FIELD(ElementId, commonCoverId, {}, Link::Uses);
  FIELD(Arr<FaceCover>, covers, {}, Link::Uses);  // of faces that have another one
  // Where the host stood when its bars were last settled: its line. One that stands upright tells its foot and its head
  // by the heights of these points, and may have no line.
  FIELD(XYZ, from, {}, {Placed::Point, Concerns::Nobody});
  FIELD(XYZ, to, {}, {Placed::Point, Concerns::Nobody});
  FIELD(bool, isUpright, {}, {Concerns::Nobody, Own::InEachPlace});
  FIELD(bool, stands, {}, {Concerns::Nobody, Own::InEachPlace});  // somebody has written this
  bool hasOwnPlace() const override { return true; }
  static const RebarHostData* of(const Element& host);  // null: nobody has said anything yet
  static Edit<RebarHostData> open(const Element& host);
};

// Of the same shape: that of a family lies behind its symbol, until somebody cuts the instance, and it has one itself.
inline bool leadToSame(const std::vector<ElementId>& path, const std::vector<ElementId>& other) {
  return std::equal(path.begin(), path.begin() + long(std::min(path.size(), other.size())), other.begin());
}

struct HostFace {
  geo::Reference name;  // without its neighbours: it stays when others split the face
  geo::SolidPtr solid;  // of which it is a face, placed so
  int face = 0;
  geo::Trf placed;
  std::vector<geo::Vec> corners;  // and points on round edges
  bool isOwn = true;              // no hole or cut has made it
  bool isExposed = true;          // nobody joins the host there
  double cover = 0;

  struct Plane {
    geo::Vec at, out;  // of the host
  };
  bool isRound = false;
  Plane plane;                         // where it is not
  Plane planeAt(geo::Vec near) const;  // a round one is touched there
  bool isCalled(const geo::Reference& other) const {
    return other.name && leadToSame(name.path, other.path) && name.name->face == other.name->face;
  }
};

using Tarsil::DB::BuiltInCategory;

// What can hold bars, seen as such. It keeps nothing: who asks twice gets what is there by then.
class RebarHost {
  const Element& host_;
public:
  explicit RebarHost(const Element& host) : host_(host) {}
  static bool canHold(
      const Element& e);  // structural walls, floors and foundations; columns and beams whose family allows it
  const Element& element() const { return host_; }

  std::vector<HostFace> getFaces() const;
  std::vector<geo::Reference> getExposedFaces() const;
  bool isExposed(const geo::Reference& face) const;
  const CoverType* getCommonCover() const;  // null: the document has no covers
  const CoverType* getCover(const geo::Reference& face) const;
  Err setCover(const geo::Reference& face, const CoverType& cover);  // refuses what is no exposed face of it
  void setCommonCover(const CoverType& cover);                       // of all faces that have none of their own

  // The faces that a parameter of the host stands for.
  enum class Group { All, Top, Bottom, Exterior, Interior, Other };
  bool has(Group group) const;
  ElementId getCoverOf(Group group) const;  // invalid: they differ
  void setCoverOf(Group group, const CoverType& cover);
private:
  bool isIn(Group group, const HostFace& face) const;
};
void addCoverParameters();  // to all that may hold bars

}  // namespace Vantrel::Engine
