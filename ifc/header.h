// What the header section of a STEP file says about it: three records, each a plain value.
#pragma once
#include <string_view>
#include <vector>
#include "ifc/values/aggregates.h"

namespace ifc {
class Reader;
class Writer;

struct HeaderRecord {  // one of the three, by its attributes
  struct Attribute {
    std::string_view name;
    IfcString* text;  // or a list of them
    IfcList<IfcString>* list = nullptr;
  };
  std::string_view keyword;
  std::vector<Attribute> attributes;

  bool check() const;  // reports every unset or overlong text
  void write(Writer&) const;
};

}  // namespace ifc

class IfcHeaderFileName {  // FILE_NAME
  IfcString name_, timeStamp_;
  IfcList<IfcString> author_, organization_;
  IfcString preprocessorVersion_, originatingSystem_, authorisation_;
public:
  IfcHeaderFileName() = default;
  // Of a file to be written. The time stamp is the local time of now.
  IfcHeaderFileName(const IfcString& name, const IfcList<IfcString>& author, const IfcList<IfcString>& organization,
                    const IfcString& preprocessorVersion, const IfcString& originatingSystem,
                    const IfcString& authorisation);

  const IfcString& GetName() const { return name_; }
  const IfcString& GetTimeStamp() const { return timeStamp_; }
  const IfcList<IfcString>& GetAuthor() const { return author_; }
  const IfcList<IfcString>& GetOrganization() const { return organization_; }
  const IfcString& GetPreprocessorVersion() const { return preprocessorVersion_; }
  const IfcString& GetOriginatingSystem() const { return originatingSystem_; }
  const IfcString& GetAuthorisation() const { return authorisation_; }

  ifc::HeaderRecord record();
};

class IfcHeaderFileDescription {  // FILE_DESCRIPTION
  IfcList<IfcString> description_;
  IfcString implementationLevel_;
public:
  IfcHeaderFileDescription() = default;
  explicit IfcHeaderFileDescription(const IfcList<IfcString>& description, const IfcString& implementationLevel = {})
      : description_(description),
        implementationLevel_(implementationLevel) {}

  const IfcList<IfcString>& GetDescription() const { return description_; }
  const IfcString& GetImplementationLevel() const { return implementationLevel_; }  // writing a file sets it

  ifc::HeaderRecord record();
};

class IfcHeaderFileSchema {  // FILE_SCHEMA
  IfcList<IfcString> identifiers_;
public:
  IfcHeaderFileSchema() = default;
  explicit IfcHeaderFileSchema(const IfcList<IfcString>& identifiers) : identifiers_(identifiers) {}

  const IfcList<IfcString>& GetSchemaIdentifiers() const { return identifiers_; }

  ifc::HeaderRecord record();
};

namespace ifc {

// Reads to the end of the header section. What is missing there is reported, and unset afterwards.
void readHeader(Reader&, IfcHeaderFileName&, IfcHeaderFileDescription&, IfcHeaderFileSchema&);

}  // namespace ifc
