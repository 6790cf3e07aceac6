// Worksets: the parts into which users sort a model that several people work on.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "interface/DB/document/Document.h"
#include "runtime/Enumeration.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/Guid.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {
class FilteredWorksetCollector;
class FilteredWorksetIterator;
class PartitionInterface;
struct WorksetFilter;
}
namespace Vantrel::Tarsil::DB {

class Workset : public Tarsil::PartOf<Workset, Document, WorksetId> {
public:
  using Engine = Vantrel::Engine::PartitionInterface;
  using PartOf::PartOf;
  WorksetId get_Id() const;
  Guid get_UniqueId() const;  // the same for everybody who works on the model
  String get_Name() const;
  WorksetKind get_Kind() const;
  String get_Owner() const;     // empty: nobody has it
  bool get_IsOpen() const;      // views show its elements to this user
  bool get_IsEditable() const;  // the user has it
  bool get_IsDefaultWorkset() const;
  bool get_IsVisibleByDefault() const;
};

class WorksetTable : public APIObject {  // those of one document
  Ref<Document> document_;
public:
  explicit WorksetTable(Ref<Document> document) : document_(std::move(document)) {}
  Ref<Workset> GetWorkset(WorksetId id) const;  // null: there is none
  Ref<Workset> GetWorkset(const Guid& guid) const;
  WorksetId GetActiveWorksetId() const;  // to which new elements belong
};

class WorksetDefaultVisibilitySettings : public APIObject {  // whether new views show a workset
  Ref<Document> document_;
public:
  explicit WorksetDefaultVisibilitySettings(Ref<Document> document) : document_(std::move(document)) {}
  // Null: nobody has divided the model into worksets.
  static Ref<WorksetDefaultVisibilitySettings> GetWorksetDefaultVisibilitySettings(const Ref<Document>& aDoc);
  bool IsWorksetVisible(WorksetId worksetId) const;
  void SetWorksetVisibility(WorksetId worksetId, bool visible);
};

// --- finding them: for (const Ref<Workset>& w : New<FilteredWorksetCollector>(document)->OfKind(…)) …

class WorksetFilter : public Owning<Vantrel::Engine::WorksetFilter> {
public:
  using Owning::Owning;
  bool get_Inverted() const;
  bool get_IncludeStandaloneWorksetsOnly() const;  // none of those that belong to families and views
  void set_IncludeStandaloneWorksetsOnly(bool includeStandaloneWorksetsOnly);
};
class WorksetKindFilter : public WorksetFilter {
public:
  explicit WorksetKindFilter(DB::WorksetKind worksetKind, bool inverted = false);
  DB::WorksetKind get_WorksetKind() const;
};

// Before the first step and behind the last there is no current workset.
class FilteredWorksetIterator : public Owning<Vantrel::Engine::FilteredWorksetIterator> {
public:
  using Owning::Owning;
  bool MoveNext();
  bool IsDone() const;
  void Reset();
  Ref<Workset> GetCurrent() const;
  Ref<Workset> get_Current() const { return GetCurrent(); }
};
class FilteredWorksetIdIterator : public Owning<Vantrel::Engine::FilteredWorksetIterator> {
public:
  using Owning::Owning;
  bool MoveNext();
  bool IsDone() const;
  void Reset();
  WorksetId GetCurrent() const;
  WorksetId get_Current() const { return GetCurrent(); }
};

class FilteredWorksetCollector : public Owning<Vantrel::Engine::FilteredWorksetCollector> {
public:
  explicit FilteredWorksetCollector(const Ref<Document>& document);
  // Each narrows this collector and returns it.
  Ref<FilteredWorksetCollector> WherePasses(const Ref<WorksetFilter>& filter);
  Ref<FilteredWorksetCollector> OfKind(WorksetKind worksetKind);

  std::vector<WorksetId> ToWorksetIds() const;  // in the order of their making
  std::vector<Ref<Workset>> ToWorksets() const;
  WorksetId FirstWorksetId() const;   // invalid: there is none
  Ref<Workset> FirstWorkset() const;  // null: there is none

  // These regenerate the model first, when it needs it.
  Ref<FilteredWorksetIterator> GetWorksetIterator() const;
  Ref<FilteredWorksetIdIterator> GetWorksetIdIterator() const;
  Ref<FilteredWorksetIterator> GetEnumerator() const { return GetWorksetIterator(); }
  auto begin() const { return Enumeration(GetWorksetIterator()); }
  auto end() const { return Enumeration<FilteredWorksetIterator>(); }
};

}  // namespace Vantrel::Tarsil::DB
