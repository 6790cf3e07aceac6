// Libraries of property sets as XML files:
//   <PropertySetLibrary name="Steels" locked="true">
//     <PropertySet name="S235" aspect="Structural" behavior="Isotropic">
//       <Property name="PHY_MATERIAL_PARAM_YOUNG_MOD1">64000000</Property>
#include <charconv>
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/files/xml.h"
#include "engine/files/XmlWriter.h"
#include "engine/materials/PropertySetLibrary.h"

namespace Vantrel::Engine {

// What is neither a double nor an int has to be a string, or std::get throws.
static std::string textOf(const ParameterValue& value) {
  if (const double* number = std::get_if<double>(&value)) return toXml(*number);
  if (const int* count = std::get_if<int>(&value)) return std::to_string(*count);
  return std::get<std::string>(value);
}

void PropertySetLibrary::exportXml(const std::string& fileName) const {
  // The two flags are written separately and just when set, so that a locked library does not come
  // back with readOnly set as well. On reading, a missing flag means false.
  XmlWriter::Attributes attributes{{"name", name}};
  if (readOnly) attributes.emplace_back("readOnly", "true");
  if (locked) attributes.emplace_back("locked", "true");
  writeXml(fileName, [&](XmlWriter& to) {
    to.element("PropertySetLibrary", attributes, [&] {
      for (const auto& [setName, set] : *sets)
        to.element("PropertySet",
                   {{"name", setName}, {"aspect", nameOf(set.aspect)}, {"behavior", nameOf(set.behavior)}}, [&] {
                     // Values that equal the prototype are not stored, so they are missing in the
                     // file too, and applyTo fills them in later.
                     for (const auto& [id, value] : *set.values)
                       to.text("Property", textOf(value), {{"name", nameOf(BuiltInParameter(id.get_IntegerValue()))}});
                   });
    });
  });
}

// --- reading

[[noreturn]] static void refuse(const std::string& what) {
  throw InvalidDataStreamException("This is no library of property sets: " + what + ".");
}

// Counts up from 0 and stops at the first number that is no member, so it suits enumerations
// without gaps. A missing attribute arrives here as an empty name.
template<class E> static E memberNamed(const std::string& name) {
  for (int i = 0; isMember(E(i)); ++i)
    if (nameOf(E(i)) == name) return E(i);
  refuse("\"" + name + "\" is unknown");
}

template<class N> static N numberIn(const std::string& text) {
  const std::string digits = trimmed(text);
  N number{};
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  // The whole text has to be used up: "12 mm" stops after 12 and is refused, as is "1.5" where an
  // int is wanted. Empty text and numbers out of range set the error.
  if (error != std::errc() || end != digits.data() + digits.size()) refuse("\"" + text + "\" is no number");
  return number;
}

// The value as the parameter of a property set keeps it.
static ParameterValue valueOf(const Field& field, const std::string& text) {
  // Numbers are read from trimmed text, whereas a string is kept with its blanks.
  const ParameterValue value = field.storage == StorageType::Double    ? ParameterValue(numberIn<double>(text))
                               : field.storage == StorageType::Integer ? ParameterValue(numberIn<int>(text))
                                                                       : ParameterValue(text);
  // The value is tried on an element that belongs to no document, because isPossible judges a
  // field within an element. The trial is dropped at the end.
  const Owner<Element> trial = classOf<PropertySetElement>().create();
  field.type->set(field.of(*trial), value);
  if (!field.isPossible(field.of(*trial))) refuse("\"" + text + "\" is no value of a material");
  return value;
}

namespace {
// Reading takes place in the constructor. A file that is refused throws there, and what was
// gathered so far goes with it.
struct LibraryFile {  // what it says, before any of it gets into a document
  std::string name;
  bool readOnly = false, locked = false;
  PropertySetLibrary::Sets sets;

