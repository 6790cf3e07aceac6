/*
 * Writes a drawing as a picture file. writeImage leaves PNG to writePng; for the other formats it
 * paints the drawing into an image first, then writes that inside replaceFile, as a JPEG through
 * libjpeg or as plain rows behind a head of bytes. The pixels have red in their lowest byte, and
 * their highest byte is dropped.
 */
#include "engine/paper/images.h"
#include <jpeglib.h>
#include <cstdio>
#include <fstream>
#include <memory>
#include "engine/paper/paint.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

namespace {

using Bytes = std::vector<char>;

// Buffered bytes may fail only at closing, so the stream is asked afterwards. Earlier failed
// writes show here too, since close does not clear them.
void close(std::ofstream& file) {
  file.close();
  if (!file) throw FileAccessException("The picture could not be written.");
}

// Numbers with their lowest byte first.
struct Head : Bytes {
  Head& put(int bytes, std::uint64_t value) {
    for (; bytes > 0; --bytes, value >>= 8) push_back(char(value & 255));
    return *this;
  }
};

// The pixels begin at 54 = 14 + 40, behind both parts of the head. A positive height means that
// rows run from below, which kBmp must match. paint() allows 32000 dots a side, so row * h stays
// below 3.1e9 and fits 32 bits.
Bytes bmpHead(unsigned w, unsigned h, unsigned row) {
  return Head()
      .put(2, 0x4D42)
      .put(4, 54 + row * h)
      .put(4, 0)
      .put(4, 54)  // "BM", size, -, where the pixels begin
      .put(4, 40)
      .put(4, w)
      .put(4, h)
      .put(2, 1)
      .put(2, 24)
      .put(4, 0)
      .put(4, row * h)
      .put(4, 3780)
      .put(4, 3780)
      .put(8, 0);
}
// Width and height have two bytes each, enough for the 32000 dots that paint() allows.
Bytes targaHead(unsigned w, unsigned h, unsigned) {  // colours as they are, 24 bits each, from below
  return Head().put(2, 0).put(1, 2).put(5, 0).put(4, 0).put(2, w).put(2, h).put(1, 24).put(1, 0);
}
Bytes tiffHead(unsigned w, unsigned h, unsigned row) {
  enum Type { Short = 3, Long = 4 };
  // Must equal the number of entry calls below, as offsets rest on it: end is 8 + 2 + 120 + 4 =
  // 134, where three numbers of two bytes stand, and the pixels follow at 140.
  constexpr unsigned entries = 10, end = 8 + 2 + 12 * entries + 4;
  Head head;
  head.put(2, 0x4949).put(2, 42).put(4, 8).put(2, entries);
  // A Short may be put as four bytes, because with the lowest byte first it still stands at the
  // front of its field. TIFF wants the entries in rising order of their tags.
  const auto entry = [&](int tag, Type type, unsigned count, unsigned value) {
    head.put(2, std::uint64_t(tag)).put(2, type).put(4, count).put(4, value);
  };
  entry(256, Long, 1, w);
  entry(257, Long, 1, h);
  entry(258, Short, 3, end);  // bits of each colour: stand behind the entries
  entry(259, Short, 1, 1);    // not compressed
  entry(262, Short, 1, 2);    // red, green and blue
  entry(273, Long, 1, end + 6);
  entry(277, Short, 1, 3);
  entry(278, Long, 1, h);
  entry(279, Long, 1, row * h);
  entry(284, Short, 1, 1);
  return head.put(4, 0).put(2, 8).put(2, 8).put(2, 8);
}

// Formats that hold the pixels as they are.
struct Plain {
  Bytes (*head)(unsigned width, unsigned height, unsigned row);
  bool fromBelow, blueFirst;
  unsigned align;  // of rows, in bytes
};
constexpr Plain kBmp{bmpHead, true, true, 4}, kTarga{targaHead, true, true, 1}, kTiff{tiffHead, false, false, 1};

void writePlain(const std::string& path, const geo::Image& image, const Plain& format) {
  const unsigned w = unsigned(image.width), h = unsigned(image.height);
  // Rounded up to the alignment: 5 pixels are 15 bytes, which become 16 in a BMP. The loop never
  // touches the padding, so it stays zero.
  Bytes row((w * 3 + format.align - 1) / format.align * format.align);
  std::ofstream file(path, std::ios::binary);
  const Bytes head = format.head(w, h, unsigned(row.size()));
  file.write(head.data(), std::streamsize(head.size()));
  for (unsigned y = 0; y < h; ++y) {
    const std::uint32_t* from = &image.pixels[std::size_t(format.fromBelow ? h - 1 - y : y) * w];
    for (unsigned x = 0; x < w; ++x)
      for (unsigned i = 0; i < 3; ++i) row[x * 3 + i] = char(from[x] >> 8 * (format.blueFirst ? 2 - i : i));
    file.write(row.data(), std::streamsize(row.size()));
  }
  close(file);
}

void writeJpeg(const std::string& path, const geo::Image& image, int quality) {
  jpeg_compress_struct job{};
  jpeg_error_mgr errors;
  job.err = jpeg_std_error(&errors);
  // libjpeg expects that this handler does not return, so it throws. It must be set before
  // jpeg_create_compress, which may already report errors.
  errors.error_exit = [](j_common_ptr failed) {  // such as a picture that is too large for the format
    char text[JMSG_LENGTH_MAX];
    failed->err->format_message(failed, text);
    throw FileAccessException(text);
  };
  jpeg_create_compress(&job);
  const std::unique_ptr<jpeg_compress_struct, void (*)(j_compress_ptr)> cleaner(&job, jpeg_destroy_compress);
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  jpeg_mem_dest(&job, &bytes, &size);
  job.image_width = unsigned(image.width);
  job.image_height = unsigned(image.height);
  job.input_components = 3;
  job.in_color_space = JCS_RGB;
  // Chooses its defaults by in_color_space, so that must be set before, and the quality after.
  jpeg_set_defaults(&job);
  jpeg_set_quality(&job, quality, true);
  jpeg_start_compress(&job, true);
  std::vector<unsigned char> row(job.image_width * 3);
  while (job.next_scanline < job.image_height) {
    const std::uint32_t* from = &image.pixels[std::size_t(job.next_scanline) * job.image_width];
    for (unsigned x = 0; x < job.image_width; ++x)
      for (unsigned i = 0; i < 3; ++i) row[x * 3 + i] = static_cast<unsigned char>(from[x] >> 8 * i);
    unsigned char* line = row.data();
    jpeg_write_scanlines(&job, &line, 1);
  }
  jpeg_finish_compress(&job);
  // The buffer may move while it grows; pointer and size are final only after
  // jpeg_finish_compress. It comes from malloc and is the caller's to free.
  const std::unique_ptr<unsigned char, void (*)(void*)> owner(bytes, std::free);
  std::ofstream file(path, std::ios::binary);
  file.write(reinterpret_cast<const char*>(bytes), std::streamsize(size));
  close(file);
}

}  // namespace

void writeImage(const std::string& path, const Drawing& drawing, double dotsPerInch, ImageFormat format, int quality) {
  if (format == ImageFormat::Png) return writePng(path, drawing, dotsPerInch);
  // Painted before replaceFile is called, so a drawing too large to paint throws before any file
  // is begun.
  const geo::Image image = paint(drawing, dotsPerInch);
  replaceFile(path, [&](const std::string& fresh) {
    if (format == ImageFormat::Jpeg) writeJpeg(fresh, image, quality);
    else writePlain(fresh, image, format == ImageFormat::Bmp ? kBmp : format == ImageFormat::Targa ? kTarga : kTiff);
  });
}

}  // namespace Vantrel::Engine
