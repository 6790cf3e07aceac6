// Placeholders, insulation, trays and the settings of pipes.
#include <random>
#include "engine/networks/insulation.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/DB/networks/MEPSize.h"
#include "interface/DB/networks/PipeInsulation.h"
#include "interface/DB/networks/PipeSettings.h"
#include "interface/DB/networks/PlumbingUtils.h"
#include "interface/testing/networkModel.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using namespace Vantrel::Tarsil::DB::Plumbing;

// The tests that convert follow one path: sketch() draws lines of the type "Steel 40",
// PlumbingUtils joins them, ConvertPipePlaceholders makes them real, and the counts of pipes,
// fittings and open joints tell whether the joints held. Tests that take an elbow, tee or cross
// away do so on that same type by its name, so sketch() has to go on using it.
struct Placeholders : NetworkModel {
  Ref<Pipe> sketch(const XYZ& from, const XYZ& to) const {
    return Pipe::CreatePlaceholder(document, named<PipeType>("Steel 40")->get_Id(), level->get_Id(), from, to);
  }
};

// The branch stops one foot short of the main, and main and last run both miss their corner at
// (31, 0) by a foot. So the joins must draw lines on before there is anything to convert.
TEST_F(Placeholders, BecomeRunsWithFittings) {
  const auto [main, branch, last] = changed([&] {
    const auto a = sketch({0, 0, 3}, {30, 0, 3}), b = sketch({10, 8, 3}, {10, 1, 3}),
               c = sketch({31, 1, 3}, {31, 20, 3});
    EXPECT_TRUE(a->get_IsPlaceholder());
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtTee(document, a->get_Id(), b->get_Id()));
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtElbow(document, a->get_Id(), c->get_Id()));
    // The same two lines once more: they are joined already, which gives false and no second
    // joint.
    EXPECT_FALSE(PlumbingUtils::ConnectPipePlaceholdersAtElbow(document, a->get_Id(), c->get_Id()));
    return std::tuple(a, b, c);
  });
  // The main was drawn to x = 30 and now reaches the line of the last run at x = 31.
  EXPECT_NEAR(at(main, 1).get_X(), 31, 1e-9);
  EXPECT_EQ(openJoints(), 0);
  // The main is named twice in the list. It must still be converted once: cut in two by the tee,
  // it gives 2 pipes, and the branch and the last run give 1 each, so 4 ids and not 6. The
  // fittings are the tee and the elbow.
  const auto made = changed([&, main = main, branch = branch, last = last] {
    return PlumbingUtils::ConvertPipePlaceholders(document,
                                                  {main->get_Id(), branch->get_Id(), last->get_Id(), main->get_Id()});
  });
  EXPECT_EQ(made.size(), 4u);
  EXPECT_EQ(fittings().size(), 2u);
  for (const ElementId id : made) EXPECT_FALSE(as<Pipe>(document->get_Element(id))->get_IsPlaceholder());
  EXPECT_EQ(openJoints(), 0);
  // One undo takes back the whole conversion, fittings included, but not the sketching, which was
  // a change of its own. The handle on the main stays good through both.
  document->native().undo();
  EXPECT_TRUE(main->get_IsPlaceholder());
  EXPECT_TRUE(fittings().empty());
}

