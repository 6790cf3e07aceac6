// Beams, columns and trusses of IFC files: they can be worked on as those that were drawn here.
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/JoistSystem.h"
#include "engine/framing/TrussElement.h"
#include "engine/openings/openings.h"
#include "engine/solids/extent.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/Truss.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Writes small IFC files, opens them through the application, and checks the family instances,
// trusses and beam systems that come of them. write() turns a list of Drawn into steel.ifc and
// returns its path; members() gathers the instances of whichever document is open. Tests that loop
// over rounds export that document as again.ifc and open it in place of the old one, so the later
// round sees what was written and read back. Files are in metres and the model in feet, hence the
// many factors of 0.3048.
struct MembersFromIFC : TestModel {
  using Vec = eng::geo::Vec;
  // The process number keeps test processes that run at once out of each other's files. The
  // destructor removes the folder with all that is in it.
  const std::string folder = testing::TempDir() + "membersFromIFC" + std::to_string(getpid()) + "/";
  MembersFromIFC() { std::filesystem::create_directories(folder); }
  ~MembersFromIFC() { std::filesystem::remove_all(folder); }

  // In metres: profiles of steel that no library has, drawn out along members of these places, which are called so.
  struct Drawn {
    // The entity is the IFC class, and type has the form "Family:Type", whose first part the tests
    // expect as the name of the family. Whatever is in more goes right behind the eighth
    // attribute, so it must be empty or begin with a comma.
    const char *entity, *more, *type;
    Vec from, to;
    // 0 leaves the body whole. Any other number must be that of an entity given in the second
    // argument of write(); its coordinates are the member's own, with z running along it from its
    // start.
    int less = 0;  // number of the solid that is cut off
  };
  // Depth 0.2, width 0.1, thickness 0.01: the area is 0.2 * 0.01 + 0.09 * 0.01 = 0.0029 square
  // metres, the number from which the tests work out their volumes.
  static constexpr const char* kAngle = "IFCLSHAPEPROFILEDEF(.AREA.,'L',#2,0.2,0.1,0.01,$,$,$,$,$)";
  // Numbers 1 to 4 are taken by what members share, and those from 100 up by the members
  // themselves, so entities in more must keep clear of both. A whole member takes nine numbers,
  // one that is cut takes ten; the first is #108, and the next ones #117, #126 and so on as long
  // as none is cut. Tests refer to members by these numbers. Each call overwrites the file of the
  // last.
  std::string write(std::initializer_list<Drawn> members, const std::string& more = "",
                    const std::string& profile = kAngle) {
    std::ostringstream out;
    out << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
           "#1=IFCCARTESIANPOINT((0.,0.));#2=IFCAXIS2PLACEMENT2D(#1,$);#3=IFCDIRECTION((0.,0.,1.));\n"
           "#4="
        << profile << ";\n";
    int n = 100;
    for (const Drawn& m : members) {
      // The x axis of the profile. For a level member it is horizontal and square to its way:
      // along (1,0,0) it is (0,1,0), so that the depth of the profile stands upright. Near the
      // vertical this product would shrink to nothing, so the x axis of the world takes its place.
      const Vec way = unit(m.to - m.from), aside = std::abs(way.z) > 0.9 ? Vec{1, 0, 0} : cross({0, 0, 1}, way);
      // Writes one point or direction and returns its number, moving n on. Reals in such a file
      // need a decimal point, which std::fixed ensures; it stays set on the stream, so the length
      // of the extrusion gets one too.
      const auto write = [&](const char* entity, Vec p) {
        out << "#" << n << "=" << entity << "((" << std::fixed << p.x << "," << p.y << "," << p.z << "));\n";
        return n++;
      };
      // Declarators are worked off from left to right, so these take three numbers in a row.
      const int at = write("IFCCARTESIANPOINT", m.from), z = write("IFCDIRECTION", way),
                x = write("IFCDIRECTION", aside);
      // For the first member n is 103 here: 103 and 104 place it, 105 is its solid, 106 and 107
      // its shape, and 108 the member. If something is cut off, the shape names 109 instead of
      // 105, which is written just below.
      out << "#" << n << "=IFCAXIS2PLACEMENT3D(#" << at << ",#" << z << ",#" << x << ");#" << n + 1
          << "=IFCLOCALPLACEMENT($,#" << n << ");#" << n + 2 << "=IFCEXTRUDEDAREASOLID(#4,$,#3,"
          << distance(m.from, m.to) << ");#" << n + 3 << "=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#"
          << (m.less ? n + 6 : n + 2) << "));#" << n + 4 << "=IFCPRODUCTDEFINITIONSHAPE($,$,(#" << n + 3 << "));#"
          << n + 5 << "=" << m.entity << "('0000000000000000000" << n + 5 << "',$,$,$,'" << m.type << "',#" << n + 1
          << ",#" << n + 4 << ",$" << m.more << ");\n";
      n += 6;
      // By now n has moved on by six, so n - 4 is the solid from above: 109 - 4 = 105. The number
      // must be the one that the shape has already named.
      if (m.less) out << "#" << n << "=IFCBOOLEANRESULT(.DIFFERENCE.,#" << n - 4 << ",#" << m.less << ");\n", ++n;
    }
    out << more << "ENDSEC;\nEND-ISO-10303-21;\n";
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before its path is returned.
    std::ofstream(folder + "steel.ifc") << out.str();
    return folder + "steel.ifc";
  }
  // The pointers lead into the document that is open now, so tests ask again after they have
  // opened another.
  std::vector<const eng::FamilyInstance*> members() const {
    std::vector<const eng::FamilyInstance*> all;
    document->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
      all.push_back(static_cast<const eng::FamilyInstance*>(&e));
    });
    return all;
  }
};

