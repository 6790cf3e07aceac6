// Pieces whose shape the file alone knows: each is drawn as a family.
#include <algorithm>
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/loadFamily.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/forms/GivenForm.h"
#include "engine/forms/RevolutionElem.h"
#include "engine/geometry/loop.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/connectors.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/substances.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/templates/family.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

// No extrusion can be as thin as some sheets are.
static geo::SolidPtr thinSolidOf(const IFCSweep& sweep) {
  // The sweep is built from its faces, without a sketch. Callers must check for null.
  std::vector<IFCFace> faces;
  addSweep(faces, sweep);
  return solidOf(faces);
}

// Some screws are too small for sketches.
static bool isDrawn(const ExtrusionElem& form) try {
  // A sketch that throws and one that encloses no region both count as not drawn.
  return !Sketch::of(form).getPlan().regions.empty();
} catch (const ApplicationException&) { return false; }

// Null: nothing can be turned so, as what crosses its axis.
static const RevolutionElem* drawTurned(ADocument& drawing, const IFCTurn& turn, const Trf& toFamily) {
  // A mirror reverses the sense of a turn, so the axis is reversed too and the angles can stay as
  // they are.
  const Vec from = toFamily.point(turn.from), along = unit(toFamily.vector(turn.along)) * (toFamily.mirrors() ? -1 : 1);
  const Curve axis = Curve::line(from, from + along);
  // The start must not lie above the end: an angle of -2 runs from -2 to 0, one of 2 from 0 to 2.
  const double start = std::min(0.0, turn.angle), end = std::max(0.0, turn.angle);
  std::vector<Curve> outline;
  std::vector<geo::CurveLoop> profile;
  Vec aside;
  for (const std::vector<Curve>& loop : turn.loops) {
    profile.emplace_back();
    for (const Curve& c : loop) {
      outline.push_back(c.transformed(toFamily));
      profile.back().curves.push_back(outline.back());
      // What runs along the axis is taken off, which leaves the way out from it: around z, the
      // point (3, 0, 5) gives (3, 0, 0). The farthest one sets the x of the sketch plane; if all
      // lie on the axis, there is no such plane.
      const Vec off = outline.back().from() - from, out = off - along * dot(off, along);
      if (length(out) > length(aside)) aside = out;
    }
  }
  if (length(aside) < geo::kShortCurve) return nullptr;
  try {
    // Turned once for trial, and the result is dropped: what cannot be turned throws here, before
    // anything is added to the drawing.
    turnedAbout(axis, profile, start, end);
  } catch (const geo::GeometryError&) { return nullptr; }
  const auto form = drawing.add<RevolutionElem>();
  form->startAngle = start;
  form->endAngle = end;
  const auto& plane = drawing.at<SketchPlane>(SketchPlane::create(drawing, geo::Frame{from, unit(aside), along}));
  form->draw(plane, outline, RevolutionElem::Profile);
  form->draw(plane, std::array{axis}, RevolutionElem::Axis);
  return &*form;
}

FamilyDrawing::FamilyDrawing(const ADocument& into, BuiltInCategory category, const std::string& typeName)
    : drawing_(into.application()),
      whole_(drawing_, "Family") {
  // This stays open while the caller draws, until finish commits it.
  whole_.start();
  addFamilyContent(drawing_, category, getAUnits(into).system);
  const auto type = drawing_.add<FamilySymbol>();
  type->familyId = getOwnerFamily(drawing_)->id();
  type->name = typeName;
  drawing_.edit(*drawing_.only<FamilyDocumentSettings>())->currentTypeId = type->id();
  type_ = &*type;
}
FamilyDefinitionPtr FamilyDrawing::finish() {
  // The document is packed only once the transaction is through; otherwise the caller gets null,
  // which loadDrawn passes on.
  if (whole_.commit() != TransactionStatus::Committed) return {};
  return FamilyDefinitionPtr(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(drawing_))));
}

