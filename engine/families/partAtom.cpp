/*
 * Writes one family to an XML file as an Atom entry: title, id, time, author and category, then
 * its types with the parameters that users may see. Both entry points end in the same writer; the
 * one that starts from a family file first opens it in a temporary document and picks the family
 * there. Elements nest through callbacks, so what a lambda writes lands inside the element it was
 * passed to.
 */
#include "engine/families/partAtom.h"
#include <ctime>
#include "engine/application/ApplicationOptions.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/files/xml.h"
#include "engine/files/XmlWriter.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

// What people read; empty where there is nothing to tell.
static std::string textOf(const ADocument& document, ParameterType type, const ParameterValue& value) {
  if (const double* number = std::get_if<double>(&value)) {
    const auto unitType = unitTypeOf(type);
    // A number whose type has no unit gets the same plain form as in the attribute "value".
    return unitType ? formatValue(*unitType, getAUnits(document), *number) : toXml(*number);
  }
  if (const int* count = std::get_if<int>(&value)) return std::to_string(*count);
  if (const std::string* text = std::get_if<std::string>(&value)) return *text;
  // An id that finds no element gives empty text, and writeParameter then leaves the parameter
  // out.
  const ElementId* id = std::get_if<ElementId>(&value);
  const Element* element = id ? document.find(*id) : nullptr;
  return element ? getElementName(*element) : "";
}

static void writeParameter(XmlWriter& to, const Element& e, ElementId id) {
  // The id must have a definition in this document, as the result is dereferenced at once.
  const ParamDef def = *getParamDef(e.document(), id);
  const ParameterValue value = getParameterValue(e, id);
  const std::string text = textOf(e.document(), def.type, value);
  // A count of 0 becomes "0" and is still written; only empty text drops out.
  if (!def.userVisible || text.empty()) return;
  XmlWriter::Attributes attributes{{"name", def.caption}, {"type", nameOf(def.type)}};
  if (const double* number = std::get_if<double>(&value)) attributes.emplace_back("value", toXml(*number));
  to.text("part:parameter", text, attributes);
}

static std::string now() {
  const std::time_t time = std::time(nullptr);
  char text[32];
  std::tm utc;
  // gmtime_r fills utc before strftime reads it, and gives UTC, as the closing Z says.
  std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", ::gmtime_r(&time, &utc));
  return text;
}

void extractPartAtomFromFamily(const Family& family, const std::string& xmlFilePath) {
  const ADocument& document = family.document();
  writeXml(xmlFilePath, [&](XmlWriter& to) {
    to.element("entry", {{"xmlns", "http://www.w3.org/2005/Atom"}, {"xmlns:part", "urn:tarsil:part"}}, [&] {
      to.text("title", family.name);
      to.text("id", "urn:tarsil:" + document.getTimeInvariantId(family.id()).toString());
      to.text("updated", now());
      to.element("author", {}, [&] { to.text("name", document.application().service<ApplicationOptions>().userName); });
      if (const auto category = Category::find(document, family.category))
        to.empty("category", {{"term", category->getName()}});
      for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(family.id()))
        to.element("part:type", {{"name", type->name}}, [&] {
          for (ElementId id : publicListParams(*type)) writeParameter(to, *type, id);
        });
    });
  });
}

void extractPartAtomFromFamilyFile(TarsilApplication& application, const std::string& familyFilePath,
                                   const std::string& xmlFilePath) {
  ADocument document(application);  // nobody else sees it
  DocumentFile::open(document, familyFilePath);
  // These point into the local document, so they hold only until this function returns.
  std::vector<const Family*> families;  // others may be there for their profiles
  document.each<Family>([&](const Family& family) {
    if (family.category != BuiltInCategory::OST_ProfileFamilies) families.push_back(&family);
  });
  // One door family beside two profile families passes; profiles alone leave 0 and throw, before
  // any XML is written.
  if (families.size() != 1) throw InvalidOperationException("The file does not hold one family.");
  extractPartAtomFromFamily(*families[0], xmlFilePath);
}

}  // namespace Vantrel::Engine
