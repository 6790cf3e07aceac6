// The values that events of the application carry.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(DocumentType, Project, Family, Template, IFC, BuildingComponent, Other = 100)
ENUM(ImportExportFileFormat, DWG = 1, DWF = 2, DWFX = 4, GBXML = 6, FBX = 7, Image = 8, DGN = 9, Gradex3D = 10,
     Fabrion = 11, DXF = 12, SAT = 13, IFC = 14)

namespace Events {
ENUM(TarsilAPIEventStatus, Succeeded = 0, Failed = -1, Cancelled = 1)  // how that ended which an event reports
ENUM(UndoOperation, TransactionCommitted, TransactionRolledBack, TransactionGroupRolledBack, TransactionUndone,
     TransactionRedone)
}

}  // namespace Vantrel::Tarsil::DB
