// An IFC file that is being read: what belongs to what in it, and the shapes of its elements in feet.
#pragma once
#include <map>
#include <mutex>
#include <set>
#include <span>
#include <unordered_map>
#include "engine/elements/FieldType.h"
#include "engine/geometry/curve.h"
#include "engine/geometry/region.h"
#include "engine/ifcfile/IFCLinks.h"
#include "engine/solids/solid.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using Tarsil::DB::ParameterType;

using IFCFace = std::vector<std::vector<geo::Vec>>;  // its outline, then its holes
geo::Vec areaVector(const IFCFace& face);            // less its holes

double volumeOf(std::span<const IFCFace> faces);  // negative: they look inwards

std::vector<geo::Vec> cornersOf(const std::vector<geo::Curve>& loop, const geo::Trf& place = {});  // with chords

// Adds the skin of what an outline, and the holes in it, are drawn out to.
void addSweep(std::vector<IFCFace>& faces, IFCFace outline, geo::Vec sweep);

struct IFCSweep {  // an outline, and the holes in it, drawn out
  std::vector<std::vector<geo::Curve>> loops;
  geo::Vec by;
  IFCAnyHandle item;
};
void addSweep(std::vector<IFCFace>& faces, const IFCSweep& sweep);
struct IFCTurn {  // the same, turned about a line
  std::vector<std::vector<geo::Curve>> loops;
  geo::Vec from, along;
  double angle;
};
struct IFCLook {
  std::string name;     // as a rule, that of a material
  std::uint32_t color;  // red in the lowest byte
};

struct IFCBody {
  std::vector<geo::Vec> points{};               // of its edges; bends by some of theirs
  std::vector<std::vector<geo::Curve>> foot{};  // of one that is drawn straight up: its outline, then its holes
  std::vector<IFCFace> faces{};                 // bends are chords
  std::vector<IFCSweep> sweeps{};               // square to their outlines
  struct Shell {
    std::size_t first, last;  // face, and the one behind it
    IFCAnyHandle item;
    std::optional<IFCTurn> turn{};  // of which these are the chords
  };
  std::vector<Shell> shells{};  // pieces that are given by their faces
  bool isKnown = true;          // nothing else is part of it
  bool isCut = false;           // asked for as it is after all that cuts it
  bool isCombined = false;      // cut by others, or joined to them, which are left out here
  std::string substance{};      // of which it consists, as the file says; its pieces may have colours that say more
  bool isSwept() const { return isKnown && !isCombined && shells.empty() && !sweeps.empty(); }
  geo::Outline box(const geo::Trf& to = {}) const {  // around it, in other axes
    geo::Outline around;
    for (const geo::Vec p : points) around.add(to.point(p));
    return around;
  }
};

struct IFCProperty {
  std::string_view set, name;  // as long as its source is there
  ParameterValue value;        // of what is true or false: 1 or 0
  ParameterType type;          // to which such values belong
  std::string_view measure{};  // as what it stands there: "IFCLABEL"
};
using IFCProperties = std::vector<IFCProperty>;
inline constexpr std::string_view kTypeSet = "Type parameters";  // so we call what belongs to types

// Why something is left out, in words for whoever opens the file.
inline constexpr const char* kNoShape = "The file shows no shape of it.";

class IFCSource {
  static constexpr int kDeepest = 40;  // a file may lead in a circle
  IFCLinks containers_, wholes_, inserts_, materials_, types_, openings_, parts_, properties_, members_;
  IFCLinks styles_, layers_;          // of shapes
  std::map<IFCAnyHandle, int> uses_;  // of shapes that many share
  mutable std::unordered_map<std::string, int> elementsByName_{};
  double toFeet_ = 1, toSquareFeet_ = 1, toCubicFeet_ = 1, toRadians_ = 1;
  mutable std::map<IFCAnyHandle, double> thicknesses_{};  // of sets of layers, which thousands of walls share
  geo::Vec origin_;
  double turn_ = 0;
  void findOrigin();
  void findTurn();
  // Steps that reading shapes may take: some may be used over and over, in each other, or by thousands of products.
  // Large ones share what there is, and so do small ones; plain ones always have enough.
  std::int64_t forLarge_, forSmall_, forThis_ = 0, left_ = 0;
  static constexpr std::int64_t kPlain = 100;  // steps that a box, or an outline of some corners, needs at most
  void beginShape(std::int64_t least = kPlain);
  void spend(std::int64_t steps);
  void readUnits(const IFCAnyHandle& project);
  // --- properties.cpp
  void readValue(IFCProperty& property, std::string_view written) const;
  void readValues(IFCProperty& property, std::string_view written) const;
  void addProperties(IFCProperties& all, std::string_view set, const IFCAnyHandle& owner);
  static std::string nameIn(std::string_view written);
  std::string_view nameOf(const IFCAnyHandle& instance);
  std::set<std::string> names_{};  // that the file does not have as they are
  std::mutex naming_;
  void relate(const IFCAnyHandle& relation);

