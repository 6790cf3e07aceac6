// Random changes to a model, and what must hold whatever they are: each works or says why not, and undo, redo and the
// file keep every state. SEED=n makes another history, ROUNDS=n one that is n times as long, and STEPS=1 tells what
// became of each step.
#pragma once
#include <gtest/gtest.h>
#include <cstdlib>
#include <functional>
#include <iostream>
#include <random>
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/document/places.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/solids/extent.h"
#include "engine/views/Page.h"
#include "interface/Creation/Application.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testing/inspection.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

namespace Vantrel::Tarsil {

using namespace DB;

// Does one of the things that the model offers to do about a failure.
struct Settling : IFailuresProcessor {
  // A generator of its own with a fixed seed: what is chosen here takes no numbers from the
  // history's generator, and SEED does not reach it.
  std::mt19937 random{5};
  int settled = 0;
  FailureProcessingResult ProcessFailures(const Ref<FailuresAccessor>& failures) override {
    using enum FailureResolutionType;
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages()) {
      std::vector<FailureResolutionType> ways;
      for (const auto way : {DeleteElements, SkipElements, MoveElements, FixElements, SetValue, UnlockConstraints})
        if (failures->IsFailureResolutionPermitted(f, way)) ways.push_back(way);
      // A failure that permits none of the six ways stays as it is; the remainder below would also
      // divide by zero.
      if (ways.empty()) continue;
      f->SetCurrentResolutionType(ways[random() % ways.size()]);
      try {
        failures->ResolveFailure(f);
        // Reached only when ResolveFailure did not throw, so attempts that were refused do not
        // count.
        ++settled;
      } catch (const Exceptions::ApplicationException&) {}  // it cannot be done
    }
    return FailureProcessingResult::Continue;
  }
  void Dismiss(const Ref<DB::Document>&) override {}
};

// A fixture in three layers: expectEveryStateBack runs the history, transact makes one transaction
// of it, and operate does one random step from the tables in known. They draw from the same
// generator, so the order and number of draws is part of a history: one more pick anywhere changes
// what follows for the same seed.
struct RandomHistory : TestModel {
  using Ids = std::vector<ElementId>;
  using Steps = std::vector<std::pair<const char*, std::function<void()>>>;
  std::mt19937 random;
  int settled = 0;  // so many failures, by what the model offered to do about them
  // The process id keeps test processes that run at the same time out of each other's folder,
  // which the destructor removes with its contents.
  const std::string folder = testing::TempDir() + "any-history-" + std::to_string(getpid());
  explicit RandomHistory(unsigned usualSeed)
      : random(std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : usualSeed) {
    std::filesystem::create_directories(folder);
    // The table is declared further down but is already built here, because members are
    // initialised before the constructor's body runs.
    known.push_back(&everywhere);
  }
  ~RandomHistory() { std::filesystem::remove_all(folder); }
  // Holds pointers, not copies, so a table that is added must live as long as the steps are run.
  std::vector<const Steps*> known;  // what can be done to this model; whoever knows more adds it

  // Gives 0 to n - 1, and n must be at least 1. As a condition it is true n - 1 times out of n:
  // pick(4) holds three times in four.
  int pick(int n) { return int(random() % unsigned(n)); }
  // Both coordinates are multiples of 5 from 0 to 40, which makes 81 places.
  XYZ spot() { return {double(pick(9) * 5), double(pick(9) * 5), 0}; }  // few places, so that walls meet
  ElementId any() {                                                     // mostly of what stands in the model
    // Once in four this is false, and then elements that cannot be moved are drawn from as well.
    const bool isThere = pick(4);
    Ids all;
    document->native().elements().each([&](const eng::Element& e) {
      if (!isThere || e.canBeMoved()) all.push_back(e.id());
    });
    return all.empty() ? ElementId() : all[std::size_t(pick(int(all.size())))];
  }
  // Gives an ElementId made without a value when the model has no element of the class.
  ElementId anyOf(const eng::ARuntimeClass& elementClass) {
    Ids all;
    document->native().elements().each(elementClass, [&](const eng::Element& e) { all.push_back(e.id()); });
    return all.empty() ? ElementId() : all[std::size_t(pick(int(all.size())))];
  }
  template<class E> ElementId anyId() { return anyOf(eng::classOf<E>()); }
  // Another element of the same class, perhaps the same one again; where id leads to nothing, any
  // element will do.
  ElementId anyLike(ElementId id) {
    const eng::Element* e = document->native().find(id);
    return e ? anyOf(e->getRuntimeClass()) : any();
  }
  // Draws 1 to most times, so for most = 3 one to three walls. Duplicates are merged, so fewer may
  // come back, and none if the model has no walls.
  Ids walls(int most) {
    Ids ids;
    for (int i = pick(most); i >= 0; --i)
      if (const auto wall = any<Wall>()) ids.push_back(wall->get_Id());
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
  }
  // The result can be null, when there is no such element, and callers test for that.
  template<class P> Ref<P> any() { return as<P>(document->get_Element(anyId<typename P::Engine>())); }
  Ref<Curve> curve() {
    // Both ends may fall on the same spot, one time in 81 on average.
    const XYZ from = spot(), to = spot();
    if (pick(4)) return Line::get_Bound(from, to);
    // The third point lies 3 beyond the middle of the chord in y: from (0, 0) to (10, 0) the arc
    // passes through (5, 3).
    return application->get_Create()->NewArc(from, to, (from + to) / 2 + XYZ(0, 3, 0));
  }

