/*
 * Paints drawings through Cairo into PDF, SVG and PNG files or into pixels, and reads PNG files
 * back. Painter goes through the items of a drawing in their order and paints them on a context,
 * in feet with v running up; its callers choose the surface and the number of dots in a foot.
 * Cairo keeps a failure in its context or surface instead of throwing, so those who write ask for
 * the status after the work and throw then. Pixels come in two layouts, that of geo::Image and
 * that of Cairo; picture converts one way and imageOf the other.
 */
#include "engine/drawing/paint.h"
#include <cairo-ft.h>
#include <cairo-pdf.h>
#include <cairo-svg.h>
#include <fstream>
#include <map>
#include <memory>
#include <sstream>
#include "engine/drawing/hatch.h"
#include "engine/fonts/Font.h"
#include "engine/fonts/fontFiles.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

using geo::Vec2;

namespace {

constexpr double kPoints = 12 * 72;  // in a foot
constexpr double kHatchWidth = 0.1 * kMillimetre;
constexpr double kSlant = 0.2;  // of italic letters, to the right for each part that they rise

struct Free {
  void operator()(cairo_t* c) const { cairo_destroy(c); }
  void operator()(cairo_surface_t* s) const { cairo_surface_destroy(s); }
  void operator()(cairo_font_face_t* f) const { cairo_font_face_destroy(f); }
  void operator()(cairo_font_options_t* o) const { cairo_font_options_destroy(o); }
};
using Surface = std::unique_ptr<cairo_surface_t, Free>;
using Context = std::unique_ptr<cairo_t, Free>;
using FontFace = std::unique_ptr<cairo_font_face_t, Free>;

void check(cairo_status_t status) {
  if (status != CAIRO_STATUS_SUCCESS)
    throw Tarsil::Exceptions::InvalidOperationException(std::string("The drawing could not be written: ") +
                                                        cairo_status_to_string(status));
}
// Cairo calls this from C code, so a failed write goes back as a status, not as an exception. The
// cast is right only for a pointer that was a std::ostream* before it became void*, hence the
// static_casts at the callers: a derived stream may have another address.
cairo_status_t append(void* file, const unsigned char* data, unsigned length) {
  static_cast<std::ostream*>(file)->write(reinterpret_cast<const char*>(data), std::streamsize(length));
  return *static_cast<std::ostream*>(file) ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
}

// A font of the library, so that letters are the same on every machine. The painting library may keep it for later, and
// says when it is done with it.
FontFace load(const FontFile& file) {
  struct Loaded {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    // The face goes first, because FT_Done_FreeType frees the faces of its library too.
    ~Loaded() {
      if (face) FT_Done_Face(face);
      if (library) FT_Done_FreeType(library);
    }
  };
  auto loaded = std::make_unique<Loaded>();
  // FreeType reads from these bytes without copying them, so they must stay in place until the
  // face is done.
  if (FT_Init_FreeType(&loaded->library) != 0 ||
      FT_New_Memory_Face(loaded->library, file.bytes.data(), FT_Long(file.bytes.size()), file.number, &loaded->face) !=
          0)
    throw std::bad_alloc();
  FontFace made(cairo_ft_font_face_create_for_ft_face(loaded->face, 0));
  static const cairo_user_data_key_t key{};
  check(cairo_font_face_set_user_data(made.get(), &key, loaded.get(),
                                      [](void* done) { delete static_cast<Loaded*>(done); }));
  // From here on the Cairo face owns the loaded one and deletes it with its last reference. If the
  // check had thrown, the unique_ptr would still hold it.
  loaded.release();
  return made;
}

// Borrows the context and leaves its transformation, line style and font options changed. The
// drawing and the font files, which fonts_ knows by their address, must outlive it.
class Painter {
  cairo_t* to_;
  std::map<const FontFile*, FontFace> fonts_;
  const Drawing& drawing_;
  const double finest_;  // hatches below this become a tone