TEST_F(MembersFromIFC, FollowTheirLengths) {
  document = application->OpenIFCDocument(write({{"IFCBEAM", "", "Angle:200 x 100", {1, 2, 6}, {7, 2, 6}},
                                                 {"IFCBEAM", "", "Angle:200 x 100", {1, 5, 6}, {1, 9, 7}},
                                                 {"IFCCOLUMN", "", "Post:200 x 100", {3, 3, 0}, {3, 3, 3}}}));
  // The first round works on the file written above, the second on the export of members that are
  // already twice as long.
  for (int round = 0; round < 2; ++round) {
    const auto all = members();
    ASSERT_EQ(all.size(), 3u);
    // Two beams that name the same type share one symbol, even though they differ in length and
    // slope.
    EXPECT_EQ(all[0]->typeId, all[1]->typeId);
    for (const eng::FamilyInstance* e : all) {
      EXPECT_TRUE(e->document().at<eng::FamilySymbol>(e->typeId).getFamilyName() == (e->top ? "Post" : "Angle"));
      // Both are read before the change, since they serve as the measure for it.
      const double length = *e->getLength(), volume = e->getVolume();
      // The area in square feet is 0.0029 / 0.3048², times the length in feet.
      EXPECT_NEAR(volume, length * 0.0029 / (0.3048 * 0.3048), 0.01 * volume);
      // Makes each member twice as long. A column has a top, which is raised by its length; others
      // have a line, whose end moves from b to 2b - a, so one from 1 to 7 would go on to 13.
      changed([&] {
        const auto own = document->native().edit(*e);
        if (e->top) own->top = eng::TopLevel{e->top->levelId, e->top->offset + length};
        else own->driver = eng::geo::Curve::line(e->driver->from(), e->driver->to() * 2 - e->driver->from());
      });
      EXPECT_NEAR(e->getVolume(), 2 * volume, 1e-6);
    }
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
  }
}

