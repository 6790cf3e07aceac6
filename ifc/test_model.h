// For tests: a model from the records of a text, with the messages that reading gave.
#pragma once
#include <string>
#include <vector>
#include "ifc/step/reader.h"
#include "ifc/step/writer.h"

namespace ifc {

// A whole file in which the records begin on line 8.
inline std::string exchange(const std::string& records, const std::string& level = "2;1") {
  std::string text = "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION(('d'),'";
  text.append(level).append("');\nFILE_NAME('n','2024-01-02T03:04:05',('a'),('o'),'p','s','c');\n");
  return text.append("FILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n")
      .append(records)
      .append("\nENDSEC;\nEND-ISO-10303-21;\n");
}

struct Quiet {  // collects messages instead of printing them
  // This runs before the members go, so the sink is no longer the current one when it is
  // destroyed. Nested ones must end in reverse order, or the wrong sink comes back.
  ~Quiet() {
    IfcSetMsgCallback(callback);
    IfcSetCurrentSink(before);
  }
  // Members are set up in the order they stand in: the sink has to exist before it is made the
  // current one.
  IfcMsgCallback callback = IfcSetMsgCallback(nullptr);
  IfcMsgSink sink;
  IfcMsgSink* before = IfcSetCurrentSink(&sink);
};

// The constructor reads everything. What that gave stays in careful, messages and whole, while
// writing has the messages of the latest call of text.
struct Model {
  Store store;
  std::size_t careful = 0;
  std::vector<std::string> messages, writing;
  bool whole = false;

  explicit Model(const std::string& records, bool withCare = false, const std::string& level = "2;1",
                 bool paging = false)
      : store(nullptr, paging, paging) {
    read(exchange(records, level), withCare, level == "2;2");
  }
  // Marks a whole file, as against mere records, which exchange has to wrap. It holds a reference,
  // so the string must last until the constructor is done.
  struct Text {
    const std::string& all;
  };
  Model(Text text, bool withCare, bool paging = false) : store(nullptr, paging, paging) {
    read(text.all, withCare, false);
  }

  std::string text(bool spaced = false, bool externalMapping = false) {
    const Quiet quiet;
    std::string all;
    Writer writer([&](const char* s, std::size_t n) { all.append(s, n); }, spaced, externalMapping);
    for (Instance* i : store.inOrder())
      if (i->entity != noEntity && !(i->flags & (Instance::deleted | Instance::computed))) writer.record(*i);
    writer.flush();
    writing = quiet.sink.GetMessages();
    return all;
  }
  // The place counts from 0 in order() and is not the instance's number.
  template<class Handle> Handle at(std::size_t place) { return Handle(store.order()[place]); }
private:
  void read(const std::string& text, bool withCare, bool externalMapping) {
    const Quiet quiet;
    Reader reader(store, {.path = "t.ifc",
                          .read =
                              [&text, at = std::size_t(0)](char* to, std::size_t n) mutable {
                                // The lambda keeps its own position: a text of 10 bytes, asked for
                                // by 4, comes as 4, 4, 2 and then 0.
                                const std::size_t taken = text.copy(to, n, at);
                                at += taken;
                                return taken;
                              },
                          .size = text.size()});
    reader.careful = withCare;
    reader.level = externalMapping ? IfcLevel22 : IfcLevel21;
    // When this fails no record is read, but the results below are still taken, before quiet and
    // its sink go.
    if (reader.begin()) {
      while (reader.record()) {}
      reader.read();
    }
    careful = reader.carefulRecords;
    whole = reader.isWhole();
    messages = quiet.sink.GetMessages();
  }
};

}  // namespace ifc
