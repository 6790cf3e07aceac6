/*
 * Serves parameter definitions from two sources: a document, where an id is the key, and an opened
 * shared-parameter file, where a GUID is. The objects keep the key and a pointer to the source, so
 * names and types are looked up at each call and fail once the source is closed or the entry has
 * gone. Collections are filled anew by renew, and changes go to the database, whose failed writes
 * become InvalidOperationException. All objects from one opened file share one database and its
 * closed flag.
 */
#include "interface/DB/parameters/Definition.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/parameters/ParamElem.h"
#include "foundation/letters.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using eng::ExternalParamDatabase;
using Exceptions::ArgumentNullException, Exceptions::InvalidOperationException;

// Definitions of documents come before those of files. Two of a document are ordered by id, two of
// a file by GUID: ids 5 and 9 give -1, 9 and 5 give 1, and equal ones 0.
int Definition::CompareTo(const Ref<Definition>& other) const {
  const auto *a = dynamic_cast<const InternalDefinition*>(this), *b = dynamic_cast<const InternalDefinition*>(&*other);
  if (a && b) return a->paramId() < b->paramId() ? -1 : b->paramId() < a->paramId();
  if (a || b) return a ? -1 : 1;
  const auto *x = dynamic_cast<const ExternalDefinition*>(this), *y = dynamic_cast<const ExternalDefinition*>(&*other);
  return x && y ? (x->get_GUID() < y->get_GUID() ? -1 : y->get_GUID() < x->get_GUID()) : 0;
}

// --- of a document

InternalDefinition::InternalDefinition(eng::ADocument& document, ElementId paramId)
    : m_wpDocument(&document),
      m_paramId(paramId) {}
// Translates the id for use in another document. Negative ids mean the same everywhere and pass
// unchanged, as do ids in their own document. Others go from id to GUID here and from GUID to id
// there; the result is an invalid id if the parameter is not shared or the other document lacks
// it.
ElementId InternalDefinition::paramIdIn(const eng::ADocument& document) const {
  if (m_paramId.get_IntegerValue() < 0 || m_wpDocument.ptr() == &document) return m_paramId;
  const auto* shared = m_wpDocument.getValidPtr().find<eng::ParamElemExternal>(m_paramId);
  const auto* same = shared ? eng::ParamElemExternal::find(document, shared->guid) : nullptr;
  return same ? same->id() : ElementId();
}
eng::ParamDef InternalDefinition::native() const {
  auto definition = getParamDef(m_wpDocument.getValidPtr(), m_paramId);
  // Must come before the dereference: the result is empty when the document no longer has the
  // parameter.
  validateNativeInstance(definition ? &*definition : nullptr);
  return *definition;
}
String InternalDefinition::get_Name() const {
  return call([&] { return String(native().caption); });
}
ParameterType InternalDefinition::get_ParameterType() const {
  return call([&] { return native().type; });
}
BuiltInParameterGroup InternalDefinition::get_ParameterGroup() const {
  return call([&] { return native().groupId; });
}
bool InternalDefinition::get_Visible() const {
  return call([&] { return native().userVisible; });
}
BuiltInParameter InternalDefinition::get_BuiltInParameter() const {
  // The id of a shared parameter is turned into the enumeration as well, so a number that is no
  // member has to become INVALID.
  const auto id = DB::BuiltInParameter(m_paramId.get_IntegerValue());
  return isMember(id) ? id : DB::BuiltInParameter::INVALID;
}

// --- of a shared-parameter file

ExternalDefinition::ExternalDefinition(RefPtr<ExternalParamDatabase> database, const Guid& guid)
    : m_pDatabase(std::move(database)),
      m_guid(guid) {}
