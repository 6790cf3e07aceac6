// The global ids of what came from an IFC file: it goes out again under them, so others find what they know. They stand
// beside the elements, not in them: a copy is another thing, and gets an id of its own.
#pragma once
#include <map>
#include "engine/document/ADocument.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

class IFCIds : public ElementClass<IFCIds, InternalElement> {
public:
  // By the numbers of elements. No links: each of ten thousand elements would look for itself in here.
  using Texts = PagedMap<int, std::string>;
  FIELD(Texts, guids);         // below zero: of a type, where it is mirrored
  FIELD(Texts, pieceKinds);    // of families and elements whose category does not say so: "IfcPlate IfcPlateType SHEET"
  FIELD(Texts, familyTitles);  // of families whose names others had already: those in the file
  FIELD(Texts, ports);         // by the numbers of those that have them: see ports.h
  FIELD(Texts, measures);      // of parameters: as what their values stood in the file, as "IFCLABEL"
  FIELD(std::string, projectId);
  FIELD(std::string, siteId);
  FIELD(std::string, buildingId);
  FIELD(std::string, siteName);
  FIELD(std::string, buildingName);

  static Texts textsOf(const std::map<ElementId, std::string>& all);
  const std::string* find(int number) const;  // null: it came from nowhere
  const std::string* findEntity(ElementId of) const;
  const std::string* findFamilyName(ElementId family) const;
  const std::string* findPorts(ElementId of) const;
  const std::string* findMeasure(ElementId parameter) const;
};

bool isIfcGuid(const std::string& text);

// IFC_GUID and its sisters: what elements are called in IFC files, whether they came from one or not.
void addIFCParameters();

}  // namespace Vantrel::Engine
