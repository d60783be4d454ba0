/*
 * Draws views, text, lines and pictures with cairo into an image in memory, whose pixels can then
 * be read or saved as a PNG file. DrawViews walks the tree of views from the window down, and each
 * view's Draw gets this canvas to paint on in its own coordinates. All methods of a canvas share
 * one cairo context, so those that change its operator, clip or transformation must put it back,
 * or later drawing would go wrong. Text is measured with the font that is selected at that moment,
 * so SelectFont has to run before BreakLines and MeasureText.
 */
#include "Platform/App/Canvas.h"
#include "Platform/App/Window.h"
#include <algorithm>
#include <cairo.h>
#include <cassert>
#include <vector>

namespace App {
std::shared_ptr<const Picture> Picture::Load(const std::string& pngPath) {
    auto picture = std::make_shared<Picture>();
    // On failure cairo returns a surface in an error state instead of null, so the status has to
    // be asked for below.
    picture->m_Surface = {cairo_image_surface_create_from_png(pngPath.c_str()), cairo_surface_destroy};
    return cairo_surface_status(picture->m_Surface.get()) == CAIRO_STATUS_SUCCESS ? picture : nullptr;
}

std::shared_ptr<const Picture> Picture::FromPixels(int width, int height, std::span<const uint8_t> pixels) {
    auto picture = std::make_shared<Picture>();
    picture->m_Surface = {cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height), cairo_surface_destroy};
    auto* to = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(picture->m_Surface.get()));
    if (!to || pixels.size() < size_t(width) * size_t(height) * 4) return nullptr;
    // Rows are read from the last to the first while `to` runs on from the top, which turns the
    // picture upright. Each pixel is one 32-bit number with red above green above blue: (10, 20,
    // 30) becomes 0x0A141E. Running on without a stride works because rows of four-byte pixels
    // have no padding.
    for (int row = height; row-- > 0;) {
        const uint8_t* from = pixels.data() + size_t(row) * size_t(width) * 4;
        for (int x = 0; x < width; ++x, from += 4) *to++ = uint32_t(from[0]) << 16 | uint32_t(from[1]) << 8 | from[2];
    }
    cairo_surface_mark_dirty(picture->m_Surface.get());
    return picture;
}

std::shared_ptr<const Picture> Picture::FromBGRA(int width, int height, std::span<const uint8_t> pixels,
                                                 size_t bytesPerRow) {
    auto picture = std::make_shared<Picture>();
    picture->m_Surface = {cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height), cairo_surface_destroy};
    uint8_t* to = cairo_image_surface_get_data(picture->m_Surface.get());
    // The source's rows may be longer than the picture's, but the last one must be complete too,
    // with its padding. bytesPerRow must be at least four times the width.
    if (!to || pixels.size() < bytesPerRow * size_t(height)) return nullptr;
    const size_t rowSize = size_t(width) * 4;
    for (size_t row = 0; row < size_t(height); ++row)
        std::copy_n(&pixels[row * bytesPerRow], rowSize, to + row * rowSize);
    cairo_surface_mark_dirty(picture->m_Surface.get());
    return picture;
}

// The size is in pixels, while drawing is in points: at a scale of 2, a rectangle 100 wide covers
// 200 pixels. The context is made from the surface, so m_Surface must stay declared before
// m_Context.
Canvas::Canvas(int width, int height, double scale)
    : m_Width(width),
      m_Height(height),
      m_Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy),
      m_Context(cairo_create(m_Surface.get()), cairo_destroy) {
    cairo_scale(m_Context.get(), scale, scale);
}

static void AddRectangle(cairo_t* context, const Rect& rect) {
    cairo_rectangle(context, rect.x, rect.y, rect.width, rect.height);
}

static void SetColor(cairo_t* context, const Color& color) {
    cairo_set_source_rgba(context, color.r, color.g, color.b, color.a);
}

void Canvas::Fill(const Rect& rect, const Color& color) {
    SetColor(m_Context.get(), color);
    AddRectangle(m_Context.get(), rect);
    cairo_fill(m_Context.get());
}

void Canvas::Clear(const Rect& rect) {
    cairo_set_operator(m_Context.get(), CAIRO_OPERATOR_CLEAR);
    AddRectangle(m_Context.get(), rect);
    cairo_fill(m_Context.get());
    // Back to cairo's default; otherwise the next Fill would erase instead of paint.
    cairo_set_operator(m_Context.get(), CAIRO_OPERATOR_OVER);
}