// Where the type names no elbow, the runs become real all the same, and a warning names their corner.
TEST_F(Placeholders, BecomeRunsAlsoWithoutFittings) {
  changed([&] { named<PipeType>("Steel 40")->set_Elbow(nullptr); });
  const auto [a, b] = changed([&] {
    const auto first = sketch({0, 0, 3}, {30, 0, 3}), next = sketch({31, 1, 3}, {31, 20, 3});
    PlumbingUtils::ConnectPipePlaceholdersAtElbow(document, first->get_Id(), next->get_Id());
    return std::pair(first, next);
  });
  // The ids come back for both runs although the corner could not be made. The warning has to name
  // exactly these two, in this order, as the vectors are compared whole.
  const Warnings all = warningsAfter(document, [&, a = a, b = b] {
    EXPECT_EQ(PlumbingUtils::ConvertPipePlaceholders(document, {a->get_Id(), b->get_Id()}).size(), 2u);
  });
  const std::vector<ElementId> both{a->get_Id(), b->get_Id()};
  EXPECT_TRUE(std::ranges::any_of(all, [&](const auto& w) { return w.second == both; }));
  EXPECT_FALSE(a->get_IsPlaceholder());
  EXPECT_GT(end(a, 1)->get_AllRefs()->get_Size(), 0) << "they are still joined";
  // Asked for directly, the missing elbow is an exception, where the conversion made do with a
  // warning.
  changed([&] {
    const auto failed = [&] { create->NewElbowFitting(end(a, 0), end(pipe({0, 0, 3}, {0, 9, 3}), 0)); };
    EXPECT_EQ(thrownBy<InvalidOperationException>(failed).get_Message(), "failed to insert elbow.");
  });
}

// From a main, one square, one that leans, two that face each other.
TEST_F(Placeholders, BecomeAMainWithItsBranches) {
  // The leaning branch goes from (20, 8) to (13, 1), so drawn on it meets the main at (12, 0). The
  // two at x = 30 end one foot on either side of the main and share one cross.
  const auto all = changed([&] {
    const auto main = sketch({0, 0, 3}, {40, 0, 3});
    const std::vector<Ref<Pipe>> branches{sketch({5, 8, 3}, {5, 1, 3}), sketch({20, 8, 3}, {13, 1, 3}),
                                          sketch({30, 8, 3}, {30, 1, 3}), sketch({30, -8, 3}, {30, -1, 3})};
    std::vector<ElementId> ids{main->get_Id()};
    for (const auto& branch : branches) ids.push_back(branch->get_Id());
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtTee(document, ids[0], ids[1]));
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtTee(document, ids[0], ids[2]));
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtCross(document, ids[0], ids[3], ids[4]));
    return ids;
  });
  std::vector<ElementId> made;
  EXPECT_TRUE(warningsAfter(document, [&] { made = PlumbingUtils::ConvertPipePlaceholders(document, all); }).empty());
  // The square tee at x = 5 and the cross at x = 30 cut the main into 3 pipes, and with the 4
  // branches that makes 7. The leaning branch has a fitting too, the third, but it leaves the main
  // whole.
  EXPECT_EQ(made.size(), 7u);
  double length = 0;  // of the main
  // The main is the line that runs along x, so its pieces are those with the same y at both ends.
  // The branches all change their y. Tee and cross each take 0.75 feet to both sides of their
  // middle, which leaves 40 - 1.5 - 1.5 = 37.
  for (const ElementId id : made)
    if (const auto pipe = as<Pipe>(document->get_Element(id)); at(pipe, 0).get_Y() == at(pipe, 1).get_Y())
      length += at(pipe, 0).DistanceTo(at(pipe, 1));
  EXPECT_NEAR(length, 40 - 2 * 0.75 - 2 * 0.75, 1e-6) << "but for the tee and the cross";
  EXPECT_EQ(fittings().size(), 3u);
  EXPECT_EQ(openJoints(), 0);
}

