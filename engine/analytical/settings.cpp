/*
 * Gives out default settings whatever the document, and takes a document to have them if it holds
 * a ProjectInfo.
 */
#include "engine/analytical/settings.h"
#include "engine/document/ADocument.h"
#include "engine/project/ProjectInfo.h"

namespace Vantrel::Engine {

bool AnalysisSettings::areIn(const ADocument& document) { return document.only<ProjectInfo>(); }
AnalysisSettings AnalysisSettings::of(const ADocument&) { return {}; }

}  // namespace Vantrel::Engine
