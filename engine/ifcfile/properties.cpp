// Sets of properties, as the file has them.
#include <cmath>
#include "engine/ifcexchange/store/measures.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcfile/IFCSource.h"
#include "foundation/digits.h"

namespace Vantrel::Engine {

// "IFCLABEL('T30')", "IFCBOOLEAN(.T.)", "IFCPOSITIVELENGTHMEASURE(1500.)"
void IFCSource::readValue(IFCProperty& property, std::string_view written) const {
  // An empty text has no bracket either, so back() is reached only where there is a last
  // character. In "IFCLABEL('T30')" the bracket is at 8 of 15 characters, which leaves 15 - 8 - 2
  // = 5 for the value, its quotes included.
  const std::size_t open = written.find('(');
  if (open == std::string_view::npos || written.back() != ')') return;
  const std::string_view value = written.substr(open + 1, written.size() - open - 2);
  if (value.empty()) return;
  property.measure = written.substr(0, open);
  if (value[0] == '\'') return void((property.value = fromStepText(value), property.type = ParameterType::Text));
  // The value stays unset, and addProperties leaves such a property out.
  if (value == ".U.") return;  // nobody knows
  if (value[0] == '.') return void((property.value = int(value == ".T."), property.type = ParameterType::YesNo));
  std::string entity(written.substr(0, open));
  // "IFCPOSITIVELENGTHMEASURE" is looked up as "IFCLENGTHMEASURE", while property.measure keeps
  // the name as it was written.
  if (const std::size_t sign = entity.find("POSITIVE"); sign != entity.npos) entity.erase(sign, 8);
  const auto measure = measureCalled(entity);
  property.type = measure ? measure->type : ParameterType::Number;
  const double number = numberIn(value);
  // Values with a unit of the file are converted by its factors: in millimetres, 1500 becomes 1500
  // * 0.001 / 0.3048 = 4.92 feet. Measures that are not known count as plain numbers with 0
  // dimensions, which divides by 1.
  if (entity == "IFCINTEGER") property.value = int(number), property.type = ParameterType::Integer;
  else if (property.type == ParameterType::Length) property.value = number * toFeet_;
  else if (property.type == ParameterType::Area) property.value = number * toSquareFeet_;
  else if (property.type == ParameterType::Volume) property.value = number * toCubicFeet_;
  else if (property.type == ParameterType::Angle) property.value = number * toRadians_;
  else property.value = number / std::pow(kFoot, measure ? measure->dimensions : 0);
}

// Thousands of things have properties of one name: nobody copies what the file has as it is.
std::string_view IFCSource::nameOf(const IFCAnyHandle& instance) {
  const std::string_view written = file.read(instance, "Name");
  const std::string name = nameIn(written);
  // Where the decoded name stands in the file letter by letter, a view of the file's text is
  // returned. A name such as 'Bob''s' differs from its decoded form and goes into names_, whose
  // entries must outlive the views given out.
  if (const std::string_view own = written.substr(1, written.size() - 1); own.starts_with(name))
    return own.substr(0, name.size());
  const std::lock_guard alone(naming_);
  return *names_.insert(name).first;
}

// "(IFCLABEL('NEW'))": one of several is what it is, more are a text.
void IFCSource::readValues(IFCProperty& property, std::string_view written) const {
  if (written.size() < 2 || written[0] != '(') return;
  std::string text;
  int count = 0;
  // Entries without a bracket are counted though they add no text, so one value beside an empty
  // entry is still read as several.
  for (StepValues values(written); !values.atEnd(); ++count) {
    const std::string_view value = values.next();
    const std::size_t open = value.find('(');
    if (open == std::string_view::npos) continue;
    const std::string_view own = value.substr(open + 1, value.size() - open - 2);
    text += (text.empty() ? "" : ", ") + (own.starts_with('\'') ? fromStepText(own) : std::string(own));
  }
  // A single value keeps its type and is converted: (IFCINTEGER(3)) is the integer 3. Several are
  // joined as they are written, without conversion: 3 and 5 become the text "3, 5".
  if (count == 1) readValue(property, written.substr(1, written.size() - 2));
  else if (!text.empty()) property.value = text;
}

void IFCSource::addProperties(IFCProperties& all, std::string_view set, const IFCAnyHandle& owner) {
  struct Group {  // properties can consist of others: "Legs.Wood"
    IFCAnyHandle owner;
    std::string within;
    int depth;
  };
  std::vector<Group> groups{{owner, "", 0}};
  std::set<IFCAnyHandle> known;  // a file may lead in circles: each is read once
  for (std::size_t i = 0; i < groups.size(); ++i) {
    // A copy, because adding a group below may move the list while this one is still in use.
    const Group group = groups[i];
    const IFCHandles properties = file.getHandles(group.owner, "HasProperties");
    if (i == 0) all.reserve(all.size() + std::size_t(properties.size()));  // there are millions: no more than they need
    for (const IFCAnyHandle& property : properties) {
      IFCProperty told{set, nameOf(property), {}, ParameterType::Text};
      // The joined name is kept in names_, which threads share under the lock. nameOf takes the
      // same lock and has released it by now; calling it from inside this block would lock twice.
      if (group.depth > 0) {
        const std::lock_guard alone(naming_);
        told.name = *names_.insert(group.within + "." + std::string(told.name)).first;
      }
      if (file.isA(property, "IfcPropertySingleValue")) readValue(told, file.read(property, "NominalValue"));
      else if (file.isA(property, "IfcPropertyEnumeratedValue"))
        readValues(told, file.read(property, "EnumerationValues"));
      else if (file.isA(property, "IfcPropertyListValue")) readValues(told, file.read(property, "ListValues"));
      else if (file.isA(property, "IfcComplexProperty") && group.depth < kDeepest && known.insert(property).second)
        groups.push_back({property, std::string(told.name), group.depth + 1});
      // Kinds that are not read here, and values that could not be read, still have no value and
      // are left out. A property that consists of others is such a one itself: only its parts are
      // listed.
      if (told.value.index() > 0) all.push_back(std::move(told));
    }
  }
}

IFCProperties IFCSource::getTypeProperties(const IFCAnyHandle& type) {
  IFCProperties all;
  // Without a type there are no sets, and the result is empty.
  for (const IFCAnyHandle& set : type.hasValue() ? file.getHandles(type, "HasPropertySets") : IFCHandles())
    if (file.isA(set, "IfcPropertySet")) addProperties(all, kTypeSet, set);
  return all;
}

IFCProperties IFCSource::getProperties(const IFCAnyHandle& product, std::string_view setName) {
  IFCProperties all;
  for (const IFCAnyHandle& set : properties_.all(file, product)) {
    if (!file.isA(set, "IfcPropertySet")) continue;
    const std::string_view name = nameOf(set);
    // An empty name asks for all sets; otherwise the name has to match exactly.
    if (!setName.empty() && name != setName) continue;
    addProperties(all, name, set);
  }
  return all;
}

}  // namespace Vantrel::Engine