// Lines that cross each other, joined and converted by the ids with which they were drawn, in any order.
TEST_F(Placeholders, BecomeAGrid) {
  using Join = bool (*)(const Ref<Document>&, ElementId, ElementId);
  // The function type picks the overload with two ids. Without it the name alone would be
  // ambiguous, as there are others for three ids and for connectors.
  constexpr Join cross = PlumbingUtils::ConnectPipePlaceholdersAtCross;
  // A fixed seed, so that a failure comes again in the same round with the same order.
  std::mt19937 random(1);
  // The larger grids are drawn four times over, since direction, order and roles of the lines
  // differ by chance from round to round.
  for (const int count : {1, 2, 2, 2, 2, 3, 3, 3, 3}) {
    std::vector<ElementId> ids;
    std::vector<std::pair<int, int>> pairs;
    changed([&] {
      for (const bool isAcross : {false, true})
        for (int i = 0; i < count; ++i) {
          // Lines lie 10 feet apart and stick out at both ends. With a count of 2 they run from -5
          // to 20 and cross at 0 and 10, so a line never ends in a crossing. Those across are the
          // same lines with x and y exchanged.
          XYZ from(-5, 10 * i, 3), to(10 * count, 10 * i, 3);
          if (isAcross) from = {from.get_Y(), from.get_X(), 3}, to = {to.get_Y(), to.get_X(), 3};
          if (random() % 2) std::swap(from, to);
          ids.push_back(sketch(from, to)->get_Id());
          PipeInsulation::Create(document, ids.back(), first<PipeInsulationType>()->get_Id(), 0.1);
        }
      // The first count ids lie along x, the others across. Each line of the one kind is paired
      // with each of the other, and either may be named first.
      for (int a = 0; a < count; ++a)
        for (int b = count; b < 2 * count; ++b) pairs.push_back(random() % 2 ? std::pair(a, b) : std::pair(b, a));
      std::ranges::shuffle(pairs, random);
      for (const auto& [main, other] : pairs) EXPECT_TRUE(cross(document, ids[main], ids[other])) << count;
    });
    std::vector<ElementId> made;
    const Warnings all = warningsAfter(document, [&] { made = PlumbingUtils::ConvertPipePlaceholders(document, ids); });
    EXPECT_TRUE(all.empty()) << count;
    // Each of the 2 * count lines is cut by count crosses into count + 1 pipes. For a count of 3
    // that is 6 * 4 = 24 pipes and 3 * 3 = 9 crosses.
    EXPECT_EQ(int(made.size()), 2 * count * (count + 1));
    // The insulation was laid around the uncut placeholder. After the cutting, each piece must
    // have exactly one of its own.
    for (const ElementId id : made) EXPECT_EQ(InsulationLiningBase::GetInsulationIds(document, id).size(), 1u);
    EXPECT_EQ(int(fittings().size()), count * count);
    EXPECT_EQ(openJoints(), 0);
    // This looks at all pipes of the document and not just at the ids returned, so a placeholder
    // left behind unreported is found as well.
    for (const auto& pipe : New<FilteredElementCollector>(document)->OfClass<Pipe>())
      EXPECT_FALSE(as<Pipe>(pipe)->get_IsPlaceholder()) << count;
    // The next round draws in the same place and counts over the whole document, so nothing of
    // this one may remain.
    changed([&] {
      for (const ElementId id : made) document->Delete(id);
      for (const auto& e : fittings()) document->Delete(e);
    });
  }
}