  void color(std::uint32_t c, double opacity = 1) {
    cairo_set_source_rgba(to_, (c & 255) / 255.0, (c >> 8 & 255) / 255.0, (c >> 16 & 255) / 255.0, opacity);
  }
  // Adds a path without painting it; it needs at least one point. A path that returns to its first
  // point is closed, so that its ends meet in a mitre like other corners and not in two round
  // caps.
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
    // Stable, so that lines of one pen keep their order; looks 2, 1, 2 are drawn as 1, 2, 2.
    std::stable_sort(order.begin(), order.end(), [](auto* a, auto* b) { return a->look < b->look; });
    int last = -1, traced = 0;
    for (const Drawing::Item* item : order) {
      // Width, dashes and colour count when Cairo strokes, not when a path is added, so what the
      // last pen has traced must be stroked before they change. As -1 is no index of a pen, the
      // first item sets its pen too.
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
    // The highest byte is transparency: 0 covers fully, 51 gives an opacity of 0.8.
    color(fill.color, 1 - (fill.color >> 24) / 255.0);
    if (fill.hatch) {
      cairo_set_line_width(to_, kHatchWidth);
      for (const FillGrid& grid : fill.hatch->getFillGrids()) hatch(item, grid, fill);
    } else fillArea(item);
  }
  // Outlines and holes go into one path and are filled together by Cairo's default rule of winding
  // numbers, so a hole stays open only if it runs the other way round from its outline.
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
    // The tone covers the share that the lines would: 0.1 mm wide at a step of 0.5 mm, an opacity
    // of 0.2. PDF and SVG leave finest_ at 0, so they keep their lines.
    if (step < finest_) {  // nobody could tell the lines apart
      color(fill.color, std::min(1.0, kHatchWidth / step));
      fillArea(item);
      return color(fill.color);
    }
    // A pen may have left its dashes in the context, while those of a hatch are cut by eachDash.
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