  // --- shapes.cpp
  IFCAnyHandle need(const IFCAnyHandle& instance, std::string_view attribute) const;  // refuses what is lost
  IFCHandles needAll(const IFCAnyHandle& instance, std::string_view attribute) const;
  geo::Vec pointOf(const IFCAnyHandle& point);
  geo::Vec wayOf(const IFCAnyHandle& direction);
  geo::Trf placeOf(const IFCAnyHandle& axes) const;
  struct Placement {
    geo::Trf own;  // in that of the whole
    IFCAnyHandle whole;
  };
  Placement placementAt(const IFCAnyHandle& local) const;
  mutable std::map<IFCAnyHandle, Placement> wholePlacements_{};  // of storeys and buildings: all that is in them asks
  std::vector<geo::Curve> curvesOf(const IFCAnyHandle& curve, int depth = 0);
  geo::Curve trimmed(const IFCAnyHandle& curve);
  double angleOf(const IFCAnyHandle& curve, std::string_view trim, const geo::Trf& circle);
  geo::Trf operatorOf(const IFCAnyHandle& mapping);
  struct Mapped {
    IFCHandles items;
    geo::Trf to;
  };
  Mapped mappedBy(const IFCAnyHandle& item);
  void addItem(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& at, int depth = 0);
  void addDrawnOut(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& place,
                   std::vector<std::vector<geo::Curve>> loops, geo::Vec way);
  bool addPrimitive(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& at);  // primitives.cpp; false: it is none
  bool canBeBody(IFCHandles items, bool isExact) const;
  IFCAnyHandle representationOf(const IFCAnyHandle& product, std::string_view wanted) const;
  IFCHandles itemsOf(const IFCAnyHandle& product, std::string_view representation) const;
  IFCHandles sharedItems(const IFCAnyHandle& mapped) const;  // of which that consists; none: the file has lost them

  std::vector<std::vector<geo::Curve>> loopsOf(const IFCAnyHandle& profile, int depth = 0);  // profiles.cpp
  void addTurned(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& at);               // turned.cpp
  void addTurnedAbout(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& place,
                      std::vector<std::vector<geo::Curve>> loops, geo::Vec from, geo::Vec along, double angle);
  void addTube(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& at);

  // --- bodies.cpp
  IFCAnyHandle shapeOf(const IFCAnyHandle& product) const;  // all that its body consists of; none: it has parts
  IFCBody readBody(const IFCAnyHandle& product, bool isCut);
  IFCBody getBody(const IFCAnyHandle& product, bool isCut);
  struct KnownBody {
    geo::Trf at;
    IFCBody body;
  };
  // By their shapes. None: somebody has asked for it once.
  std::map<std::pair<IFCAnyHandle, bool>, std::optional<KnownBody>> bodies_{};
  IFCBody getPlaced(const IFCAnyHandle& shape, const geo::Trf& at, bool isCut, FunctionRef<IFCBody()> read);
  std::size_t keptPoints_ = 0;           // in these
  std::map<IFCAnyHandle, int> shown_{};  // shapes, by how many products

  // --- combined.cpp
  int tools_ = 0;
  void addCombined(IFCBody& body, const IFCAnyHandle& item, const geo::Trf& at, int depth);
  geo::SolidPtr solidOfItem(const IFCAnyHandle& item, const geo::Trf& at, int depth);
  geo::SolidPtr cutByHalfSpace(const geo::SolidPtr& solid, const IFCAnyHandle& item, const geo::Trf& at, bool isKept);

  // --- sections.cpp
  using Regions = std::vector<geo::Region>;
  Regions sectionOf(const IFCAnyHandle& item, const geo::Trf& at, const geo::Frame& plane, int depth);
  Regions readSection(const IFCAnyHandle& product, const geo::Frame& plane);
  struct KnownSection {
    geo::Trf plane;  // in the axes of the shape
    Regions regions;
  };
  std::map<IFCAnyHandle, std::vector<KnownSection>> sections_{};  // by their shapes
  struct Sectioned {
    IFCAnyHandle shape;  // none: it has no single one
    geo::Trf back;       // into the axes of that
  };
  std::map<IFCAnyHandle, Sectioned> sectioned_{};  // by their products
  Regions sectionOfHalfSpace(const IFCAnyHandle& item, const geo::Trf& at, const geo::Frame& plane, Regions within);
public:
  explicit IFCSource(IFCFileOwner& file);
  IFCFileOwner& file;
  bool isInFeet() const;  // or in inches, or in yards

