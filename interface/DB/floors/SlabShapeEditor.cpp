/*
 * Shows a slab's shape as points and creases and changes it. A vertex or crease handle keeps just
 * an editor and an integer tag, so every read looks the tag up again in the slab's present shape,
 * and a handle can outlive what it names. Undoing that link shows as an Invalid kind, which the
 * methods that move or join things test before they start. Moving a point or crease and drawing a
 * split line need a slab that is already awake, while drawing a point or picking a support wakes
 * it on the way.
 */
#include "interface/DB/floors/SlabShapeEditor.h"
#include "engine/slabs/SlabEditor.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"

namespace Vantrel::Tarsil::DB {

using eng::SlabEditor;
using Exceptions::ArgumentException;
using Exceptions::ArgumentNullException;
using Exceptions::InvalidOperationException;

Ref<SlabShapeEditor> SlabShapeEditor::of(const Ref<Element>& slab) {
  // The cast gives null for an element that is no slab, and && then stops before the pointer is
  // dereferenced.
  const auto* engineSlab = eng::cast<eng::Slab>(&engine(slab));
  return engineSlab && SlabEditor::isApplicable(*engineSlab) ? New<SlabShapeEditor>(slab) : nullptr;
}
const eng::Slab& SlabShapeEditor::slab() const {
  // The written return type matters: a lambda with a deduced one would return the slab by value.
  // The static_cast checks nothing, so slab_ must hold an engine slab, as of() has tested; whoever
  // calls the constructor directly has to ensure the same.
  return call([&]() -> const eng::Slab& { return static_cast<const eng::Slab&>(engine(slab_)); });
}

static void requireAwake(const eng::Slab& slab) {
  if (!slab.shape.isAwake) throw InvalidOperationException("");
}
// Runs a change of the slab as a whole, and wakes the slab for it when asked.
template<class F> static void reshape(const eng::Slab& slab, bool wake, F change) {
  // Qualified because the parameter named change hides the function of that name inside this
  // template.
  Tarsil::change(slab.document(), "", [&] {
    if (wake && !slab.shape.isAwake) slab.document().edit(slab)->shape.isAwake = true;
    // The editor is fetched after the waking, so the change works on a slab that is already awake.
    // Whatever the change returns is passed on, which for Enable is nothing.
    return change(SlabEditor::of(slab));
  });
}

// --- the slab as a whole

bool SlabShapeEditor::get_IsEnabled() const {
  return call([&] { return slab().shape.isAwake; });
}
void SlabShapeEditor::Enable() {
  // The change is empty because the waking in reshape is all the work; a slab already awake is not
  // edited.
  call([&] { reshape(slab(), true, [](const SlabEditor&) {}); });
}
void SlabShapeEditor::ResetSlabShape() {
  // Replaces the whole shape record, so isAwake falls back to its default along with the rest.
  call([&] { change(slab().document(), "", [&] { slab().document().edit(slab())->shape = {}; }); });
}
Ref<SlabShapeVertexArray> SlabShapeEditor::get_SlabShapeVertices() const {
  return call([&] {
    const auto all = New<SlabShapeVertexArray>();
    for (const geo::FoldPoint& p : SlabEditor::of(slab()).getPoints())
      all->Append(New<SlabShapeVertex>(New<SlabShapeEditor>(slab_), p.tag));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
Ref<SlabShapeCreaseArray> SlabShapeEditor::get_SlabShapeCreases() const {
  return call([&] {
    const auto all = New<SlabShapeCreaseArray>();
    // A handle finds its crease by tag alone and 0 counts as no tag, so such creases are left out
    // and the result can be shorter than the engine's list.
    for (const SlabEditor::Crease& c : SlabEditor::of(slab()).getCreases())
      if (c.tag) all->Append(New<SlabShapeCrease>(New<SlabShapeEditor>(slab_), c.tag));
    return all;
  });
}

// --- its points and creases

void SlabShapeEditor::ModifySubElement(const Ref<SlabShapeVertex>& vertex, double offset) {
  call([&] {
    // The null test comes first because the later ones dereference the vertex. A sleeping slab is
    // reported before an invalid vertex, so with both wrong the caller gets
    // InvalidOperationException.
    if (!vertex) throw ArgumentNullException("The input vertex should not be null.", "Value cannot be null.");
    requireAwake(slab());
    if (vertex->get_VertexType() == SlabShapeVertexType::Invalid)
      throw ArgumentException("The input vertex is invalid", "");
    reshape(slab(), false, [&](const SlabEditor& editor) { return editor.setOffset(vertex->tag_, offset); });
  });
}
void SlabShapeEditor::ModifySubElement(const Ref<SlabShapeCrease>& crease, double offset) {
  call([&] {
    if (!crease) throw ArgumentNullException("The input crease should not be null!", "Value cannot be null.");
    requireAwake(slab());
    if (crease->get_CreaseType() == SlabShapeCreaseType::Invalid)
      throw ArgumentException("The input crease is invalid.", "");
    // Points and creases go through the same setOffset, so the tag alone decides which of them
    // moves.
    reshape(slab(), false, [&](const SlabEditor& editor) { return editor.setOffset(crease->tag_, offset); });
  });
}

Ref<SlabShapeVertex> SlabShapeEditor::DrawPoint(const XYZ& location) {
  return call(
      [&](const XYZ& at) -> Ref<SlabShapeVertex> {
        slab().document().requireTransaction();
        // Declared outside because the lambda has to return an error code, and the new tag leaves
        // it by reference.
        int tag = -1;
        const Outcome outcome = attempt(slab().document(), [&] {
          if (!slab().shape.isAwake) slab().document().edit(slab())->shape.isAwake = true;
          // Only X and Y count: (3, 4, 9) and (3, 4, 0) ask for the same point. A negative tag
          // means nothing was added and is turned into an error for attempt to see.
          tag = SlabEditor::of(slab()).addPoint({at.get_X(), at.get_Y()});
          return tag < 0 ? eng::Err::Failed : eng::Err::None;
        });
        // A refusal is an ordinary answer and gives null; requireDone deals with the other
        // outcomes.
        if (outcome == Outcome::Refused) return nullptr;
        requireDone(outcome, "");
        return New<SlabShapeVertex>(New<SlabShapeEditor>(slab_), tag);
      },
      ARG(location));
}

Ref<SlabShapeCreaseArray> SlabShapeEditor::DrawSplitLine(const Ref<SlabShapeVertex>& startVertex,
                                                         const Ref<SlabShapeVertex>& endVertex) {
  return call(
      [&](const auto&, const auto&) -> Ref<SlabShapeCreaseArray> {
        requireAwake(slab());
        for (const Ref<SlabShapeVertex>& v : {startVertex, endVertex})
          require(v->get_VertexType() != SlabShapeVertexType::Invalid);
        std::vector<int> tags;
        const Outcome outcome = attempt(slab().document(), [&] {
          // One drawn line can come back as several creases, so two tags give two handles below.
          // An empty list counts as failure.
          tags = SlabEditor::of(slab()).addCrease(startVertex->tag_, endVertex->tag_);
          return tags.empty() ? eng::Err::Failed : eng::Err::None;
        });
        if (outcome == Outcome::Refused) return nullptr;
        requireDone(outcome, "");
        const auto made = New<SlabShapeCreaseArray>();
        for (const int tag : tags) made->Append(New<SlabShapeCrease>(New<SlabShapeEditor>(slab_), tag));
        return made;
      },
      ARG(startVertex), ARG(endVertex));
}

void SlabShapeEditor::PickSupport(const Ref<Line>& gLine) {
  call([&] {
    if (!gLine) throw ArgumentNullException("The input line should not be null.", "Value cannot be null.");
    const geo::Curve& line = engine(gLine);
    // The order matters: from() and to() are read only once the line is known to have ends. The
    // test also runs before reshape, so a rejected line does not wake the slab.
    if (!line.isBound() || !SlabEditor::of(slab()).canLieOn(line.from(), line.to()))
      throw ArgumentException("The input line is invalid for support.", "");
    reshape(slab(), true, [&](const SlabEditor& editor) { return editor.lieOn(line.from(), line.to()); });
  });
}

// --- SlabShapeVertex, SlabShapeCrease

XYZ SlabShapeVertex::get_Position() const {
  // A tag with no position gives the origin instead of an error, so ask get_VertexType to tell a
  // lost point from one really at zero.
  return call([&] { return geo::toXYZ(SlabEditor::of(editor_->slab()).getPosition(tag_).value_or(geo::Vec())); });
}
SlabShapeVertexType SlabShapeVertex::get_VertexType() const {
  return call([&] {
    const SlabEditor::Kind kind = SlabEditor::of(editor_->slab()).getKind(tag_);
    // The cast relies on both enumerations giving the point kinds the same numbers, with Interior
    // the last of them. Keep that when adding or reordering values; anything above Interior
    // becomes Invalid.
    return kind <= SlabEditor::Interior ? SlabShapeVertexType(kind) : SlabShapeVertexType::Invalid;
  });
}

Ref<DB::Curve> SlabShapeCrease::get_Curve() const {
  return call([&] {
    const SlabEditor& editor = SlabEditor::of(editor_->slab());
    const SlabEditor::Crease* crease = editor.findCrease(tag_);
    if (!crease) throw InvalidOperationException("");
    // Relies on both ends of a crease that was found having a position; there is no fallback here
    // as in get_Position.
    return DB::Curve::of(geo::Curve::line(*editor.getPosition(crease->ends[0]), *editor.getPosition(crease->ends[1])));
  });
}
SlabShapeCreaseType SlabShapeCrease::get_CreaseType() const {
  return call([&] {
    // Mapped by name, so the numbers of the two enumerations need not agree. The default takes in
    // point kinds too.
    switch (SlabEditor::of(editor_->slab()).getKind(tag_)) {
      case SlabEditor::Drawn:
        return SlabShapeCreaseType::UserDrawn;
      case SlabEditor::Boundary:
        return SlabShapeCreaseType::Boundary;
      case SlabEditor::Auto:
        return SlabShapeCreaseType::Auto;
      default:
        return SlabShapeCreaseType::Invalid;
    }
  });
}
Ref<SlabShapeVertexArray> SlabShapeCrease::get_EndPoints() const {
  return call([&]() -> Ref<SlabShapeVertexArray> {
    const SlabEditor& editor = SlabEditor::of(editor_->slab());
    const SlabEditor::Crease* crease = editor.findCrease(tag_);
    // Null here, whereas get_Curve throws for the same lost crease.
    if (!crease) return nullptr;
    const auto ends = New<SlabShapeVertexArray>();
    for (const int tag : crease->ends) ends->Append(New<SlabShapeVertex>(editor_, tag));
    ends->set_IsReadOnlyInternal(true);
    return ends;
  });
}

}  // namespace Vantrel::Tarsil::DB
