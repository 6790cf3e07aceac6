/*
 * Paints drawings with cairo, as pages of a PDF or as pixels, and turns pixels into PNG files or
 * images and back. Painter does the drawing for both, in feet with v running up; only the scale
 * and the treatment of fine hatches differ. For pixels, Pixels fixes the size and paintRows paints
 * some rows of it: all at once for a picture, or strip by strip for a PDF page. writePages opens
 * the file, lets its caller add pages to a PdfWriter, and finishes the document after that. Cairo
 * remembers errors in its objects, so they are checked after a group of calls.
 */
#include "engine/paper/paint.h"
#include <cairo-ft.h>
#include <cairo-pdf.h>
#include <deque>
#include <fstream>
#include <map>
#include <memory>
#include <sstream>
#include "engine/fonts/Font.h"
#include "engine/fonts/fontFiles.h"
#include "engine/paper/hatch.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

using geo::Vec2;

namespace {

constexpr double kPoints = 12 * 72;  // in a foot
// Both the width of drawn hatch lines and the measure for the tone that replaces them, so that the
// two look alike.
constexpr double kHatchWidth = 0.1 * kMillimetre;
constexpr double kSlant = 0.2;  // of italic letters, to the right for each part that they rise

struct Free {
  void operator()(cairo_t* c) const { cairo_destroy(c); }
  void operator()(cairo_surface_t* s) const { cairo_surface_destroy(s); }
  void operator()(cairo_pattern_t* p) const { cairo_pattern_destroy(p); }
  void operator()(cairo_font_face_t* f) const { cairo_font_face_destroy(f); }
  void operator()(cairo_font_options_t* o) const { cairo_font_options_destroy(o); }
};
using Surface = std::unique_ptr<cairo_surface_t, Free>;
using Context = std::unique_ptr<cairo_t, Free>;
using FontFace = std::unique_ptr<cairo_font_face_t, Free>;

// A cairo object that has failed ignores further calls and keeps its status, so one check after
// much drawing is enough.
void check(cairo_status_t status) {
  if (status != CAIRO_STATUS_SUCCESS)
    throw Tarsil::Exceptions::InvalidOperationException(std::string("The drawing could not be written: ") +
                                                        cairo_status_to_string(status));
}
// Cairo passes the stream as void*, so callers must convert to std::ostream* first: the cast back
// here is only right for that very type.
cairo_status_t append(void* file, const unsigned char* data, unsigned length) {
  static_cast<std::ostream*>(file)->write(reinterpret_cast<const char*>(data), std::streamsize(length));
  return *static_cast<std::ostream*>(file) ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
}

// A font of the library, so that letters are the same on every machine. The painting library may keep it for later, and
// says when it is done with it.
FontFace load(const FontFile& file) {
  // The face goes before its library, which it needs. Either may be null if loading stopped
  // halfway. FreeType does not copy the bytes of the file, so they must stay as long as the face
  // lives.
  struct Loaded {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    ~Loaded() {
      if (face) FT_Done_Face(face);
      if (library) FT_Done_FreeType(library);
    }
  };
  auto loaded = std::make_unique<Loaded>();
  if (FT_Init_FreeType(&loaded->library) != 0 ||
      FT_New_Memory_Face(loaded->library, file.bytes.data(), FT_Long(file.bytes.size()), file.number, &loaded->face) !=
          0)
    throw std::bad_alloc();
  FontFace made(cairo_ft_font_face_create_for_ft_face(loaded->face, 0));
  static const cairo_user_data_key_t key{};
  // If this fails, check throws and loaded still owns the font. Only afterwards may it be
  // released, since from then on cairo deletes it with the last reference to the face. The key
  // counts by its address, hence static.
  check(cairo_font_face_set_user_data(made.get(), &key, loaded.get(),
                                      [](void* done) { delete static_cast<Loaded*>(done); }));
  loaded.release();
  return made;
}

// Owns neither the context nor the drawing; both must outlive it. Fonts are kept by the address of
// their file, so each is loaded once for a Painter.
class Painter {
  cairo_t* to_;
  std::map<const FontFile*, FontFace> fonts_;
  const Drawing& drawing_;
  const double finest_;  // hatches below this become a tone