// A line keeps its id on both sides of what crosses it, also where a cross has come; behind a valve there is another
// one.
TEST_F(Placeholders, GoOnAsOneLineBehindACross) {
  const auto idOf = [&](const XYZ& from, const XYZ& to) { return sketch(from, to)->get_Id(); };
  const auto convert = [&](const std::vector<ElementId>& ids) {
    EXPECT_TRUE(warningsAfter(document, [&] { PlumbingUtils::ConvertPipePlaceholders(document, ids); }).empty());
  };
  const auto isSketched = [&](ElementId id) { return as<Pipe>(document->get_Element(id))->get_IsPlaceholder(); };
  const auto [main, line, behind] = changed([&] {
    const ElementId first = idOf({0, 0, 3}, {40, 0, 3}), crossing = idOf({10, -10, 3}, {10, 30, 3});
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtCross(document, first, crossing));
    const auto valve = put("Pipe valve", {40.5, 0, 3});
    const auto next = sketch({42, 0, 3}, {60, 0, 3});
    // The valve's connector at the smaller x takes the end of the first line, the other one the
    // start of the line behind. The order in which the connectors come does not matter.
    for (const Ref<Connector>& c : valve->get_MEPModel()->get_ConnectorManager()->get_Connectors()) {
      const bool isFirst = c->get_Origin().get_X() < 40.5;
      (isFirst ? end(as<Pipe>(document->get_Element(first)), 1) : end(next, 0))->ConnectTo(c);
    }
    return std::tuple(first, crossing, next->get_Id());
  });
  convert({main});
  // Only the main was asked for. The line that crosses it stays a sketch, though a real cross now
  // sits in its middle, and so does the line behind the valve.
  EXPECT_TRUE(isSketched(line) && isSketched(behind));
  const std::vector<ElementId> others = changed([&, line = line] {
    // A tee at (10, 10), a cross at (10, 20), and corners at (10, 31) and (10, -11), so one beyond
    // each end of the line. All are joined by the one id, which therefore has to stand for the
    // parts on both sides of the real cross.
    const std::vector all{idOf({12, 10, 3}, {25, 10, 3}), idOf({0, 20, 3}, {25, 20, 3}), idOf({9, 31, 3}, {-5, 31, 3}),
                          idOf({9, -11, 3}, {-5, -11, 3})};
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtTee(document, line, all[0]));
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtCross(document, line, all[1]));
    for (const int corner : {2, 3})
      EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtElbow(document, all[corner], line)) << corner;
    return all;
  });
  convert({line});
  // Converting the line does not pull along what is joined to it: those turn real in the next
  // call.
  EXPECT_TRUE(isSketched(others[0]) && isSketched(others[2]));
  convert(others);
  // By family, because the valve is among the fittings too. One cross is from the first conversion
  // and one from the second half.
  std::map<String, int> kinds;
  for (const auto& e : fittings()) ++kinds[e->get_Symbol()->get_Family()->get_Name()];
  EXPECT_EQ(kinds, (std::map<String, int>{{"Pipe cross", 2}, {"Pipe elbow", 2}, {"Pipe tee", 1}, {"Pipe valve", 1}}));
  EXPECT_EQ(openJoints(), 0);
  EXPECT_TRUE(isSketched(behind));
}

// One after the other, by ids that were known before: some have become real with their line meanwhile.
TEST_F(Placeholders, AreConvertedAlsoOneByOne) {
  const auto ids = changed([&] {
    const std::vector all{sketch({0, 0, 3}, {40, 0, 3})->get_Id(), sketch({20, -10, 3}, {20, -1, 3})->get_Id(),
                          sketch({20, 1, 3}, {20, 10, 3})->get_Id()};
    // The main runs through at y = 0, and the two others end one foot before it on either side,
    // facing each other.
    EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtCross(document, all[0], all[1], all[2]));
    return all;
  });
  std::size_t made = 0;
  const Warnings all = warningsAfter(document, [&] {
    // The sum must be 4, the two halves of the main and the two arms. So a pipe that became real
    // with an earlier id is not reported a second time, and its id is still accepted.
    for (const ElementId id : ids) made += PlumbingUtils::ConvertPipePlaceholders(document, {id}).size();
  });
  EXPECT_TRUE(all.empty());
  EXPECT_EQ(made, 4u);
  EXPECT_EQ(fittings().size(), 1u);
  EXPECT_EQ(openJoints(), 0);
}

// Where there is no such fitting, or no room for it, a warning tells so.
TEST_F(Placeholders, StayJoinedWithoutFittings) {
  // Counts the pipe ends in the document that have nothing joined to them. Compared before and
  // after converting, it shows whether a joint was lost without saying which.
  const auto looseEnds = [&] {
    int count = 0;
    for (const auto& e : New<FilteredElementCollector>(document)->OfClass<Pipe>())
      for (const int i : {0, 1}) count += !end(as<Pipe>(e), i)->get_IsConnected();
    return count;
  };
  // The round without room comes first, because the other one takes the fittings off the type and
  // does not put them back.
  for (const bool isTight : {true, false}) {
    const std::vector<ElementId> ids = changed([&] {
      const auto type = named<PipeType>("Steel 40");
      if (!isTight) type->set_Cross(nullptr), type->set_Tee(nullptr), type->set_Tap(nullptr);
      // In the tight round the crossing is at x = 10 and the tee at 10.5, half a foot apart, too
      // little for both fittings. The other round lies 50 feet away, so that the pipes left from
      // the first are not touched.
      const double y = isTight ? 0 : 50;
      const std::vector all{sketch({0, y, 3}, {40, y, 3}), sketch({10, y - 9, 3}, {10, y + 9, 3}),
                            sketch({10.5, y + 1, 3}, {10.5, y + 9, 3})};
      EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtCross(document, all[0]->get_Id(), all[1]->get_Id()));
      EXPECT_TRUE(PlumbingUtils::ConnectPipePlaceholdersAtTee(document, all[0]->get_Id(), all[2]->get_Id()));
      return std::vector{all[0]->get_Id(), all[1]->get_Id(), all[2]->get_Id()};
    });
    // Taken after the joining, so that the ends joined as placeholders are already left out of the
    // count.
    const int before = looseEnds();
    EXPECT_FALSE(warningsAfter(document, [&] { PlumbingUtils::ConvertPipePlaceholders(document, ids); }).empty());
    EXPECT_EQ(looseEnds(), before) << isTight;
  }
}

