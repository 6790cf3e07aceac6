/*
 * Keeps a list in the document of updaters that changed it, and reports those that are not
 * registered in the journal. The list also supplies names for add-ins that cannot name themselves.
 */
#include "engine/updaters/DocumentUpdaters.h"
#include <algorithm>
#include "engine/updaters/UpdaterRegistry.h"

namespace Vantrel::Engine {

bool DocumentUpdaters::isSameThingAs(const Element& other) const {
  const auto same = [](const Record& a, const Record& b) { return a.addIn == b.addIn && a.updater == b.updater; };
  const Arr<Record>& theirs = static_cast<const DocumentUpdaters&>(other).records;
  return std::equal(records.begin(), records.end(), theirs.begin(), theirs.end(), same);
}

// A known updater returns before the edit is opened, so the document stays untouched and the names
// first recorded remain.
void DocumentUpdaters::remember(ADocument& document, const Record& record) {
  const auto* all = document.only<DocumentUpdaters>();
  if (all)
    for (const Record& known : all->records)
      if (known.addIn == record.addIn && known.updater == record.updater) return;
  const Edit<DocumentUpdaters> writable = all ? document.edit(*all) : document.add<DocumentUpdaters>();
  writable->records.appendOne(record);
}

void DocumentUpdaters::regenerate(ADocument& document) const {
  // Reports once in the life of this object, however often the document regenerates. A
  // registration for any document counts.
  if (std::exchange(compared_, true)) return;
  for (const Record& r : records)
    if (!UpdaterRegistry::get().isUpdaterRegistered(UpdaterId(AddInId(r.addIn), r.updater)))
      document.application().writeJournal("The document was changed by the updater \"" + r.updaterName + "\" of \"" +
                                          r.addInName + "\", which is not registered.");
}

// The add-in's own name wins; otherwise the last matching record gives it, and without one the
// name stays empty.
std::string AddInId::getAddInNameFromDocument(const ADocument& document) const {
  std::string name = getAddInName();
  if (const auto* all = document.only<DocumentUpdaters>(); all && name.empty())
    for (const DocumentUpdaters::Record& r : all->records)
      if (r.addIn == guid_) name = r.addInName;
  return name;
}

}  // namespace Vantrel::Engine