  // Red is in the lowest byte: 0x0080FF gives red 1, green about 0.5 and blue 0. The highest byte
  // is ignored here; area() turns it into an opacity.
  void color(std::uint32_t c, double opacity = 1) {
    cairo_set_source_rgba(to_, (c & 255) / 255.0, (c >> 8 & 255) / 255.0, (c >> 16 & 255) / 255.0, opacity);
  }
  // Adds a path without drawing it, so that callers can gather several. It needs at least one
  // point. A path that returns to its start is closed, which gives a joint there instead of two
  // line ends.
  void trace(int path) {
    const std::span<const Vec2> points = drawing_.path(path);
    cairo_move_to(to_, points[0].u, points[0].v);
    for (const Vec2 p : points.subspan(1)) cairo_line_to(to_, p.u, p.v);
    if (points.size() > 2 && length(points.front() - points.back()) == 0) cairo_close_path(to_);
  }

  // Lines that follow each other are drawn pen by pen: the library needs a thousand bytes for each stroke.
  void lines(std::span<const Drawing::Item> items) {
    std::vector<const Drawing::Item*> order;
    for (const Drawing::Item& item : items) order.push_back(&item);
    std::stable_sort(order.begin(), order.end(), [](auto* a, auto* b) { return a->look < b->look; });
    int last = -1, traced = 0;
    for (const Drawing::Item* item : order) {
      // What was traced with the old pen must be stroked before the new one is set. Starting from
      // -1 makes the first item set its pen as well.
      if (std::exchange(last, item->look) != item->look) {
        cairo_stroke(to_);
        const Pen& pen = drawing_.pens[std::size_t(item->look)];
        color(pen.color);
        cairo_set_line_width(to_, pen.width);
        cairo_set_dash(to_, pen.dashes.data(), int(pen.dashes.size()), 0);
      }
      for (int i = item->first; i < item->last; ++i) {
        trace(i);
        if (++traced % 64 == 0) cairo_stroke(to_);  // long paths take more than their share of time
      }
    }
    cairo_stroke(to_);
  }

  void area(const Drawing::Item& item) {
    const Fill& fill = drawing_.fills[std::size_t(item.look)];
    // The highest byte is transparency: 0 is solid, 255 invisible, and 128 gives an opacity of
    // about 0.5.
    color(fill.color, 1 - (fill.color >> 24) / 255.0);
    if (fill.hatch) {
      cairo_set_line_width(to_, kHatchWidth);
      for (const FillGrid& grid : fill.hatch->getFillGrids()) hatch(item, grid, fill);
    } else fillArea(item);
  }
  // All rings go into one fill, or a hole would be painted over. Cairo's default winding rule
  // applies, so a hole stays open only if its ring runs against the outer one.
  void fillArea(const Drawing::Item& item) {
    for (int i = item.first; i < item.last; ++i) {
      trace(i);
      cairo_close_path(to_);
    }
    cairo_fill(to_);
  }
  void hatch(const Drawing::Item& item, const FillGrid& grid, const Fill& fill) {
    const double step = std::abs(grid.offset * fill.size);
    if (step < 1e-5) return;
    // The tone has the share that lines would cover: 0.1 mm wide and 0.2 mm apart gives an opacity
    // of 0.5. On PDF pages drawn as lines finest_ is 0, so this never happens there.
    if (step < finest_) {  // nobody could tell the lines apart
      color(fill.color, std::min(1.0, kHatchWidth / step));
      fillArea(item);
      return color(fill.color);
    }
    // lines() may have left the dashes of a pen, while eachDash cuts these lines itself.
    cairo_set_dash(to_, nullptr, 0, 0);
    int lines = 0;
    eachHatchLine(drawing_, item, grid, fill.size, [&](Vec2 from, Vec2 to, double phase) {
      eachDash(grid.getSegments(), fill.size, from, to, phase, [&](Vec2 a, Vec2 b) {
        cairo_move_to(to_, a.u, a.v);
        cairo_line_to(to_, b.u, b.v);
        if (++lines % 64 == 0) cairo_stroke(to_);
      });
    });
    cairo_stroke(to_);
  }

