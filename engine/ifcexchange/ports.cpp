/*
 * Translates between connector domains and the words for them, and keeps the identities of ports
 * as lines of text. A line is written by addPortId and read back by findPortId, so both must agree
 * on its form: number, guid, name.
 */
#include "engine/ifcexchange/ports.h"
#include <sstream>

namespace Vantrel::Engine {

static constexpr std::pair<Domain, const char*> domainWords[]{{Domain::DomainHvac, "DUCT"},
                                                              {Domain::DomainPiping, "PIPE"},
                                                              {Domain::DomainElectrical, "CABLE"},
                                                              {Domain::DomainCableTrayConduit, "CABLECARRIER"}};

std::string wordOf(Domain domain) {
  for (const auto& [known, word] : domainWords)
    if (known == domain) return word;
  return "";
}
// The table has capitals, so "duct" is raised to "DUCT" before it is compared. Unknown words give
// DomainUndefined.
Domain domainCalled(std::string word) {
  for (char& c : word) c = char(std::toupper(c));
  for (const auto& [domain, known] : domainWords)
    if (word == known) return domain;
  return Domain::DomainUndefined;
}

// The name stands last because it may contain spaces. A line break in it would end the record too
// early and becomes a space.
void addPortId(std::string& lines, const IFCPortId& id) {
  std::string name = id.name;
  for (char& c : name)
    if (c == '\n') c = ' ';
  lines += std::to_string(id.number) + " " + id.guid + " " + name + "\n";
}
std::optional<IFCPortId> findPortId(const std::string& lines, int number) {
  std::istringstream in(lines);
  for (std::string line; std::getline(in, line);) {
    std::istringstream words(line);
    IFCPortId id;
    words >> id.number >> id.guid;
    // Drops the one space after the guid, so that getline takes the name as it was: "3 abc Supply
    // air" gives 3, "abc" and "Supply air".
    words.get();
    std::getline(words, id.name);
    if (id.number == number) return id;
  }
  return {};
}

}  // namespace Vantrel::Engine
