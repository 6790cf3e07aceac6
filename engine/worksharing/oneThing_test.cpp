// What each colleague's program makes by itself is there once, and nobody hears of changes that nobody has made.
#include <fstream>
#include "engine/categories/Category.h"
#include "engine/imports/ImportInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/twoPeople.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

// The office's site plan and the surveyor's drawing change each day.
struct DailyFiles : Worksharing {
  const std::string site = folder / "site.tarsil", drawing = folder / "survey.dxf";
  int day = 0;

  // Each day brings a garden under a new name, a site that links to it in place of yesterday's,
  // and a drawing with one layer more.
  void comeNextDay() {
    ++day;
    const std::string garden = folder / ("garden" + std::to_string(day) + ".tarsil");
    ADocument& made = application.newDocument();
    application.saveDocument(made, garden);
    application.closeDocument(made);
    ADocument& d = application.newDocument();
    Transaction t(d, "site");
    t.start();
    TxlLinkSymbol::create(d, garden);
    t.commit();
    application.saveDocument(d, site, Existing::Replaced);
    application.closeDocument(d);
    std::ofstream out(drawing);
    // DXF goes in pairs of lines, a code and its value. On day 2, layer 1 gives a line from (0, 1)
    // to (2, 0) on Layer1; with layers 0 to 2 there are day + 1 lines.
    out << "0\nSECTION\n2\nENTITIES\n";
    for (int layer = 0; layer <= day; ++layer)
      out << "0\nLINE\n8\nLayer" << layer << "\n10\n0\n20\n" << layer << "\n11\n" << day << "\n21\n0\n";
    out << "0\nENDSEC\n0\nEOF\n";
  }
  std::string fileOf(const char* user) const { return folder / (std::string(user) + ".tarsil"); }
  ADocument& open(const char* user) {
    as(user);
    return application.openDocument(fileOf(user));
  }
  void close(ADocument& d) {
    application.saveDocument(d, d.getPathName());
    application.closeDocument(d);
  }
};

TEST_F(DailyFiles, AreNobodysChange) {
  comeNextDay();
  ElementId link, plan;
  change(*anna, [&] {
    const auto view = anna->add<DBViewPlan>();
    view->levelId = level;
    link = TxlLinkSymbol::create(*anna, site);
    const ElementId placed = importDrawing(*anna, drawing, {}, *view, true);
    // The type holds the lines of the drawing, so the type is watched below and not the placed
    // instance.
    plan = anna->find(placed)->typeId;
  });
  for (ADocument* d : {anna, ben}) sync(*d);
  as("anna"), application.saveDocument(*anna, fileOf("anna"));
  as("ben"), application.saveDocument(*ben, fileOf("ben"));
  application.closeDocument(*anna), application.closeDocument(*ben);
  for (int i = 0; i < 3; ++i) {
    comeNextDay();
    anna = &open("anna");
    ben = &open("ben");
    // The files have changed since both copies were saved. If taking in the new state counted as
    // somebody's own change, the link or the plan would not be free here.
    for (const ElementId id : {link, plan}) EXPECT_EQ(getCheckoutStatus(*ben, id), CheckoutStatus::NotOwned);
    EXPECT_EQ(anna->at<ImportSymbol>(plan).lines->size(), day + 1);
    for (ADocument* d : {anna, ben, anna}) EXPECT_TRUE(sync(*d).empty());
    for (ADocument* d : {anna, ben}) {
      int links = 0;
      d->elements().each(classOf<TxlLinkSymbol>(), [&](const Element&) { ++links; });
      // The site and, through it, one garden. A third would be the garden of an earlier day, or
      // today's made once by each program.
      EXPECT_EQ(links, 2) << "with the garden of today";
      kvx::set<std::string> names;
      // Both programs have read the same new layers, yet after the exchange no category name may
      // be there twice.
      d->elements().each(classOf<CategoryElem>(),
                         [&](const Element& e) { EXPECT_TRUE(names.insert(e.getName()).second) << e.getName(); });
      EXPECT_GT(names.size(), std::size_t(day));
    }
    as("anna"), close(*anna);
    as("ben"), close(*ben);
  }
}

// His copy lay elsewhere in the evening, and the file with his spare ids did not come along.
TEST_F(DailyFiles, ACopyThatIsNewerThanItsCentralModelIsRefused) {
  const std::string backup = folder / "backup.tarsil", mine = fileOf("ben");
  as("ben");
  application.saveDocument(*ben, mine);
  fs::remove(mine + ".ids");
  // Copied before Ben makes his level, so that the backup, once it is put back, knows nothing of
  // the id he was given.
  fs::copy_file(central, backup);
  const ElementId bens = newLevel(*ben);
  application.saveDocument(*ben, mine);
  application.closeDocument(*ben);
  fs::remove(mine + ".ids");
  fs::copy_file(backup, central, fs::copy_options::overwrite_existing);
  as("carla");
  ADocument& carlas = application.openDocument(central);
  // Now one id stands for two different levels, Ben's and Carla's. So his synchronisation has to
  // throw below, instead of taking one for the other.
  EXPECT_EQ(newLevel(carlas), bens) << "the backup gives the same ids";
  EXPECT_EQ(synchronize(carlas, {}).err, Err::None);
  ben = &open("ben");
  EXPECT_THROW(synchronize(*ben, {}), LostCentralFile);
}

}  // namespace
