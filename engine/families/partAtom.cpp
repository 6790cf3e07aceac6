#include "engine/families/partAtom.h"
#include <ctime>
#include <fstream>
#include "engine/application/ApplicationOptions.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/files/xml.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

// What people read; empty where there is nothing to tell.
static std::string textOf(const ADocument& document, ParameterType type, const ParameterValue& value) {
  if (const double* number = std::get_if<double>(&value)) {
    const auto unitType = unitTypeOf(type);
    return unitType ? formatValue(*unitType, getAUnits(document), *number) : toXml(*number);
  }
  if (const int* count = std::get_if<int>(&value)) return std::to_string(*count);
  if (const std::string* text = std::get_if<std::string>(&value)) return *text;
  const ElementId* id = std::get_if<ElementId>(&value);
  const Element* element = id ? document.find(*id) : nullptr;
  return element ? getElementName(*element) : "";
}

static void writeParameter(std::ostream& out, const Element& e, ElementId id) {
  const ParamDef def = *getParamDef(e.document(), id);
  const ParameterValue value = getParameterValue(e, id);
  const std::string text = textOf(e.document(), def.type, value);
  if (!def.userVisible || text.empty()) return;
  out << "    <part:parameter name=\"" << toXml(def.caption) << "\" type=\"" << nameOf(def.type) << '"';
  if (const double* number = std::get_if<double>(&value)) out << " value=\"" << toXml(*number) << '"';
  out << '>' << toXml(text) << "</part:parameter>\n";
}

void extractPartAtomFromFamily(const Family& family, const std::string& xmlFilePath) {
  const ADocument& document = family.document();
  const auto category = Category::find(document, family.category);
  const std::time_t now = std::time(nullptr);
  char updated[32];
  std::tm utc;
  std::strftime(updated, sizeof updated, "%Y-%m-%dT%H:%M:%SZ", ::gmtime_r(&now, &utc));
  replaceFile(xmlFilePath, [&](const std::string& fresh) {
    std::ofstream out(fresh);
    out << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
           "<entry xmlns=\"http://www.w3.org/2005/Atom\" xmlns:part=\"urn:tarsil:part\">\n"
           "  <title>"
        << toXml(family.name) << "</title>\n  <id>urn:tarsil:" << document.getTimeInvariantId(family.id()).toString()
        << "</id>\n  <updated>" << updated << "</updated>\n  <author><name>"
        << toXml(document.application().service<ApplicationOptions>().userName) << "</name></author>\n";
    if (category) out << "  <category term=\"" << toXml(category->getName()) << "\"/>\n";
    for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(family.id())) {
      out << "  <part:type name=\"" << toXml(type->name) << "\">\n";
      for (ElementId id : publicListParams(*type)) writeParameter(out, *type, id);
      out << "  </part:type>\n";
    }
    out << "</entry>\n";
    if (!out.flush()) throw FileAccessException("The file " + xmlFilePath + " could not be written.");
  });
}

void extractPartAtomFromFamilyFile(TarsilApplication& application, const std::string& familyFilePath,
                                   const std::string& xmlFilePath) {
  ADocument document(application);  // nobody else sees it
  DocumentFile::open(document, familyFilePath);
  std::vector<const Family*> families;  // others may be there for their profiles
  document.elements().each(classOf<Family>(), [&](const Element& e) {
    const auto& family = static_cast<const Family&>(e);
    if (family.category != BuiltInCategory::OST_ProfileFamilies) families.push_back(&family);
  });
  if (families.size() != 1) throw InvalidOperationException("The file does not hold one family.");
  extractPartAtomFromFamily(*families[0], xmlFilePath);
}

}  // namespace Vantrel::Engine
