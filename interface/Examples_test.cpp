// The buildings of the examples stand at the origin of their projects. Elsewhere, and turned, they must look the same.
#include <tarsil/ApplicationServices.h>
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Electrical.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Mechanical.h>
#include <tarsil/DB/Plumbing.h>
#include <tarsil/DB/Structure.h>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <set>
#include "engine/drawing/draw.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/views/Page.h"
#include "engine/views/Sheet.h"
#include "engine/views/takeScene.h"
#include "examples/models.h"
#include "interface/testing/ifcRounds.h"
#include "interface/testing/retoldIfc.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"
#include "sources.h"

#undef TARSIL_ADD_IN
// With the macro empty, the sources of the examples bring only their classes and functions into
// this program. Each gets a namespace of its own because names return: Storey stands in two of
// them and build in several. The headers they need are included above, outside, since one first
// included within a namespace would declare its contents there.
#define TARSIL_ADD_IN(...)
namespace house {
#include "examples/House.cpp"
}
namespace bungalow {
#include "examples/Bungalow.cpp"
}
namespace hall {
#include "examples/Hall.cpp"
}
namespace concrete {
#include "examples/Reinforcement.cpp"
}
namespace services {
#include "examples/Services.cpp"
}
namespace office {
#include "examples/Office.cpp"
}
namespace windows {
#include "examples/WindowFamily.cpp"
}
namespace lamps {
#include "examples/LightPlan.cpp"
}
namespace cottage {
#include "examples/Cottage.cpp"
}