// Two chords and what stands between them: one truss, whose members go with it. Some files have webs that reach into
// their chords.
TEST_F(MembersFromIFC, MakeTrusses) {
  std::string parts;
  // Gives "#108,#117,#126,#135,#144", the numbers that write() hands to five members without cuts.
  for (int i = 0; i < 5; ++i) parts += (i ? ",#" : "#") + std::to_string(108 + 9 * i);
  const std::string whole =
      "#50=IFCELEMENTASSEMBLY('0000000000000000000050',$,$,$,'Girder:Large',$,$,$,$,.TRUSS.);\n"
      "#51=IFCRELAGGREGATES('0000000000000000000051',$,$,$,#50,(" +
      parts + "));\n";
  // With 0.2 the webs stop short of the lines of the chords and are 0.6 m long; with 0 they end on
  // these lines and are 1 m long.
  for (const double gap : {0.2, 0.0}) {
    document = application->OpenIFCDocument(write({{"IFCBEAM", "", "Angle:Chord", {0, 0, 5}, {6, 0, 5}},
                                                   {"IFCBEAM", "", "Angle:Chord", {0, 0, 6}, {6, 0, 6}},
                                                   {"IFCBEAM", "", "Angle:Web", {0, 0, 5 + gap}, {0, 0, 6 - gap}},
                                                   {"IFCBEAM", "", "Angle:Web", {3, 0, 5 + gap}, {3, 0, 6 - gap}},
                                                   {"IFCBEAM", "", "Angle:Web", {6, 0, 5 + gap}, {6, 0, 6 - gap}}},
                                                  whole));
    for (int round = 0; round < 2; ++round) {
      const auto* truss = document->native().only<eng::TrussElement>();
      ASSERT_TRUE(truss) << gap << ", " << round;
      EXPECT_EQ(truss->getBeams().size(), 5u);
      EXPECT_EQ(document->native().at<eng::FamilySymbol>(truss->typeId).getFamilyName(), "Girder");
      double volume = 0;
      for (const eng::FamilyInstance* e : members()) volume += e->getVolume();
      // Chords of 6 m twice, and three webs: 13.8 m of profile for a gap of 0.2 and 15 m for none.
      // Nothing is taken off where webs and chords overlap.
      EXPECT_NEAR(volume * std::pow(0.3048, 3), 0.0029 * (12 + 3 * (1 - 2 * gap)), 1e-4);
      EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
      document = application->OpenIFCDocument(folder + "again.ifc");
    }
  }
}

