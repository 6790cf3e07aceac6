// Files whose digest is right and whose values are not, as somebody may send them: each value of each class in turn.
// Whoever opens one, draws, exports and saves it has a model or an answer, in some seconds and with some memory.
//   SEED=7 interface_tests --gtest_filter='Forged*'      the file of that number alone
//   ROUNDS=50 interface_tests --gtest_filter='Forged*'   so many times as many
//   FIELD=height                                         this field alone, and each value in a file of its own
#include <map>
#include "engine/documentFile/DocumentFile.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/views/Page.h"
#include "foundation/apart.h"
#include "interface/testing/deeds.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Tarsil;

namespace {

struct Forged {
  DB::ElementId id;
  const eng::Field* field;
  std::string bytes, what;
};

// Numbers that no program has written there. Which of them a place holds is known to its field alone.
std::string forge(std::string bytes, DB::ElementId own, DB::ElementId other, std::mt19937& random) {
  static constexpr double doubles[]{5000, 1e308, -1e17, 1e-12, -1, 0};
  const std::int32_t ints[]{5000, INT32_MIN, INT32_MAX, -1, 0, own.get_IntegerValue(), other.get_IntegerValue()};
  const auto put = [&](const auto& number) {
    if (bytes.size() < sizeof number) return;
    std::memcpy(&bytes[random() % (bytes.size() - sizeof number + 1)], &number, sizeof number);
  };
  if (bytes.size() >= sizeof(double) && random() % 3) put(doubles[random() % std::size(doubles)]);
  else if (bytes.size() >= sizeof(int)) put(ints[random() % std::size(ints)]);
  else if (!bytes.empty()) bytes[random() % bytes.size()] = char(random());
  return bytes;
}

const char* const onlyField = std::getenv("FIELD");

// All that a good file could say there: the field reads it.
std::vector<Forged> allForgeries(const eng::ADocument& document, std::mt19937& random, int each) {
  std::vector<Forged> all;
  std::map<std::string, std::vector<const eng::Element*>> byClass;  // by names: each run has the same forgeries
  std::vector<DB::ElementId> anybody;
  document.elements().each([&](const eng::Element& e) {
    byClass[e.getRuntimeClass().name].push_back(&e);
    anybody.push_back(e.id());
  });
  for (const auto& [name, elements] : byClass)
    for (const eng::Field& f : elements[0]->getRuntimeClass().fields)
      for (int i = 0; i < each && (!onlyField || std::string_view(f.name) == onlyField); ++i) {
        const eng::Element& e = *elements[random() % elements.size()];
        Writer written;
        f.type->write(f.of(e), written);
        const std::string bytes = forge(written.bytes(), e.id(),
                                        anybody[std::size_t(i + 7919 * f.offset) % anybody.size()], random);
        const Owner<eng::Element> trial = eng::ARuntimeClass::copyOf(e);
        try {
          Reader reader(bytes);
          f.type->read(f.of(*trial), reader);
        } catch (const std::exception&) { continue; }
        if (!f.equal(*trial, e)) {
          std::string to;
          f.eachId(*trial, [&](DB::ElementId id) { to += " " + id.ToString(); });
          all.push_back({e.id(), &f, bytes,
                         name + '.' + f.name + " of " + e.id().ToString() + (to.empty() ? "" : ", leads to" + to)});
        }
      }
  std::shuffle(all.begin(), all.end(), random);
  return all;
}

void write(eng::ADocument& document, const std::string& path, std::span<const Forged> forgeries) {
  std::vector<std::string> before;
  const auto set = [&](const Forged& forged, const std::string& bytes) {
    Reader reader(bytes);
    forged.field->type->read(forged.field->of(const_cast<eng::Element&>(*document.find(forged.id))), reader);
  };
  for (const Forged& f : forgeries) {
    Writer written;
    f.field->type->write(f.field->of(*document.find(f.id)), written);
    before.push_back(written.bytes());
    set(f, f.bytes);
  }
  eng::DocumentFile::save(document, path);
  for (std::size_t i = forgeries.size(); i-- > 0;) set(forgeries[i], before[i]);
}

void use(eng::TarsilApplication& application, const std::string& path) {
  const auto attempt = [](auto step) {
    try {
      step();
    } catch (const std::exception&) {}  // it says why not
  };
  attempt([&] {
    eng::ADocument& document = application.openDocument(path);
    document.elements().each(eng::classOf<eng::DBView>(), [&](const eng::Element& e) {
      attempt([&] { draw(takePage(static_cast<const eng::DBView&>(e)), 30); });
    });
    attempt([&] { exportIFC(document, path + ".ifc", {}); });
    attempt([&] {
      eng::Transaction t(document, "Change");
      t.start();
      document.elements().each(eng::classOf<eng::Level>(), [&](const eng::Element& e) {
        document.edit(static_cast<const eng::Level&>(e))->elevation += 1;
      });
      t.commit();
    });
    attempt([&] { application.saveDocument(document, path); });
  });
}

}  // namespace

TEST(ForgedFiles, AreOpenedDrawnExportedAndSaved) {
  const std::size_t kInOneFile = onlyField ? 1 : 100;
  const std::string path = testing::TempDir() + "forged-" + std::to_string(getpid()) + ".tarsil";
  Doer d;
  for (const Subject* subject : Subject::all()) {
    d.returnToFirstPlot();
    try {
      d.changed([&] { subject->add(d); });
    } catch (const Exceptions::ApplicationException&) {}
  }
  eng::ADocument& document = d.document->native();
  const char* const only = std::getenv("SEED");
  std::mt19937 random(only ? std::atoi(only) : 1);
  std::vector<Forged> all = allForgeries(document, random, only ? 1 : rounds(1));
  constexpr std::ptrdiff_t kFew = 200;  // what a sanitized run of all tests has time for
  if (!only && rounds(10) < 10) {
    std::shuffle(all.begin(), all.end(), random);
    all.erase(all.begin() + std::min(kFew, std::ssize(all)), all.end());
  }
  const auto fails = [&](std::span<const Forged> some) {
    write(document, path, some);
    return apart([&] { use(d.host, path); });
  };
  for (std::size_t at = 0; at < all.size(); at += kInOneFile) {
    std::vector<Forged> some(all.begin() + std::ptrdiff_t(at),
                             all.begin() + std::ptrdiff_t(std::min(at + kInOneFile, all.size())));
    std::string how = fails(some);
    if (how.empty()) continue;
    for (std::size_t step = some.size() / 2; step > 0; step /= 2)  // which of them it takes
      for (std::size_t i = 0; i < some.size() && some.size() > step;) {
        std::vector<Forged> less = some;
        less.erase(less.begin() + std::ptrdiff_t(i), less.begin() + std::ptrdiff_t(std::min(i + step, some.size())));
        const std::string still = fails(less);
        if (still.empty()) i += step;
        else some = std::move(less), how = still;
      }
    std::string which;
    for (const Forged& f : some) which += "\n  " + f.what;
    ADD_FAILURE() << how << ":" << which;
  }
  for (const char* end : {"", ".ifc"}) std::filesystem::remove(path + end);
}