// The insulation follows its pipe: in size, when the pipe is deleted, and when that is undone.
TEST_F(Placeholders, AreNotWhatInsulationLiesAround) {
  const auto run = changed([&] { return pipe({0, 0, 3}, {10, 0, 3}); });
  const auto around = changed(
      [&] { return PipeInsulation::Create(document, run->get_Id(), first<PipeInsulationType>()->get_Id(), 0.1); });
  EXPECT_EQ(InsulationLiningBase::GetInsulationIds(document, run->get_Id()).size(), 1u);
  const auto outer = [&] { return run->get_Parameter(BuiltInParameter::QYN_PIPE_OUTER_DIAMETER)->AsDouble(); };
  // A thickness of 0.1 lies on both sides, hence 0.2 more than the outer diameter of the pipe. The
  // same must hold after the pipe has grown, without touching the insulation.
  EXPECT_NEAR(around->get_Diameter(), outer() + 0.2, 1e-9);
  changed([&] { end(run, 0)->set_Radius(1.0 / 3); });
  EXPECT_NEAR(around->get_Diameter(), outer() + 0.2, 1e-9);
  // A radius of a third of a foot is a nominal 8 inches, and such a steel pipe measures 8.625
  // inches outside. The insulation goes by the latter.
  EXPECT_NEAR(outer(), 8.625 / 12, 1e-9);
  // Kept apart, since the pipe is gone when its insulation is looked for.
  const ElementId id = run->get_Id();
  changed([&] { document->Delete(run); });
  EXPECT_TRUE(InsulationLiningBase::GetInsulationIds(document, id).empty());
  document->native().undo();
  EXPECT_EQ(InsulationLiningBase::GetInsulationIds(document, run->get_Id()).size(), 1u);
  const auto e = thrownBy<ArgumentNullException>([&] { InsulationLiningBase::GetLiningIds(nullptr, run->get_Id()); });
  EXPECT_EQ(e.get_ParamName(), "document");
  // A fitting can be insulated like a pipe, but has no one diameter to tell, so asking for it
  // throws. A negative thickness, one that is no number and one beyond all measure are refused.
  changed([&] {
    const auto elbow = create->NewElbowFitting(end(run, 1), end(pipe({10, 0, 3}, {10, 9, 3}), 0));
    const auto bent = PipeInsulation::Create(document, elbow->get_Id(), first<PipeInsulationType>()->get_Id(), 0.1);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { bent->get_Diameter(); }).get_Message(),
              "Can not get the profile info.");
    for (const double wrong : {-1.0, std::nan(""), 1e200})
      EXPECT_THROW(bent->set_Thickness(wrong), ArgumentException) << wrong;
  });
}

