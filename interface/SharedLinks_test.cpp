// Two people at one model: one deletes what an element names, the other copies that element or changes it. A case for
// each field that names others, in a building that has one of everything; each in a process of its own, in all orders
// of who begins and who gives first.
//   ROUNDS=25 interface_tests --gtest_filter='SharedLinks*'     all of them
//   CASE='VWall.typeId WallType' …                               those alone that are called so
#include <filesystem>
#include <iostream>
#include "engine/application/ApplicationOptions.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/documentFile/rows.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"
#include "foundation/apart.h"
#include "interface/testing/deeds.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Ids are kept, not pointers to elements, because user and used are looked up again in either
// model after edits and syncs.
struct Case {
  std::string name;
  ElementId user, used;
  const eng::Field* field;
  bool isCopied;
};

struct SharedLinks : testing::Test {
  const std::string folder = testing::TempDir() + "shared-links-" + std::to_string(getpid());
  Doer d{"Default"};
  eng::ADocument* models[2];  // of who uses it, and of who deletes

  void SetUp() override {
    std::filesystem::create_directories(folder);
    for (const Subject* subject : Subject::all()) {
      d.returnToFirstPlot();
      for (int i = 0; i < 2; ++i) try {
          d.changed([&] { subject->add(d); });
        } catch (const Exceptions::ApplicationException&) {}
    }
    models[0] = &d.document->native();
    // Both people share one host with one user name, so it is switched before each step: anna
    // shares the model, ben opens it.
    as(0);
    ASSERT_EQ(eng::share(*models[0], folder + "/central.tarsil"), eng::Err::None);
    as(1);
    models[1] = &d.host.openDocument(folder + "/central.tarsil");
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
  void as(int who) { d.host.service<eng::ApplicationOptions>().userName = who ? "ben" : "anna"; }

  static bool namesNothing(const eng::Field& f) {  // that it could miss
    return f.role().spares;
  }
  // Walks the id fields of anna's shared elements, so the cases follow from what the building
  // holds. The map sorts them by name, so the thinning in the test does not hang on the order of
  // elements.
  std::vector<Case> cases() {
    std::map<std::string, Case> all;
    models[0]->elements().each([&](const eng::Element& e) {
      if (eng::isPersonal(e)) return;
      for (const eng::Field& f : e.getRuntimeClass().links)
        if (!namesNothing(f))
          f.eachId(e, [&](ElementId id) {
            const eng::Element* used = models[0]->find(id);
            if (!used || eng::isPersonal(*used)) return;
            const std::string name = e.getRuntimeClass().name + '.' + f.name + ' ' + used->getRuntimeClass().name;
            for (const bool isCopied : {false, true}) {
              if (isCopied && eng::ElementTransformUtils::whyNotRepeated(*models[0], {e.id()})) continue;
              // The first pair found wins: a second wall with a type adds nothing to "VWall.typeId
              // WallType, copied".
              all.try_emplace(name + (isCopied ? ", copied" : ", changed"), Case{"", e.id(), id, &f, isCopied});
            }
          });
    });
    std::vector<Case> list;
    for (auto& [name, c] : all) list.push_back(c), list.back().name = name;
    return list;
  }

  // Tells whether f took effect. False means that it was refused and rolled back, or that the
  // commit did not end as Committed; exceptions of another kind go on to the caller.
  template<class F> bool change(int who, F f) {
    as(who);
    eng::Transaction t(*models[who], "change");
    t.start();
    try {
      f(*models[who]);
    } catch (const Exceptions::ApplicationException&) { return t.rollBack(), false; }
    return t.commit() == TransactionStatus::Committed;
  }
  void sync(int who) {
    as(who);
    eng::PartitionsSTCOptions options;
    options.relinquishBorrowedElements = true;
    if (eng::synchronize(*models[who], options).err != eng::Err::None) throw std::runtime_error("not synchronised");
  }
  // The text is the class name, a space and the written fields; play cuts at that first space to
  // name the class.
  static std::map<ElementId, std::string> sharedFields(const eng::ADocument& model) {
    std::map<ElementId, std::string> all;
    model.elements().each([&](const eng::Element& e) {
      if (eng::isPersonal(e)) return;
      Vantrel::Writer w;
      eng::writeFields(e, w);
      all[e.id()] = e.getRuntimeClass().name + ' ' + w.bytes();
    });
    return all;
  }
  static bool names(const eng::ADocument& model, ElementId user, const eng::Field& f, ElementId used) {
    const eng::Element* e = model.find(user);
    bool is = false;
    if (e) f.eachId(*e, [&](ElementId id) { is |= id == used; });
    return is;
  }

  // What is wrong; empty: nothing, or it cannot be done.
  std::string play(const Case& c, bool deletesFirst, bool givesFirst) {
    // For a copy this becomes the id of the copy, so the later checks ask the copy and not its
    // original.
    ElementId made = c.user;
    bool isUsed = false, isDeleted = false;
    const auto use = [&] {
      isUsed = change(0, [&](eng::ADocument& m) {
        if (c.isCopied) made = eng::ElementTransformUtils::copyElements(m, {c.user}, XYZ(0, 0, 0) + XYZ(200, 0, 0))[0];
        else m.edit(*m.find(c.user))->pinned = !m.find(c.user)->pinned;
      });
    };
    const auto remove = [&] {
      isDeleted = change(1, [&](eng::ADocument& m) {
        if (!m.canDelete({c.used})) throw Exceptions::InvalidOperationException("It is needed.");
        m.remove({c.used});
      });
    };
    // No sync lies between the two, so neither model has seen the other's edit.
    deletesFirst ? (remove(), use()) : (use(), remove());
    const bool wasNamed = names(*models[0], made, *c.field, c.used);
    if (!isUsed || !isDeleted || !wasNamed) return "";
    const auto started = std::chrono::steady_clock::now();
    // Whoever gives first cannot yet receive what the other gives after him. With anna first the
    // order is anna, ben, anna, ben, and the deletion reaches her in the second round.
    for (int round = 0; round < 2; ++round)
      for (const int who : {givesFirst ? 1 : 0, givesFirst ? 0 : 1}) sync(who);
    if (std::chrono::steady_clock::now() - started > std::chrono::seconds(20)) return "it takes too long";
    const auto one = sharedFields(*models[0]), other = sharedFields(*models[1]);
    for (const auto& [id, fields] : one)
      if (const auto there = other.find(id); there == other.end() || there->second != fields)
        return "two models: " + fields.substr(0, fields.find(' ')) + ' ' + std::string(id.ToString());
    // Anna's elements were all found in ben's model, so another size means that ben has more.
    if (one.size() != other.size()) return "two models: there are more";
    // A copy must survive in either order, a change only if it came before the deletion; otherwise
    // it is enough that both models agree.
    const bool stays = c.isCopied || !deletesFirst;  // he began
    if (stays && !names(*models[0], made, *c.field, c.used))
      return models[0]->find(made) ? "it has lost what it names" : "it is gone";
    return "";
  }
};

TEST_F(SharedLinks, WhatOneUsesIsThereWhoeverDeletesIt) {
  const char* const only = std::getenv("CASE");
  std::map<std::string, int> wrong;
  // rounds(4) at 4 takes one case in 25; at 100 the step is 1, and max holds it there beyond.
  const int step = std::max(1, 100 / Vantrel::rounds(4));
  int number = 0, tried = 0;
  const auto pristine = folder + "/pristine.tarsil";
  std::filesystem::copy_file(folder + "/central.tarsil", pristine);
  for (const Case& c : cases()) {
    // CASE matches any part of a name and switches the thinning off.
    if (only ? c.name.find(only) == std::string::npos : number++ % step != 0) continue;
    // Bit 0 puts the deletion first, bit 1 lets ben sync first: in order 2 anna edits first and
    // ben gives first.
    for (const int order : {0, 1, 2, 3}) {
      // Each has a central model of his own, and nothing that this process has opened.
      const std::string own = folder + "/own.tarsil";
      std::filesystem::remove(own + ".owners");
      std::filesystem::copy_file(pristine, own, std::filesystem::copy_options::overwrite_existing);
      std::cerr << std::flush;
      const std::string ended = Vantrel::apart([&] {
        std::string fault;
        try {
          // Done in the child process, so the parent's models stay as SetUp left them for the next
          // order.
          for (eng::ADocument* m : models) const_cast<std::string&>(eng::LocalCopy::of(*m)->central) = own;
          fault = play(c, order & 1, order & 2);
        } catch (const std::exception& x) { fault = x.what(); }
        if (fault.empty()) return;
        std::cerr << "FAULT " << c.name << ", " << order << ": " << fault << std::endl;
        ::_exit(1);
      });
      ++tried;
      // Orders of a case that end alike share an entry and raise its count.
      if (!ended.empty()) ++wrong[c.name + ": " + ended];
    }
  }
  std::string all;
  for (const auto& [name, count] : wrong) all += "\n" + name + " " + std::to_string(count);
  EXPECT_TRUE(wrong.empty()) << wrong.size() << " of " << tried / 4 << all;
}
}  // namespace