// Slanted ends, and a flange that makes room for another beam: they stay where the line ends, and go along in a mirror.
TEST_F(MembersFromIFC, KeepHowTheirEndsAreCut) {
  // Both cutters lie in the axes of the member they are applied to. #15 takes what is beyond a
  // slanted plane: z = 2.8 - 0.75 y, so from 2.875 m at the lower edge (y = -0.1) to 2.725 m at
  // the upper one. #23 is a block with y from 0.05 to 0.15 and z from 0 to 0.3, which takes the
  // upper 5 cm of the profile over the first 30 cm.
  const std::string cutters =
      "#10=IFCCARTESIANPOINT((0.,0.,2.8));#11=IFCDIRECTION((0.,0.6,0.8));#12=IFCDIRECTION((1.,0.,0.));\n"
      "#13=IFCAXIS2PLACEMENT3D(#10,#11,#12);#14=IFCPLANE(#13);#15=IFCHALFSPACESOLID(#14,.F.);\n"
      "#20=IFCCARTESIANPOINT((0.,0.1,0.));#21=IFCAXIS2PLACEMENT3D(#20,$,$);\n"
      "#22=IFCRECTANGLEPROFILEDEF(.AREA.,$,#2,0.4,0.1);#23=IFCEXTRUDEDAREASOLID(#22,#21,#3,0.3);\n";
  document = application->OpenIFCDocument(write({{"IFCBEAM", "", "Angle:200 x 100", {1, 2, 6}, {4, 2, 6}, 15},
                                                 {"IFCBEAM", "", "Angle:200 x 100", {1, 5, 6}, {1, 9, 7}, 23},
                                                 {"IFCMEMBER", "", "Angle:200 x 100", {5, 5, 6}, {5, 7, 8}, 15},
                                                 {"IFCCOLUMN", "", "Post:200 x 100", {3, 3, 0}, {3, 3, 3}, 15}},
                                                cutters));
  constexpr double kSection = 0.0029 / (0.3048 * 0.3048);
  for (int round = 0; round < 2; ++round) {
    const auto all = members();
    ASSERT_EQ(all.size(), 4u);
    for (const eng::FamilyInstance* e : all) {
      // Even with a cut body they must come in with a line or a top, as there would be nothing to
      // lengthen otherwise.
      ASSERT_TRUE(e->driver || e->top);
      const double length = *e->getLength(), volume = e->getVolume();
      // The length is that of the line, while the body lacks what was cut off. Least is missing
      // from the third member, which is some 2.83 m long, so that the slanted plane reaches just a
      // part of its section.
      EXPECT_LT(volume, (length - 0.05) * kSection);
      changed([&] {
        const auto own = document->native().edit(*e);
        if (e->top) own->top = eng::TopLevel{e->top->levelId, e->top->offset + length};
        else own->driver = eng::geo::Curve::line(e->driver->from(), e->driver->to() * 2 - e->driver->from());
      });
      // The added piece has the full section: cuts neither grow nor vanish, they move along with
      // the ends.
      EXPECT_NEAR(e->getVolume(), volume + length * kSection, 1e-4);
      const eng::geo::Extent before = e->getExtent();
      // Mirrors at y = 0. As this is exported too, the second round begins with members that are
      // mirrored, and turns them back.
      changed([&] { document->native().edit(*e)->transform({{1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {}}); });
      EXPECT_NEAR(e->getVolume(), volume + length * kSection, 1e-4);
      const eng::geo::Extent after = e->getExtent();
      // The greatest y after the mirror is the least one from before with its sign changed: 1 to 9
      // becomes -9 to -1. x and z stay.
      EXPECT_TRUE(eng::geo::near(after.max, Vec{before.max.x, -before.min.y, before.max.z}, 1e-6));
    }
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
  }
}

TEST_F(MembersFromIFC, FollowArcs) {
  // No Drawn here, since those are straight: the beam comes wholly from the second argument and
  // uses the shared profile #4. It is turned by 1.2 radians about an axis 5 m beside its start,
  // which makes an arc of 5 * 1.2 = 6 m.
  document = application->OpenIFCDocument(
      write({},
            "#50=IFCCARTESIANPOINT((0.,0.,0.));#51=IFCDIRECTION((1.,0.,0.));#52=IFCDIRECTION((0.,1.,0.));\n"
            "#53=IFCAXIS2PLACEMENT3D(#50,#51,#52);#54=IFCCARTESIANPOINT((-5.,0.,0.));#55=IFCAXIS1PLACEMENT(#54,#52);\n"
            "#56=IFCREVOLVEDAREASOLID(#4,#53,#55,1.2);#57=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#56));\n"
            "#58=IFCPRODUCTDEFINITIONSHAPE($,$,(#57));#59=IFCAXIS2PLACEMENT3D(#50,$,$);#60=IFCLOCALPLACEMENT($,#59);\n"
            "#61=IFCBEAM('0000000000000000000061',$,$,$,'Angle:Bent',#60,#58,$);\n"));
  for (int round = 0; round < 2; ++round) {
    ASSERT_EQ(members().size(), 1u);
    const eng::FamilyInstance& beam = *members()[0];
    ASSERT_TRUE(beam.driver);
    EXPECT_EQ(beam.structuralType, eng::StructuralType::Beam);
    EXPECT_NEAR(*beam.getLength() * 0.3048, 6, 1e-4);
    // The centroid of the profile lies about 0.03 m nearer to the axis than its origin, so it
    // travels 4.97 * 1.2 m and the volume is some 0.6 % below 0.0029 * 6. The tolerance of 1 %
    // leaves room for that.
    EXPECT_NEAR(beam.getVolume() * std::pow(0.3048, 3), 0.0029 * 6, 0.0029 * 6 * 0.01);
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
  }
}

// They go on to lay their beams by the same rule, counted from the same side.
TEST_F(MembersFromIFC, LayBeamSystemsAgain) {
  for (const bool isMirrored : {false, true}) {
    document = newProject();
    level = first<Level>();
    changed([&] {
      Ref<FamilySymbol> beam;
      document->LoadFamilySymbol("Steel beam", "6 x 12 in", beam);
      const auto outline = New<CurveArray>();
      // The last corner repeats the first, so four lines close the outline. Its sides are skewed,
      // which makes the beams differ in where they begin depending on the side they are counted
      // from.
      const XYZ corners[]{{500, 0, 0}, {520, 5, 0}, {520, 20, 0}, {500, 15, 0}, {500, 0, 0}};
      for (int i = 0; i < 4; ++i) outline->Append(Line::get_Bound(corners[i], corners[i + 1]));
      document->get_Create()->NewBeamSystem(outline, level)->set_BeamType(beam);
      const auto system = document->native().edit(*document->native().only<eng::JoistSystem>());
      system->layoutRule = eng::BeamLayout::FixedDistance, system->fixedSpacing = 4;
      system->justification = eng::BeamSystemJustifyType::Beginning;
      system->elevation = 2, system->isMirrored = isMirrored;
    });
    // Rounded to thousandths and sorted, so that neither noise nor the order of elements counts.
    // The start of a line stays before its end, so a beam that came back reversed would be
    // noticed.
    const auto lines = [&] {
      std::vector<std::array<double, 6>> all;
      for (const eng::HeldBeam* b : document->native().only<eng::JoistSystem>()->getBeams()) {
        const Vec a = b->driver->from(), c = b->driver->to();
        std::array<double, 6> line{a.x, a.y, a.z, c.x, c.y, c.z};
        for (double& x : line) x = std::round(x * 1000) / 1000;
        all.push_back(line);
      }
      std::ranges::sort(all);
      return all;
    };
    const auto before = lines();
    EXPECT_GT(before.size(), 2u);
    for (int round = 0; round < 2; ++round) {
      EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
      document = application->OpenIFCDocument(folder + "again.ifc");
      ASSERT_TRUE(document->native().only<eng::JoistSystem>()) << isMirrored << ", " << round;
      EXPECT_EQ(lines(), before);
    }
    // Beams alone could have come back in the right places without their system. A smaller spacing
    // shows that the rule itself has survived and still lays beams.
    changed([&] { document->native().edit(*document->native().only<eng::JoistSystem>())->fixedSpacing = 2; });
    EXPECT_GT(lines().size(), before.size() + 2);
  }
}

// In a mitre, and on a chord that is younger than its posts, bodies go on beyond the points where lines meet. Neither
// these points nor the truss may be lost with that.
TEST_F(MembersFromIFC, MeetWhereTheirLinesDo) {
  level = first<Level>();
  const auto load = [&](const char* family, const char* type) {
    Ref<FamilySymbol> symbol;
    document->LoadFamilySymbol(family, type, symbol);
    return symbol;
  };
  std::vector<Ref<Structure::Truss>> trusses;
  changed([&] {
    const auto create = document->get_Create();
    const auto beam = load("Steel tube", "4 in");
    const XYZ corner(500, 30, 24);
    for (const XYZ& end : {corner + XYZ(10, 0, 0), corner + XYZ(0, 10, 0)})
      create->NewFamilyInstance(Line::get_Bound(corner, end), beam, level, Structure::StructuralType::Beam);
    const auto type = as<Structure::TrussType>(load("Flat truss", "Flat truss"));
    for (const double y : {0.0, 10.0}) {
      const XYZ from(500, y, 24);
      const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), from));
      trusses.push_back(create->NewTruss(type, ground, Line::get_Bound(from, from + XYZ(24, 0, 0))));
    }
  });
  changed([&] {
    // A gable as the upper outline of the second truss, with its ridge 6 above its eaves; the
    // empty array is passed for the lower one.
    const auto gable = New<CurveArray>();
    gable->Append(Line::get_Bound({500, 10, 27}, {512, 10, 33}));
    gable->Append(Line::get_Bound({512, 10, 33}, {524, 10, 27}));
    trusses[1]->SetProfile(gable, New<CurveArray>());
    for (const eng::FamilyInstance* e : members()) {
      const Vec way = e->driver->to() - e->driver->from();
      // Skips what runs both along x and upwards, which leaves the level and upright members and
      // the two tubes.
      if (std::abs(way.x * way.z) > 0.01) continue;  // diagonals end at both
      // End 0 belongs to the start of the line and end 1 to its end. Those at the corner of the
      // tubes, or at the upper right corner of the first truss, are made to extend.
      document->native().edit(*e)->ends.change([&](eng::MemberEnds& ends) {
        for (const int end : {0, 1}) {
          const Vec at = end ? e->driver->to() : e->driver->from();
          if (near(at, Vec{500, 30, 24}, 0.1) || near(at, Vec{524, 0, 27}, 0.1))
            ends[end].extending = eng::MemberEnd::Always;
        }
      });
    }
  });
  // Holds the line and the body side by side: if the line were taken from the extended body, its
  // points would change, and if the extension were lost, the volume and the diagonal of the box
  // would.
  const auto shapes = [&] {  // their lines, and how much of them there is
    std::vector<std::array<double, 8>> all;
    for (const eng::FamilyInstance* e : members()) {
      Vec a = e->driver->from(), b = e->driver->to();
      // Puts the lesser point first, so the direction of a line does not matter here.
      if (std::tuple(b.x, b.y, b.z) < std::tuple(a.x, a.y, a.z)) std::swap(a, b);
      const eng::geo::Extent box = e->getExtent();
      std::array<double, 8> shape{a.x, a.y, a.z, b.x, b.y, b.z, e->getVolume() * 10, length(box.max - box.min)};
      // Adding 0.0 turns -0 into 0. They compare as equal, but would look different in a message.
      for (double& x : shape) x = std::round(x * 100) / 100 + 0.0;
      all.push_back(shape);
    }
    std::ranges::sort(all);
    return all;
  };
  const auto before = shapes();
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
    int found = 0;
    document->native().each<eng::TrussElement>([&](const eng::TrussElement&) { ++found; });
    EXPECT_EQ(found, 2);
    EXPECT_EQ(shapes(), before);
  }
}