TEST_F(Placeholders, AreBentAsTheSettingsSay) {
  const auto settings = PipeSettings::GetPipeSettings(document);
  // A right angle in radians divided by 90, as the settings take radians.
  const double degree = std::acos(0.0) / 90;
  // Two pipes that meet at (10, 0), the second turned off by the given angle, with an elbow
  // between them.
  const auto join = [&](double degrees) {
    const double way = degrees * degree;
    const auto a = pipe({0, 0, 3}, {10, 0, 3}), b = pipe({10, 0, 3}, {10 + 9 * std::cos(way), 9 * std::sin(way), 3}, 1);
    return create->NewElbowFitting(end(a, 1), end(b, 0));
  };
  changed([&] {
    // In steps of 45 degrees, 48 is near enough to 45, but 60 is 15 away from it and 30 from 90,
    // so no elbow comes. With a step of 0 any angle will do, and 60 is accepted.
    settings->set_ElbowAngleIncrement(45 * degree);
    EXPECT_TRUE(join(45));
    EXPECT_TRUE(join(48)) << "within the tolerance";
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { join(60); }).get_Message(), "failed to insert elbow.");
    settings->set_ElbowAngleIncrement(0);
    EXPECT_TRUE(join(60));
    settings->set_ConnectorSeparator(" to ");
    settings->set_SizeSuffix(" round");
    // In one line but of different widths, so a transition joins them. Its size text has the
    // suffix after each size and the separator once between them.
    const auto a = pipe({0, 40, 3}, {10, 40, 3}), b = pipe({10, 40, 3}, {20, 40, 3}, 1);
    EXPECT_EQ(create->NewTransitionFitting(end(a, 1), end(b, 0))
                  ->get_Parameter(BuiltInParameter::QYN_CALCULATED_SIZE)
                  ->AsString(),
              String("6\" round to 12\" round"));
  });
  const auto system = first<PipingSystem>();
  changed([&] {
    // Not a number, infinite, far too hot and absolute zero: each has to be refused with the same
    // message.
    for (const double kelvins : {std::nan(""), std::numeric_limits<double>::infinity(), 1e300, 0.0})
      EXPECT_EQ(thrownBy<InvalidOperationException>([&] { system->set_FluidTemperature(kelvins); }).get_Message(),
                "Cannot set the BuiltInParameter QYN_PIPE_FLUID_TEMPERATURE_PARAM.");
  });
}

TEST_F(Placeholders, ShareTheSettingsOfPipes) {
  const auto settings = PipeSettings::GetPipeSettings(document);
  const auto sizes = PipeSizeSettings::GetPipeSizeSettings(document);
  const auto type = named<PipeType>("Copper L");
  changed([&] {
    // The model has 5 slopes to begin with. The second 0.03 is refused and not added, so there are
    // 6.
    settings->AddPipeSlope(0.03);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { settings->AddPipeSlope(0.03); }).get_Message(),
              "Can not add a pipe slope value that was already added.");
    EXPECT_EQ(settings->GetPipeSlopes().size(), 6u);
    EXPECT_EQ(settings->get_SizeSuffix(), String("\u00f8"));
  });
  const ElementId material = type->get_Material()->get_Id(), connection = type->get_ConnectionType()->get_Id(),
                  schedule = type->get_Class()->get_Id();
  const Ref<PipeSizes> copper = sizes->get_Item(material)->get_Item(connection)->get_Item(schedule);
  EXPECT_EQ(copper->get_Count(), 14);
  // Each iterator stands before the first size and keeps its own place. After two steps of the one
  // and one of the other, the smaller diameter at the latter shows both that they are independent
  // and that sizes ascend.
  const auto one = copper->GetPipeSizeIterator(), other = copper->GetPipeSizeIterator();
  EXPECT_TRUE(one->MoveNext() && one->MoveNext() && other->MoveNext());
  EXPECT_LT(other->get_Current()->get_NominalDiameter(), one->get_Current()->get_NominalDiameter());
  changed([&] {
    EXPECT_THROW(sizes->AddSize(material, connection, schedule, New<MEPSize>(0.5 / 12, 0.04, 0.05, true, true)),
                 InvalidOperationException);
    // Once the last size is removed, its table is gone as well: the handle still held on it
    // throws, and the material, left with nothing, is no longer found.
    for (const auto& size : copper->all())
      sizes->RemoveSize(material, connection, schedule, size->get_NominalDiameter());
  });
  EXPECT_THROW(copper->get_Count(), InvalidObjectException);
  EXPECT_FALSE(sizes->get_Item(material));
}

