/*
 * Reads and edits the tie between one end of a column and the element it stops at. An object keeps
 * the column, the end number and the target's id, and looks the engine's record up anew through
 * native() whenever it is asked. Setters copy that record, change one field and hand it to put(),
 * which checks and stores it; AddColumnAttachment builds a new record and ends in put() as well.
 * The static methods find or remove a tie by end number or by target id, the latter by way of
 * endAt().
 */
#include "interface/DB/framing/ColumnAttachment.h"
#include "engine/families/columnEnds.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::MemberEnd;

// --- one attachment

const MemberEnd& ColumnAttachment::native() const {
  // Dispose leaves column_ null, so this comes before the engine's element is asked for.
  validateManagedInstance(column_.ptr());
  const MemberEnd* own = eng::attachmentOf(engine(column_), end_);
  // An end that now has another target counts as gone: an object made for target A at end 1 turns
  // invalid once end 1 is tied to B. The null has to throw here, as own is dereferenced next.
  validateNativeInstance(own && own->targetId == target_ ? own : nullptr);
  return *own;
}

double ColumnAttachment::get_AttachOffset() const {
  return call([&] { return native().offset; });
}
ElementId ColumnAttachment::get_TargetId() const {
  return call([&] { return native().targetId; });
}
int ColumnAttachment::get_BaseOrTop() const {
  // native() is called for its checks alone; without it a stale object would still give out its
  // end number.
  return call([&] { return native(), end_; });
}
ColumnAttachmentJustification ColumnAttachment::get_Justification() const {
  return call([&] { return native().justification; });
}
ColumnAttachmentCutStyle ColumnAttachment::get_CutStyle() const {
  return call([&] { return native().cutStyle; });
}

// The record is tested as a whole before it is stored, so a refused value such as an offset of
// 1e200 leaves the column as it was.
static void put(const FamilyInstance& column, int end, const MemberEnd& how) {
  if (!how.isPossible()) throw ArgumentException("", "", FunctionId::ofMember());
  eng::attach(engine(&column), end, how);
}
void ColumnAttachment::set_AttachOffset(double attachOffset) {
  call([&] {
    // A copy, as the engine's record is const. Target, cut style and whatever else it holds go
    // back unchanged with the new offset.
    MemberEnd how = native();
    how.offset = attachOffset;
    put(*column_, end_, how);
  });
}
void ColumnAttachment::SetJustification(ColumnAttachmentJustification justification) {
  call([&] {
    MemberEnd how = native();
    how.justification = justification;
    put(*column_, end_, how);
  });
}

// --- who can be attached to what

bool ColumnAttachment::IsValidColumn(const Ref<FamilyInstance>& familyInstance) {
  return callChecked([](const eng::FamilyInstance& e) { return eng::canBeAttached(e); }, ARG(familyInstance));
}
// nullptr does not convert implicitly to bool, so this reaches the overload below and does not
// call itself.
bool ColumnAttachment::IsValidTarget(bool, const Ref<Element>& target) { return IsValidTarget(nullptr, target); }
bool ColumnAttachment::IsValidTarget(const Ref<FamilyInstance>& column, const Ref<Element>& target) {
  return call([&] {
    if (!target) throwNullArgument(ManagedToNativeParameter("target"));
    const eng::Element& e = engine(target);
    // Both are references to engine elements, so equal addresses mean a column that would be
    // attached to itself.
    return eng::canAttachTo(e) && !(column && &engine(column) == &e);
  });
}

// --- making and ending them

static void requireEndOf(int baseOrTop) {
  if (baseOrTop != 0 && baseOrTop != 1) throw ArgumentOutOfRangeException("baseOrTop", "", FunctionId::ofMember());
}

void ColumnAttachment::AddColumnAttachment(const Ref<Document>& doc, const Ref<FamilyInstance>& column,
                                           const Ref<Element>& target, int baseOrTop,
                                           ColumnAttachmentCutStyle cutColumnStyle,
                                           ColumnAttachmentJustification justification, double attachOffset) {
  call(
      doc.ptr(),
      [&](const eng::ADocument&, const eng::FamilyInstance& e, const eng::Element& at) {
        // All three checks come before put(), so a refused call changes nothing.
        requireEndOf(baseOrTop);
        if (!eng::canBeAttached(e))
          throw ArgumentException("The element is no column.", "column", FunctionId::ofMember());
        if (!IsValidTarget(column, target))
          throw ArgumentException("Columns cannot be attached to this element.", "target", FunctionId::ofMember());
        MemberEnd how;
        how.targetId = at.id();
        how.cutStyle = cutColumnStyle, how.justification = justification, how.offset = attachOffset;
        put(*column, baseOrTop, how);
      },
      ARG(doc), ARG(column), ARG(target));
}

Ref<ColumnAttachment> ColumnAttachment::GetColumnAttachment(const Ref<FamilyInstance>& column, int baseOrTop) {
  return call(
      column.ptr(),
      [&](const eng::FamilyInstance& e) -> Ref<ColumnAttachment> {
        // Another number gives null and does not throw. The overload by target id relies on this
        // when endAt() returns -1.
        const MemberEnd* own = baseOrTop == 0 || baseOrTop == 1 ? eng::attachmentOf(e, baseOrTop) : nullptr;
        return own ? New<ColumnAttachment>(column, baseOrTop, own->targetId) : nullptr;
      },
      ARG(column));
}
static int endAt(const eng::FamilyInstance& column, ElementId target) {  // -1: none
  // The base is tried first. A column tied to one element at both ends yields 0, so removal by id
  // frees the base and leaves the top.
  for (const int end : {0, 1})
    if (const MemberEnd* own = eng::attachmentOf(column, end); own && own->targetId == target) return end;
  return -1;
}
Ref<ColumnAttachment> ColumnAttachment::GetColumnAttachment(const Ref<FamilyInstance>& column, ElementId targetId) {
  return call(
      column.ptr(),
      [&](const eng::FamilyInstance& e, ElementId id) { return GetColumnAttachment(column, endAt(e, id)); },
      ARG(column), ARG(targetId));
}

void ColumnAttachment::RemoveColumnAttachment(const Ref<FamilyInstance>& column, int baseOrTop) {
  call(
      column.ptr(),
      [&](const eng::FamilyInstance& e) {
        // Stricter than the getter: end 2 throws here, while a valid end with nothing attached is
        // passed over in silence.
        requireEndOf(baseOrTop);
        if (eng::attachmentOf(e, baseOrTop)) eng::detach(e, baseOrTop);
      },
      ARG(column));
}
void ColumnAttachment::RemoveColumnAttachment(const Ref<FamilyInstance>& column, ElementId targetId) {
  call(
      column.ptr(),
      [&](const eng::FamilyInstance& e, ElementId id) {
        if (const int end = endAt(e, id); end >= 0) eng::detach(e, end);
      },
      ARG(column), ARG(targetId));
}

}  // namespace Vantrel::Tarsil::DB