// A duct leads through a beam, two through a brace that slopes in a mirror, and one through a turned column.
TEST_F(MembersFromIFC, MayHaveHoles) {
  using eng::geo::Frame;
  eng::ADocument& model = document->native();
  changed([&] {
    Ref<FamilySymbol> beam, post;
    document->LoadFamilySymbol("Steel beam", "6 x 12 in", beam);
    document->LoadFamilySymbol("Rectangular concrete column", "12 x 24 in", post);
    const auto typeOf = [](const Ref<FamilySymbol>& s) -> auto& {
      return static_cast<const eng::FamilySymbol&>(s->native());
    };
    const ElementId levelId = first<Level>()->get_Id();
    // Cuts one opening with a rectangle for each place, 1 long and 0.4 high. The plane comes from
    // the placement the member has at this moment, so mirrors and turns must be done before the
    // call. Its first axis runs along the member: that is x of the placement for beams and braces,
    // and z for columns.
    const auto pierce = [&](ElementId id, std::initializer_list<double> places) {
      const eng::geo::Trf at = model.at<eng::FamilyInstance>(id).getTrf();
      const bool isColumn = model.at<eng::FamilyInstance>(id).structuralType == eng::StructuralType::Column;
      const Frame plane = isColumn ? Frame{at.origin, at.z, at.x} : Frame{at.origin, at.x, at.z};
      std::vector<eng::geo::Curve> outline;
      for (const double x : places) {
        const Vec corners[]{plane.at({x, -0.7}), plane.at({x + 1, -0.7}), plane.at({x + 1, -0.3}), plane.at({x, -0.3})};
        for (const eng::geo::Curve& c : eng::geo::CurveLoop::polygon(corners).curves) outline.push_back(c);
      }
      eng::FrameOpening::create(model, model.at<eng::Element>(id), plane, outline);
    };
    const auto add = [&](Vec from, Vec to, eng::StructuralType as) {
      return eng::FamilyInstance::create(model, eng::geo::Curve::line(from, to), typeOf(beam), levelId, as);
    };
    pierce(add({500, 0, 20}, {512, 5, 20}, eng::StructuralType::Beam), {3});
    const ElementId brace = add({500, 20, 20}, {512, 25, 26}, eng::StructuralType::Brace);
    // Mirrored before it is pierced: y from 20 to 25 becomes -20 to -25, and the plane of the
    // holes follows.
    model.edit(model.at<eng::FamilyInstance>(brace))->transform({{1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {}});
    pierce(brace, {3, 6});
    const ElementId column = eng::FamilyInstance::create(model, XYZ(500, 40, 0), typeOf(post), nullptr, levelId,
                                                         eng::StructuralType::Column);
    model.edit(model.at<eng::FamilyInstance>(column))->angle = 1;
    pierce(column, {2});
  });
  // What must stay the same: the name of the type, whether there is still a line or a top, and
  // volume and place, rounded. A hole that was lost or doubled would show in the volume.
  const auto look = [&] {
    std::set<std::tuple<std::string, bool, long, long>> all;
    for (const eng::FamilyInstance* e : members())
      all.emplace(e->document().find(e->typeId)->getName(), e->driver || e->top, std::lround(e->getVolume() * 1000),
                  std::lround(e->getExtent().min.x * 100));
    return all;
  };
  const auto before = look();
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
    EXPECT_EQ(look(), before);
    int holes = 0;
    document->native().each<eng::FrameOpening>([&](const eng::FrameOpening&) { ++holes; });
    // Three openings were made, but that of the brace has two rectangles. Each outline counts as
    // an opening of its own once it was read: 1 + 2 + 1.
    EXPECT_EQ(holes, 4);
  }
}