// The first two trays touch at (10, 0) but are not joined, so they are separate runs. What makes
// them one run is the elbow, and deleting it parts them again.
TEST_F(Placeholders, AreNoTraysThatHangTogether) {
  using namespace Electrical;
  const auto tray = [&](const XYZ& from, const XYZ& to) {
    return CableTray::Create(document, named<CableTrayType>("Ladder tray")->get_Id(), from, to, level->get_Id());
  };
  const auto [a, b, c] = changed([&] {
    const auto first = tray({0, 0, 9}, {10, 0, 9}), second = tray({10, 0, 9}, {10, 8, 9});
    return std::tuple(first, second, tray({30, 0, 9}, {40, 0, 9}));
  });
  EXPECT_FALSE(a->get_RunId() == b->get_RunId());
  const auto elbow = changed([&, a = a, b = b] { return create->NewElbowFitting(end(a, 1), end(b, 0)); });
  EXPECT_TRUE(elbow);
  EXPECT_EQ(a->get_RunId(), b->get_RunId());
  const auto run = as<CableTrayRun>(document->get_Element(a->get_RunId()));
  // The run is measured to the corner and not along the fitting: 10 + 8 = 18.
  EXPECT_NEAR(run->get_Length(), 18, 1e-6) << "by the corner of the fitting";
  changed([&] { document->Delete(elbow); });
  EXPECT_FALSE(a->get_RunId() == b->get_RunId());
}

// They meet in the corner, and each draws half of the arc.
TEST_F(Placeholders, AreNoTraysThatBendByThemselves) {
  using namespace Electrical;
  const auto type = named<CableTrayType>("Channel tray");
  const auto [a, b] = changed([&] {
    // With 0 the trays of this type bend by themselves. No fitting comes then, which is why the
    // elbow asked for below is null although the trays do get joined.
    type->get_Parameter(BuiltInParameter::QYN_CABLETRAYCONDUIT_BENDORFITTING)->Set(0);
    type->set_BendMultiplier(2);
    const auto tray = [&](const XYZ& from, const XYZ& to) {
      return CableTray::Create(document, type->get_Id(), from, to, level->get_Id());
    };
    // Both stop a foot short of the corner at (10, 0), and joining them draws both on to it.
    const auto first = tray({0, 0, 9}, {9, 0, 9}), second = tray({10, 1, 9}, {10, 8, 9});
    EXPECT_FALSE(create->NewElbowFitting(end(first, 1), end(second, 0)));
    return std::pair(first, second);
  });
  EXPECT_TRUE(at(a, 1).IsAlmostEqualTo({10, 0, 9}));
  EXPECT_TRUE(at(b, 0).IsAlmostEqualTo({10, 0, 9}));
  EXPECT_EQ(a->get_RunId(), b->get_RunId());
  const auto volumeOf = [](const Ref<CableTray>& tray) { return eng::geo::volumeOf(*tray->native().getGeometry()); };
  // The volume of a straight tray one foot long. Dividing by it turns a volume into a length along
  // the middle of the tray.
  const double sheet = volumeOf(changed([&] {
    return CableTray::Create(document, type->get_Id(), {0, 20, 9}, {1, 20, 9}, level->get_Id());
  }));
  const double quarter = std::acos(0);
  // The arc has a radius of 2, so each straight part loses 2 feet: 8 and 6 remain. The quarter
  // circle adds 2 * 1.5708 = 3.1416, together about 17.14.
  EXPECT_NEAR((volumeOf(a) + volumeOf(b)) / sheet, 10 - 2 + 8 - 2 + 2 * quarter, 1e-6);
  // The joint holds without a fitting: moving one tray takes the end of the other along.
  changed([&, a = a] { document->Move(a, {0, 2, 0}); });
  EXPECT_TRUE(at(b, 0).IsAlmostEqualTo({10, 2, 9}));
  EXPECT_EQ(openJoints(), 0);
}
