/*
 * Reads, checks and writes the three records of a file header through one description of them.
 * Each record() pairs a keyword with a table of attribute names and pointers to the members that
 * hold their values. HeaderReading fills the members through these pointers, and check and write
 * walk the same table, so its order is the order of the parameters in the file. The pointers lead
 * into the header object, which must outlive its HeaderRecord.
 */
#include "ifc/header.h"
#include <ctime>
#include "ifc/step/reader.h"
#include "ifc/step/writer.h"
#include "ifc/text/unicode.h"

namespace ifc {
namespace {

// The parameters of a header record into its attributes. No record tells its number, so messages say #0, and they
// count the attributes of all records, the first as 0.
class HeaderReading {
  // An unset parameter gives a default text without a message; one of another form gives the same,
  // but is reported.
  IfcString text(const Record& record, std::uint32_t parameter) const {
    const Parameter& p = record[parameter];
    if (p.form != Parameter::Text) {
      if (p.form != Parameter::Unset) report(20011, where_, record.show(parameter));
      return {};
    }
    return IfcString(record.text(p));
  }

  IfcList<IfcString> list(const Record& record, std::uint32_t parameter) const {
    const Parameter& p = record[parameter];
    IfcList<IfcString> texts;
    if (p.form == Parameter::List) {
      // Sets a list without entries apart from an unset one: write makes () of the first and $ of
      // the second, and check reports them under different numbers.
      texts.SetEmpty();
      // Index 0 ends the chain. An entry that is no text is still added as a default one, so those
      // after it keep their places.
      for (std::uint32_t i = p.first; i; i = record[i].next) texts.Add(text(record, i));
    } else if (p.form != Parameter::Unset) {
      report(20007, where_, record.show(parameter));
    }
    return texts;
  }

  // Carried on from record to record: if a FILE_DESCRIPTION with both its attributes comes first,
  // they count as 0 and 1, and the time_stamp of a FILE_NAME after it is 3.
  Reading where_{0, 0};
public:
  // Walks attributes and parameters side by side. If the parameters run out, that is reported once
  // and the other attributes keep what they had; if some are left over, only the first of them is
  // shown.
  void read(const Record& record, const HeaderRecord& into) {
    std::uint32_t parameter = record.parts.front().parameters;
    for (const HeaderRecord::Attribute& a : into.attributes) {
      if (!parameter) return report(20028, where_);
      if (a.text) *a.text = text(record, parameter);
      else *a.list = list(record, parameter);
      parameter = record[parameter].next;
      ++where_.attribute;
    }
    if (parameter) report(10008, where_, record.show(parameter));
  }
};

// A text of 256 characters passes and one of 257 is reported; the length is that of
// countCharacters, not the size of the view.
bool checkText(const InHeader& where, const IfcString& text) {
  constexpr std::size_t most = 256;
  if (!text.HasValue()) report(20052, where);
  else if (const std::size_t length = countCharacters(text.view()); length > most) report(20053, where, length);
  else return true;
  return false;
}

void writeText(Writer& writer, const IfcString& text) {
  if (text.HasValue()) writer.text(text.view());
  else writer.put('$');
}

}  // namespace

bool HeaderRecord::check() const {
  bool good = true;
  // &= does not stop at the first failure, so one call reports the faults of all attributes.
  for (const Attribute& a : attributes) {
    const InHeader where{keyword, a.name};
    if (a.text) {
      good &= checkText(where, *a.text);
    } else if (!a.list->HasValue() || a.list->GetCount() == 0) {
      report(a.list->HasValue() ? 20054 : 20052, where);
      good = false;
    } else {
      for (const IfcString& text : *a.list) good &= checkText(where, text);
    }
  }
  return good;
}

void HeaderRecord::write(Writer& writer) const {
  writer.put(keyword);
  writer.open();
  for (const Attribute& a : attributes) {
    // Comparing addresses finds the first attribute, which works only because a is a reference
    // into attributes and not a copy.
    if (&a != &attributes.front()) writer.separator();
    if (a.text) {
      writeText(writer, *a.text);
    } else if (!a.list->HasValue()) {
      writer.put('$');
    } else {
      writer.put('(');
      bool first = true;
      for (const IfcString& text : *a.list) {
        if (!std::exchange(first, false)) writer.separator();
        writeText(writer, text);
      }
      writer.put(')');
    }
  }
  writer.put(");\n");
}

void readHeader(Reader& reader, IfcHeaderFileName& fileName, IfcHeaderFileDescription& fileDescription,
                IfcHeaderFileSchema& fileSchema) {
  // Attributes that the file does not give must not keep values from an earlier reading.
  fileName = {};
  fileDescription = {};
  fileSchema = {};
  const HeaderRecord known[] = {fileName.record(), fileDescription.record(), fileSchema.record()};
  bool seen[std::size(known)] = {};
  HeaderReading reading;
  while (!reader.cancelled()) {
    const Record* record = reader.record();
    if (!record) break;
    const Record::Part& part = record->parts.front();
    // The place in known is also the place in seen. Records may come in any order, and of two with
    // the same keyword the first counts, as the second is reported but not read.
    const auto* into = std::ranges::find(known, part.keyword, &HeaderRecord::keyword);
    if (part.userDefined) report(10027, Nowhere(), part.keyword);
    else if (into == std::end(known)) report(10026, Nowhere(), part.keyword);
    else if (std::exchange(seen[into - known], true)) report(10029, Nowhere(), part.keyword);
    else reading.read(*record, *into);
  }
  for (std::size_t i = 0; i < std::size(known); ++i)
    if (!seen[i]) report(20044, Nowhere(), known[i].keyword);
}

}  // namespace ifc

IfcHeaderFileName::IfcHeaderFileName(const IfcString& name, const IfcList<IfcString>& author,
                                     const IfcList<IfcString>& organization, const IfcString& preprocessorVersion,
                                     const IfcString& originatingSystem, const IfcString& authorisation)
    : name_(name),
      author_(author),
      organization_(organization),
      preprocessorVersion_(std::string(preprocessorVersion.view()).append(" - 1.0").c_str()),
      originatingSystem_(originatingSystem),
      authorisation_(authorisation) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char stamp[32];
  // Local time without an offset from UTC; with a year of four digits it takes 19 characters and
  // the closing null.
  std::strftime(stamp, sizeof stamp, "%Y-%m-%dT%H:%M:%S", &local);
  timeStamp_ = stamp;
}

// Exactly one pointer is set for each attribute: a text comes second in the braces, and a list
// comes third after a null, by which read, check and write tell them apart.
ifc::HeaderRecord IfcHeaderFileName::record() {
  return {"FILE_NAME",
          {{"name", &name_},
           {"time_stamp", &timeStamp_},
           {"author", nullptr, &author_},
           {"organization", nullptr, &organization_},
           {"preprocessor_version", &preprocessorVersion_},
           {"originating_system", &originatingSystem_},
           {"authorisation", &authorisation_}}};
}

ifc::HeaderRecord IfcHeaderFileDescription::record() {
  return {"FILE_DESCRIPTION",
          {{"description", nullptr, &description_}, {"implementation_level", &implementationLevel_}}};
}

ifc::HeaderRecord IfcHeaderFileSchema::record() {
  return {"FILE_SCHEMA", {{"schema_identifiers", nullptr, &identifiers_}}};
}
