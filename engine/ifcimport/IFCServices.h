// Ducts, pipes, trays and cables of an IFC file: what they become, what is joined, and which systems and circuits that
// makes.
#pragma once
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcimport/IFCImport.h"

namespace Vantrel::Engine {

class QynElectricalSystem;

class IFCServices {
  IFCImport& in_;
  ADocument& document_;
  IFCSource& from_;
  const IFCPorts& ports_;
  std::map<IFCAnyHandle, ConnectorId> connectors_{};  // by their ports
  int openJoints_ = 0;                                // that could not be made
  std::map<std::string, ElementId> panels_{};         // by their ids in the file, and by their names

  // Notes what a product becomes. Others may make something of it, where it becomes nothing here.
  void tryAs(const IFCAnyHandle& product, FunctionRef<ElementId()> make);
  ElementId addRun(const IFCAnyHandle& product);  // runs.cpp
  ElementId addHose(const IFCAnyHandle& product, const ARuntimeClass& kind, const ARuntimeClass& types);
  ElementId addInsulation(const IFCAnyHandle& product, const IFCAnyHandle& host);
  ElementId addFitting(const IFCAnyHandle& product);  // fittings.cpp
  void findConnectors();                              // joints.cpp
  void importJoints();
  ElementId joinPorts(const IFCPort& one, const IFCPort& other);
  void refusePorts();  // that are no connectors
  struct Member;
  void importGroups();  // systems.cpp
  std::vector<Member> membersOf(const IFCAnyHandle& group) const;
  void importPanels();
  ElementId addSystem(const IFCAnyHandle& group);
  ElementId addCircuit(const IFCAnyHandle& group);
  // Null: it serves nothing that is there. Where nobody names its panel, one of its members may be that.
  const QynElectricalSystem* addServing(const IFCAnyHandle& group, const Element*& panel);
public:
  explicit IFCServices(IFCImport& in) : in_(in), document_(in.document), from_(in.from), ports_(in.ports) {}
  void importRuns();     // with what lies around them, and the fittings between them
  void importSystems();  // once all is there that has ports: what is joined, and what belongs to systems and circuits
  IFCIds::Texts getPortIds(std::set<std::string>& taken) const;  // under which names and ids they go out again
  void tellOmissions(const std::string& path) const;             // in the journal
};

}  // namespace Vantrel::Engine
