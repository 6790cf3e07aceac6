// The words that tell a house, and what their numbers are.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Gathers the words of the trades and answers what number a word has in a storey. A number is
// sought under the storey, then under 0, which stands for the whole house, and then in the word's
// first value. change keeps this order valid by clearing a word's storeys when it sets the whole.
const std::vector<const HouseTrade*>& houseTrades() {
  static const std::vector<const HouseTrade*> all{&toldShell,    &toldStructure, &toldServices,   &toldFacades,
                                                  &toldFamilies, &toldEnergy,    &toldQuantities, &toldNotes};
  return all;
}
const std::vector<const HouseWord*>& houseWords() {
  // Holds pointers into the trades' lists, so the trades must be built before the first call and
  // their lists must stay as they are.
  static const std::vector<const HouseWord*> all = [] {
    std::vector<const HouseWord*> words;
    for (const HouseTrade* trade : houseTrades())
      for (const HouseWord& word : trade->words) words.push_back(&word);
    return words;
  }();
  return all;
}
const HouseWord& houseWord(const std::string& name) {
  for (const HouseWord* word : houseWords())
    if (name == word->name) return *word;
  throw std::logic_error("There is no word " + name);
}

double HouseNumbers::operator()(const std::string& name, int storey) const {
  const HouseWord& word = houseWord(name);
  // A word whose need is 0 counts as untold, whatever is stored for it. Needs are followed through
  // further needs.
  if (word.needs && !(*this)(word.needs, std::max(storey, 1))) return word.values[0];
  for (const int of : {storey, 0})
    if (const auto own = own_.find({name, of}); own != own_.end()) return own->second;
  return word.values[0];
}
double HouseNumbers::elevation(int storey) const {
  double sum = 0;
  // Storey 1 lies at 0, and storey 3 at the heights of 1 and 2 together.
  for (int below = 1; below < storey; ++below) sum += (*this)("height", below);
  return sum;
}
bool HouseNumbers::isCopied(const HouseWord& word) const {
  if (drawnAs() == DrawnAs::Storeys) return false;
  return word.of == HouseWord::Storey || (word.of == HouseWord::Facade && !(*this)("high facades"));
}
bool HouseNumbers::isShared(const HouseWord& word) const {
  if (word.of == HouseWord::Whole) return true;
  const bool isOfWholeWall = word.name == std::string("front") || word.name == std::string("thin facades");
  if (isOfWholeWall && (*this)("high facades")) return true;
  return drawnAs() != DrawnAs::Copies && isCopied(word);
}
void HouseNumbers::change(const HouseWord& word, int storey, double to) {
  if (isShared(word) || storey == 0) {
    // Otherwise a storey's own number would still hide the new one.
    std::erase_if(own_, [&](const auto& own) { return own.first.first == word.name; });
    storey = 0;
  }
  set(word.name, storey, to);
}
std::vector<HouseNumbers> HouseNumbers::simpler() const {
  std::vector<HouseNumbers> all;
  // Gives one house for each number told, with just that number taken away.
  for (const auto& [key, value] : own_) all.emplace_back(*this).own_.erase(key);
  return all;
}
std::string HouseNumbers::text() const {
  std::string text;
  for (const auto& [key, value] : own_) {
    if (value == houseWord(key.first).values[0]) continue;
    text += (text.empty() ? "" : ", ") + key.first + (key.second ? " " + std::to_string(key.second) : "");
    text += rounded(value);
  }
  return text;
}

}  // namespace Vantrel::Tarsil
