/*
 * Turns the bytes of a picture file into rows of colours, the top row first. The first bytes
 * choose between three readers. Each of them puts the size that the file names through blank
 * before it decodes a point, so an impossible size is refused early. What cannot be read ends in
 * refusePicture, whose exception leaves readImage.
 */
#include "engine/images/readImage.h"
#include <jpeglib.h>
#include <algorithm>
#include <cstdio>
#include <memory>
#include "engine/paper/paint.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

using Bytes = std::span<const std::uint8_t>;

[[noreturn]] static void refusePicture(const std::string& why) {
  throw InvalidDataStreamException("The picture cannot be read: " + why + ".");
}

// Before anything of that size is made.
static geo::Image blank(std::int64_t width, std::int64_t height) {
  constexpr std::int64_t kMost = 100'000'000;
  // Dividing avoids a product that could overflow, and the tests before it keep height from being
  // 0. With a height of 5000, a width of 20000 passes and 20001 does not.
  if (width < 1 || height < 1 || width > kMost / height) refusePicture("its size is not possible");
  return {int(width), int(height), std::vector<std::uint32_t>(std::size_t(width * height))};
}

// Red lies in the lowest byte and the top byte stays 0: 255, 128, 0 becomes 0x0080FF.
static std::uint32_t color(const std::uint8_t* rgb) { return rgb[0] | rgb[1] << 8 | std::uint32_t(rgb[2]) << 16; }

static geo::Image readJpeg(Bytes file) {
  jpeg_decompress_struct job{};
  jpeg_error_mgr errors;
  job.err = jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr failed) {
    char text[JMSG_LENGTH_MAX];
    failed->err->format_message(failed, text);
    refusePicture(text);
  };
  errors.emit_message = [](j_common_ptr, int) {};  // it mends small damages by itself
  jpeg_progress_mgr progress{};
  progress.progress_monitor = [](j_common_ptr at) {  // each scan goes over the whole picture, however little it says
    constexpr double kMostScans = 100, kMostPixels = 3e9;
    const auto* job = reinterpret_cast<j_decompress_ptr>(at);
    const double scans = job->input_scan_number, size = double(job->image_width) * job->image_height;
    // A picture of 10000 by 10000 points may have 30 scans, a small one 100.
    if (scans > kMostScans || scans * size > kMostPixels) refusePicture("it has too many layers");
  };
  jpeg_create_decompress(&job);
  // Set after jpeg_create_decompress, which clears the struct except for its error handler and
  // client data.
  job.progress = &progress;
  // Declared after errors and progress, so it goes before them, on a throw too, while job still
  // points to both.
  const std::unique_ptr<jpeg_decompress_struct, void (*)(j_decompress_ptr)> cleaner(&job, jpeg_destroy_decompress);
  jpeg_mem_src(&job, file.data(), static_cast<unsigned long>(file.size()));
  jpeg_read_header(&job, true);
  // Stands after the header, which sets a default, and before the start, which acts on it. The
  // loop below counts on three bytes a point.
  job.out_color_space = JCS_RGB;
  geo::Image image = blank(job.image_width, job.image_height);
  jpeg_start_decompress(&job);
  std::vector<std::uint8_t> row(std::size_t(image.width) * 3);
  for (std::uint32_t* to = image.pixels.data(); job.output_scanline < job.output_height;) {
    std::uint8_t* line = row.data();
    jpeg_read_scanlines(&job, &line, 1);
    for (int x = 0; x < image.width; ++x) *to++ = color(&row[std::size_t(x) * 3]);
  }
  jpeg_finish_decompress(&job);
  return image;
}

// Numbers with their lowest byte first.
static std::int64_t numberAt(Bytes file, std::size_t at, int bytes) {
  if (at + std::size_t(bytes) > file.size()) refusePicture("it ends too early");
  std::uint64_t value = 0;
  for (int i = bytes; i-- > 0;) value = value << 8 | file[at + std::size_t(i)];
  // Four bytes carry a sign, as the height of a bitmap needs: F6 FF FF FF gives -10.
  return bytes == 4 ? std::int64_t(std::int32_t(value)) : std::int64_t(value);
}

static geo::Image readBitmap(Bytes file) {
  const std::int64_t begin = numberAt(file, 10, 4), width = numberAt(file, 18, 4), height = numberAt(file, 22, 4),
                     bits = numberAt(file, 28, 2);
  if ((bits != 24 && bits != 32) || numberAt(file, 30, 4) != 0) refusePicture("it is a bitmap of another kind");
  geo::Image image = blank(width, std::abs(height));  // below 0: it begins at the top
  // Rows are filled up to a multiple of 4 bytes: 5 points of 24 bits take 15, so 16.
  const std::int64_t step = bits / 8, row = (width * step + 3) / 4 * 4;
  // Covers all rows at once, so the loops below need no test of their own.
  if (begin < 0 || begin + row * image.height > std::int64_t(file.size())) refusePicture("it ends too early");
  for (int y = 0; y < image.height; ++y) {
    // Above 0 the lowest row comes first: with a height of 10, y = 0 reads row 9.
    const std::uint8_t* from = file.data() + begin + row * (height > 0 ? image.height - 1 - y : y);
    for (int x = 0; x < image.width; ++x, from += step)
      image.pixels[std::size_t(y) * std::size_t(image.width) + std::size_t(x)] = from[2] | from[1] << 8 |
                                                                                 std::uint32_t(from[0]) << 16;
  }
  return image;
}

static geo::Image readPngChecked(Bytes file) {
  const auto size = [&](std::size_t at) {
    if (at + 4 > file.size()) refusePicture("it ends too early");
    return std::int64_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
  };
  // Called for its check alone, before readPng decodes anything; the blank image is dropped.
  blank(size(16), size(20));
  std::optional<geo::Image> image = readPng(file);
  if (!image) refusePicture("it is damaged");
  return *std::move(image);
}

geo::Image readImage(Bytes file) {
  const auto begins = [&](std::initializer_list<std::uint8_t> with) {
    return file.size() > with.size() && std::equal(with.begin(), with.end(), file.begin());
  };
  if (begins({0x89, 'P', 'N', 'G'})) return readPngChecked(file);
  if (begins({0xFF, 0xD8})) return readJpeg(file);
  if (begins({'B', 'M'})) return readBitmap(file);
  refusePicture("it is no PNG, JPEG or bitmap");
}

}  // namespace Vantrel::Engine