  // The entry is empty at first use and filled then. If loading throws, it stays empty and the
  // next use tries again.
  void use(const Font& font, double capitals) {
    FontFace& face = fonts_[&font.file()];
    if (!face) face = load(font.file());
    cairo_set_font_face(to_, face.get());
    cairo_set_font_size(to_, capitals * font.squareSize());
  }
  // Transformations set last reach the letters first: they are stretched, slanted, turned upright,
  // rotated, then moved. All runs are measured before the first is shown, because the beginning
  // depends on the whole width: an align of 0 starts at the point, 0.5 centres on it and 1 ends
  // there.
  void text(const Text& t) {
    color(t.color);
    cairo_save(to_);
    cairo_translate(to_, t.at.u, t.at.v);
    cairo_rotate(to_, t.angle);
    cairo_scale(to_, 1, -1);  // letters stand upright though v runs up
    if (t.isItalic) {
      // Here y runs down, so a point that rises by 1 has y = -1 and moves right by 0.2.
      const cairo_matrix_t slanted{1, 0, -kSlant, 1, 0, 0};
      cairo_transform(to_, &slanted);
    }
    cairo_scale(to_, t.stretch, 1);
    const std::vector<Font::Run> runs = Font::find(t.font, t.isBold).runsOf(t.text);
    double wide = 0;
    for (const Font::Run& run : runs) {
      use(*run.font, t.height);
      cairo_text_extents_t size;
      cairo_text_extents(to_, run.text.c_str(), &size);
      wide += size.x_advance;
    }
    const double begin = -t.align * wide;
    cairo_move_to(to_, begin, 0);
    for (const Font::Run& run : runs) {  // each goes on where the last one ended
      use(*run.font, t.height);
      cairo_show_text(to_, run.text.c_str());
    }
    if (t.isUnderlined) {
      cairo_rectangle(to_, begin, t.height / 6, wide, t.height / 12);
      cairo_fill(to_);
    }
    cairo_restore(to_);
  }

