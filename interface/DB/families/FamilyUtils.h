// Makes families that were drawn for one kind of host stand on any face.
#pragma once
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;

class FamilyUtils : public Object {
public:
  static void ConvertFamilyToFaceHostBased(const Ref<Document>& aDoc, ElementId famId);
  static bool FamilyCanConvertToFaceHostBased(const Ref<Document>& aDoc, ElementId famId);
};

}  // namespace Vantrel::Tarsil::DB