// Each shell and sweep takes the first way that works, from a form with a sketch down to a given
// solid, or bare sheets for a shell. It throws if a piece has too many faces or a thin sweep gives
// no solid.
FamilyDefinitionPtr drawPiece(IFCImport& in, BuiltInCategory category, const std::string& typeName, const IFCBody& body,
                              const IFCSubstances& of, const IFCEnds& ends, const Trf& toFamily,
                              const IFCInsert* inWall, std::size_t mostFaces) {
  FamilyDrawing family(in.document, category, typeName);
  ADocument& drawing = family.document();
  // Solids come in the axes of the body and are moved into those of the family here, so callers
  // must not do it before.
  const auto give = [&](const geo::SolidPtr& solid, const IFCAnyHandle& item) {
    const auto form = drawing.add<GivenForm>();
    form->take(*solid->transformed(toFamily));
    of.paint(*form, item);
  };
  for (const IFCBody::Shell& shell : body.shells) {
    if (const auto* turned = shell.turn ? drawTurned(drawing, *shell.turn, toFamily) : nullptr) {
      of.paint(*turned, shell.item);
      continue;
    }
    // The shell owns the faces from first up to, but without, last.
    const auto faces = std::span(body.faces).subspan(shell.first, shell.last - shell.first);
    // The shell is tried whole first; only if that gives no solid is it split, and then each piece
    // may still become one.
    if (const geo::SolidPtr solid = solidOf(faces, mostFaces)) {
      give(solid, shell.item);
      continue;
    }
    for (const std::vector<IFCFace>& piece : piecesOf(faces)) {  // a frame is one, though its panes enclose nothing
      geo::SolidPtr solid = solidOf(piece, mostFaces);
      if (!solid) solid = sheetsOf(piece, mostFaces);
      if (!solid) throw InvalidOperationException("It has too many faces.");
      give(solid, shell.item);
    }
  }
  for (const IFCSweep& sweep : body.sweeps) {
    if (length(sweep.by) < geo::kShortCurve) {
      const geo::SolidPtr solid = thinSolidOf(sweep);
      if (!solid) throw InvalidOperationException("It is too thin.");
      give(solid, sweep.item);
      continue;
    }
    const Vec by = toFamily.vector(sweep.by);
    std::vector<Curve> outline;
    for (const std::vector<Curve>& loop : sweep.loops)
      for (const Curve& c : loop) outline.push_back(c.transformed(toFamily));
    // The plane is set square to the sweep at the start of the first curve, so the outline must
    // not be empty.
    const geo::Frame plane = geo::Frame::onNormal(outline[0].from(), by);
    const auto form = drawing.add<ExtrusionElem>();
    form->up = geo::toXYZ(unit(by));
    form->endOffset = length(by);
    of.paint(*form, sweep.item);
    form->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, plane)), outline);
    // The form has to exist before its sketch can be tried. If that fails, the form is removed
    // again, so it does not stand beside the solid that takes its place.
    if (isDrawn(*form)) continue;
    drawing.remove({form->id()});
    if (const geo::SolidPtr solid = thinSolidOf(sweep)) give(solid, sweep.item);
  }
  if (inWall) inWall->drawIn(drawing, family.type(), body.box(toFamily));
  drawConnectors(drawing, ends, toFamily);
  return family.finish();
}

const FamilySymbol* loadDrawn(ADocument& document, const std::string& name, const FamilyDefinitionPtr& drawn) {
  constexpr const char* kNobodysName = "?";  // names cannot have that
  const auto keep = [](const Family&, bool, bool&) { return false; };
  // This assigns and returns true at once: a shared family is loaded, with the flag fromProject
  // set.
  const auto keepShared = [](const Family&, bool, bool& fromProject, bool&) { return fromProject = true; };
  // Loaded under a name that no family can have, it cannot meet one that is there already;
  // takeName sees to the real name afterwards.
  const Family* family = drawn ? loadFamily(document, drawn, kNobodysName, keep, keepShared) : nullptr;
  if (!family) return nullptr;
  takeName(*family, name);
  // FamilyDrawing gave the family a type, so there is one to take.
  return document.users<&FamilySymbol::familyId>(family->id()).at(0);
}

}  // namespace Vantrel::Engine