  // Copies only the rows that the clip can show, with three more on either side for the smoothing
  // filter. With 20 rows from v = 10 down to 0 and a clip from 4 to 6, a pixel is 0.5 high, and
  // rows 5 to 15 are taken. Outside the clip h is 0 or less and nothing is painted.
  void picture(const Picture& p) {
    const double pixel = (p.max.v - p.min.v) / p.image.height;
    double left, low, right, high;  // what is painted: often a strip of it only
    cairo_clip_extents(to_, &left, &low, &right, &high);
    const auto rowAt = [&](double v, int more) {
      return int(std::clamp((p.max.v - v) / pixel + more, 0.0, double(p.image.height)));
    };
    const int top = rowAt(high, -3), w = p.image.width, h = rowAt(low, 3) - top;
    if (h <= 0 || right <= left) return;
    const Surface image(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, w, h));
    check(cairo_surface_status(image.get()));
    cairo_surface_flush(image.get());
    unsigned char* row = cairo_image_surface_get_data(image.get());
    for (int y = top; y < top + h; ++y, row += cairo_image_surface_get_stride(image.get()))
      for (int x = 0; x < w; ++x) {
        const std::uint32_t c = p.image.pixels[std::size_t(y) * std::size_t(w) + std::size_t(x)];
        const std::uint32_t solid = 255 - (c >> 24);
        // Cairo wants colours multiplied by their cover, with blue lowest. 0x7F0000FF, a half
        // transparent red, has solid = 128 and becomes 0x80800000.
        const auto part = [&](int shift) { return (c >> shift & 255) * solid / 255; };  // as the library wants it
        reinterpret_cast<std::uint32_t*>(row)[x] = solid << 24 | part(0) << 16 | part(8) << 8 | part(16);
      }
    // Pixels written past cairo need the flush before and this call after, or it may use older
    // contents.
    cairo_surface_mark_dirty(image.get());
    cairo_save(to_);
    // The origin is the upper left corner of the first row taken, and the negative scale lets rows
    // run down while v runs up.
    cairo_translate(to_, p.min.u, p.max.v - top * pixel);
    cairo_scale(to_, (p.max.u - p.min.u) / w, -pixel);
    cairo_set_source_surface(to_, image.get(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(to_), CAIRO_FILTER_BILINEAR);
    cairo_paint(to_);
    cairo_restore(to_);
  }

public:
  Painter(cairo_t* to, const Drawing& drawing, double dots, double finest = 0)
      : to_(to),
        drawing_(drawing),
        finest_(finest) {
    // Turns feet with v up into dots from above: at a height of 2 and 864 dots, v = 0 lands at
    // 1728 and v = 2 at 0.
    cairo_translate(to_, 0, drawing.height * dots);
    cairo_scale(to_, dots, -dots);
    cairo_set_line_join(to_, CAIRO_LINE_JOIN_MITER);
    // Dots of a hatch are lines without length, which cairo shows as points with round caps.
    cairo_set_line_cap(to_, CAIRO_LINE_CAP_ROUND);
    // In a small picture, letters whose widths are whole dots would run out of the room that was measured for them.
    const std::unique_ptr<cairo_font_options_t, Free> exact(cairo_font_options_create());
    cairo_font_options_set_hint_metrics(exact.get(), CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_hint_style(exact.get(), CAIRO_HINT_STYLE_NONE);
    cairo_set_font_options(to_, exact.get());
  }
  // Items are painted in their order, so later ones cover earlier ones. Only neighbouring line
  // items are taken together, and lines() may reorder them by pen. The look of an item is an index
  // into pens, fills, texts or pictures, by its kind.
  void paint() {
    const std::span<const Drawing::Item> items = drawing_.items;
    for (std::size_t i = 0; i < items.size(); ++i) {
      const Drawing::Item& item = items[i];
      const std::size_t first = i;
      switch (item.kind) {
        case Drawing::Kind::Lines:
          while (i + 1 < items.size() && items[i + 1].kind == item.kind) ++i;
          lines(items.subspan(first, i + 1 - first));
          break;
        case Drawing::Kind::Area:
          area(item);
          break;
        case Drawing::Kind::Text:
          text(drawing_.texts[std::size_t(item.look)]);
          break;
        case Drawing::Kind::Picture:
          picture(drawing_.pictures[std::size_t(item.look)]);
      }
    }
  }
};

struct Pixels {  // of a whole drawing
  double dots;   // in a foot
  int wide, high;
  Pixels(const Drawing& d, double dotsPerInch) : dots(dotsPerInch * 12) {
    // The small deduction keeps rounding errors from adding a dot: 3600.0000001 stays 3600.
    const double w = std::ceil(d.width * dots - 1e-6), h = std::ceil(d.height * dots - 1e-6);
    constexpr double most = 32000;  // that the library counts
    // Written so that NaN is refused too, before the conversion to int.
    if (!(w <= most && h <= most)) check(CAIRO_STATUS_INVALID_SIZE);
    wide = std::max(1, int(w)), high = std::max(1, int(h));
  }
};
// Moves the whole drawing up by top, so strips painted apart fit together. Hatches closer than two
// dots become a tone. If the surface could not be made, the calls do nothing and the check at the
// end reports it.
Surface paintRows(const Drawing& d, const Pixels& size, int top, int rows) {
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, size.wide, rows));
  const Context context(cairo_create(surface.get()));
  cairo_set_source_rgb(context.get(), 1, 1, 1);
  cairo_paint(context.get());
  cairo_translate(context.get(), 0, -top);
  Painter(context.get(), d, size.dots, 2 / size.dots).paint();
  check(cairo_status(context.get()));
  return surface;
}
Surface paintPixels(const Drawing& d, double dotsPerInch) {
  const Pixels size(d, dotsPerInch);
  return paintRows(d, size, 0, size.high);
}

class PdfWriter final : public PdfPages {
  cairo_surface_t* const surface_;
  // Made from surface_, so it must be declared after it.
  const Context to_{cairo_create(surface_)};

  // A page of pixels may have gigabytes. So it is painted in strips, each when the file takes it. It asks for each four
  // times: as many as there is room for are kept until then.
  struct Strip {
    const Drawing& page;
    const Pixels& size;
    int top, rows;
    std::size_t& room;  // bytes
    Surface kept{};