void Canvas::DrawPicture(const Picture& picture, const Rect& rect, int clockwiseQuarterTurns) {
    assert(clockwiseQuarterTurns >= 0 && clockwiseQuarterTurns < 4);
    // Where the picture's top left corner lies, and where its axes point.
    const struct {
        double right, down;
        cairo_matrix_t axes;
    } turns[] = {{0, 0, {1, 0, 0, 1, 0, 0}},
                 {1, 0, {0, 1, -1, 0, 0, 0}},
                 {1, 1, {-1, 0, 0, -1, 0, 0}},
                 {0, 1, {0, -1, 1, 0, 0, 0}}};
    // For one turn the picture's corner moves to the rectangle's upper right, its x axis points
    // down and its y axis to the left.
    const auto& turn = turns[clockwiseQuarterTurns];
    const bool isOnItsSide = clockwiseQuarterTurns % 2;

    cairo_t* context = m_Context.get();
    cairo_surface_t* surface = picture.m_Surface.get();
    cairo_save(context);
    cairo_translate(context, rect.x + turn.right * rect.width, rect.y + turn.down * rect.height);
    cairo_transform(context, &turn.axes);
    // On its side, the picture's width runs along the rectangle's height. A picture of 200 by 100,
    // turned once into a rectangle of 50 by 100, is scaled by 100 / 200 and 50 / 100. The calls
    // act on a point in reverse order, scale first: its upper right corner (200, 0) becomes (100,
    // 0), then (0, 100), and lands at the rectangle's lower right.
    cairo_scale(context, (isOnItsSide ? rect.height : rect.width) / cairo_image_surface_get_width(surface),
                (isOnItsSide ? rect.width : rect.height) / cairo_image_surface_get_height(surface));
    // This makes a new pattern, so the extend mode has to be set after it.
    cairo_set_source_surface(context, surface, 0, 0);
    cairo_pattern_set_extend(cairo_get_source(context), CAIRO_EXTEND_PAD); // keeps the edges of a scaled picture sharp
    AddRectangle(context, {0, 0, double(cairo_image_surface_get_width(surface)),
                           double(cairo_image_surface_get_height(surface))});
    cairo_fill(context);
    cairo_restore(context);
}

void Canvas::DrawLine(Point from, Point to, double width, const Color& color) {
    SetColor(m_Context.get(), color);
    cairo_set_line_width(m_Context.get(), width);
    // Round caps reach half the width beyond both ends, and turn a line without length into a dot.
    cairo_set_line_cap(m_Context.get(), CAIRO_LINE_CAP_ROUND);
    cairo_move_to(m_Context.get(), from.x, from.y);
    cairo_line_to(m_Context.get(), to.x, to.y);
    cairo_stroke(m_Context.get());
}

static double MeasureText(cairo_t* context, const std::string& text) {
    cairo_text_extents_t extents;
    cairo_text_extents(context, text.c_str(), &extents);
    // The advance counts spaces at the end of a line, which the width of the ink leaves out.
    // BreakLines needs them, because it measures a line together with the space before the next
    // word.
    return extents.x_advance;
}

/// Appends a word to the last line, and begins another line wherever that one is full.
static void AppendInPieces(cairo_t* context, std::vector<std::string>& lines, std::string_view word, double width) {
    while (!word.empty()) {
        // Bytes of the form 10xxxxxx continue a character, so one is never split between lines:
        // "é" is C3 A9 and gives a size of 2.
        size_t size = 1; // of the next character in UTF-8
        while (size < word.size() && (word[size] & 0xC0) == 0x80) ++size;
        const std::string_view character = word.substr(0, size);
        // An empty line takes a character even if that is too wide, or a narrow width would add
        // empty lines without end.
        if (!lines.back().empty() && MeasureText(context, lines.back() + std::string(character)) > width)
            lines.emplace_back();
        lines.back() += character;
        word.remove_prefix(size);
    }
}

/// Breaks at line ends, between words where a line would be too wide, and inside a word that is too wide by itself.
static std::vector<std::string> BreakLines(cairo_t* context, const std::string& text, double width) {
    // There is one line from the start, so empty text still has the height of a line, and
    // lines.back() is valid throughout.
    std::vector<std::string> lines(1);
    for (size_t start = 0; start < text.size();) {
        size_t end = std::min(text.find_first_of(" \n", start), text.size());
        const std::string word = text.substr(start, end - start), longer = lines.back() + word;
        if (MeasureText(context, longer) <= width) {
            lines.back() = longer;
        } else {
            // Tried on a fresh line first, so a word is broken only if it doesn't fit there
            // either. If each character were 1 wide, "aaa bbbb" at a width of 6 would become "aaa
            // " and "bbbb".
            if (!lines.back().empty()) lines.emplace_back();
            AppendInPieces(context, lines, word, width);
        }
        // The space is added without measuring, so it may stick out at the end of a full line. A
        // line end as the last character leaves an empty line after it.
        if (end < text.size() && text[end] == '\n')
            lines.emplace_back();
        else if (end < text.size())
            lines.back() += ' ';
        start = end + 1;
    }
    return lines;
}

