#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Core/Files/File.h"
#include <cstring>
#include <png.h>

// On an error, the library leaves by longjmp, which skips destructors: so the functions that it may leave own nothing.

namespace {
struct PNGReader {
    explicit PNGReader(std::span<const uint8_t> file) : rest(file) {
        png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, [](png_structp, png_const_charp) {});
        if (png) info = png_create_info_struct(png);
    }
    ~PNGReader() { png_destroy_read_struct(&png, &info, nullptr); }

    std::span<const uint8_t> rest; // the part of the file that wasn't read yet
    png_structp png = nullptr;
    png_infop info = nullptr;
};

struct PNGWriter {
    PNGWriter() {
        png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        if (png) info = png_create_info_struct(png);
    }
    ~PNGWriter() { png_destroy_write_struct(&png, &info); }

    Vector<uint8_t, MemLabel::DynamicArray> file;
    png_structp png = nullptr;
    png_infop info = nullptr;
};

void ReadBytes(png_structp png, png_bytep bytes, size_t size) {
    auto& rest = static_cast<PNGReader*>(png_get_io_ptr(png))->rest;
    if (size > rest.size()) png_error(png, "the file ends too early");
    memcpy(bytes, rest.data(), size);
    rest = rest.subspan(size);
}

void WriteBytes(png_structp png, png_bytep bytes, size_t size) {
    auto& file = static_cast<PNGWriter*>(png_get_io_ptr(png))->file;
    file.insert(file.end(), bytes, bytes + size);
}

/// Makes the library convert files of every kind to ARGB32.
void AskForARGB32(png_structp png, png_infop info, double screenGamma) {
    png_set_strip_16(png);
    png_set_packing(png);
    png_set_expand(png); // palettes, grey of fewer than 8 bits, transparent colours
    png_set_gray_to_rgb(png);
    png_set_swap_alpha(png);
    png_set_filler(png, 0xFF, PNG_FILLER_BEFORE);
    double gamma;
    if (png_get_gAMA(png, info, &gamma)) png_set_gamma(png, screenGamma, gamma);
}

bool ReadPNG(PNGReader& reader, const ImageProvider& provideImage, double screenGamma) {
    const png_structp png = reader.png;
    const png_infop info = reader.info;
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_read_fn(png, &reader, ReadBytes);
    // The library would derive a gamma value from these chunks, but only an explicit one shall apply.
    png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, reinterpret_cast<png_const_bytep>("iCCP\0sRGB"), 2);
    png_read_info(png, info);
    AskForARGB32(png, info, screenGamma);
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);

    const ImageView image = provideImage(png_get_image_width(png, info), png_get_image_height(png, info), ARGB32);
    if (!image.pixels || png_get_rowbytes(png, info) != size_t(image.rowBytes)) return false;
    for (int pass = 0; pass < passes; ++pass)
        for (int y = image.height; y-- > 0;) png_read_row(png, image.GetPixel(0, y), nullptr);
    png_read_end(png, nullptr);
    return true;
}

bool WritePNG(PNGWriter& writer, const ImageView& image) {
    const png_structp png = writer.png;
    const png_infop info = writer.info;
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_write_fn(png, &writer, WriteBytes, [](png_structp) {});
    png_set_compression_level(png, 1); // much faster than the default, for slightly larger files
    png_set_IHDR(png, info, png_uint_32(image.width), png_uint_32(image.height), 8,
                 image.format == RGB24 ? PNG_COLOR_TYPE_RGB : PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    for (int y = image.height; y-- > 0;) png_write_row(png, image.GetPixel(0, y));
    png_write_end(png, nullptr);
    return true;
}
} // namespace

bool DecodePNG(std::span<const uint8_t> file, const ImageProvider& provideImage, double screenGamma) {
    constexpr size_t kSignatureSize = 8;
    if (file.size() < kSignatureSize || png_sig_cmp(file.data(), 0, kSignatureSize)) return false;
    PNGReader reader(file);
    return reader.info && ReadPNG(reader, provideImage, screenGamma);
}

Vector<uint8_t, MemLabel::DynamicArray> EncodePNG(const ImageView& source) {
    if (!source.pixels) return {};
    const bool isOpaque = source.format == RGB24 || source.format == RGB565 || source.format == BGR24;
    ImageBuffer image;
    image.ReformatFrom(source, source.width, source.height, isOpaque ? RGB24 : RGBA32);
    PNGWriter writer;
    if (!writer.info || !WritePNG(writer, image)) return {};
    return std::move(writer.file);
}

bool EncodePNGToFile(const ImageView& source, std::string_view path) {
    const auto bytes = EncodePNG(source);
    File file;
    return !bytes.empty() && file.Open(path, kWriteNewFile, kSilentOpen) && file.Write(bytes.data(), bytes.size()) &&
           file.Close();
}
