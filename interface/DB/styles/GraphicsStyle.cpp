/*
 * Reads and changes how a category is drawn, through the style elements the engine keeps for
 * projection and for cut. The line members of Category look a style up by its kind, then read its
 * colour or pen, or change it through document().edit. A category may lack a style: GetLineWeight
 * answers with an empty optional, while the colour members throw without a projection style and
 * SetLineWeight throws without the one it was asked for.
 */
#include "interface/DB/styles/GraphicsStyle.h"
#include "engine/categories/Category.h"
#include "engine/styles/GStyleElem.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::ArgumentOutOfRangeException, Exceptions::InvalidOperationException;

DB::GraphicsStyleType GraphicsStyle::get_GraphicsStyleType() const {
  return get<&eng::GStyleElem::getGStyleType>(this);
}
Ref<Category> GraphicsStyle::get_GraphicsStyleCategory() const {
  return call([&] { return Category::of(documentOf(this), engine(this).getGStyleCategoryId()); });
}

// --- how a category is drawn

static const eng::GStyleElem& projectionStyle(const eng::Category& c) {
  const eng::GStyleElem* style = c.getGStyle(GraphicsStyleType::Projection);
  if (!style) throw InvalidOperationException("Cannot access the projection graphics style of this category.");
  return *style;
}
Ref<Color> Category::get_LineColor() const {
  return call([&] { return New<Color>(projectionStyle(getCategory()).color); });
}
void Category::set_LineColor(const Ref<Color>& lineColor) {
  call(
      [&](std::uint32_t color) {
        const eng::Category category = getCategory();
        // The projection style is required: if it is missing, projectionStyle throws here, before
        // the cut style has been touched.
        document().edit(projectionStyle(category))->color = color;
        // The cut style is optional and takes the same colour. get_LineColor reads the projection
        // style alone, so a cut style left out here would differ from what it reports.
        if (const auto* cut = category.getGStyle(GraphicsStyleType::Cut)) document().edit(*cut)->color = color;
      },
      ARG(lineColor));
}
Ref<GraphicsStyle> Category::GetGraphicsStyle(GraphicsStyleType graphicsStyleType) const {
  return call([&] {
    requireMember(graphicsStyleType, "graphicsStyleType");
    return wrap<GraphicsStyle>(getCategory().getGStyle(graphicsStyleType));
  });
}
std::optional<int> Category::GetLineWeight(GraphicsStyleType graphicsStyleType) const {
  return call([&]() -> std::optional<int> {
    requireMember(graphicsStyleType, "graphicsStyleType");
    const eng::GStyleElem* style = getCategory().getGStyle(graphicsStyleType);
    // An empty optional keeps "no such style" apart from every pen number.
    return style ? std::optional(style->pen) : std::nullopt;
  });
}
void Category::SetLineWeight(int lineWeight, GraphicsStyleType graphicsStyleType) {
  call([&] {
    // Pens run from 1 to 16, both included, so 0 and 17 throw. The check comes before the lookup:
    // a bad weight is reported as such even when the style is missing too.
    if (lineWeight < 1 || lineWeight > 16) throw ArgumentOutOfRangeException("lineWeight", "");
    requireMember(graphicsStyleType, "graphicsStyleType");
    const eng::GStyleElem* style = getCategory().getGStyle(graphicsStyleType);
    if (!style)
      throw InvalidOperationException("Cannot access the " + nameOf(graphicsStyleType) +
                                      " graphics style of this category.");
    document().edit(*style)->pen = lineWeight;
  });
}

}  // namespace Vantrel::Tarsil::DB