ExternalDefinition::~ExternalDefinition() = default;
// Checks the file first and the entry second. The reference leads into the database's own list, so
// take what is needed from it before the list changes.
const eng::ExternalParam& ExternalDefinition::native() const {
  validateManagedInstance(m_pDatabase->closed ? nullptr : m_pDatabase.ptr());
  const eng::ExternalParam* param = m_pDatabase->getParam(m_guid);
  validateNativeInstance(param);
  return *param;
}
// The place in the database's list: 0 for the first parameter, 2 for the third, -1 if it is no
// longer there. It does not ask whether the file is closed.
int ExternalDefinition::GetHashCode() const {
  const eng::ExternalParam* param = m_pDatabase->getParam(m_guid);
  return param ? int(param - m_pDatabase->params().data()) : -1;
}
String ExternalDefinition::get_Name() const {
  return call([&] { return String(native().name); });
}
ParameterType ExternalDefinition::get_ParameterType() const {
  return call([&] { return native().type; });
}
// A shared file records no such group; it is given when the parameter is bound.
BuiltInParameterGroup ExternalDefinition::get_ParameterGroup() const { return BuiltInParameterGroup::INVALID; }
bool ExternalDefinition::get_Visible() const {
  return call([&] { return native().userVisible; });
}
Guid ExternalDefinition::get_GUID() const { return m_guid; }
Ref<DefinitionGroup> ExternalDefinition::get_OwnerGroup() const {
  return call([&] { return New<DefinitionGroup>(m_pDatabase, native().groupId); });
}
void ExternalDefinition::set_OwnerGroup(const Ref<DefinitionGroup>& ownerGroup) {
  call(
      [&](const eng::ExternalParamGroup& group) {
        // Called for its checks alone: a closed file or a vanished parameter is reported before
        // anything is written.
        native();
        // Group numbers have meaning only within their own database; number 1 of another file
        // would be some other group. A second opening of the same file counts as another one.
        if (!(ownerGroup->database() == m_pDatabase))
          throw Exceptions::ArgumentException("The group belongs to another file.", "ownerGroup");
        try {
          m_pDatabase->setGroup(m_guid, group.groupId);
        } catch (const Exceptions::IOException&) {
          throw Exceptions::InvalidOperationException("The shared parameter file was not successfully saved.");
        }
      },
      ARG(ownerGroup));
}

// --- DefinitionFile

static ExternalParamDatabase& opened(const RefPtr<ExternalParamDatabase>& database) {
  validateManagedInstance(database->closed ? nullptr : database.ptr());
  return *database;
}
// A change of the file that is made and written, or neither.
template<class F> static auto saved(F change) {
  try {
    return change();
  } catch (const Exceptions::IOException&) { throw InvalidOperationException(""); }
}

// --- definitions

Ref<Definition> Definitions::newDefinition(const String&, DB::ParameterType, bool) {
  throw InvalidOperationException("");
}
Ref<Definition> Definitions::get_Item(const String& name) const {
  return call([&]() -> Ref<Definition> {
    if (name.IsNull()) throw ArgumentNullException("");
    const std::string& wanted = name;
    // Names may repeat, so the first match in the collection's order wins; no match gives null.
    for (const Ref<Definition>& d : *this)
      if (const std::string own = d->get_Name(); equalIgnoringCase(own, wanted)) return d;
    return nullptr;
  });
}
Ref<Definition> Definitions::Create(const String& name, DB::ParameterType type, bool visible) {
  return call([&] { return newDefinition(name, type, visible); });
}

ExternalDefinitions::ExternalDefinitions(RefPtr<ExternalParamDatabase> database, int groupId)
    : m_pDatabase(std::move(database)),
      m_groupId(groupId) {
  // Stops Insert and Clear from outside. Create is not affected, since it goes through
  // newDefinition to the database.
  set_IsReadOnlyInternal(true);
}
ExternalDefinitions::~ExternalDefinitions() = default;
// Makes new objects each time, in the order of the file. Those handed out earlier stay usable, as
// they find their parameter by GUID.
void ExternalDefinitions::renew() {
  std::set<Ref<Definition>, ByAge> now;
  for (const eng::ExternalParam& p : opened(m_pDatabase).params())
    if (p.groupId == m_groupId) now.insert(New<ExternalDefinition>(m_pDatabase, p.guid));
  show(std::move(now));
}
Ref<Definition> ExternalDefinitions::newDefinition(const String& name, DB::ParameterType type, bool visible) {
  // A number outside the enumeration is turned into Invalid here, so the database never gets an
  // unknown one.
  const DB::ParameterType known = isMember(type) ? type : DB::ParameterType::Invalid;
  const Guid guid = saved([&] { return opened(m_pDatabase).addParam(name, known, m_groupId, visible); });
  return New<ExternalDefinition>(m_pDatabase, guid);
}

