// What a surveyor counts beside the shell: layers, profiles along walls and edges, and parts.
#include "engine/walls/WallSweep.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Sets the layers of wall types, adds profiles and parts to what already stands, and counts
// materials and painted surfaces. The layer words change a type and so apply to every wall of it,
// which is why they belong to the whole house. The other words first find their wall or floor by a
// point, so the shell has to be drawn before them. lookAtQuantities then reads the amounts from
// each element that look passes to it.
static void setLayer(DrawnHouse& h, const char* type, int layer, double width) {
  const auto walls = h.typeCalled<DB::WallType>(type);
  const auto structure = walls->GetCompoundStructure();
  structure->SetLayerWidth(layer, width);
  walls->SetCompoundStructure(structure);
}
static void drawMoulding(DrawnHouse& h, const Ref<DB::Wall>& on, double at, DB::DistanceMeasuredFrom from) {
  const auto info = New<DB::WallSweepInfo>(DB::WallSweepType::Sweep, false);
  info->set_DistanceMeasuredFrom(from);
  // The distance counts from the side set before: 3 from the base for the moulding, 1 from the top
  // for the cornice.
  info->set_Distance(at);
  // Moulding and cornice share the one sweep type that the document must contain.
  h.add(DB::WallSweep::Create(on, h.document->native().only<eng::WallSweepAttr>()->id(), info));
}
// The upper one of those whose middle lies there in plan.
static Ref<DB::Reference> edgeAt(const DrawnHouse& h, const Ref<DB::Element>& e, const DB::XYZ& middle, int storey) {
  const auto options = New<DB::Options>();
  // The edges have to bring references along, as the slab edge is attached to one.
  options->set_ComputeReferences(true);
  const DB::XYZ there = h.at(middle, storey);
  Ref<DB::Reference> found;
  double top = -INFINITY;
  for (const Ref<DB::GeometryObject>& piece : *e->get_Geometry(options)->get_Objects())
    if (const auto solid = as<DB::Solid>(piece))
      for (const Ref<DB::Edge>& edge : *solid->get_Edges()) {
        const DB::XYZ at = edge->Evaluate(0.5);
        // Only the plan position has to fit, within 0.01; the height given by the caller plays no
        // part. Of edges above each other the highest wins: with middles at 0 and -1 it is the one
        // at 0, in whichever order they come. One less than 0.01 higher does not replace the one
        // found.
        if (std::hypot(at.get_X() - there.get_X(), at.get_Y() - there.get_Y()) > 0.01 || at.get_Z() < top + 0.01)
          continue;
        top = at.get_Z();
        found = edge->get_Reference();
      }
  if (!found) throw std::runtime_error("There is no such edge.");
  return found;
}

// Widths are told in inches and set in feet, so a brick of 4 becomes 4 / 12. In a change, says
// still gives the old number and by is the difference: 4 and 1 make 5 / 12.
static std::vector<HouseWord> quantityWords() {
  return {
      {.name = "brick",  // so thick in inches, in all facades
       .values = {4, 5, 3},
       .of = HouseWord::Whole,
       .draw = [](DrawnHouse& h, int) { setLayer(h, "Outer wall 14 in", 0, h.says("brick") / 12); },
       .change = [](DrawnHouse& h, int,
                    double by) { setLayer(h, "Outer wall 14 in", 0, (h.says("brick") + by) / 12); }},
      {.name = "studs",
       .values = {4, 6},
       .of = HouseWord::Whole,
       .draw = [](DrawnHouse& h, int) { setLayer(h, "Inner wall 5 in", 1, h.says("studs") / 12); },
       .change = [](DrawnHouse& h, int, double by) { setLayer(h, "Inner wall 5 in", 1, (h.says("studs") + by) / 12); }},
      {.name = "moulding",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             drawMoulding(h, h.wallAt(h.says("partition", s), 15, s), 3, DB::DistanceMeasuredFrom::Base);
           }},
      {.name = "cornice",
       .values = {0, 1},
       .of = HouseWord::Facade,
       .draw = [](DrawnHouse& h,
                  int s) { drawMoulding(h, h.wallAt(20, h.says("front", s), s), 1, DB::DistanceMeasuredFrom::Top); }},
      {.name = "slab edge",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double y = h.says("front", s);
             // Sought near the back right corner, 0.1 below the top of the slab. This gives the
             // whole floor; edgeAt then picks the edge.
             const auto floor = h.find<DB::Floor>({39, 29, h.says("floor height", s) - 0.1}, s);
             // The front edge must run in one piece over the width of 40, since it is known by its
             // middle at x 20.
             h.add(h.make->NewSlabEdge(h.typeCalled<DB::SlabEdgeType>(), edgeAt(h, floor, {20, y, 0}, s)));
           }},
      {.name = "parts",  // of the front
       .values = {0, 1},
       .of = HouseWord::Facade,
       .draw =
           [](DrawnHouse& h, int s) {
             const auto front = h.wallAt(20, h.says("front", s), s);
             DB::PartUtils::CreateParts(h.document, {front->get_Id()});
             // CreateParts hands nothing back here, so what belongs to the parts is asked for by
             // the wall's id and added to the house.
             h.add(DB::PartUtils::GetAssociatedPartMaker(h.document, front->get_Id()));
           }},
  };
}
// What it consists of, and how much there is to paint around a room.
static void lookAtQuantities(const DrawnHouse& h, const eng::Element& e, HouseFacts& facts) {
  const auto nameOf = [&](DB::ElementId id) { return h.document->native().at<eng::Element>(id).getName(); };
  // Each material gives one fact with its area and volume, so a change of layer width shows in the
  // facts of the walls.
  for (const eng::MaterialQuantity& q : e.getMaterialQuantities())
    facts.insert("Of " + nameOf(q.materialId) + rounded(q.area) + rounded(q.volume));
  // What follows is for rooms and other spatial elements; the rest end here with their materials.
  const auto room = as<DB::SpatialElement>(wrap<DB::Element>(&e));
  if (!room) return;
  const DB::SpatialElementGeometryCalculator calculator(h.document);
  const auto found = calculator.CalculateSpatialElementGeometry(room);
  if (!found) return;
  // Areas are summed by the name of what lies beside the room, so it does not matter how its faces
  // are divided. Two walls of one name with 90 and 60 give 150. Faces with no element beside them
  // are left out.
  std::map<std::string, double> areas;
  for (const Ref<DB::Face>& face : *found->GetGeometry()->get_Faces())
    for (const auto& part : found->GetBoundaryFaceInfo(face))
      if (const DB::ElementId id = part->get_SpatialBoundaryElement().get_HostElementId(); id != DB::ElementId())
        areas[nameOf(id)] += part->GetSubface()->get_Area();
  for (const auto& [beside, area] : areas) facts.insert("Beside " + beside + rounded(area));
}

// It has no test for things without shape, so isTold passes over this trade.
const HouseTrade toldQuantities{quantityWords(), nullptr, lookAtQuantities};

}  // namespace Vantrel::Tarsil
