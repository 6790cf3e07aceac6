// The shared-parameter file: definitions that many documents use, in groups. A text file, a line for each, that people
// can read and compare:
//   group      1  Doors
//   parameter  5c2f...-...  Fire rating  Text  1  visible
// with tabs between the fields.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/parameters/ParamDef.h"

namespace Vantrel::Engine {

struct ExternalParamGroup {
  int groupId = 0;
  std::string name;
};
struct ExternalParam {
  Guid guid;
  std::string name;
  ParameterType type = ParameterType::Invalid;
  int groupId = 0;
  bool userVisible = true;
  std::size_t at = 0;  // where its line begins in the file
};

class ExternalParamDatabase : public ThreadSafeReferenceCount {
  std::string sourceFilename_;
  std::vector<ExternalParamGroup> groups_;
  std::vector<ExternalParam> params_;
  void read(std::string_view text);
  void readLines(std::string_view text, std::string_view wanted);
public:
  static bool exists(const std::string& path);
  static RefPtr<ExternalParamDatabase> open(const std::string& path);  // throws when it is no such file
  bool closed = false;                                                 // its public file was disposed

  const std::string& getSourceFilename() const { return sourceFilename_; }
  const std::vector<ExternalParamGroup>& groups() const { return groups_; }
  const std::vector<ExternalParam>& params() const { return params_; }
  const ExternalParamGroup* getGroup(std::string_view name) const;  // whatever the case of its letters
  const ExternalParamGroup* getGroup(int id) const;
  const ExternalParam* getParam(const Guid& guid) const;

  // Each is in the file when the call returns. When the file cannot be written, nothing has changed, and it throws.
  void addGroup(const std::string& name);
  Guid addParam(const std::string& name, ParameterType type, int groupId, bool userVisible);
  void setGroup(const Guid& guid, int groupId);
private:
  using Change = FunctionRef<void(const ExternalParamDatabase& now, std::string& text)>;
  void save(Change change);
};

// Settings of the application that concern parameters.
struct ParameterOptions : Service {
  std::string externalParamFile;
};

}  // namespace Vantrel::Engine
