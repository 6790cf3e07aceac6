#include "interface/DB/parameters/Definition.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "interface/core/Call.h"
#include "interface/DB/parameters/DefinitionFile.h"

namespace Vantrel::Tarsil::DB {

using eng::ExternalParamDatabase;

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
eng::ParamDef InternalDefinition::native() const {
  auto definition = getParamDef(m_wpDocument.getValidPtr(), m_paramId);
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
  const auto id = DB::BuiltInParameter(m_paramId.get_IntegerValue());
  return isMember(id) ? id : DB::BuiltInParameter::INVALID;
}

// --- of a shared-parameter file

ExternalDefinition::ExternalDefinition(RefPtr<ExternalParamDatabase> database, const Guid& guid)
    : m_pDatabase(std::move(database)),
      m_guid(guid) {}
ExternalDefinition::~ExternalDefinition() = default;
const eng::ExternalParam& ExternalDefinition::native() const {
  validateManagedInstance(m_pDatabase->closed ? nullptr : m_pDatabase.ptr());
  const eng::ExternalParam* param = m_pDatabase->getParam(m_guid);
  validateNativeInstance(param);
  return *param;
}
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
        native();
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

}  // namespace Vantrel::Tarsil::DB