    // Each call hands out one reference, which release() gives back. A strip beyond the room is
    // given away and painted anew next time; a kept one gains a reference. At about 32 MiB a
    // strip, some nine fit into 300 MiB.
    cairo_surface_t* paint() {
      if (!kept) {
        Surface painted = paintRows(page, size, top, rows);
        const std::size_t bytes = 4 * std::size_t(size.wide) * std::size_t(rows);
        if (bytes > room) return painted.release();
        room -= bytes;
        kept = std::move(painted);
      }
      return cairo_surface_reference(kept.get());
    }
    static cairo_surface_t* acquire(cairo_pattern_t*, void* strip, cairo_surface_t*, const cairo_rectangle_int_t*) {
      try {
        return static_cast<Strip*>(strip)->paint();
      } catch (const std::exception&) { return nullptr; }  // the page then says that it has failed
    }
    static void release(cairo_pattern_t*, void*, cairo_surface_t* painted) { cairo_surface_destroy(painted); }
  };
  // Cairo holds the address of each strip until the page is shown. A deque does not move its
  // elements when it grows, as a vector would; the caller must keep it, size and room until then.
  void addStrips(const Drawing& page, const Pixels& size, std::size_t& room, std::deque<Strip>& strips) const {
    constexpr int kPixels = 1 << 23;
    // At a width of 8192 dots a strip steps by 1024 rows.
    const int rows = std::max(16, kPixels / size.wide);
    cairo_scale(to_.get(), kPoints / size.dots, kPoints / size.dots);
    for (int top = 0; top < size.high; top += rows) {
      strips.push_back(
          {page, size, top, std::min(rows + 1, size.high - top), room});  // under the next: there is no seam
      const Strip& strip = strips.back();
      const std::unique_ptr<cairo_pattern_t, Free> pattern(
          cairo_pattern_create_raster_source(&strips.back(), CAIRO_CONTENT_COLOR, size.wide, strip.rows));
      cairo_raster_source_pattern_set_acquire(pattern.get(), Strip::acquire, Strip::release);
      // Leads from the page to the strip: with top = 1024, row 1024 of the page reads row 0 of the
      // strip.
      const cairo_matrix_t place{1, 0, 0, 1, 0, -double(top)};
      cairo_pattern_set_matrix(pattern.get(), &place);
      cairo_set_source(to_.get(), pattern.get());
      cairo_rectangle(to_.get(), 0, top, size.wide, strip.rows);
      cairo_fill(to_.get());
    }
  }

public:
  bool any = false;
  explicit PdfWriter(cairo_surface_t* surface) : surface_(surface) {
    // A date of its own would make each file another one.
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_CREATE_DATE, "2000-01-01T00:00:00Z");
  }
  void add(const Drawing& page, double dotsPerInch) override {
    check(cairo_status(to_.get()));
    // Without a positive number of dots the page keeps its lines and letters instead of becoming
    // pixels. Size, room and strips are declared out here because cairo_show_page still asks the
    // strips to paint.
    const std::optional<Pixels> size = dotsPerInch > 0 ? std::optional<Pixels>({page, dotsPerInch}) : std::nullopt;
    std::size_t room = std::size_t(300) << 20;  // an A1 page with 300 dots in an inch
    std::deque<Strip> strips;
    cairo_pdf_surface_set_size(surface_, page.width * kPoints, page.height * kPoints);
    cairo_save(to_.get());
    if (size) addStrips(page, *size, room, strips);
    else Painter(to_.get(), page, kPoints).paint();
    cairo_restore(to_.get());
    cairo_show_page(to_.get());
    check(cairo_status(to_.get()));
    any = true;
  }
};

}  // namespace

