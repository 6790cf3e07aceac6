// A file in which a few rows are written anew, in place of a whole new one.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/documentFile/Database.h"
#include "engine/documentFile/Digest.h"

namespace Vantrel::Engine {

// A committed state, and the elements that have changed on the way to it, some twice.
struct CommittedStep {
  std::uint64_t state;
  std::vector<ElementId> ids{};
};
// The way to the present one, the latest first, as far as it is known and short. How its last state came about is not
// told.
std::vector<CommittedStep> latestSteps(const UndoHistory& history, std::size_t mostChanges);
// The elements that may differ between two states: back to where both come from, and on from there. None: nobody knows.
std::optional<std::vector<ElementId>> changedBetween(const std::vector<CommittedStep>& one,
                                                     const std::vector<CommittedStep>& other);

// The document's own file as it was last written here. Who opens a file may have left out or mended what it holds: so
// only what was written here says what the document does.
class LastSave final : public Overview {
public:
  explicit LastSave(ADocument&) : Overview(classOf<InternalElement>()) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  std::string state{};                 // as DocumentFile tells it; empty: it was not written here
  std::vector<CommittedStep> steps{};  // to what it holds
};

// Writes the rows of these elements, and of classes that come or go with them. The digest is that of all such rows.
void writeChanged(const ADocument& document, const Database& db, std::vector<ElementId> ids, Digest& digest);

}  // namespace Vantrel::Engine
