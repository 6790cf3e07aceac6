/*
 * Turns elements into the bytes of their rows and back. The description of a class lists its
 * fields in the order in which the values are written, and reading follows the stored list, not
 * the present one. So a file stays readable when fields have been added, dropped or moved.
 */
#include "engine/documentFile/rows.h"

namespace Vantrel::Engine {

void refuseFile(const std::string& why) { throw InvalidDataStreamException("The file is damaged: " + why + "."); }

std::string describe(const ARuntimeClass& c) {
  Writer fields;
  for (const Field& f : c.fields) {
    fields.put(std::string_view(f.name));
    fields.put(f.type->size);
    fields.put(f.type->form);
  }
  return std::move(fields.bytes());
}

void writeFields(const Element& e, Writer& data) {
  for (const Field& f : e.getRuntimeClass().fields) {
    const std::size_t at = data.bytes().size();
    if (f.type->size) {
      f.type->write(f.of(e), data);
      continue;
    }
    // The size is known only after writing, so zero holds its place. A value of 10 bytes takes 14
    // here, and 14 - 4 is then filled in at the offset, as the buffer may have moved meanwhile.
    data.put(std::uint32_t(0));  // the length, so that a reader can skip the value
    f.type->write(f.of(e), data);
    const auto length = std::uint32_t(data.bytes().size() - at - sizeof(std::uint32_t));
    std::memcpy(data.bytes().data() + at, &length, sizeof length);
  }
}

StoredClasses::StoredClasses(const Database& db, Digest& digest) {
  for (Statement row(db, "SELECT id, name, fields FROM class ORDER BY id"); row.step();) {
    const int id = row.number(0);
    const std::string_view name = row.bytes(1), fields = row.bytes(2);
    digest.add(Digest::Class, id, 0, name, fields);
    // Rows come in ascending order, so a negative number is caught here as well. The upper limit
    // keeps a damaged file from asking for a huge table; gaps stay without a known class.
    if (id < int(classes_.size()) || id > 65535) refuseFile("a class has no valid number");
    classes_.resize(id + 1);
    StoredClass& c = classes_.back();
    c.known = ARuntimeClass::find(name);
    if (!c.known || !c.known->prototype)
      throw InvalidDataStreamException("The file holds elements of the class " + std::string(name) +
                                       ", which this version does not know.");
    for (Reader r(fields); !r.done();) {
      const std::string_view name = r.text();
      const auto size = r.get<std::uint32_t>();
      const auto form = r.get<std::uint8_t>();
      const Field* field = nullptr;
      for (const Field& f : c.known->fields)
        if (name == f.name && size == f.type->size && form == f.type->form) field = &f;
      c.fields.push_back({std::string(name), field, size});
    }
  }
}

Owner<Element> StoredClasses::read(int number, std::string_view bytes) const {
  if (!find(number)) refuseFile("an element has no valid class");
  const StoredClass& c = classes_[std::size_t(number)];
  Owner<Element> e = c.known->create();
  Reader data(bytes);
  for (const StoredField& f : c.fields) {
    // Taking the value out whole moves on to the next field, even if nobody reads this one. Fields
    // that the file lacks keep what create() gave them.
    Reader value(data.take(f.size ? f.size : data.get<std::uint32_t>()));
    if (f.field) f.field->type->read(f.field->of(*e), value);
    else if (c.known->readEarlier) c.known->readEarlier(*e, f.name, value);
  }
  return e;
}

}  // namespace Vantrel::Engine
