// Vocabularies of files outside of a model, and of models that several people work on.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// Whether masses are seen for a while wherever their category is hidden, and what of them.
ENUM(MassDisplayTemporaryOverrideType, ShowMassByViewSettings, ShowMassFormAndFloors, ShowMassSurfaceTypes,
     ShowMassZonesAndShades)

ENUM(ExternalFileReferenceType, None, TarsilLink, CADLink, DWFMarkup, KeynoteTable, Decal, Material)
// From where a path leads on: the folder of the model, nowhere, the server, or the libraries of the application.
ENUM(PathType, Relative, Absolute, Server, Content)
ENUM(LinkedFileStatus, Invalid = -1, Loaded, Unloaded, Imported, NotFound)
ENUM(MaterialPropertyPathType, General, Transparency, Cutouts, Bump, FinishBumps, ReliefPattern, Weathering)
// Whether a link comes along where its model is linked into a third one: an Overlay does not.
ENUM(AttachmentType, Attachment, Overlay)

ENUM(WorksetKind, OtherWorkset, FamilyWorkset, ViewWorkset, StandardWorkset, UserWorkset)
// In one view. UseGlobalSetting: as the document says for all.
ENUM(WorksetVisibility, Visible, Hidden, UseGlobalSetting)
ENUM(WorksharingDisplayMode, Off, CheckoutStatus, Owners, ModelUpdates, Worksets)
ENUM(CheckoutStatus, OwnedByCurrentUser, OwnedByOtherUser, NotOwned)
// UpdatedInCentral, DeletedInCentral: others have done so, and this copy does not have it yet.
ENUM(ModelUpdatesStatus, CurrentWithCentral, NotYetInCentral, DeletedInCentral, UpdatedInCentral)

}  // namespace Vantrel::Tarsil::DB