// One that is twice as deep as wide, in the file a column for each storey.
TEST_F(MembersFromIFC, AreTurnedAsTheyWere) {
  changed([&] {
    eng::ADocument& model = document->native();
    // With the first level these cut the column, which is 25 high, at 10 and 20. Three pieces are
    // expected below.
    for (const double height : {10, 20}) eng::Level::create(model, height);
    Ref<FamilySymbol> type;
    document->LoadFamilySymbol("Rectangular concrete column", "12 x 24 in", type);
    const auto& symbol = static_cast<const eng::FamilySymbol&>(type->native());
    const auto column = model.edit(model.at<eng::FamilyInstance>(eng::FamilyInstance::create(
        model, XYZ(500, 0, 0), symbol, nullptr, first<Level>()->get_Id(), eng::StructuralType::Column)));
    // A quarter turn of a 12 x 24 section looks like an unturned 24 x 12. So the name and the
    // angle are both checked below, as either could be right without the other.
    column->angle = eng::geo::kPi / 2;
    // The top is counted from the column's own level, not from one of the new ones.
    column->top = eng::TopLevel{column->levelId, 25};
  });
  const auto options = New<IFCExportOptions>();
  options->set_WallAndColumnSplitting(true);
  EXPECT_TRUE(document->Export(folder, "again", options));
  document = application->OpenIFCDocument(folder + "again.ifc");
  EXPECT_EQ(members().size(), 3u);
  for (const eng::FamilyInstance* e : members()) {
    EXPECT_EQ(document->native().find(e->typeId)->getName(), "12 x 24 in");
    EXPECT_NEAR(e->angle, eng::geo::kPi / 2, 1e-6);
  }
}