  void use(const Font& font, double capitals) {
    FontFace& face = fonts_[&font.file()];
    if (!face) face = load(font.file());
    cairo_set_font_face(to_, face.get());
    cairo_set_font_size(to_, capitals * font.squareSize());
  }
  // The newest transformation applies first: letters are stretched, slanted, flipped, turned and
  // at last moved into place. So the slant is the same for narrow and wide letters.
  void text(const Text& t) {
    color(t.color);
    cairo_save(to_);
    cairo_translate(to_, t.at.u, t.at.v);
    cairo_rotate(to_, t.angle);
    cairo_scale(to_, 1, -1);  // letters stand upright though v runs up
    if (t.isItalic) {
      // Here y runs down, so a point above the baseline has a negative y: (0, -1) goes to (0.2,
      // -1).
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
    // The part of the width that lies before the point: with a width of 4, an align of 0.5 begins
    // at -2 and 1 at -4.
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

  void picture(const Picture& p) {
    const int w = p.image.width, h = p.image.height;
    const Surface image(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, w, h));
    check(cairo_surface_status(image.get()));
    cairo_surface_flush(image.get());
    unsigned char* row = cairo_image_surface_get_data(image.get());
    for (int y = 0; y < h; ++y, row += cairo_image_surface_get_stride(image.get()))
      for (int x = 0; x < w; ++x) {
        const std::uint32_t c = p.image.pixels[std::size_t(y) * std::size_t(w) + std::size_t(x)];
        // The image has transparency on top and red lowest; Cairo has opacity on top, blue lowest,
        // and colours multiplied by the opacity. So 0x800000FF, a red that covers 127 of 255,
        // becomes 0x7F7F0000.
        const std::uint32_t solid = 255 - (c >> 24);
        const auto part = [&](int shift) { return (c >> shift & 255) * solid / 255; };  // as the library wants it
        reinterpret_cast<std::uint32_t*>(row)[x] = solid << 24 | part(0) << 16 | part(8) << 8 | part(16);
      }
    cairo_surface_mark_dirty(image.get());
    cairo_save(to_);
    cairo_translate(to_, p.min.u, p.max.v);
    cairo_scale(to_, (p.max.u - p.min.u) / w, -(p.max.v - p.min.v) / h);
    cairo_set_source_surface(to_, image.get(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(to_), CAIRO_FILTER_BILINEAR);
    cairo_paint(to_);
    cairo_restore(to_);
  }

public:
  // Puts the origin at the lower left: with 864 dots in a foot and a height of 2, v = 0 lands at
  // 1728 and v = 2 at 0. Pen widths and text heights are in feet from here on.
  Painter(cairo_t* to, const Drawing& drawing, double dots, double finest = 0)
      : to_(to),
        drawing_(drawing),
        finest_(finest) {
    cairo_translate(to_, 0, drawing.height * dots);
    cairo_scale(to_, dots, -dots);
    cairo_set_line_join(to_, CAIRO_LINE_JOIN_MITER);
    cairo_set_line_cap(to_, CAIRO_LINE_CAP_ROUND);
    // In a small picture, letters whose widths are whole dots would run out of the room that was measured for them.
    const std::unique_ptr<cairo_font_options_t, Free> exact(cairo_font_options_create());
    cairo_font_options_set_hint_metrics(exact.get(), CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_hint_style(exact.get(), CAIRO_HINT_STYLE_NONE);
    cairo_set_font_options(to_, exact.get());
  }
  void paint() {
    const std::span<const Drawing::Item> items = drawing_.items;
    for (std::size_t i = 0; i < items.size(); ++i) {
      const Drawing::Item& item = items[i];
      const std::size_t first = i;
      switch (item.kind) {
        // Only neighbours go together, since lines sorts them by pen, and an area between two
        // lines must still cover the first and not the second. With Lines, Lines, Area, i stops at
        // 1 and the loop goes on with the area.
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

// make(stream) gives a surface that writes there.
template<class Make, class Fill> void writeVectors(const std::string& path, Make make, Fill fill) {
  replaceFile(path, [&](const std::string& fresh) {
    // The file is declared first and so destroyed last: if fill throws, Cairo may still write
    // while its surface is destroyed.
    std::ofstream file(fresh, std::ios::binary);
    const Surface surface(make(static_cast<std::ostream*>(&file)));
    const Context context(cairo_create(surface.get()));
    fill(surface.get(), context.get());
    check(cairo_status(context.get()));
    // Cairo may hold back output until it finishes, and the stream until it closes, so each is
    // asked for errors only after that step.
    cairo_surface_finish(surface.get());
    check(cairo_surface_status(surface.get()));
    file.close();
    if (!file) check(CAIRO_STATUS_WRITE_ERROR);
  });
}

}  // namespace

void writePdf(const std::string& path, std::span<const Drawing> pages) {
  writeVectors(
      path, [](void* file) { return cairo_pdf_surface_create_for_stream(append, file, 1, 1); },
      [&](cairo_surface_t* surface, cairo_t* context) {
        // A date of its own would make each file another one.
        cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_CREATE_DATE, "2000-01-01T00:00:00Z");
        for (const Drawing& page : pages) {
          cairo_pdf_surface_set_size(surface, page.width * kPoints, page.height * kPoints);
          // The painter's scale stays in the context; without save and restore, the second page
          // would be scaled twice.
          cairo_save(context);
          Painter(context, page, kPoints).paint();
          cairo_restore(context);
          cairo_show_page(context);
        }
      });
}

void writeSvg(const std::string& path, const Drawing& d) {
  writeVectors(
      path,
      [&](void* file) {
        return cairo_svg_surface_create_for_stream(append, file, d.width * kPoints, d.height * kPoints);
      },
      [&](cairo_surface_t*, cairo_t* context) { Painter(context, d, kPoints).paint(); });
}

static Surface paintPixels(const Drawing& d, double dotsPerInch) {
  // Rounded up so that no edge is lost; the small tolerance keeps a product of 300.0000001 at 300
  // dots instead of 301.
  const double dots = dotsPerInch * 12, wide = std::ceil(d.width * dots - 1e-6),
               high = std::ceil(d.height * dots - 1e-6);
  constexpr double most = 32000;  // that the library counts
  // Put this way round, the test also stops NaN, before the conversion to int.
  if (!(wide <= most && high <= most)) check(CAIRO_STATUS_INVALID_SIZE);
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, std::max(1, int(wide)), std::max(1, int(high))));
  const Context context(cairo_create(surface.get()));
  cairo_set_source_rgb(context.get(), 1, 1, 1);
  cairo_paint(context.get());
  Painter(context.get(), d, dots, 2 / dots).paint();
  check(cairo_status(context.get()));
  return surface;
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
  check(
      cairo_surface_write_to_png_stream(paintPixels(d, dotsPerInch).get(), append, static_cast<std::ostream*>(&bytes)));
  return bytes.str();
}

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
      // Divides the opacity out again, so 0x7F7F0000 gives back 0x800000FF. Where the cover is 0
      // there is no colour to recover; the limit keeps a part that exceeds its cover from spilling
      // into the next byte.
      const auto part = [&](int shift) { return cover ? std::min(255u, (c >> shift & 255) * 255 / cover) : 0; };
      image.pixels.push_back((255 - cover) << 24 | part(0) << 16 | part(8) << 8 | part(16));
    }
  return image;
}
geo::Image paint(const Drawing& d, double dotsPerInch) { return imageOf(paintPixels(d, dotsPerInch).get()); }

std::optional<geo::Image> readPng(std::span<const std::uint8_t> file) {
  // Takes bytes off the front of file, which is this function's own copy of the span. Too few left
  // is an error for Cairo, and so the result is none.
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