// Returns false if addThem added no page. NoPages then leaves replaceFile as an exception, so the
// file is not completed; other exceptions go on to the caller.
bool writePages(const std::string& path, FunctionRef<void(PdfPages&)> addThem) {
  struct NoPages {};
  try {
    replaceFile(path, [&](const std::string& fresh) {
      std::ofstream file(fresh, std::ios::binary);
      const Surface surface(cairo_pdf_surface_create_for_stream(append, static_cast<std::ostream*>(&file), 1, 1));
      {
        // The writer and its context go at the end of this block, before the surface is finished.
        // Finishing still writes through append, so the stream is closed and checked only after
        // it.
        PdfWriter pages(surface.get());
        addThem(pages);
        if (!pages.any) throw NoPages();
      }
      cairo_surface_finish(surface.get());
      check(cairo_surface_status(surface.get()));
      file.close();
      if (!file) check(CAIRO_STATUS_WRITE_ERROR);
    });
  } catch (const NoPages&) { return false; }
  return true;
}
void writePdf(const std::string& path, std::span<const Drawing> pages) {
  writePages(path, [&](PdfPages& pdf) {
    for (const Drawing& page : pages) pdf.add(page);
  });
}

void writePng(const std::string& path, const Drawing& d, double dotsPerInch) {
  const Surface surface = paintPixels(d, dotsPerInch);
  replaceFile(path, [&](const std::string& fresh) {
    std::ofstream file(fresh, std::ios::binary);
    check(cairo_surface_write_to_png_stream(surface.get(), append, static_cast<std::ostream*>(&file)));
    file.close();
    if (!file) check(CAIRO_STATUS_WRITE_ERROR);
  });
}

std::string toPng(const Drawing& d, double dotsPerInch) {
  std::ostringstream bytes;
  // The temporary surface lives until the whole statement ends, so its pointer holds while the PNG
  // is written.
  check(
      cairo_surface_write_to_png_stream(paintPixels(d, dotsPerInch).get(), append, static_cast<std::ostream*>(&bytes)));
  return bytes.str();
}

// Undoes what picture() does to pixels: 0x80800000 has a cover of 128, its red is 128 * 255 / 128
// = 255, and the result is 0x7F0000FF. Without alpha the highest byte means nothing and the cover
// is 255. A cover of 0 gives black, fully transparent, without dividing.
static geo::Image imageOf(cairo_surface_t* surface) {
  cairo_surface_flush(surface);
  geo::Image image{cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface), {}};
  image.pixels.reserve(std::size_t(image.width) * std::size_t(image.height));
  const bool solid = cairo_image_surface_get_format(surface) != CAIRO_FORMAT_ARGB32;
  const unsigned char* row = cairo_image_surface_get_data(surface);
  for (int y = 0; y < image.height; ++y, row += cairo_image_surface_get_stride(surface))
    for (int x = 0; x < image.width; ++x) {
      const std::uint32_t c = reinterpret_cast<const std::uint32_t*>(row)[x];  // blue in its lowest byte
      const std::uint32_t cover = solid ? 255 : c >> 24;                       // by which the colours are multiplied
      const auto part = [&](int shift) { return cover ? std::min(255u, (c >> shift & 255) * 255 / cover) : 0; };
      image.pixels.push_back((255 - cover) << 24 | part(0) << 16 | part(8) << 8 | part(16));
    }
  return image;
}
geo::Image paint(const Drawing& d, double dotsPerInch) { return imageOf(paintPixels(d, dotsPerInch).get()); }

// Each read takes its bytes off the front of the span. Asking for more than is left fails, and a
// file that ends too early or is no PNG gives nullopt instead of an exception.
std::optional<geo::Image> readPng(std::span<const std::uint8_t> file) {
  const auto next = [](void* rest, unsigned char* to, unsigned length) {
    auto& bytes = *static_cast<std::span<const std::uint8_t>*>(rest);
    if (bytes.size() < length) return CAIRO_STATUS_READ_ERROR;
    std::copy_n(bytes.begin(), length, to);
    bytes = bytes.subspan(length);
    return CAIRO_STATUS_SUCCESS;
  };
  const Surface surface(cairo_image_surface_create_from_png_stream(next, &file));
  const bool good = cairo_surface_status(surface.get()) == CAIRO_STATUS_SUCCESS;
  return good ? std::optional(imageOf(surface.get())) : std::nullopt;
}

}  // namespace Vantrel::Engine
