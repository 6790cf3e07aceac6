// XML files as tests read them: a tree of tags.
#pragma once
#include <gtest/gtest.h>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>
#include "engine/files/xml.h"

namespace Vantrel::Tarsil {

// Reads an XML file into a tree of tags that owns its parts, and lets tests search it by name at
// any depth. readTags builds the tree, all and one search below a tag without counting the tag
// itself, and expectIdsHold walks it to check ids and references.
struct Tag {  // of an XML file
  std::string name, text;
  Engine::XmlAttributes attributes;
  std::vector<Tag> parts;

  // A tag comes before its own parts, so the order is that of the file. The pointers lead into
  // this tree and hold only while it stands unchanged.
  std::vector<const Tag*> all(const std::string& wanted) const {
    std::vector<const Tag*> found;
    for (const Tag& t : parts) {
      if (t.name == wanted) found.push_back(&t);
      for (const Tag* inner : t.all(wanted)) found.push_back(inner);
    }
    return found;
  }
  // The first in the file's order; at throws if there is none.
  const Tag& one(const std::string& wanted) const { return *all(wanted).at(0); }
  double number(const std::string& wanted) const { return std::stod(one(wanted).text); }
};

inline Tag readTags(const std::string& path) {
  // The first entry stands for the file itself, so that the root tag has something to be added to
  // when it closes.
  std::vector<Tag> open(1);
  Engine::readXml(
      path,
      [&](const std::string& name, const Engine::XmlAttributes& a) {
        open.push_back({name, "", a, {}});
      },
      [&](const std::string&, const std::string& text) {
        Tag done = std::move(open.back());
        done.text = text;
        open.pop_back();
        open.back().parts.push_back(std::move(done));
      });
  return open[0].parts.at(0);
}

// No id comes twice, and each that something refers to is there.
inline void expectIdsHold(const Tag& file) {
  std::set<std::string> ids;
  std::vector<std::string> named;
  // A std::function, because a lambda cannot call itself by name.
  const std::function<void(const Tag&)> read = [&](const Tag& tag) {
    for (const auto& [name, value] : tag.attributes) {
      if (name == "id") { EXPECT_TRUE(ids.insert(value).second) << value; }
      if (name.ends_with("IdRef")) named.push_back(value);
    }
    for (const Tag& part : tag.parts) read(part);
  };
  read(file);
  // Only after the whole tree is read, since a reference may come before its id.
  for (const std::string& id : named) EXPECT_TRUE(ids.contains(id)) << id;
}

}  // namespace Vantrel::Tarsil
