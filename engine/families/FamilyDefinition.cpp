/*
 * Keeps a family's document as zlib data behind four bytes that give its unpacked length. Saving
 * and loading pass the packed bytes on as they are, with an empty text for a null pointer;
 * unpacking waits until getDocument or getImage is called.
 */
#include "engine/families/FamilyDefinition.h"
#include <zlib.h>
#include <cstring>
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// A project holds dozens of families that nobody has placed yet: a tenth of the bytes, and no work to open them.
std::string FamilyDefinition::pack(const std::string& image) {
  // This is room for the worst case; compress puts the true size in its place, and the resize
  // below cuts off the rest.
  uLongf size = compressBound(image.size());
  const auto length = std::uint32_t(image.size());
  std::string packed(sizeof length + size, '\0');
  std::memcpy(packed.data(), &length, sizeof length);
  if (compress(reinterpret_cast<Bytef*>(packed.data()) + sizeof length, &size,
               reinterpret_cast<const Bytef*>(image.data()), image.size()) != Z_OK)
    throw std::bad_alloc();
  packed.resize(sizeof length + size);
  return packed;
}

std::string FamilyDefinition::getImage() const {
  const auto refuse = [] { throw InvalidDataStreamException("The file is damaged: a family cannot be unpacked."); };
  constexpr std::uint32_t best = 1100;  // no file packs better
  std::uint32_t length = 0;
  if (packed_.size() < sizeof length) refuse();
  std::memcpy(&length, packed_.data(), sizeof length);
  // Checked before memory is taken, as a damaged length could ask for gigabytes. A length of
  // 11,000,000 needs at least 10,000 bytes here, so with 5,000 it is refused.
  if (length / best > packed_.size()) refuse();
  std::string image(length, '\0');
  // Goes in as the room there is and comes back as the bytes written; fewer than promised count as
  // damage too.
  uLongf size = length;
  if (uncompress(reinterpret_cast<Bytef*>(image.data()), &size,
                 reinterpret_cast<const Bytef*>(packed_.data()) + sizeof length,
                 packed_.size() - sizeof length) != Z_OK ||
      size != length)
    refuse();
  return image;
}

FamilyDefinition::FamilyDefinition(std::string packed) : packed_(std::move(packed)) {}
FamilyDefinition::~FamilyDefinition() = default;

ADocument& FamilyDefinition::getDocument(IApplication& application) const {
  if (!document_) {
    Owner<ADocument> opened(new ADocument(application));
    DocumentFile::openImage(*opened, getImage());
    if (!getOwnerFamily(*opened)) throw InvalidDataStreamException("The file holds no family.");
    // Kept only after all checks, so a failed opening leaves nothing behind and the next call
    // tries again.
    document_ = std::move(opened);
  }
  return *document_;
}

void FamilyDefinitionPtr::save(Writer& w) const {
  w.put(*this ? std::string_view(ptr()->getPacked()) : std::string_view());
}
FamilyDefinitionPtr FamilyDefinitionPtr::load(Reader& r) {
  std::string packed(r.text());
  return packed.empty() ? FamilyDefinitionPtr() : FamilyDefinitionPtr(new FamilyDefinition(std::move(packed)));
}

}  // namespace Vantrel::Engine
