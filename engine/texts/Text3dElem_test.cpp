/*
 * Checks the volume and extent of text drawn outwards and inwards against the outlines of the
 * font.
 */
#include "engine/texts/Text3dElem.h"
#include "engine/solids/extent.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;

struct ModelTexts : Model {
  ElementId text(const char* words, double depth) {
    return make<Text3dElem>([&](Text3dElem& e) {
      e.typeId = Text3dAttrSymbol::getOrCreateDefault(document);
      e.text = words;
      e.extrusionHeight = depth;
    });
  }
};

TEST_F(ModelTexts, AreSolidsWithTheHolesOfTheirLetters) {
  Transaction t(document, "text");
  t.start();
  // The third line is a single blank and must add nothing to the volume.
  const ElementId out = text("Haus 8\nB%\n ", 0.25), in = text("Haus 8\nB%", -0.25);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  double filled = 0;
  for (const char* line : {"Haus 8", "B%"})
    for (const geo::Region& r : Font::find("DejaVu Sans").outlineOf(line)) filled += area(r);
  // The outlines are those of size 1. At the default text size of 0.5 their area shrinks to 0.25,
  // and the second 0.25 is the depth.
  for (ElementId id : {out, in}) EXPECT_NEAR(volumeOf(*at<Text3dElem>(id).getGeometry()), filled * 0.25 * 0.25, 1e-9);
  EXPECT_NEAR(at<Text3dElem>(out).getExtent().max.z, 0.25, 1e-9);
  EXPECT_NEAR(at<Text3dElem>(in).getExtent().min.z, -0.25, 1e-9);
  EXPECT_NEAR(at<Text3dElem>(out).getExtent().max.y, 0.5 * 1.02, 0.02) << "capitals are as high as the type says";
}