namespace {

using eng::geo::Vec2;
using Vantrel::Engine::Drawing;

// What a drawing consists of, wherever it lies on its paper.
struct Look {
  std::map<int, double> lines;  // their lengths, by categories
  // A sum with signs: outlines that run clockwise count against the others.
  double areas = 0;
  std::multiset<std::string> texts;
  Vec2 size;
};
// Reduces a view to lengths, areas, texts and a size, none of which depends on where the drawing
// lies. Texts and size come from the notes and must be read before the notes are emptied for
// drawing.
Look lookOf(const eng::DBView& view) {
  eng::Scene scene = eng::takeScene(view);
  Look look;
  for (const eng::Text& t : scene.notes.texts) look.texts.insert(t.text);
  look.size = {scene.notes.width, scene.notes.height};
  scene.notes = {};  // lines of grids end where the paper does
  const Drawing d = eng::draw(scene, 0);
  for (const Drawing::Item& item : d.items)
    for (int i = item.first; i < item.last; ++i) {
      // An area adds half the sum of the cross products of its neighbouring corners, the last one
      // joined to the first. For (0,0), (2,0), (2,2), (0,2) these are 0, 4, 4 and 0, which gives
      // 4. Other paths stay open and add the lengths of their pieces.
      const auto path = d.path(i);
      if (item.kind == Drawing::Kind::Area)
        for (std::size_t k = 0; k < path.size(); ++k) look.areas += cross(path[k], path[(k + 1) % path.size()]) / 2;
      else if (const eng::Pen& pen = d.pens[std::size_t(item.look)]; pen.width > 0.085 * eng::kMillimetre)
        for (std::size_t k = 1; k < path.size(); ++k)  // without the patterns of surfaces
          look.lines[pen.category.get_IntegerValue()] += length(path[k] - path[k - 1]);
    }
  return look;
}

struct Example {
  const char* name;
  void (*build)(const Ref<Document>&);
  const char* file = nullptr;  // with which it begins
};
// The place of a row is also the number that the test of retold files hands on, so a row put
// between others changes it for those below.
const Example kExamples[] = {
    {"House", [](const auto& d) { house::build(d), house::bringPower(d); }},
    {"Bungalow", [](const auto& d) { bungalow::Bungalow{d}.build(); }},
    {"Hall", [](const auto& d) { hall::Hall{d}.build(); }},
    {"Reinforcement", [](const auto& d) { concrete::Storey{d}.build(); }},
    {"Services", [](const auto& d) { services::Storey{d}.build(); }},
    {"Office", [](const auto& d) { office::Office{d}.build(); }},
    {"Windows",
     [](const auto& d) {
       // The window is drawn and gets its types in a family document, in a change of that
       // document; LoadFamily then brings it into the project within a second change.
       const auto drawing = d->get_Application()->NewFamilyDocument("Window");
       windows::change(drawing, "A window", [&] {
         const windows::WindowDrawing window(drawing);
         window.draw();
         window.addTypes();
       });
       windows::change(d, "A house", [&] { windows::build(d, drawing->LoadFamily(d)); });
     }},
    {"Cottage", [](const auto& d) { cottage::build(d); }},
    {"LightPlan", [](const auto& d) { lamps::light(d); }, SOURCES "/examples/mill.ifc"},
};
void PrintTo(const Example& e, std::ostream* out) { *out << e.name; }

struct Examples : TestModel, testing::WithParamInterface<Example> {
  void SetUp() override {
    const char* const file = GetParam().file;
    document = file ? application->OpenIFCDocument(file) : application->NewProjectDocument("Default");
    GetParam().build(document);
  }
  // What lies on paper does not go with the building: views placed on sheets and whatever is owned
  // by a drafting view.
  static bool isOnSheet(const eng::Element& e) {
    return eng::cast<eng::Viewport>(&e) || e.document().find<eng::DBViewDrafting>(e.ownerViewId);
  }
  // The building, with all that is drawn of it, and the views that look at it.
  void move(const eng::XYZ& way, double angle) {
    // The ids are gathered first, so that nothing is moved while the elements are being walked
    // through. The crop regions of plans are shifted by hand; in a turn the way is zero and they
    // stay.
    changed([&] {
      eng::ADocument& model = document->native();
      std::vector<ElementId> ids;
      model.elements().each([&](const eng::Element& e) {
        if (e.canBeMoved() && !isOnSheet(e)) ids.push_back(e.id());
      });
      const auto axis = eng::geo::Curve::unboundLine({}, {0, 0, 1});
      if (angle != 0) eng::ElementTransformUtils::rotateElements(model, ids, axis, angle);
      else eng::ElementTransformUtils::moveElements(model, ids, way);
      model.elements().each(eng::classOf<eng::DBViewPlan>(), [&](const eng::Element& e) {
        const auto plan = model.edit(static_cast<const eng::DBViewPlan&>(e));
        plan->crop.min = plan->crop.min + way, plan->crop.max = plan->crop.max + way;
      });
    });
  }
  // The middles of the views on all sheets, on paper: they are placed there again when the building has moved.
  std::map<ElementId, eng::XYZ> middles() const {
    std::map<ElementId, eng::XYZ> all;
    document->native().elements().each(eng::classOf<eng::Viewport>(), [&](const eng::Element& e) {
      const auto& port = static_cast<const eng::Viewport&>(e);
      // The offset alone does not tell where a view appears, as its outline changes with the
      // building; the middle of the outline is added. Views without an outline are left out.
      const auto outline = e.document().at<eng::DBView>(port.viewId).getDraftOutline();
      if (outline) all[e.id()] = port.offset + eng::geo::toXYZ((outline->min + outline->max) / 2);
    });
    return all;
  }
  void placeAgain(const std::map<ElementId, eng::XYZ>& where) {
    changed([&] {
      for (const auto& [id, now] : middles()) {
        const auto port = document->native().edit(document->native().at<eng::Viewport>(id));
        // A middle that was at 3 and is now at 5 takes 2 from the offset.
        port->offset = port->offset + where.at(id) - now;
      }
    });
  }
  // All texts on its sheets, each with its place in hundredths of a millimetre.
  std::multiset<std::string> sheets() const {
    std::multiset<std::string> all;
    document->native().elements().each(eng::classOf<eng::DBViewDrafting>(), [&](const eng::Element& e) {
      const auto& sheet = static_cast<const eng::DBViewDrafting&>(e);
      // A text at 12.34 mm is told as 1234, so differences far below a hundredth vanish in the
      // rounding.
      for (const eng::Text& t : eng::draw(eng::takePage(sheet), 0).texts)
        all.insert(sheet.number + ": " + t.text + " at " +
                   std::to_string(std::lround(t.at.u / eng::kMillimetre * 100)) + ", " +
                   std::to_string(std::lround(t.at.v / eng::kMillimetre * 100)));
    });
    return all;
  }
  std::vector<const eng::DBView*> views() const {  // a short run looks at some
    std::vector<const eng::DBView*> all;
    int number = 0;
    document->native().elements().each(eng::classOf<eng::DBView>(), [&](const eng::Element& e) {
      const auto& view = static_cast<const eng::DBView&>(e);
      if (view.isTemplate || !view.showsModel() || !view.getDraftOutline()) return;
      // The count goes up only for views that passed the line above. The same views must be chosen
      // before and after a move, as the test looks each of them up by its id.
      if (Vantrel::isTried(number++)) all.push_back(&view);
    });
    return all;
  }
};

TEST_P(Examples, LookTheSameEverywhere) {
  std::map<int, Look> before;
  for (const eng::DBView* view : views()) before.emplace(view->id().get_IntegerValue(), lookOf(*view));
  const std::map<ElementId, eng::XYZ> places = middles();
  const std::multiset<std::string> onSheets = sheets();
  // The rounds add up: the second turns the building by 17 degrees about the origin where the
  // first has left it, and both are compared with the first look.
  for (const auto& [way, angle] : {std::pair(eng::XYZ(700, -300, 0), 0.0), {eng::XYZ(), 17 * eng::geo::kPi / 180}}) {
    move(way, angle);
    if (angle == 0) {
      placeAgain(places);
      EXPECT_EQ(sheets(), onSheets);
    }
    for (const eng::DBView* view : views()) {
      SCOPED_TRACE(view->name + (angle != 0 ? ", turned" : ""));
      const Look &was = before.at(view->id().get_IntegerValue()), now = lookOf(*view);
      const bool isTurned = angle != 0 && eng::cast<eng::DBViewPlan>(view);
      if (isTurned && view->crop.active) continue;                 // the region does not turn
      const bool showsLoads = view->name == "Live load and wind";  // which keep their direction
      // A turned plan fills another rectangle of paper, so its size is not compared, while its
      // texts, areas and lengths still are.
      EXPECT_TRUE(isTurned || (showsLoads && angle != 0) || length(now.size - was.size) < 1e-5);
      EXPECT_EQ(now.texts, was.texts);
      EXPECT_NEAR(now.areas, was.areas, 1e-4 * (1 + was.areas));
      for (const auto& [category, lines] : was.lines) {
        // A category that is gone counts as length 0. The tolerance grows with the length: 0.051
        // for a length of 50.
        const auto same = now.lines.find(category);
        EXPECT_NEAR(same == now.lines.end() ? 0 : same->second, lines, 1e-3 * (1 + lines)) << category;
      }
    }
  }
}

TEST_P(Examples, ComeBackFromTheirFiles) {
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

TEST_P(Examples, AreTheSameHoweverTheirFilesTellThem) {
  // The distance of the found row from the start of the table, 2 for Hall. The name is made a
  // string so that letters are compared and not addresses.
  const int number = int(&*std::ranges::find(kExamples, std::string(GetParam().name), &Example::name) - kExamples);
  // The number of the process keeps runs at the same time out of each other's folders.
  const std::string folder = testing::TempDir() + "retold-" + GetParam().name + std::to_string(getpid());
  std::filesystem::create_directories(folder);
  document->Export(folder, "house", New<IFCExportOptions>());
  for (const std::string& change : changedWhenRetold(application, folder + "/house.ifc", number))
    ADD_FAILURE() << change;
  std::filesystem::remove_all(folder);
}
INSTANTIATE_TEST_SUITE_P(Of, Examples, testing::ValuesIn(kExamples), [](const auto& e) { return e.param.name; });

}  // namespace
