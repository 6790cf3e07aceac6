/*
 * Reads a gbXML file into plain records and then carries them over to the spaces of the model. The
 * reader calls begin and end for each element; a stack of open elements tells end which parent a
 * text belongs to. Results are gathered apart from the spaces and joined to them by id after
 * reading. Only then are spaces looked up and changed, and just where the file differs from them.
 */
#include "engine/exchange/importGbxml.h"
#include <charconv>
#include <map>
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/exchange/gbxmlSpaces.h"
#include "engine/files/xml.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/units/values.h"
#include "foundation/letters.h"

namespace Vantrel::Engine {

namespace {

struct SpaceInFile {
  std::string id;
  ElementId number;  // in the model from which it comes
  std::string conditionType, spaceType;
  std::map<const SpaceFigure*, double> figures{};  // in the units of the model
};

struct EnergyFile {
  std::vector<SpaceInFile> spaces;

  explicit EnergyFile(const std::string& path) {
    readXml(
        path, [&](const std::string& name, const XmlAttributes& attributes) { begin(name, attributes); },
        [&](const std::string& name, const std::string& text) { end(name, trimmed(text)); });
    // Joined at the end, so Results may stand before or after their Space in the file. Results for
    // an id that no Space has are dropped.
    for (const Result& r : results_)
      if (const auto space = places_.find(r.spaceId); space != places_.end())
        spaces[space->second].figures[r.figure] = r.value;
  }

private:
  struct Open {
    std::string name;
    XmlAttributes attributes;
    std::string at(const char* what) const {
      const auto found = attributes.find(what);
      return found == attributes.end() ? "" : found->second;
    }
  };
  struct Result {
    const SpaceFigure* figure;
    std::string spaceId;
    double value = 0;
  };
  std::vector<Open> open_;
  std::vector<Result> results_;
  std::map<std::string, std::size_t> places_;  // of spaces, by their ids

  [[noreturn]] static void refuse(const std::string& what) {
    throw InvalidDataStreamException("This is no energy model: " + what + ".");
  }
  static double numberIn(const std::string& text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be the number: "1,5" stops at the comma and is refused. from_chars also
    // accepts "inf" and "nan", hence the test for finite values.
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
      refuse("\"" + text + "\" is no number");
    return number;
  }
  static const SpaceFigure* findFigure(const std::string& name, const std::string& kind) {
    for (const SpaceFigure& f : SpaceFigure::all())
      if (name == f.name && (!f.kind || equalIgnoringCase(kind, f.kind))) return &f;
    return nullptr;
  }
  static double measured(const SpaceFigure& figure, const std::string& unit, const std::string& text) {
    const double number = numberIn(text);
    // A missing unit means the first of the list. A negative number passes for results alone,
    // where its size counts: -2000 Watt is taken as 2000, but -3 people are refused. A value that
    // overflows in conversion is refused too.
    for (const SpaceFigure::Unit& u : figure.units)
      if ((unit.empty() || unit == u.name) && (number >= 0 || figure.isResult)) {
        // Some programs count the heat that leaves a space below zero.
        if (const double value = toInternal(u.type, std::abs(number)); std::isfinite(value)) return value;
      }
    refuse(text + " " + unit + " is no " + figure.name);
  }

  void begin(const std::string& name, const XmlAttributes& attributes) {
    if (open_.empty() && name != "gbXML") refuse("it begins with <" + name + ">");
    open_.push_back({name, attributes});
    const Open& own = open_.back();
    if (name == "Space") {
      // The index is taken before the push, so it points to the new entry. If an id comes twice,
      // results go to the later space.
      places_[own.at("id")] = spaces.size();
      spaces.push_back({own.at("id"), {}, own.at("conditionType"), own.at("spaceType")});
    } else if (name == "Results") results_.push_back({findFigure(name, own.at("resultsType")), ""});
  }
  void end(const std::string& name, const std::string& text) {
    const Open own = std::move(open_.back());
    open_.pop_back();
    // begin adds an entry even for an unknown resultsType, with a null figure, so that
    // results_.back() belongs to the element that is open. It has to go before the next one is
    // joined or read.
    if (name == "Results" && !results_.back().figure) results_.pop_back();  // nobody here asks for it
    if (open_.empty()) return;
    const Open& parent = open_.back();
    if (parent.name == "Space") {
      SpaceInFile& space = spaces.back();
      if (name == "CADObjectId") {
        int id = 0;
        // Text that does not start with a number leaves the number unset and does not refuse the
        // file, unlike a bad figure.
        if (std::from_chars(text.data(), text.data() + text.size(), id).ec == std::errc()) space.number = ElementId(id);
      } else if (const SpaceFigure* f = findFigure(name, own.at("heatGainType")))
        space.figures[f] = measured(*f, own.at("unit"), text);
    } else if (parent.name == "Results" && results_.back().figure) {
      Result& result = results_.back();
      if (name == "ObjectId") result.spaceId = text;
      // Starts from 0 and compares sizes: 300, -800 and 500 leave 800. The unit stands on Results,
      // not on Value.
      if (name == "Value")  // of several, as for each hour, the highest counts
        result.value = std::max(result.value, measured(*result.figure, parent.at("unit"), text));
    }
  }
};

template<class E> void choose(const RoomElem& space, E RoomElem::*field, const std::string& name) {
  // The loop stops before the last member: with values 0 to 4 it tries 0 to 3. An empty or unknown
  // name matches none and changes nothing.
  for (int i = 0; isMember(E(i + 1)); ++i)  // the last one says how many there are
    if (gbxmlNameOf(E(i)) == name && space.*field != E(i)) (*space.document().edit(space)).*field = E(i);
}

void take(const RoomElem& space, const SpaceInFile& from) {
  choose(space, &RoomElem::conditionType, from.conditionType);
  choose(space, &RoomElem::spaceType, from.spaceType);
  // The keys are addresses within one array, so the figures are taken in the order of its rows.
  for (const auto& [figure, value] : from.figures) {
    // The tolerance is relative above 1 and fixed below: for 1500 in the file, a difference of up
    // to 0.015 is ignored; for 0.5, up to 0.00001.
    const std::optional<double> own = figure->get(space);
    // A density of a space without area cannot be turned into a load, so it is passed over. A
    // missing result is just what the file is to supply.
    if (!own && !figure->isResult) continue;
    // As exact as files are: what nobody has changed there stays as it is, with all its digits.
    if (!own || std::abs(*own - value) > 1e-5 * std::max(1.0, std::abs(value)))
      figure->set(*space.document().edit(space), value);
  }
}

}  // namespace

Err importGbxml(ADocument& document, const std::string& path) {
  // Reads and checks the entire file first; if that throws, the model has not been touched.
  const EnergyFile file(path);
  int strange = 0;
  for (const SpaceInFile& s : file.spaces)
    if (const RoomElem* space = findGbxmlSpace(document, s.id, s.number)) take(*space, s);
    else ++strange;
  if (strange)
    document.application().writeJournal(path + " tells of " + std::to_string(strange) +
                                        " spaces that this model does not have.");
  // One known space is enough for success. A file without spaces fails as well, since 0 < 0 is
  // false.
  return strange < int(file.spaces.size()) ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