// The file says of what they are, and nothing of their colour.
TEST_F(MembersFromIFC, ConsistOfTheirMaterials) {
  // #108 is the one member that write() makes here; the numbers of the material are far beyond
  // those it uses.
  document = application->OpenIFCDocument(write(
      {{"IFCBEAM", "", "Angle:200 x 100", {1, 2, 6}, {7, 2, 6}}},
      "#9001=IFCMATERIAL('Larch'); #9002=IFCRELASSOCIATESMATERIAL('0000000000000000009002',$,$,$,(#108),#9001);\n"));
  for (int round = 0; round < 2; ++round) {
    ASSERT_EQ(members().size(), 1u);
    const auto quantities = members()[0]->getMaterialQuantities();
    ASSERT_EQ(quantities.size(), 1u);
    EXPECT_EQ(document->native().find(quantities[0].materialId)->getName(), "Larch");
    // One material makes up the whole body, so its share must equal the full volume.
    EXPECT_NEAR(quantities[0].volume, members()[0]->getVolume(), 1e-6);
    // An empty reference here, where other tests pass options.
    EXPECT_TRUE(document->Export(folder, "again", Ref<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
  }
}

// One that the file shows to its ends, where others meet it: a saw cuts it as long as that.
TEST_F(MembersFromIFC, AreSawnAsLongAsTheyAre) {
  document = application->OpenIFCDocument(write({{"IFCBEAM", "", "Angle:200 x 100", {0, 0, 3}, {6, 0, 3}},
                                                 {"IFCBEAM", "", "Angle:200 x 100", {3, 0, 3}, {3, 5, 3}}}));
  // Volume over section gives the length of the body itself: about 19.7 feet for the beam of 6 m.
  // The cut length must agree, also for the beam that starts at the middle of the other.
  for (const eng::FamilyInstance* e : members())
    EXPECT_NEAR(*e->getCutLength(), e->getVolume() / (0.0029 / (0.3048 * 0.3048)), 0.02);
}

// Round ones, and rolled ones with their fillets: files and models have other chords for these.
TEST_F(MembersFromIFC, HaveLengthsWhateverTheirSections) {
  std::vector<std::string> profiles;
  for (const char* const size : {"0.021,0.0026", "0.0445,0.0036", "0.0841,0.005", "0.1225,0.0063", "0.25,0.008"})
    profiles.push_back("IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,'CHS',#2," + std::string(size) + ")");
  for (const char* const size :
       {"0.1,0.2,0.0056,0.0085,0.012", "0.2,0.2,0.009,0.015,0.018", "0.3,0.9,0.0185,0.035,0.03"})
    profiles.push_back("IFCISHAPEPROFILEDEF(.AREA.,'I',#2," + std::string(size) + ")");
  profiles.push_back("IFCCIRCLEPROFILEDEF(.AREA.,'Rod',#2,0.03)");
  profiles.push_back("IFCRECTANGLEHOLLOWPROFILEDEF(.AREA.,'RHS',#2,0.1,0.2,0.008,0.008,0.016)");
  for (const std::string& profile : profiles) {
    SCOPED_TRACE(profile);
    // All three are 4 m long; the sloping one goes 3.2 along and 2.4 up, and 3.2² + 2.4² = 4².
    document = application->OpenIFCDocument(write({{"IFCBEAM", "", "Steel:Any", {1, 2, 6}, {5, 2, 6}},
                                                   {"IFCMEMBER", "", "Steel:Any", {1, 5, 6}, {4.2, 5, 8.4}},
                                                   {"IFCCOLUMN", "", "Steel:Any", {3, 8, 0}, {3, 8, 4}}},
                                                  "", profile));
    for (int round = 0; round < 2; ++round) {
      const auto all = members();
      ASSERT_EQ(all.size(), 3u);
      for (const eng::FamilyInstance* e : all) {
        // Exactly one of the two: a line for the beam and the sloping member, a top for the
        // column.
        EXPECT_EQ(bool(e->driver), !e->top);
        // A missing length counts as 0, so it fails the check instead of being read from an empty
        // optional.
        EXPECT_NEAR(e->getLength().value_or(0) * 0.3048, 4, 1e-4);
      }
      EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
      document = application->OpenIFCDocument(folder + "again.ifc");
    }
  }
}

// Rectangles on an arc go out as their plans; also half a circle.
TEST_F(MembersFromIFC, AreBentAsTheyWere) {
  changed([&] {
    eng::ADocument& model = document->native();
    double y = 0;
    for (const auto& [family, name] : {std::pair("Steel beam", "6 x 12 in"), {"Steel tube", "4 in"}}) {
      Ref<FamilySymbol> type;
      document->LoadFamilySymbol(family, name, type);
      for (const double radius : {6.0, 15.0, 40.0})
        for (const double angle : {0.3, 1.2, eng::geo::kPi})
          eng::FamilyInstance::create(
              model, eng::geo::Curve::arc({{500, y += 100, 12}, {0, 1, 0}, {-1, 0, 0}}, radius, 0, angle),
              static_cast<const eng::FamilySymbol&>(type->native()), first<Level>()->get_Id(),
              eng::StructuralType::Beam);
    }
  });
  // A multiset, since both types come in the same nine lengths, radius times angle from 6 * 0.3 =
  // 1.8 up to 40π; a set would fold the 18 beams into nine.
  const auto lengths = [&] {
    std::multiset<double> all;
    for (const eng::FamilyInstance* e : members()) all.insert(std::round(e->getLength().value_or(0) * 1000) / 1000);
    return all;
  };
  const auto before = lengths();
  ASSERT_EQ(before.size(), 18u);
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "again.ifc");
    EXPECT_EQ(lengths(), before);
  }
}