  static Ref<CurveArray> polygon(const std::vector<XYZ>& corners) {
    const auto curves = New<CurveArray>();
    // The remainder joins the last corner to the first, so corners must not name the first one
    // twice.
    for (std::size_t i = 0; i < corners.size(); ++i)
      curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
    return curves;
  }
  // Takes two opposite corners: (5, 10) and (20, 30) give (5, 10), (20, 10), (20, 30), (5, 30). If
  // they share an x or a y, two of the sides have no length.
  static Ref<CurveArray> rectangle(const XYZ& a, const XYZ& b) {
    return polygon({a, {b.get_X(), a.get_Y(), 0}, b, {a.get_X(), b.get_Y(), 0}});
  }
  Ref<CurveArray> outline() { return rectangle(spot(), spot()); }  // perhaps along walls
  Ref<Face> faceOf(const Ref<Element>& of) {                       // null: it has none
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto shape = of ? of->get_Geometry(options) : nullptr;
    if (!shape || shape->get_Objects()->get_IsEmpty()) return nullptr;
    // Only the first object of the shape is looked at. An instance of a family holds its solid one
    // level deeper, in the geometry of its symbol.
    auto part = shape->get_Objects()->get_Item(0);
    if (const auto instance = as<GeometryInstance>(part))
      part = instance->get_SymbolGeometry()->get_Objects()->get_Item(0);
    const auto solid = as<Solid>(part);
    const auto faces = solid ? solid->get_Faces() : nullptr;
    return faces && !faces->get_IsEmpty() ? faces->get_Item(pick(faces->get_Size())) : nullptr;
  }
  // Hosts the point on a random edge or face of the first solid of the element, and leaves it
  // where it was if there is no shape or no face.
  void stand(const Ref<ReferencePoint>& point, const Ref<Element>& on) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto shape = on->get_Geometry(options);
    if (!shape) return;  // a curtain wall is nothing but its panels
    const auto solid = as<Solid>(shape->get_Objects()->get_Item(0));
    if (solid->get_Faces()->get_IsEmpty()) return;  // others have cut all of it away
    const auto edge = solid->get_Edges()->get_Item(pick(solid->get_Edges()->get_Size()));
    const auto face = solid->get_Faces()->get_Item(pick(solid->get_Faces()->get_Size()));
    // Along an edge the place is 0, 0.25, 0.5, 0.75 or 1. On a face it is the lower corner of the
    // bounding box, which can lie off a face that does not fill its box.
    if (pick(2)) point->SetPointElementReference(New<PointOnEdge>(edge->get_Reference(), pick(5) / 4.0));
    else point->SetPointElementReference(New<PointOnFace>(face->get_Reference(), face->GetBoundingBox()->get_Min()));
  }

  // The lambdas draw their elements when they run, so a step does something else each time. They
  // need not check whether the model allows it, since operate takes an ApplicationException as a
  // valid answer.
  const Steps everywhere = {
      {"delete", [&] { document->Delete(any()); }},
      {"move anything", [&] { ElementTransformUtils::MoveElement(document, any(), spot() - spot()); }},
      {"copy anything", [&] { ElementTransformUtils::CopyElement(document, any(), spot() - spot()); }},
      {"pin",
       [&] {
         const auto e = document->get_Element(any());
         e->set_Pinned(!e->get_Pinned());
       }},
      {"rename", [&] { document->get_Element(any())->set_Name(String("N" + std::to_string(pick(30)))); }},
      {"type",
       [&] {
         const auto e = document->get_Element(any());
         const Ids types = e->GetValidTypes();
         if (!types.empty()) e->ChangeTypeId(types[pick(int(types.size()))]);
       }},
      {"parameter",
       [&] {
         const auto e = document->get_Element(any());
         std::vector<Ref<Parameter>> all;
         for (const Ref<Parameter>& p : e->get_Parameters())
           if (!p->get_IsReadOnly()) all.push_back(p);
         if (all.empty()) return;
         const auto p = all[pick(int(all.size()))];
         switch (p->get_StorageType()) {
           case StorageType::Integer:
             // Gives -1 to 2, so that values other than 0 and 1 are tried too.
             p->Set(pick(4) - 1);
             break;
           case StorageType::Double:
             // Runs from -3 to about 25.4 in sevenths, so negative, zero and uneven lengths come
             // up.
             p->Set(pick(200) / 7.0 - 3);
             break;
           case StorageType::String:
             p->Set(String("S" + std::to_string(pick(30))));
             break;
           case StorageType::ElementId:
             // Two times in three the new value is of the same class as the present one, which has
             // a better chance of being accepted; otherwise it is anything.
             p->Set(pick(3) ? anyLike(p->AsElementId()) : any());
             break;
           default:
             break;
         }
       }},
      {"grid of a divided surface",
       [&] {
         const auto surface = any<DividedSurface>();
         if (!surface) return;
         const auto rule = pick(2) ? surface->get_USpacingRule() : surface->get_VSpacingRule();
         // The numbers 0 to 2 are cast straight to the enumeration, as they are for the border
         // tile below.
         const auto side = SpacingRuleJustification(pick(3));
         // The fixed number is 1 to 8, and the largest spacing in the other branch 2 to 10.
         if (pick(2)) rule->SetLayoutFixedNumber(1 + pick(8), side, pick(3) * 0.3, pick(3));
         else rule->SetLayoutMaximumSpacing(2 + pick(9), side, pick(3) * 0.3, pick(3));
         surface->set_BorderTile(BorderTile(pick(3)));
         if (pick(2)) surface->AddIntersectionElement(pick(2) ? anyId<eng::Level>() : anyId<eng::Grid>());
         if (const Ids types = surface->GetValidTypes(); !types.empty() && pick(2))
           surface->ChangeTypeId(types[std::size_t(pick(int(types.size())))]);
       }},
      {"regenerate", [&] { document->Regenerate(); }},
      {"search", [&] { EXPECT_EQ(lostInSearches(document->native()), ""); }},
  };
  // Does one step, with the same chance for each step of the known tables, so a longer table comes
  // up more often.
  void operate() {
    std::size_t count = 0;
    for (const Steps* steps : known) count += steps->size();
    // The number counts through the tables one after another. With the 10 steps of everywhere and
    // 5 in a second table, 12 passes the first and leaves 2, the third step of the second.
    std::size_t number = std::size_t(pick(int(count))), table = 0;
    while (number >= known[table]->size()) number -= known[table++]->size();
    const auto& [name, f] = (*known[table])[number];
    SCOPED_TRACE(name);
    const auto tell = [&](const std::string& outcome) {
      if (std::getenv("STEPS")) std::cout << name << ": " << outcome << std::endl;
    };
    // An ApplicationException is a refusal and passes; another standard exception fails the test,
    // yet the history goes on. As neither leaves this method, the transactions of transact reach
    // their end.
    try {
      f();
      tell("done");
    } catch (const Exceptions::ApplicationException& x) {  // it said why not
      tell(x.what());
    } catch (const std::exception& x) { ADD_FAILURE() << x.what(); }
  }

  // One to three rounds, each with a step directly in the transaction and then a subtransaction of
  // none to two steps.
  void transact() {
    Transaction t(document, "Step");
    t.Start();
    for (int i = pick(3); i >= 0; --i) {
      // Once in eight rounds updating is suspended. The object is declared before the
      // subtransaction, so it is held until that has ended, and is let go before the next round.
      const auto later = pick(8) ? nullptr : New<SuspendUpdating>(document, pick(2));
      operate();
      SubTransaction part(document);
      part.Start();
      for (int k = pick(3); k > 0; --k) operate();
      // Kept two times out of three; the transaction itself is kept seven times out of eight.
      pick(3) ? part.Commit() : part.RollBack();
    }
    pick(8) ? t.Commit() : t.RollBack();
  }

  // Goes forward through random steps and notes the state after each one that can be undone, then
  // undoes back to the start and redoes to the end, comparing at every stop. The entry states[k]
  // is the model after k such steps.
  void expectEveryStateBack(int usual) {
    struct State {
      std::string fields;
      Shapes shapes;
      bool operator==(const State&) const = default;
    };
    // The two searches are checked whenever a state is taken, so also after each undo and redo.
    auto now = [&] {
      EXPECT_EQ(lostInSearches(document->native()), "");
      EXPECT_EQ(lostUsers(document->native()), "");
      return State{pictureOf(document->native()), shapes(document)};
    };
    const auto settling = New<Settling>();
    ApplicationServices::Application::RegisterFailuresProcessor(settling);
    std::vector<State> states{now()};
    // Steps that could be undone before the history began are left out of the count and are not
    // undone at the end.
    const std::size_t first = document->native().undoNames().size();
    const auto note = [&](int step) {  // each step that can be undone leaves a state
      // One state more than there are steps, for the start. With 3 states and 3 steps the count is
      // 4, so a state is added. With fewer steps the surplus states go, and with no new step the
      // model must equal the last state, as after a rollback.
      const std::size_t count = 1 + document->native().undoNames().size() - first;
      if (count > states.size()) return states.push_back(now());
      if (count < states.size()) states.erase(states.begin() + std::ptrdiff_t(count), states.end());
      ASSERT_TRUE(now() == states.back())
          << step << ' ' << difference(document->native(), now().shapes, states.back().shapes);
    };
    for (int step = 0; step < Vantrel::rounds(usual); ++step) {
      // One time in six, one to three transactions are bound into a group.
      if (pick(6)) transact(), note(step);
      else {
        TransactionGroup group(document, "Steps");
        group.Start();
        for (int i = pick(3); i >= 0; --i) transact(), note(step);
        // Counted before the group ends, to tell below whether Assimilate joined several steps
        // into one.
        const std::size_t before = 1 + document->native().undoNames().size() - first;
        const State last = states.back();
        const int end = pick(3);
        end == 0 ? group.RollBack() : end == 1 ? group.Commit() : group.Assimilate();
        // If three states stood before the group and it made three steps, there are six, and after
        // joining four. The resize keeps the first three and one state from within the group,
        // which is then replaced by the last. With one step or none in the group the count stays
        // the same.
        if (end == 2 && 1 + document->native().undoNames().size() - first < before) {  // they are one step now
          states.resize(1 + document->native().undoNames().size() - first, last);
          states.back() = last;
        }
        // After a group was rolled back this drops the states made inside it, and checks that the
        // model is again what it was before.
        note(step);
      }
      // An assertion that fails inside note leaves only that lambda, so the history has to be
      // stopped here.
      if (HasFatalFailure()) return;
      // Starting with step 0, the model is written to an image and read into a new document, which
      // must match in stored fields, shapes and drawings.
      if (step % 20 == 0) {
        eng::ADocument& copy = host.newDocument();
        eng::DocumentFile::openImage(copy, eng::DocumentFile::image(document->native()));
        ASSERT_EQ(pictureOf(copy), states.back().fields) << step;
        ASSERT_EQ(difference(copy, shapes(Document::of(copy)), states.back().shapes), "") << step;
        ASSERT_EQ(difference(drawings(document->native()), drawings(copy)), "") << step;
        host.closeDocument(copy);
      }
    }
    settled = settling->settled;
    if (std::getenv("STEPS")) std::cout << settled << " failures were settled" << std::endl;
    // From the last state down to the first: undoing step i must give states[i - 1].
    for (std::size_t i = states.size() - 1; i > 0; --i) {
      ASSERT_TRUE(document->native().undo()) << i << ' ' << host.journal.back();
      ASSERT_TRUE(now() == states[i - 1])
          << i << ' ' << difference(document->native(), now().shapes, states[i - 1].shapes);
    }
    // Relies on the loop above having undone everything, and on now only reading, since a new step
    // would end the chance to redo.
    for (std::size_t i = 1; i < states.size(); ++i) {
      ASSERT_TRUE(document->native().redo()) << i << ' ' << host.journal.back();
      ASSERT_TRUE(now() == states[i]) << i << ' ' << difference(document->native(), now().shapes, states[i].shapes);
    }
  }
};

}  // namespace Vantrel::Tarsil
