// Which entity of IFC2X3 an element becomes.
#pragma once
#include <map>
#include <string>
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;
class Element;
using Tarsil::DB::ElementId;

struct IFCKind {
  std::string entity{};   // "IfcColumn"; empty: it is not exported
  std::string type{};     // "IfcColumnType"; empty: IFC2X3 knows no types of them
  std::string literal{};  // "COLUMN": of which kind it is, where the entity or the type says so
  std::string whyNot{};   // it is not exported; empty: it is no part of the building

  // In a line, as projects remember it.
  static IFCKind fromText(const std::string& text);
  std::string toText() const;
};

// Of what a file shows as such: a family of this category. What has none of its own stands as a generic model.
Tarsil::DB::BuiltInCategory categoryOfPiece(const IFCKind& kind);

class IFCKinds {
  std::map<ElementId, IFCKind> own_;  // by categories, as a file of the user says
public:
  // The file has a line for each category: its name, the entity or "Not Exported", and perhaps a literal, with tabs
  // between them. What it does not name becomes what it always does. Empty: there is no file.
  IFCKinds(const ADocument& document, const std::string& mappingFile);
  IFCKind of(const Element& e) const;
};

}  // namespace Vantrel::Engine
