// A file in which a few rows are written anew, in place of a whole new one.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/documentFile/Database.h"
#include "engine/documentFile/Digest.h"

namespace Vantrel::Engine {

// The document's own file as it was last written here. Who opens a file may have left out or mended what it holds: so
// only what was written here says what the document does.
class OwnFile final : public Overview {
public:
  explicit OwnFile(ADocument&) : Overview(classOf<InternalElement>()) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  std::string state{};          // as DocumentFile tells it; empty: it was not written here
  std::uint64_t committed = 0;  // that of the document, which it holds
};

// The elements that may differ between two committed states, some twice. None: the way from one to the other is not
// known any more, or so long that all can as well be written.
template<class Records> std::optional<std::vector<ElementId>> changedSince(std::uint64_t state, std::uint64_t oldest,
                                                                           const Records& undo, const auto& redo,
                                                                           std::size_t most) {
  std::vector<ElementId> ids;
  const auto take = [&](const auto& record) {
    for (const Change& c : record.log) ids.push_back(c.id);
    return ids.size() <= most;
  };
  const auto undone = std::ranges::find_if(redo, [&](const auto& r) { return r.state == state; });
  if (undone != redo.end()) {
    for (auto r = undone; r != redo.end(); ++r)
      if (!take(*r)) return {};
    return ids;
  }
  for (auto r = undo.rbegin(); r != undo.rend(); ++r) {
    if (r->state == state) return ids;
    if (!take(*r)) return {};
  }
  return state == oldest ? std::optional(std::move(ids)) : std::nullopt;
}

// Writes the rows of these elements, and of classes that come or go with them. The digest is that of all such rows.
void writeChanged(const ADocument& document, const Database& db, std::vector<ElementId> ids, Digest& digest);

}  // namespace Vantrel::Engine
