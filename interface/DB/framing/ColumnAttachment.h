// Columns that end at a floor, a roof, a beam or a reference plane in place of a level, and follow it.
#pragma once
#include "interface/DB/families/Family.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {
struct MemberEnd;
}
namespace Vantrel::Tarsil::DB {

class ColumnAttachment : public APIObject {
  Ref<FamilyInstance> column_;
  int end_;
  ElementId target_;  // another one is another attachment
  const Vantrel::Engine::MemberEnd& native() const;
public:
  ColumnAttachment(const Ref<FamilyInstance>& column, int baseOrTop, ElementId targetId)
      : column_(column),
        end_(baseOrTop),
        target_(targetId) {}
  void Dispose() override { column_ = nullptr; }

  double get_AttachOffset() const;  // upwards from the target
  void set_AttachOffset(double attachOffset);
  ElementId get_TargetId() const;
  int get_BaseOrTop() const;  // 0: the base, 1: the top
  ColumnAttachmentJustification get_Justification() const;
  void SetJustification(ColumnAttachmentJustification justification);
  ColumnAttachmentCutStyle get_CutStyle() const;

  static bool IsValidColumn(const Ref<FamilyInstance>& familyInstance);
  static bool IsValidTarget(bool forSlantedColumn, const Ref<Element>& target);
  static bool IsValidTarget(const Ref<FamilyInstance>& column, const Ref<Element>& target);  // null: of any column

  // One at each end: a new one takes the place of another.
  static void AddColumnAttachment(const Ref<Document>& doc, const Ref<FamilyInstance>& column,
                                  const Ref<Element>& target, int baseOrTop, ColumnAttachmentCutStyle cutColumnStyle,
                                  ColumnAttachmentJustification justification, double attachOffset);
  // Null: there is none.
  static Ref<ColumnAttachment> GetColumnAttachment(const Ref<FamilyInstance>& column, ElementId targetId);
  static Ref<ColumnAttachment> GetColumnAttachment(const Ref<FamilyInstance>& column, int baseOrTop);
  static void RemoveColumnAttachment(const Ref<FamilyInstance>& column, ElementId targetId);
  static void RemoveColumnAttachment(const Ref<FamilyInstance>& column, int baseOrTop);
};

}  // namespace Vantrel::Tarsil::DB
