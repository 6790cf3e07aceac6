// The global ids of what came from an IFC file: it goes out again under them, so others find what they know. They stand
// beside the elements, not in them: a copy is another thing, and gets an id of its own.
#pragma once
#include <map>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class IFCIds : public ElementClass<IFCIds, InternalElement> {
public:
  FIELD(Arr<int>, numbers);                // of elements, ascending; below zero: of a type, where it is mirrored
  FIELD(Arr<std::string>, ids);            // and theirs
  FIELD(Arr<int>, pieceTypes);             // families and elements whose category does not say so, ascending
  FIELD(Arr<std::string>, pieceEntities);  // and what they were, as "IfcPlate IfcPlateType SHEET"
  FIELD(Arr<int>, families);               // whose names others had already, ascending
  FIELD(Arr<std::string>, familyNames);    // and how the file called them
  FIELD(std::string, projectId);
  FIELD(std::string, siteId);
  FIELD(std::string, buildingId);
  FIELD(std::string, siteName);
  FIELD(std::string, buildingName);

  static Edit<IFCIds> keep(ADocument& document, const std::map<int, std::string>& ids);
  void keepEntities(const std::map<ElementId, std::string>& all);
  void keepFamilyNames(const std::map<ElementId, std::string>& all);
  const std::string* find(int number) const;  // null: it came from nowhere
  const std::string* findEntity(ElementId of) const;
  const std::string* findFamilyName(ElementId family) const;
};

bool isIfcGuid(const std::string& text);

// IFC_GUID and its sisters: what elements are called in IFC files, whether they came from one or not.
void addIFCParameters();

}  // namespace Vantrel::Engine
