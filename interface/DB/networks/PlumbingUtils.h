// Placeholders of pipes: joined as lines, then made real with all their fittings.
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
class Connector;
class Document;
}
namespace Vantrel::Tarsil::DB::Plumbing {

class PlumbingUtils : public Object {
  PlumbingUtils() = delete;
public:
  // The ids of all pipes that come of it, ascending: where others branch off, they are cut.
  static std::vector<ElementId> ConvertPipePlaceholders(const Ref<Document>& document,
                                                        const std::vector<ElementId>& placeholderIds);
  // Drawn on, or cut off, to where they cross. False: they do not, or they are joined already.
  static bool ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, const Ref<Connector>& connector1,
                                             const Ref<Connector>& connector2);
  static bool ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, ElementId placeholder1Id,
                                             ElementId placeholder2Id);
  static bool ConnectPipePlaceholdersAtTee(const Ref<Document>& document, const Ref<Connector>& connector1,
                                           const Ref<Connector>& connector2, const Ref<Connector>& connector3);
  static bool ConnectPipePlaceholdersAtTee(const Ref<Document>& document, ElementId placeholder1Id,
                                           ElementId placeholder2Id);  // the second one ends at the first
  static bool ConnectPipePlaceholdersAtCross(const Ref<Document>& document, const Ref<Connector>& connector1,
                                             const Ref<Connector>& connector2, const Ref<Connector>& connector3,
                                             const Ref<Connector>& connector4);
  static bool ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                             ElementId placeholder2Id, ElementId placeholder3Id);
  static bool ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                             ElementId placeholder2Id);
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
