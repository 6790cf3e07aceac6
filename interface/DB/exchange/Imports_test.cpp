#include <fstream>
#include "engine/images/RasterImage.h"
#include "engine/images/turnImage.h"
#include "engine/paper/images.h"
#include "engine/paper/paint.h"
#include "engine/views/DBView.h"
#include "engine/views/Page.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"
#include "sources.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct ImportedPictures : TestModel {
  const std::string folder = testing::TempDir() + "pictures" + std::to_string(getpid()) + "/";
  Ref<View> plan = first<View>();
  Transaction open{document, "Import"};
  ImportedPictures() {
    std::filesystem::create_directories(folder);
    open.Start();
  }
  ~ImportedPictures() { std::filesystem::remove_all(folder); }

  std::string write(const char* name, const std::string& bytes) {
    std::ofstream(folder + name, std::ios::binary) << bytes;
    return folder + name;
  }
  // Two inches wide, one high: red on the left, blue on the right.
  std::string picture(const char* name, eng::ImageFormat format) {
    eng::Drawing d;
    d.width = 2 / 12.0, d.height = 1 / 12.0;
    for (const bool right : {false, true}) {
      const double from = right ? d.width / 2 : 0, to = from + d.width / 2;
      const eng::geo::Region half{{{{from, 0}}, {{to, 0}}, {{to, d.height}}, {{from, d.height}}}, {}};
      d.area({.color = right ? 0xFF0000u : 0x0000FFu}, {&half, 1});
    }
    eng::writeImage(folder + name, d, 36, format);
    return folder + name;
  }
  Ref<Element> import(const std::string& file, int dotsPerInch = 36) {
    const auto options = New<ImageImportOptions>();
    options->set_Resolution(std::uint16_t(dotsPerInch));
    options->set_Placement(BoxPlacement::BottomLeft);
    options->set_RefPoint({10, 20, 0});
    Ref<Element> made;
    EXPECT_TRUE(document->Import(file, options, plan, made));
    return made;
  }
};

TEST_F(ImportedPictures, LieInTheirViewAndOnPaper) {
  using enum eng::ImageFormat;
  using enum BuiltInParameter;
  const std::pair<const char*, eng::ImageFormat> kinds[]{{"a.png", Png}, {"a.jpg", Jpeg}, {"a.bmp", Bmp}};
  for (const auto& [name, format] : kinds) {
    SCOPED_TRACE(name);
    const Ref<Element> made = import(picture(name, format));
    EXPECT_EQ(made->get_Name(), String(name));
    EXPECT_EQ(made->get_OwnerViewId(), plan->get_Id());
    EXPECT_NEAR(made->get_Parameter(RASTER_SHEETWIDTH)->AsDouble(), 2 / 12.0, 1e-9);
    EXPECT_NEAR(made->get_Parameter(RASTER_SHEETHEIGHT)->AsDouble(), 1 / 12.0, 1e-9);
    const auto& image = static_cast<const eng::RasterImage&>(made->native());
    const double scale = plan->get_Scale();
    EXPECT_TRUE(image.middle.IsAlmostEqualTo({10 + scale / 12, 20 + scale / 24, 0}));

    const eng::geo::Image page = eng::paint(draw(eng::takePage(static_cast<const eng::DBView&>(plan->native()))), 36);
    int red = 0, blue = 0;
    for (const std::uint32_t pixel : page.pixels) {
      red += (pixel & 0xFF) > 200 && (pixel >> 16) < 60;
      blue += (pixel & 0xFF) < 60 && (pixel >> 16) > 200;
    }
    EXPECT_GT(red, 1000) << "of 1296";
    EXPECT_GT(blue, 1000);
    document->Delete(made);
  }
}

