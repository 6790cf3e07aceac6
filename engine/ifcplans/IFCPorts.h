// The ports of an IFC file: where ducts, pipes and wires meet what it shows, and which of them are joined.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/runs/QynCurve.h"

namespace Vantrel::Engine {

struct IFCPort {
  IFCAnyHandle handle;
  std::string name{};
  Domain domain{};
  geo::Trf place;                    // z leads out of its element
  IFCProperties told{};              // of the connector, where its program says that
  std::optional<Profile> profile{};  // none: nobody knows it
  Tarsil::DB::FlowDirectionType way{};
  bool isMissing = false;  // the file has none, but its thing is in a system or a circuit

  // Under the name that users read; null: it is not told.
  const ParameterValue* find(BuiltInParameter id) const;
  template<class T> std::optional<T> valueOf(BuiltInParameter id) const {
    const ParameterValue* value = find(id);
    const T* own = value ? std::get_if<T>(value) : nullptr;
    return own ? std::optional(*own) : std::nullopt;
  }
};

class IFCPorts {
  std::map<IFCAnyHandle, std::vector<IFCPort>> ofProducts_;  // in the order of the file
  std::map<IFCAnyHandle, IFCAnyHandle> owners_;              // by ports
  std::vector<std::pair<IFCAnyHandle, IFCAnyHandle>> joints_;
  void add(IFCSource& from, const IFCAnyHandle& port, const IFCAnyHandle& product);
  void addMissing(IFCSource& from, const IFCAnyHandle& group);
  void spreadDomains();
  void face(IFCSource& from, const IFCAnyHandle& product, std::vector<IFCPort>& ports) const;
public:
  void read(IFCSource& from);
  std::span<const IFCPort> of(const IFCAnyHandle& product) const;
  const std::map<IFCAnyHandle, std::vector<IFCPort>>& all() const { return ofProducts_; }  // by products
  const std::vector<std::pair<IFCAnyHandle, IFCAnyHandle>>& joints() const { return joints_; }
  const IFCPort* find(const IFCAnyHandle& port) const;  // null: it is none that can be read
  IFCAnyHandle ownerOf(const IFCAnyHandle& port) const;
};

// What an element of a network carries, as its entity, its type or its name says. Undefined: none does.
Domain domainOf(const IFCSource& from, const IFCAnyHandle& product);

}  // namespace Vantrel::Engine
