/*
 * Adds a tray connector to the engine's document of a family. Face and shape are set before the
 * document regenerates, so that it does so with both; without isRound the shape keeps its default.
 */
#include "library/trayConnector.h"
#include "engine/connectors/ConnectorElem.h"
#include "interface/core/Call.h"

namespace library {

Ref<Element> newTrayConnector(const Ref<Document>& family, const Ref<Reference>& face, bool isRound) {
  namespace eng = Vantrel::Engine;
  return call([&] {
    eng::ADocument& document = engine(family);
    const auto made = document.add<eng::TrayConnectorElem>();
    made->face = face->usedIn(document, "face");
    if (isRound) made->shape = eng::ConnectorProfileType::RoundProfile;
    document.regenerate();
    return wrap<Element>(&*made);
  });
}

}  // namespace library