// As a scan has to that lies under a plan.
TEST_F(ImportedPictures, TurnAndGoIntoMirrors) {
  const Ref<Element> made = import(picture("scan.png", eng::ImageFormat::Png));
  const XYZ middle = static_cast<const eng::RasterImage&>(made->native()).middle;
  struct Half {
    double u = 0, v = 0;  // its middle on the page
    int dots = 0;
  };
  const auto find = [&](bool isRed) {
    const eng::geo::Image page = eng::paint(draw(eng::takePage(static_cast<const eng::DBView&>(plan->native()))), 36);
    Half half;
    for (std::size_t i = 0; i < page.pixels.size(); ++i) {
      const std::uint32_t red = page.pixels[i] & 255, blue = page.pixels[i] >> 16;
      if (isRed ? red < 200 || blue > 60 : red > 60 || blue < 200) continue;
      half.u += double(i % std::size_t(page.width)), half.v -= double(i / std::size_t(page.width)), ++half.dots;
    }
    return half.u /= half.dots, half.v /= half.dots, half;
  };
  const auto expectRed = [&](double u, double v) {  // from blue, where the picture is 72 dots wide
    const Half red = find(true), blue = find(false);
    EXPECT_NEAR(red.u - blue.u, u, 1);
    EXPECT_NEAR(red.v - blue.v, v, 1);
    EXPECT_NEAR(red.dots, 36 * 36, 130) << "it keeps its size";
  };
  const auto turn = [&](double degrees) {
    ElementTransformUtils::RotateElement(document, made->get_Id(), Line::get_Bound(middle, middle + XYZ(0, 0, 1)),
                                         degrees * eng::geo::kPi / 180);
  };
  expectRed(-36, 0);
  turn(90);
  expectRed(0, -36);
  turn(-45);
  expectRed(-36 * std::sqrt(0.5), -36 * std::sqrt(0.5));
  ElementTransformUtils::MirrorElement(document, made->get_Id(), New<Plane>(XYZ(1, 0, 0), middle));
  expectRed(36 * std::sqrt(0.5), -36 * std::sqrt(0.5));
}

// A strip that lies askew would have a thousand times more points.
TEST_F(ImportedPictures, OfAnySizeTurn) {
  const eng::geo::Image strip{300'000, 1, std::vector<std::uint32_t>(300'000)};
  const double half = std::sqrt(0.5);
  const eng::geo::Image turned = eng::turnImage(strip, {half, half}, {-half, half});
  EXPECT_LT(turned.pixels.size(), 21'000'000u);
  EXPECT_EQ(eng::turnImage(strip, {0, 1}, {-1, 0}).height, strip.width);
}

TEST_F(ImportedPictures, AreRefusedWhenTheyAreNone) {
  Ref<Element> made;
  const auto fails = [&](const std::string& file) {
    EXPECT_EQ(thrownBy<ArgumentException>([&] { document->Import(file, nullptr, plan, made); }).get_Message(), "")
        << file;
    EXPECT_FALSE(made);
  };
  const std::string before = pictureOf(document->native());
  std::ifstream in(picture("good.png", eng::ImageFormat::Png), std::ios::binary);
  const std::string png((std::istreambuf_iterator<char>(in)), {});
  std::string huge = png, bomb = png;
  for (int i = 16; i < 24; ++i) huge[std::size_t(i)] = '\x7F';  // its size
  fails(write("text.png", "no picture"));
  fails(write("empty.png", ""));
  fails(write("half.png", png.substr(0, png.size() / 2)));
  fails(write("huge.png", huge));
  fails(write("half.jpg", "\xFF\xD8\xFF\xE0 and no more"));
  std::ifstream layered(SOURCES "/fuzz/outside/spot.jpg", std::ios::binary);
  std::string endless((std::istreambuf_iterator<char>(layered)), {});
  const std::string last = endless.substr(endless.rfind("\xFF\xDA"),
                                          endless.rfind("\xFF\xD9") - endless.rfind("\xFF\xDA"));
  for (int i = 0; i < 2000; ++i) endless.insert(endless.size() - 2, last);  // each goes over the whole picture
  fails(write("endless.jpg", endless));
  fails(write("half.bmp", "BM and no more of it than that, which ends too early"));
  EXPECT_EQ(thrownBy<FileNotFoundException>([&] {
              document->Import("/no/such/file.png", nullptr, plan, made);
            }).get_Message(),
            "/no/such/file.png");
  EXPECT_TRUE(pictureOf(document->native()) == before);
}