  IFCHandles all(std::string_view entity) const;  // and those of entities below it
  std::string textOf(const IFCAnyHandle& instance, std::string_view attribute) const;
  std::string literalOf(const IFCAnyHandle& instance, std::string_view attribute) const;  // "DOUBLE_DOOR_SLIDING"
  std::optional<double> lengthOf(const IFCAnyHandle& instance, std::string_view attribute) const;

  IFCAnyHandle getStorey(IFCAnyHandle product) const;  // in which it stands, by itself or with what it is part of
  IFCAnyHandle getWhole(const IFCAnyHandle& part) const { return wholes_.last(file, part); }
  std::string getProfile(const IFCAnyHandle& product) const;    // the name of what it is drawn out of: "HEB 200"
  IFCAnyHandle getMaterial(const IFCAnyHandle& product) const;  // told of it, its type, or what it is part of
  std::vector<std::string> substancesIn(
      const IFCAnyHandle& material) const;               // the names of several, where it is a list
  std::string substanceOf(IFCAnyHandle material) const;  // the name of that, or of what there is most of
  std::string getSubstance(const IFCAnyHandle& product) const { return substanceOf(getMaterial(product)); }
  double getThickness(const IFCAnyHandle& layers) const;  // of a set of them
  IFCAnyHandle getType(const IFCAnyHandle& product) const { return types_.last(file, product); }
  IFCAnyHandle getInsert(const IFCAnyHandle& opening) const {
    return inserts_.last(file, opening);
  }  // none: it is empty
  IFCHandles getOpenings(const IFCAnyHandle& product) const { return openings_.all(file, product); }
  IFCHandles getParts(const IFCAnyHandle& product) const { return parts_.all(file, product); }
  IFCHandles getMembers(const IFCAnyHandle& group) const { return members_.all(file, group); }
  bool isOwnName(const std::string& name) const;              // of one element alone
  IFCProperties getTypeProperties(const IFCAnyHandle& type);  // in that set
  // properties.cpp; on any thread. All of them, or those of one set
  IFCProperties getProperties(const IFCAnyHandle& product, std::string_view setName = {});

  // --- shapes: shapes.cpp. A building that stands far from the origin is brought there
  geo::Vec origin() const { return origin_; }
  // Counterclockwise, of the axes of a site against those of the file, which is taken back as well: where a file tells
  // its north, it places the site on a map.
  double turn() const { return turn_; }
  std::optional<double> getNorth();  // by which the axes of the file are turned against that; none: it does not say
  geo::Trf getPlace(const IFCAnyHandle& product) const;
  // What is drawn of it in plan.
  std::vector<geo::Curve> getAxis(const IFCAnyHandle& product, std::string_view representation = "Axis");
  IFCBody getBody(const IFCAnyHandle& product) { return getBody(product, false); }
  IFCBody getCutBody(const IFCAnyHandle& product) { return getBody(product, true); }  // but for its openings
  IFCBody getPiercedBody(const IFCAnyHandle& product);                                // and with these: combined.cpp
  IFCBody getJoinedBody(const IFCAnyHandle& product);  // the same as the second: layers that lie on each other are one
  struct Axis {                                        // of a grid
    int direction;
    std::string tag;
    std::vector<geo::Curve> pieces;  // at the height of the origin; one, as a rule
  };
  std::vector<Axis> getAxes(const IFCAnyHandle& grid);  // axes.cpp
  // The shape that it shares with others, where it is all of its body, and where that stands for it.
  struct Shared {
    IFCAnyHandle shape;
    geo::Trf at;
  };
  std::optional<Shared> getShared(const IFCAnyHandle& product);
  int countUses(const IFCAnyHandle& product);  // of its shape, by itself and by others
  // Where a plane cuts its body, as it is after all that is cut out of that, but for its openings: sections.cpp
  std::vector<geo::Region> getSection(const IFCAnyHandle& product, const geo::Frame& plane);
  std::optional<IFCLook> getLook(const IFCAnyHandle& item);
  std::optional<IFCLook> getLookOf(const IFCAnyHandle& product);  // that of its first piece
  std::optional<IFCLook> getOwnLook(
      const IFCAnyHandle& product);                         // where its shape is shared, and looks otherwise there
  std::string getLayer(const IFCAnyHandle& product) const;  // in which its shape is drawn: "Topography"
};

}  // namespace Vantrel::Engine
