#include "Runtime/Images/Codecs/JPEG.h"
#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>

// By default, the library ends the process on an error. Here it prints the error and leaves by longjmp, which skips
// destructors: so the functions that it may leave own nothing.

namespace {
struct ErrorManager : jpeg_error_mgr {
    ErrorManager() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr jpeg) {
            jpeg->err->output_message(jpeg);
            longjmp(static_cast<ErrorManager*>(jpeg->err)->caller, 1);
        };
    }
    jmp_buf caller;
};

struct JPEGReader : jpeg_decompress_struct {
    JPEGReader() : jpeg_decompress_struct() { err = &errors; }
    ~JPEGReader() { jpeg_destroy_decompress(this); }
    ErrorManager errors;
};

struct JPEGWriter : jpeg_compress_struct {
    JPEGWriter() : jpeg_compress_struct() { err = &errors; }
    ~JPEGWriter() { jpeg_destroy_compress(this); }

    /// Makes the library write directly to `file`, which grows when it is full.
    void SetDestination() {
        dest = &destination;
        destination.init_destination = [](j_compress_ptr jpeg) { Get(jpeg).Grow(1 << 16); };
        destination.empty_output_buffer = [](j_compress_ptr jpeg) -> boolean {
            Get(jpeg).Grow(Get(jpeg).file.size());
            return true;
        };
        destination.term_destination = [](j_compress_ptr jpeg) {
            Get(jpeg).file.resize(Get(jpeg).file.size() - jpeg->dest->free_in_buffer);
        };
    }
    static JPEGWriter& Get(j_compress_ptr jpeg) { return static_cast<JPEGWriter&>(*jpeg); }
    void Grow(size_t size) {
        const size_t used = file.size();
        file.resize(used + size);
        destination.next_output_byte = &file[used];
        destination.free_in_buffer = size;
    }

    ErrorManager errors;
    jpeg_destination_mgr destination = {};
    Vector<uint8_t, MemLabel::DynamicArray> file;
};

bool ReadJPEG(JPEGReader& jpeg, std::span<const uint8_t> file, const ImageProvider& provideImage) {
    if (setjmp(jpeg.errors.caller)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), static_cast<unsigned long>(file.size()));
    jpeg_read_header(&jpeg, true);
    if (jpeg.num_components != 1 && jpeg.num_components != 3) return false;
    jpeg.out_color_space = JCS_RGB;

    // Must come before jpeg_start_decompress, which allocates memory for an image of the stated size.
    const ImageView image = provideImage(jpeg.image_width, jpeg.image_height, RGB24);
    if (!image.pixels) return false;
    jpeg_start_decompress(&jpeg);
    for (int y = image.height; y-- > 0;) {
        JSAMPROW row = image.GetPixel(0, y);
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    return true;
}

bool WriteJPEG(JPEGWriter& jpeg, const ImageView& image, int quality) {
    if (setjmp(jpeg.errors.caller)) return false;
    jpeg_create_compress(&jpeg);
    jpeg.SetDestination();
    jpeg.image_width = JDIMENSION(image.width);
    jpeg.image_height = JDIMENSION(image.height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, false);
    jpeg_start_compress(&jpeg, true);
    for (int y = image.height; y-- > 0;) {
        JSAMPROW row = image.GetPixel(0, y);
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    return true;
}
} // namespace

bool DecodeJPEG(std::span<const uint8_t> file, const ImageProvider& provideImage) {
    if (file.size() < 2 || file[0] != 0xFF || file[1] != 0xD8) return false; // without an error from the library
    JPEGReader jpeg;
    return ReadJPEG(jpeg, file, provideImage);
}

Vector<uint8_t, MemLabel::DynamicArray> EncodeJPEG(const ImageView& source, int quality) {
    if (!source.pixels) return {};
    ImageBuffer image;
    image.ReformatFrom(source, source.width, source.height, RGB24);
    JPEGWriter jpeg;
    if (!WriteJPEG(jpeg, image, quality)) return {};
    return std::move(jpeg.file);
}