  explicit LibraryFile(const std::string& path) {
    readXml(
        path, [&](const std::string& element, const XmlAttributes& attributes) { begin(element, attributes); },
        [&](const std::string& element, const std::string& text) { end(element, text); });
  }
private:
  // How many elements are open: begin checks the level before counting up, and end counts down
  // before it looks.
  int depth_ = 0;
  // Points into sets, at the set opened last, which the properties that follow belong to.
  StoredPropertySet* set_ = nullptr;
  const Field* field_ = nullptr;  // null: a property that this version does not know

  static std::string nameIn(const XmlAttributes& attributes) {
    const auto found = attributes.find("name");
    const std::string name = found == attributes.end() ? "" : trimmed(found->second);
    if (name.empty()) refuse("a name is missing");
    return name;
  }
  void begin(const std::string& element, const XmlAttributes& attributes) {
    static constexpr const char* levels[] = {"PropertySetLibrary", "PropertySet", "Property"};
    // The depth is tested first, since levels has no entry 3. At depth 1, for example, nothing but
    // a PropertySet may begin.
    if (depth_ == 3 || element != levels[depth_]) refuse("<" + element + "> stands in the wrong place");
    const auto says = [&](const char* what) {
      const auto found = attributes.find(what);
      return found == attributes.end() ? std::string() : found->second;
    };
    // Elements on all three levels need a name that is not blank.
    const std::string own = nameIn(attributes);
    if (depth_ == 0) {
      name = own;
      // Nothing but the exact text "true" counts; "1" or "True" leaves the flag false.
      readOnly = says("readOnly") == "true";
      locked = says("locked") == "true";
    } else if (depth_ == 1) {
      if (hasProhibitedChars(own)) refuse("\"" + own + "\" is no name");
      // Has to come before the next line, which would hand out the existing entry and mix both
      // sets.
      if (sets.find(own) != sets.end()) refuse("it has two sets with the name " + own);
      set_ = &sets[own];
      set_->aspect = memberNamed<MaterialAspect>(says("aspect"));
      set_->behavior = memberNamed<MaterialBehaviourType>(says("behavior"));
    } else {
      // Cleared first, or the text of an unknown property would go to the field of the one before
      // it.
      field_ = nullptr;
      for (const Field& f : classOf<PropertySetElement>().fields)
        if (f.traits.link == Link::None && f.traits.parameter != BuiltInParameter::INVALID &&
            nameOf(f.traits.parameter) == own)
          field_ = &f;
    }
    ++depth_;
  }
  void end(const std::string&, const std::string& text) {
    // Closing a Property takes the depth from 3 to 2, closing a PropertySet from 2 to 1, so text
    // of the outer elements is ignored. If a property occurs twice in a set, the later value
    // stays.
    if (--depth_ == 2 && field_)
      set_->values.edit([&](auto& values) { values[field_->traits.parameter] = valueOf(*field_, text); });
  }
};
}  // namespace

ElementId PropertySetLibrary::importXml(ADocument& document, const std::string& fileName, bool overwriteExisting) {
  // Read completely before the document is touched, so a faulty file changes nothing in it.
  LibraryFile file(fileName);
  const ElementId known = find(document, file.name);
  const bool overwrites = overwriteExisting && known != ElementId();
  // Asks the library that is already there, not the one in the file. It has to happen before the
  // edit, as the flags are replaced below.
  if (overwrites) document.at<PropertySetLibrary>(known).requireWritable();
  const auto isFree = [&](const std::string& name) { return find(document, name) == ElementId(); };
  const auto library = overwrites ? document.edit(document.at<PropertySetLibrary>(known))
                                  : document.add<PropertySetLibrary>();
  // When overwriting, the name is taken by the very library that gets it, so it need not be free.
  library->name = overwrites || isFree(file.name) ? file.name : nextName(file.name, isFree);
  // The fields are assigned directly: setName would refuse once the flags are set, and setReadOnly
  // once the library is locked.
  library->readOnly = file.readOnly;
  library->locked = file.locked;
  // Replaces the whole map, so sets that the file does not have are gone from an overwritten
  // library.
  library->sets = std::move(file.sets);
  return library->id();
}

}  // namespace Vantrel::Engine
