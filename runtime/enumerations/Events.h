// The events of documents and of the application by name, for those who only hand them on, and the values that they
// carry.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Engine {
#define EVENT(Name, ...) struct Name##EventArgs;
#include "runtime/vocabulary/events.inc"
}
namespace Vantrel::Tarsil::DB {

ENUM(DocumentType, Project, Family, Template, IFC, BuildingComponent, Other = 100)
ENUM(ImportExportFileFormat, DWG = 1, DWF = 2, DWFX = 4, GBXML = 6, FBX = 7, Image = 8, DGN = 9, Gradex3D = 10,
     Fabrion = 11, DXF = 12, SAT = 13, IFC = 14)

namespace Events {
#define EVENT(Name, ...) class Name##EventArgs;
#include "runtime/vocabulary/events.inc"
ENUM(TarsilAPIEventStatus, Succeeded = 0, Failed = -1, Cancelled = 1)  // how that ended which an event reports
ENUM(UndoOperation, TransactionCommitted, TransactionRolledBack, TransactionGroupRolledBack, TransactionUndone,
     TransactionRedone)
}

}  // namespace Vantrel::Tarsil::DB