// --- groups

DefinitionGroup::DefinitionGroup(RefPtr<ExternalParamDatabase> database, int groupId)
    : m_pDatabase(std::move(database)),
      m_groupId(groupId) {}
DefinitionGroup::~DefinitionGroup() = default;
const eng::ExternalParamGroup& DefinitionGroup::native() const {
  const eng::ExternalParamGroup* group = opened(m_pDatabase).getGroup(m_groupId);
  validateNativeInstance(group);
  return *group;
}
String DefinitionGroup::get_Name() const {
  return call([&] { return String(native().name); });
}
Ref<Definitions> DefinitionGroup::get_Definitions() const {
  return call([&] {
    // Called for its checks: without it, a collection made earlier would be returned even if the
    // file is closed or the group gone.
    native();
    if (!m_pDefinitions) m_pDefinitions = New<ExternalDefinitions>(m_pDatabase, m_groupId);
    return m_pDefinitions;
  });
}

DefinitionGroups::DefinitionGroups(RefPtr<ExternalParamDatabase> database) : m_pDatabase(std::move(database)) {
  set_IsReadOnlyInternal(true);  // or Clear would empty the file
}
DefinitionGroups::~DefinitionGroups() = default;
void DefinitionGroups::renew() {
  std::set<Ref<DefinitionGroup>, ByAge> now;
  for (const eng::ExternalParamGroup& g : opened(m_pDatabase).groups())
    now.insert(New<DefinitionGroup>(m_pDatabase, g.groupId));
  show(std::move(now));
}
Ref<DefinitionGroup> DefinitionGroups::get_Item(const String& groupName) const {
  return call([&]() -> Ref<DefinitionGroup> {
    if (groupName.IsNull()) throw ArgumentNullException("");
    const std::string& name = groupName;
    const eng::ExternalParamGroup* group = opened(m_pDatabase).getGroup(name);
    return group ? New<DefinitionGroup>(m_pDatabase, group->groupId) : nullptr;
  });
}
Ref<DefinitionGroup> DefinitionGroups::Create(const String& name) {
  return call([&] {
    if (name.IsNull()) throw ArgumentNullException("");
    // The search ignores case, so "fire" is refused where "Fire" exists. This must come before the
    // group is added and written.
    if (get_Item(name)) throw InvalidOperationException("");
    saved([&] { opened(m_pDatabase).addGroup(name); });
    return get_Item(name);
  });
}

// --- the file

DefinitionFile::DefinitionFile(RefPtr<ExternalParamDatabase> database)
    : m_pExternalParamDatabase(std::move(database)) {}
DefinitionFile::~DefinitionFile() = default;
Ref<DefinitionGroups> DefinitionFile::get_Groups() const {
  return call([&] {
    opened(m_pExternalParamDatabase);
    // Made at the first call and kept, so later calls return the same collection, which renews its
    // content itself.
    if (!m_pDefinitionGroups) m_pDefinitionGroups = New<DefinitionGroups>(m_pExternalParamDatabase);
    return m_pDefinitionGroups;
  });
}
String DefinitionFile::get_Filename() const {
  return call([&] { return String(opened(m_pExternalParamDatabase).getSourceFilename()); });
}
// Sets a flag and frees nothing: groups and definitions still point to the database, and their
// checks need to read the flag.
void DefinitionFile::Dispose() { m_pExternalParamDatabase->closed = true; }

}  // namespace Vantrel::Tarsil::DB
