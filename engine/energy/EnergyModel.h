// A building as programs that calculate its energy want it: closed spaces, and the surfaces between them. A snapshot:
// it names elements by their ids, and stays as it is when they change or go.
#pragma once
#include <string>
#include <vector>
#include "engine/geometry/loop.h"
#include "runtime/enumerations/Energy.h"

namespace Vantrel::Engine {

class ADocument;
class Element;
class EnergyDataSettings;
namespace analysis = Tarsil::DB::Analysis;
using Tarsil::DB::ElementId;

using Outline3 = std::vector<geo::Vec>;  // of a flat polygon without holes, counterclockwise from where it looks to

// As a rectangle of the same area and width, which many programs take for the surface.
struct EnergyRectangle {
  geo::Vec corner;  // the lower left one, seen from where it looks to
  double width = 0, height = 0;
  double azimuth = 0;  // these two in degrees: clockwise from the north of the model; 0 looks up, 90 to the side
  double tilt = 0;
  static EnergyRectangle around(const Outline3& outline);
};

struct EnergyConstruction {  // what surfaces and openings are built of
  std::string id, name;
  double uValue = 0;           // W/(m2 K)
  double heat = 0, light = 0;  // shares of the sun's that pass; where none does, it is no window
  double weight = 0;           // kg/m2; 0: nobody has said
};

struct EnergySpace {
  ElementId elementId, levelId;
  std::string number{}, name{}, description{};
  double area = 0;                     // as the document measures it
  double innerVolume = 0, volume = 0;  // between the faces of its walls; up to their middle
  std::vector<Outline3> shell{};       // looks out of it; within walls, it runs in their middle
  std::vector<Outline3> boundary{};    // at its foot; what stands free in it follows
  analysis::gbXMLSpaceType spaceType = analysis::gbXMLSpaceType::NoSpaceType;
  analysis::gbXMLConditionType conditionType = analysis::gbXMLConditionType::NoConditionType;
  std::string fullName() const { return number.empty() ? name : number + " " + name; }
};

struct EnergyOpening {
  ElementId elementId;  // what stands in the wall, floor or roof, or one of glass itself
  analysis::gbXMLOpeningType type;
  Outline3 outline;
  int construction = -1;  // its number; -1: there is none, as for air
  ElementId linkedId{};   // of a linked model: elementId is the link
  std::string id{}, name{}, elementName{};
  void nameAfter(const Element& e);
};

struct EnergySurface {
  analysis::gbXMLSurfaceType type;
  std::vector<int> spaces;  // one, or the two that it lies between. It looks out of the first. None: it gives shade
  ElementId elementId;      // what is built there; invalid: nothing
  Outline3 outline;
  std::vector<EnergyOpening> openings{};
  int construction = -1;  // likewise
  ElementId linkedId{};
  std::string id{}, name{}, elementName{};
  void nameAfter(const Element& e);
  analysis::EnergyAnalysisSurfaceType kind() const;
};

struct EnergyModelOptions {
  analysis::EnergyAnalysisDetailModelTier tier = analysis::EnergyAnalysisDetailModelTier::Final;
  bool includeShadingSurfaces = true;
  bool simplifyCurtainSystems = true;  // a curtain wall is one window; else each panel is
  bool exportMullions = false;         // panels are as large as what their mullions leave free
  static EnergyModelOptions of(const EnergyDataSettings& settings);
};

// The building at the end of its phase, with the main one of each design option. Where it has none of the spaces that
// the settings ask for, rooms or spaces of building services, the others take their place.
struct EnergyModel {
  EnergyModelOptions options{};
  std::vector<EnergySpace> spaces{};
  std::vector<EnergySurface> surfaces{}, shades{};
  std::vector<EnergyConstruction> constructions{};
  int numberOf(EnergyConstruction construction);  // a new one where its id is not there yet
  static EnergyModel of(const ADocument& document, const EnergyModelOptions& options);
  // To the axes of the project's active location: its shared position and true north. Again: nothing happens.
  void transform(const ADocument& document);
  bool isTransformed = false;
  // Gives surfaces and openings names that follow from what they belong to, so that they stay when others come. Who was
  // named after an element keeps that.
  void nameAll(const ADocument& document);
};

}  // namespace Vantrel::Engine