static cairo_font_extents_t SelectFont(cairo_t* context, double fontSize) {
    cairo_select_font_face(context, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(context, fontSize);
    cairo_font_extents_t font;
    cairo_font_extents(context, &font);
    return font;
}

double Canvas::GetTextHeight(const std::string& text, double width, double fontSize) {
    // Cairo measures text only with a context, so a canvas of one pixel provides it.
    const Canvas canvas(1, 1, 1);
    const cairo_font_extents_t font = SelectFont(canvas.m_Context.get(), fontSize);
    return font.height * double(BreakLines(canvas.m_Context.get(), text, width).size());
}

void Canvas::DrawText(const std::string& text, const Rect& rect, double fontSize, const Color& color, Align align) {
    cairo_t* context = m_Context.get();
    // Saved so that the clip to the rectangle, which can only shrink, ends with this text.
    cairo_save(context);
    AddRectangle(context, rect);
    cairo_clip(context);
    SetColor(context, color);
    const cairo_font_extents_t font = SelectFont(context, fontSize);
    const bool isWrapped = align == Align::Center || align == Align::PageEnd;
    const std::vector<std::string> lines = isWrapped ? BreakLines(context, text, rect.width) : std::vector{text};
    // Negative if the lines are higher than the rectangle. Eight lines of 15 in a height of 100
    // give -20: PageEnd moves them up by 20, so that the last one ends at the lower edge, and
    // Center moves them by 10 and loses some at both ends.
    const double spareHeight = rect.height - font.height * double(lines.size());
    // Cairo places text by its baseline, which lies the font's ascent below the top of the line.
    double y = rect.y + font.ascent;
    if (align == Align::Center) y += spareHeight / 2;
    if (align == Align::PageEnd) y += std::min(spareHeight, 0.0);
    for (const std::string& line : lines) {
        const double spareWidth = rect.width - MeasureText(context, line);
        double x = rect.x;
        if (align == Align::Center) x += spareWidth / 2;
        // Moves only text that is too wide: 130 in a width of 100 starts 30 further left, while
        // shorter text stays at the left edge.
        if (align == Align::LineEnd) x += std::min(spareWidth, 0.0);
        cairo_move_to(context, x, y);
        cairo_show_text(context, line.c_str());
        y += font.height;
    }
    cairo_restore(context);
}

void Canvas::DrawView(View& view, const LayerReader& readLayer) {
    // Subviews are skipped as well.
    if (view.hidden) return;
    cairo_t* context = m_Context.get();
    const Rect& bounds = view.GetBounds();
    const AffineTransform& t = view.GetTransform();
    cairo_matrix_t matrix = {t.a, t.b, t.c, t.d, t.tx, t.ty};
    cairo_save(context);
    cairo_translate(context, view.GetCenter().x, view.GetCenter().y);
    cairo_transform(context, &matrix);
    // Puts the middle of the bounds at the view's centre, so the transform turns and scales about
    // it. Without a transform, bounds {0, 0, 100, 40} at the centre (80, 50) begin at (30, 30).
    // Bounds that begin at x = 20 shift the content left by 20.
    cairo_translate(context, -bounds.x - bounds.width / 2, -bounds.y - bounds.height / 2);
    if (const Gles::Layer* layer = view.GetLayer()) {
        // Removes what the views behind have painted here, so that the layer can show through. The
        // background colour isn't used for such a view.
        Clear(bounds);
        if (auto picture = readLayer ? readLayer(*layer) : nullptr) DrawPicture(*picture, bounds);
    } else if (view.backgroundColor.a > 0) {
        Fill(bounds, view.backgroundColor);
    }
    view.Draw(*this);
    // Subviews are drawn inside the save, so their centres count in this view's coordinates, and
    // they cover what it drew itself.
    for (View* child : view.GetSubviews()) DrawView(*child, readLayer);
    cairo_restore(context);
}

void Canvas::DrawViews(Window& window, const LayerReader& readLayer) { DrawView(window, readLayer); }

std::span<const uint8_t> Canvas::GetPixels() {
    // Finishes pending drawing before the memory is read directly. The span is the surface's own
    // memory, so later drawing changes it.
    cairo_surface_flush(m_Surface.get()); // rows have no padding at four bytes a pixel
    return {cairo_image_surface_get_data(m_Surface.get()), size_t(m_Width) * size_t(m_Height) * 4};
}

bool Canvas::Save(const std::string& pngPath) {
    // Paints black behind what is there. This changes the canvas itself: its transparent parts,
    // including the holes for layers, are opaque afterwards.
    cairo_set_operator(m_Context.get(), CAIRO_OPERATOR_DEST_OVER);
    cairo_set_source_rgb(m_Context.get(), 0, 0, 0);
    cairo_paint(m_Context.get());
    cairo_set_operator(m_Context.get(), CAIRO_OPERATOR_OVER);
    return cairo_surface_write_to_png(m_Surface.get(), pngPath.c_str()) == CAIRO_STATUS_SUCCESS;
}
} // namespace App
